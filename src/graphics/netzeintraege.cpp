/*
 * Walks through the words of one record and draws the elements described there, without needing
 * them in the model. Each function computes where the next block, line or joint begins from counts
 * in the record itself, so a wrong step would shift everything behind it. Counts are therefore
 * limited or checked before they move the position.
 */
#include "graphics/netzeintraege.h"

#include <algorithm>
#include <array>
#include <vector>

#include "graphics/grundformen.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

using Fuge = std::array<Vektor, 8>;

// Puts both ends of each edge k to k + 4 half the thickness from its middle, keeping the
// direction. An edge from 0 to 4 with thickness 1 then runs from 1.5 to 2.5. An edge without
// length has no direction, so both ends stay at its middle.
Fuge verdickt(const Fuge& fuge, double dicke) {
  Fuge dick;
  for (std::size_t k = 0; k < 4; ++k) {
    const Vektor kante = fuge[k + 4] - fuge[k], mitte = 0.5 * (fuge[k] + fuge[k + 4]);
    const Vektor halbe = laenge(kante) > 0 ? dicke / 2 / laenge(kante) * kante : Vektor{0, 0, 0};
    dick[k] = mitte - halbe;
    dick[k + 4] = mitte + halbe;
  }
  return dick;
}

}  // namespace

// Blocks {words, words ..., points, {-, x, y, z} each, faces, -, {four points, -} each}; 0 for a point that a face has not.
void freiformnetz_zeichnen(const Eintrag& e) {
  constexpr int typ_nach_ecken[] = {0, 0, E_STAB, E_DREIECK3, E_VIERECK4};
  for (long long block = 3; block < e.ende();) {
    if (e[block] < 0) return;
    // With the block at 3 and two words in it, the number of points stands at 6; four points put
    // the number of faces at 23 and the first face at 25.
    const long long punkte = block + e[block] + 1, flaechen = punkte + 1 + 4LL * e[punkte];
    if (e[punkte] < 0) return;
    const long long ende = flaechen + 2 + 5LL * std::max(e[flaechen], 0);
    for (long long f = flaechen + 2; f < std::min<long long>(ende, e.ende()); f += 5) {
      std::vector<Vektor> ecken;
      // Points count from 1 and have an unused word before x, so point 1 begins two words behind
      // their count. A 0 is skipped and makes the face a triangle or a line; a number out of range
      // becomes nirgends.
      for (int k = 0; k < 4; ++k)
        if (const int p = e[f + k]) ecken.push_back(p > 0 && p <= e[punkte] ? e.punkt(punkte + 4LL * p - 2) : nirgends);
      elementrahmen(typ_nach_ecken[ecken.size()], ecken);
    }
    block = ende;
  }
}

// {elements of a line, -, whether words follow, their count, words ..., {-, points} for each line}.
void linienelemente_zeichnen(const Eintrag& e) {
  // Neighbouring elements share a point, so a line of n elements has n + 1 points and 4 + 3n
  // words: 10 for two elements. A count below 1 ends here, as the step could otherwise go
  // backwards.
  const long long elemente = e[2];
  if (elemente < 1) return;
  for (long long zug = e[4] == 1 ? 6LL + std::max(e[5], 0) : 5; zug < e.ende(); zug += 4 + 3 * elemente)
    for (long long k = 0, p = zug + 1; k < elemente && e.hat(p); ++k, p += 3) linie(e.punkt(p), e.punkt(p + 3));
}

// {how it goes on from the one before, thickness, points}: 0 all eight, 1 only the farther four, otherwise none.
void fugen_zeichnen(const Eintrag& e) {
  constexpr int nahe_ecken[] = {0, 4, 3, 7}, ferne_ecken[] = {1, 5, 2, 6}, woerter = 16;
  const bool dick = e[0] == 30920 || e[0] == 30940;
  Fuge fuge;
  // The corners outlive each pass, because the next joint may continue from them. A first joint
  // that continues finds nirgends there.
  fuge.fill(nirgends);
  for (int i = hinter_property(e, 2); i < e.ende();) {
    const int fortsetzung = e[i];
    const double dicke = e.gleit(i + 1);
    i += 2;
    const auto lesen = [&](const int(&ecken)[4]) {
      for (int k = 0; k < 4; ++k) fuge[ecken[k]] = e.punkt(i + 4 * k + 1);
      i += woerter;
    };
    if (fortsetzung == 0) lesen(nahe_ecken);
    // The farther corners of the joint before become the nearer ones. This has to happen before
    // new farther corners are read over them.
    for (std::size_t k = 0; fortsetzung != 0 && k < 4; ++k) fuge[nahe_ecken[k]] = fuge[ferne_ecken[k]];
    if (fortsetzung == 0 || fortsetzung == 1) lesen(ferne_ecken);
    elementrahmen(E_HEXAEDER8, dick ? verdickt(fuge, dicke) : fuge);
    for (std::size_t k = 0; dick && k < 4; ++k) linie(fuge[k], fuge[k + 4]);
  }
}

// {-, -, axis, -, pairs of node and weight behind their count}, the reference node first.
void periodische_kopplungen_zeichnen(const Eintrag& e) {
  constexpr int rotationen = 31020, kopf = 4;
  for (long long i = 2; i < e.ende();) {
    // Takes at least one pair, so that the reference node exists. A count of 6 gives three pairs,
    // and the next coupling begins 11 words further on.
    const long long woerter = 2LL * std::max(e[i + kopf] / 2, 1);
    if (!e.hat(i + kopf + woerter)) return;
    std::vector<int> paare(e.woerter.begin() + i + kopf, e.woerter.begin() + i + kopf + woerter + 1);
    // Word 0 has to hold the count of the words actually copied, since the coupling functions get
    // nothing but the pointer.
    paare[0] = static_cast<int>(woerter);
    const Vektor mitte = kopplungsmitte(paare.data());
    punkt(ort(paare[1]));
    punkt(mitte);
    for (std::size_t k = 3; k < paare.size(); k += 2) linie(ort(paare[k]), mitte);
    kopplung_zeichnen(e[0] == rotationen ? MPC_ROTATION : MPC_TRANSLATION, e[i + 2], paare.data());
    i += kopf + woerter + 1;
  }
}

// The triangles begin behind the leading words: with three of those at word 7, whose nodes are
// words 8 to 10.
void groessere_dreiecke_zeichnen(const Eintrag& e) {
  long long w = 4LL + std::max(e[2], 0);
  for (int k = 0; k < e[3] && e.hat(w + 3); ++k, w += 4)
    elementrahmen(E_DREIECK3, std::array{ort(e[w + 1]), ort(e[w + 2]), ort(e[w + 3])});
}

}  // namespace korvex
