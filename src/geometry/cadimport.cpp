#include "geometry/cadimport.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <map>
#include <set>
#include <utility>

#include "geometry/elementgroesse.h"
#include "geometry/geometriesatz.h"
#include "geometry/kantenmass.h"
#include "geometry/kantenteilung.h"
#include "geometry/koerperpruefung.h"
#include "geometry/netzuebernahme.h"
#include "geometry/rundung.h"
#include "geometry/stepimport.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/vdadatei.h"
#include "model/geometrie.h"
#include "model/namen.h"
#include "model/property.h"
#include "model/text.h"
#include "model/verweise.h"
#include "platform/datei.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

// The properties are named after the components. Decks separate names with commas and begin keywords with stars.
std::string erlaubter_name(std::string name) {
  for (char& c : name)
    if (static_cast<unsigned char>(c) < ' ' || c == ',' || c == '=' || c == '*') c = '_';
  return std::string(gekuerzt(name));
}

std::string freier_bauteilname(const std::string& name, const std::set<std::string>& vergebene) {
  return freier_name(name, [&](const std::string& n) {
    return vergebene.contains(n) || propertynummer_bestimmen(n) || propertynummer_bestimmen(FLAECHENNAME + n);
  });
}

// Different bodies have different names, copies of one shape share theirs.
std::map<int, std::string> bauteilnamen(int erste_geometrie) {
  std::map<int, std::vector<int>> gestalten;  // numbers of the faces
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g)
    if (geometrietyp_lesen(g) == GEOMETRIE_FLAECHE)
      gestalten[geometrie_bauteilnummer_lesen(g)].push_back(geometrienummer_lesen(g));
  std::map<std::pair<std::string, std::vector<int>>, std::string> vergebene;
  std::set<std::string> alle;
  std::map<int, std::string> namen;
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_BAUTEIL) continue;
    const int bauteil = geometrie_bauteilnummer_lesen(g);
    const std::string name = erlaubter_name(std::string(geometriename(g)));
    std::string& eigener = vergebene[{name, gestalten[bauteil]}];
    if (eigener.empty()) eigener = freier_bauteilname(name, alle);
    alle.insert(eigener);
    namen[bauteil] = eigener;
  }
  return namen;
}

void geometrien_ab_loeschen(int erste) {
  for (int i = erste; i <= geometrie_anzahl(); ++i) geometrie_markieren(i, 1);
  markierte_geometrien_loeschen();
}

struct Flaechenecke {
  Flaechenort uv;
  Vektor ort;
  int unbestimmt;  // at a tip one parameter is as good as any other, else -1
};

Vektor mitte_bestimmen(const Grundflaeche& flaeche, const Flaechenecke& a, const Flaechenecke& b) {
  Flaechenort uv;
  for (int c = 0; c < 2; ++c) uv[c] = a.unbestimmt == c ? b.uv[c] : b.unbestimmt == c ? a.uv[c] : (a.uv[c] + b.uv[c]) / 2;
  return flaechenpunkt_bestimmen(flaeche, uv);
}

// What a triangle of the view encloses with the point, once it bends like its surface: four smaller ones miss a quarter of what
// one misses. With flat triangles a slim lens would lack a tenth.
double dreieckvolumen(const Grundflaeche& flaeche, const std::array<const Flaechenecke*, 3>& ecken, const Vektor& punkt) {
  Vektor p[3], mitten[3];  // each middle follows its corner
  for (int i = 0; i < 3; ++i) {
    p[i] = ecken[i]->ort - punkt;
    mitten[i] = mitte_bestimmen(flaeche, *ecken[i], *ecken[(i + 1) % 3]) - punkt;
  }
  double vier = spatprodukt(mitten[0], mitten[1], mitten[2]);
  for (int i = 0; i < 3; ++i) vier += spatprodukt(p[i], mitten[i], mitten[(i + 2) % 3]);
  return (4 * vier - spatprodukt(p[0], p[1], p[2])) / 3 / 6;
}

// Of each component, as its faces enclose it. What is open has no volume.
std::map<int, double> bauteilvolumen(int erste_geometrie, const std::set<int>& offene) {
  std::map<int, std::pair<Vektor, double>> koerper;  // with a point nearby, from where to measure
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || !geometriepunkt_anzahl(g)) continue;
    if (offene.contains(geometrie_bauteilnummer_lesen(g))) continue;
    const Grundflaeche flaeche = grundflaeche_im_satz(geometrie_lesen(g));
    std::vector<Flaechenecke> ecken;
    for (int i = 1; i <= geometriepunkt_anzahl(g); ++i) {
      const Flaechenort uv = {geometriepunkt(g, i)[3], geometriepunkt(g, i)[4]};
      ecken.push_back({uv, flaechenpunkt_bestimmen(flaeche, uv), unbestimmter_parameter(flaeche, uv)});
    }
    auto& [mitte, volumen] = koerper.try_emplace(geometrie_bauteilnummer_lesen(g), ecken[0].ort, 0).first->second;
    for (int d = 1; d <= geometriedreieck_anzahl(g); ++d) {
      const int* dreieck = geometriedreieck(g, d);
      volumen += dreieckvolumen(flaeche, {&ecken[dreieck[1] - 1], &ecken[dreieck[2] - 1], &ecken[dreieck[3] - 1]}, mitte);
    }
  }
  std::map<int, double> ergebnis;
  for (const auto& [bauteil, k] : koerper) ergebnis[bauteil] = std::abs(k.second);
  return ergebnis;
}

// Curves count with their length when they become beams.
Bauteilmass geometriemass(int erste_geometrie, bool mit_balken, const std::map<int, double>& volumen) {
  Bauteilmass mass;
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g) {
    const auto punkt = [=](int i) { return vektor(geometriepunkt(g, i)); };
    if (mit_balken && geometrietyp_lesen(g) == GEOMETRIE_KURVE)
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
  for (const auto& [bauteil, v] : volumen) mass.volumen += v;
  return mass;
}

// Elements take the place of their faces in the view. What has none stays to be seen there.
void vernetzte_flaechen_ausblenden(int erste_geometrie, const std::map<int, std::string>& fehlende) {
  for (int i = erste_geometrie; i <= geometrie_anzahl(); ++i)
    if (geometrietyp_lesen(i) == GEOMETRIE_FLAECHE && !fehlende.contains(geometrienummer_lesen(i))) geometrieshow_setzen(i, 0);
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
  for (const Freiformflaeche& f : flaechen) inhalt += f.inhalt;
  const double groesse = std::sqrt(inhalt / elemente);
  if (!(groesse > 0) || !std::isfinite(groesse)) return {};
  stlfelder_definieren(1);
  freiformflaechen_vernetzen(flaechen, groesse, am_ursprung, {.kleinster_radius = HUGE_VAL});
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  const Bauteilmass mass = stlmass();
  stlfelder_definieren(0);
  const double laenge = groesse * faktor;
  return {mass.flaeche * laenge * laenge, 0, mass.volumen * laenge * laenge * laenge, mass.ein_koerper};
}

Importergebnis grobe_radien_melden(double groesster) {
  if (groesster > 0) return {MELDUNG_RADIEN_GROB, zahltext(static_cast<float>(gerundet(groesster, 3)))};
  return {};
}

struct Vdateil {
  Vdadatei datei;
  Bauteilmass mass;
  bool geschlossen;
};

constexpr double naehe = 0.01;  // of curves that meet, as a part of the elements

// `laenge`: of these elements, in mm. False: there is no face.
bool vdateil_lesen(const Cadauftrag& auftrag, double laenge, Vdateil* teil) {
  if (!viewer_vdadatei_einlesen(auftrag.datei, naehe * laenge / auftrag.faktor, &teil->datei)) return false;
  for (Freiformflaeche& f : teil->datei.flaechen)
    f.inhalt = hoechster_inhalt(f), f.hohlradius = hohlradius_bestimmen(f.form, 0, {0, 0}, {1, 1});
  teil->mass = freiformmass(teil->datei.flaechen, auftrag.faktor);
  teil->geschlossen = ist_geschlossen(teil->datei.flaechen);
  return true;
}

// Of the edges that a face has for itself, also on both sides of a slit. Those that vanish in a joint don't count.
double freier_rand(const Vdadatei& datei, double kuerzeste) {
  struct Rand {
    const Freiformflaeche* flaeche;  // nullptr: another one has it, too
    double laenge = 0;
  };
  std::map<Kantenteilung::Kante, Rand> raender;
  for (const Freiformflaeche& f : datei.flaechen)
    for (const Grundlinie& l : f.linien) {
      Rand& rand = raender.try_emplace(kantenschluessel(l), Rand{&f}).first->second;
      if (rand.flaeche != &f) rand.flaeche = nullptr;
      if (const double laenge = linienlaenge(l, 10); laenge > kuerzeste) rand.laenge += laenge;
    }
  double summe = 0;
  for (const auto& [kante, rand] : raender) summe += rand.flaeche ? rand.laenge : 0;
  return summe;
}

// How far apart curves may end follows from the elements, and their size from the part: what a millimetre leaves open is read
// once more. Small gaps between its faces are none for elements that are larger. A slit within a face is no such gap: what stays
// open is joined no further than its gaps are wide.
void luecken_schliessen(const Cadauftrag& auftrag, Vdateil* teil) {
  const double groesse = groesse_festlegen(0, teil->mass, auftrag.arten).groesse;
  Vdateil grob;
  if (teil->geschlossen || groesse <= 1 || !vdateil_lesen(auftrag, groesse, &grob) ||
      grob.datei.unlesbare.size() > teil->datei.unlesbare.size())
    return;
  const double kuerzeste = 2 * naehe * groesse / auftrag.faktor, rand = freier_rand(grob.datei, kuerzeste) + kuerzeste;
  const auto genuegt = [&] {
    return teil->datei.unlesbare.size() <= grob.datei.unlesbare.size() && freier_rand(teil->datei, kuerzeste) <= rand;
  };
  for (double laenge = 2; !grob.geschlossen && laenge < groesse; laenge *= 2)
    if (genuegt() || !vdateil_lesen(auftrag, laenge, teil)) return;
  if (grob.geschlossen || !genuegt()) *teil = std::move(grob);
}

Importergebnis vdadatei_vernetzen(const Cadauftrag& auftrag) {
  const double anfang = uhr_sekunden();
  const bool vorgegeben = auftrag.groesse > 0;
  Vdateil teil;
  if (!vdateil_lesen(auftrag, vorgegeben ? auftrag.groesse : 1, &teil)) return {MELDUNG_KEINE_GEOMETRIE, ""};
  if (!vorgegeben) luecken_schliessen(auftrag, &teil);
  const auto& [datei, mass, geschlossen] = teil;
  const Importergebnis groesse = groesse_festlegen(auftrag.groesse, mass, auftrag.arten);
  if (groesse.meldung) return groesse;
  Netzauftrag netz = {.arten = auftrag.arten,
                      .groesse = groesse.groesse,
                      .vorgegeben = vorgegeben,
                      .anfang = anfang,
                      .flaeche = mass.flaeche,
                      .bauteile = {0}};  // what belongs together shows only once it is meshed
  if (!geschlossen) netz.offene = {0};
  for (std::size_t i = 1; i < datei.gruppennamen.size(); ++i)
    netz.namen[static_cast<int>(i)] = freier_bauteilname(erlaubter_name(datei.gruppennamen[i]), {});
  std::vector<std::string> fehlende;
  const double kleinster_radius = kleinster_radius_bestimmen({{&datei.flaechen, groesse.groesse / auftrag.faktor}});
  double grober_radius = 0;
  netz.vernetzen = [&](const Durchgang& d) {
    fehlende = datei.unlesbare;
    const double laenge = d.groesse / auftrag.faktor;
    const Vernetzungsart art = {d.art.wachsend, d.art.sekunden, kleinster_radius};
    grober_radius = auftrag.faktor * groesster_grober_radius(datei.flaechen, laenge, laenge, art);
    const std::vector<int> gescheiterte = freiformflaechen_vernetzen(datei.flaechen, laenge, am_ursprung, art);
    for (const int f : gescheiterte) fehlende.push_back(datei.flaechennamen[f]);
    return gescheiterte.empty() ? std::map<int, int>() : std::map<int, int>{{0, static_cast<int>(gescheiterte.size())}};
  };
  Importergebnis ergebnis = netz_uebernehmen(netz);
  if (!ergebnis.meldung && auftrag.arten & VOLUMEN)
    ergebnis = grobe_waende_melden(hilfreiche_groesse(groesse.groesse, mass, mass));
  if (!ergebnis.meldung) ergebnis = grobe_radien_melden(grober_radius);
  if (!fehlende.empty()) ergebnis = {MELDUNG_OHNE_FLAECHEN, aufzaehlung(fehlende)};
  ergebnis.groesse = groesse.groesse;
  return ergebnis;
}

struct Bauteil {
  std::vector<Freiformflaeche> flaechen;
  Achsen lage;
  Bauteilmass mass = {};
  double groesse = 1;        // of its elements, as a part of the common one
  double hoechste = 0;       // up to here they can grow where the file gets too many of them
  double alleine = 1;        // the same if it were alone in the file
  double laenge = 0;         // of its elements in the last pass
  double grober_radius = 0;  // the largest one that the last pass has left coarse
  std::vector<int> fehlende = {};
};

// Elements that suit a machine are too large for its smallest part, and for thin walls.
void eigene_groesse_bestimmen(const Netzauftrag& auftrag, Bauteil& b) {
  constexpr double flaechenelemente = 60000;  // in all, if they were as small as these
  const auto alleine = [&](int arten) { return groesse_festlegen(0, b.mass, arten).groesse / auftrag.groesse; };
  const double feine = auftrag.arten & VOLUMEN ? feinheit(b.mass) : 1, massiv = alleine(FLAECHEN);
  if (!(massiv > 0)) return;
  b.alleine = feine > 1 ? alleine(VOLUMEN) : massiv;
  b.groesse = std::min(1., laenge_neben_anderen(feine) * b.alleine);
  if (feine <= 1) return;
  b.hoechste = std::max(massiv, std::min(1., laenge_neben_anderen(1) * massiv));
  b.groesse = std::max(b.groesse, std::min(b.hoechste, std::sqrt(auftrag.flaeche / flaechenelemente) / auftrag.groesse));
}

double kleinster_radius_bestimmen(const std::map<int, Bauteil>& bauteile, double groesse) {
  std::vector<Koerperflaechen> koerper;
  for (const auto& [nummer, b] : bauteile) koerper.push_back({&b.flaechen, b.groesse * groesse});
  return kleinster_radius_bestimmen(koerper);
}

// Each component is a group of its own. One that takes too long leaves half of the time to the others. Returns how many faces of
// them can't be meshed.
std::map<int, int> einmal_vernetzen(const Durchgang& d, double ende, double kleinster_radius, std::map<int, Bauteil>& bauteile) {
  std::map<int, int> luecken;
  for (const int bauteil : d.bauteile) {
    Bauteil& b = bauteile.at(bauteil);
    const int vorher = stlelement_anzahl();
    b.laenge = b.groesse * d.groesse;
    const double feine = std::min(b.laenge, b.alleine * d.groesse);
    const Vernetzungsart art = {d.art.wachsend, (ende - uhr_sekunden()) / 2, kleinster_radius, d.groesse};
    b.fehlende = freiformflaechen_vernetzen(b.flaechen, b.laenge, b.lage, art);
    b.grober_radius = groesster_grober_radius(b.flaechen, b.laenge, feine, art);
    if (!b.fehlende.empty()) luecken[bauteil] = static_cast<int>(b.fehlende.size());
    for (int e = vorher + 1; e <= stlelement_anzahl(); ++e) stlelement(e).bauteil = bauteil;
  }
  return luecken;
}

bool duenne_vergroebern(double faktor, std::map<int, Bauteil>& bauteile) {
  bool groeber = false;
  for (auto& [nummer, b] : bauteile)
    if (b.groesse < b.hoechste) b.groesse = std::min(b.hoechste, faktor * b.groesse), groeber = true;
  return groeber;
}

// Tubes take more elements than their surface tells, about half as many when they are twice as long.
std::map<int, int> bauteile_vernetzen(const Durchgang& d, double kleinster_radius, std::map<int, Bauteil>& bauteile) {
  constexpr double hoechstens = 170000, etwas_mehr = 1.05;
  const double ende = uhr_sekunden() + d.art.sekunden;
  while (true) {
    std::map<int, int> luecken = einmal_vernetzen(d, ende, kleinster_radius, bauteile);
    int dreiecke = 0;
    for (int e = 1; e <= stlelement_anzahl(); ++e) dreiecke += eckenzahl(stlelement(e).ecken) - 2;
    const bool genug = dreiecke <= hoechstens || !d.art.wachsend;  // later passes are finer for a reason
    if (genug || !duenne_vergroebern(etwas_mehr * dreiecke / hoechstens, bauteile)) return luecken;
    stlfelder_definieren(0);
    stlfelder_definieren(1);
  }
}

Importergebnis grobe_stellen_melden(const std::map<int, Bauteil>& bauteile, const Bauteilmass& datei, int arten) {
  double radius = 0, groesse = HUGE_VAL;
  for (const auto& [nummer, b] : bauteile) {
    radius = std::max(radius, b.grober_radius);
    if (const double g = arten & VOLUMEN ? hilfreiche_groesse(b.laenge, b.mass, datei) : 0; g > 0) groesse = std::min(groesse, g);
  }
  return groesse < HUGE_VAL ? grobe_waende_melden(groesse) : grobe_radien_melden(radius);
}

bool hat_flaechen(int erste_geometrie) {
  for (int g = erste_geometrie; g <= geometrie_anzahl(); ++g)
    if (geometrietyp_lesen(g) == GEOMETRIE_FLAECHE) return true;
  return false;
}

}  // namespace

Importergebnis viewer_stepdatei_einlesen(const std::string& pfad, double groesse, int arten, double faktor) {
  const double anfang = uhr_sekunden();
  const int erste = geometrie_anzahl() + 1;
  Importergebnis ergebnis = stepdatei_einlesen(pfad, faktor);
  // Beside faces, curves are sketches, axes and notes.
  const bool mit_balken = !arten || (!hat_flaechen(erste) && ergebnis.meldung != MELDUNG_OHNE_FLAECHEN);
  const std::map<int, std::string> namen = bauteilnamen(erste);
  std::map<int, Bauteil> bauteile;
  std::set<int> offene;
  for (const auto& [bauteil, name] : namen) {
    const Bauteil& b = bauteile[bauteil] = {bauteilflaechen(bauteil), bauteillage(bauteil)};
    if (!ist_geschlossen(b.flaechen)) offene.insert(bauteil);
  }
  const std::map<int, double> volumen = bauteilvolumen(erste, offene);
  Bauteilmass mass = geometriemass(erste, mit_balken, volumen);
  mass.ein_koerper = namen.size() == 1 && volumen.size() == 1;
  const Importergebnis festgelegt = groesse_festlegen(groesse, mass, arten);
  std::printf(" GEOANZAHL: %i GROESSE: %.2f\n", geometrie_anzahl(), festgelegt.groesse);
  if (festgelegt.meldung) {
    geometrien_ab_loeschen(erste);
    return festgelegt;
  }
  ergebnis.groesse = festgelegt.groesse;
  if (mit_balken) balken_anlegen(erste, festgelegt.groesse);
  if (!arten) return ergebnis;
  Netzauftrag auftrag = {.arten = arten,
                         .groesse = festgelegt.groesse,
                         .vorgegeben = groesse > 0,
                         .anfang = anfang,
                         .flaeche = mass.flaeche,
                         .offene = offene,
                         .namen = namen,
                         .volumen = volumen};
  for (auto& [bauteil, b] : bauteile) {
    for (const Freiformflaeche& f : b.flaechen) b.mass.flaeche += f.inhalt;
    if (volumen.contains(bauteil)) b.mass.volumen = volumen.at(bauteil), b.mass.ein_koerper = true;
    if (!auftrag.vorgegeben) eigene_groesse_bestimmen(auftrag, b);
    auftrag.bauteile.insert(bauteil);
  }
  const double kleinster_radius = kleinster_radius_bestimmen(bauteile, auftrag.groesse);
  auftrag.vernetzen = [&](const Durchgang& d) { return bauteile_vernetzen(d, kleinster_radius, bauteile); };
  Importergebnis gefuellt = netz_uebernehmen(auftrag);
  if (bauteile.size() == 1 && bauteile.begin()->second.groesse > 1)
    ergebnis.groesse = gerundet(bauteile.begin()->second.groesse * ergebnis.groesse, 3);
  std::map<int, std::string> flaechen;  // that are missing, by their number in the file
  for (const auto& [bauteil, b] : bauteile)
    for (const int nummer : b.fehlende) flaechen.try_emplace(nummer, flaechenname(namen.at(bauteil), nummer));
  if (!gefuellt.meldung) gefuellt = grobe_stellen_melden(bauteile, mass, arten);
  vernetzte_flaechen_ausblenden(erste, flaechen);
  if (ergebnis.meldung) return ergebnis;
  std::vector<std::string> fehlende;
  for (const auto& [nummer, name] : flaechen) fehlende.push_back(name);
  ergebnis.meldung = flaechen.empty() ? gefuellt.meldung : MELDUNG_OHNE_FLAECHEN;
  ergebnis.betroffene = flaechen.empty() ? gefuellt.betroffene : aufzaehlung(fehlende);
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
