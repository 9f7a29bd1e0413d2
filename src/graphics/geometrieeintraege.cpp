/*
 * Reads entity numbers and coordinates out of journal records and draws them as lines, triangles
 * and labels with the current pen. Whatever moves with a component goes through two Lage frames:
 * each edge point is measured in the old one and rebuilt in the new one. Numbers that are out of
 * range or of the wrong kind draw nothing, or leave the frame at its default.
 */
#include "graphics/geometrieeintraege.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>
#include <string>
#include <vector>

#include "graphics/beschriftung.h"
#include "graphics/grundformen.h"
#include "model/geometrie.h"

namespace korvex {

namespace {

// Where a component stands: its axes, row by row, and the origin it is turned about.
struct Lage {
  // The default is the identity with its origin at zero, so a frame that could not be read means
  // plain model coordinates.
  std::array<float, 12> werte{1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
  Vektor achse(std::size_t i) const { return vektor(&werte[3 * i]); }
};
Lage lage_des_bauteils(int geometrie) {
  Lage lage;
  if (geometrie < 1 || geometrie > geometrie_anzahl() || geometrietyp_lesen(geometrie) != GEOMETRIE_BAUTEIL) return lage;
  const int *satz = geometrie_lesen(geometrie), stelle = satz[4];
  // The twelve floats lie as raw bits in the integer record, hence the copy by bytes. They fill
  // `stelle` to `stelle` + 11, and satz[0] is the last index they may reach.
  if (stelle > 0 && stelle + std::ssize(lage.werte) - 1 <= satz[0]) std::memcpy(&lage.werte, satz + stelle, sizeof lage.werte);
  return lage;
}

// A point that moves with a component from one place to another.
Vektor info_bauteilkoordinaten_transformieren(const Vektor& p, const Lage& neu, const Lage& alt) {
  // The dot products are the coordinates in the old frame only while its axes are perpendicular
  // and of unit length. With an old origin of (1, 0, 0), unturned axes and a default new frame,
  // (3, 0, 0) becomes (2, 0, 0).
  const Vektor q = p - alt.achse(3);
  return punktprodukt(alt.achse(0), q) * neu.achse(0) + punktprodukt(alt.achse(1), q) * neu.achse(1) +
         punktprodukt(alt.achse(2), q) * neu.achse(2) + neu.achse(3);
}

void bewegte_flaeche_zeichnen(int geometrie, const Lage& neu, const Lage& alt) {
  if (geometrie < 1 || geometrie > geometrie_anzahl() || geometrietyp_lesen(geometrie) != GEOMETRIE_FLAECHE) return;
  std::vector<Vektor> kanten = geometriekanten(geometrie);
  for (Vektor& p : kanten) p = info_bauteilkoordinaten_transformieren(p, neu, alt);
  for (std::size_t i = 0; i < kanten.size(); i += 2) linie(kanten[i], kanten[i + 1]);
}

std::string geometrieart(int geometrie) {
  constexpr struct {
    int art;
    const char* name;
  } arten[] = {{21, "Gerade"},          {22, "Kreis"},           {23, "B-Spline"},        {30, "B-Splinegrundflaeche"},
               {31, "Ebene"},           {32, "Zylinderflaeche"}, {33, "Konusflaeche"},    {34, "Kugelflaeche"},
               {35, "Torusflaeche"},    {36, "B-Splineflaeche"}, {37, "B-Splineflaeche"}, {38, "Evolutionflaeche"},
               {39, "Rvolutionflaeche"}};
  // No range check here: the caller gets this far only when geometriekanten returned edges, which
  // it does not for an invalid number. A kind that is not in the table gives an empty text.
  const int* satz = geometrie_lesen(geometrie);
  const auto a = std::ranges::find(arten, satz[satz[4] + 2], [](const auto& x) { return x.art; });
  return a == std::end(arten) ? "" : a->name;
}

double linienlaenge(int geometrie) {
  const std::vector<Vektor> kanten = geometriekanten(geometrie);
  double summe = 0;
  for (std::size_t i = 0; i < kanten.size(); i += 2) summe += laenge(kanten[i + 1] - kanten[i]);
  return summe;
}
// Adds half the cross product of two sides for each triangle, so a curved face is measured by its
// flat facets. Entry 0 of a triangle holds edge flags; the corners are entries 1 to 3.
double flaecheninhalt(int geometrie) {
  double summe = 0;
  for (int d = 1; d <= geometriedreieck_anzahl(geometrie); ++d) {
    const int* ecken = geometriedreieck(geometrie, d);
    const Vektor a = vektor(geometriepunkt(geometrie, ecken[1]));
    summe +=
        laenge(kreuzprodukt(vektor(geometriepunkt(geometrie, ecken[2])) - a, vektor(geometriepunkt(geometrie, ecken[3])) - a)) /
        2;
  }
  return summe;
}

}  // namespace

void neue_linie_zeichnen(const Eintrag& e) {
  // The sum is formed in 64 bits, so a large offset cannot wrap, and i >= 2 turns a negative one
  // away. Each pass moves on by one point of three entries, so neighbouring segments share an end.
  for (long long i = e[6] + 2LL; i >= 2 && i < e.ende(); i += 3) linie(e.punkt(i), e.punkt(i + 3));
}

// The record holds the face as it will be stored.
void neue_flaeche_zeichnen(const Eintrag& e) {
  const long long punkte = e[7], dreiecke = e[8];
  // Corners take five entries each, and corner 1 begins at `punkte` + 2. Triangles take four, of
  // which three corner numbers are read.
  const auto ecke = [&](int nummer) { return nummer > 0 ? e.punkt(punkte + 5LL * nummer - 3) : nirgends; };
  for (long long k = 1, w = dreiecke + 3; k <= e[dreiecke + 1] && e.hat(w + 2); ++k, w += 4)
    dreieck(ecke(e[w]), ecke(e[w + 1]), ecke(e[w + 2]));
}

void bauteilwechsel_zeichnen(const Eintrag& e) {
  const Lage bauteil = lage_des_bauteils(e[2]);
  // The list of faces begins after e[3] entries that are skipped; a negative count is taken as 0.
  // The default frame as the target draws the faces in the component's own coordinates.
  for (long long i = 4LL + std::max(e[3], 0); i < e.ende(); ++i) bewegte_flaeche_zeichnen(e[i], {}, bauteil);
}

void bauteillage_zeichnen(const Eintrag& e) {
  Lage neu;
  // The twelve floats of the new frame fill entries 4 to 15, so a shorter record draws nothing.
  if (!e.hat(15)) return;
  for (std::size_t i = 0; i < neu.werte.size(); ++i) neu.werte[i] = e.gleit(static_cast<int>(i) + 4);
  const Lage alt = lage_des_bauteils(e[3]);
  for (int i = 1; i <= geometrie_anzahl(); ++i)
    if (geometrie_bauteilnummer_lesen(i) == e[2]) bewegte_flaeche_zeichnen(i, neu, alt);
}

// Pairs of a curve or face and what is to be told about it: 1 its number, 2 its kind, 3 its size.
void geometrieinfo_zeichnen(const Eintrag& e) {
  for (int i = 2; i < e.ende(); i += 2) {
    const std::vector<Vektor> kanten = geometriekanten(e[i]);
    info_geometrie(e[i]);
    if (kanten.empty()) continue;
    const bool kurve = geometrietyp_lesen(e[i]) == GEOMETRIE_KURVE;
    std::string text;
    if (e[i + 1] == 1) text = std::to_string(geometrienummer_lesen(e[i]));
    if (e[i + 1] == 2) text = geometrieart(e[i]);
    if (e[i + 1] == 3)
      text = kurve ? " Linienlaenge: " + zahltext(static_cast<float>(linienlaenge(e[i])))
                   : " Flaecheninhalt: " + zahltext(static_cast<float>(flaecheninhalt(e[i])));
    // This is the mean of all edge ends, so a point shared by two edges counts twice.
    schrift(mittelpunkt(kanten), text);
  }
}

}  // namespace korvex
