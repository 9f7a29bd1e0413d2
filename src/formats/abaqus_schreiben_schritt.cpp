/*
 * Writes the run part of a deck from the stored settings and requests, and the textures in a call
 * of their own. abaqusstep_schreiben puts the settings in front of *STEP, then adds the procedure
 * and the restart requests. abaqusergebnis_schreiben adds the remaining requests and closes with
 * *END STEP, so it has to be called later. Both go through the same request list and pick by
 * Deckstelle. A request or texel whose node, element or set is not im_deck is dropped without a
 * message.
 */
#include "formats/abaqus_schreiben_schritt.h"

#include <algorithm>
#include <string>
#include <utility>

#include "formats/abaqus_woerter.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"

namespace korvex {

namespace {

// ---- *PARAMETER

bool steht_im_deck(const Deckparameter& p, int wort) {
  if (!p.zeile) return false;
  if (p.art == PW_BIT) return wort & p.wert;
  return (p.art == PW_SCHALTER || p.art == PW_AUSWAHL) == (wort == p.wert);
}

// Damping puts two meanings into one word: above zero it is an amplitude number, otherwise the
// negated word of a float, as modale_daempfung_einlesen stores it. The minus must come off before
// integer2float.
void einstellung_schreiben(Deckausgabe& d, const Deckparameter& p, int wort) {
  const std::string name = std::string(p.name).append(p.ende);
  if (p.art == PW_GANZZAHL)
    parameter(d, name, wort);
  else if (p.art == PW_GLEITZAHL)
    parameter(d, name, integer2float(wort));
  else if (p.art == PW_MODALE_DAEMPFUNG && wort > 0)
    parameter(d, name, deckname(d, DECK_AMPLITUDE, wort));
  else if (p.art == PW_MODALE_DAEMPFUNG)
    parameter(d, name, integer2float(-wort));
  else
    feld(d, name);
}

void einstellungen_schreiben(Deckausgabe& d) {
  int zeile = 0;
  for (const Deckparameter& p : deckparameter) {
    const int wort = parameter_lesen(p.slot);
    if (!steht_im_deck(p, wort)) continue;
    if (std::exchange(zeile, p.zeile) != p.zeile) keyword(d, "*PARAMETER");
    einstellung_schreiben(d, p, wort);
  }
  if (zeile) trennlinien(d);
}

// ---- *STATIC, *DYNAMIC, *FREQUENCY, *MODAL DYNAMIC, *RANDOM RESPONSE

// What the reader assumes anyway is left out, but only as a whole line or at its end.
void verfahren_schreiben(Deckausgabe& d) {
  const int art = berechnungsart(), eigenwerte = eigenwertanzahl();
  const float schritt = schrittweite(), dauer = berechnungsdauer(), shift = shiftwert_lesen();
  const bool zeit = schritt != 1 || dauer != 1, eigen = eigenwerte != 10 || shift != 0;
  if (art < 200) {
    keyword(d, art < 100 ? "*STATIC" : "*DYNAMIC");
    if (zeit) datenzeile(d, schritt, dauer);
  } else if (art == BERECHNUNG_EIGENWERTE) {
    keyword(d, "*FREQUENCY");
    if (eigen) datenzeile(d, eigenwerte);
  } else if (art == BERECHNUNG_MODAL_DYNAMISCH) {
    keyword(d, "*MODAL DYNAMIC");
    if (zeit || eigen) datenzeile(d, schritt, dauer, eigenwerte);
  } else if (art == BERECHNUNG_RANDOM_RESPONSE) {
    keyword(d, "*RANDOM RESPONSE");
    datenzeile(d, random_response_startfrequenz(), random_response_endfrequenz(), eigenwerte);
    feld(d, parameter_lesen(P_STUETZSTELLEN));
    feld(d, random_response_bias());
  }
  // The shift joins the end of the data line above. That line is there, since a shift other than 0
  // makes eigen true and random response writes its line in any case: *FREQUENCY with 10
  // eigenvalues and shift 5 gives 10, 5.
  if (art > 200 && shift != 0) feld(d, shift);
}

// ---- Requests

// {5, type, set, position, quantities, frequency}
void ausgabe_schreiben(Deckausgabe& d, const int* b) {
  const bool knoten = b[1] == B_KNOTENDATEI || b[1] == B_KNOTENPROTOKOLL;
  if (b[2] && !im_deck(knoten ? KNOTENSETS : ELEMENTSETS, b[2])) return;
  keyword(d, wort_der_zahl(ausgabekeywords, b[1]));
  if (b[2]) parameter(d, knoten ? "NSET" : "ELSET", deckname(d, knoten ? DECK_KNOTENSET : DECK_ELEMENTSET, b[2]));
  if (!knoten && b[3] > 1) parameter(d, "POSITION", wort_der_zahl(ausgabepositionen, b[3]));
  if (b[5] > 1) parameter(d, "FREQUENCY", b[5]);
  zeile_beginnen(d);
  // Both tables are brought to one span type, because the conditional operator needs a common one.
  for (const auto& [name, bit] : knoten ? std::span<const Deckwort>(knotengroessen) : elementgroessen)
    if (b[4] & bit) feld(d, name);
}

// {3, 101, node, quantity}; nodes of shells count from 11
void beobachtung_schreiben(Deckausgabe& d, const int* b) {
  if (!im_deck(KNOTEN, b[2])) return;
  keyword(d, "*OBSERVATION");
  parameter(d, "NODE", knotennummer_lesen(b[2]));
  // Only the last digit counts, held to 1 to 4: 13 gives 3 and 10 gives 1.
  parameter(d, "TYPE", wort_der_zahl(beobachtungsgroessen, std::clamp(b[3] % 10, 1, 4)));
}

// {n, 201, time, packed file name or 0}
void restart_schreiben(Deckausgabe& d, const int* b) {
  keyword(d, "*RESTART");
  if (integer2float(b[2]) != 0) parameter(d, "TIME", integer2float(b[2]));
  if (const std::string_view datei = packtext(b + 3); !datei.empty()) parameter(d, "FILE", datei);
}

// {4, 279, matrix, form, element set or -1}
void matrixausgabe_schreiben(Deckausgabe& d, const int* b) {
  const bool alles = b[4] == -1;
  if (!alles && !im_deck(ELEMENTSETS, b[4])) return;
  keyword(d, "*ELEMENT MATRIX OUTPUT");
  if (b[2] != 1) feld(d, "MASS");
  if (b[3] == 2) feld(d, "VECTOR");
  if (alles)
    feld(d, "GLOBAL");
  else
    parameter(d, "ELSET", deckname(d, DECK_ELEMENTSET, b[4]));
}

void druckkraft_schreiben(Deckausgabe& d, const int*) { keyword(d, "*OBSERVATION, PRESSURE FORCE"); }

// Every request stands in the part of the deck where the others of its kind are.
enum Deckstelle { IM_SCHRITT, BEOBACHTUNGEN, AUSGABEN, MATRIZEN };
// Four types share ausgabe_schreiben, which tells them apart by b[1]. A type without a row here is
// written nowhere.
constexpr struct {
  int typ;
  Deckstelle stelle;
  void (*schreiben)(Deckausgabe& d, const int* b);
} anforderungsarten[] = {
    {B_RESTART, IM_SCHRITT, restart_schreiben},          {B_KNOTENBEOBACHTUNG, BEOBACHTUNGEN, beobachtung_schreiben},
    {B_DRUCKKRAFT, BEOBACHTUNGEN, druckkraft_schreiben}, {B_KNOTENDATEI, AUSGABEN, ausgabe_schreiben},
    {B_KNOTENPROTOKOLL, AUSGABEN, ausgabe_schreiben},    {B_ELEMENTDATEI, AUSGABEN, ausgabe_schreiben},
    {B_ELEMENTPROTOKOLL, AUSGABEN, ausgabe_schreiben},   {B_ELEMENTMATRIZEN, MATRIZEN, matrixausgabe_schreiben}};

void anforderungen_schreiben(Deckausgabe& d, Deckstelle hier) {
  for (int i = 1; i <= berechnungen_anzahl(); ++i)
    for (const auto& [typ, stelle, schreiben] : anforderungsarten)
      if (stelle == hier && typ == berechnungstyp_lesen(i)) schreiben(d, berechnungen_lesen(i));
}

// ---- *TEXTURE: {n, 1, place of the image, mark, text, mark, text, 3, count, properties, image}

void bild_schreiben(Deckausgabe& d, const int* t) {
  constexpr int properties_je_zeile = 5;
  keyword(d, "*TEXTURE");
  const int* wort = t + 3;
  // wort[1] is the length of the packed text, so a step covers mark, length and text: with a
  // length of 3 the next mark is 5 words on. Behind the end mark starts the counted property list.
  for (; *wort != TEXTUR_ENDE; wort += 2 + wort[1]) parameter(d, *wort == TEXTUR_NAME ? "NAME" : "FILE", packtext(wort + 1));
  zeile_beginnen(d);
  for (const int p : zaehlinhalt(wort + 1))
    if (im_deck(PROPERTIES, p)) listenfeld(d, properties_je_zeile, deckname(d, DECK_PROPERTY, p));
}

// {6, 11, element or minus set, four values}
void ausschnitt_schreiben(Deckausgabe& d, const int* t) {
  if (!im_deck(t[2] > 0 ? ELEMENTE : ELEMENTSETS, std::abs(t[2]))) return;
  keyword(d, "*TEXEL");
  if (t[2] > 0)
    parameter(d, "ELEMENT", elementnummer_lesen(t[2]));
  else
    parameter(d, "ELSET", deckname(d, DECK_ELEMENTSET, -t[2]));
  zahlenzeile(d, gleitwoerter(t + 3, 4));
}

}  // namespace

void abaqusstep_schreiben(Deckausgabe& d) {
  trennlinien(d);
  einstellungen_schreiben(d);
  keyword(d, "*STEP");
  verfahren_schreiben(d);
  anforderungen_schreiben(d, IM_SCHRITT);
}

void abaqusergebnis_schreiben(Deckausgabe& d) {
  if (berechnungen_anzahl()) trennlinien(d);
  anforderungen_schreiben(d, BEOBACHTUNGEN);
  anforderungen_schreiben(d, AUSGABEN);
  // Matrix requests may stand in the model while this switch is off; then they stay out of the
  // deck.
  if (parameter_lesen(P_MATRIXAUSGABE)) anforderungen_schreiben(d, MATRIZEN);
  trennlinien(d);
  keyword(d, "*END STEP");
}

void abaqustexture_schreiben(Deckausgabe& d) {
  if (texture_anzahl()) trennlinien(d);
  for (int i = 1; i <= texture_anzahl(); ++i) {
    const int* t = texture_lesen(i);
    (t[1] == TEXTURE_BILD ? bild_schreiben : ausschnitt_schreiben)(d, t);
  }
}

}  // namespace korvex
