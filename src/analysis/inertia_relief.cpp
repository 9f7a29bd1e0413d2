#include "analysis/inertia_relief.h"

#include <cblas.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "analysis/gleichgewicht.h"
#include "couplings/abhaengige.h"
#include "couplings/koerperhalt.h"
#include "elements/schale_drehung.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "solver/gradientenverfahren.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

using Punkt = std::array<double, 3>;

constexpr int bewegungen = 6;  // translations along x, y, z and rotations about them

const int* bedingung_lesen() { return randbedingungen_lesen(parameter_lesen(P_INERTIARELIEF)); }

// How far a rigid motion about the point c moves component b of a node.
double starrer_weg(int bewegung, int b, const float* ort, const Punkt& c) {
  if (bewegung < 3 || b >= 3) return b == bewegung;
  const int achse = bewegung - 3, naechste = (achse + 1) % 3, uebernaechste = (achse + 2) % 3;
  const auto hebel = [&](int i) { return static_cast<double>(ort[i]) - c[i]; };
  return b == naechste ? -hebel(uebernaechste) : b == uebernaechste ? hebel(naechste) : 0;
}

template <class F>
void freiheitsgrade_besuchen(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int b = 0; strukturknoten(k) && b < bewegungsfreiheitsgrade(k); ++b)
      f(k, b, static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + b));
}

// Without what follows from other nodes: the masses are with those. A sheet that is held in its plane turns there, but the spin
// of its nodes is held.
std::vector<double> starre_bewegung(int bewegung, const Punkt& c) {
  std::vector<double> form(vektorlaenge());
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  const Vektor drehung = bewegung < 3 ? Vektor{} : modellachsen[bewegung - 3];
  freiheitsgrade_besuchen([&](int k, int b, std::size_t g) {
    if (abhaengige[k] >> b & 1) return;
    form[g] = b < 3 ? starrer_weg(bewegung, b, knotenkoordinaten(k), c)
                    : punktprodukt(modellachsen[b - 3], ohne_gehaltenen_spin(k, drehung));
  });
  return form;
}

// The forces of inertia while a motion speeds up by 1: -M v.
std::vector<double> traegheit(const std::vector<double>& form) {
  std::vector<double> kraft(form.size());
  bvek_minus_Amat_mal_xvek(Mmat_lesen(), kraft.data(), form.data());
  return kraft;
}

double produkt(const std::vector<double>& a, const double* b) {
  return cblas_ddot(static_cast<int>(a.size()) - 1, a.data() + 1, 1, b + 1, 1);
}

Punkt schwerpunkt_bestimmen() {
  const auto form = [](int bewegung) { return starre_bewegung(bewegung, {}); };
  const std::vector<double> x = traegheit(form(0)), y = traegheit(form(1)), um_z = form(5);
  const double masse_x = produkt(form(0), x.data()), masse_y = produkt(form(1), y.data());
  if (masse_x == 0 || masse_y == 0) return {};
  return {produkt(um_z, y.data()) / masse_y, -produkt(um_z, x.data()) / masse_x, produkt(form(4), x.data()) / masse_x};
}

Punkt bezugspunkt_bestimmen() {
  const int* punkt = bedingung_lesen() + 3;
  if (std::all_of(punkt, punkt + 3, [](int wort) { return wort == -1; })) return schwerpunkt_bestimmen();
  return {integer2float(punkt[0]), integer2float(punkt[1]), integer2float(punkt[2])};
}

// ---- What a support holds needs no inertia

// A direction in which a node can't move: along an axis, or askew where a coupling has only terms of its own.
struct Halt {
  int knoten;
  std::array<double, bewegungen> richtung{};
};

std::vector<Halt> halte_bestimmen() {
  std::vector<Halt> halte;
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  freiheitsgrade_besuchen([&](int k, int b, std::size_t) {
    if ((*knotenfixierung(k) & ~abhaengige[k]) >> b & 1) halte.emplace_back(k).richtung[b] = 1;
  });
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* kopplung = kopplungen_lesen(i);
    Halt halt{kopplung[2] / 10};
    bool eigene = strukturknoten(halt.knoten);
    for (const Kopplungsterm& t : gleichungsterme(kopplung)) {
      eigene = eigene && t.knoten() == halt.knoten && t.komponente() <= bewegungen;
      if (eigene) halt.richtung[t.komponente() - 1] = t.faktor();
    }
    if (eigene) halte.push_back(halt);
  }
  return halte;
}

// Lengths as parts of the body's size.
double anteiliger_weg(int bewegung, int b, int knoten, const Punkt& c, double groesse) {
  return starrer_weg(bewegung, b, knotenkoordinaten(knoten), c) / (bewegung >= 3 && b < 3 ? groesse : 1);
}

bool haelt(const Halt& h, int bewegung, const Punkt& c, double groesse) {
  constexpr double gerundet = 1e-5;  // a node on the axis of a rotation stays where it is
  double weg = 0;
  for (int b = 0; b < bewegungen; ++b) weg += h.richtung[b] * anteiliger_weg(bewegung, b, h.knoten, c, groesse);
  return std::abs(weg) > gerundet;
}

// Of the motions in the mask those that no support holds. The first call of a run tells of the others.
int freie_bewegungen(int verlangte, const Punkt& c, bool melden) {
  const double groesse = bauteilgroesse();
  int gehaltene = 0, erster = std::numeric_limits<int>::max();
  for (const Halt& h : halte_bestimmen())
    for (int d = 0; d < bewegungen; ++d)
      if (verlangte >> d & 1 && haelt(h, d, c, groesse)) {
        gehaltene |= 1 << d;
        erster = std::min(erster, knotennummer_lesen(h.knoten));
      }
  if (gehaltene && melden)
    berechnung_fehler(WARNUNG, std::string(bewegungen_gehalten) +
                                   formatiert("\n Lagerungen halten %s, zuerst am Knoten > %i <. Fuer einen frei\n"
                                              " fliegenden Koerper entfallen diese Lagerungen",
                                              komponenten(gehaltene), erster));
  return verlangte & ~gehaltene;
}

using Vektoren = std::vector<std::vector<double>>;

// Shares s for which what is left, x + sum(s_j y_j), has nothing to do with any of the tests: its product with each is 0.
std::vector<double> anteile_bestimmen(const Vektoren& tests, const Vektoren& y, const double* x) {
  const std::size_t w = tests.size();
  std::vector<double> A, anteile(w);
  for (std::size_t i = 0; i < w; ++i) {
    for (std::size_t j = 0; j < w; ++j) A.push_back(produkt(tests[i], y[j].data()));
    A.push_back(-produkt(tests[i], x));
  }
  if (w) double_gaussgleichungssystem_loesen(static_cast<int>(w), A.data(), anteile.data());
  return anteile;
}

void anteile_hinzufuegen(const std::vector<double>& anteile, const Vektoren& y, double* x) {
  for (std::size_t j = 0; j < y.size(); ++j) cblas_daxpy(gesamtfreiheitsgrade_lesen(), anteile[j], y[j].data() + 1, 1, x + 1, 1);
}

// How the body gives way to its inertia M v_j. At rest, held by supports that carry nothing, it moves as a whole. Over time its
// matrix may have a direction that is almost loose, since loads turn with the body: rounding leads there, and out of the way
// goes what the same matrix makes of the forces that balance the body. The incomplete factor can't tell that.
const Vektoren& ausweichende_bewegungen() {
  const auto& [formen, kraefte, beschleunigung] = laufzustand.inertia_relief;
  Vektoren& wege = laufzustand.traegheitswege;
  if (stationaer() || vorkonditionierung() == 1) return formen;
  if (wege.empty())
    for (const std::vector<double>& kraft : kraefte) {
      feste_entlasten(wege.emplace_back(kraft).data());
      ldlt_einsetzen(1, wege.back().data());
    }
  return wege;
}

// ---- Supports: as many as motions

// What holds these motions: displacements, or rotations.
std::vector<Haltezeile> haltezeilen_bestimmen(int ausgeglichene, const Punkt& c, bool drehungen) {
  const double groesse = bauteilgroesse();
  std::vector<Haltezeile> zeilen;
  freiheitsgrade_besuchen([&](int k, int b, std::size_t) {
    if ((b >= 3) != drehungen || *knotenfixierung(k) >> b & 1) return;
    if (Amat_lesen()[grafdiagonaladresse(k) + b * (b + 3) / 2] == 0) return;
    Haltezeile& z = zeilen.emplace_back(Haltezeile{{}, {k, b}});
    for (int d = 0; d < bewegungen; ++d)
      if (ausgeglichene >> d & 1) z.weg[d] = anteiliger_weg(d, b, k, c, groesse);
  });
  return zeilen;
}

// A rotation is only held where displacements can't do it, as about the axis of a straight beam. Fewer than motions when the body
// can't be held.
std::vector<Haltezeile> lager_waehlen(int ausgeglichene, const Punkt& c) {
  std::vector<Haltezeile> lager = halt_waehlen(haltezeilen_bestimmen(ausgeglichene, c, false));
  if (lager.size() < laufzustand.inertia_relief.formen.size())
    for (const Haltezeile& z : halt_waehlen(haltezeilen_bestimmen(ausgeglichene, c, true), lager)) lager.push_back(z);
  return lager;
}

void lager_protokollieren(int ausgeglichene, const std::vector<Haltezeile>& lager) {
  if (lager.empty()) return;
  const std::string sterne = " " + std::string(71, '*') + "\n";
  std::string text = "\n" + sterne + sterne + " Interne Lagerungen fuer Inertia Relief:\n\n";
  std::size_t nummer = 0;
  for (int d = 0; d < bewegungen; ++d) {
    if (!(ausgeglichene >> d & 1)) continue;
    const auto [knoten, komponente] = lager[nummer++].halt;
    text += formatiert("   %i. Inertia Relief-Freiheitsgrad:\n     gelagerter Knoten: %i, gelagerter Knotenfreiheitsgrad: %i\n",
                       d + 1, knotennummer_lesen(knoten), komponente + 1);
  }
  protokoll_schreiben(text);
}

}  // namespace

bool inertia_relief_verlangt() { return parameter_lesen(P_INERTIARELIEF) != 0 && berechnungsart() < BERECHNUNG_EIGENWERTE; }

void inertia_relief_ausgleichen() {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  auto& [formen, kraefte, beschleunigung] = laufzustand.inertia_relief;
  const bool erster_aufbau = beschleunigung.empty();
  formen.clear(), kraefte.clear(), beschleunigung.assign(vektorlaenge(), 0);
  const Punkt c = bezugspunkt_bestimmen();
  const int ausgeglichene = freie_bewegungen(bedingung_lesen()[2], c, erster_aufbau);
  for (int d = 0; d < bewegungen; ++d) {
    if (!(ausgeglichene >> d & 1)) continue;
    formen.push_back(starre_bewegung(d, c));
    kraefte.push_back(traegheit(formen.back()));
  }
  debug(formatiert("    Berechnung T-Matrix mit %i Inertia Relief-Bedingungen", static_cast<int>(formen.size())));
  const std::vector<double> anteile = anteile_bestimmen(formen, kraefte, bvek_lesen());
  anteile_hinzufuegen(anteile, kraefte, bvek_lesen());
  anteile_hinzufuegen(anteile, formen, beschleunigung.data());
  abhaengige_werte_bestimmen(beschleunigung.data());
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  if (!stationaer()) return;

  const std::vector<Haltezeile> lager = lager_waehlen(ausgeglichene, c);
  if (lager.size() < formen.size())
    return berechnung_fehler(FEHLER, " Fuer Inertia Relief kann das Bauteil intern nicht ausreichend gelagert werden");
  if (erster_aufbau) lager_protokollieren(ausgeglichene, lager);
  for (const Haltezeile& z : lager) *knotenfixierung(z.halt.knoten) |= 1 << z.halt.komponente;
}

void inertia_relief_starrbewegung_abziehen(double* x) {
  // Over time the matrix knows nothing of open contacts: parts that only touch would get through each other.
  if (!stationaer() && kontakt_vorhanden() && !haengt_zusammen()) return;
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  debug("    Berechnung Verschiebungskorrektur");
  const Vektoren& wege = ausweichende_bewegungen();
  anteile_hinzufuegen(anteile_bestimmen(laufzustand.inertia_relief.kraefte, wege, x), wege, x);
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
}

}  // namespace korvex
