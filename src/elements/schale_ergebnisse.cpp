#include "elements/schale_ergebnisse.h"

#include <cmath>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/punktanteile.h"
#include "elements/schale.h"
#include "elements/schale_woelbung.h"
#include "model/element.h"

namespace korvex {

namespace {

// Plane components in the axes of the output: the global x axis laid into the surface, as at every other element's points.
// f: 2 for strains, which carry engineering shear, 1 for stresses.
void in_ausgabeachsen(const Schalenpunkt& p, double f, double* w) {
  const Vektor achse = flaechenachse(p.normale);
  const double c = punktprodukt(achse, p.e1), s = punktprodukt(achse, p.e2), x = w[0], y = w[1], xy = w[2] / f;
  w[0] = c * c * x + s * s * y + 2 * c * s * xy;
  w[1] = s * s * x + c * c * y - 2 * c * s * xy;
  w[2] = f * (c * s * (y - x) + (c * c - s * s) * xy);
}

// Rule whose points the output names.
int ausgaberegel(const Schalenelement& e, int art) { return art == 1 ? 1 : art == 2 ? an_den_knoten : e.anzahl % 3 == 0 ? 3 : 4; }

// In axes that turn with the surface. quer: the Green-Lagrange strain across the sheet.
void wahre_spannung_bestimmen(const double* dehnung, double quer, double* spannung) {
  double E[6], S[6] = {};
  for (int r = 0; r < 5; ++r) {
    E[plastische_stelle<5>(r)] = dehnung[r];
    S[plastische_stelle<5>(r)] = spannung[r];
  }
  E[2] = quer;
  Logdehnung l;
  logdehnung_bestimmen(E, &l);
  auf_gedrehte_achsen_umrechnen(l, S);
  for (int r = 0; r < 5; ++r) spannung[r] = S[plastische_stelle<5>(r)];
}

// A layer over a point of the surface, and what it answers to the strains there.
struct Schichtort {
  const Schalenelement& e;
  const Schnittort& ort;
  const Schicht& schicht;
  const double* mittelflaeche;  // its strains
  double steifigkeitsanteil;

  void dehnung_bestimmen(double z, double* dehnung) const {
    for (int r = 0; r < 5; ++r) dehnung[r] = r < 3 ? mittelflaeche[r] + z * mittelflaeche[3 + r] : mittelflaeche[3 + r];
  }

  // zustand: of the integration point at this height, or null where nothing has yielded.
  void spannung_bestimmen(double z, const float* zustand, double* spannung) const {
    const double temperatur = ort.temperatur_bei(z);
    double D[25], dehnung[5], waerme[5], plastisch[5] = {}, elastisch[5] = {};
    schale_materialmatrix(schicht.material, schicht.winkel, temperatur, D, schicht.normale);
    schale_temperaturdehnung(schicht.material, schicht.winkel, temperatur, waerme, schicht.normale);
    const std::array<double, 3> kruemmung = waermekruemmung_bestimmen(ort, waerme);
    for (std::size_t r = 0; r < 3; ++r) waerme[r] += z * kruemmung[r];
    for (int r = 0; r < 5 && zustand; ++r) plastisch[r] = zustand[1 + plastische_stelle<5>(r)];
    dehnung_bestimmen(z, dehnung);
    const Schichtdehnung d = schichtdehnung_bestimmen(schicht.material, temperatur, e.endlich, dehnung);
    for (int r = 0; r < 5; ++r)
      for (int q = 0; q < 5; ++q) elastisch[r] += steifigkeitsanteil * D[5 * r + q] * (d.dehnung[q] - waerme[q] - plastisch[q]);
    std::copy_n(elastisch, 5, spannung);
    schichtspannung_umrechnen(d, spannung, nullptr);
    const double quer = schale_dickendehnung(schicht, temperatur, elastisch) - plastisch[0] - plastisch[1];
    if (e.endlich) wahre_spannung_bestimmen(dehnung, d.logarithmisch ? std::expm1(2 * quer) / 2 : quer, spannung);
  }
};

// Heights in a layer whose stresses make up what is shown at its face or in its middle.
struct Hoehe {
  double z, anteil;
  const float* zustand;
};
struct Hoehen {
  int anzahl;
  Hoehe hoehe[2];
};

// Where a point has yielded and the next one has not, the stress has a kink between them, and no line leads on from there.
Hoehen hoehen_bestimmen(const Plastizitaetsfeld& feld, int punkt, const Schicht& s, int seite, double ziel) {
  const auto hoehe = [&](int i) {
    double zeta, gewicht;
    schale_stuetzstelle_normale(i, s.punkte, &zeta, &gewicht);
    const float* zustand = feld.punkt(punkt, s.nummer, i).jetzt;
    return Hoehe{s.unten + (0.5 + zeta) * (s.oben - s.unten), 1, zustand && *zustand > 0 ? zustand : nullptr};
  };
  const int naechster = seite == 0 ? s.punkte / 2 : seite < 0 ? 0 : s.punkte - 1;
  Hoehe aussen = hoehe(naechster);
  if (!aussen.zustand) return {1, {{ziel, 1, nullptr}}};
  if (seite == 0 || s.punkte == 1) return {1, {aussen}};
  Hoehe innen = hoehe(naechster - seite);
  if (!innen.zustand) return {1, {aussen}};
  innen.anteil = (aussen.z - ziel) / (aussen.z - innen.z);
  aussen.anteil -= innen.anteil;
  return {2, {aussen, innen}};
}

// A place in the surface, by its number in a rule. zustaende: of the layers there, if it is an integration point that has any.
int ortswerte_bestimmen(const Schalenauswertung& a, int regel, int punkt, const Plastizitaetsfeld& zustaende, int schicht,
                        int seite, Schalenpunkt* p, Flaechenwerte* werte) {
  double mittelflaeche[8];
  schalendehnung_bestimmen(a.e, a.moden, regel, punkt, p, mittelflaeche);
  const Schnittort ort = schnittort_bestimmen(a.e, *p);
  woelbung_abziehen(woelbungsanteil_bestimmen(ort), mittelflaeche);
  const double anteil = steifigkeitsanteil(a.e, p->ansatz->punkte->xi[punkt]);
  int gefunden = 0;
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    if (s.nummer != schicht) return;
    gefunden = 1;
    const Schichtort hier = {a.e, ort, s, mittelflaeche, anteil};
    const double z = ((1 - seite) * s.unten + (1 + seite) * s.oben) / 2;
    const Hoehen hoehen = hoehen_bestimmen(zustaende, punkt, s, seite, z);
    hier.dehnung_bestimmen(z, werte->dehnung);
    std::fill_n(werte->spannung, 5, 0.);
    for (int i = 0; i < hoehen.anzahl; ++i) {
      double spannung[5];
      hier.spannung_bestimmen(hoehen.hoehe[i].z, hoehen.hoehe[i].zustand, spannung);
      for (int r = 0; r < 5; ++r) werte->spannung[r] += hoehen.hoehe[i].anteil * spannung[r];
    }
  });
  return gefunden;
}

int punkte_auswerten(Schalenauswertung& a, int anzahl, int schicht, int seite) {
  if (a.schicht == schicht && a.seite == seite) return 1;
  Schalenpunkt p;
  for (int i = 0; i < anzahl; ++i)
    if (!ortswerte_bestimmen(a, anzahl, i, a.feld, schicht, seite, &p, &a.punkte[i])) return 0;
  a.schicht = schicht, a.seite = seite;
  return 1;
}

}  // namespace

int flaechenwerte_bestimmen(Schalenauswertung& a, const Schalenstelle& stelle, Schalenpunkt* p, Flaechenwerte* werte) {
  const auto [art, punkt, schicht, seite] = stelle;
  const int regel = ausgaberegel(a.e, art), ort = art == 1 ? 0 : punkt - 1;
  const std::span<const double> anteile = punktanteile(a.e.element, art, punkt, schicht);
  if (anteile.empty()) return ortswerte_bestimmen(a, regel, ort, {}, schicht, seite, p, werte);
  if (!punkte_auswerten(a, static_cast<int>(anteile.size()), schicht, seite)) return 0;
  *werte = {};
  for (std::size_t i = 0; i < anteile.size(); ++i)
    for (int r = 0; r < 5; ++r) {
      werte->dehnung[r] += anteile[i] * a.punkte[i].dehnung[r];
      werte->spannung[r] += anteile[i] * a.punkte[i].spannung[r];
    }
  mit_schalenknoten(a.e.anzahl, [&]<int N>() { schalenpunkt_bestimmen<N>(a.e, schalenansatz(N, regel), ort, p); });
  return 1;
}

void schale_elementergebnisse(int art, int flaeche, int punkt, int element, float* werte, int anzahl) {
  constexpr int ebene[] = {0, 1, 3};  // places of xx, yy and xy in the output
  constexpr double klein = 1e-6;
  const bool allgemein = propertytyp_lesen(elementproperty_lesen(element)) == PROPERTY_SCHALE;
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(element);
  Schalenelement e;
  schalenelement_lesen(element, allgemein && aufbau_mit_grossen_wegen(), &e);
  Schalenauswertung a = {e, feld, modenweg_bestimmen(e, feld)};
  for (const int ende = punkt + anzahl; punkt < ende; ++punkt, werte += 12) {
    Schalenpunkt p;
    Flaechenwerte w;
    if (!flaechenwerte_bestimmen(a, {art, punkt, (flaeche - 1) / 2, flaeche % 2 ? -1 : 1}, &p, &w)) return;
    in_ausgabeachsen(p, 1, w.spannung);
    in_ausgabeachsen(p, 2, w.dehnung);
    std::fill_n(werte, 12, 0.f);
    for (int r = 0; r < 3; ++r) {
      if (std::abs(w.spannung[r]) >= klein) werte[ebene[r]] = static_cast<float>(w.spannung[r]);
      werte[6 + ebene[r]] = static_cast<float>(w.dehnung[r]);
    }
  }
}

}  // namespace korvex
