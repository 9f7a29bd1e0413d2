/*
 * Widens the node graph of the matrix by the links that arise when dependent nodes are replaced by
 * their partners. New links gather in chains beside the old graph, and neighbours are read from
 * both, so later steps also find what earlier ones have added. Stiffened and glued groups come
 * first, then the steps of the replacement in their order, and at the end the chains are merged
 * into the rows. Passes are numbered, and a node marked with the number of the current one is
 * linked already.
 */
#include "couplings/schurgraf.h"

#include <algorithm>
#include <climits>
#include <compare>
#include <span>
#include <utility>
#include <vector>

#include "couplings/ersetzung.h"
#include "couplings/klebschicht.h"
#include "couplings/mittelbewegung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// New neighbours of each node, in a chain with the latest in front.
struct Zusatzkanten {
  struct Glied {
    int nachbar;
    unsigned naechstes;
  };
  std::vector<unsigned> kopf = std::vector<unsigned>(knoten_anzahl() + 1);
  // Index 0 ends a chain, so a dummy takes that place; kanten_einmischen subtracts it from the
  // count.
  std::vector<Glied> glieder = {{0, 0}};

  void anfuegen(int knoten, int nachbar) {
    if (glieder.size() == UINT_MAX) fehlender_arbeitsspeicher(1);
    glieder.push_back({nachbar, kopf[knoten]});
    kopf[knoten] = static_cast<unsigned>(glieder.size()) - 1;
  }
};

// A mass at rest is a load.
bool hat_steifigkeit(int element) {
  const bool in_ruhe = berechnungsart() <= 100 && !parameter_lesen(P_INERTIARELIEF);
  const int typ = elementtyp_lesen(element);
  return typ > 0 && !(typ == E_PUNKTMASSE && in_ruhe);
}

// By node.
struct Merkmale {
  std::vector<char> steif;          // the matrix has values there
  std::vector<std::size_t> stelle;  // its place among the dependent nodes of the step at hand + 1
  std::vector<int> verbunden;       // the last pass whose node it is linked with

  explicit Merkmale(int knoten) : steif(knoten + 1), stelle(knoten + 1), verbunden(knoten + 1) {
    for (int e = 1; e <= element_anzahl(); ++e)
      if (hat_steifigkeit(e))
        for (const int k : zaehlinhalt(elementknoten_lesen(e))) steif[k] = 1;
  }
};

struct Schurgraf {
  const Ersetzung& ersetzung = ersetzung_des_grafen();
  Zusatzkanten kanten;
  Merkmale merkmale = Merkmale(knoten_anzahl());
  // Counting up makes all marks in `verbunden` stale at once. It has to happen before the first
  // link, as the marks start at 0 too.
  int durchgang = 0;

  std::span<const int> partner(std::size_t i) const {
    return std::span(ersetzung.partner).subspan(ersetzung.anfang[i], ersetzung.anfang[i + 1] - ersetzung.anfang[i]);
  }
};

// Calls tat(k) for all neighbours of the node, itself included, as the graph was when the chains had `bis` links.
template <class Tat>
void nachbarn_besuchen(const Schurgraf& g, int knoten, std::size_t bis, Tat tat) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  for (int e = zeiger[knoten]; e < zeiger[knoten + 1]; ++e) tat(feld[e]);
  // `tat` may append links, which can move the vector, so the chain is followed by index and not
  // by pointer.
  for (unsigned i = g.kanten.kopf[knoten]; i; i = g.kanten.glieder[i].naechstes)
    if (i < bis) tat(g.kanten.glieder[i].nachbar);
}

// Wants the neighbours of `knoten` marked with the current pass. The node stands in its own row
// and is marked as well, hence no link to itself.
void verbinden(Schurgraf& g, int knoten, int nachbar) {
  if (std::exchange(g.merkmale.verbunden[nachbar], g.durchgang) == g.durchgang) return;
  g.kanten.anfuegen(knoten, nachbar);
  g.kanten.anfuegen(nachbar, knoten);
}

// A node that replaces part of another one takes over its neighbours, or what these are replaced by.
void nachbarn_uebernehmen(Schurgraf& g, int knoten, int ersetzter, std::size_t bis) {
  nachbarn_besuchen(g, ersetzter, bis, [&](int k) {
    if (!g.merkmale.steif[k]) return;
    // The replaced node is met here too, as its own neighbour, and that links its partners with
    // each other. If 5 is replaced by 1 and 2 and touches 7, with 5 and 7 stiff, the result is
    // 1-7, 1-2 and 2-7.
    const std::size_t stelle = g.merkmale.stelle[k];
    if (!stelle) return verbinden(g, knoten, k);
    for (const int p : g.partner(stelle - 1)) verbinden(g, knoten, p);
  });
}

void schritt_verbinden(Schurgraf& g, std::size_t von, std::size_t bis) {
  struct Paar {
    int knoten, ersetzter;
    auto operator<=>(const Paar&) const = default;
  };
  std::vector<Paar> paare;
  for (std::size_t i = von; i < bis; ++i) {
    g.merkmale.stelle[g.ersetzung.knoten[i]] = i + 1;
    if (g.merkmale.steif[g.ersetzung.knoten[i]])
      for (const int p : g.partner(i)) paare.push_back({p, g.ersetzung.knoten[i]});
  }
  std::sort(paare.begin(), paare.end());
  // The nodes of a step are replaced at the same time, so links made from here on aren't handed on
  // within it. The marks below see them all the same, or a link could come in twice.
  const std::size_t glieder = g.kanten.glieder.size();
  for (std::size_t i = 0; i < paare.size(); ++i) {
    if (i == 0 || paare[i].knoten != paare[i - 1].knoten) {
      ++g.durchgang;
      nachbarn_besuchen(g, paare[i].knoten, UINT_MAX, [&](int k) { g.merkmale.verbunden[k] = g.durchgang; });
    }
    nachbarn_uebernehmen(g, paare[i].knoten, paare[i].ersetzter, glieder);
  }
  // A partner may itself be replaced in part in this step, so partners become stiff after the
  // replaced nodes have been cleared.
  for (std::size_t i = von; i < bis; ++i) g.merkmale.stelle[g.ersetzung.knoten[i]] = g.merkmale.steif[g.ersetzung.knoten[i]] = 0;
  for (const Paar& p : paare) g.merkmale.steif[p.knoten] = 1;
}

// A lever that turns stiffens these where it reaches them, and so does glue.
void gruppen_verbinden(Schurgraf& g) {
  std::vector<std::vector<int>> gruppen = versteifte_gruppen();
  for (std::vector<int>& gruppe : verklebte_gruppen()) {
    for (const int k : gruppe) g.merkmale.steif[k] = 1;
    gruppen.push_back(std::move(gruppe));
  }
  for (const std::vector<int>& gruppe : gruppen)
    for (const int k : gruppe) {
      ++g.durchgang;
      nachbarn_besuchen(g, k, UINT_MAX, [&](int nachbar) { g.merkmale.verbunden[nachbar] = g.durchgang; });
      for (const int anderer : gruppe) verbinden(g, k, anderer);
    }
}

// Each row takes in its additional links.
void kanten_einmischen(const Zusatzkanten& kanten) {
  int* zeiger = grafzeiger_lesen();
  const int* alt = graffeld_lesen();
  const std::size_t anzahl = static_cast<std::size_t>(alt[0]) + kanten.glieder.size() - 1;
  if (anzahl >= INT_MAX) fehlender_arbeitsspeicher(1);

  Arbeitsfeld<int> feld;
  int* ziel = feld_erzeugen(feld, static_cast<long long>(anzahl)) + 1;
  std::vector<int> neue;
  // Merging needs the old rows in ascending order. `von` keeps the old start of a row, because its
  // pointer is overwritten by the new one: rows that start at 1, 3 and 6 and get one new neighbour
  // each then start at 1, 4 and 8.
  for (int i = 1, von = zeiger[1]; i <= zeiger[0]; ++i) {
    neue.clear();
    for (unsigned g = kanten.kopf[i]; g; g = kanten.glieder[g].naechstes) neue.push_back(kanten.glieder[g].nachbar);
    std::sort(neue.begin(), neue.end());
    const int bis = zeiger[i + 1];
    ziel = std::merge(alt + von, alt + bis, neue.begin(), neue.end(), ziel);
    von = std::exchange(zeiger[i + 1], static_cast<int>(ziel - feld.werte));
  }
  feld.werte[0] = static_cast<int>(anzahl);
  laufzustand.felder.graffeld = std::move(feld);
}

}  // namespace

void schurgraf_durch_kopplungen_ergaenzen() {
  if (fehler_anzahl() || verbindungs_anzahl() == 0) return;
  debug("  Schurgraf durch Kopplungen ergaenzen");
  Schurgraf graf;
  gruppen_verbinden(graf);
  for (std::size_t i = 0; i + 1 < graf.ersetzung.schritt.size(); ++i)
    schritt_verbinden(graf, graf.ersetzung.schritt[i], graf.ersetzung.schritt[i + 1]);
  kanten_einmischen(graf.kanten);
}

}  // namespace korvex
