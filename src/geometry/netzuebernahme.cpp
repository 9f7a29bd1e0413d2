#include "geometry/netzuebernahme.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <utility>

#include "geometry/koerperpruefung.h"
#include "geometry/stepimport.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlmodell.h"
#include "geometry/stlnetz.h"
#include "geometry/stlpflege.h"
#include "geometry/stltetraeder.h"
#include "model/text.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

// What the work store holds after a pass.
struct Netzstand {
  double groesse;
  std::map<int, std::string> teile;  // names of the connected parts
  std::vector<int> leere;
  std::string voller_ordner;
  Tetraederkanten kanten;
  std::map<int, Mangel> maengel;
};

struct Befund {
  Leere leere;
  bool zu_weit_weg = false;
  std::vector<std::string> verzerrte, ungenaue;
};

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

struct Versuch {
  int durchgang = 0;
  bool geputzt = false;
  auto operator<=>(const Versuch&) const = default;
};

// Edges of one length from the second pass on: some thin walls cross themselves where they grow.
Durchgang durchgang_planen(const Netzauftrag& a, const std::set<int>& bauteile, int nummer) {
  constexpr double feiner = 0.7, mindestens = 30, je_element = 1e-3;
  const double groesse = a.groesse * std::pow(feiner, nummer);
  return {bauteile, groesse, {nummer == 0, mindestens + je_element * a.flaeche / (groesse * groesse)}};
}

void fuellen(const Netzauftrag& a, const std::map<int, int>& luecken, Netzstand& n) {
  stlkoerper_trennen();
  if (a.arten & VOLUMEN) n.leere = viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1}, &n.voller_ordner);
  n.kanten = tetraederkanten_bestimmen();
  std::map<int, double> volumen = a.volumen;
  for (auto& [bauteil, v] : volumen) v /= n.groesse * n.groesse * n.groesse;
  n.maengel = maengel_bestimmen(n.leere, volumen, n.kanten, (a.arten & FLAECHEN) != 0);
  for (const auto& [bauteil, anzahl] : luecken) n.maengel[bauteil] = {FLAECHEN_FEHLEN, 0, 1. * anzahl};
}

Netzstand netz_erzeugen(const Netzauftrag& a, const std::set<int>& bauteile, const Versuch& v) {
  const Durchgang d = durchgang_planen(a, bauteile, v.durchgang);
  Netzstand n = {d.groesse, {}, {}, {}, {}, {}};
  stlfelder_definieren(1);
  std::map<int, int> luecken = a.vernetzen(d);
  n.teile = in_teile_gliedern(a.namen);
  if (v.geputzt) {
    const std::vector<int> vorher = bauteile_der_gruppen();
    stloberflaeche_putzen();
    n.teile = in_teile_gliedern(n.teile);
    const std::vector<int> nachher = bauteile_der_gruppen();
    for (const int bauteil : bauteile)  // of a foil nothing may be left
      if (const auto weg = std::ranges::count(vorher, bauteil) - std::ranges::count(nachher, bauteil); weg > 0)
        luecken[bauteil] += static_cast<int>(weg);
  }
  fuellen(a, luecken, n);
  return n;
}

// Leaves out some components. Where there are volumes, the surface has a name of its own.
void in_modell_schreiben(const Netzauftrag& a, const Netzstand& n, const std::set<int>& ohne, Befund& befund) {
  const std::vector<int> bauteile = bauteile_der_gruppen();
  const auto bleibt_draussen = [&](int gruppe) { return ohne.contains(bauteile[gruppe]); };
  const auto ist_leer = [&](int gruppe) { return std::ranges::find(n.leere, gruppe) != n.leere.end(); };
  const Gruppenname namenlos = freie_propertynamen(a.namenlos);
  const auto name = [&](int gruppe, bool volumen) {
    const auto teil = n.teile.find(gruppe);
    if (teil == n.teile.end()) return namenlos(gruppe, volumen);
    return volumen || !(a.arten & VOLUMEN) || ist_leer(gruppe) ? teil->second : FLAECHENNAME + teil->second;
  };
  viewer_stldatei_elemente_schreiben(
      n.groesse, name,
      [&](const Stlelement& e) { return !bleibt_draussen(e.gruppe) && (e.volumen || a.arten & FLAECHEN || ist_leer(e.gruppe)); },
      n.kanten);
  befund.zu_weit_weg |= liegt_zu_weit_weg(1);
  std::vector<int> leere = n.leere;
  std::erase_if(leere, bleibt_draussen);
  leere_aufnehmen(befund.leere, leere, name);
  if (!leere.empty() && !n.voller_ordner.empty()) befund.leere.voller_ordner = n.voller_ordner;
  for (const auto& [bauteil, mangel] : n.maengel) {
    constexpr double nennenswert = 0.02;
    if (ohne.contains(bauteil)) continue;
    if (mangel.art == ELEMENTE_VERZERRT) befund.verzerrte.push_back(name(mangel.gruppe, (a.arten & VOLUMEN) != 0));
    if (mangel.art != VOLUMEN_WEICHT_AB || std::abs(mangel.ausmass) <= nennenswert) continue;
    const int prozent = static_cast<int>(std::round(100 * mangel.ausmass));
    befund.ungenaue.push_back(name(mangel.gruppe, true) + (prozent > 0 ? " (+" : " (") + std::to_string(prozent) + " %)");
  }
}

Importergebnis meldung_waehlen(const Befund& b) {
  if (b.zu_weit_weg) return {MELDUNG_ZU_WEIT_WEG, ""};  // that spoils the rest, too
  if (!b.leere.namen.empty()) return leere_melden(b.leere);
  if (!b.verzerrte.empty()) return {MELDUNG_VERZERRT, aufzaehlung(b.verzerrte)};
  if (!b.ungenaue.empty()) return {MELDUNG_VOLUMEN_UNGENAU, aufzaehlung(b.ungenaue)};
  return {};
}

struct Ergebnis {
  Mangel mangel;
  Versuch versuch;
};
bool ist_besser(const Mangel& a, const Mangel& b) {
  return std::pair(a.art, std::abs(a.ausmass)) < std::pair(b.art, std::abs(b.ausmass));
}

}  // namespace

Importergebnis netz_uebernehmen(const Netzauftrag& a) {
  constexpr int durchgaenge = 3;
  constexpr double geduld = 5;  // seconds, after which no pass begins
  int letzter = a.vorgegeben ? 0 : durchgaenge - 1;
  Befund befund;
  std::map<int, Ergebnis> beste;
  std::set<int> uebrige = a.bauteile;
  for (int i = 0; i <= letzter && !uebrige.empty(); ++i) {
    std::set<int> bauteile = std::exchange(uebrige, {});
    for (const bool geputzt : {false, true}) {
      if (bauteile.empty()) break;
      const Versuch v = {i, geputzt};
      const Netzstand n = netz_erzeugen(a, bauteile, v);
      const bool eilig = uhr_sekunden() - a.anfang > geduld;
      if (eilig) letzter = i;
      std::set<int> zu_putzende;
      for (const auto& [bauteil, mangel] : n.maengel) {
        if (mangel.art == NICHT_GEFUELLT && a.offene.contains(bauteil)) continue;
        Ergebnis& bestes = beste.try_emplace(bauteil, mangel, v).first->second;
        if (ist_besser(mangel, bestes.mangel)) bestes = {mangel, v};
        if (!geputzt && (mangel.art == ELEMENTE_VERZERRT || (mangel.art == NICHT_GEFUELLT && !eilig)))
          zu_putzende.insert(bauteil);
        else if (i < letzter || bestes.versuch != v)
          uebrige.insert(bauteil);
      }
      std::set<int> draussen = uebrige;
      draussen.insert(zu_putzende.begin(), zu_putzende.end());
      in_modell_schreiben(a, n, draussen, befund);
      stlfelder_definieren(0);
      bauteile = std::move(zu_putzende);
    }
  }
  std::map<Versuch, std::set<int>> fruehere;  // that were better than the last one
  for (const int bauteil : uebrige) fruehere[beste.at(bauteil).versuch].insert(bauteil);
  for (const auto& [versuch, bauteile] : fruehere) {
    in_modell_schreiben(a, netz_erzeugen(a, bauteile, versuch), {}, befund);
    stlfelder_definieren(0);
  }
  return meldung_waehlen(befund);
}

}  // namespace korvex
