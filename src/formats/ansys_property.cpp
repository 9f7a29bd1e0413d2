/*
 * Reads materials, element types, real constants and sections of an ANSYS archive, and makes the
 * properties of the model from them. ansysmerkmale_einlesen goes once over the commands, gathers
 * them in Ansysmerkmale and then writes the materials. Properties arise later and on demand: the
 * element reader calls ansys_property_bestimmen with the attributes of an element, and only a
 * combination without a fitting property leads to property_anlegen. The materials must be written
 * by then, as properties refer to their indices. What the model cannot express is replaced by
 * something simpler and named through auslassung.
 */
#include "formats/ansys_property.h"

#include <algorithm>
#include <string>

#include "formats/ansys_befehle.h"
#include "formats/fremddatei.h"
#include "formats/fremdprofil.h"
#include "formats/fremdquerschnitt.h"
#include "model/material.h"
#include "model/property.h"

namespace korvex {

namespace {

using Felder = std::vector<std::string_view>;

// ---- Materials

enum Ansysmaterialwert { W_EMODUL, W_QUERDEHNUNG, W_DICHTE, W_AUSDEHNUNG, W_EMODUL_Y, W_EMODUL_Z };

// Ties a label to its place in the values of a material. NUXY and PRXY share one, so the later of
// them in the file counts. A label that is not listed here leaves the values alone.
struct Materiallabel {
  std::string_view wort;
  Ansysmaterialwert platz;
} constexpr materiallabels[] = {{"EX", W_EMODUL},       {"NUXY", W_QUERDEHNUNG}, {"PRXY", W_QUERDEHNUNG}, {"DENS", W_DICHTE},
                                {"ALPX", W_AUSDEHNUNG}, {"EY", W_EMODUL_Y},      {"EZ", W_EMODUL_Z}};

// The places of label, number and first value in the fields of a command.
struct Materialfelder {
  // Indices into the fields. For MPDATA the field just before wert holds the place in the table
  // where the values begin; material_einlesen relies on this.
  std::size_t label, nummer, wert;
};

// MP,EX,1,210000. and EX,1,210000. · MPDATA,EX,1,1,210000.,200000. · MPDATA,R5.0,2,EX,1,1,210000.,200000.
Materialfelder materialfelder(Befehlsart art, const Felder& f) {
  if (art == A_MATERIALWERT) return {0, 1, 2};
  if (art == A_MP) return {1, 2, 3};
  return ist_archivform(f[1]) ? Materialfelder{3, 4, 6} : Materialfelder{1, 2, 4};
}

// More values are coefficients of a polynomial over the temperature, or a table over it. The first one counts.
bool haengt_an_temperatur(Befehlsart art, float wert, std::span<const std::string_view> weitere) {
  // A table is constant if its values equal the first one, a polynomial if its further
  // coefficients are 0: MPDATA with 210000,210000 does not depend on temperature, MP with
  // 210000,-50 does. Empty fields do not count.
  return std::ranges::any_of(
      weitere, [=](std::string_view feld) { return !feld.empty() && fremdzahl(feld) != (art == A_MPDATA ? wert : 0); });
}

void materialien_schreiben(Ansysmerkmale& m) {
  std::vector<int> nummern(m.materialwerte.size());
  // Sorts by first appearance, whatever order the map has: if material 7 is named before 2, MP_7
  // is written first. This needs reihenfolge to run from 0 without gaps, which material_einlesen
  // ensures by using the size of the map.
  for (const auto& [nummer, material] : m.materialwerte) nummern[material.reihenfolge] = nummer;
  const auto block = [](int art, float wert) {
    // The first word counts those after it, 3 here and 4 for the elasticity.
    const int zeile[] = {3, 1, float2integer(wert), float2integer(keine_temperatur)};
    // 0 stands for a value that was not given, and no row is written for it.
    if (wert != 0) materialwerte_schreiben(art, zeile);
  };
  for (const int nummer : nummern) {
    const auto& [reihenfolge, w, zeile] = m.materialwerte[nummer];
    // The material is written as isotropic with EX alone, so EY or EZ matter only where they are
    // given and differ from it.
    const auto anders = [&](Ansysmaterialwert platz) { return w[platz] != 0 && w[platz] != w[W_EMODUL]; };
    if (anders(W_EMODUL_Y) || anders(W_EMODUL_Z)) auslassung(ANDERE_STEIFIGKEIT, "EY, EZ", zeile);
    // The rows name no material, so they must follow directly after the material they belong to.
    m.materialien.emplace(nummer, material_schreiben("MP_" + std::to_string(nummer)));
    const int elastizitaet[] = {4, 1, float2integer(w[W_EMODUL]), float2integer(w[W_QUERDEHNUNG]),
                                float2integer(keine_temperatur)};
    if (w[W_EMODUL] != 0) materialwerte_schreiben(MATERIAL_ELASTIZITAET, elastizitaet);
    block(MATERIAL_DICHTE, w[W_DICHTE]);
    block(MATERIAL_AUSDEHNUNG, w[W_AUSDEHNUNG]);
  }
}

// A value that the file leaves out is missing: a run that needs it says so.
void material_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  const Materialfelder felder = materialfelder(befehl.art, f);
  // The first command for a number makes the entry, even if its label is not used, and fixes its
  // place in the order. Later ones find the same entry.
  Ansysmaterial& material =
      m.materialwerte.try_emplace(fremdganzzahl(f[felder.nummer]), Ansysmaterial{static_cast<int>(m.materialwerte.size())})
          .first->second;
  // Passed over as long as it agrees with the reference temperature that is used anyway.
  if (gleiches_wort(f[felder.label], "REFT") && fremdzahl(f[felder.wert]) != ansysbezugstemperatur())
    auslassung(AUSGELASSENE_ANGABE, "REFT", befehl.zeile);
  const auto* label = std::ranges::find_if(materiallabels, [&](const auto& l) { return gleiches_wort(f[felder.label], l.wort); });
  if (label == std::end(materiallabels) || f[felder.wert].empty()) return;
  float& wert = material.werte[label->platz];
  // A long table comes in several commands. If MPDATA,EX,1,1,210000. is followed by
  // MPDATA,EX,1,7,205000., the value stays 210000, and 205000 is compared with it. That is why the
  // check below begins at the first value of a continuation, but behind it otherwise.
  const bool fortsetzung = befehl.art == A_MPDATA && fremdganzzahl(f[felder.wert - 1]) > 1;  // further on in the table
  if (!fortsetzung) wert = fremdzahl(f[felder.wert]);
  const bool elastisch = label->platz != W_DICHTE && label->platz != W_AUSDEHNUNG;
  // Kept for the message about EY and EZ, which comes only when all is read. The comparison needs
  // both to stand last in Ansysmaterialwert.
  if (label->platz >= W_EMODUL_Y) material.zeile = befehl.zeile;
  if (haengt_an_temperatur(befehl.art, wert, std::span(f).subspan(felder.wert + !fortsetzung)))
    auslassung(elastisch ? ANDERE_STEIFIGKEIT : AUSGELASSENE_ANGABE, std::string(label->wort) + " ueber der Temperatur",
               befehl.zeile);
}

// ---- Element types

int nummer_im_namen(std::string_view name) {
  // Takes the digits at the end, so PLANE182 and 182 both give 182.
  std::size_t anfang = name.size();
  while (anfang > 0 && name[anfang - 1] >= '0' && name[anfang - 1] <= '9') --anfang;
  return fremdganzzahl(name.substr(anfang));
}

// Key option 3 of a plane element tells its state.
void schluesseloption_beachten(Ansysmerkmale& m, int typ, int option, int wert) {
  // The type must be known already; an option for one that is not has no effect.
  const auto eintrag = m.elementtypen.find(typ);
  if (eintrag == m.elementtypen.end() || option != 3) return;
  int& nummer = eintrag->second;
  const bool linear = nummer == PLANE182 || nummer == PLANE182_ROTATIONSSYMMETRISCH;
  if (!linear && !ist_ebenes_element(nummer)) return;
  // 1 and 6 mean axisymmetric, 2 and 5 plane strain. The first changes the stored element number,
  // the second is noted in ebene_dehnung. Any other value takes both back, so the last option
  // given counts.
  const bool rotationssymmetrisch = wert == 1 || wert == 6, dehnungszustand = wert == 2 || wert == 5;
  nummer = linear ? (rotationssymmetrisch ? PLANE182_ROTATIONSSYMMETRISCH : PLANE182)
                  : (rotationssymmetrisch ? PLANE183_ROTATIONSSYMMETRISCH : PLANE183);
  m.ebene_dehnung.erase(typ);
  if (dehnungszustand) m.ebene_dehnung.insert(typ);
}

void elementtyp_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  if (befehl.art == A_ET) {
    // The first definition of a type number stays. Key option 3 may stand in the same command:
    // ET,1,PLANE182,,,2 has it in f[5] and gives plane strain.
    m.elementtypen.emplace(fremdganzzahl(f[1]), nummer_im_namen(f[2]));
    if (!f[5].empty()) schluesseloption_beachten(m, fremdganzzahl(f[1]), 3, fremdganzzahl(f[5]));
  } else if (befehl.art == A_KEYOPT) {
    schluesseloption_beachten(m, fremdganzzahl(f[1]), fremdganzzahl(f[2]), fremdganzzahl(f[3]));
  } else if (befehl.art == A_ETBLOCK) {
    Zahlenblock block = zahlenblock(befehl);
    // Columns: 1 type number, 2 element number, 3 onwards the key options, which puts option 3 in
    // column 5.
    while (zahlenzeile_lesen(block) && spaltenganzzahl(block, 1) > 0) {
      m.elementtypen.emplace(spaltenganzzahl(block, 1), spaltenganzzahl(block, 2));
      schluesseloption_beachten(m, spaltenganzzahl(block, 1), 3, spaltenganzzahl(block, 5));
    }
  }
}

// ---- Real constants and sections

// The function gives the values 0 to 5.
template <class Wert>
void realwertsatz_aufnehmen(Ansysmerkmale& m, int nummer, Wert wert) {
  // Only the first value is kept, as thickness or area. The sets remember what else matters:
  // whether any of the six is given, which decides if a point mass is named, and whether the
  // corners differ in thickness. 0.5, 0, 0, 0 is even, 0.5, 0.5, 0.5, 0.6 is not.
  m.realwerte.emplace(nummer, wert(0));
  for (std::size_t i = 0; i < 6; ++i)
    if (wert(i) != 0) m.belegte_realwerte.insert(nummer);
  for (std::size_t i = 1; i < 4; ++i)
    if (wert(i) != 0 && wert(i) != wert(0)) m.ungleiche_dicken.insert(nummer);
}

// R,3,0.5 or R,R5.0,3,LOC,1,0.5; there may be one more field before the number.
void realwerte_einlesen(Ansysmerkmale& m, const Felder& f) {
  const bool block = ist_archivform(f[1]);
  // R,R5.0,3,LOC,1,0.5 has LOC in f[3], so the number is f[2] and the first value f[5]. With one
  // more field they are f[3] and f[6].
  const std::size_t nummer = !block ? 1 : gleiches_wort(f[3], "LOC") ? 2 : 3, erster = nummer + (block ? 3 : 1);
  realwertsatz_aufnehmen(m, fremdganzzahl(f[nummer]), [&](std::size_t i) { return fremdzahl(f[erster + i]); });
}

// A set goes on over as many lines as its values need. The first line holds one value less, for the number of the set.
void realwertblock_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  const int je_zeile = fremdganzzahl(f[4]) > 1 ? fremdganzzahl(f[4]) : 7;
  Zahlenblock block = zahlenblock(befehl);
  while (zahlenzeile_lesen(block)) {
    realwertsatz_aufnehmen(m, spaltenganzzahl(block, 1), [&](std::size_t i) { return spaltenzahl(block, 3 + i); });
    // Skips the lines that continue the set, so that the next one read begins a new set. With 7 to
    // a line, 20 values leave 14 after the first line, and two more lines are passed over.
    for (int rest = spaltenganzzahl(block, 2) - (je_zeile - 1); rest > 0; rest -= je_zeile)
      if (!zahlenzeile_lesen(block)) return;
  }
}

// One call adds one row: a layer of a shell, or the measures of a beam. Rows are filled up with 0
// to at least befehlsfelder values, so that readers may use a fixed index such as d[5] without
// asking for the size.
void querschnittzeile_aufnehmen(Ansysquerschnitt& q, const Felder& f, std::size_t ab) {
  std::vector<float>& zeile = q.daten.emplace_back();
  for (std::size_t i = ab; i < f.size(); ++i) zeile.push_back(fremdzahl(f[i]));
  zeile.resize(std::max(zeile.size(), befehlsfelder));
}

void querschnittblock_einlesen(Ansysquerschnitt& q, const Ansysbefehl& befehl) {
  Felder f;
  Zahlenblock block = zahlenblock(befehl);
  // Only shells are read from a block, one layer to a line. Other sections get no data from it,
  // and querschnitt then treats them as not there unless SECDATA has given some.
  while (gleiches_wort(q.art, "SHELL") && zahlenzeile_lesen(block)) {
    kommafelder_lesen(block.text, f);
    querschnittzeile_aufnehmen(q, f, 0);
  }
}

// ---- Properties

constexpr int integrationspunkte = 5;

// What property_anlegen writes: the index of the material, and a row whose first word counts the
// others.
struct Propertyvorgabe {
  int material;
  std::vector<int> werte;
};

// Null if the number is unknown, has no data or belongs to another kind of section. Whoever gets a
// section may therefore read daten[0] without a check.
const Ansysquerschnitt* querschnitt(const Ansysmerkmale& m, int nummer, std::string_view art) {
  const auto eintrag = m.querschnitte.find(nummer);
  if (eintrag == m.querschnitte.end() || eintrag->second.daten.empty()) return nullptr;
  return gleiches_wort(eintrag->second.art, art) ? &eintrag->second : nullptr;
}

// 0 if the archive gives no such material.
int material(const Ansysmerkmale& m, int nummer) {
  const auto eintrag = m.materialien.find(nummer);
  return eintrag == m.materialien.end() ? 0 : eintrag->second;
}

// A layer has thickness, material, angle and a number of points.
Propertyvorgabe laminat(const Ansysmerkmale& m, const Elementattribute& a, const Ansysquerschnitt& q) {
  constexpr int aus_lagen = -1;
  // Each layer takes four words, thickness, points, material and angle, so two layers give 8 and
  // then eight words. The -1 in place of a material says that the layers bring their own.
  Propertyvorgabe vorgabe{aus_lagen, {static_cast<int>(4 * q.daten.size())}};
  for (const std::vector<float>& lage : q.daten) {
    // A layer without a material number takes that of the element.
    const int nummer = abgeschnitten(lage[1]);
    vorgabe.werte.insert(vorgabe.werte.end(), {float2integer(lage[0]), integrationspunkte,
                                               material(m, nummer > 0 ? nummer : a.material), float2integer(lage[2])});
  }
  return vorgabe;
}

// The thickness of a shell or the area of a truss. What has none gets 1, and is named.
float groesse_oder_eins(float groesse, std::string_view ohne, int zeile) {
  if (groesse > 0) return groesse;
  if (!ohne.empty()) auslassung(ANDERE_STEIFIGKEIT, ohne, zeile);
  return 1;
}

// The thickness comes from the section, where the element type uses one, else from the real
// constants, else it is 1. More than one layer makes a laminate. With DICKE_ODER_EINS a missing
// thickness is normal and not reported.
Propertyvorgabe schale(const Ansysmerkmale& m, const Elementattribute& a, Dickenquelle quelle, int zeile) {
  const Ansysquerschnitt* q = quelle == DICKE_QUERSCHNITT ? querschnitt(m, a.querschnitt, "SHELL") : nullptr;
  if (q && q->daten.size() > 1) return laminat(m, a, *q);
  const auto real = m.realwerte.find(a.real);
  const float dicke = q ? q->daten[0][0] : real != m.realwerte.end() ? real->second : 0;
  const std::string_view ohne = quelle == DICKE_ODER_EINS ? "" : "Schale ohne Dicke";
  if (!q && m.ungleiche_dicken.contains(a.real)) auslassung(ANDERE_STEIFIGKEIT, "Schale mit ungleicher Dicke", zeile);
  return {material(m, a.material), {2, float2integer(groesse_oder_eins(dicke, ohne, zeile)), integrationspunkte}};
}

// The first section axis is the axis z of ANSYS, the second one points against y:
//
//     z = 1      I11 = Izz, about the first axis
//       |        I22 = Iyy
//   2 --+-- y    I12 = -Iyz
std::vector<int> asec(float a, float iyy, float iyz, float izz, float j) {
  // The moments change places because the first axis is z, and the product changes its sign
  // because the second axis points against y: Iyy 800, Iyz 50 and Izz 300 give 300, -50 and 800. A
  // product of 0 is passed as 0, which avoids a negative zero.
  const auto wert = [](float x, float vorgabe) { return x > 0 ? x : vorgabe; };
  return querschnitt_allgemein(wert(a, 1), wert(izz, 1), iyz == 0 ? 0 : -iyz, wert(iyy, 1), wert(j, 2));
}

// Shapes of formats/fremdprofil, whose measures stand in another order here: W1 counts as 1.
//
//      +--W2--+ t2     z    CHAN has its flanges on the side of y only. L and T begin with the width and the height, HREC
//         |            |    too.
//      W3 | t3         +--y
//         |
//      +--W1--+ t1
struct Ansysprofil {
  // masse says which ANSYS measure comes next in the profile, counted from 1; 0 means no more. For
  // I, the measures 100, 80, 200, 10, 12, 6 become 200, 100, 80, 6, 10, 12, with the height first.
  std::string_view form, profil;
  std::size_t masse[6];
} constexpr ansysprofile[] = {{"I", "I", {3, 1, 2, 6, 4, 5}},
                              {"CHAN", "U", {3, 1, 2, 6, 4, 5}},
                              {"L", "L", {1, 2, 3, 4}},
                              {"HREC", "BOX1", {1, 2, 3, 4, 5, 6}},
                              {"T", "T", {1, 2, 3, 4}}};

// Empty: a shape that is not known, or measures that make none.
std::vector<int> balkenwerte(std::string_view form, const std::vector<float>& d) {
  if (beginnt_mit(form, "ASEC")) return asec(d[0], d[1], d[2], d[3], d[5]);
  if (beginnt_mit(form, "RECT") && d[0] > 0 && d[1] > 0) return querschnitt_rechteck(d[0], d[1]);
  if (beginnt_mit(form, "CSOL") && d[0] > 0) return querschnitt_kreis(d[0]);
  // ANSYS gives the inner and the outer radius, the tube here wants the outer one and the wall: 8
  // and 10 become 10 and 2. A shape whose measures fail its condition falls through to the table,
  // is not found there and ends as empty.
  if (beginnt_mit(form, "CTUB") && d[1] > d[0]) return querschnitt_rohr(d[1], d[1] - d[0]);
  const auto* profil = std::ranges::find_if(ansysprofile, [=](const Ansysprofil& p) { return gleiches_wort(form, p.form); });
  if (profil == std::end(ansysprofile)) return {};
  std::vector<float> masse;
  for (const std::size_t i : profil->masse)
    if (i) masse.push_back(d[i - 1]);
  return profilquerschnitt(profil->profil, masse);
}

// Never empty, unlike the other overload: a missing or unusable section is named and replaced by
// the standard one.
std::vector<int> balkenwerte(const Ansysquerschnitt* q, int zeile) {
  const std::vector<int> werte = q ? balkenwerte(q->form, q->daten[0]) : std::vector<int>();
  if (!werte.empty()) return werte;
  auslassung(ANDERE_STEIFIGKEIT, q ? std::string("SECTYPE ").append(q->form) : "Balken ohne Querschnitt", zeile);
  return standardquerschnitt();
}

float stabflaeche(const Ansysmerkmale& m, const Elementattribute& a, int zeile) {
  const Ansysquerschnitt* q = querschnitt(m, a.querschnitt, "LINK");
  const auto real = m.realwerte.find(a.real);
  return groesse_oder_eins(q ? q->daten[0][0] : real != m.realwerte.end() ? real->second : 0, "Stab ohne Querschnitt", zeile);
}

// True if the beam has no known direction, or if turning the section changes nothing.
bool richtung_egal(const int* werte, const Balkenachsen& achsen) { return laenge(achsen.z) == 0 || querschnitt_drehbar(werte); }

// Compares the direction stored in a property that exists already with that of another beam, to
// see if both can share it.
bool richtung_passt(int property, const Balkenachsen& achsen) {
  const int* werte = propertywerte_lesen(property);
  return richtung_egal(werte, achsen) || querschnittsrichtung_passt(werte, achsen.x, achsen.z);
}

// PSHELL_1, PSHELL_1_3, PSHELL_1_3_2, ...
std::string freier_name(Ansysmerkmale& m, int propertytyp, const Elementattribute& a) {
  const char* art = propertytyp == PROPERTY_SCHALE   ? "PSHELL_"
                    : propertytyp == PROPERTY_BALKEN ? "PBAR_"
                    : propertytyp == PROPERTY_STAB   ? "PROD_"
                                                     : "PSOLID_";
  const std::string kurz = art + std::to_string(a.typ), lang = kurz + "_" + std::to_string(a.material);
  // The counter stays in m.namen, so a later search goes on where the last one ended. If PSHELL_1
  // is taken, it becomes 1 and gives PSHELL_1_3; if that is taken too, 2 gives PSHELL_1_3_2.
  int& vergeben = m.namen[lang];
  std::string name = kurz;
  while (propertynummer_bestimmen(name)) name = ++vergeben == 1 ? lang : lang + "_" + std::to_string(vergeben);
  return name;
}

int property_anlegen(Ansysmerkmale& m, const Elementattribute& a, const Ansyselementart& art, int zeile,
                     const Balkenachsen& achsen) {
  // A solid keeps this row, which has no values; the other kinds replace it below. Messages from
  // here come once for a property, not for each of its elements.
  Propertyvorgabe vorgabe{material(m, a.material), {0}};
  if (art.propertytyp == PROPERTY_SCHALE) vorgabe = schale(m, a, art.dicke, zeile);
  if (m.ebene_dehnung.contains(a.typ)) auslassung(ANDERE_STEIFIGKEIT, "ebener Dehnungszustand", zeile);
  if (art.propertytyp == PROPERTY_STAB) vorgabe.werte = {1, float2integer(stabflaeche(m, a, zeile))};
  if (art.propertytyp == PROPERTY_BALKEN) {
    vorgabe.werte = balkenwerte(querschnitt(m, a.querschnitt, "BEAM"), zeile);
    // The direction is part of the values and must be set before they are written. Where it does
    // not matter it stays unset, and more beams can share the property.
    if (!richtung_egal(vorgabe.werte.data(), achsen)) querschnittsrichtung_setzen(vorgabe.werte.data(), achsen.z);
  }
  const int property = property_schreiben(freier_name(m, art.propertytyp, a), art.propertytyp, vorgabe.material);
  // Names no property, so it must follow property_schreiben directly.
  propertywerte_schreiben(vorgabe.werte.data());
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR | (ist_ebenes_element(art.nummer) ? PHYSIK_EBENES_ELEMENT : 0));
  return property;
}

}  // namespace

Ansysmerkmale ansysmerkmale_einlesen() {
  Ansysmerkmale m;
  Felder f;
  // Points into m.querschnitte, so that map must not move its entries when others are added. Null
  // means that data are passed over.
  Ansysquerschnitt* offen = nullptr;  // the section that the next data belong to
  for (const Ansysbefehl& befehl : ansysbefehle()) {
    if (befehl.art < A_ET || befehl.art > A_MATERIALWERT) continue;
    befehl_lesen(befehl, f);
    switch (befehl.art) {
      case A_ET:
      case A_ETBLOCK:
      case A_KEYOPT: elementtyp_einlesen(m, befehl, f); break;
      case A_R: realwerte_einlesen(m, f); break;
      case A_RLBLOCK: realwertblock_einlesen(m, befehl, f); break;
      case A_SECTYPE: {
        // The first section with a number stays; data behind a repeated SECTYPE are ignored
        // instead of being added as further layers.
        const auto [eintrag, neu] = m.querschnitte.try_emplace(fremdganzzahl(f[1]), f[2], f[3]);
        offen = neu ? &eintrag->second : nullptr;
        break;
      }
      case A_SECDATA:
        if (offen) querschnittzeile_aufnehmen(*offen, f, 1);
        break;
      case A_SECBLOCK:
        if (offen) querschnittblock_einlesen(*offen, befehl);
        break;
      // Takes every other kind between A_ET and A_MATERIALWERT; a new one put in that range needs
      // its own case, or it is read as a material.
      default: material_einlesen(m, befehl, f);
    }
  }
  // Only now, since the values of one material may be spread over many commands.
  materialien_schreiben(m);
  return m;
}

// Null both for a type number without definition and for an element that ansyselementart does not
// know.
const Ansyselementart* ansyselementtyp_bestimmen(const Ansysmerkmale& merkmale, int typ) {
  const auto eintrag = merkmale.elementtypen.find(typ);
  return eintrag == merkmale.elementtypen.end() ? nullptr : ansyselementart(eintrag->second);
}

int ansys_property_bestimmen(Ansysmerkmale& merkmale, const Elementattribute& attribute, int zeile, const Balkenachsen& achsen) {
  const Ansyselementart* art = ansyselementtyp_bestimmen(merkmale, attribute.typ);
  if (!art) return 0;
  // One combination of attributes can hold several properties, but only for beams: each further
  // one is for a direction that those before do not fit. Other elements take the first.
  std::vector<int>& vorhandene = merkmale.properties[attribute];
  for (int property : vorhandene)
    if (art->propertytyp != PROPERTY_BALKEN || richtung_passt(property, achsen)) return property;
  vorhandene.push_back(property_anlegen(merkmale, attribute, *art, zeile, achsen));
  return vorhandene.back();
}

}  // namespace korvex
