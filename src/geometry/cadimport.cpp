#include "geometry/cadimport.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <map>

#include "geometry/elementgroesse.h"
#include "geometry/freiformnetz.h"
#include "geometry/stepimport.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlmodell.h"
#include "geometry/stlnetz.h"
#include "geometry/stltetraeder.h"
#include "geometry/vdadatei.h"
#include "model/geometrie.h"
#include "model/text.h"
#include "model/verweise.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// The properties are named after the components. Decks separate names with commas and begin keywords with stars.
std::string erlaubter_name(std::string name) {
  for (char& c : name)
    if (static_cast<unsigned char>(c) < ' ' || c == ',' || c == '=' || c == '*') c = '_';
  return std::string(gekuerzt(name));
}

void geometrien_ab_loeschen(int erste) {
  for (int i = erste; i <= geometrie_anzahl(); ++i) geometrie_markieren(i, 1);
  markierte_geometrien_loeschen();
}

// Of each component, as its faces enclose it.
std::map<int, double> bauteilvolumen(int erste_geometrie) {
  std::map<int, std::pair<Vektor, double>> koerper;  // with a point nearby, from where to measure
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || !geometriepunkt_anzahl(g)) continue;
    const auto punkt = [=](int i) { return vektor(geometriepunkt(g, i)); };
    auto& [mitte, volumen] = koerper.try_emplace(geometrie_bauteilnummer_lesen(g), punkt(1), 0).first->second;
    for (int d = 1; d <= geometriedreieck_anzahl(g); ++d) {
      const int* dreieck = geometriedreieck(g, d);
      volumen += spatprodukt(punkt(dreieck[1]) - mitte, punkt(dreieck[2]) - mitte, punkt(dreieck[3]) - mitte) / 6;
    }
  }
  std::map<int, double> ergebnis;
  for (const auto& [bauteil, k] : koerper) ergebnis[bauteil] = std::abs(k.second);
  return ergebnis;
}

// Curves count with their length: they become beams.
Bauteilmass geometriemass(int erste_geometrie) {
  Bauteilmass mass;
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g) {
    const auto punkt = [=](int i) { return vektor(geometriepunkt(g, i)); };
    if (geometrietyp_lesen(g) == GEOMETRIE_KURVE)
      for (int i = 2; i <= geometriepunkt_anzahl(g); ++i) mass.kanten += laenge(punkt(i) - punkt(i - 1));
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || !geometriepunkt_anzahl(g)) continue;
    for (int d = 1; d <= geometriedreieck_anzahl(g); ++d) {
      const int* dreieck = geometriedreieck(g, d);
      const Vektor p[] = {punkt(dreieck[1]), punkt(dreieck[2]), punkt(dreieck[3])};
      mass.flaeche += laenge(kreuzprodukt(p[1] - p[0], p[2] - p[0])) / 2;
      for (int k = 0; k < 3; ++k)
        if (dreieck[0] & 1 << k) mass.kanten += laenge(p[(k + 1) % 3] - p[k]) / 2;  // the face beyond has it, too
    }
  }
  for (const auto& [bauteil, volumen] : bauteilvolumen(erste_geometrie)) mass.volumen += volumen;
  return mass;
}

// Elements take the place of their faces in the view. What has none stays to be seen there.
void vernetzte_flaechen_ausblenden(int erste_geometrie, const std::map<int, std::string>& fehlende) {
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i)
    if (geometrietyp_lesen(i) == GEOMETRIE_FLAECHE && !fehlende.contains(geometrienummer_lesen(i))) geometrieshow_setzen(i, 0);
}

// Names of the connected parts: that of the first group which has elements there.
std::map<int, std::string> in_teile_gliedern(const std::map<int, std::string>& namen) {
  std::vector<int> gruppen = {0};
  for (int i = 1; i <= stlelement_anzahl(); ++i) gruppen.push_back(stlelement(i).gruppe);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  std::map<int, int> erste;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (namen.contains(gruppen[i])) {
      const auto [ort, neu] = erste.try_emplace(stlelement(i).gruppe, gruppen[i]);
      ort->second = std::min(ort->second, gruppen[i]);
    }
  std::map<int, std::string> teile;
  for (const auto& [teil, gruppe] : erste) teile[teil] = namen.at(gruppe);
  return teile;
}

// A thin wall that bends more than its elements can follow comes out too thick or too thin, and the part as much too stiff.
Importergebnis volumen_vergleichen(std::map<int, double> gruppen, const std::map<int, double>& bauteile,
                                   const std::map<int, std::string>& namen) {
  constexpr double erlaubt = 0.02;
  std::map<int, double> gefuellte;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (const Stlelement& e = stlelement(i); !e.volumen)
      if (const auto gruppe = gruppen.extract(e.gruppe)) gefuellte[e.bauteil] += gruppe.mapped();
  std::vector<std::string> ungenaue;
  for (const auto& [bauteil, volumen] : gefuellte) {
    const auto richtig = bauteile.find(bauteil);
    if (richtig == bauteile.end() || std::abs(volumen - richtig->second) <= erlaubt * richtig->second) continue;
    const int prozent = static_cast<int>(std::round(100 * (volumen / richtig->second - 1)));
    ungenaue.push_back(namen.at(bauteil) + (prozent > 0 ? " (+" : " (") + std::to_string(prozent) + " %)");
  }
  if (ungenaue.empty()) return {};
  return {MELDUNG_VOLUMEN_UNGENAU, aufzaehlung(ungenaue)};
}

// Fills the work store and takes it into the model. Where there are volumes, the surface has a name of its own.
// `volumen`: of each component, where it is known.
Importergebnis netz_uebernehmen(int arten, double laenge, const std::map<int, std::string>& namen,
                                const std::map<int, double>& volumen) {
  const std::map<int, std::string> teile = in_teile_gliedern(namen);
  std::vector<int> leere;
  if (arten & VOLUMEN) leere = viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1});
  const auto ist_leer = [&](int gruppe) { return std::ranges::find(leere, gruppe) != leere.end(); };
  const auto name = [&](int gruppe, bool volumen) {
    const auto teil = teile.find(gruppe);
    if (teil == teile.end()) return formatiert(volumen ? "VDA-Volumen%i" : "VDA-Flaechen%i", gruppe);
    return volumen || !(arten & VOLUMEN) || ist_leer(gruppe) ? teil->second : "VDA-Flaechen_" + teil->second;
  };
  const std::map<int, double> gefuellte = viewer_stldatei_elemente_schreiben(
      laenge, name, [&](const Stlelement& e) { return e.volumen || arten & FLAECHEN || ist_leer(e.gruppe); });
  return leere.empty() ? volumen_vergleichen(gefuellte, volumen, namen) : leere_melden(leere, name);
}

// A face covers no more than its whole surface, nor more than a square with its outline.
double hoechster_inhalt(const Freiformflaeche& f) {
  constexpr int teile = 8;
  double umriss = 0, summe = 0;
  for (const Grundlinie& l : f.linien) umriss += linienlaenge(l, 20);
  for (int i = 0; i < teile * teile; ++i) {
    const double u = i % teile, v = static_cast<double>(i / teile);
    const Vektor p = flaechenpunkt_bestimmen(f.form, {u / teile, v / teile});
    summe += laenge(kreuzprodukt(flaechenpunkt_bestimmen(f.form, {(u + 1) / teile, v / teile}) - p,
                                 flaechenpunkt_bestimmen(f.form, {u / teile, (v + 1) / teile}) - p));
  }
  return std::min(summe, umriss * umriss / 16);
}

// The faces don't say what they enclose. A coarse mesh does. Lengths are those of the file times `faktor`.
Bauteilmass freiformmass(const std::vector<Freiformflaeche>& flaechen, double faktor) {
  constexpr double elemente = 1500;
  double inhalt = 0;
  for (const Freiformflaeche& f : flaechen) inhalt += hoechster_inhalt(f);
  const double groesse = std::sqrt(inhalt / elemente);
  if (!(groesse > 0) || !std::isfinite(groesse)) return {};
  stlfelder_definieren(1);
  freiformflaechen_vernetzen(flaechen, groesse);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  const Bauteilmass mass = stlmass();
  stlfelder_definieren(0);
  const double laenge = groesse * faktor;
  return {mass.flaeche * laenge * laenge, 0, mass.volumen * laenge * laenge * laenge};
}

Importergebnis vdadatei_vernetzen(const Cadauftrag& auftrag) {
  constexpr double naehe = 0.01;  // of an element, or of a millimetre
  Vdadatei datei;
  if (!viewer_vdadatei_einlesen(auftrag.datei, naehe * (auftrag.groesse > 0 ? auftrag.groesse : 1) / auftrag.faktor, &datei))
    return {MELDUNG_KEINE_GEOMETRIE, ""};
  const Importergebnis groesse = groesse_festlegen(auftrag.groesse, freiformmass(datei.flaechen, auftrag.faktor), auftrag.arten);
  if (groesse.meldung) return groesse;
  std::map<int, std::string> namen;
  for (std::size_t i = 1; i < datei.gruppennamen.size(); ++i) namen[static_cast<int>(i)] = erlaubter_name(datei.gruppennamen[i]);
  stlfelder_definieren(1);
  std::vector<std::string> fehlende = datei.unlesbare;
  for (const int f : freiformflaechen_vernetzen(datei.flaechen, groesse.groesse / auftrag.faktor))
    fehlende.push_back(datei.flaechennamen[f]);
  Importergebnis ergebnis = netz_uebernehmen(auftrag.arten, groesse.groesse, namen, {});
  stlfelder_definieren(0);
  if (!fehlende.empty()) ergebnis = {MELDUNG_OHNE_FLAECHEN, aufzaehlung(fehlende)};
  ergebnis.groesse = groesse.groesse;
  return ergebnis;
}

// All components from this record on, each as a group of its own. Returns the faces that can't be meshed, each with
// its component.
std::map<int, std::string> bauteile_vernetzen(int erste_geometrie, double groesse, std::map<int, std::string>& namen) {
  std::map<int, std::string> fehlende;
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i) {
    if (geometrietyp_lesen(i) != GEOMETRIE_BAUTEIL) continue;
    const int bauteil = geometrie_bauteilnummer_lesen(i);
    namen[bauteil] = erlaubter_name(std::string(geometriename(i)));
    const int vorher = stlelement_anzahl();
    for (const int f : freiformflaechen_vernetzen(bauteilflaechen(bauteil), groesse, bauteillage(bauteil)))
      fehlende.try_emplace(f, geometriename(i));
    for (int e = vorher + 1; e <= stlelement_anzahl(); ++e) stlelement(e).bauteil = bauteil;
  }
  return fehlende;
}

}  // namespace

Importergebnis viewer_stepdatei_einlesen(const std::string& pfad, double groesse, int arten, double faktor) {
  const int erste = geometrie_anzahl() + 1;
  Importergebnis ergebnis = stepdatei_einlesen(pfad, faktor);
  const Importergebnis festgelegt = groesse_festlegen(groesse, geometriemass(erste), arten);
  std::printf(" GEOANZAHL: %i GROESSE: %.2f\n", geometrie_anzahl(), festgelegt.groesse);
  if (festgelegt.meldung) {
    geometrien_ab_loeschen(erste);
    return festgelegt;
  }
  ergebnis.groesse = groesse = festgelegt.groesse;
  balken_anlegen(erste, groesse);
  if (!arten) return ergebnis;
  std::map<int, std::string> namen;
  stlfelder_definieren(1);
  const std::map<int, std::string> fehlende = bauteile_vernetzen(erste, groesse, namen);
  vernetzte_flaechen_ausblenden(erste, fehlende);
  const Importergebnis gefuellt = netz_uebernehmen(arten, groesse, namen, bauteilvolumen(erste));
  stlfelder_definieren(0);
  if (ergebnis.meldung) return ergebnis;
  std::vector<std::string> flaechen;
  for (const auto& [nummer, bauteil] : fehlende) flaechen.push_back(flaechenname(bauteil, nummer));
  ergebnis.meldung = fehlende.empty() ? gefuellt.meldung : MELDUNG_OHNE_FLAECHEN;
  ergebnis.betroffene = fehlende.empty() ? gefuellt.betroffene : aufzaehlung(flaechen);
  return ergebnis;
}

std::string dateiart(const std::string& datei) {
  std::string endung = datei.substr(std::min(endungspunkt(datei), datei.size()));
  for (char& c : endung) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return endung;
}

bool ist_stepdatei(const std::string& datei) { return dateiart(datei) == ".stp" || dateiart(datei) == ".step"; }

Importergebnis caddatei_importieren(const Cadauftrag& auftrag) {
  if (!ist_stepdatei(auftrag.datei)) return vdadatei_vernetzen(auftrag);
  return viewer_stepdatei_einlesen(auftrag.datei, auftrag.groesse, auftrag.arten, auftrag.faktor);
}

}  // namespace korvex
