#include "analysis/aufbau.h"

#include <algorithm>
#include <numeric>
#include <span>
#include <utility>
#include <vector>

#include "analysis/anfangswerte.h"
#include "analysis/bleibende_matrix.h"
#include "analysis/inertia_relief.h"
#include "analysis/lasten.h"
#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "contactforces/kontakt.h"
#include "contactforces/kontaktfedern.h"
#include "couplings/hebelarme.h"
#include "couplings/klebschicht.h"
#include "couplings/schurkomplement.h"
#include "elements/materialwerte.h"
#include "elements/strukturelement.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "results/gleichungslager.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

// Elements are computed a portion at a time, by all threads, and then added to the matrix by all threads, each of which
// owns some of the rows. Every entry gets its terms in the same order, so the sum is the same for any number of threads.
constexpr std::size_t portion = 1024;

struct Elementsystem {
  const Physik* physik;
  int element, knoten, freiheitsgrade;  // degrees of freedom per node
  std::size_t anfang;                   // in the buffers
  int n() const { return knoten * freiheitsgrade; }
};

struct Puffer {
  std::vector<Elementsystem> elemente;
  std::vector<double> steifigkeit, zweite, kraft;
};

// Where the second matrix of an element goes: masses, or what a flow carries; null where the run keeps none. Heat whose matrix
// stays has its capacity there.
double* zweite_matrix(const Physik& p) {
  return p.stroemt && laufzustand.bleibende_matrix.K.empty() ? Smat_lesen() : Mmat_lesen();
}

// By their lowest node, so that neighbours come one after the other: meshers number elements anyhow, and each would wait for its
// rows of the matrix. What is printed keeps the order of the deck.
std::vector<int> elementfolge_bestimmen() {
  std::vector<int> folge(element_anzahl()), niedrigster(element_anzahl() + 1);
  std::iota(folge.begin(), folge.end(), 1);
  if (elementausgabe_verlangt()) return folge;
  for (const int e : folge)
    if (const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e)); !knoten.empty())
      niedrigster[e] = std::ranges::min(knoten);
  std::ranges::stable_sort(folge, {}, [&](int e) { return niedrigster[e]; });
  return folge;
}

void portion_planen(std::span<const int> elemente, Puffer& p) {
  p.elemente.clear();
  std::size_t woerter = 0;
  for (const int e : elemente) {
    const int typ = elementtyp_lesen(e), *knoten = elementknoten_lesen(e);
    if (typ <= 0 || knoten[0] == 0) continue;
    for (const Physik* physik : physiken) {
      const int freiheitsgrade = physik->am_element(typ);
      if (freiheitsgrade == 0 || !(propertyphysik_lesen(elementproperty_lesen(e)) & physik->knotenbit)) continue;
      p.elemente.push_back({physik, e, knoten[0], freiheitsgrade, woerter});
      woerter += static_cast<std::size_t>(p.elemente.back().n()) * static_cast<std::size_t>(p.elemente.back().n());
    }
  }
  if (p.steifigkeit.size() < woerter) p.steifigkeit.resize(woerter);
  if (p.zweite.size() < woerter && (Mmat_lesen() || Smat_lesen())) p.zweite.resize(woerter);
  p.kraft.resize(p.elemente.size() * elementvektor_woerter);
}

void element_berechnen(Puffer& p, std::size_t i) {
  const Elementsystem& s = p.elemente[i];
  double* zweite = zweite_matrix(*s.physik) ? &p.zweite[s.anfang] : nullptr;
  s.physik->elementsystem(s.element, &p.steifigkeit[s.anfang], zweite, &p.kraft[i * elementvektor_woerter]);
}

enum Blockart { VOLL, DREIECK, DIAGONALE };  // full, packed lower triangle, one value per degree of freedom
Blockart blockart(int r, int c) { return diagonalknoten(r) && diagonalknoten(c) ? DIAGONALE : r == c ? DREIECK : VOLL; }

// Adds the element's block of two nodes to theirs in the global matrix, from its row and column on that the physics owns.
// `quelle` is the first value, n the row length.
void block_addieren(double* ziel, Blockart art, int spalten, int zeile, int spalte, int freiheitsgrade, const double* quelle,
                    int n) {
  for (int i = 0; i < freiheitsgrade; ++i, ++zeile, quelle += n) {
    if (art == DIAGONALE) {
      ziel[zeile] += quelle[i];
      continue;
    }
    double* ort = ziel + (art == DREIECK ? zeile * (zeile + 1) / 2 : zeile * spalten) + spalte;
    const int anzahl = art == DREIECK ? i + 1 : freiheitsgrade;
    for (int j = 0; j < anzahl; ++j) ort[j] += quelle[j];
  }
}

// As they are before a time step adds inertia and damping.
void elemente_ausgeben(const Puffer& p) {
  double K[elementmatrix_woerter], f[elementvektor_woerter];
  for (std::size_t i = 0; i < p.elemente.size(); ++i) {
    const Elementsystem& s = p.elemente[i];
    const bool mit_masse = s.physik == &strukturphysik && !stationaer();
    if (mit_masse) struktur_steifigkeitsmatrix_und_vektor_erzeugen(s.element, K, f);
    elementsystem_ausgeben(s.element, s.freiheitsgrade, mit_masse ? K : &p.steifigkeit[s.anfang],
                           mit_masse ? f : &p.kraft[i * elementvektor_woerter]);
  }
}

// The rows of 64 neighbouring nodes belong to one thread.
bool zeile_gehoert(int knoten, int teil, int teile) { return (knoten >> 6) % teile == teil; }

// A node of an element, and where the physics has its degrees of freedom there.
struct Elementknoten {
  int nummer, stelle, erster, breite;
};

// In the order of their numbers, as in the rows of the graph.
std::span<Elementknoten> knoten_ordnen(const Elementsystem& s, Elementknoten* ziel) {
  const int* knoten = elementknoten_lesen(s.element) + 1;
  for (int i = 0; i < s.knoten; ++i)
    ziel[i] = {knoten[i], i, s.physik->am_knoten(knoten[i]).erster, knotenfreiheitsgradanzahl(knoten[i])};
  std::sort(ziel, ziel + s.knoten, [](const Elementknoten& a, const Elementknoten& b) { return a.nummer < b.nummer; });
  return {ziel, static_cast<std::size_t>(s.knoten)};
}

void element_addieren(const Elementsystem& s, const double* quelle, double* matrix, int teil, int teile) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const long long* adresse = grafadresse_lesen();
  const int n = s.n(), d = s.freiheitsgrade;
  Elementknoten speicher[20];
  const std::span<Elementknoten> knoten = knoten_ordnen(s, speicher);
  for (const Elementknoten& r : knoten) {
    if (!zeile_gehoert(r.nummer, teil, teile)) continue;
    int eintrag = zeiger[r.nummer];
    for (const Elementknoten& c : knoten) {
      if (c.nummer > r.nummer) break;
      while (feld[eintrag] < c.nummer) ++eintrag;
      block_addieren(matrix + adresse[eintrag], blockart(r.nummer, c.nummer), c.breite, r.erster, c.erster, d,
                     quelle + static_cast<std::size_t>(r.stelle * d) * static_cast<std::size_t>(n) + c.stelle * d, n);
    }
  }
}

void portion_addieren(const Puffer& p, int teil, int teile) {
  for (std::size_t i = 0; i < p.elemente.size(); ++i) {
    const Elementsystem& s = p.elemente[i];
    element_addieren(s, &p.steifigkeit[s.anfang], Amat_lesen(), teil, teile);
    if (double* zweite = zweite_matrix(*s.physik)) element_addieren(s, &p.zweite[s.anfang], zweite, teil, teile);
    const int* knoten = elementknoten_lesen(s.element) + 1;
    const double* f = &p.kraft[i * elementvektor_woerter];
    for (int k = 0; k < s.knoten; ++k) {
      if (!zeile_gehoert(knoten[k], teil, teile)) continue;
      double* ziel = bvek_lesen() + ersterknotenfreiheitsgrad(knoten[k]) + s.physik->am_knoten(knoten[k]).erster;
      for (int j = 0; j < s.freiheitsgrade; ++j) ziel[j] += f[k * s.freiheitsgrade + j];
    }
  }
}

void residuum_berechnen() {
  debug("  Residuum berechnen");
  double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  std::fill_n(x, gesamtfreiheitsgrade_lesen() + 1, 0.0);
  bool vorgaben = false;
  for (const Physik* p : physiken) vorgaben |= p->vorgaben(x);
  if (!vorgaben) return;
  gleichungslager_bewegen(x);
  bvek_minus_Amat_mal_xvek(Amat_lesen(), bvek_lesen(), x, Smat_lesen());
}

void matrix_und_vektor_auf_null_setzen() {
  debug("  Matrix und Vektor auf null setzen");
  std::fill_n(bvek_lesen(), gesamtfreiheitsgrade_lesen() + 1, 0.0);
  const long long werte = grafadresse_lesen()[0];
  parallel_schleife(1, werte, 1 << 20, [&](long long von, long long bis) {
    std::fill(Amat_lesen() + von, Amat_lesen() + bis + 1, 0.0);
    if (Mmat_lesen()) std::fill(Mmat_lesen() + von, Mmat_lesen() + bis + 1, 0.0);
    if (Smat_lesen()) std::fill(Smat_lesen() + von, Smat_lesen() + bis + 1, 0.0);
  });
  if (topologie_optimierung())
    for (int k = 1; k <= knoten_anzahl(); ++k) std::fill_n(knotenberechnungsgroessen(k), knotenfreiheitsgradanzahl(k), 0.f);
  parameter_schreiben(P_PLASTISCH_KONVERGIERT, 0);
  parameter_schreiben(P_PLASTISCH_NICHT_KONVERGIERT, 0);
}

void matrix_und_vektor_erzeugen() {
  const Zeitmessung zeit(ZEIT_AUFBAU);
  debug("  Beginn Matrix und Vektor erzeugen");
  for (const Physik* p : physiken) p->vorbereiten();
  Puffer puffer;
  const int teile = faeden_anzahl();
  const bool zeigen = !laufzustand.aufbauart.ruhend;
  const std::vector<int> folge = elementfolge_bestimmen();
  for (std::size_t von = 0; von < folge.size(); von += portion) {
    portion_planen(std::span(folge).subspan(von, std::min(portion, folge.size() - von)), puffer);
    parallel_schleife(0, static_cast<long long>(puffer.elemente.size()) - 1, 16, [&](long long a, long long b) {
      for (auto i = static_cast<std::size_t>(a); i <= static_cast<std::size_t>(b); ++i) element_berechnen(puffer, i);
    });
    if (zeigen && elementausgabe_verlangt() && laufzustand.aufbauart.schrittweite == 0) elemente_ausgeben(puffer);
    parallel_aufgaben(teile, [&](int teil, int) { portion_addieren(puffer, teil, teile); });
  }
  klebschicht_einbauen(Amat_lesen(), bvek_lesen());
  elementfehler_melden();
  if (zeigen) gesamtsystem_ausgeben();
  debug(formatiert("    - Berechnungsdauer: %.2f sec, Anzahl der Elemente: %i -", zeit.sekunden(), element_anzahl()));
  debug("  Ende Matrix und Vektor erzeugen");
}

bool aus_elementen_aufbauen(Aufbauart art) {
  matrix_und_vektor_auf_null_setzen();
  laufzustand.aufbauart = art;
  randbedingungen_einbauen();
  matrix_und_vektor_erzeugen();
  laufzustand.aufbauart = {};
  return fehler_anzahl() == 0;
}

// Returns whether Amat was formed anew, since the step before had another length.
bool system_aus_bleibender_matrix() {
  const Zeitmessung zeit(ZEIT_AUFBAU);
  debug("  Vektor aus der bleibenden Matrix erzeugen");
  auto& [K, schrittweite] = laufzustand.bleibende_matrix;
  const double dt = schrittweite_der_matrix();
  schrittkraefte_einbauen(K.data(), Mmat_lesen(), bvek_lesen());
  if (std::exchange(schrittweite, dt) == dt) return false;
  schrittmatrix_bilden(K.data(), Mmat_lesen(), Amat_lesen());
  return true;
}

bool aus_bleibender_matrix_aufbauen(Aufbauart art) {
  auto& [K, schrittweite] = laufzustand.bleibende_matrix;
  if (schrittweite == 0) {
    if (!aus_elementen_aufbauen({.ruhend = true})) return false;
    std::copy_n(Amat_lesen(), K.size(), K.begin());
  }
  std::fill_n(bvek_lesen(), gesamtfreiheitsgrade_lesen() + 1, 0.0);
  laufzustand.aufbauart = art;
  randbedingungen_einbauen();
  const bool neu = system_aus_bleibender_matrix();
  laufzustand.aufbauart = {};
  gleichungslager_merken(neu ? Amat_lesen() : nullptr, bvek_lesen());
  if (neu) steifigkeit_merken();
  schurkomplement(neu ? Amat_lesen() : nullptr, bvek_lesen());
  return true;
}

// Glue has to stay stiffer than parts that harden as they cool, or that an optimisation forms.
bool klebschicht_veraltet() {
  if (topologie_optimierung()) return true;
  const int letzte = ersten_suchen(knoten_anzahl(), temperaturknoten) ? 2 : 1;  // with new temperatures: heat flows in the first
  return iteration_lesen() <= letzte && ersten_suchen(material_anzahl(), elastizitaet_haengt_an_temperatur);
}

// Glue is as stiff as the parts at rest ask for. What turns, yields or swings has another matrix.
bool klebschicht_misst_eigens() {
  bool eigens = !stationaer() || geometrisch_nichtlinear();
  for (int m = 1; m <= material_anzahl(); ++m) eigens |= !lineares_material(m);
  return klebschicht_ist_neu() && eigens;
}

}  // namespace

bool massenmatrix_noetig() { return berechnungsart() >= BERECHNUNG_EIGENWERTE || inertia_relief_verlangt() || matrix_bleibt(); }

bool ohne_abhaengige_aufbauen(Aufbauart art) {
  if (!laufzustand.bleibende_matrix.K.empty()) return aus_bleibender_matrix_aufbauen(art);
  if (klebschicht_veraltet()) klebschicht_neu_messen();
  if (klebschicht_misst_eigens() && !aus_elementen_aufbauen({.ruhend = true})) return false;
  if (!aus_elementen_aufbauen(art)) return false;
  if (art.schrittweite == 0) verteilte_momente_messen(bvek_lesen());  // a moment has forces of its own, see analysis/augenblick.h
  hebelarme_drehen(Amat_lesen(), bvek_lesen());
  gleichungslager_merken(Amat_lesen(), bvek_lesen());
  steifigkeit_merken();
  schurkomplement(Amat_lesen(), bvek_lesen());
  if (inertia_relief_verlangt()) {
    schurkomplement(Mmat_lesen(), nullptr);
    inertia_relief_ausgleichen();
  }
  return true;
}

void system_aufbauen(Aufbauart art) {
  if (!ohne_abhaengige_aufbauen(art)) return;
  kontaktkraefte_einbauen(bvek_lesen());
  residuum_berechnen();
}

void modalsystem_aufbauen() {
  if (!ohne_abhaengige_aufbauen({.ausgangszustand = neustartanforderung() != 0})) return;
  gleichungslager_masse_merken(Mmat_lesen());
  schurkomplement(Mmat_lesen(), nullptr);
}

}  // namespace korvex
