#include "formats/nastran_ungelesenes.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <string>

#include "formats/fremddatei.h"
#include "formats/fremdprofil.h"
#include "formats/nastran_karten.h"
#include "formats/nastran_property.h"
#include "formats/nastran_woerter.h"
#include "model/material.h"
#include "model/text.h"

namespace korvex {

namespace {

// Cards that the readers know; elements and properties stand in formats/nastran_woerter.h.
constexpr std::uint64_t gelesene_karten[] = {
    kartenname("GRID"),   kartenname("CORD1R"), kartenname("CORD1C"), kartenname("CORD1S"), kartenname("CORD2R"),
    kartenname("CORD2C"), kartenname("CORD2S"), kartenname("MAT1"),   kartenname("RBE2"),   kartenname("RBE3"),
    kartenname("RBAR"),   kartenname("RBAR1"),  kartenname("MPC"),    kartenname("MPCADD"), kartenname("SPC"),
    kartenname("SPC1"),   kartenname("SPCADD"), kartenname("FORCE"),  kartenname("MOMENT"), kartenname("PLOAD4"),
    kartenname("LOAD"),   kartenname("GRDSET")};

// What the others are, by how their names begin: the first row that fits.
struct Kartengruppe {
  std::string_view anfang;
  Auslassungsart art;
} constexpr kartengruppen[] = {
    {"CONM", AUSGELASSENE_MASSE},        {"CMASS", AUSGELASSENE_MASSE},        {"PMASS", AUSGELASSENE_MASSE},
    {"NSM", AUSGELASSENE_MASSE},         {"BAROR", ANDERE_STEIFIGKEIT},        {"BEAMOR", ANDERE_STEIFIGKEIT},
    {"RFORCE", AUSGELASSENE_LAST},       {"RLOAD", AUSGELASSENE_LAST},         {"PARAM", AUSGELASSENE_NEBENSACHE},
    {"EIG", AUSGELASSENE_NEBENSACHE},    {"MDLPRM", AUSGELASSENE_NEBENSACHE},  {"NLPARM", AUSGELASSENE_NEBENSACHE},
    {"TSTEP", AUSGELASSENE_NEBENSACHE},  {"FREQ", AUSGELASSENE_NEBENSACHE},    {"PLOTEL", AUSGELASSENE_NEBENSACHE},
    {"DES", AUSGELASSENE_NEBENSACHE},    {"DRESP", AUSGELASSENE_NEBENSACHE},   {"DCON", AUSGELASSENE_NEBENSACHE},
    {"DVPREL", AUSGELASSENE_NEBENSACHE}, {"DOPTPRM", AUSGELASSENE_NEBENSACHE}, {"SET", AUSGELASSENE_NEBENSACHE},
    {"CORD", AUSGELASSENE_ANGABE},       {"C", AUSGELASSENES_ELEMENT},         {"R", AUSGELASSENES_ELEMENT},
    {"SPOINT", AUSGELASSENES_ELEMENT},   {"BC", AUSGELASSENES_ELEMENT},        {"GENEL", AUSGELASSENES_ELEMENT},
    {"PLOAD", AUSGELASSENE_LAST},        {"GRAV", AUSGELASSENE_LAST},          {"ACCEL", AUSGELASSENE_LAST},
    {"FORCE", AUSGELASSENE_LAST},        {"MOMENT", AUSGELASSENE_LAST},        {"TEMP", AUSGELASSENE_LAST},
    {"SPCD", AUSGELASSENE_LAST},         {"DEFORM", AUSGELASSENE_LAST},        {"SLOAD", AUSGELASSENE_LAST},
    {"LSEQ", AUSGELASSENE_LAST},         {"DLOAD", AUSGELASSENE_LAST},         {"SPC", AUSGELASSENES_LAGER},
    {"SUPORT", AUSGELASSENES_LAGER},     {"MAT2", ANDERE_STEIFIGKEIT},         {"MAT8", ANDERE_STEIFIGKEIT},
    {"MAT9", ANDERE_STEIFIGKEIT},
};

// ---- Fields

constexpr float gleich = 0.01f;  // decks have few digits
bool weicht_ab(float wert, float von) { return std::abs(wert - von) > gleich * std::abs(von); }

// A plate may bend as if it were of another material, "-1" among them.
bool andere_biegung(const Kartenfelder& f) { return fremdganzzahl(f[4]) != fremdganzzahl(f[2]); }

// The lower side of the layers; they lie around the nodes when it is half a thickness below.
bool lagen_versetzt(const Kartenfelder& f) {
  const std::vector<int> lagen = nastranlagen_lesen(f, {});
  float dicke = 0;
  for (int i = 1; i <= lagen[0]; i += 4) dicke += i2f(&lagen[i]);
  return weicht_ab(fremdzahl(f[2]), -dicke / 2);
}

bool andere_lagenfolge(const Kartenfelder& f) { return !gleiches_wort(f[8], "SYM"); }

bool anderes_schubmodul(const Kartenfelder& f) {
  const float e = fremdzahl(f[2]), g = fremdzahl(f[3]);
  if (e == 0 || g == 0) return false;
  return f[4].empty() ? e / (2 * g) - 1 > groesste_querkontraktion : weicht_ab(g, e / (2 * (1 + fremdzahl(f[4]))));
}

// A beam has stations along it. Each begins with YES, YESA or NO and its place. The values of the first end count here.
bool ist_station(const Kartenfelder& f, std::size_t i) { return beginnt_mit(f[i], "YES") || gleiches_wort(f[i], "NO"); }

bool andere_station(const Kartenfelder& f) {
  for (std::size_t i = 9; i < f.ende(); i += 8)
    for (std::size_t k = 2; k <= 6 && ist_station(f, i); ++k)
      if (!f[i + k].empty() && weicht_ab(fremdzahl(f[i + k]), fremdzahl(f[1 + k]))) return true;
  return false;
}

// K1 and K2 stand behind the last station of PBEAM. One with YES has a second line, as the first end may have.
std::size_t schubfaktoren(const Kartenfelder& f) {
  std::size_t i = ist_station(f, 9) ? 9 : 17;
  while (ist_station(f, i)) i += gleiches_wort(f[i], "YES") ? 16 : 8;
  return i;
}

// The nodes of these beams stand in their shear centre, here in the middle of the area. Both are one place in shapes with two
// axes of symmetry.
bool schubmittelpunkt_daneben(const Kartenfelder& f) {
  constexpr std::string_view formen[] = {"T", "T1", "T2", "L", "CHAN", "CHAN1", "CHAN2"};
  const auto verschieden = [&](std::size_t a, std::size_t b) { return weicht_ab(fremdzahl(f[8 + a]), fremdzahl(f[8 + b])); };
  if (gleiches_wort(f[4], "I")) return verschieden(2, 3) || verschieden(5, 6);
  if (gleiches_wort(f[4], "BOX1")) return verschieden(3, 4) || verschieden(5, 6);
  return std::ranges::any_of(formen, [&](std::string_view form) { return gleiches_wort(f[4], form); });
}

// N1 and N2 of the first end: where the middle of the area is, seen from the shear centre.
bool flaechenmitte_daneben(const Kartenfelder& f) {
  const std::size_t n1 = schubfaktoren(f) + 12;
  return fremdzahl(f[n1]) != 0 || fremdzahl(f[n1 + 1]) != 0;
}

// Behind the measures of a shape comes its NSM, and in PBEAML the same for each station.
std::size_t masse_ende(const Kartenfelder& f) { return 9 + profilmasse(f[4]); }
bool profil_mit_masse(const Kartenfelder& f) { return profilmasse(f[4]) && fremdzahl(f[masse_ende(f)]) != 0; }

bool andere_profilstation(const Kartenfelder& f) {
  const std::size_t masse = profilmasse(f[4]);
  for (std::size_t i = masse_ende(f) + 1; masse && ist_station(f, i); i += masse + 3)
    for (std::size_t k = 0; k < masse; ++k)
      if (!f[i + 2 + k].empty() && weicht_ab(fremdzahl(f[i + 2 + k]), fremdzahl(f[9 + k]))) return true;
  return false;
}

// Named where the field is filled and has another value than the one that changes nothing, or where it differs from what is
// computed here. Field 0 is the whole card. Without a name of its own a row has the word in its field, such as the shape T. The
// rows of a card stand together.
struct Ungelesenes_feld {
  std::uint64_t karte;
  std::size_t feld;
  std::string_view name;
  Auslassungsart art = ANDERE_STEIFIGKEIT;
  float ohne_wirkung = 0;
  bool (*wirkt)(const Kartenfelder&) = nullptr;
} constexpr ungelesene_felder[] = {
    {kartenname("PSHELL"), 4, "MID2", ANDERE_STEIFIGKEIT, 0, andere_biegung},
    {kartenname("PSHELL"), 5, "12I/T**3", ANDERE_STEIFIGKEIT, 1},
    {kartenname("PSHELL"), 8, "NSM", AUSGELASSENE_MASSE},
    {kartenname("CQUAD4"), 8, "ZOFFS"},
    {kartenname("CTRIA3"), 7, "ZOFFS"},
    {kartenname("CQUAD8"), 16, "ZOFFS"},
    {kartenname("CTRIA6"), 10, "ZOFFS"},
    {kartenname("PCOMP"), 2, "Z0", ANDERE_STEIFIGKEIT, 0, lagen_versetzt},
    {kartenname("PCOMP"), 3, "NSM", AUSGELASSENE_MASSE},
    {kartenname("PCOMP"), 8, "LAM", ANDERE_STEIFIGKEIT, 0, andere_lagenfolge},
    {kartenname("PBAR"), 7, "NSM", AUSGELASSENE_MASSE},
    {kartenname("PBAR"), 17, "K1"},
    {kartenname("PBAR"), 18, "K2"},
    {kartenname("PBEAM"), 0, "X/XB", ANDERE_STEIFIGKEIT, 0, andere_station},
    {kartenname("PBEAM"), 8, "NSM", AUSGELASSENE_MASSE},
    {kartenname("PBEAM"), 0, "K1", ANDERE_STEIFIGKEIT, 0, [](const auto& f) { return fremdzahl(f[schubfaktoren(f)]) != 0; }},
    {kartenname("PBEAM"), 0, "K2", ANDERE_STEIFIGKEIT, 0, [](const auto& f) { return fremdzahl(f[schubfaktoren(f) + 1]) != 0; }},
    {kartenname("PBEAM"), 0, "N1/N2", ANDERE_STEIFIGKEIT, 0, flaechenmitte_daneben},
    {kartenname("PBARL"), 0, "NSM", AUSGELASSENE_MASSE, 0, profil_mit_masse},
    {kartenname("PBEAML"), 0, "NSM", AUSGELASSENE_MASSE, 0, profil_mit_masse},
    {kartenname("PBEAML"), 0, "X/XB", ANDERE_STEIFIGKEIT, 0, andere_profilstation},
    {kartenname("PBEAML"), 4, "", ANDERE_STEIFIGKEIT, 0, schubmittelpunkt_daneben},
    {kartenname("PROD"), 6, "NSM", AUSGELASSENE_MASSE},
    {kartenname("MAT1"), 3, "G", ANDERE_STEIFIGKEIT, 0, anderes_schubmodul},
};

void ungelesene_felder_nennen(const Karte& karte, Kartenfelder& f) {
  const auto* feld = std::ranges::find(ungelesene_felder, karte.name, &Ungelesenes_feld::karte);
  if (feld == std::end(ungelesene_felder)) return;
  karte_lesen(karte, f);
  for (; feld != std::end(ungelesene_felder) && feld->karte == karte.name; ++feld) {
    if (feld->feld && f[feld->feld].empty()) continue;
    if (feld->wirkt ? feld->wirkt(f) : fremdzahl(f[feld->feld]) != feld->ohne_wirkung)
      auslassung(feld->art, karte, feld->name.empty() ? f[feld->feld] : feld->name);
  }
}

// The one parameter that is read.
bool ist_massenparameter(const Karte& karte, Kartenfelder& f) {
  if (karte.name != kartenname("PARAM")) return false;
  karte_lesen(karte, f);
  return gleiches_wort(f[1], massenparameter);
}

}  // namespace

Auslassungsart art_der_karte(std::string_view name) {
  const auto* gruppe = std::ranges::find_if(kartengruppen, [=](const Kartengruppe& g) { return name.starts_with(g.anfang); });
  return gruppe == std::end(kartengruppen) ? AUSGELASSENE_ANGABE : gruppe->art;
}

void ungelesenes_nennen() {
  const auto gelesen = [](std::uint64_t name) {
    return std::ranges::count(gelesene_karten, name) || std::ranges::count(elementkarten, name, &Elementkarte::kennung) ||
           std::ranges::count(propertykarten, name, &Propertykarte::kennung);
  };
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (gelesen(karte.name)) {
      ungelesene_felder_nennen(karte, f);
      continue;
    }
    const std::string name = kartentext(karte.name);
    if (name.empty() || name.find(' ') != std::string::npos || ist_massenparameter(karte, f)) continue;  // executive control
    auslassung(art_der_karte(name), name, karte.zeile);
  }
}

}  // namespace korvex
