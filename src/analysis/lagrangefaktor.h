// The price of material at which a part has the volume that it may have: the dearer, the less of it.
//
//   volume |\                                  double faktor = lagrangefaktor_bestimmen(soll, [&](double faktor) {
//          | `.                                  return volumen;   // of the part at this price
//    soll -|---`-.___                          });
//          |     :
//               faktor
#pragma once

namespace korvex {

// Energies of all units come here, so that the search starts with powers of two. Where the volume is out of reach, the
// factor is the end of the range that comes nearest.
template <class F>
double lagrangefaktor_bestimmen(double soll, F volumen) {
  constexpr int groesster_exponent = 100, halbierungen = 30;
  double unten = 1, oben = 1;
  for (int i = 0; i < groesster_exponent && volumen(oben) > soll; ++i) oben *= 2;
  for (int i = 0; i < groesster_exponent && volumen(unten) < soll; ++i) unten /= 2;
  if (oben > 1) unten = oben / 2;
  if (unten < 1) oben = 2 * unten;
  for (int i = 0; i < halbierungen; ++i) {
    const double mitte = (unten + oben) / 2;
    (volumen(mitte) > soll ? unten : oben) = mitte;
  }
  return oben;
}

}  // namespace korvex
