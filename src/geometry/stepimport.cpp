/*
 * Turns the records of a STEP file into faces, free curves and components of the model, and lays
 * beams along stored curves. `stepdatei_einlesen` fixes the order: units come before all that has
 * lengths, faces are read and then divided together, and components take them last, while the file
 * is still open. One list of `Flaeche` goes through these steps, its flags telling how far a face
 * has come; one that fails stays in it to be reported. `balken_anlegen` needs just the stored
 * curve records.
 */
#include "geometry/stepimport.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>

#include "editing/elementbau.h"
#include "geometry/geometriesatz.h"
#include "geometry/stepdatei.h"
#include "geometry/stepgeometrie.h"
#include "geometry/stepteile.h"
#include "mesh/delaunay.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

struct Flaeche {
  int nummer = 0;
  bool gelesen = false, fertig = false, zugeordnet = false;
  Stepflaeche form;
  Flaechendreiecke dreiecke;
};

std::vector<Flaeche> flaechen_lesen() {
  std::vector<Flaeche> flaechen;
  for (const char* art : {"ADVANCED_FACE", "FACE_SURFACE"})
    for (const int nummer : stepsaetze_suchen(art)) {
      flaechen.emplace_back().nummer = nummer;
      // The choice of units holds until the next one, so it has to come before this face's lengths
      // are read.
      einheiten_waehlen(nummer);
      flaechen.back().gelesen = stepflaeche_lesen(nummer, &flaechen.back().form);
    }
  return flaechen;
}

// Some files name the wrong side of a surface as its outside. The loops know better: the face lies on their left.
bool ringe_mit_sinn_abwickeln(Stepflaeche& form, std::vector<Randzug>& ringe) {
  // Unwinding changes the rings, so the second try has to start from this copy.
  const std::vector<Randzug> anfang = ringe;
  for (const int sinn : {form.sinn, -form.sinn}) {
    ringe = anfang;
    // The signed content of the first ring must be positive once multiplied by the sense: -3 is
    // taken with sense -1 and refused with sense 1. If neither sense fits, `form.sinn` stays as it
    // was.
    if (ringe_abwickeln(form.flaeche, sinn, ringe) && sinn * ringinhalt(ringe[0]) > 0) return form.sinn = sinn, true;
  }
  return false;
}

bool flaeche_zerlegen(Kantenteilung& teilung, Flaeche& f) {
  std::vector<Randzug> ringe = ringe_bilden(teilung, f.form.linien);
  // The left side may correct `form.sinn`; thanks to `&&` this has happened before the right side
  // reads it.
  return ringe_mit_sinn_abwickeln(f.form, ringe) && flaeche_in_dreiecke_zerlegen(f.form.flaeche, f.form.sinn, ringe, &f.dreiecke);
}

void flaechen_zerlegen(std::vector<Flaeche>& flaechen) {
  Kantenteilung teilung;
  teilung.teiler = sehnen_bestimmen;
  std::vector<const std::vector<Grundlinie>*> linien;
  // One entry per face, also for unread ones, so that `i` below counts in both lists. The pointers
  // go into `flaechen`, which must not grow meanwhile.
  for (const Flaeche& f : flaechen) linien.push_back(&f.form.linien);
  tetfelder_definieren(1);
  flaechen_bearbeiten(teilung, linien, [&](int i) {
    Flaeche& f = flaechen[i];
    // An unread face answers true, as there is nothing to divide; its `fertig` stays false, and
    // `bauteile_ablegen` reports it.
    return !f.gelesen || (f.fertig = flaeche_zerlegen(teilung, f));
  });
  tetfelder_definieren(0);
}

void in_lage_ablegen(int bauteil, const Achsen& lage, bool umgedreht, Flaeche& f) {
  // Copies, since a face can be stored several times in different places. The points of the
  // triangles are moved here; surface and lines keep their place, and the placement goes into the
  // record of the component.
  Flaechendreiecke dreiecke = f.dreiecke;
  for (auto& punkt : dreiecke.punkte) punkt.ort = in_lage(lage, punkt.ort);
  std::vector<Grundlinie> linien = f.form.linien;
  if (umgedreht) {  // the loops, too: the face lies on their left
    dreiecke_umdrehen(dreiecke);
    // Order and direction change together, or the lines would no longer join: a, b, c becomes c,
    // b, a, each run backwards.
    std::ranges::reverse(linien);
    for (Grundlinie& l : linien) l.rueckwaerts = !l.rueckwaerts;
  }
  flaechensatz_schreiben(bauteil, f.form.flaeche, linien, dreiecke);
  f.zugeordnet = true;
}

// What belongs to no component of the file makes up the last one. Returns the faces that are missing, also those that a
// body names and the file doesn't have, each with the first component that it belongs to.
std::map<int, std::string> bauteile_ablegen(std::vector<Flaeche>& flaechen) {
  std::map<int, std::string> fehlende;
  // Holds finished faces alone: a number not found here is that of a face that failed or that the
  // file doesn't have.
  std::map<int, Flaeche*> verzeichnis;
  for (Flaeche& f : flaechen)
    if (f.fertig) verzeichnis[f.nummer] = &f;
  int bauteil = 0;  // counts on from what is in the model
  for (int g = 1; g <= geometrie_anzahl(); ++g) bauteil = std::max(bauteil, geometrie_bauteilnummer_lesen(g));
  std::vector<Stepteil> teile = stepteile_lesen();
  for (const Stepteil& teil : teile) {
    ++bauteil;
    for (const auto& [nummer, umgedreht] : teil.flaechen)
      if (const auto f = verzeichnis.find(nummer); f != verzeichnis.end())
        in_lage_ablegen(bauteil, teil.lage, umgedreht, *f->second);
      else
        fehlende.try_emplace(nummer, teil.name);
    bauteilsatz_schreiben(bauteil, teil.name, teil.lage);
  }
  ++bauteil;
  bool vorhanden = false;
  for (Flaeche& f : flaechen)
    if (!f.fertig)
      fehlende.try_emplace(f.nummer);
    else if (!f.zugeordnet)
      in_lage_ablegen(bauteil, am_ursprung, false, f), vorhanden = true;
  if (vorhanden) bauteilsatz_schreiben(bauteil, TEIL_OHNE_NAMEN, am_ursprung);
  return fehlende;
}

void kurve_ablegen(int nummer) {
  einheiten_waehlen(nummer);
  Grundlinie linie;
  if (steplinie_lesen(nummer, &linie)) kurvensatz_schreiben(linie);
}

// Those that a surface is drawn from, or an edge lies on, are no curves of their own.
std::set<int> kurven_der_flaechen() {
  std::set<int> kurven;
  for (const auto& [art, feld] : {std::pair("SURFACE_OF_LINEAR_EXTRUSION", 1), {"SURFACE_OF_REVOLUTION", 1}, {"EDGE_CURVE", 3}})
    for (const int nummer : stepsaetze_suchen(art)) kurven.insert(stepsatz_lesen(nummer).feld(art, feld).verweis);
  return kurven;
}

// Trimmed curves are taken wherever they stand, other ones as segments.
void kurven_ablegen() {
  const std::vector<int> begrenzte = stepsaetze_suchen("TRIMMED_CURVE");
  const std::set<int> vergebene = begrenzte.empty() ? std::set<int>() : kurven_der_flaechen();
  for (const int nummer : begrenzte)
    if (!vergebene.contains(nummer)) kurve_ablegen(nummer);
  for (const int nummer : stepsaetze_suchen("COMPOSITE_CURVE")) {
    const Stepsatz s = stepsatz_lesen(nummer);
    for (const Stepwert& segment : s.feld("COMPOSITE_CURVE", 1).liste) {
      const int kurve = stepsatz_lesen(segment.verweis).feld("COMPOSITE_CURVE_SEGMENT", 2).verweis;
      // The loop above has dealt with trimmed ones; here they would come twice.
      if (!stepsatz_lesen(kurve).hat("TRIMMED_CURVE")) kurve_ablegen(kurve);
    }
  }
}

int balkenteile(int geometrie, double groesse) {
  constexpr double hoechstens = 1e9;
  if (geometrietyp_lesen(geometrie) != GEOMETRIE_KURVE) return 0;
  const int* satz = geometrie_lesen(geometrie);
  // Rounded down, but at least one: length 10 and size 3 give 3 beams of 3.33, length 2 gives one.
  // The upper limit keeps the value within an int. The line starts one entry after the offset in
  // `satz[4]`.
  return static_cast<int>(std::clamp(linienlaenge(linie_lesen(satz + satz[4] + 1), 100) / groesse, 1., hoechstens));
}

void balkenzug_anlegen(int geometrie, int n, int* knotennummer, int* elementnummer) {
  const Grundlinie linie = linie_lesen(geometrie_lesen(geometrie) + geometrie_lesen(geometrie)[4] + 1);
  std::vector<int> verweis = packname(formatiert("LINIE_%i", geometrie));
  verweis[0] = -verweis[0];  // a name, and no index
  const int property = property_anlegen(NEUER_BALKEN, verweis.data());
  int voriger = 0;
  // n beams need n + 1 nodes, so the first round makes a node and no beam. The raised numbers go
  // back to the caller, for the next curve.
  for (int i = 0; i <= n; ++i) {
    float xyz[3];
    ablegen(linienpunkt_bestimmen(linie, static_cast<double>(i) / n), xyz);
    const int knoten[] = {voriger, knoten_schreiben(++*knotennummer, xyz)};
    if (i) element_anlegen(E_BALKEN, ++*elementnummer, property, knoten);
    voriger = knoten[1];
  }
}

}  // namespace

std::string flaechenname(const std::string& bauteil, int nummer) {
  return (bauteil.empty() ? "#" : bauteil + " #") + std::to_string(nummer);
}

std::string aufzaehlung(const std::vector<std::string>& namen) {
  constexpr std::size_t genannte = 10;
  std::string text;
  for (std::size_t i = 0; i < std::min(genannte, namen.size()); ++i) text += (i ? ", " : "") + namen[i];
  // With 12 names, ten are followed by ", ... (12)"; exactly ten stand without a count.
  return namen.size() > genannte ? text + ", ... (" + std::to_string(namen.size()) + ")" : text;
}

Importergebnis stepdatei_einlesen(const std::string& pfad, double faktor) {
  debug("Beginn Stepdatei einlesen");
  const int saetze = stepdatei_lesen(pfad), vorher = geometrie_anzahl();
  debug("Ende Stepdatei einlesen");
  if (!saetze) return {MELDUNG_KEINE_GEOMETRIE, ""};
  debug("Beginn Stepdaten zu Korvexdaten konvertieren");
  const std::string einheit = einheiten_bestimmen(stepkontexte_lesen(), faktor);
  std::vector<Flaeche> flaechen = flaechen_lesen();
  flaechen_zerlegen(flaechen);
  kurven_ablegen();
  std::vector<std::string> fehlende;
  for (const auto& [nummer, bauteil] : bauteile_ablegen(flaechen)) fehlende.push_back(flaechenname(bauteil, nummer));
  const bool baugruppe = !stepsaetze_suchen("NEXT_ASSEMBLY_USAGE_OCCURRENCE").empty();
  stepdatei_schliessen();
  debug("Ende Stepdaten zu Korvexdaten konvertieren");
  // The faces that worked are in the model all the same; the message names the missing ones.
  if (!fehlende.empty()) return {MELDUNG_OHNE_FLAECHEN, aufzaehlung(fehlende), 0, einheit};
  if (geometrie_anzahl() == vorher) return {baugruppe ? MELDUNG_NUR_BAUGRUPPE : MELDUNG_KEINE_GEOMETRIE};
  return {.einheit = einheit};
}

void balken_anlegen(int erste_geometrie, double groesse) {
  int knotennummer = maximale_knotennummer_bestimmen(), elementnummer = maximale_elementnummer_bestimmen();
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i)
    if (const int n = balkenteile(i, groesse)) balkenzug_anlegen(i, n, &knotennummer, &elementnummer);
}

}  // namespace korvex
