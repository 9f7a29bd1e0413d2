/*
 * Compares what the properties ask for with what their materials, the elements and the run can
 * give, and reports the gaps. A bit mask for each property notes which kinds of elements use it
 * and whether gravity acts on them; with it, materialien_pruefen takes each pair of property and
 * material through the checks, two of which are tables of rules. A layered property, known by its
 * negative material, gives a pair for each different material in its layers. Two further checks
 * look at the mesh as well: one at the share of stiff solid elements, one at shells with a soft
 * layer between stiff ones.
 */
#include "checks/materialpruefung.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "elements/materialwerte.h"
#include "elements/schale_schnitt.h"
#include "mesh/elementmass.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Kinds of elements that use a property; they add up.
enum Verwendung { STAB = 1, BALKEN = 2, SCHALE = 4, VOLUMEN = 8, MIT_SCHWERKRAFT = 16 };

// One property with one of its materials. hat is true if the property has at least one of the bits
// asked for, not only if it has all of them.
struct Materialfall {
  int property, material, verwendung;
  bool hat(int physik) const { return (propertyphysik_lesen(property) & physik) != 0; }
};

// A block of values that the physics of the property needs.
struct Materialbedarf {
  int physik, block;
  bool noetig;
  const char* text;
};

void werte_pruefen(const Materialfall& f) {
  const bool statisch = stationaer() && berechnungsart() <= 200;
  // Equality, not a test for a bit: temperature and nothing else. With structure or fluid beside
  // it, another row below already asks for the density in such a run, and the same gap would be
  // reported twice.
  const bool nur_temperatur = propertyphysik_lesen(f.property) == PHYSIK_TEMPERATUR;
  // The third row, with !statisch, excludes the two other ones that ask for a density for
  // structure; these two may both strike, with inertia relief and gravity together. The viscosity
  // of a fluid is kept in the block MATERIAL_PLASTIZITAET.
  const Materialbedarf bedarf[] = {
      {PHYSIK_STRUKTUR, MATERIAL_ELASTIZITAET, true,
       " Das Material > %s < fuer Strukturelemente benoetigt\n einen Elastiztaetsmodul"},
      {PHYSIK_STRUKTUR, MATERIAL_DICHTE, statisch && inertiarelief_lesen() != 0,
       " Das Material > %s < benoetigt bei Berechnung mit Inertia Relief\n eine Dichte"},
      {PHYSIK_STRUKTUR, MATERIAL_DICHTE, !statisch,
       " Das Material > %s < fuer Strukturelemente benoetigt\n bei instationaerer Berechnung eine Dichte"},
      {PHYSIK_STRUKTUR, MATERIAL_DICHTE, statisch && (f.verwendung & MIT_SCHWERKRAFT),
       " Das Material > %s < benoetigt eine Dichte:\n ohne sie wirkt keine Schwerkraft"},
      {PHYSIK_FLUID, MATERIAL_DICHTE, true, " Das Material > %s < fuer Fluidelemente benoetigt\n eine Dichte"},
      {PHYSIK_FLUID, MATERIAL_PLASTIZITAET, true, " Das Material > %s < fuer Fluidelemente benoetigt\n eine Viskositaet"},
      {PHYSIK_TEMPERATUR, MATERIAL_WAERMELEITUNG, true,
       " Das Material > %s < fuer Temperaturelemente benoetigt\n eine Waermeleitfaehigkeit"},
      {PHYSIK_TEMPERATUR, MATERIAL_WAERMEKAPAZITAET, !stationaer() || f.hat(PHYSIK_FLUID),
       " Das Material > %s < fuer Temperaturelemente benoetigt\n eine Waermekapazitaet"},
      {PHYSIK_TEMPERATUR, MATERIAL_DICHTE, !stationaer() && nur_temperatur,
       " Das Material > %s < fuer Temperaturelemente benoetigt\n bei instationaerer Berechnung eine Dichte"},
  };
  // A row strikes if the physics fits, the run needs the block and the material doesn't have it.
  for (const Materialbedarf& b : bedarf)
    if (f.hat(b.physik) && b.noetig && !materialwerte_lesen(f.material, b.block))
      berechnung_fehler(FEHLER, formatiert(b.text, materialname(f.material)));
}

bool orthotrop(const Materialfall& f) {
  const int art = elastizitaet_bestimmen(f.material);
  return art == LAMINA || art == INGENIEURKONSTANTEN;
}

// A solid's stiffness has no value at a ratio of 0.5 or -1.
bool querkontraktion_unmoeglich(const Materialfall& f) {
  if (elastizitaet_bestimmen(f.material) != ISOTROP) return false;
  const int* tabelle = materialwerte_lesen(f.material, MATERIAL_ELASTIZITAET);
  constexpr int breite = elastizitaetsbreite(ISOTROP);
  // One impossible ratio in any row is enough. It stands at word 3 and then every breite words.
  // The limits themselves are excluded: 0.5 is reported, 0.49 is not.
  for (int i = 0; i < materialzeilen(tabelle, breite); ++i)
    if (const float nu = integer2float(tabelle[3 + breite * i]); nu <= -1.f || nu >= 0.5f) return true;
  return false;
}

// The type of the property decides alone, whatever its material could do. That is why
// materialverhalten leaves these shells out, too.
bool immer_linear(const Materialfall& f) { return propertytyp_lesen(f.property) == PROPERTY_ALLGEMEINE_SCHALE; }

// Each temperature has its own two rows.
bool kinematisch_mit_knick(const Materialfall& f) {
  if (plastisch(f.material) != KINEMATISCHE_VERFESTIGUNG || immer_linear(f) || berechnungsart() >= BERECHNUNG_EIGENWERTE)
    return false;
  const int* tabelle = materialwerte_lesen(f.material, MATERIAL_PLASTIZITAET);
  constexpr int breite = 3;
  // Three rows in succession with the same temperature mean a curve with a third point.
  // Temperatures of 20, 20, 100, 100 pass, 20, 20, 20 are reported. Starting at row 2 keeps both
  // looks back within the table.
  for (int i = 2; i < materialzeilen(tabelle, breite); ++i)
    if (const int* T = tabelle + 4 + breite * i; *T == T[-breite] && *T == T[-2 * breite]) return true;
  return false;
}

// Beams turn, but do not yield.
bool nichtlinear(const Materialfall& f) {
  return geometrisch_nichtlinear() || (!(f.verwendung & BALKEN) && (plastisch(f.material) || hyperelastisch(f.material)));
}

// What the deck asks for and the material, the elements or the run cannot give.
struct Gesetzregel {
  // A rule is asked if at least one of its kinds of elements uses the property. verletzt is a
  // plain function pointer, so its lambdas capture nothing and see only the case and the state of
  // the model. Only text is a format, for the name of the property; fensterwarnung goes out as it
  // is.
  int verwendung, art;
  bool (*verletzt)(const Materialfall&);
  std::string_view text, fensterwarnung = {};  // in front of the text
};
// The rules are tried independently, so one property may get several messages. Comparisons with
// BERECHNUNG_EIGENWERTE rely on the kinds of analysis being ordered by their numbers.
constexpr Gesetzregel gesetzregeln[] = {
    {STAB | BALKEN | SCHALE | VOLUMEN, WARNUNG,
     [](const Materialfall& f) {
       // The run computes these temperatures itself, and strains can follow them only in a later
       // iteration: a single one leaves the expansion out.
       return f.hat(PHYSIK_TEMPERATUR) && gesamtiterationen() < 2 && materialwerte_lesen(f.material, MATERIAL_AUSDEHNUNG);
     },
     "\n Property > %s <", waermedehnung_fehlt},
    {STAB | BALKEN, FEHLER, orthotrop, " Die Property > %s < hat fuer Staebe und Balken\n ein orthotropes Material"},
    {STAB, WARNUNG,
     [](const Materialfall& f) {
       // Whether a bar is pressed or pulled shows only in a solution, so taking out the pulled
       // ones needs repeated iterations.
       return f.hat(PHYSIK_NUR_DRUCK) && gesamtiterationen() < 5 && berechnungsart() < BERECHNUNG_EIGENWERTE;
     },
     "\n Property > %s <", druckstaebe_brauchen_iterationen},
    {STAB, WARNUNG,
     [](const Materialfall& f) {
       // Takes over from the rule above where that one stops, at BERECHNUNG_EIGENWERTE, so that at
       // most one of the two strikes.
       return f.hat(PHYSIK_NUR_DRUCK) && berechnungsart() >= BERECHNUNG_EIGENWERTE && !neustartanforderung();
     },
     " Die Property > %s < traegt nur Druck: in Eigenformen\n schwingt sie wie gewoehnliche Staebe"},
    {BALKEN | SCHALE | VOLUMEN, WARNUNG, [](const Materialfall& f) { return f.hat(PHYSIK_NUR_DRUCK) && !f.hat(PHYSIK_FLUID); },
     " Die Property > %s < traegt auch Zug: COMPRESSION gilt\n nur fuer Staebe"},
    {BALKEN, WARNUNG, [](const Materialfall& f) { return plastisch(f.material) != 0; }, "\n Property > %s <", balken_elastisch},
    {STAB | SCHALE | VOLUMEN, WARNUNG, kinematisch_mit_knick,
     " Die Property > %s < verfestigt sich kinematisch:\n von ihrer Fliesskurve gelten nur die ersten beiden Zeilen"},
    {SCHALE, WARNUNG, [](const Materialfall& f) { return immer_linear(f) && nichtlinear(f); },
     " Die Property > %s < wird linear und elastisch gerechnet,\n wie jede SHELL GENERAL SECTION"},
    {STAB | BALKEN | SCHALE | VOLUMEN, WARNUNG,
     [](const Materialfall& f) {
       // General shells are left out: more iterations would not make them nonlinear, and the rule
       // before this one speaks for them.
       return berechnungsart() < BERECHNUNG_EIGENWERTE && gesamtiterationen() < 2 && nichtlinear(f) && !immer_linear(f);
     },
     "\n Property > %s <", nichtlineares_linear},
    {VOLUMEN, WARNUNG,
     [](const Materialfall& f) {
       return elastizitaet_bestimmen(f.material) == LAMINA && propertykoordinatensystem_lesen(f.property);
     },
     " Das Koordinatensystem der Property > %s < dreht\n ein Material vom Typ LAMINA nicht"},
    {VOLUMEN, FEHLER, querkontraktion_unmoeglich,
     " Die Querkontraktionszahl der Property > %s < muss\n fuer Volumenelemente zwischen -1 und 0.5 liegen"},
};

void gesetz_pruefen(const Materialfall& f) {
  // Where there is no elasticity there is no law to judge. The missing modulus is a matter for
  // werte_pruefen, which runs before.
  if (!f.hat(PHYSIK_STRUKTUR) || !elastizitaet_bestimmen(f.material)) return;
  for (const Gesetzregel& r : gesetzregeln)
    if ((f.verwendung & r.verwendung) && r.verletzt(f))
      berechnung_fehler(r.art, std::string(r.fensterwarnung) + formatiert(r.text, propertyname(f.property)));
}

// The first iteration conducts as at the temperatures of the start.
void waermeleitung_pruefen(const Materialfall& f) {
  constexpr int ORTHO = 2;
  const int* tabelle = f.hat(PHYSIK_TEMPERATUR) ? materialwerte_lesen(f.material, MATERIAL_WAERMELEITUNG) : nullptr;
  // More than one row means that the value depends on temperature. An orthotropic row has 4 words,
  // any other one 2: counted with 2, a single orthotropic row would look like two and be reported
  // for nothing.
  if (tabelle && stationaer() && gesamtiterationen() < 2 && materialzeilen(tabelle, tabelle[1] == ORTHO ? 4 : 2) > 1)
    berechnung_fehler(WARNUNG, formatiert(" Die Waermeleitfaehigkeit der Property > %s < haengt von der Temperatur ab:\n"
                                          " mit nur einer Iteration gilt ueberall die am Anfang. ITERATION=20 hilft",
                                          propertyname(f.property)) +
                                   std::string(iterationen_im_fenster));
}

// The third value of an orthotropic table is read as it always was.
void permeabilitaet_pruefen(const Materialfall& f) {
  constexpr int ORTHO = 2;
  const int* tabelle = f.hat(PHYSIK_FLUID) ? materialwerte_lesen(f.material, MATERIAL_PERMEABILITAET) : nullptr;
  if (tabelle && tabelle[1] == ORTHO)
    berechnung_fehler(WARNUNG, formatiert(" Der dritte Wert der PERMEABILITY des Materials > %s < zaehlt als\n"
                                          " Widerstand, nicht als Durchlaessigkeit",
                                          materialname(f.material)));
}

std::vector<int> verwendung_je_property() {
  // Indexed by the number of the property, from 1 on. The bits add up over all elements: bars
  // under gravity give 1 | 16 = 17.
  std::vector<int> verwendung(static_cast<std::size_t>(property_anzahl()) + 1);
  constexpr int arten[] = {0, BALKEN, SCHALE, VOLUMEN};
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e);
    // Bars are lines like beams, so they have to be sorted out by type before the dimension picks
    // the kind. Dimension 0 leaves no mark.
    verwendung[elementproperty_lesen(e)] |= typ == E_STAB ? STAB : arten[elementgestalt(typ).dimension];
  }
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    const auto wirkt = [](int wort) { return integer2float(wort) != 0; };
    // Gravity of 0 in all three directions leaves no mark, so that werte_pruefen doesn't ask for a
    // density because of it.
    if (b[RW_TYP] != R_SCHWERKRAFT || std::none_of(b + RW_WERT, b + RW_WERT + 3, wirkt)) continue;
    for (const int e : zielelemente(b)) verwendung[elementproperty_lesen(e)] |= MIT_SCHWERKRAFT;
  }
  return verwendung;
}

// What linear tetrahedra and wedges fill hardly bends; wedges that are computed as shells do. Pyramids are tetrahedra by now.
void steife_volumenelemente_melden() {
  constexpr double merklich = 0.25;
  double steif = 0, ganz = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e);
    if (elementgestalt(typ).dimension != 3 || !(propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_STRUKTUR)) continue;
    // Shares go by volume, not by number, so that many small elements in one corner don't outweigh
    // the rest. Wedges that are computed as shells count in the whole, but not as stiff.
    const double volumen = elementvolumen_bestimmen(typ, elementknoten_lesen(e));
    ganz += volumen;
    if ((typ == E_TETRAEDER4 || typ == E_KEIL6) && !ist_solid_als_schale(e)) steif += volumen;
  }
  // If all elements are stiff, both sums have had the same terms in the same order, so == is exact
  // here. Without structural solids both are 0, and nothing is reported.
  if (steif > merklich * ganz)
    berechnung_fehler(WARNUNG, std::string(steif == ganz ? steife_volumenelemente : viele_steife_volumenelemente) +
                                   "\n sie biegen sich viel zu wenig. 'linear zu serendipity' macht sie quadratisch");
}

// ---- Soft layers between stiff ones

// Along axis r of the angles that layers have. z counts from the neutral axis.
struct Streifenschicht {
  double unten, oben, E, G;
};
std::vector<Streifenschicht> streifen_bilden(int property, int r) {
  constexpr double schubkorrektur = 5. / 6;  // in the matrix
  std::vector<Streifenschicht> schichten;
  double kraft = 0, moment = 0;
  schichten_durchlaufen(property, [&](const Schicht& s) {
    double D[25];
    // A layer without a matrix is left out. If none is left, the loop that shifts them has nothing
    // to do either, and nothing is divided by 0.
    if (!schale_materialmatrix(s.material, s.winkel, 0, D)) return;
    // D has 5 rows of 5. Without stress across the strip the plain modulus comes back: E = 210000
    // with a ratio of 0.3 gives 230769 - 69231 * 69231 / 230769 = 210000. For r = 1 the two
    // diagonal entries change places.
    const double E = D[6 * r] - D[1] * D[5] / D[6 - 6 * r];  // the strip may get narrower
    // Entries 18 and 24 are the transverse shear along either axis. The correction in them is
    // taken out, since fehlende_spannung follows the course of the shear through the layers
    // itself.
    schichten.push_back({s.unten, s.oben, E, D[18 + 6 * r] / schubkorrektur});
    kraft += E * s.momente()[0], moment += E * s.momente()[1];
  });
  // The neutral axis is known only after all layers are summed. E = 3 from 0 to 1 below E = 1 from
  // 1 to 2 gives kraft 4 and moment 3, so all heights move down by 0.75.
  for (Streifenschicht& s : schichten) s.unten -= moment / kraft, s.oben -= moment / kraft;
  return schichten;
}

// A section has one rotation, but stiff layers around a soft one bend each on its own. That much too low is the largest stress of
// a strip that is supported at its ends, under even pressure:
//
//   f(z) = -integral of E z      u(z) = integral of f / G      r = u - a - b z, without a force and a moment of its own
//   E (z - 8 r / L^2)  in place of  E z
double fehlende_spannung(const std::vector<Streifenschicht>& schichten, double L) {
  // f and u are the values at the lower face of the current layer. f starts at 0, as no shear acts
  // on the free face; where u starts doesn't matter, because a constant in it drops out of r.
  double kraft = 0, moment = 0, dehnsteif = 0, biegesteif = 0, f = 0, u = 0;
  for (const auto& [a, b, E, G] : schichten) {
    // The integral of f / G within one layer, in closed form, with f(z) = f - E / 2 * (z * z - a *
    // a).
    const auto u_bei = [&, a = a, E = E, G = G](double z) {
      return u + ((f + E / 2 * a * a) * (z - a) - E / 6 * (z * z * z - a * a * a)) / G;
    };
    for (int i = 0; i < 3; ++i) {
      double zeta, w;
      schale_stuetzstelle_normale(i, 3, &zeta, &w);
      // zeta goes from -0.5 to 0.5 through the layer, and w is the share of its thickness that
      // belongs to the point.
      const double z = a + (0.5 + zeta) * (b - a), anteil = w * (b - a) * E;
      kraft += anteil * u_bei(z), moment += anteil * z * u_bei(z);
      dehnsteif += anteil, biegesteif += anteil * z * z;
    }
    // u has to come before f: u_bei still needs the f of the lower face, and the next layer starts
    // with both values of the upper one.
    u = u_bei(b);
    f -= E / 2 * (b * b - a * a);
  }
  // Since z counts from the neutral axis, force and moment don't mix, and each part of r is a
  // simple quotient. 8 / L^2 comes from the moment q L^2 / 8 in the middle of a strip under the
  // pressure q.
  const auto spannung = [&](double E, double z, double u_dort) {
    return std::abs(E * (z - 8 * (u_dort - kraft / dehnsteif - moment / biegesteif * z) / (L * L)));
  };
  const Streifenschicht &erste = schichten.front(), &letzte = schichten.back();
  // Only the two outer faces are compared. 0 means that nothing is missing, 0.1 that the true
  // stress is a tenth larger. The correction falls with the square of the span: at twice the
  // length a quarter of it is left.
  return std::max(spannung(erste.E, erste.unten, 0), spannung(letzte.E, letzte.oben, u)) /
             std::max(std::abs(erste.E * erste.unten), std::abs(letzte.E * letzte.oben)) -
         1;
}

bool hat_weiche_mitte(const std::vector<Streifenschicht>& schichten) {
  constexpr double weich = 0.5;
  if (schichten.size() < 3) return false;
  // The softer one of the outer layers sets the measure. With G = 100 and 60 outside, a layer
  // between them is soft below 30.
  const double aussen = std::min(schichten.front().G, schichten.back().G);
  return std::any_of(schichten.begin() + 1, schichten.end() - 1, [=](const Streifenschicht& s) { return s.G < weich * aussen; });
}

void weiche_schichten_melden(const std::vector<int>& verwendung) {
  constexpr double merklich = 0.1;
  // One box for each property, around the nodes of all its elements. Only layered properties fill
  // theirs.
  std::vector<Kasten> kaesten(verwendung.size());
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int p = elementproperty_lesen(e);
    for (const int k : propertymaterial_lesen(p) < 0 ? zaehlinhalt(elementknoten_lesen(e)) : std::span<const int>())
      kaesten[p].aufnehmen(vektor(knotenkoordinaten(k)));
  }
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (!(verwendung[p] & SCHALE) || propertymaterial_lesen(p) >= 0) continue;
    // The longest edge of the box stands for the span. Where supports divide the shell, its real
    // spans are shorter and more stress is missing than is computed here.
    const Vektor d = kaesten[p].oben - kaesten[p].unten;
    // Both axes are tried and the worse one counts, since a layer with fibres may be soft along
    // only one of them.
    double fehlend = 0;
    for (const int r : {0, 1})
      if (const std::vector<Streifenschicht> schichten = streifen_bilden(p, r); hat_weiche_mitte(schichten))
        fehlend = std::max(fehlend, fehlende_spannung(schichten, std::max({d.x, d.y, d.z})));
    if (fehlend > merklich)
      berechnung_fehler(WARNUNG,
                        std::string(weiche_schicht) +
                            formatiert("\n Property > %s <. Volumenelemente zeigen sie richtig: C3D20", propertyname(p)));
  }
}

}  // namespace

std::vector<int> materialien_der_property(int property) {
  const int material = propertymaterial_lesen(property);
  // 0, which means no material, is handed on as well, so that materialien_pruefen can report it.
  if (material >= 0) return {material};
  std::vector<int> materialien;
  schichten_durchlaufen(property, [&](const Schicht& s) { materialien.push_back(s.material); });
  // Sorting brings equal numbers together, as unique drops only neighbours. Layers of 3, 1, 3 give
  // 1, 3, and each material is checked once.
  std::sort(materialien.begin(), materialien.end());
  materialien.erase(std::unique(materialien.begin(), materialien.end()), materialien.end());
  return materialien;
}

// Yielding and rubber count only where elements can follow them: properties that only beams use
// are passed over, and so are general shells.
Materialverhalten materialverhalten() {
  Materialverhalten verhalten;
  const std::vector<int> verwendung = verwendung_je_property();
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (!(verwendung[p] & (STAB | SCHALE | VOLUMEN)) || !(propertyphysik_lesen(p) & PHYSIK_STRUKTUR) ||
        propertytyp_lesen(p) == PROPERTY_ALLGEMEINE_SCHALE)
      continue;
    for (const int m : materialien_der_property(p)) {
      verhalten.fliesst |= plastisch(m) != 0;
      verhalten.gummi |= m > 0 && hyperelastisch(m);
    }
  }
  return verhalten;
}

void materialien_pruefen() {
  steife_volumenelemente_melden();
  const std::vector<int> verwendung = verwendung_je_property();
  for (int p = 1; p <= property_anzahl(); ++p)
    for (const int material : materialien_der_property(p)) {
      const Materialfall fall = {p, material, verwendung[p]};
      // A mass gets by without a material. In a layered property, all layers without one give a
      // single message, as equal numbers have been merged.
      if (material <= 0 && propertytyp_lesen(p) != PROPERTY_MASSE)
        berechnung_fehler(FEHLER, formatiert(" Die Property > %s < hat kein zugewiesenes Material", propertyname(p)));
      // The checks below look up tables by the number of the material, so they need a real one.
      if (material <= 0) continue;
      werte_pruefen(fall);
      gesetz_pruefen(fall);
      waermeleitung_pruefen(fall);
      permeabilitaet_pruefen(fall);
    }
  weiche_schichten_melden(verwendung);
}

}  // namespace korvex
