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

// Names of the connected parts, from those of the groups that their elements had before.
std::map<int, std::string> in_teile_gliedern(const std::map<int, std::string>& namen) {
  std::vector<int> gruppen = {0};
  for (int i = 1; i <= stlelement_anzahl(); ++i) gruppen.push_back(stlelement(i).gruppe);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  std::map<int, std::string> teile;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (const auto name = namen.find(gruppen[i]); name != namen.end()) teile.try_emplace(stlelement(i).gruppe, name->second);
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
  std::vector<int> fehlende;
  stlfelder_definieren(1);
  for (int i = erste; i <= geometrie_anzahl(); ++i) {
    if (geometrietyp_lesen(i) != GEOMETRIE_BAUTEIL) continue;
    const int bauteil = geometrie_bauteilnummer_lesen(i);
    namen[bauteil] = erlaubter_name(std::string(geometriename(i)));
    const std::vector<int> f = freiformflaechen_vernetzen(bauteilflaechen(bauteil), groesse, bauteillage(bauteil));
    fehlende.insert(fehlende.end(), f.begin(), f.end());
  }
  const Importergebnis gefuellt = netz_uebernehmen(arten, groesse, namen);
  stlfelder_definieren(0);
  if (gelesen.meldung) return gelesen;
  return fehlende.empty() ? gefuellt : Importergebnis{MELDUNG_OHNE_FLAECHEN, flaechennummern(fehlende)};
}

bool ist_stepdatei(const std::string& datei) {
  const std::size_t punkt = endungspunkt(datei);
  if (punkt == std::string::npos) return false;
  std::string endung = datei.substr(punkt);
  for (char& c : endung) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return endung == ".stp" || endung == ".step";
}

Importergebnis caddatei_importieren(const Cadauftrag& auftrag) {
  return viewer_stepdatei_einlesen(auftrag.datei, auftrag.groesse, auftrag.arten);
}

}  // namespace korvex
