/*
 * Paints faces into a small picture that keeps, for every point of one part of the window, the
 * plane of the nearest face, and then compares places with it. Bildorte projects all nodes first,
 * and tiefenbild_malen uses it to choose the faces worth painting. These pass through the cutting
 * plane as polygons, triangles and, when seen from the side, edges, down to dreieck_malen, the one
 * place that writes points. Nearness is 1 / distance throughout, so larger means nearer and 0
 * means no face. The queries at the end read the finished picture and all count neighbours through
 * davor.
 */
#include "graphics/tiefenbild.h"

#include <algorithm>

#include "graphics/modellbild.h"
#include "mesh/elementauswahl.h"

namespace korvex {

Bildort bildort(const Transformationsmatrix& blick, const Vektor& p) {
  const Vektor auge = augpunkt(blick, p), bild = bildpunkt(blick, auge);
  // z is negative before the eye. The negated comparison also turns away a z that is not a number.
  if (!(auge.z < -blick.nah)) return {NAN, NAN, NAN};
  return {static_cast<float>(bild.x), static_cast<float>(bild.y), static_cast<float>(-1 / auge.z)};
}

// Node numbers start at 1, so there is one place more than nodes, and the one at 0 stays unset.
// Every thread writes its own range of k, which needs no lock.
Bildorte::Bildorte(const Transformationsmatrix& blick)
    : ort(std::make_unique_for_overwrite<Bildort[]>(static_cast<std::size_t>(knoten_anzahl()) + 1)) {
  const bool verformt = verformt_gezeichnet();
  parallel_schleife(1, knoten_anzahl(), je_stueck, [&](long long von, long long bis) {
    for (int k = static_cast<int>(von); k <= bis; ++k)
      an(k) = bildort(blick, vektor(verformt ? knotenprepostverformung(k) : knotenkoordinaten(k)));
  });
}

bool Bildorte::kann_reichen(const int* flaeche, double links, double oben, double rechts, double unten, double wulst) const {
  float von_x = INFINITY, bis_x = -INFINITY, von_y = INFINITY, bis_y = -INFINITY;
  // Corners stand at 2 to 5 of a face, and a 0 ends those of a triangle.
  for (int i = 2; i < 6 && flaeche[i]; ++i) {
    const Bildort& p = an(flaeche[i]);
    if (!p.vorhanden()) return true;
    von_x = std::min(von_x, p.x), bis_x = std::max(bis_x, p.x);
    von_y = std::min(von_y, p.y), bis_y = std::max(bis_y, p.y);
  }
  // Corners from x = 100 to 140 with a wulst of 0.5 may reach from 80 to 160.
  const double breiter = wulst * (bis_x - von_x), hoeher = wulst * (bis_y - von_y);
  return von_x - breiter <= rechts && bis_x + breiter >= links && von_y - hoeher <= unten && bis_y + hoeher >= oben;
}

namespace {

// Of the points from `von` to `bis` those where a value isn't below 0 that changes by `schritt` from one to the next.
void einengen(double wert, double schritt, double& von, double& bis) {
  // wert + schritt * x >= 0 solved for x: with wert -6 and schritt 2 the range begins at 3. For a
  // negative schritt the same quotient is its end.
  if (schritt > 0) von = std::max(von, -wert / schritt);
  if (schritt < 0) bis = std::min(bis, -wert / schritt);
  if (schritt == 0 && wert < 0) bis = -INFINITY;
}

// Each corner has a share of the triangle's nearness to the eye: where none of the three is below 0, there it is seen. They are
// linear on the screen, and tell it also of a triangle that reaches behind the eye.
void dreieck_malen(Tiefenbild& bild, const Vektor& p, const Vektor& q, const Vektor& r) {  // places before the eye
  const auto& [blick, teil, punkte, naechste] = bild;
  // Twice-swapped signs don't matter here: inhalt also divides the shares below, so both sides of
  // a face are painted. It is 0 for a triangle whose plane runs through the eye. fern is the z of
  // the farthest corner, the smallest one.
  const double inhalt = spatprodukt(p, q, r), fern = std::min({p.z, q.z, r.z});
  if (inhalt == 0 || !(fern < -blick.nah)) return;
  double erste = teil.y, letzte = teil.y + teil.hoehe - 1;
  // Projected corners bound the rows only if all three lie beyond the near plane. Otherwise all
  // rows of the part are tried, and the shares narrow them.
  if (std::max({p.z, q.z, r.z}) < -blick.nah) {
    const double hoehen[] = {bildpunkt(blick, p).y, bildpunkt(blick, q).y, bildpunkt(blick, r).y};
    erste = std::max(erste, std::ceil(std::ranges::min(hoehen)));
    letzte = std::min(letzte, std::ranges::max(hoehen));
  }
  if (!(erste <= letzte)) return;     // a face beside the picture may begin beyond every int
  const double spiel = -1e-6 / fern;  // leaves no gaps between neighbours
  // The product of a share with the direction (.., .., -1) through a point of the screen is that
  // corner's weight divided by the distance. The weights add up to 1, so the sum of the three is 1
  // / distance itself.
  const Vektor anteile[] = {1 / inhalt * kreuzprodukt(q, r), 1 / inhalt * kreuzprodukt(r, p), 1 / inhalt * kreuzprodukt(p, q)};
  const Vektor alle = anteile[0] + anteile[1] + anteile[2];
  const double nach_rechts = alle.x / blick.masstab, hinunter = -alle.y / blick.masstab;
  for (int y = static_cast<int>(erste); y <= letzte; ++y) {
    const Vektor anfang{-blick.mitte_x / blick.masstab, (blick.mitte_y - y) / blick.masstab, -1};  // towards x = 0
    const double naehe = punktprodukt(anfang, alle);
    double von = teil.x, bis = teil.x + teil.breite - 1;
    for (const Vektor& anteil : anteile) einengen(punktprodukt(anfang, anteil) + spiel, anteil.x / blick.masstab, von, bis);
    // Cuts off what is nearer than the near plane, where the nearness would exceed 1 / nah.
    einengen(1 / blick.nah - naehe, -nach_rechts, von, bis);
    if (!(von <= bis)) continue;
    Tiefenbild::Punkt* zeile = &bild.punkte[static_cast<std::size_t>(y - teil.y) * static_cast<std::size_t>(teil.breite)];
    for (int x = static_cast<int>(std::ceil(von)); x <= bis; ++x) {
      const float hier = static_cast<float>(naehe + x * nach_rechts);
      // At equal nearness the face painted first stays.
      if (hier > zeile[x - teil.x].naehe)
        zeile[x - teil.x] = {hier, static_cast<float>(nach_rechts), static_cast<float>(hinunter)};
      // naechste is bound to the field of bild, so it already holds the maximum of the points
      // before.
      bild.naechste = std::max(naechste, hier);
    }
  }
}

// As a strip one point wide that faces the eye, and none where the edge runs towards it.
void kante_malen(Tiefenbild& bild, Vektor p, Vektor q) {
  const double grenze = -bild.blick.nah;
  if (p.z > q.z) std::swap(p, q);
  if (!(p.z < grenze)) return;
  // Shortens the nearer end to the near plane; p is the farther one after the swap.
  if (q.z > grenze) q = p + (grenze - p.z) / (q.z - p.z) * (q - p);
  // Perpendicular to the plane through eye and edge. Multiplied by z it grows with the distance:
  // at a masstab of 800 and a z of -1600 it is 1 long, which is half a point on the screen.
  const Vektor halber_punkt = 0.5 / bild.blick.masstab * normiert(kreuzprodukt(p, q));
  const Vektor a = p + p.z * halber_punkt, b = p - p.z * halber_punkt, c = q - q.z * halber_punkt, d = q + q.z * halber_punkt;
  dreieck_malen(bild, a, b, c);
  dreieck_malen(bild, a, c, d);
}

// Where a face is seen as a line, the edges on its near side are that line.
void vieleck_malen(Tiefenbild& bild, std::span<const Wertpunkt> ecken) {
  constexpr double als_linie = 0.01;
  // A cut through a quadrilateral can leave five corners.
  std::array<Vektor, 5> orte;
  std::ranges::transform(ecken, orte.begin(), [&](const Wertpunkt& e) { return augpunkt(bild.blick, e.ort); });
  const std::size_t n = ecken.size();
  for (std::size_t i = 2; i < n; ++i) dreieck_malen(bild, orte[0], orte[i - 1], orte[i]);
  const Vektor normale = flaechennormale({orte.data(), std::min<std::size_t>(n, 4)});
  // The cosine between normal and line of sight: up to 0.01, within about 0.6 degrees of edge-on,
  // the triangles may miss every point of the grid and the edges are painted too.
  if (std::abs(punktprodukt(normale, normiert(orte[0]))) > als_linie) return;
  for (std::size_t i = 0; i < n; ++i) {
    const Vektor &p = orte[i], &q = orte[(i + 1) % n];
    if (spatprodukt(p, q - p, normale) < 0) kante_malen(bild, p, q);
  }
}

constexpr double halber_punkt_davor = 0.5, halber_punkt_dahinter = -0.5;

// Of the nine points around a place, those with a face that is so much nearer to the eye, in points.
int davor(const Tiefenbild& bild, const Bildort& ort, double abstand) {
  const auto& [x, y, breite, hoehe] = bild.teil;
  // At a masstab of 1000 and an abstand of 0.5 a face must have more than 1.0005 times the
  // nearness of the place. With -0.5 it is 0.9995 times, so a face that the place just touches
  // counts as well.
  const double schwelle = ort.naehe * (1 + abstand / bild.blick.masstab);
  const float rechts = ort.x - static_cast<float>(x), hinunter = ort.y - static_cast<float>(y);
  // Sorts out what is not a number or far outside before lround makes an int of it.
  if (!(rechts > -2 && rechts < static_cast<float>(breite + 1) && hinunter > -2 && hinunter < static_cast<float>(hoehe + 1)))
    return 0;
  const int spalte = static_cast<int>(std::lround(rechts)), zeile = static_cast<int>(std::lround(hinunter));
  int anzahl = 0;
  for (int j = std::max(zeile - 1, 0); j <= std::min(zeile + 1, hoehe - 1); ++j)
    for (int i = std::max(spalte - 1, 0); i <= std::min(spalte + 1, breite - 1); ++i) {
      const Tiefenbild::Punkt& p =
          bild.punkte[static_cast<std::size_t>(j) * static_cast<std::size_t>(breite) + static_cast<std::size_t>(i)];
      // Follows the plane of the face from the middle of the point to the place itself.
      const float dort =
          p.naehe + p.nach_rechts * (rechts - static_cast<float>(i)) + p.hinunter * (hinunter - static_cast<float>(j));
      anzahl += p.naehe > 0 && dort > schwelle;
    }
  return anzahl;
}

// With its nearness a place moves away from the vanishing point.
Bildort naeher(const Bildort& ort, const Fluchtpunkt& flucht, double faktor) {
  return {static_cast<float>(flucht.x + faktor * (ort.x - flucht.x)), static_cast<float>(flucht.y + faktor * (ort.y - flucht.y)),
          static_cast<float>(faktor * ort.naehe)};
}

}  // namespace

Tiefenbild tiefenbild_malen(const Transformationsmatrix& blick, const Bildorte& orte, const Rechteck& teil, int filter) {
  constexpr double ueber_mitten = 0.5;  // at most: half a circle over one edge
  Tiefenbild bild{blick, teil};
  bild.punkte.resize(static_cast<std::size_t>(teil.breite) * static_cast<std::size_t>(teil.hoehe));
  if (!flaechen_undurchsichtig()) return bild;
  const auto im_bild = [&](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    // A face needs a third corner. Its corners alone are tested here although the mid-side nodes
    // may lie further out, hence the bulge.
    return flaeche[4] && orte.kann_reichen(flaeche, teil.x, teil.y, teil.x + teil.breite, teil.y + teil.hoehe, ueber_mitten) &&
           elementtypfiltervergleich(flaeche[0], filter);
  };
  // The choice runs in parallel, the painting afterwards in one thread, because all faces write to
  // the same points.
  for (const int i : passende(oberflaechen_anzahl(), im_bild)) {
    const Flaechenstuecke f = oberflaechenstuecke(oberflaechen_lesen(i), true);
    for (const auto& stueck : f.alle()) {
      std::array<Schnittecke, 4> ecken;
      std::size_t n = 0;
      for (const int k : oberflaechenecken(stueck.data()))
        ecken[n++] = {{ort(k), 0}, ueberstand(orte.ebene, knotenkoordinaten(k))};
      Schnittstueck reste[groesste_restezahl];
      const int anzahl = flaeche_schneiden({ecken.data(), n}, 0, reste);
      for (int r = 0; r < anzahl; ++r) vieleck_malen(bild, reste[r].ecken());
    }
  }
  // The sections close the cut faces and hide like the others; dreieck_malen keeps them within the
  // part.
  for (const Schnittflaeche& f : schnittflaechen_bestimmen(orte.ebene, true))
    if (elementtypfiltervergleich(f.element, filter)) vieleck_malen(bild, f.ecken());
  return bild;
}

bool verdeckt(const Tiefenbild& bild, const Bildort& ort) { return davor(bild, ort, halber_punkt_davor) == 9; }

Fluchtpunkt fluchtpunkt(const Transformationsmatrix& blick, const Vektor& normale) {
  const Vektor n = richtung_im_auge(blick, normale);
  // The direction along the face closest to the line of sight is that axis less its share of the
  // normal. For n = (0.6, 0, 0.8) and a masstab of 900 it meets the screen 1200 points to the
  // right of the middle.
  const double f = blick.masstab * n.z / (1 - n.z * n.z);
  return {static_cast<float>(blick.mitte_x + f * n.x), static_cast<float>(blick.mitte_y - f * n.y)};
}

Bildort sichtanfang(const Tiefenbild& bild, const Bildort& ort, const Fluchtpunkt& flucht) {
  // Brings the place to the nearness of the nearest painted face, and never further away than it
  // is: 0.01 against a naechste of 0.04 gives a factor of 4.
  return naeher(ort, flucht, std::max(bild.naechste / ort.naehe, 1.f));
}

Bildort davor_gesehen(const Tiefenbild& bild, const Bildort& ort, const Fluchtpunkt& flucht) {
  const auto& [x, y, breite, hoehe] = bild.teil;
  const double rechts = ort.x - flucht.x, hinunter = ort.y - flucht.y;
  const double ganz = std::max(bild.naechste / ort.naehe, 1.f);
  // The way is measured in factors of nearness: 1 is the place itself, ganz is as near as the
  // nearest face. The four calls keep the stretch inside the part.
  double vorn = ganz, hinten = 1;
  einengen(flucht.x - x, rechts, hinten, vorn);
  einengen(x + breite - 1 - flucht.x, -rechts, hinten, vorn);
  einengen(flucht.y - y, hinunter, hinten, vorn);
  einengen(y + hoehe - 1 - flucht.y, -hinunter, hinten, vorn);
  if (vorn < ganz && davor(bild, naeher(ort, flucht, vorn), halber_punkt_davor))
    return {NAN, NAN, NAN};  // its face begins beside the picture
  // About one step per point of the screen: a factor of 1.5 at 40 points from the vanishing point
  // is a way of 20 points, in 21 steps. The walk goes from the viewer's end back to the place, so
  // the first hit is the outermost.
  const int schritte = static_cast<int>((vorn - 1) * std::hypot(rechts, hinunter)) + 1;
  for (int i = 1; i < schritte; ++i)
    if (const Bildort hier = naeher(ort, flucht, vorn + (1 - vorn) * i / schritte); davor(bild, hier, halber_punkt_dahinter))
      return hier;
  return ort;
}

}  // namespace korvex
