#include "solver/hebelarme.h"

#include <cmath>
#include <vector>

#include "elements/direktor.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/rbe3.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// {n, type, s and 1, r and -1, then the rotations of r and their factors}
constexpr int abhaengiger = 2, referenz = 4, drehungen = 6, mit_hebelarm = 11;

Vektor drehung(int knoten) { return vektor(knotenberechnungsgroessen(knoten) + 3); }
Vektor verschiebung(int knoten) { return vektor(knotenberechnungsgroessen(knoten)); }

struct Hebelarm {
  int knoten, richtung;  // 0 to 2
  int referenzknoten;
  Vektor arm;  // at rest
};
Hebelarm hebelarm_lesen(const int* k) {
  const int s = k[abhaengiger] / 10, r = k[referenz] / 10;
  return {s, k[abhaengiger] % 10 - 1, r, knotenort(s) - knotenort(r)};
}

// The rotations of a node in its own block, a packed lower triangle.
void zu_drehungen_addieren(double* matrix, int knoten, const double (*H)[3]) {
  if (diagonalknoten(knoten)) return;
  double* block = matrix + grafdiagonaladresse(knoten);
  for (int i = 3; i < 6; ++i)
    for (int j = 3; j <= i; ++j) block[i * (i + 1) / 2 + j] += H[i - 3][j - 3];
}

}  // namespace

bool hebelarm_dreht_sich(const int* kopplung) {
  return geometrisch_nichtlinear() && kopplung[1] == KOPPLUNG_RBE2 && kopplung[0] == mit_hebelarm;
}

bool hebelarme_drehen_sich() {
  return geometrisch_nichtlinear() &&
         ersten_suchen(kopplungs_anzahl(), [](int i) { return hebelarm_dreht_sich(kopplungen_lesen(i)); });
}

double verschiebung_am_hebelarm(const int* kopplung) {
  const auto [s, richtung, r, arm] = hebelarm_lesen(kopplung);
  double ableitung[3][3];
  const Vektor u = verschiebung(r) + direktorweg(arm, drehung(r), true, ableitung);
  return richtung == 0 ? u.x : richtung == 1 ? u.y : u.z;
}

double schritt_am_hebelarm(const int* kopplung) {
  const auto [s, richtung, r, arm] = hebelarm_lesen(kopplung);
  const Bewegung* schritt = &laufzustand.bewegungen[ersterknotenfreiheitsgrad(r)];
  const Vektor davor = vektor(knotenberechnungsgroessen(r) + knotenfreiheitsgradanzahl(r) + 3);
  const Vektor danach = davor + Vektor{schritt[3].schritt, schritt[4].schritt, schritt[5].schritt};
  double ableitung[3][3];
  const Vektor weg = direktorweg(arm, danach, true, ableitung) - direktorweg(arm, davor, true, ableitung);
  return schritt[richtung].schritt + (richtung == 0 ? weg.x : richtung == 1 ? weg.y : weg.z);
}

void hebelarme_drehen(double* matrix, const double* b) {
  constexpr Vektor achsen[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    int* k = kopplungen_lesen(i);
    if (!hebelarm_dreht_sich(k)) continue;
    const auto [s, richtung, r, arm] = hebelarm_lesen(k);
    double ableitung[3][3], H[3][3];
    direktorweg(arm, drehung(r), true, ableitung);
    for (int j = 0; j < 3; ++j) k[drehungen + 2 * j + 1] = float2integer(static_cast<float>(-ableitung[richtung][j]));
    direktorkruemmung(arm, drehung(r), -b[termfreiheitsgrad(k[abhaengiger])] * achsen[richtung], H);
    zu_drehungen_addieren(matrix, r, H);
  }
}

// ---- Distributing couplings

namespace {

// The moment that the forces on the coupled nodes make about their middle, with the arms at rest and those of now.
struct Momentvergleich {
  Vektor mitte_ruhe{}, mitte_jetzt{}, ruhe{}, jetzt{};
  double kraefte = 0;  // force times arm, whatever their direction
};

Momentvergleich mitte_bestimmen(const int* liste) {
  Momentvergleich m;
  for (int i = 3; i < liste[0]; i += 2) {
    const double gewicht = integer2float(liste[i + 1]);  // their sum is 1
    m.mitte_ruhe = m.mitte_ruhe + gewicht * knotenort(liste[i]);
    m.mitte_jetzt = m.mitte_jetzt + gewicht * (knotenort(liste[i]) + verschiebung(liste[i]));
  }
  return m;
}

void kraft_hinzufuegen(Momentvergleich& m, int term, double kraft) {
  constexpr Vektor achsen[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  const int knoten = term / 10, richtung = term % 10 - 1;
  if (richtung > 2) return;
  const Vektor arm = knotenort(knoten) - m.mitte_ruhe, jetzt = knotenort(knoten) + verschiebung(knoten) - m.mitte_jetzt;
  m.ruhe = m.ruhe + kraft * kreuzprodukt(arm, achsen[richtung]);
  m.jetzt = m.jetzt + kraft * kreuzprodukt(jetzt, achsen[richtung]);
  m.kraefte += std::abs(kraft) * laenge(arm);
}

}  // namespace

void verteilte_momente_messen(const double* b) {
  constexpr double nennenswert = 1e-3;  // of what the forces could do: a force through the middle leaves rounding
  auto& verlust = laufzustand.momentverlust;
  verlust = {};
  if (!geometrisch_nichtlinear()) return;
  std::vector<Momentvergleich> momente;
  std::vector<int> stelle(static_cast<std::size_t>(knoten_anzahl()) + 1, -1);  // by reference node
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_naht(m)) {
      stelle[mpcknoten_lesen(m)[1]] = static_cast<int>(momente.size());
      momente.push_back(mitte_bestimmen(mpcknoten_lesen(m)));
    }
  for (int i = 1; i <= kopplungs_anzahl() && !momente.empty(); ++i) {
    const int *k = kopplungen_lesen(i), m = stelle[k[abhaengiger] / 10];
    if (k[1] != KOPPLUNG_RBE3 || m < 0) continue;
    for (int j = 4; j < k[0]; j += 2)
      kraft_hinzufuegen(momente[m], k[j], -static_cast<double>(integer2float(k[j + 1])) * b[termfreiheitsgrad(k[abhaengiger])]);
  }
  for (int knoten = 1; knoten <= knoten_anzahl(); ++knoten) {
    if (stelle[knoten] < 0) continue;
    const Momentvergleich& m = momente[stelle[knoten]];
    const double anteil = punktprodukt(m.jetzt, m.ruhe) / punktprodukt(m.ruhe, m.ruhe);
    if (laenge(m.ruhe) > nennenswert * m.kraefte && anteil < verlust.anteil) verlust = {knoten, anteil};
  }
}

void verlorenes_moment_melden() {
  constexpr double spuerbar = 0.99;
  const auto& [knoten, anteil] = laufzustand.momentverlust;
  if (anteil > spuerbar) return;
  berechnung_fehler(WARNUNG,
                    std::string(moment_verloren) +
                        formatiert("\n am Knoten > %i < sind es noch %.0f Prozent. Mit *KINEMATIC drehen sich die Hebelarme mit",
                                   knotennummer_lesen(knoten), 100 * anteil));
}

}  // namespace korvex
