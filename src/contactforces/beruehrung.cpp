/*
 * Reads the contact places in laufzustand: one condition's run of them, a node's places in that
 * run, and how far displacements open a gap. A Beruehrung views the list itself, so changes
 * through it reach the run state, and appending places may leave it dangling.
 */
#include "contactforces/beruehrung.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/randbedingung.h"

namespace korvex {

int slave_lesen(const Kontaktstelle& s) { return kontaktpaare(s.satz)[s.paar].knoten; }
// The sign of the face word tells the side; only its size is an index.
int kontaktflaeche_lesen(const Kontaktstelle& s) { return randbedingungen_lesen(s.satz)[std::abs(s.flaeche)]; }

// The slave's own share comes first, and is the normal.
Vektor schub(const Kontaktstelle& s) { return {s.richtung[0].wert, s.richtung[1].wert, s.richtung[2].wert}; }

int Beruehrung::stelle(int knoten, const Vektor& richtung) const {
  const int erste = am_knoten[knoten];
  int beste = erste;
  // Needs a node's places to be adjacent; -1 skips the loop and is returned.
  for (int i = erste; i >= 0 && i < std::ssize(stellen) && slave_lesen(stellen[i]) == knoten; ++i)
    if (std::abs(punktprodukt(schub(stellen[i]), richtung)) > std::abs(punktprodukt(schub(stellen[beste]), richtung))) beste = i;
  return beste;
}

Beruehrung beruehrung_ab(std::size_t erste) {
  auto& alle = laufzustand.kontakt.stellen;
  const auto ende = std::find_if(alle.begin() + static_cast<std::ptrdiff_t>(erste), alle.end(),
                                 [&](const Kontaktstelle& s) { return s.satz != alle[erste].satz; });
  Beruehrung b{{alle.begin() + static_cast<std::ptrdiff_t>(erste), ende}, {}};
  b.am_knoten.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, -1);
  // Backwards, so the lowest index is written last: places 4 and 5 of one node leave 4.
  for (int i = static_cast<int>(b.stellen.size()) - 1; i >= 0; --i) b.am_knoten[slave_lesen(b.stellen[i])] = i;
  return b;
}

std::vector<double> knotenwege_bestimmen() {
  std::vector<double> wege(vektorlaenge());
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3 && strukturknoten(k); ++i)
      wege[ersterknotenfreiheitsgrad(k) + i] = static_cast<double>(knotenverschiebungen(k)[i]);
  return wege;
}

double oeffnung_bestimmen(const Kontaktstelle& s, const std::vector<double>& weg) {
  constexpr double rundung = 1e-9;
  double summe = 0, betrag = 0;
  for (const auto& [d, wert] : s.richtung) summe += wert * weg[d], betrag += std::abs(wert * weg[d]);
  // Terms 1 and -1 + 1e-12 leave 1e-12, below 1e-9 x 2, so this gives 0.
  return std::abs(summe) > rundung * betrag ? summe : 0;
}

bool ueberschneidet(const Kontaktstelle& s, double luft) {
  constexpr double rundungsfehler = 3e-7;  // of coordinates
  // Grows with the distance from the origin: at 1000 an overlap must exceed 3e-4.
  return luft < -rundungsfehler * laenge(knotenort(slave_lesen(s)));
}

}  // namespace korvex
