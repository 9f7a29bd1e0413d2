#include "couplings/klebschicht.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <span>
#include <utility>

#include "couplings/ersetzung.h"
#include "couplings/mittelgruppe.h"
#include "couplings/schurkomplement.h"
#include "elements/direktor.h"
#include "mesh/rbe3.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;

// The ways of a node, or its rotations.
struct Anteil {
  int knoten;
  bool drehung;
  auto operator<=>(const Anteil&) const = default;

  int grad(int richtung) const { return ersterknotenfreiheitsgrad(knoten) + (drehung ? 3 : 0) + richtung; }
};

// The equations of a tied node: what each part of a node has in them.
struct Gleichungen {
  int folgender, anzahl;
  bool drehung;  // they are those of its rotations
  std::map<Anteil, std::array<Vektor, 3>> anteile;

  explicit Gleichungen(std::span<const std::vector<int>> saetze)
      : folgender(saetze[0][2] / 10), anzahl(static_cast<int>(saetze.size())), drehung(saetze[0][2] % 10 > 3) {
    for (std::size_t i = 0; i < saetze.size(); ++i)
      for (std::size_t j = 2; j < saetze[i].size(); j += 2) {
        const int richtung = saetze[i][j] % 10 - 1;
        Vektor& zeile = anteile[{saetze[i][j] / 10, richtung > 2}][i];
        zeile = zeile + static_cast<double>(integer2float(saetze[i][j + 1])) * modellachsen[richtung % 3];
      }
    // Records leave out small terms. Glue that a shift of the whole model stretches would take some of its load.
    std::array<Vektor, 3> summe{};
    for (const auto& [a, zeilen] : anteile)
      for (int i = 0; i < anzahl && !a.drehung; ++i) summe[i] = summe[i] + zeilen[i];
    for (int i = 0; i < anzahl; ++i) anteile[{folgender, false}][i] = anteile[{folgender, false}][i] - summe[i];
  }
};

// ---- How stiff the layer is

// Symmetric matrices, n x n: f(eigenvalue, sum of all) in place of each eigenvalue.
template <class F>
Werte eigenwerte_ersetzen(int n, Werte A, F f) {
  Werte werte(n), ergebnis(A.size());
  symmetrische_eigenwerte(n, A.data(), werte.data());
  const double summe = std::accumulate(werte.begin(), werte.end(), 0.);
  for (int j = 0; j < n; ++j)
    for (int i = 0; i < n * n; ++i) ergebnis[i] += f(werte[j], summe) * A[n * j + i / n] * A[n * j + i % n];
  return ergebnis;
}

// Of a node. Thin sheets hardly resist their bending, and none its spin.
Werte steifigkeit_umkehren(Werte K) {
  constexpr double duennes_blech = 1e-6;
  return eigenwerte_ersetzen(
      3, std::move(K), [](double k, double summe) { return summe > 0 ? 1 / (std::max(k, 0.) + duennes_blech * summe) : 0; });
}

constexpr double rundung = 1e-11;  // a soft sheet that is held leaves its spin, up to 1e10 times as soft as all else

// Where both sides of a joint can't give way there is nothing to glue, and what is left in the matrix is rounding.
Werte nachgiebigkeit_umkehren(int n, Werte C) {
  return eigenwerte_ersetzen(n, std::move(C),
                             [](double c, double summe) { return c > 0 ? c / (c * c + rundung * summe * rundung * summe) : 0; });
}

// What takes of a vector that part which A can give.
Werte bild_bestimmen(int n, Werte A) {
  return eigenwerte_ersetzen(n, std::move(A), [](double a, double summe) { return a > rundung * summe ? 1 : 0; });
}

Werte produkt(int n, const Werte& A, const Werte& B) {
  Werte AB(A.size());
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < n; ++k)
      for (int j = 0; j < n; ++j) AB[n * i + k] += A[n * i + j] * B[n * j + k];
  return AB;
}

// What the ways of a node, or its rotations, give way by while those around it rest, 3 x 3: what its supports leave of that, and
// what they take in their own directions.
struct Nachgiebigkeit {
  Werte frei = Werte(9), gehalten = Werte(9);
};
using Nachgiebigkeiten = std::map<Anteil, Nachgiebigkeit>;

int gesperrte(int bits, const Anteil& a) { return bits >> (a.drehung ? 3 : 0) & 7; }

// C becomes that of a node that can't move in these directions: C -= c c' / c(i), with c the column of direction i.
void festhalten(Werte& C, int richtungen) {
  for (int i = 0; i < 3; ++i) {
    if (!(richtungen >> i & 1) || !(C[4 * i] > 0)) continue;
    const std::array<double, 3> spalte = {C[i], C[3 + i], C[6 + i]};
    for (int c = 0; c < 9; ++c) C[c] -= spalte[c / 3] * spalte[c % 3] / spalte[i];
  }
}

Werte nachgiebigkeit_lesen(const double* K, const Anteil& a) {
  Werte block(9);
  for (int i = 0, erster = a.drehung ? 3 : 0; i < 3; ++i)
    for (int k = 0; k <= i; ++k) {
      const int zeile = erster + i, spalte = erster + k;
      block[3 * i + k] = block[3 * k + i] = K[grafdiagonaladresse(a.knoten) + zeile * (zeile + 1) / 2 + spalte];
    }
  return steifigkeit_umkehren(std::move(block));
}

// `K`: the dependent ones are out of it. So who carries others is as stiff as all of these, and a thin sheet hands on the load of
// the thick ones that hang on it.
Nachgiebigkeit eigene_nachgiebigkeit(const double* K, const Anteil& a, int abhaengige) {
  Werte C = nachgiebigkeit_lesen(K, a);
  festhalten(C, gesperrte(abhaengige, a));
  const int fest = gesperrte(*knotenfixierung(a.knoten), a);
  Nachgiebigkeit n = {.frei = C};
  festhalten(n.frei, fest);
  for (int c = 0; c < 9; ++c)
    if (fest >> c / 3 & fest >> c % 3 & 1) n.gehalten[c] = C[c];
  return n;
}

// What an equation keeps from moving, `TT` = sum of T T', is held by a support that lies askew. `C`: as if the node were free.
Werte schief_gehalten(Werte TT, const Werte& C) {
  Werte quer = bild_bestimmen(3, std::move(TT));
  for (int c = 0; c < 9; ++c) quer[c] = (c % 4 == 0) - quer[c];
  return produkt(3, quer, produkt(3, C, quer));
}

// F where it is stiffer than C, else C. What rounding has left may have any sign.
Werte hoechstens(Werte F, const Werte& C) {
  const Werte wurzel = eigenwerte_ersetzen(3, C, [](double c, double) { return std::sqrt(std::max(c, 0.)); });
  const Werte kehrwert =
      eigenwerte_ersetzen(3, C, [](double c, double summe) { return c > rundung * summe ? 1 / std::sqrt(c) : 0; });
  F = eigenwerte_ersetzen(3, produkt(3, kehrwert, produkt(3, F, kehrwert)),
                          [](double f, double) { return std::min(std::abs(f), 1.); });
  return produkt(3, wurzel, produkt(3, F, wurzel));
}

// A node of a rigid piece, `C`: as if it were free.
//
// - A piece that only glue holds has no stiffness but rounding, and its glue would have none either.
// - A support across its way leaves it a hair of this, since axes are rounded. Glue to another held side would lock the piece by
//   that, unless it gives way by a little of C. With a tenth as much it is 5 percent too stiff where axes have three digits, and
//   ten times as much shows between two rigid pieces.
void am_starren_teil(Nachgiebigkeit& n, const Werte& C) {
  constexpr double wenig = 1e-3;
  if (C == Werte(9)) return;  // it has no elements
  n = {.frei = hoechstens(std::move(n.frei), C), .gehalten = hoechstens(std::move(n.gehalten), C)};
  for (int c = 0; c < 9; ++c) n.gehalten[c] += wenig * C[c];
}

// Who hangs on others, u = sum of T v, gives way with them: C = sum of T C T' over those who lead.
Nachgiebigkeiten nachgiebigkeiten_bestimmen(const double* matrix, const std::vector<Gleichungen>& alle) {
  Werte K(matrix, matrix + grafadresse_lesen()[0] + 1);
  std::vector<int> abhaengige(static_cast<std::size_t>(knoten_anzahl()) + 1);  // as bits
  std::vector<char> starr(abhaengige.size());
  Nachgiebigkeiten ergebnis;
  const auto lesen = [&](const Anteil& a) {
    const auto ort = ergebnis.find(a);
    return ort == ergebnis.end() ? eigene_nachgiebigkeit(K.data(), a, abhaengige[a.knoten]) : ort->second;
  };
  if (kopplungs_anzahl()) {
    abhaengige_einsetzen(K.data(), nullptr);
    for (int i = 1; i <= kopplungs_anzahl(); ++i) {
      const int* k = kopplungen_lesen(i);
      abhaengige[k[2] / 10] |= 1 << (k[2] % 10 - 1);
      starr[k[2] / 10] |= k[1] == KOPPLUNG_RBE2;
    }
    const Ersetzung& e = ersetzung_der_matrix();
    for (std::size_t n = e.knoten.size(); n-- > 0;) {  // the last ones hang on nobody who hangs on others
      if (!strukturknoten(e.knoten[n])) continue;
      std::array<Nachgiebigkeit, 2> summen;
      std::array<Werte, 2> wege = {Werte(9), Werte(9)};
      for (std::size_t p = e.anfang[n]; p < e.anfang[n + 1]; ++p)
        for (int dreht = 0; dreht < bewegungsfreiheitsgrade(e.partner[p]) / 3; ++dreht) {
          const Nachgiebigkeit C = lesen({e.partner[p], dreht == 1});
          const int breite = knotenfreiheitsgradanzahl(e.partner[p]);
          for (int zeile = 0; zeile < bewegungsfreiheitsgrade(e.knoten[n]); ++zeile)
            for (int spalte = zeile / 3 * 3; spalte < zeile / 3 * 3 + 3; ++spalte)
              for (int c = 0; c < 9; ++c) {
                const double* T = &e.werte[e.block[p]] + 3 * dreht;
                const double TT = T[zeile * breite + c / 3] * T[spalte * breite + c % 3];
                const int ort = 3 * (zeile % 3) + spalte % 3;
                summen[zeile / 3].frei[ort] += TT * C.frei[c];
                summen[zeile / 3].gehalten[ort] += TT * C.gehalten[c];
                if (c % 4 == 0) wege[zeile / 3][ort] += TT;
              }
        }
      for (int dreht = 0; dreht < bewegungsfreiheitsgrade(e.knoten[n]) / 3; ++dreht) {
        const Werte C = nachgiebigkeit_lesen(matrix, {e.knoten[n], dreht == 1}),
                    schief = schief_gehalten(std::move(wege[dreht]), C);
        for (int c = 0; c < 9; ++c) summen[dreht].gehalten[c] += schief[c];
        if (starr[e.knoten[n]]) am_starren_teil(summen[dreht], C);
      }
      for (const bool dreht : {false, true}) ergebnis[{e.knoten[n], dreht}] = std::move(summen[dreht]);
    }
  }
  for (const Gleichungen& g : alle)
    for (const auto& [a, zeilen] : g.anteile) ergebnis.try_emplace(a, lesen(a));
  return ergebnis;
}

// How much a node has to say in the equations, as the square of its factors.
double zug_bestimmen(const std::array<Vektor, 3>& zeilen) {
  double zug = 0;
  for (const Vektor& z : zeilen) zug += punktprodukt(z, z);
  return zug;
}

// All equations that pull on a node share its stiffness: each for itself, the many fine nodes of a held post would stop the whole
// element of a coarse sheet that reaches beyond it.
void aufteilen(Nachgiebigkeiten& weich, const std::vector<Gleichungen>& alle) {
  std::map<Anteil, std::pair<double, double>> zuege;  // the sum, and the strongest one
  for (const Gleichungen& g : alle)
    for (const auto& [a, zeilen] : g.anteile) {
      const double zug = zug_bestimmen(zeilen);
      auto& [summe, groesster] = zuege[a];
      summe += zug;
      groesster = std::max(groesster, zug);
    }
  for (const auto& [a, zug] : zuege)
    for (Werte* C : {&weich.at(a).frei, &weich.at(a).gehalten})
      for (double& c : *C) c *= zug.second > 0 ? zug.first / zug.second : 1;
}

// What the glue gives way by, as its equations see it. Softer glue shows, and stiffer glue locks: joints whose meshes don't agree
// ask for more than their nodes can do. A hat of strips bends by 1.4 % more with 5 times as stiff as these, and by 0.9 % less
// with 20.
//
// A side that supports hold adds nothing: on a foot of rubber that is held whole, a plate of steel would sink into the glue.
// Where both sides are held, unlike meshes leave small rests of free nodes in an equation, and glue as stiff as they are would
// lock these. There it is as stiff as the stiffer side would be if it were free. With 10 times that, a pad whose clamped edge
// lies 2 mm beside that of its plate makes this 6 % too stiff.
//
//   C = F / 10 + (A^-1 + B^-1)^-1     F: what supports leave of both sides, A and B: what they take of the one and of the other.
//     = F / 10 + A - A (A + B)^-1 A   Each is a sum of Z C Z', with Z as a node stands in the equations. Of B only what acts in
//                                     the directions of A: supports may lean a little against each other
//
// A sheet resists no spin about its normal. So a support that holds it has nothing to hand on to the other side.
Werte nachgiebigkeit_der_klebschicht(const Gleichungen& g, const Nachgiebigkeiten& nachgiebigkeiten) {
  constexpr double steifer = 10;  // than what it joins
  const int n = g.anzahl;
  Werte C(n * n), A = C, B = C;
  for (const auto& [a, zeilen] : g.anteile) {
    const auto& [frei, gehalten] = nachgiebigkeiten.at(a);
    const Vektor spin = g.drehung && a.drehung ? spinachse(a.knoten) : Vektor{};
    std::array<Vektor, 3> haltende;
    for (int i = 0; i < 3; ++i) haltende[i] = zeilen[i] - punktprodukt(zeilen[i], spin) * spin;
    for (int i = 0; i < n; ++i)
      for (int k = 0; k < n; ++k)
        for (int c = 0; c < 9; ++c) {
          const auto mal = [&](const std::array<Vektor, 3>& z) { return komponente(z[i], c / 3) * komponente(z[k], c % 3); };
          const double fest = mal(haltende) * gehalten[c];
          C[n * i + k] += (mal(zeilen) * (frei[c] + gehalten[c]) - fest) / steifer;
          (a.knoten == g.folgender ? A : B)[n * i + k] += fest;
        }
  }
  const Werte richtungen = bild_bestimmen(n, A);
  Werte A_und_B = produkt(n, richtungen, produkt(n, B, richtungen));
  for (std::size_t i = 0; i < A.size(); ++i) A_und_B[i] += A[i];
  const Werte abzug = produkt(n, A, produkt(n, nachgiebigkeit_umkehren(n, std::move(A_und_B)), A));
  for (std::size_t i = 0; i < C.size(); ++i) C[i] += A[i] - abzug[i];
  return C;
}

Werte steifigkeit_bestimmen(const Gleichungen& g, const double* kraefte, const Nachgiebigkeiten& nachgiebigkeiten) {
  Werte K = nachgiebigkeit_umkehren(g.anzahl, nachgiebigkeit_der_klebschicht(g, nachgiebigkeiten));
  for (int i = 0; i < g.anzahl; ++i)
    for (int k = 0; k < g.anzahl; ++k) K[g.anzahl * i + k] *= std::sqrt(kraefte[i] * kraefte[k]);
  return K;
}

// ---- Where the nodes are, seen by somebody who turns with the joint

// How far the joint has turned: nodes with rotations tell it, each by its share in the equations, else the ways of all.
Vektor drehung_bestimmen(const Gleichungen& g) {
  if (!geometrisch_nichtlinear()) return {};
  Vektor summe{};
  double anteile = 0;
  std::vector<int> knoten;
  for (const auto& [a, zeilen] : g.anteile) {
    if (knoten.empty() || knoten.back() != a.knoten) knoten.push_back(a.knoten);
    if (!a.drehung) continue;
    const double anteil = std::sqrt(zug_bestimmen(zeilen));
    summe = summe + anteil * knotendrehung(a.knoten, JETZT), anteile += anteil;
  }
  if (anteile > 0) return 1 / anteile * summe;
  const Mittelgruppe m = mittelgruppe_bilden(g.folgender, knoten);
  if (m.knoten.size() < 3 || m.traegheit.auf_einer_linie()) return {};
  return mittelstand_bestimmen(m, mittelwege_lesen(m, JETZT)).drehung;
}

Vektor bewegung_bestimmen(const Gleichungen& g, const Anteil& a, const Vektor& drehung) {
  const bool gerade = drehung == Vektor{};
  if (a.drehung) {
    const Vektor rest = knotendrehung(a.knoten, JETZT) - drehung;
    return gerade ? rest : gedreht(drehung_im_raum(rest, drehung), -1 * drehung);
  }
  const Vektor weg = knotenweg(a.knoten, JETZT) - knotenweg(g.folgender, JETZT);
  if (gerade) return weg;
  const Vektor arm = knotenort(a.knoten) - knotenort(g.folgender);
  return gedreht(arm + weg, -1 * drehung) - arm;
}

void zur_matrix_addieren(double* matrix, const Anteil& a, int i, const Anteil& b, int k, double wert) {
  const int zeile = (a.drehung ? 3 : 0) + i, spalte = (b.drehung ? 3 : 0) + k;
  double* block = matrix + grafadresse_lesen()[grafeintrag_bestimmen(a.knoten, b.knoten)];
  block[a.knoten == b.knoten ? zeile * (zeile + 1) / 2 + spalte : zeile * knotenfreiheitsgradanzahl(b.knoten) + spalte] += wert;
}

// How the parts move against each other is a gap in the layer, which pulls it shut:
//
//   matrix += B' K B,   b -= B' K gap         B: the equations, a row each, turned with the joint;  gap = B u
void einbauen(Gleichungen g, const Werte& K, double* matrix, double* b) {
  const Vektor drehung = drehung_bestimmen(g);
  std::array<double, 3> spalt{}, kraft{};
  for (auto& [a, zeilen] : g.anteile) {
    const Vektor bewegung = bewegung_bestimmen(g, a, drehung);
    for (int i = 0; i < g.anzahl; ++i) {
      spalt[i] += punktprodukt(zeilen[i], bewegung);
      if (drehung == Vektor{}) continue;
      zeilen[i] = gedreht(zeilen[i], drehung);
      if (a.drehung) zeilen[i] = moment_am_drehvektor(zeilen[i], knotendrehung(a.knoten, JETZT));
    }
  }
  for (int i = 0; i < g.anzahl; ++i)
    for (int k = 0; k < g.anzahl; ++k) kraft[i] += K[g.anzahl * i + k] * spalt[k];
  for (const auto& [a, zeilen] : g.anteile) {
    std::array<Vektor, 3> KB{};
    for (int i = 0; i < g.anzahl; ++i) {
      for (int k = 0; k < g.anzahl; ++k) KB[i] = KB[i] + K[g.anzahl * i + k] * zeilen[k];
      for (int c = 0; c < 3; ++c) b[a.grad(c)] -= komponente(zeilen[i], c) * kraft[i];
    }
    for (const auto& [anderer, seine] : g.anteile) {
      if (anderer > a) break;
      for (int c = 0; c < 3; ++c)
        for (int d = 0; d < (anderer == a ? c + 1 : 3); ++d) {
          double wert = 0;
          for (int i = 0; i < g.anzahl; ++i) wert += komponente(KB[i], c) * komponente(seine[i], d);
          if (wert != 0) zur_matrix_addieren(matrix, a, c, anderer, d, wert);
        }
    }
  }
}

std::vector<Gleichungen> alle_lesen() {
  const Klebschicht& k = laufzustand.klebschicht;
  std::vector<Gleichungen> alle;
  std::size_t von = 0;
  for (const std::size_t bis : k.ende) alle.emplace_back(std::span(k.saetze).subspan(von, bis - von)), von = bis;
  return alle;
}

}  // namespace

void klebschicht_anfuegen(const std::vector<Klebsatz>& saetze) {
  Klebschicht& k = laufzustand.klebschicht;
  for (const auto& [satz, kraft] : saetze) {
    k.saetze.push_back(satz);
    k.kraefte.push_back(kraft);
  }
  k.ende.push_back(k.saetze.size());
}

std::vector<std::vector<int>> verklebte_gruppen() {
  std::vector<std::vector<int>> gruppen;
  for (const Gleichungen& g : alle_lesen()) {
    std::vector<int>& gruppe = gruppen.emplace_back();
    for (const auto& [a, zeilen] : g.anteile)
      if (gruppe.empty() || gruppe.back() != a.knoten) gruppe.push_back(a.knoten);
  }
  return gruppen;
}

bool klebschicht_ist_neu() { return !laufzustand.klebschicht.ende.empty() && laufzustand.klebschicht.steifigkeiten.empty(); }

void klebschicht_neu_messen() { laufzustand.klebschicht.steifigkeiten.clear(); }

void klebschicht_einbauen(double* matrix, double* b) {
  std::vector<Werte>& steifigkeiten = laufzustand.klebschicht.steifigkeiten;
  const std::vector<Gleichungen> alle = alle_lesen();
  if (klebschicht_ist_neu()) {
    Nachgiebigkeiten weich = nachgiebigkeiten_bestimmen(matrix, alle);
    aufteilen(weich, alle);
    for (const double* kraefte = laufzustand.klebschicht.kraefte.data(); const Gleichungen& g : alle) {
      steifigkeiten.push_back(steifigkeit_bestimmen(g, kraefte, weich));
      kraefte += g.anzahl;
    }
  }
  for (std::size_t i = 0; i < alle.size(); ++i) einbauen(alle[i], steifigkeiten[i], matrix, b);
}

}  // namespace korvex
