/*
 * Builds a binary tree of boxes around faces or solids and walks it to find those near a point.
 * Faces are appended first; the build then boxes them, orders `folge` and lays out the tree in
 * `baum`, each box before the boxes below it. The three searches share one walk and differ in the
 * callbacks that leave out boxes, give the present bound and test a face. Boxes just decide what
 * need not be looked at: distances come from mpcwerte_berechnen. A face appended after the build
 * isn't found until the tree is built again.
 */
#include "mesh/flaechensuche.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace korvex {

namespace {

using Flaeche = Flaechensuche::Flaeche;
using Baumkasten = Flaechensuche::Baumkasten;

constexpr int blattgroesse = 4;
constexpr int groesste_eckenzahl = 8;
constexpr int groesste_tiefe = 64;  // the tree halves its faces, so 2^31 of them need half of this

// Goes by the last two digits of `form`: 112 leaves 12 and gives 8 corners, 103 leaves 3 and gives
// 3. No result exceeds 8, which is what the arrays of Ecken have room for.
int eckenzahl(int form) {
  const int kennzahl = form % 100;
  return kennzahl == 6 ? 4 : kennzahl == 9 ? 6 : kennzahl == 12 ? 8 : std::min(kennzahl, 4);
}

// Corners stand from entry 1; entry 0 is left for the point that projizieren puts there.
struct Ecken {
  float x[groesste_eckenzahl + 1], y[groesste_eckenzahl + 1], z[groesste_eckenzahl + 1];
};
void ecken_lesen(const Flaechensuche& suche, const Flaeche& flaeche, Ecken& ecken) {
  const float* p = &suche.punkte[flaeche.ecken];
  for (int i = 1; i <= eckenzahl(flaeche.form); ++i, p += 3) ecken.x[i] = p[0], ecken.y[i] = p[1], ecken.z[i] = p[2];
}

void vereinigen(Baumkasten& kasten, const Baumkasten& anderer) {
  for (int d = 0; d < 3; ++d) {
    kasten.unten[d] = std::min(kasten.unten[d], anderer.unten[d]);
    kasten.oben[d] = std::max(kasten.oben[d], anderer.oben[d]);
  }
  // Once mixed, a box stays mixed, since `gemischt` differs from any group above 0.
  if (kasten.gruppe != anderer.gruppe) kasten.gruppe = Flaechensuche::gemischt;
}

int laengste_achse(const std::vector<Baumkasten>& kaesten, const int* anfang, const int* ende) {
  float unten[3] = {HUGE_VALF, HUGE_VALF, HUGE_VALF}, oben[3] = {-HUGE_VALF, -HUGE_VALF, -HUGE_VALF};
  for (const int* f = anfang; f != ende; ++f)
    for (int d = 0; d < 3; ++d) {
      // Twice the middle: halving it would change no comparison.
      const float mitte = kaesten[*f].unten[d] + kaesten[*f].oben[d];
      unten[d] = std::min(unten[d], mitte);
      oben[d] = std::max(oben[d], mitte);
    }
  const float ausdehnung[] = {oben[0] - unten[0], oben[1] - unten[1], oben[2] - unten[2]};
  return static_cast<int>(std::max_element(ausdehnung, ausdehnung + 3) - ausdehnung);
}

int halbieren(const std::vector<Baumkasten>& kaesten, int* folge, int anfang, int ende) {
  const int achse = laengste_achse(kaesten, folge + anfang, folge + ende), mitte = anfang + (ende - anfang) / 2;
  // Sorts no more than needed: smaller middles before `mitte`, larger ones behind. Splitting by
  // count leaves neither half empty, even where all middles coincide; 5 faces become 2 and 3.
  std::nth_element(folge + anfang, folge + mitte, folge + ende, [&](int a, int b) {
    return kaesten[a].unten[achse] + kaesten[a].oben[achse] < kaesten[b].unten[achse] + kaesten[b].oben[achse];
  });
  return mitte;
}

// Where a group ends, about in the middle. The faces are sorted by their groups.
int gruppengrenze(const std::vector<Baumkasten>& kaesten, const int* folge, int anfang, int ende) {
  const int mitte = anfang + (ende - anfang) / 2;
  const auto [von, bis] = std::equal_range(folge + anfang, folge + ende, folge[mitte],
                                           [&](int a, int b) { return kaesten[a].gruppe < kaesten[b].gruppe; });
  const int davor = static_cast<int>(von - folge), danach = static_cast<int>(bis - folge);
  // Takes the nearer end of the middle face's group, but neither end of the range, as an empty
  // half would recurse forever. With groups at 0-2, 3-8 and 9, the middle is 5 and the cut falls
  // at 3, which is 2 away instead of 4. The range must hold at least two groups.
  return davor > anfang && (danach == ende || mitte - davor < danach - mitte) ? davor : danach;
}

// Adds the box of a range of faces and all boxes below it; returns its place.
int ast_aufbauen(Flaechensuche& suche, const std::vector<Baumkasten>& kaesten, int anfang, int ende, bool nach_gruppen) {
  const int hier = static_cast<int>(suche.baum.size());
  int* folge = suche.folge.data();
  Baumkasten kasten = kaesten[folge[anfang]];
  for (int i = anfang; i < ende; ++i) vereinigen(kasten, kaesten[folge[i]]);
  kasten.anfang = anfang;
  kasten.ende = ende;
  // 0 can mean a leaf because place 0 is the root, which is nobody's second half.
  kasten.zweiter = 0;
  suche.baum.push_back(kasten);
  // A mixed range is split even when it would fit into a leaf, so that searches can leave out
  // whole boxes by group.
  const bool trennen = nach_gruppen && kasten.gruppe == Flaechensuche::gemischt;
  if (ende - anfang <= blattgroesse && !trennen) return hier;
  const int mitte = trennen ? gruppengrenze(kaesten, folge, anfang, ende) : halbieren(kaesten, folge, anfang, ende);
  // Must run before the second half: its box is then appended at hier + 1, where durchsuchen
  // expects it.
  ast_aufbauen(suche, kaesten, anfang, mitte, nach_gruppen);
  // The right side is evaluated first, so `baum[hier]` is looked up after the recursion has
  // finished growing the vector. A reference taken earlier could dangle.
  suche.baum[hier].zweiter = ast_aufbauen(suche, kaesten, mitte, ende, nach_gruppen);
  return hier;
}

double kastenabstand(const Baumkasten& kasten, const float* p) {
  double summe = 0;
  for (int d = 0; d < 3; ++d) {
    // At most one difference is positive, and inside the box none is. For a box from 0 to 2 and p
    // = 5 this gives 3.
    const double a = std::max({0., static_cast<double>(kasten.unten[d]) - p[d], static_cast<double>(p[d]) - kasten.oben[d]});
    summe += a * a;
  }
  return std::sqrt(summe);
}

// Walks the boxes nearer than `schranke()`, the nearer half first, and hands every face in them to `pruefen`.
template <class Schranke, class Pruefen, class Auslassen>
void durchsuchen(const Flaechensuche& suche, const float* punkt, Auslassen auslassen, Schranke schranke, Pruefen pruefen) {
  if (suche.baum.empty()) return;
  struct Ast {
    int kasten;
    double abstand;
  } stapel[groesste_tiefe];
  int hoehe = 0;
  stapel[hoehe++] = {0, kastenabstand(suche.baum[0], punkt)};
  while (hoehe > 0) {
    const Ast ast = stapel[--hoehe];
    const Baumkasten& kasten = suche.baum[ast.kasten];
    // The bound is asked again here because it may have shrunk since the box was pushed. The slack
    // keeps boxes that rounding puts just beyond it: at a bound of 10, those up to about 10.00001
    // are still walked.
    if (ast.abstand > schranke() * 1.000001 + suche.spielraum || auslassen(ast.kasten)) continue;
    if (!kasten.zweiter) {
      for (int i = kasten.anfang; i < kasten.ende; ++i) pruefen(suche.folge[i]);
      continue;
    }
    Ast erster = {ast.kasten + 1, kastenabstand(suche.baum[ast.kasten + 1], punkt)};
    Ast zweiter = {kasten.zweiter, kastenabstand(suche.baum[kasten.zweiter], punkt)};
    // The nearer box goes on top of the stack and is walked first, so that the bound shrinks early
    // and cuts off more of the other.
    if (erster.abstand < zweiter.abstand) std::swap(erster, zweiter);
    stapel[hoehe++] = erster;
    stapel[hoehe++] = zweiter;
  }
}

Flaechentreffer projizieren(const Flaechensuche& suche, int flaeche, const float* punkt) {
  Ecken ecken;
  ecken_lesen(suche, suche.flaechen[flaeche], ecken);
  ecken.x[0] = punkt[0], ecken.y[0] = punkt[1], ecken.z[0] = punkt[2];
  Flaechentreffer treffer;
  mpcwerte_berechnen(suche.flaechen[flaeche].form, ecken.x, ecken.y, ecken.z, treffer.lokal, &treffer.abstand);
  // Counted from 1, since 0 means that nothing was found.
  treffer.flaeche = flaeche + 1;
  return treffer;
}

// The walk doesn't follow the order of adding, so ties are settled by the number of the face.
bool ist_naeher(const Flaechentreffer& a, const Flaechentreffer& b) {
  return a.abstand < b.abstand || (a.abstand == b.abstand && a.flaeche < b.flaeche);
}

}  // namespace

void flaeche_anfuegen(Flaechensuche& suche, int form, const float* x, const float* y, const float* z, int gruppe) {
  // Notes the place before the corners go in. It is an index because `punkte` may move as it
  // grows.
  suche.flaechen.push_back({form, gruppe, suche.punkte.size()});
  for (int i = 1; i <= eckenzahl(form); ++i) suche.punkte.insert(suche.punkte.end(), {x[i], y[i], z[i]});
}

void flaechensuche_aufbauen(Flaechensuche& suche, bool nach_gruppen) {
  const int anzahl = static_cast<int>(suche.flaechen.size());
  std::vector<Baumkasten> kaesten(anzahl);
  for (int i = 0; i < anzahl; ++i) {
    Ecken ecken;
    ecken_lesen(suche, suche.flaechen[i], ecken);
    mpcwerte_kasten(suche.flaechen[i].form, ecken.x, ecken.y, ecken.z, kaesten[i].unten, kaesten[i].oben);
    kaesten[i].gruppe = suche.flaechen[i].gruppe;
  }
  suche.spielraum = 0;
  // Grows with the largest coordinate: at 1000 it is 1e-9.
  for (float wert : suche.punkte) suche.spielraum = std::max(suche.spielraum, 1e-12 * std::abs(wert));
  suche.folge.resize(anzahl);
  std::iota(suche.folge.begin(), suche.folge.end(), 0);
  // gruppengrenze searches by bisection and needs this order. Halving doesn't disturb it, as it
  // then reorders within a single group.
  if (nach_gruppen) std::ranges::stable_sort(suche.folge, {}, [&](int i) { return kaesten[i].gruppe; });
  suche.baum.clear();
  if (anzahl > 0) ast_aufbauen(suche, kaesten, 0, anzahl, nach_gruppen);
}

Flaechentreffer naechste_flaeche(const Flaechensuche& suche, const float* punkt, float grenze, int ohne_gruppe) {
  Flaechentreffer beste;
  // No face is found yet, so its number is 0 and a face at exactly `grenze` doesn't win the tie.
  beste.abstand = grenze;
  durchsuchen(
      suche, punkt, [&](int kasten) { return ohne_gruppe && suche.baum[kasten].gruppe == ohne_gruppe; },
      [&] { return beste.abstand; },
      [&](int flaeche) {
        // A box of mixed groups passes the test above, so its faces are tested singly.
        if (ohne_gruppe && suche.flaechen[flaeche].gruppe == ohne_gruppe) return;
        const Flaechentreffer treffer = projizieren(suche, flaeche, punkt);
        if (ist_naeher(treffer, beste)) beste = treffer;
      });
  // Without a hit the caller gets `kein_abstand`, not the `grenze` that was put in.
  return beste.flaeche ? beste : Flaechentreffer();
}

// `wahl.kasten` gets a place in `baum`, `wahl.flaeche` a number from 0, while the hit counts from
// 1. Both must be set, since calling an empty std::function throws.
Flaechentreffer naechste_flaeche(const Flaechensuche& suche, const float* punkt, const Flaechenwahl& wahl) {
  Flaechentreffer beste;
  durchsuchen(
      suche, punkt, [&](int kasten) { return !wahl.kasten(kasten); }, [&] { return beste.abstand; },
      [&](int flaeche) {
        if (!wahl.flaeche(flaeche)) return;
        const Flaechentreffer treffer = projizieren(suche, flaeche, punkt);
        if (ist_naeher(treffer, beste)) beste = treffer;
      });
  return beste;
}

std::vector<Flaechentreffer> nahe_flaechen(const Flaechensuche& suche, const float* punkt, float grenze) {
  std::vector<Flaechentreffer> nahe;
  // The bound stays fixed here, as one hit must not hide another.
  durchsuchen(
      suche, punkt, [](int) { return false; }, [=] { return grenze; },
      [&](int flaeche) {
        if (const Flaechentreffer treffer = projizieren(suche, flaeche, punkt); treffer.abstand < grenze) nahe.push_back(treffer);
      });
  return nahe;
}

}  // namespace korvex
