#include "elements/schale_ergebnisse.h"

#include <cmath>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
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

void plastische_dehnung_bestimmen(const Schalenelement& e, const Schalenstelle& s, double* dehnung) {
  double unten[5], oben[5];
  plastische_dehnung_fuer_ergebnisse<5>(e.element, s.art, s.punkt, s.schicht, false, unten);
  plastische_dehnung_fuer_ergebnisse<5>(e.element, s.art, s.punkt, s.schicht, true, oben);
  for (int r = 0; r < 5; ++r) dehnung[r] = ((1 - s.seite) * unten[r] + (1 + s.seite) * oben[r]) / 2;
}

// True stresses, in axes that turn with the surface. elastisch: the stress that belongs to the strain that the layer sees.
void wahre_spannung_bestimmen(const Schicht& s, double temperatur, const Schichtdehnung& d, const double* plastisch,
                              const double* elastisch, Flaechenwerte* w) {
  const double quer = schale_dickendehnung(s, temperatur, elastisch) - plastisch[0] - plastisch[1];
  double E[6], S[6] = {};
  for (int r = 0; r < 5; ++r) {
    E[plastische_stelle<5>(r)] = w->dehnung[r];
    S[plastische_stelle<5>(r)] = w->spannung[r];
  }
  E[2] = d.logarithmisch ? std::expm1(2 * quer) / 2 : quer;
  Logdehnung l;
  logdehnung_bestimmen(E, &l);
  auf_gedrehte_achsen_umrechnen(l, S);
  for (int r = 0; r < 5; ++r) w->spannung[r] = S[plastische_stelle<5>(r)];
}

// Values of the strains at one point.
int punktwerte_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld, const Schalenstelle& stelle, Schalenpunkt* p,
                         Flaechenwerte* werte) {
  const int regel = ausgaberegel(e, stelle.art), punkt = stelle.art == 1 ? 0 : stelle.punkt - 1;
  double mittelflaeche[8];
  schalendehnung_bestimmen(e, feld, regel, punkt, p, mittelflaeche);
  const Schnittort ort = schnittort_bestimmen(e, *p);
  woelbung_abziehen(woelbungsanteil_bestimmen(ort), mittelflaeche);
  const double anteil = steifigkeitsanteil(e, p->ansatz->punkte->xi[punkt]);
  int gefunden = 0;
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    if (s.nummer != stelle.schicht) return;
    gefunden = 1;
    const double z = ((1 - stelle.seite) * s.unten + (1 + stelle.seite) * s.oben) / 2, temperatur = ort.temperatur_bei(z);
    double D[25], waerme[5], plastisch[5];
    schale_materialmatrix(s.material, s.winkel, temperatur, D, s.normale);
    schale_temperaturdehnung(s.material, s.winkel, temperatur, waerme, s.normale);
    const std::array<double, 3> kruemmung = waermekruemmung_bestimmen(ort, waerme);
    for (std::size_t r = 0; r < 3; ++r) waerme[r] += z * kruemmung[r];
    plastische_dehnung_bestimmen(e, stelle, plastisch);
    for (int r = 0; r < 5; ++r) werte->dehnung[r] = r < 3 ? mittelflaeche[r] + z * mittelflaeche[3 + r] : mittelflaeche[3 + r];
    const Schichtdehnung d = schichtdehnung_bestimmen(s.material, temperatur, e.endlich, werte->dehnung);
    double elastisch[5] = {};
    for (int r = 0; r < 5; ++r)
      for (int q = 0; q < 5; ++q) elastisch[r] += anteil * D[5 * r + q] * (d.dehnung[q] - waerme[q] - plastisch[q]);
    std::copy_n(elastisch, 5, werte->spannung);
    schichtspannung_umrechnen(d, werte->spannung, nullptr);
    if (e.endlich) wahre_spannung_bestimmen(s, temperatur, d, plastisch, elastisch, werte);
  });
  return gefunden;
}

// Eight nodes follow a curved shell only at the four integration points: between them and beyond, their strains swing about
// the true ones. There the values of the points go on in a straight line.
int aus_den_integrationspunkten(const Schalenelement& e, const Plastizitaetsfeld& feld, const Schalenstelle& stelle,
                                Schalenpunkt* p, Flaechenwerte* werte) {
  const Schalenansatz &punkte = schalenansatz(8, 4), &ziel = schalenansatz(8, ausgaberegel(e, stelle.art));
  const int ort = stelle.art == 1 ? 0 : stelle.punkt - 1;
  const double *erster = punkte.punkte->xi[0], *letzter = punkte.punkte->xi[2], *xi = ziel.punkte->xi[ort];
  *werte = {};
  for (int i = 0; i < 4; ++i) {
    Flaechenwerte w;
    if (!punktwerte_bestimmen(e, feld, {3, i + 1, stelle.schicht, stelle.seite}, p, &w)) return 0;
    double anteil = 1;
    for (int a = 0; a < 2; ++a) {
      const double teil = (xi[a] - erster[a]) / (letzter[a] - erster[a]);
      anteil *= punkte.punkte->xi[i][a] == erster[a] ? 1 - teil : teil;
    }
    for (int r = 0; r < 5; ++r) {
      werte->dehnung[r] += anteil * w.dehnung[r];
      werte->spannung[r] += anteil * w.spannung[r];
    }
  }
  return schalenpunkt_bestimmen<8>(e, ziel, ort, p);
}

}  // namespace

int flaechenwerte_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld, const Schalenstelle& stelle, Schalenpunkt* p,
                            Flaechenwerte* werte) {
  const bool uebertragen = e.anzahl == 8 && stelle.art != 3;
  return (uebertragen ? aus_den_integrationspunkten : punktwerte_bestimmen)(e, feld, stelle, p, werte);
}

void schale_elementergebnisse(int art, int flaeche, int punkt, int element, float* werte) {
  constexpr int ebene[] = {0, 1, 3};  // places of xx, yy and xy in the output
  constexpr double klein = 1e-6;
  const bool allgemein = propertytyp_lesen(elementproperty_lesen(element)) == PROPERTY_SCHALE;
  Schalenelement e;
  Schalenpunkt p;
  Flaechenwerte w;
  schalenelement_lesen(element, allgemein && aufbau_mit_grossen_wegen(), &e);
  const Schalenstelle stelle = {art, punkt, (flaeche - 1) / 2, flaeche % 2 ? -1 : 1};
  if (!flaechenwerte_bestimmen(e, plastizitaetsfeld_bestimmen(element), stelle, &p, &w)) return;
  in_ausgabeachsen(p, 1, w.spannung);
  in_ausgabeachsen(p, 2, w.dehnung);
  std::fill_n(werte, 12, 0.f);
  for (int r = 0; r < 3; ++r) {
    if (std::abs(w.spannung[r]) >= klein) werte[ebene[r]] = static_cast<float>(w.spannung[r]);
    werte[6 + ebene[r]] = static_cast<float>(w.dehnung[r]);
  }
}

}  // namespace korvex
