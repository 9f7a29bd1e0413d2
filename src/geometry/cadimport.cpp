#include "geometry/cadimport.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <map>
#include <set>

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

double flaecheninhalt(int geometrie) {
  double summe = 0;
  for (int d = 1; d <= geometriedreieck_anzahl(geometrie); ++d) {
    const int* ecken = geometriedreieck(geometrie, d) + 1;
    const Vektor a = vektor(geometriepunkt(geometrie, ecken[0]));
    summe +=
        laenge(kreuzprodukt(vektor(geometriepunkt(geometrie, ecken[1])) - a, vektor(geometriepunkt(geometrie, ecken[2])) - a)) /
        2;
  }
  return summe;
}

// A size typed a hundred times too small would take all the memory.
bool waere_zu_fein(int erste_geometrie, double groesse, int arten) {
  constexpr double hoechstens = 2e7;
  double summe = balkenanzahl(erste_geometrie, groesse);
  for (int i = erste_geometrie; arten && i <= geometrie_anzahl(); ++i)
    if (geometrietyp_lesen(i) == GEOMETRIE_FLAECHE) summe += flaecheninhalt(i) / groesse / groesse;
  return summe > hoechstens;
}

// Elements take the place of their faces in the view. What has none stays to be seen there.
void vernetzte_flaechen_ausblenden(int erste_geometrie, const std::vector<int>& fehlende) {
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i)
    if (geometrietyp_lesen(i) == GEOMETRIE_FLAECHE && std::ranges::find(fehlende, geometrienummer_lesen(i)) == fehlende.end())
      geometrieshow_setzen(i, 0);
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

// Fills the work store and takes it into the model. Where there are volumes, the surface has a name of its own.
Importergebnis netz_uebernehmen(int arten, double laenge, const std::map<int, std::string>& namen) {
  const std::map<int, std::string> teile = in_teile_gliedern(namen);
  std::vector<int> leere;
  if (arten & VOLUMEN) leere = viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1});
  const auto ist_leer = [&](int gruppe) { return std::ranges::find(leere, gruppe) != leere.end(); };
  const auto name = [&](int gruppe, bool volumen) {
    const auto teil = teile.find(gruppe);
    if (teil == teile.end()) return formatiert(volumen ? "VDA-Volumen%i" : "VDA-Flaechen%i", gruppe);
    return volumen || !(arten & VOLUMEN) || ist_leer(gruppe) ? teil->second : "VDA-Flaechen_" + teil->second;
  };
  viewer_stldatei_elemente_schreiben(laenge, name,
                                     [&](const Stlelement& e) { return e.volumen || arten & FLAECHEN || ist_leer(e.gruppe); });
  std::set<std::string> betroffene;
  for (const int gruppe : leere) betroffene.insert(name(gruppe, false));
  std::string text;
  for (const std::string& b : betroffene) text += (text.empty() ? "" : ", ") + b;
  return leere.empty() ? Importergebnis() : Importergebnis{MELDUNG_OHNE_VOLUMEN, text};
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

// Lengths in the file are `faktor` times as small as in the model.
Importergebnis vdadatei_vernetzen(const Cadauftrag& auftrag) {
  constexpr double hoechstens = 2e7, naehe = 0.01;
  const double groesse = auftrag.groesse / auftrag.faktor;
  Vdadatei datei;
  if (!viewer_vdadatei_einlesen(auftrag.datei, naehe * groesse, &datei)) return {MELDUNG_KEINE_GEOMETRIE, ""};
  double elemente = 0;
  for (const Freiformflaeche& f : datei.flaechen) elemente += hoechster_inhalt(f) / groesse / groesse;
  if (elemente > hoechstens) return {MELDUNG_ZU_FEIN, ""};
  std::map<int, std::string> namen;
  for (std::size_t i = 1; i < datei.gruppennamen.size(); ++i) namen[static_cast<int>(i)] = erlaubter_name(datei.gruppennamen[i]);
  stlfelder_definieren(1);
  std::vector<std::string> fehlende = datei.unlesbare;
  for (const int f : freiformflaechen_vernetzen(datei.flaechen, groesse)) fehlende.push_back(datei.flaechennamen[f]);
  const Importergebnis gefuellt = netz_uebernehmen(auftrag.arten, auftrag.groesse, namen);
  stlfelder_definieren(0);
  return fehlende.empty() ? gefuellt : Importergebnis{MELDUNG_OHNE_FLAECHEN, aufzaehlung(fehlende)};
}

// All components from this record on, each as a group of its own. Returns the faces that can't be meshed.
std::vector<int> bauteile_vernetzen(int erste_geometrie, double groesse, std::map<int, std::string>& namen) {
  std::vector<int> fehlende;
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i) {
    if (geometrietyp_lesen(i) != GEOMETRIE_BAUTEIL) continue;
    const int bauteil = geometrie_bauteilnummer_lesen(i);
    namen[bauteil] = erlaubter_name(std::string(geometriename(i)));
    const std::vector<int> f = freiformflaechen_vernetzen(bauteilflaechen(bauteil), groesse, bauteillage(bauteil));
    fehlende.insert(fehlende.end(), f.begin(), f.end());
  }
  return fehlende;
}

}  // namespace

Importergebnis viewer_stepdatei_einlesen(const std::string& pfad, double groesse, int arten) {
  const int erste = geometrie_anzahl() + 1;
  const Importergebnis gelesen = stepdatei_einlesen(pfad);
  std::printf(" GEOANZAHL: %i GROESSE: %.2f\n", geometrie_anzahl(), groesse);
  if (waere_zu_fein(erste, groesse, arten)) {
    geometrien_ab_loeschen(erste);
    return {MELDUNG_ZU_FEIN, ""};
  }
  balken_anlegen(erste, groesse);
  if (!arten) return gelesen;
  std::map<int, std::string> namen;
  stlfelder_definieren(1);
  const std::vector<int> fehlende = bauteile_vernetzen(erste, groesse, namen);
  vernetzte_flaechen_ausblenden(erste, fehlende);
  const Importergebnis gefuellt = netz_uebernehmen(arten, groesse, namen);
  stlfelder_definieren(0);
  if (gelesen.meldung) return gelesen;
  std::vector<std::string> nummern;
  for (const int f : fehlende) nummern.push_back("#" + std::to_string(f));
  return fehlende.empty() ? gefuellt : Importergebnis{MELDUNG_OHNE_FLAECHEN, aufzaehlung(nummern)};
}

bool ist_stepdatei(const std::string& datei) {
  const std::size_t punkt = endungspunkt(datei);
  if (punkt == std::string::npos) return false;
  std::string endung = datei.substr(punkt);
  for (char& c : endung) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return endung == ".stp" || endung == ".step";
}

Importergebnis caddatei_importieren(const Cadauftrag& auftrag) {
  if (!ist_stepdatei(auftrag.datei)) return vdadatei_vernetzen(auftrag);
  return viewer_stepdatei_einlesen(auftrag.datei, auftrag.groesse, auftrag.arten);
}

}  // namespace korvex
