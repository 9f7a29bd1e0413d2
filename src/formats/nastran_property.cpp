#include "formats/nastran_property.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "formats/fremddatei.h"
#include "formats/fremdprofil.h"
#include "formats/fremdquerschnitt.h"
#include "formats/lesemeldungen.h"
#include "formats/nastran_woerter.h"
#include "model/material.h"
#include "model/property.h"

namespace korvex {

namespace {

constexpr int integrationspunkte = 5;

float zahl(std::string_view feld, float vorgabe) { return feld.empty() ? vorgabe : fremdzahl(feld); }

void materialwert_schreiben(int block, float wert) {
  const int zeile[] = {3, 1, float2integer(wert), float2integer(keine_temperatur)};
  if (wert != 0) materialwerte_schreiben(block, zeile);
}

// Of E, G and NU any two give the third. A G too small for any solid gives the largest ratio that computes well.
void elastizitaet_schreiben(float e, float g, float nu, bool ohne_nu) {
  if (e == 0) e = 2 * g * (1 + nu);
  if (ohne_nu && g != 0) nu = std::min(e / (2 * g) - 1, groesste_querkontraktion);
  const int zeile[] = {4, 1, float2integer(e), float2integer(nu), float2integer(keine_temperatur)};
  if (e != 0) materialwerte_schreiben(MATERIAL_ELASTIZITAET, zeile);
}

// The kinds of property: what follows the property number, as the value array of the store.
std::vector<int> stab(const Kartenfelder& f) { return {1, float2integer(zahl(f[3], 1))}; }
std::vector<int> schale(const Kartenfelder& f) { return {2, float2integer(zahl(f[3], 1)), integrationspunkte}; }
std::vector<int> solid(const Kartenfelder&) { return {0}; }

// The fields A, I1, I2: I1 resists bending in the plane of the first section axis, as I22 does here. Those programs leave
// out of the matrix what has no stiffness. Here a thousandth of what the other fields make of a square keeps it regular.
std::vector<int> balken(const Kartenfelder& f, float i12, float j) {
  const float a = fremdzahl(f[3]), i1 = fremdzahl(f[4]), i2 = fremdzahl(f[5]), i = i1 > 0 ? i1 : i2;
  const auto regulaer = [=](float wert) { return wert > 0 ? wert : (i > 0 ? i : a * a / 12) / 1000; };
  return querschnitt_allgemein(a > 0 ? a : std::sqrt(12 * i) / 1000, regulaer(i2), i12, regulaer(i1), regulaer(j));
}

// The second line has four points of the section. When they lie on a circle about the axis, and area and inertia are those of
// a disc or ring of this radius, it is one: then its stresses are known. Empty: it is none.
std::vector<int> runder_querschnitt(const Kartenfelder& f) {
  constexpr double genau = 1e-3;
  const float aussen = fremdzahl(f[9]), punkte[] = {aussen, 0, 0, aussen, -aussen, 0, 0, -aussen};
  for (std::size_t i = 0; i < std::size(punkte); ++i)
    if (fremdzahl(f[9 + i]) != punkte[i]) return {};
  const double r2 = static_cast<double>(aussen) * aussen, innen2 = r2 - fremdzahl(f[3]) / std::numbers::pi;
  const double traegheit = std::numbers::pi / 4 * (r2 * r2 - innen2 * innen2);
  const auto passt = [](std::string_view feld, double wert) { return std::abs(fremdzahl(feld) - wert) < genau * wert; };
  if (!passt(f[4], traegheit) || !passt(f[5], traegheit) || !passt(f[6], 2 * traegheit) || fremdzahl(f[19]) != 0) return {};
  return innen2 < genau * r2 ? querschnitt_kreis(aussen)
                             : querschnitt_rohr(aussen, static_cast<float>(aussen - std::sqrt(innen2)));
}

std::vector<int> pbar(const Kartenfelder& f) {
  const std::vector<int> rund = runder_querschnitt(f);
  return rund.empty() ? balken(f, fremdzahl(f[19]), fremdzahl(f[6])) : rund;
}
std::vector<int> pbeam(const Kartenfelder& f) { return balken(f, fremdzahl(f[6]), fremdzahl(f[7])); }

// PBARL and PBEAML: a shape in field 4, its measures from the second line on. Empty: a shape that is not known.
std::vector<int> profil(const Kartenfelder& f) {
  std::vector<float> masse;
  for (std::size_t i = 9; i < f.ende(); ++i) masse.push_back(fremdzahl(f[i]));
  masse.resize(std::max<std::size_t>(masse.size(), 2));
  const float d1 = masse[0], d2 = masse[1];
  if (gleiches_wort(f[4], "TUBE") && d2 > 0) return querschnitt_rohr(d1, d1 - d2);
  if (gleiches_wort(f[4], "TUBE2") && d2 > 0) return querschnitt_rohr(d1, d2);
  if (gleiches_wort(f[4], "ROD") || gleiches_wort(f[4], "TUBE")) return querschnitt_kreis(d1);
  if (gleiches_wort(f[4], "BAR")) return d1 > 0 && d2 > 0 ? querschnitt_rechteck(d1, d2) : std::vector<int>();
  return profilquerschnitt(f[4], masse);
}

// By Kartenwerte; layers need the materials.
constexpr std::vector<int> (*werte_lesen[])(const Kartenfelder&) = {stab, pbar, pbeam, profil, schale, nullptr, solid};

void property_einlesen(const Karte& karte, const Propertykarte& art, const Kartenfelder& f,
                       const Nummernverzeichnis& materialien) {
  constexpr int aus_lagen = -1;
  const bool lagen = art.werte == LAGEN;
  const std::string name =
      name_im_kommentar_lesen(karte, {art.name, art.gruppe}, std::string(art.gruppe) + "_", fremdganzzahl(f[1]));
  const auto eintrag = materialien.find(fremdganzzahl(f[2]));
  const int material = eintrag == materialien.end() ? 0 : eintrag->second;
  const int property = property_schreiben(name, art.typ, lagen ? aus_lagen : material);
  std::vector<int> werte = lagen ? nastranlagen_lesen(f, materialien) : werte_lesen[art.werte](f);
  if (werte.empty()) {
    auslassung(ANDERE_STEIFIGKEIT, karte, f[4]);
    werte = standardquerschnitt();
  }
  propertywerte_schreiben(werte.data());
  if (property_ohne_material(property)) auslassung(ANDERE_STEIFIGKEIT, karte, "mit fehlendem Material");
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR);
}

float massenfaktor_lesen() {
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("PARAM")) continue;
    karte_lesen(karte, f);
    if (gleiches_wort(f[1], massenparameter)) return zahl(f[2], 1);
  }
  return 1;
}

}  // namespace

Nummernverzeichnis nastranmaterial_einlesen() {
  Nummernverzeichnis materialien;
  const float massenfaktor = massenfaktor_lesen();
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("MAT1")) continue;
    karte_lesen(karte, f);
    const int nummer = fremdganzzahl(f[1]);
    materialien.emplace(nummer, material_schreiben(name_im_kommentar_lesen(karte, {"MAT1"}, "MATERIAL_", nummer)));
    elastizitaet_schreiben(fremdzahl(f[2]), fremdzahl(f[3]), fremdzahl(f[4]), f[4].empty());
    materialwert_schreiben(MATERIAL_DICHTE, massenfaktor * fremdzahl(f[5]));
    materialwert_schreiben(MATERIAL_AUSDEHNUNG, fremdzahl(f[6]));
  }
  return materialien;
}

Propertyverzeichnis nastranproperty_einlesen(const Nummernverzeichnis& materialien) {
  Propertyverzeichnis properties;
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    const auto* art = std::ranges::find(propertykarten, karte.name, &Propertykarte::kennung);
    if (art == std::end(propertykarten)) continue;
    karte_lesen(karte, f);
    property_einlesen(karte, *art, f, materialien);
    for (const int typ : {0, art->typ}) properties.try_emplace({typ, fremdganzzahl(f[1])}, property_anzahl());
  }
  return properties;
}

// Layers from the second line on: material, thickness, angle and an output flag. Without a material or thickness a layer
// has those of the one before. "SYM" gives the lower half only.
std::vector<int> nastranlagen_lesen(const Kartenfelder& f, const Nummernverzeichnis& materialien) {
  std::vector<int> werte = {0};
  int material = 0, dicke = 0;
  for (std::size_t i = 9; i < f.ende(); i += 4) {
    if (f[i].empty() && f[i + 1].empty() && f[i + 2].empty()) continue;
    const auto m = materialien.find(fremdganzzahl(f[i]));
    if (!f[i].empty()) material = m == materialien.end() ? 0 : m->second;
    if (!f[i + 1].empty()) dicke = float2integer(fremdzahl(f[i + 1]));
    werte.insert(werte.end(), {dicke, integrationspunkte, material, float2integer(fremdzahl(f[i + 2]))});
  }
  if (gleiches_wort(f[8], "SYM"))
    for (std::size_t lage = werte.size() / 4; lage-- > 0;)
      for (std::size_t k = 1; k <= 4; ++k) werte.push_back(werte[4 * lage + k]);
  werte[0] = static_cast<int>(werte.size()) - 1;
  return werte;
}

}  // namespace korvex
