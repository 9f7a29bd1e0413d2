/*
 * Lets couplings with rigid arms follow large rotations, where fixed factors would stretch the
 * arm. The factors of the rotations are replaced by the derivative of the true path at the present
 * rotation, while displacements and steps are taken from the path itself. hebelarme_drehen renews
 * the factors, passes the forces from dependent to leading nodes and adds the stiffness that a
 * force on a turned arm causes; hebelarme_beschleunigen does the same for accelerations. Averaged
 * motions, beam rows and cylinder bearings have functions of their own, chosen by the kind of
 * coupling. The last part measures what distributing couplings lose because their arms stay at
 * rest, and warns.
 */
#include "solver/hebelarme.h"

#include <cmath>
#include <numbers>
#include <numeric>
#include <span>
#include <vector>

#include "elements/direktor.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/rbe3.h"
#include "model/vektor.h"
#include "solver/balkenreihen.h"
#include "solver/mittelbewegung.h"
#include "solver/mittelgruppe.h"
#include "solver/zylinderlager.h"

namespace korvex {

namespace {

// A rigid arm: {n, type, s and 1, r and -1, the rotations by which it turns and their factors}. They are those of r, or of s
// itself where that is led by a node that is held. Terms stand in the order of their nodes.
// In a joint s follows the place on a face instead of r (eigenen_hebel_suchen).
constexpr int abhaengiger = 2, erster_term = 4, mit_hebelarm = 11, drehungsworte = 6;

struct Hebelarm {
  int richtung;   // 0 to 2
  int gedreht;    // the node with whose rotations it turns
  int drehungen;  // where these stand
  Vektor arm;     // at rest

  // Three terms of two words each, compared by their place in the record.
  bool ist_drehung(int term) const { return term >= drehungen && term < drehungen + drehungsworte; }
};

// A record says that the sum of factor times value is 0, with factor 1 for the dependent term.
// Solved for that term, a factor of -1 becomes a share of 1.
double anteil(const int* kopplung, int term) { return -static_cast<double>(integer2float(kopplung[term + 1])); }

Hebelarm hebelarm_lesen(const int* k) {
  // The four terms are one shift and three rotations. If the node with the rotations comes first,
  // they start at 4 and the shift is at 10; otherwise the shift is at 4 and they start at 6.
  const int s = k[abhaengiger] / 10, drehungen_des_arms = k[erster_term] % 10 > 3 ? erster_term : erster_term + 2,
            drehungen = k[1] == KOPPLUNG_RBE2 ? drehungen_des_arms : eigenen_hebel_suchen(k);
  Hebelarm h{k[abhaengiger] % 10 - 1, k[drehungen] / 10, drehungen, {}};
  // Only terms in the direction of s count. A single leading node with share 1 gives s - r;
  // several on a face give the arm from their weighted place.
  for (int j = erster_term; j < k[0]; j += 2)
    if (k[j] % 10 == k[abhaengiger] % 10) h.arm = h.arm + anteil(k, j) * (knotenort(s) - knotenort(k[j] / 10));
  return h;
}

bool ist_hebelarm(const int* kopplung) {
  return (kopplung[1] == KOPPLUNG_RBE2 && kopplung[0] == mit_hebelarm) || eigenen_hebel_suchen(kopplung);
}

// The value of the dependent term from the finite rotation. An arm of 10 along x, turned by 90
// degrees about z, has its end moved by (-10, 10, 0); constant factors would give (0, 15.7, 0).
double wert_bestimmen(const int* kopplung, Knotenstand stand) {
  if (mittelbewegung_dreht_sich(kopplung)) return mittelbewegung_bestimmen(kopplung, stand);
  if (kopplung[1] == KOPPLUNG_BALKENREIHE) return balkenfuss_bestimmen(kopplung, stand);
  if (kopplung[1] == KOPPLUNG_ZYLINDERLAGER) return zylinderlager_bestimmen(kopplung, stand);
  const Hebelarm h = hebelarm_lesen(kopplung);
  double ableitung[3][3], wert = komponente(direktorweg(h.arm, knotendrehung(h.gedreht, stand), true, ableitung), h.richtung);
  for (int j = erster_term; j < kopplung[0]; j += 2) {
    const int k = kopplung[j] / 10, d = kopplung[j] % 10 - 1;
    // The rotations of the arm are left out here because direktorweg already contains them. Digits
    // 1 to 3 are shifts, 4 to 6 rotations.
    if (!h.ist_drehung(j)) wert += anteil(kopplung, j) * komponente(d < 3 ? knotenweg(k, stand) : knotendrehung(k, stand), d % 3);
  }
  return wert;
}

// Overwrites the record it is given. Who needs the stored coupling unchanged must pass a copy.
void faktoren_anpassen(int* kopplung) {
  if (mittelbewegung_dreht_sich(kopplung)) return mittelbewegung_anpassen(kopplung);
  if (kopplung[1] == KOPPLUNG_BALKENREIHE) return balkenfuss_anpassen(kopplung);
  if (kopplung[1] == KOPPLUNG_ZYLINDERLAGER) return zylinderlager_anpassen(kopplung);
  const auto [richtung, gedreht, drehungen, arm] = hebelarm_lesen(kopplung);
  double ableitung[3][3];
  direktorweg(arm, knotendrehung(gedreht, JETZT), true, ableitung);
  // Negative because the terms stand on the same side as the dependent one. An unturned arm of 10
  // along x has, in y, the derivative 10 for the turn about z, so the factor is -10.
  for (int j = 0; j < 3; ++j) kopplung[drehungen + 2 * j + 1] = float2integer(static_cast<float>(-ableitung[richtung][j]));
}

constexpr int geschwindigkeiten = 2, beschleunigungen = 3;  // sets of the node values

// How the end of an arm that turns evenly is drawn to its beginning.
double fliehbeschleunigung(const int* kopplung) {
  const auto [richtung, gedreht, drehungen, arm] = hebelarm_lesen(kopplung);
  // Behind the three shifts of the velocity set stand the angular velocities.
  const float* v = knotenberechnungsgroessen(gedreht) + geschwindigkeiten * knotenfreiheitsgradanzahl(gedreht) + 3;
  double H[3][3], summe = 0;
  direktorkruemmung(arm, knotendrehung(gedreht, JETZT), modellachsen[richtung], H);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) summe += H[i][j] * static_cast<double>(v[i]) * static_cast<double>(v[j]);
  // Second derivative of the path times velocity squared: an arm of 10 turning at 2 across its
  // length gives -10 * 2 * 2 = -40 along the arm.
  return summe;
}

// ---- What a force at the end of an arm adds to the matrix

// By node: the one whose rotations it has through rigid couplings, itself where there is none.
std::vector<int> drehende_knoten() {
  std::vector<int> drehender(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // Each node starts as its own leader. Going backwards settles leaders first: if 3 hangs on 2 and
  // 2 on 1, node 2 gets 1 and then node 3 gets 1 as well.
  std::iota(drehender.begin(), drehender.end(), 0);
  for (int i = kopplungs_anzahl(); i > 0; --i)  // whoever depends on others comes before those
    if (const int* k = kopplungen_lesen(i); k[1] == KOPPLUNG_RBE2 && k[abhaengiger] % 10 > 3)
      drehender[k[abhaengiger] / 10] = drehender[k[erster_term] / 10];
  return drehender;
}

// The rotations of a node in its own block, a packed lower triangle.
void zu_drehungen_addieren(double* matrix, int knoten, const double (*H)[3]) {
  // The block of such a node has no triangle that could take the coupled terms.
  if (diagonalknoten(knoten)) return;
  double* block = matrix + grafdiagonaladresse(knoten);
  for (int i = 3; i < 6; ++i)
    for (int j = 3; j <= i; ++j) block[i * (i + 1) / 2 + j] += H[i - 3][j - 3];
}

void arm_versteifen(double* matrix, const int* kopplung, const Vektor& kraft, const std::vector<int>& drehender) {
  const auto [richtung, gedreht, drehungen, arm] = hebelarm_lesen(kopplung);
  const Vektor drehung = knotendrehung(gedreht, JETZT);
  double H[3][3];
  // Where an averaged motion leads the rotations, they are no plain unknowns of one node; the
  // stiffness is then formed there, with the arm in its turned position.
  if (const int k = drehender[gedreht]; folgt_mittelbewegung(k))
    return arm_am_mittel_versteifen(matrix, k, arm + direktorweg(arm, drehung, true, H), kraft);
  // The force enters with a minus sign, as its work lowers the energy. A pull of 5 outwards on an
  // arm of 10 gives -5 * -10 = 50 and stiffens the turn; a push softens it.
  direktorkruemmung(arm, drehung, -1 * kraft, H);
  zu_drehungen_addieren(matrix, gedreht, H);
}

}  // namespace

bool hebelarm_dreht_sich(const int* kopplung) {
  return geometrisch_nichtlinear() && (mittelbewegung_dreht_sich(kopplung) || ist_hebelarm(kopplung) ||
                                       balkenfuss_dreht_sich(kopplung) || zylinderlager_dreht_sich(kopplung));
}

bool hebelarme_drehen_sich() {
  return geometrisch_nichtlinear() &&
         ersten_suchen(kopplungs_anzahl(), [](int i) { return hebelarm_dreht_sich(kopplungen_lesen(i)); });
}

// Drops the data kept for the three special kinds of coupling, which live in laufzustand beyond a
// single call.
void hebelarme_neu_lesen() {
  laufzustand.mittelbewegungen.reset();
  laufzustand.drehfuesse.reset();
  laufzustand.zylinderlager.reset();
}

double verschiebung_am_hebelarm(const int* kopplung) { return wert_bestimmen(kopplung, JETZT); }

double schritt_am_hebelarm(const int* kopplung) {
  // The difference of two finite positions. Factors hold for one position only, and multiplied by
  // the step they would let the arm grow.
  return wert_bestimmen(kopplung, SCHRITTENDE) - wert_bestimmen(kopplung, SCHRITTBEGINN);
}

void hebelarme_beschleunigen() {
  if (!hebelarme_drehen_sich()) return;
  const auto werte = [](int knoten, int satz) {
    return knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten);
  };
  // By degree of freedom: whether its acceleration has been renewed in this pass.
  std::vector<char> neu(vektorlaenge());
  for (int i = kopplungs_anzahl(); i > 0; --i) {  // whoever leads comes later
    const std::span<const int> satz = zaehlfeld(kopplungen_lesen(i));
    const bool arm = ist_hebelarm(satz.data()), lager = zylinderlager_dreht_sich(satz.data());
    bool betroffen = arm || lager;
    // A coupling without a turning arm is redone as well when something it depends on was renewed,
    // so that the change runs down a chain.
    for (std::size_t j = 4; satz[1] > 0 && !hebelarm_dreht_sich(satz.data()) && j < satz.size(); j += 2)
      betroffen |= neu[termfreiheitsgrad(satz[j])] != 0;
    if (!betroffen) continue;
    // A copy, so that the factors for the present position do not alter the stored coupling.
    std::vector<int> k(satz.begin(), satz.end());
    if (arm || lager) faktoren_anpassen(k.data());
    double a = arm ? fliehbeschleunigung(k.data()) : 0;
    // For a bearing the path depends on one leading term, the first: curvature times the square of
    // its velocity.
    if (lager) a = zylinderlager_kruemmung(k.data()) * std::pow(werte(k[4] / 10, geschwindigkeiten)[k[4] % 10 - 1], 2);
    // The remaining part is linear: the accelerations of the leading terms with their current
    // shares.
    for (std::size_t j = 4; j < k.size(); j += 2)
      a -= static_cast<double>(integer2float(k[j + 1]) * werte(k[j] / 10, beschleunigungen)[k[j] % 10 - 1]);
    werte(k[abhaengiger] / 10, beschleunigungen)[k[abhaengiger] % 10 - 1] = static_cast<float>(a);
    neu[termfreiheitsgrad(k[abhaengiger])] = 1;
  }
}

// Changes the stored couplings and adds to the matrix; b itself stays as it is. The factors of all
// couplings are renewed first, because the second loop hands the forces on with them.
void hebelarme_drehen(double* matrix, const double* b) {
  if (!hebelarme_drehen_sich()) return;
  mittelbewegungen_wenden();
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    if (!hebelarm_dreht_sich(kopplungen_lesen(i))) continue;
    if (zylinderlager_dreht_sich(kopplungen_lesen(i))) zylinderlager_wenden(i);
    faktoren_anpassen(kopplungen_lesen(i));
  }
  const std::vector<int> drehender = drehende_knoten();
  std::vector<double> kraft(b, b + vektorlaenge());  // with what the nodes have to hand on
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int *k = kopplungen_lesen(i), richtung = k[abhaengiger] % 10 - 1;
    // The loop runs forwards, so a node has received everything from those that hang on it before
    // its own force is used.
    const double f = kraft[termfreiheitsgrad(k[abhaengiger])];
    // Without a force an arm adds no stiffness and has nothing to hand on.
    if (k[1] < 0 || f == 0) continue;
    if (ist_hebelarm(k)) arm_versteifen(matrix, k, f * modellachsen[richtung], drehender);
    if (zylinderlager_dreht_sich(k)) zylinderlager_versteifen(matrix, k, f);
    // The transpose of the coupling: a force of 5 with the factor -1 adds 5 to the leading shift,
    // and with -10 a moment of 50 to the rotation.
    for (int j = 4; j < k[0]; j += 2) kraft[termfreiheitsgrad(k[j])] -= static_cast<double>(integer2float(k[j + 1])) * f;
  }
  // Comes last, since only after the loop does kraft hold what all dependent nodes have handed on.
  mittelbewegungen_versteifen(matrix, kraft.data(), b);
}

// ---- Distributing couplings

namespace {

// The moment that the forces on the coupled nodes make about their middle, with the arms at rest and those of now.
struct Momentvergleich {
  Vektor mitte_ruhe{}, mitte_jetzt{}, ruhe{}, jetzt{};
  double kraefte = 0;  // force times arm, whatever their direction
};

// In the list, nodes and weights alternate from place 3 on.
Momentvergleich mitte_bestimmen(const int* liste) {
  Momentvergleich m;
  for (int i = 3; i < liste[0]; i += 2) {
    const double gewicht = integer2float(liste[i + 1]);  // their sum is 1
    m.mitte_ruhe = m.mitte_ruhe + gewicht * knotenort(liste[i]);
    m.mitte_jetzt = m.mitte_jetzt + gewicht * (knotenort(liste[i]) + knotenweg(liste[i], JETZT));
  }
  return m;
}

void kraft_hinzufuegen(Momentvergleich& m, int term, double kraft) {
  const int knoten = term / 10, richtung = term % 10 - 1;
  // Moments applied directly have no arm and do not change with the position.
  if (richtung > 2) return;
  const Vektor arm = knotenort(knoten) - m.mitte_ruhe, jetzt = knotenort(knoten) + knotenweg(knoten, JETZT) - m.mitte_jetzt;
  m.ruhe = m.ruhe + kraft * kreuzprodukt(arm, modellachsen[richtung]);
  m.jetzt = m.jetzt + kraft * kreuzprodukt(jetzt, modellachsen[richtung]);
  m.kraefte += std::abs(kraft) * laenge(arm);
}

}  // namespace

// Keeps only the worst node in laufzustand.momentverlust, for verlorenes_moment_melden; it has to
// run before that.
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
    // m is the place of the sums for this reference node, or -1 where no distributing coupling is
    // measured.
    const int *k = kopplungen_lesen(i), m = stelle[k[abhaengiger] / 10];
    if (k[1] != KOPPLUNG_RBE3 || m < 0) continue;
    for (int j = 4; j < k[0]; j += 2)
      kraft_hinzufuegen(momente[m], k[j], -static_cast<double>(integer2float(k[j + 1])) * b[termfreiheitsgrad(k[abhaengiger])]);
  }
  for (int knoten = 1; knoten <= knoten_anzahl(); ++knoten) {
    if (stelle[knoten] < 0) continue;
    const Momentvergleich& m = momente[stelle[knoten]];
    // The part of the intended moment that still arrives, along its direction at rest. If the arms
    // have turned by 60 degrees under forces of fixed direction, it is 0.5.
    const double anteil = punktprodukt(m.jetzt, m.ruhe) / punktprodukt(m.ruhe, m.ruhe);
    // The size is tested first: where forces make no moment the quotient means nothing and is not
    // looked at.
    if (laenge(m.ruhe) > nennenswert * m.kraefte && anteil < verlust.anteil) verlust = {knoten, anteil};
  }
}

void verlorenes_moment_melden() {
  constexpr double spuerbar = 0.99;
  const auto& [knoten, anteil] = laufzustand.momentverlust;
  // Warns only from a loss of one percent on; a share of 0.9 is reported as 90 percent.
  if (anteil > spuerbar) return;
  berechnung_fehler(WARNUNG,
                    std::string(moment_verloren) +
                        formatiert("\n am Knoten > %i < sind es noch %.0f Prozent. Mit *KINEMATIC drehen sich die Hebelarme mit",
                                   knotennummer_lesen(knoten), 100 * anteil));
}

// Two conditions must meet: the node has turned by at least 5 degrees, and its rotation differs
// from that of the solids by more than 1e-3.
void ungenaue_neigung_melden() {
  constexpr double weit = 5 * std::numbers::pi / 180, spuerbar = 1e-3;
  if (!geometrisch_nichtlinear()) return;
  // Nodes count from 1, so 0 means that none was found. As groesste starts at the threshold, the
  // search for the maximum also filters out small deviations, and one warning names the worst
  // node.
  int schiefster = 0;
  double groesste = spuerbar;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int knoten = mpcknoten_lesen(m)[1];
    if (!steht_auf_solids(m) || laenge(knotendrehung(knoten, JETZT)) < weit) continue;
    if (const double winkel = abweichung_vom_mittel(m); winkel > groesste) groesste = winkel, schiefster = knoten;
  }
  if (schiefster)
    berechnung_fehler(WARNUNG, std::string(naht_neigt_sich_nicht) +
                                   formatiert("\n am Knoten > %i < haben sie sich weit gedreht, aber nicht genau mit diesen",
                                              knotennummer_lesen(schiefster)));
}

}  // namespace korvex
