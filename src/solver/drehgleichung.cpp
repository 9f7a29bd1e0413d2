#include "solver/drehgleichung.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "elements/direktor.h"
#include "model/kopplungssatz.h"
#include "solver/mittelgruppe.h"
#include "solver/naehte.h"

namespace korvex {

namespace {

constexpr double kleiner_anteil = 0.05;  // a node that carries less of a place doesn't hold it

struct Matrix {
  Vektor zeile[3]{};

  Vektor operator*(const Vektor& v) const {
    return {punktprodukt(zeile[0], v), punktprodukt(zeile[1], v), punktprodukt(zeile[2], v)};
  }
};

double& wert(Matrix& m, int i, int j) {
  Vektor& z = m.zeile[i];
  return j == 0 ? z.x : j == 1 ? z.y : z.z;
}

// inv(D) v, by columns of the inverse: cross products of the rows.
Vektor teilen(const Matrix& D, const Vektor& v) {
  const auto& [a, b, c] = D.zeile;
  return 1 / spatprodukt(a, b, c) * (v.x * kreuzprodukt(b, c) + v.y * kreuzprodukt(c, a) + v.z * kreuzprodukt(a, b));
}

// Rotations of a node have a block of their own.
struct Anteil {
  int knoten;
  bool drehung;
  auto operator<=>(const Anteil&) const = default;

  int stelle(int komponente) const { return 10 * knoten + komponente + (drehung ? 4 : 1); }
};
Anteil anteil(int stelle) { return {stelle / 10, stelle % 10 > 3}; }

struct Drehgleichung {
  Mittelgruppe gruppe;  // all j by their ways
  std::map<Anteil, Matrix> anteile;
};

Mittelgruppe gruppe_bilden(int folgender, const std::map<Anteil, Matrix>& anteile) {
  std::vector<int> knoten;
  for (const auto& [a, m] : anteile)
    if (!a.drehung) knoten.push_back(a.knoten);
  return knoten.empty() ? Mittelgruppe{} : mittelgruppe_bilden(folgender, knoten);
}

// Where a node with rotations takes part, they tell how all have turned. The mean of many does: a sheet bends between them.
Mittelstand stand_bestimmen(const Drehgleichung& d, const std::vector<Vektor>& wege, Knotenstand stand) {
  Vektor drehung{}, weg{};
  int anzahl = 0;
  for (const auto& [a, m] : d.anteile)
    if (a.drehung) drehung = drehung + knotendrehung(a.knoten, stand), ++anzahl;
  if (!anzahl) return mittelstand_bestimmen(d.gruppe, wege);
  drehung = 1. / anzahl * drehung;
  for (std::size_t i = 0; i < wege.size(); ++i) weg = weg + d.gruppe.gewicht[i] * wege[i];
  return {weg + gedreht(d.gruppe.hebel, drehung) - d.gruppe.hebel, drehung};
}

bool kennt_drehung(int folgender, const std::map<Anteil, Matrix>& anteile) {
  if (anteile.empty() || std::ranges::any_of(anteile, [](const auto& a) { return a.first.drehung; })) return !anteile.empty();
  const Mittelgruppe g = gruppe_bilden(folgender, anteile);
  return g.knoten.size() >= 3 && !g.traegheit.auf_einer_linie();
}

}  // namespace

struct Drehgleichungen {
  std::map<int, Drehgleichung> am_knoten;
};

namespace {

// Made from the records again when the nodes have been put in another order. These have the factors at rest until the first
// iteration.
std::map<int, Drehgleichung>& alle_lesen() {
  std::shared_ptr<Drehgleichungen>& alle = laufzustand.drehgleichungen;
  if (alle) return alle->am_knoten;
  alle = std::make_shared<Drehgleichungen>();
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] != KOPPLUNG_DREHGLEICHUNG) continue;
    for (int j = 4; j < k[0]; j += 2)
      wert(alle->am_knoten[k[2] / 10].anteile[anteil(k[j])], k[2] % 10 - 1, (k[j] % 10 - 1) % 3) =
          -static_cast<double>(integer2float(k[j + 1]));
  }
  for (auto& [knoten, d] : alle->am_knoten) d.gruppe = gruppe_bilden(knoten, d.anteile);
  return alle->am_knoten;
}

// What small ways say about s, by those who depend on nothing.
struct Gleichung {
  std::map<Anteil, Matrix> bloecke;
  double ganz = 0, hebel = 0;  // what came together there, without signs: ways, and levers that turn them
};

Gleichung gleichung_bestimmen(Naehte& naehte, const std::vector<std::vector<int>>& saetze) {
  Gleichung g;
  for (const std::vector<int>& satz : saetze) {
    if (satz[2] % 10 > 3) continue;
    for (const Nahtterm& t : in_freien_ausdruecken(naehte, satz)) {
      if (t.stelle % 10 == satz[2] % 10) g.ganz += t.teile;
      if (t.stelle % 10 > 3) g.hebel += t.teile;
      if (t.faktor == 0) continue;
      wert(g.bloecke[anteil(t.stelle)], satz[2] % 10 - 1, (t.stelle % 10 - 1) % 3) = t.faktor;
    }
  }
  return g;
}

double groesse(const Matrix& m) { return laenge(m.zeile[0]) + laenge(m.zeile[1]) + laenge(m.zeile[2]); }
double spur(const Matrix& m) { return m.zeile[0].x + m.zeile[1].y + m.zeile[2].z; }

bool kann_folgen(const Naehte& naehte, const Anteil& a) {
  bool frei = !a.drehung;
  for (int c = 0; c < 3; ++c) frei = frei && !haengt(naehte, a.stelle(c)) && !ist_gehalten(naehte, a.stelle(c));
  return frei;
}

// The node with the largest part of those that are free in all directions, 0 = there is none.
int folgenden_waehlen(const Naehte& naehte, const Gleichung& g) {
  constexpr double gleichmaessig = 0.1;
  int folgender = 0;
  double groesste = 0;
  for (const auto& [a, m] : g.bloecke) {
    for (int c = 0; c < 3; ++c)
      if (haengt(naehte, a.stelle(c))) return 0;
    if (kann_folgen(naehte, a) && std::abs(spur(m)) > groesste) groesste = std::abs(spur(m)), folgender = a.knoten;
  }
  if (!folgender) return 0;
  const Matrix& D = g.bloecke.at({folgender, false});
  return spatprodukt(D.zeile[0], D.zeile[1], D.zeile[2]) / std::pow(spur(D) / 3, 3) > gleichmaessig ? folgender : 0;
}

}  // namespace

bool drehgleichung_einbauen(Naehte& naehte, const std::vector<std::vector<int>>& saetze) {
  constexpr double vernachlaessigbar = 1e-6, hebelrest = 0.15;
  Gleichung g = gleichung_bestimmen(naehte, saetze);
  double freie = 0, gehaltene = 0, hebel = 0;  // ways, and levers
  for (const auto& [a, m] : g.bloecke)
    (a.drehung ? hebel : kann_folgen(naehte, a) ? freie : gehaltene) += a.drehung ? groesse(m) : std::abs(spur(m));
  const double wenig = kleiner_anteil * g.ganz;
  // Where others lead both sides already, shapes that don't quite agree leave a small rest. It is no bond. Two rigid pieces that
  // share their ways and turn apart leave their levers as they were.
  if (std::max(freie, gehaltene) <= wenig) return hebel <= hebelrest * g.hebel;
  const int folgender = freie > wenig ? folgenden_waehlen(naehte, g) : 0;
  if (!folgender) return false;
  const Matrix D = g.bloecke.extract({folgender, false}).mapped();
  std::erase_if(g.bloecke, [&](const auto& b) { return !b.first.drehung && groesse(b.second) < vernachlaessigbar * g.ganz; });
  if (!kennt_drehung(folgender, g.bloecke)) return false;
  std::vector<std::vector<int>> neue;
  for (int c = 1; c <= 3; ++c) neue.push_back(kopplung_beginnen(KOPPLUNG_DREHGLEICHUNG, folgender, c));
  for (auto& [a, m] : g.bloecke)
    for (int j = 0; j < 3; ++j) {
      const Vektor spalte = teilen(D, {wert(m, 0, j), wert(m, 1, j), wert(m, 2, j)});
      for (int c = 0; c < 3; ++c) kopplungsterm_anfuegen(neue[c], a.knoten, a.stelle(j) % 10, komponente(spalte, c));
    }
  for (std::vector<int>& satz : neue) eintragen(naehte, kopplung_speichern(satz));
  return true;
}

double drehgleichung_bestimmen(const int* kopplung, Knotenstand stand) {
  const Drehgleichung& d = alle_lesen().at(kopplung[2] / 10);
  const auto& [g, anteile] = d;
  const std::vector<Vektor> wege = mittelwege_lesen(g, stand);
  const auto [weg, drehung] = stand_bestimmen(d, wege, stand);
  Vektor mitte{}, summe{};
  for (std::size_t i = 0; i < wege.size(); ++i) mitte = mitte + g.gewicht[i] * wege[i];
  std::size_t i = 0;
  for (const auto& [a, m] : anteile) {
    Vektor rest;  // what the node does beyond the mean motion
    if (a.drehung) {
      rest = drehung_im_raum(knotendrehung(a.knoten, stand) - drehung, drehung);
    } else {
      const Vektor arm = 1 / g.drehgewicht[i] * g.arm[i];
      rest = wege[i++] - mitte - gedreht(arm, drehung) + arm;
    }
    summe = summe + m * gedreht(rest, -1 * drehung);
  }
  return komponente(weg + gedreht(summe, drehung), kopplung[2] % 10 - 1);
}

void drehgleichung_anpassen(int* kopplung) {
  Drehgleichung& d = alle_lesen().at(kopplung[2] / 10);
  auto& [g, anteile] = d;
  g.drehung = stand_bestimmen(d, mittelwege_lesen(g, JETZT), JETZT).drehung;
  for (int j = 4; j < kopplung[0]; j += 2) {
    const Anteil a = anteil(kopplung[j]);
    const Vektor achse = modellachsen[(kopplung[j] % 10 - 1) % 3], bewegt = a.drehung ? drehung_im_raum(achse, g.drehung) : achse;
    const Vektor wirkung = gedreht(anteile.at(a) * gedreht(bewegt, -1 * g.drehung), g.drehung);
    kopplung[j + 1] = float2integer(static_cast<float>(-komponente(wirkung, kopplung[2] % 10 - 1)));
  }
}

}  // namespace korvex
