// Settings by name: one reader and, where it may change, one writer for each slot of the parameter block.
// Float slots hold the bits of the float; nothing is converted.
#pragma once

#include <algorithm>
#include <cmath>

#include "model/parameter.h"

namespace korvex {

// Run and solver.
inline int fehler_anzahl() { return parameter_lesen(P_FEHLER); }
inline int parallel_prozesse() { return parameter_lesen(P_PROZESSE); }
inline int parallel_nummer() { return parameter_lesen(P_PROZESSNUMMER); }
inline int openmp_prozesse() { return parameter_lesen(12); }
inline int openmp_nummer() { return parameter_lesen(13); }
inline int prepost() { return parameter_lesen(P_PREPOST); }
inline int entkoppelt() { return parameter_lesen(21); }
inline int fluid_3d_flaechen() { return parameter_lesen(22); }
inline int knotensortierung() { return parameter_lesen(P_KNOTENSORTIERUNG); }
inline int vorkonditionierung() { return parameter_lesen(P_GLEICHUNGSLOESER); }
inline int komprimieren() { return parameter_lesen(92); }
inline int berechnungsart() { return parameter_lesen(P_BERECHNUNGSART); }
inline float berechnungsdauer() { return gleitparameter(P_DAUER); }
// Shares its slot with berechnungsdauer: the same float is read as a duration or as a start
// frequency, so a change meant for one changes the other.
inline float random_response_startfrequenz() { return gleitparameter(P_DAUER); }
inline float schrittweite() { return gleitparameter(P_SCHRITTWEITE); }
// Step width and end frequency are one float under two names; code that uses it must know which
// kind of run it serves.
inline float random_response_endfrequenz() { return gleitparameter(P_SCHRITTWEITE); }
inline int eigenwertanzahl() { return parameter_lesen(P_EIGENWERTE); }
inline void eigenwertanzahl_schreiben(int wert) { parameter_schreiben(P_EIGENWERTE, wert); }
inline int lumped_massenmatrix() { return parameter_lesen(105); }
inline int geometrisch_nichtlinear() { return parameter_lesen(P_GEOMETRISCH_NICHTLINEAR); }
inline int fluid_zeitdiskretisierung() { return parameter_lesen(107); }
inline int externe_matrixspeicherung() { return parameter_lesen(108); }
inline int prozess_kernknoten() { return parameter_lesen(110); }
inline int prozess_gesamtknoten() { return parameter_lesen(111); }
inline int prozess_kernfreiheitsgrade() { return parameter_lesen(112); }
inline int prozess_gesamtfreiheitsgrade() { return parameter_lesen(113); }
inline int druckrbe3_lesen() { return parameter_lesen(118); }
inline void druckrbe3_schreiben(int wert) { parameter_schreiben(118, wert); }
inline float random_response_bias() { return gleitparameter(P_STUETZSTELLENBIAS); }
inline float shiftwert_lesen() { return gleitparameter(P_SHIFT); }
inline int pyramidenkondensation_lesen() { return parameter_lesen(129); }
inline void pyramidenkondensation_schreiben(int wert) { parameter_schreiben(129, wert); }

// Flow, coupling, time and damping.
inline int turbulenz() { return parameter_lesen(301); }
inline int freie_oberflaeche() { return parameter_lesen(302); }
inline int freie_oberflaeche_reinitialisierungsiterationen() { return parameter_lesen(303); }
inline int gesamtiterationen() { return parameter_lesen(P_ITERATIONEN); }
inline float charakteristische_geschwindigkeit() { return gleitparameter(316); }
inline float charakteristische_laenge() { return gleitparameter(317); }
inline float charakteristische_dichte() { return gleitparameter(318); }
inline int temperatur_definiert() { return parameter_lesen(P_TEMPERATUR_DEFINIERT); }
inline int fsi_kopplung() { return parameter_lesen(P_FSI_KOPPLUNG); }
inline int wanddruckkraft() { return parameter_lesen(P_WANDDRUCKKRAFT); }
inline float kontifehler_gewichtung() { return gleitparameter(326); }
// Reads the slot named for numerical damping, so whoever sets P_NUMERISCHE_DAEMPFUNG sets this
// relaxation as well.
inline float newmark_geschwindigkeitsrelaxation() { return gleitparameter(P_NUMERISCHE_DAEMPFUNG); }
inline float kuenstliche_kompressibilitaet() { return gleitparameter(329); }
inline int topologie_optimierung() { return parameter_lesen(P_TOPOLOGIEOPTIMIERUNG); }
inline int radius_optimierung() { return parameter_lesen(P_RADIUSOPTIMIERUNG); }
inline int vorgegebene_verschiebungen() { return parameter_lesen(P_VORGEGEBENE_VERSCHIEBUNGEN); }
inline int zeitschritt_lesen() { return parameter_lesen(401); }
inline float zeit_lesen() { return gleitparameter(402); }
inline int iteration_lesen() { return parameter_lesen(403); }
// Only the iteration number moves; step and time in 401 and 402 stay as zeit_setzen left them.
inline void iteration_setzen(int wert) { parameter_schreiben(403, wert); }
inline int kontaktiterationen_lesen() { return parameter_lesen(P_KONTAKTITERATIONEN); }
inline void kontaktiterationen_setzen(int wert) { parameter_schreiben(P_KONTAKTITERATIONEN, wert); }
// lastfaelle_getrennt tests this slot for nonzero, so any value but 0 separates the load cases as
// long as the run is not dynamic.
inline void lastfall_schreiben(int wert) { parameter_schreiben(P_LASTFAELLE, wert); }
inline int amplitude_der_modalen_daempfung() { return parameter_lesen(P_MODALE_DAEMPFUNG); }

// View and window.
inline float xgmit_lesen() { return gleitparameter(503); }
// Slots 503 to 509 and 511 to 513 are floats, so their accessors go through the gleitparameter
// functions. Reading one with parameter_lesen would give the bit pattern: 1.0f would come back as
// 1065353216.
inline void xgmit_schreiben(float wert) { gleitparameter_schreiben(503, wert); }
inline float ygmit_lesen() { return gleitparameter(504); }
inline void ygmit_schreiben(float wert) { gleitparameter_schreiben(504, wert); }
inline float zgmit_lesen() { return gleitparameter(505); }
inline void zgmit_schreiben(float wert) { gleitparameter_schreiben(505, wert); }
inline float xbmit_lesen() { return gleitparameter(506); }
inline void xbmit_schreiben(float wert) { gleitparameter_schreiben(506, wert); }
inline float ybmit_lesen() { return gleitparameter(507); }
inline void ybmit_schreiben(float wert) { gleitparameter_schreiben(507, wert); }
inline float zbmit_lesen() { return gleitparameter(508); }
inline void zbmit_schreiben(float wert) { gleitparameter_schreiben(508, wert); }
inline float zoom_lesen() { return gleitparameter(509); }
inline void zoom_schreiben(float wert) { gleitparameter_schreiben(509, wert); }
inline float alpha_lesen() { return gleitparameter(511); }
inline void alpha_schreiben(float wert) { gleitparameter_schreiben(511, wert); }
inline float beta_lesen() { return gleitparameter(512); }
inline void beta_schreiben(float wert) { gleitparameter_schreiben(512, wert); }
inline float gamma_lesen() { return gleitparameter(513); }
inline void gamma_schreiben(float wert) { gleitparameter_schreiben(513, wert); }
// Slots 521 to 526 and 541 to 543 are plain ints, whereas 531 to 534 between them hold the floats
// of Ansichtsperspektive_lesen. An accessor has to keep the type of its slot.
inline int eW_lesen() { return parameter_lesen(521); }
inline void eW_schreiben(int wert) { parameter_schreiben(521, wert); }
inline int eH_lesen() { return parameter_lesen(522); }
inline void eH_schreiben(int wert) { parameter_schreiben(522, wert); }
inline int vX_lesen() { return parameter_lesen(523); }
inline void vX_schreiben(int wert) { parameter_schreiben(523, wert); }
inline int vY_lesen() { return parameter_lesen(524); }
inline void vY_schreiben(int wert) { parameter_schreiben(524, wert); }
inline int vW_lesen() { return parameter_lesen(525); }
inline void vW_schreiben(int wert) { parameter_schreiben(525, wert); }
inline int vH_lesen() { return parameter_lesen(526); }
inline void vH_schreiben(int wert) { parameter_schreiben(526, wert); }
inline int Grafikkarte_lesen() { return parameter_lesen(541); }
inline void Grafikkarte_schreiben(int wert) { parameter_schreiben(541, wert); }
inline int ohneBuffer_lesen() { return parameter_lesen(542); }
inline void ohneBuffer_schreiben(int wert) { parameter_schreiben(542, wert); }
inline int Knotenergebnisaufloesung_lesen() { return parameter_lesen(543); }
inline void Knotenergebnisaufloesung_schreiben(int wert) { parameter_schreiben(543, wert); }

// Colours, pictures and display.
inline int Hintergrundfarbe_lesen() { return parameter_lesen(550); }
// The same slot as FEMfarbe_schreiben with index 0, because the FEM colours are addressed as 550 +
// i. A write through either name is seen by both.
inline void Hintergrundfarbe_schreiben(int wert) { parameter_schreiben(550, wert); }
inline int Sicherungszeit_lesen() { return parameter_lesen(592); }
inline void Sicherungszeit_schreiben(int wert) { parameter_schreiben(592, wert); }
inline int Scene_lesen() { return parameter_lesen(600); }
inline void Scene_schreiben(int wert) { parameter_schreiben(600, wert); }
inline int Drehen_lesen() { return parameter_lesen(601); }
inline void Drehen_schreiben(int wert) { parameter_schreiben(601, wert); }
inline int Keypressed_lesen() { return parameter_lesen(602); }
inline void Keypressed_schreiben(int wert) { parameter_schreiben(602, wert); }
inline int Ausschnitt_lesen() { return parameter_lesen(603); }
inline void Ausschnitt_schreiben(int wert) { parameter_schreiben(603, wert); }
inline int Box_lesen() { return parameter_lesen(604); }
inline void Box_schreiben(int wert) { parameter_schreiben(604, wert); }
inline int MinMaxBox_lesen() { return parameter_lesen(605); }
inline void MinMaxBox_schreiben(int wert) { parameter_schreiben(605, wert); }
// A float among ints: 604, 605 and 607 hold ints, so this pair must keep the float functions
// although its neighbours do not.
inline float Knotenschleifenwinkel_lesen() { return gleitparameter(606); }
inline void Knotenschleifenwinkel_schreiben(float wert) { gleitparameter_schreiben(606, wert); }
inline int Zeichnen_mit_Pixmap_lesen() { return parameter_lesen(607); }
inline int FEM_lesen() { return parameter_lesen(610); }
inline void FEM_schreiben(int wert) { parameter_schreiben(610, wert); }
inline int Ergebnis_lesen() { return parameter_lesen(612); }
inline void Ergebnis_schreiben(int wert) { parameter_schreiben(612, wert); }
inline int Schattiert_lesen() { return parameter_lesen(613); }
inline void Schattiert_schreiben(int wert) { parameter_schreiben(613, wert); }
inline int Balkenbreite_lesen() { return parameter_lesen(614); }
inline void Balkenbreite_schreiben(int wert) { parameter_schreiben(614, wert); }
inline int Diagonalknoten_am_Knotenzug() { return parameter_lesen(616); }
inline int Randbedingungen_lesen() { return parameter_lesen(617); }
inline void Randbedingungen_schreiben(int wert) { parameter_schreiben(617, wert); }
inline int ElementoberflaechenMarkieren_lesen() { return parameter_lesen(618); }
inline void ElementoberflaechenMarkieren_schreiben(int wert) { parameter_schreiben(618, wert); }
inline int Balkenfarbe_lesen() { return parameter_lesen(619); }
inline void Balkenfarbe_schreiben(int wert) { parameter_schreiben(619, wert); }
inline int Transparenz_lesen() { return parameter_lesen(620); }
inline void Transparenz_schreiben(int wert) { parameter_schreiben(620, wert); }
inline int Ergebniskey_lesen() { return parameter_lesen(630); }
inline void Ergebniskey_schreiben(int wert) { parameter_schreiben(630, wert); }
inline int Ergebniskomponente_lesen() { return parameter_lesen(631); }
inline void Ergebniskomponente_schreiben(int wert) { parameter_schreiben(631, wert); }
// Slots 632 to 634 hold floats between the ints at 631 and 635. Minimum and maximum are written
// independently of each other; keeping the minimum below the maximum is up to the caller.
inline float Ergebnisminimum_lesen() { return gleitparameter(632); }
inline void Ergebnisminimum_schreiben(float wert) { gleitparameter_schreiben(632, wert); }
inline float Ergebnismaximum_lesen() { return gleitparameter(633); }
inline void Ergebnismaximum_schreiben(float wert) { gleitparameter_schreiben(633, wert); }
inline float Ueberhoehung_lesen() { return gleitparameter(634); }
inline void Ueberhoehung_schreiben(float wert) { gleitparameter_schreiben(634, wert); }
inline int Ergebnisintervalle_lesen() { return parameter_lesen(635); }
inline void Ergebnisintervalle_schreiben(int wert) { parameter_schreiben(635, wert); }
inline int stetige_Elementergebnisse_lesen() { return parameter_lesen(636); }
inline void stetige_Elementergebnisse_schreiben(int wert) { parameter_schreiben(636, wert); }
inline int Ergebnisdarstellung_lesen() { return parameter_lesen(637); }
inline void Ergebnisdarstellung_schreiben(int wert) { parameter_schreiben(637, wert); }
inline int Ergebnis_spiegelbar_lesen() { return parameter_lesen(638); }
inline void Ergebnis_spiegelbar_schreiben(int wert) { parameter_schreiben(638, wert); }
inline int AnimationStatus_lesen() { return parameter_lesen(639); }
inline void AnimationStatus_schreiben(int wert) { parameter_schreiben(639, wert); }
// Separate from zeit_lesen: this is slot 640 and that one slot 402, so setting the time of the
// results shown leaves the time of the calculation alone.
inline float Ergebniszeit_lesen() { return gleitparameter(640); }
inline void Ergebniszeit_schreiben(float wert) { gleitparameter_schreiben(640, wert); }
inline int Weisser_Randbereich_lesen() { return parameter_lesen(641); }
inline void Weisser_Randbereich_schreiben(int wert) { parameter_schreiben(641, wert); }
inline int Extremstellen_kennzeichnen_lesen() { return parameter_lesen(642); }
inline void Extremstellen_kennzeichnen_schreiben(int wert) { parameter_schreiben(642, wert); }
// Not the background colour, which is slot 550; this setting can change without touching it.
inline int Hintergrund_lesen() { return parameter_lesen(643); }
inline void Hintergrund_schreiben(int wert) { parameter_schreiben(643, wert); }
inline int Ergebnisskalierung_lesen() { return parameter_lesen(644); }
inline void Ergebnisskalierung_schreiben(int wert) { parameter_schreiben(644, wert); }
inline int Geometriedarstellung_lesen() { return parameter_lesen(650); }
inline void Geometriedarstellung_schreiben(int wert) { parameter_schreiben(650, wert); }
inline float Renderwinkel_lesen() { return gleitparameter(651); }
inline int Schnittflaeche_lesen() { return parameter_lesen(660); }
inline void Schnittflaeche_schreiben(int wert) { parameter_schreiben(660, wert); }

// Dialog, files and partner.
inline int key_lesen() { return parameter_lesen(P_DIALOG); }
inline void key_schreiben(int wert) { parameter_schreiben(P_DIALOG, wert); }
inline int nicht_gespeicherte_Eintraege_lesen() { return parameter_lesen(P_UNGESPEICHERT); }
// Sets the count outright, whereas the functions that add or remove an entry move it by one. A
// count set to 0 here stays 0 under further removals.
inline void nicht_gespeicherte_Eintraege_schreiben(int wert) { parameter_schreiben(P_UNGESPEICHERT, wert); }
inline int Timer() { return parameter_lesen(803); }
inline int viewer4tolvare() { return parameter_lesen(804); }
inline void viewer4tolvare_schreiben(int wert) { parameter_schreiben(804, wert); }
// Gives 0 or 1 once its writer has set the slot, since that one reduces every value but 1 to 0.
inline int ergebnisse_zu_tolVARE_umwandeln_lesen() { return parameter_lesen(805); }
inline int ergebnistyp_bei_exp_datei_lesen() { return parameter_lesen(811); }
inline void ergebnistyp_bei_exp_datei_schreiben(int wert) { parameter_schreiben(811, wert); }
inline int Inverse_Palette_lesen() { return parameter_lesen(812); }
inline void Inverse_Palette_schreiben(int wert) { parameter_schreiben(812, wert); }
inline int Sprache_lesen() { return parameter_lesen(813); }
inline void Sprache_schreiben(int wert) { parameter_schreiben(813, wert); }
inline int Normalenausgabe_lesen() { return parameter_lesen(814); }
inline void Normalenausgabe_schreiben(int wert) { parameter_schreiben(814, wert); }
// Gives the slot as it is; the range 0.5 to 1 is enforced by the writer alone, so a value that
// reached slot 815 another way is not clamped here.
inline float Infodarstellung_verschieben_lesen() { return gleitparameter(815); }
inline float spannungsskalierung_lesen() { return gleitparameter(817); }
inline float verschiebungsskalierung_lesen() { return gleitparameter(818); }
inline float prozentualer_maximaler_wandabstand_lesen() { return gleitparameter(819); }
inline int rotationssymmetrisch_lesen() { return parameter_lesen(820); }
inline void rotationssymmetrisch_schreiben(int wert) { parameter_schreiben(820, wert); }
inline int Texture_lesen() { return parameter_lesen(901); }
inline void Texture_schreiben(int wert) { parameter_schreiben(901, wert); }
inline int globus() { return parameter_lesen(905); }

// Settings that compute, pack or clamp.
inline void fehler_hinzufuegen() { parameter_schreiben(P_FEHLER, parameter_lesen(P_FEHLER) + 1); }
// Restarts the count: fehler_hinzufuegen adds 1 to what is in the slot, so two errors after this
// call make fehler_anzahl return 2.
inline void fehleranzahl_auf_null_setzen() { parameter_schreiben(P_FEHLER, 0); }
// Every kind of run but BERECHNUNG_DYNAMISCH counts as steady, so a newly added kind is steady too
// unless this test is extended. The result is 1 or 0.
inline int stationaer() { return berechnungsart() != BERECHNUNG_DYNAMISCH; }
// Each time step is a load case, and starts from rest.
inline bool lastfaelle_getrennt() { return parameter_lesen(P_LASTFAELLE) != 0 && stationaer(); }
// A fixed answer that reads no slot, whatever lastfall_schreiben has stored. The next two are
// constants as well, 2 and 0, so a caller branching on them takes the same path in each run.
inline int lastfall_lesen() { return 0; }
inline int turbulenztyp() { return 2; }
inline int temperatur_berechnung() { return 0; }
// Here a conversion does take place: the slot holds an int, and 20 becomes 20.0f. Reading it with
// gleitparameter would take the int's bits for a float and give a tiny number close to 0.
inline float random_response_iterationen() { return static_cast<float>(parameter_lesen(P_STUETZSTELLEN)); }
// An int slot as well, converted by value for the same reason.
inline float inertiarelief_lesen() { return static_cast<float>(parameter_lesen(P_INERTIARELIEF)); }
// Two independent switches in the bits of slot 324: with 3 in the slot both couplings are off.
// This one returns 0 or 1.
inline int keine_fsi_kraftkopplung() { return parameter_lesen(324) & 1; }
// Returns 0 or 2, never 1, so callers must test for nonzero and not compare with 1.
inline int keine_fsi_verschiebungskopplung() { return parameter_lesen(324) & 2; }

// Share of the matrix-vector products of this process; the whole graph unless it was set.
inline int startwert_matrixmalvektor() { return parameter_lesen(140) ? parameter_lesen(140) : 1; }
int endwert_matrixmalvektor();

// Field components: up to 2 velocity, 3 pressure, 4 and 5 turbulence, 6 displacement, 7 free surface.
inline float relaxation_lesen(int k) {
  // Indexed by component: 0 to 2 share slot 311, 3 has 312, 4 and 5 share 313, 6 has 314 and 7 has
  // 315. A new component needs an entry here and a larger limit below.
  constexpr int slots[] = {311, 311, 311, 312, 313, 313, 314, 315};
  // The upper test comes first, so 8 gives 0 without touching the table; a negative component is
  // raised to 0 and gets slot 311 like a velocity.
  return k > 7 ? 0.f : gleitparameter(slots[std::max(k, 0)]);
}

// The units digit is the axis and the rest the kind: a slot of 12 gives axis 2 and kind 1. All
// three pointers are written without a test, so none may be null.
inline void rotierendes_koordinatensystem(int* achse, int* art, float* drehzahl) {
  *achse = parameter_lesen(P_ROTATION) % 10;
  *art = parameter_lesen(P_ROTATION) / 10;
  *drehzahl = gleitparameter(P_ROTATIONSGESCHWINDIGKEIT);
}
inline void rotierendes_koordinatensystem_schreiben(int achse, int art, float drehzahl) {
  // Axis 2 and kind 1 pack to 2 + 10 * 1 = 12. The axis has to stay within 0 to 9, since 10 or
  // more would carry into the kind.
  parameter_schreiben(P_ROTATION, achse + 10 * art);
  gleitparameter_schreiben(P_ROTATIONSGESCHWINDIGKEIT, drehzahl);
}

// Step number and time are written in one call, so that zeitschritt_lesen and zeit_lesen describe
// the same moment. The step is an int in 401, the time a float in 402.
inline void zeit_setzen(int schritt, float zeit) {
  parameter_schreiben(401, schritt);
  gleitparameter_schreiben(402, zeit);
}

// 1 mass, 2 stiffness.
inline float rayleigh_daempfung_lesen(int art) { return art == 1 || art == 2 ? gleitparameter(410 + art) : 0.f; }
// Kind 1 goes to slot 411 and kind 2 to 412. The test keeps other values from reaching
// neighbouring slots; such a call is ignored silently, just as the reader returns 0 for it.
inline void rayleigh_daempfung_schreiben(int art, float faktor) {
  if (art == 1 || art == 2) gleitparameter_schreiben(410 + art, faktor);
}

// Valid indices are 1 to 4, kept in slots 531 to 534; others read as 0.
inline float Ansichtsperspektive_lesen(int i) { return i >= 1 && i <= 4 ? gleitparameter(530 + i) : 0.f; }
inline void Ansichtsperspektive_schreiben(int i, float wert) {
  // Without this limit index 11 would overwrite slot 541, the Grafikkarte setting.
  if (i >= 1 && i <= 4) gleitparameter_schreiben(530 + i, wert);
}

// The index is used as given: 0 is the background colour in slot 550, while 41 would be slot 591
// with the picture size and 42 slot 592 with the Sicherungszeit. Callers must stay within 0 to 40.
inline int FEMfarbe_lesen(int i) { return parameter_lesen(550 + i); }
inline void FEMfarbe_schreiben(int i, int farbe) { parameter_schreiben(550 + i, farbe); }
// The same scheme with the base 950, and again the caller answers for the index.
inline int Tolvarefarbe_lesen(int i) { return parameter_lesen(950 + i); }
inline void Tolvarefarbe_schreiben(int i, int farbe) { parameter_schreiben(950 + i, farbe); }

// Width and height of saved pictures in one slot: width x 10000 + height.
inline int JpgBildgroesse_lesen(int art) {
  // Kind 1 asks for the width and 2 for the height; anything else gives 0.
  return art == 1 ? parameter_lesen(591) / 10000 : art == 2 ? parameter_lesen(591) % 10000 : 0;
}
// 1920 by 1080 is stored as 19201080; dividing by 10000 gives back 1920, and the remainder is
// 1080. The height has to stay below 10000, or it would add to the width. With such a height,
// widths up to 214747 fit a 32-bit int.
inline void JpgBildgroesse_schreiben(int breite, int hoehe) { parameter_schreiben(591, breite * 10000 + hoehe); }

// Three bits of slot 611; each writer takes 0 or its bit's value.
inline int FreieKnoten_lesen() { return parameter_lesen(611) & 1; }
// Returns the bit itself, 2 here and 4 for AlleKnoten_lesen, so the result can be handed back to
// the matching writer as it is.
inline int RBE_lesen() { return parameter_lesen(611) & 2; }
inline int AlleKnoten_lesen() { return parameter_lesen(611) & 4; }
// The own bit is cleared before wert is added, so a repeated call does not carry into the next
// bit. From 5, RBE_schreiben(2) gives 7; passing 1 instead would give 5 + 1 = 6, which turns the
// RBE bit on but the one for free nodes off.
inline void FreieKnoten_schreiben(int wert) { parameter_schreiben(611, (parameter_lesen(611) & ~1) + wert); }
inline void RBE_schreiben(int wert) { parameter_schreiben(611, (parameter_lesen(611) & ~2) + wert); }
inline void AlleKnoten_schreiben(int wert) { parameter_schreiben(611, (parameter_lesen(611) & ~4) + wert); }

// The crease angle in degrees; its sign says whether it is active.
inline float Absolutwert_Flaechenwinkel_lesen() { return gleitparameter(615); }
// Stores the value with its sign, so a positive angle also switches the crease angle on and a
// negative one switches it off. The reader above returns the same signed value: -30 for 30 degrees
// switched off.
inline void Absolutwert_Flaechenwinkel_schreiben(float winkel) { gleitparameter_schreiben(615, winkel); }
// Zero counts as inactive, since it has no sign to carry the state.
inline int Flaechenwinkel_aktiv() { return gleitparameter(615) > 0; }
inline void Flaechenwinkel_aktivieren(int aktiv) {
  // The sign is dropped first, so activating or deactivating twice changes nothing further: -30
  // becomes 30 and stays 30. An angle of 0 remains inactive either way.
  const float winkel = std::abs(gleitparameter(615));
  gleitparameter_schreiben(615, aktiv ? winkel : -winkel);
}
// An inactive angle reads as 0, so callers can use the result without asking Flaechenwinkel_aktiv.
inline float Flaechenwinkel_lesen() { return std::max(gleitparameter(615), 0.f); }
// Changes the size and keeps the state: with -30 in the slot, 45 is stored as -45 and stays off. A
// slot at 0 is not negative, so a positive angle written over it becomes active. The angle passed
// in has to be positive, or the state would flip.
inline void Flaechenwinkel_schreiben(float winkel) { gleitparameter_schreiben(615, gleitparameter(615) < 0 ? -winkel : winkel); }

// Parameters begin at index 1, slot 661. Index 0 would take the int of Schnittflaeche_lesen in
// slot 660 for a float, so callers must not pass it.
inline float Schnittflaechenparameter_lesen(int i) { return gleitparameter(660 + i); }
inline void Schnittflaechenparameter_schreiben(int i, float wert) { gleitparameter_schreiben(660 + i, wert); }

inline void nicht_gespeicherter_Eintrag_hinzufuegen() {
  parameter_schreiben(P_UNGESPEICHERT, parameter_lesen(P_UNGESPEICHERT) + 1);
}
inline void nicht_gespeicherter_Eintrag_entfernen() {
  // The count stops at 0, so more removals than additions cannot make it negative, and later
  // additions start from 0 again.
  if (parameter_lesen(P_UNGESPEICHERT) > 0) parameter_schreiben(P_UNGESPEICHERT, parameter_lesen(P_UNGESPEICHERT) - 1);
}
// Only 1 is stored as on; 2 or -1 becomes 0 like any other value.
inline void ergebnisse_zu_tolVARE_umwandeln_schreiben(int wert) { parameter_schreiben(805, wert == 1); }
// Values are pulled into the range 0.5 to 1 before storing: 0.3 becomes 0.5 and 1.4 becomes 1.
inline void Infodarstellung_verschieben_schreiben(float wert) { gleitparameter_schreiben(815, std::clamp(wert, 0.5f, 1.f)); }

}  // namespace korvex
