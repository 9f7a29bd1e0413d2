#include "formats/ansys_property.h"

#include <algorithm>
#include <string>

#include "formats/ansys_befehle.h"
#include "formats/fremddatei.h"
#include "formats/fremdquerschnitt.h"
#include "model/material.h"
#include "model/property.h"

namespace korvex {

namespace {

using Felder = std::vector<std::string_view>;

// ---- Materials

enum Ansysmaterialwert { W_EMODUL, W_QUERDEHNUNG, W_DICHTE, W_AUSDEHNUNG };

struct Materiallabel {
  std::string_view wort;
  Ansysmaterialwert platz;
} constexpr materiallabels[] = {
    {"EX", W_EMODUL}, {"NUXY", W_QUERDEHNUNG}, {"PRXY", W_QUERDEHNUNG}, {"DENS", W_DICHTE}, {"ALPX", W_AUSDEHNUNG}};

// A value that the file leaves out is missing: a run that needs it says so.
void materialwert_uebernehmen(Ansysmerkmale& m, std::string_view label, int nummer, std::string_view wert) {
  Ansysmaterial& material =
      m.materialwerte.try_emplace(nummer, Ansysmaterial{static_cast<int>(m.materialwerte.size())}).first->second;
  for (const Materiallabel& l : materiallabels)
    if (gleiches_wort(label, l.wort) && !wert.empty()) material.werte[l.platz] = fremdzahl(wert);
}

void materialien_schreiben(Ansysmerkmale& m) {
  std::vector<int> nummern(m.materialwerte.size());
  for (const auto& [nummer, material] : m.materialwerte) nummern[static_cast<std::size_t>(material.reihenfolge)] = nummer;
  const auto block = [](int art, float wert) {
    const int zeile[] = {3, 1, float2integer(wert), float2integer(keine_temperatur)};
    if (wert != 0) materialwerte_schreiben(art, zeile);
  };
  for (const int nummer : nummern) {
    const std::array<float, 4>& w = m.materialwerte[nummer].werte;
    m.materialien.emplace(nummer, material_schreiben("MP_" + std::to_string(nummer)));
    const int elastizitaet[] = {4, 1, float2integer(w[W_EMODUL]), float2integer(w[W_QUERDEHNUNG]),
                                float2integer(keine_temperatur)};
    if (w[W_EMODUL] != 0) materialwerte_schreiben(MATERIAL_ELASTIZITAET, elastizitaet);
    block(MATERIAL_DICHTE, w[W_DICHTE]);
    block(MATERIAL_AUSDEHNUNG, w[W_AUSDEHNUNG]);
  }
}

void material_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  if (befehl.art == A_MP) materialwert_uebernehmen(m, f[1], fremdganzzahl(f[2]), f[3]);
  if (befehl.art == A_MATERIALWERT) materialwert_uebernehmen(m, f[0], fremdganzzahl(f[1]), f[2]);
  // Field 5 is the place in a table over the temperature, of which the first value counts.
  if (befehl.art == A_MPDATA && fremdganzzahl(f[5]) <= 1) materialwert_uebernehmen(m, f[3], fremdganzzahl(f[4]), f[6]);
}

// ---- Element types

int nummer_im_namen(std::string_view name) {
  std::size_t anfang = name.size();
  while (anfang > 0 && name[anfang - 1] >= '0' && name[anfang - 1] <= '9') --anfang;
  return fremdganzzahl(name.substr(anfang));
}

// Key option 3 of a plane element tells its state; 1 and 6 are the axisymmetric ones.
void schluesseloption_beachten(Ansysmerkmale& m, int typ, int option, int wert) {
  const auto eintrag = m.elementtypen.find(typ);
  if (eintrag != m.elementtypen.end() && ist_ebenes_element(eintrag->second) && option == 3)
    eintrag->second = wert == 1 || wert == 6 ? PLANE183_ROTATIONSSYMMETRISCH : 183;
  if (eintrag != m.elementtypen.end() && eintrag->second == 182 && option == 3 && (wert == 1 || wert == 6))
    eintrag->second = PLANE182_ROTATIONSSYMMETRISCH;
}

void elementtyp_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  if (befehl.art == A_ET) {
    m.elementtypen.emplace(fremdganzzahl(f[1]), nummer_im_namen(f[2]));
    if (!f[5].empty()) schluesseloption_beachten(m, fremdganzzahl(f[1]), 3, fremdganzzahl(f[5]));
  } else if (befehl.art == A_KEYOPT) {
    schluesseloption_beachten(m, fremdganzzahl(f[1]), fremdganzzahl(f[2]), fremdganzzahl(f[3]));
  } else if (befehl.art == A_ETBLOCK) {
    Zahlenblock block = zahlenblock(befehl);
    while (zahlenzeile_lesen(block) && spaltenganzzahl(block, 1) > 0) {
      m.elementtypen.emplace(spaltenganzzahl(block, 1), spaltenganzzahl(block, 2));
      schluesseloption_beachten(m, spaltenganzzahl(block, 1), 3, spaltenganzzahl(block, 5));
    }
  }
}

// ---- Real constants and sections

// R,3,0.5 or R,R5.0,3,LOC,1,0.5; there may be one more field before the number.
void realwerte_einlesen(Ansysmerkmale& m, const Felder& f) {
  if (!gleiches_wort(f[1], "R5.0")) {
    m.realwerte.emplace(fremdganzzahl(f[1]), fremdzahl(f[2]));
  } else {
    const std::size_t nummer = gleiches_wort(f[3], "LOC") ? 2 : 3;
    m.realwerte.emplace(fremdganzzahl(f[nummer]), fremdzahl(f[nummer + 3]));
  }
}

// A set goes on over as many lines as its values need. The first line holds one value less, for the number of the set.
void realwertblock_einlesen(Ansysmerkmale& m, const Ansysbefehl& befehl, const Felder& f) {
  const int je_zeile = fremdganzzahl(f[4]) > 1 ? fremdganzzahl(f[4]) : 7;
  Zahlenblock block = zahlenblock(befehl);
  while (zahlenzeile_lesen(block)) {
    m.realwerte.emplace(spaltenganzzahl(block, 1), spaltenzahl(block, 3));
    for (int rest = spaltenganzzahl(block, 2) - (je_zeile - 1); rest > 0; rest -= je_zeile)
      if (!zahlenzeile_lesen(block)) return;
  }
}

void querschnittzeile_aufnehmen(Ansysquerschnitt& q, const Felder& f, std::size_t ab) {
  std::vector<float>& zeile = q.daten.emplace_back();
  for (std::size_t i = ab; i < f.size(); ++i) zeile.push_back(fremdzahl(f[i]));
  zeile.resize(std::max(zeile.size(), befehlsfelder));
}

void querschnittblock_einlesen(Ansysquerschnitt& q, const Ansysbefehl& befehl) {
  Felder f;
  Zahlenblock block = zahlenblock(befehl);
  while (gleiches_wort(q.art, "SHELL") && zahlenzeile_lesen(block)) {
    kommafelder_lesen(block.text, f);
    querschnittzeile_aufnehmen(q, f, 0);
  }
}

// ---- Properties

constexpr int integrationspunkte = 5;

struct Propertyvorgabe {
  int material;
  std::vector<int> werte;
};

const Ansysquerschnitt* querschnitt(const Ansysmerkmale& m, int nummer, std::string_view art) {
  const auto eintrag = m.querschnitte.find(nummer);
  if (eintrag == m.querschnitte.end() || eintrag->second.daten.empty()) return nullptr;
  return gleiches_wort(eintrag->second.art, art) ? &eintrag->second : nullptr;
}

int material(const Ansysmerkmale& m, int nummer) {
  const auto eintrag = m.materialien.find(nummer);
  return eintrag == m.materialien.end() ? 0 : eintrag->second;
}

// A layer has thickness, material, angle and a number of points.
Propertyvorgabe laminat(const Ansysmerkmale& m, const Elementattribute& a, const Ansysquerschnitt& q) {
  constexpr int aus_lagen = -1;
  Propertyvorgabe vorgabe{aus_lagen, {static_cast<int>(4 * q.daten.size())}};
  for (const std::vector<float>& lage : q.daten) {
    const int nummer = static_cast<int>(lage[1]);
    vorgabe.werte.insert(vorgabe.werte.end(), {float2integer(lage[0]), integrationspunkte,
                                               material(m, nummer > 0 ? nummer : a.material), float2integer(lage[2])});
  }
  return vorgabe;
}

Propertyvorgabe schale(const Ansysmerkmale& m, const Elementattribute& a, Dickenquelle quelle) {
  const Ansysquerschnitt* q = quelle == DICKE_QUERSCHNITT ? querschnitt(m, a.querschnitt, "SHELL") : nullptr;
  if (q && q->daten.size() > 1) return laminat(m, a, *q);
  const auto real = m.realwerte.find(a.real);
  const float dicke = q ? q->daten[0][0] : real != m.realwerte.end() ? real->second : 0;
  return {material(m, a.material), {2, float2integer(dicke > 0 ? dicke : 1), integrationspunkte}};
}

// The first section axis is the axis z of ANSYS, the second one points against y:
//
//     z = 1      I11 = Izz, about the first axis
//       |        I22 = Iyy
//   2 --+-- y    I12 = -Iyz
std::vector<int> asec(float a, float iyy, float iyz, float izz, float j) {
  const auto wert = [](float x, float vorgabe) { return x > 0 ? x : vorgabe; };
  return querschnitt_allgemein(wert(a, 1), wert(izz, 1), iyz == 0 ? 0 : -iyz, wert(iyy, 1), wert(j, 2));
}

std::vector<int> balkenwerte(const Ansysquerschnitt* q) {
  if (q) {
    const std::vector<float>& d = q->daten[0];
    if (beginnt_mit(q->form, "ASEC")) return asec(d[0], d[1], d[2], d[3], d[5]);
    if (beginnt_mit(q->form, "RECT") && d[0] > 0 && d[1] > 0) return querschnitt_rechteck(d[0], d[1]);
    if (beginnt_mit(q->form, "CSOL") && d[0] > 0) return querschnitt_kreis(d[0]);
    if (beginnt_mit(q->form, "CTUB") && d[1] > d[0]) return querschnitt_rohr(d[1], d[1] - d[0]);
  }
  return standardquerschnitt();
}

float stabflaeche(const Ansysmerkmale& m, const Elementattribute& a) {
  const Ansysquerschnitt* q = querschnitt(m, a.querschnitt, "LINK");
  const auto real = m.realwerte.find(a.real);
  const float flaeche = q ? q->daten[0][0] : real != m.realwerte.end() ? real->second : 0;
  return flaeche > 0 ? flaeche : 1;
}

bool richtung_egal(const int* werte, const Balkenachsen& achsen) { return laenge(achsen.z) == 0 || querschnitt_drehbar(werte); }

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
  int& vergeben = m.namen[lang];
  std::string name = kurz;
  while (propertynummer_bestimmen(name)) name = ++vergeben == 1 ? lang : lang + "_" + std::to_string(vergeben);
  return name;
}

int property_anlegen(Ansysmerkmale& m, const Elementattribute& a, const Ansyselementart& art, const Balkenachsen& achsen) {
  Propertyvorgabe vorgabe{material(m, a.material), {0}};
  if (art.propertytyp == PROPERTY_SCHALE) vorgabe = schale(m, a, art.dicke);
  if (art.propertytyp == PROPERTY_STAB) vorgabe.werte = {1, float2integer(stabflaeche(m, a))};
  if (art.propertytyp == PROPERTY_BALKEN) {
    vorgabe.werte = balkenwerte(querschnitt(m, a.querschnitt, "BEAM"));
    if (!richtung_egal(vorgabe.werte.data(), achsen)) querschnittsrichtung_setzen(vorgabe.werte.data(), achsen.z);
  }
  const int property = property_schreiben(freier_name(m, art.propertytyp, a), art.propertytyp, vorgabe.material);
  propertywerte_schreiben(vorgabe.werte.data());
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR | (ist_ebenes_element(art.nummer) ? PHYSIK_EBENES_ELEMENT : 0));
  return property;
}

}  // namespace

Ansysmerkmale ansysmerkmale_einlesen() {
  Ansysmerkmale m;
  Felder f;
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
      default: material_einlesen(m, befehl, f);
    }
  }
  materialien_schreiben(m);
  return m;
}

const Ansyselementart* ansyselementtyp_bestimmen(const Ansysmerkmale& merkmale, int typ) {
  const auto eintrag = merkmale.elementtypen.find(typ);
  return eintrag == merkmale.elementtypen.end() ? nullptr : ansyselementart(eintrag->second);
}

int ansys_property_bestimmen(Ansysmerkmale& merkmale, const Elementattribute& attribute, const Balkenachsen& achsen) {
  const Ansyselementart* art = ansyselementtyp_bestimmen(merkmale, attribute.typ);
  if (!art) return 0;
  std::vector<int>& vorhandene = merkmale.properties[attribute];
  for (int property : vorhandene)
    if (art->propertytyp != PROPERTY_BALKEN || richtung_passt(property, achsen)) return property;
  vorhandene.push_back(property_anlegen(merkmale, attribute, *art, achsen));
  return vorhandene.back();
}

}  // namespace korvex
