#include "couplings/hebelarme.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <span>
#include <vector>

#include "couplings/balkenreihen.h"
#include "couplings/mittelbewegung.h"
#include "couplings/mittelgruppe.h"
#include "couplings/zylinderlager.h"
#include "elements/direktor.h"
#include "mesh/rbe3.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// A rigid arm: {n, type, s and 1, r and -1, the rotations by which it turns and their factors}. They are those of r, or of s
// itself where that is led by a node that is held. Terms stand in the order of their nodes.
// In a joint s follows the place on a face instead of r (eigenen_hebel_suchen).
constexpr int abhaengiger = 2, erster_term = 4, mit_hebelarm = 11, drehungsworte = 6;

struct Hebelarm {
  int gedreht;    // the node with whose rotations it turns
  int drehungen;  // where these stand
  Vektor arm;     // at rest

  bool ist_drehung(int term) const { return term >= drehungen && term < drehungen + drehungsworte; }
};
using Hebelarme = std::vector<Hebelarm>;

double anteil(const int* kopplung, int term) { return -static_cast<double>(integer2float(kopplung[term + 1])); }

int richtung_lesen(const int* kopplung) { return kopplung[abhaengiger] % 10 - 1; }

// Above a sheet each of its nodes turns a part of the lever, and bends the way from there to the place below s.
//
//        s            u(s) = sum w u(k) + R(k) l(k) - l(k),   l(k) = w (s - p + (p - k) / 2)
//        |
//   k1---p---k2
Hebelarme arme_am_blech(const int* k) {
  Hebelarme arme;
  Vektor ort{};
  for (const Kopplungsterm& t : kopplungsterme(k))
    if (t.stelle % 10 == k[abhaengiger] % 10) ort = ort + t.anteil() * knotenort(t.knoten());
  for (int j = erster_term; j < k[0]; j += 2)
    if (k[j] % 10 == k[abhaengiger] % 10)
      arme.push_back(
          {k[j] / 10, j + 2, anteil(k, j) * (knotenort(k[abhaengiger] / 10) - 0.5 * ort - 0.5 * knotenort(k[j] / 10))});
  return arme;
}

// Where the rotations stand by which the arm turns, 0 = the record has none.
int drehungen_suchen(const int* k) {
  if (k[1] == KOPPLUNG_RBE2 && k[0] == mit_hebelarm) return k[erster_term] % 10 > 3 ? erster_term : erster_term + 2;
  return eigenen_hebel_suchen(k);
}

// None where the record has no lever that turns.
Hebelarme hebelarme_lesen(const int* k) {
  if (k[1] == KOPPLUNG_HEBEL_AM_BLECH) return arme_am_blech(k);
  const int drehungen = drehungen_suchen(k);
  if (!drehungen) return {};
  Hebelarm h{k[drehungen] / 10, drehungen, {}};
  for (const Kopplungsterm& t : kopplungsterme(k))
    if (t.stelle % 10 == k[abhaengiger] % 10)
      h.arm = h.arm + t.anteil() * (knotenort(k[abhaengiger] / 10) - knotenort(t.knoten()));
  return {h};
}

bool ist_hebelarm(const int* k) { return k[1] == KOPPLUNG_HEBEL_AM_BLECH || drehungen_suchen(k); }

double wert_bestimmen(const int* kopplung, Knotenstand stand) {
  if (mittelbewegung_dreht_sich(kopplung)) return mittelbewegung_bestimmen(kopplung, stand);
  if (kopplung[1] == KOPPLUNG_BALKENREIHE) return balkenfuss_bestimmen(kopplung, stand);
  if (kopplung[1] == KOPPLUNG_ZYLINDERLAGER) return zylinderlager_bestimmen(kopplung, stand);
  const Hebelarme arme = hebelarme_lesen(kopplung);
  double ableitung[3][3], wert = 0;
  for (const Hebelarm& h : arme)
    wert += komponente(direktorweg(h.arm, knotendrehung(h.gedreht, stand), true, ableitung), richtung_lesen(kopplung));
  for (int j = erster_term; j < kopplung[0]; j += 2) {
    const int k = kopplung[j] / 10, d = kopplung[j] % 10 - 1;
    if (std::ranges::none_of(arme, [j](const Hebelarm& h) { return h.ist_drehung(j); }))
      wert += anteil(kopplung, j) * komponente(d < 3 ? knotenweg(k, stand) : knotendrehung(k, stand), d % 3);
  }
  return wert;
}

void faktoren_anpassen(int* kopplung) {
  if (mittelbewegung_dreht_sich(kopplung)) return mittelbewegung_anpassen(kopplung);
  if (kopplung[1] == KOPPLUNG_BALKENREIHE) return balkenfuss_anpassen(kopplung);
  if (kopplung[1] == KOPPLUNG_ZYLINDERLAGER) return zylinderlager_anpassen(kopplung);
  const int richtung = richtung_lesen(kopplung);
  for (const auto& [gedreht, drehungen, arm] : hebelarme_lesen(kopplung)) {
    double ableitung[3][3];
    direktorweg(arm, knotendrehung(gedreht, JETZT), true, ableitung);
    for (int j = 0; j < 3; ++j) kopplung[drehungen + 2 * j + 1] = float2integer(static_cast<float>(-ableitung[richtung][j]));
  }
}

constexpr int geschwindigkeiten = 2, beschleunigungen = 3;  // sets of the node values

// How the end of an arm that turns evenly is drawn to its beginning.
double fliehbeschleunigung(const int* kopplung) {
  double H[3][3], summe = 0;
  for (const auto& [gedreht, drehungen, arm] : hebelarme_lesen(kopplung)) {
    const float* v = knotenberechnungsgroessen(gedreht) + geschwindigkeiten * knotenfreiheitsgradanzahl(gedreht) + 3;
    direktorkruemmung(arm, knotendrehung(gedreht, JETZT), modellachsen[richtung_lesen(kopplung)], H);
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) summe += H[i][j] * static_cast<double>(v[i]) * static_cast<double>(v[j]);
  }
  return summe;
}

// ---- What a force at the end of an arm adds to the matrix

// By node: the one whose rotations it has through rigid couplings, itself where there is none.
std::vector<int> drehende_knoten() {
  std::vector<int> drehender(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(drehender.begin(), drehender.end(), 0);
  for (int i = kopplungs_anzahl(); i > 0; --i)  // whoever depends on others comes before those
    if (const int* k = kopplungen_lesen(i); k[1] == KOPPLUNG_RBE2 && k[abhaengiger] % 10 > 3)
      drehender[k[abhaengiger] / 10] = drehender[k[erster_term] / 10];
  return drehender;
}

// The rotations of a node in its own block, a packed lower triangle.
void zu_drehungen_addieren(double* matrix, int knoten, const double (*H)[3]) {
  if (diagonalknoten(knoten)) return;
  double* block = matrix + grafdiagonaladresse(knoten);
  for (int i = 3; i < 6; ++i)
    for (int j = 3; j <= i; ++j) block[i * (i + 1) / 2 + j] += H[i - 3][j - 3];
}

void arm_versteifen(double* matrix, const int* kopplung, const Vektor& kraft, const std::vector<int>& drehender) {
  for (const auto& [gedreht, drehungen, arm] : hebelarme_lesen(kopplung)) {
    const Vektor drehung = knotendrehung(gedreht, JETZT);
    double H[3][3];
    if (const int k = drehender[gedreht]; folgt_mittelbewegung(k)) {
      arm_am_mittel_versteifen(matrix, k, arm + direktorweg(arm, drehung, true, H), kraft);
      continue;
    }
    direktorkruemmung(arm, drehung, -1 * kraft, H);
    zu_drehungen_addieren(matrix, gedreht, H);
  }
}

}  // namespace

void hebel_am_blech_merken(int mpc, int davor) {
  const int* liste = mpcknoten_lesen(mpc);
  std::map<int, double> gewichte;
  for (int i = 3; i < liste[0]; i += 2)
    if (const double gewicht = integer2float(liste[i + 1]); gewicht != 0) gewichte[liste[i]] += gewicht;
  kopplungen_kuerzen(davor);
  for (int c = 1; c <= 3; ++c) {
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_HEBEL_AM_BLECH, liste[1], c);
    for (const auto& [k, gewicht] : gewichte) {
      kopplungsterm_anfuegen(satz, k, c, -gewicht);
      for (int i = 4; i <= 6; ++i) kopplungsterm_anfuegen(satz, k, i, 0);
    }
    faktoren_anpassen(kopplungen_lesen(kopplung_speichern(satz)));
  }
}

bool hebelarm_dreht_sich(const int* kopplung) {
  return geometrisch_nichtlinear() && (mittelbewegung_dreht_sich(kopplung) || ist_hebelarm(kopplung) ||
                                       balkenfuss_dreht_sich(kopplung) || zylinderlager_dreht_sich(kopplung));
}

bool hebelarme_drehen_sich() {
  return geometrisch_nichtlinear() &&
         ersten_suchen(kopplungs_anzahl(), [](int i) { return hebelarm_dreht_sich(kopplungen_lesen(i)); });
}

void hebelarme_neu_lesen() {
  laufzustand.mittelbewegungen.reset();
  laufzustand.drehfuesse.reset();
  laufzustand.zylinderlager.reset();
}

double verschiebung_am_hebelarm(const int* kopplung) { return wert_bestimmen(kopplung, JETZT); }

double schritt_am_hebelarm(const int* kopplung) {
  return wert_bestimmen(kopplung, SCHRITTENDE) - wert_bestimmen(kopplung, SCHRITTBEGINN);
}

void hebelarme_beschleunigen() {
  if (!hebelarme_drehen_sich()) return;
  const auto werte = [](int knoten, int satz) {
    return knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten);
  };
  std::vector<char> neu(vektorlaenge());
  for (int i = kopplungs_anzahl(); i > 0; --i) {  // whoever leads comes later
    const std::span<const int> satz = zaehlfeld(kopplungen_lesen(i));
    const bool arm = ist_hebelarm(satz.data()), lager = zylinderlager_dreht_sich(satz.data());
    bool betroffen = arm || lager;
    if (!hebelarm_dreht_sich(satz.data()))
      for (const Kopplungsterm& t : kopplungsterme(satz.data())) betroffen |= neu[t.freiheitsgrad()] != 0;
    if (!betroffen) continue;
    std::vector<int> k(satz.begin(), satz.end());
    if (arm || lager) faktoren_anpassen(k.data());
    double a = arm ? fliehbeschleunigung(k.data()) : 0;
    if (lager) a = zylinderlager_kruemmung(k.data()) * std::pow(werte(k[4] / 10, geschwindigkeiten)[k[4] % 10 - 1], 2);
    for (std::size_t j = 4; j < k.size(); j += 2)
      a -= static_cast<double>(integer2float(k[j + 1]) * werte(k[j] / 10, beschleunigungen)[k[j] % 10 - 1]);
    werte(k[abhaengiger] / 10, beschleunigungen)[k[abhaengiger] % 10 - 1] = static_cast<float>(a);
    neu[termfreiheitsgrad(k[abhaengiger])] = 1;
  }
}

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
    const double f = kraft[termfreiheitsgrad(k[abhaengiger])];
    if (f == 0) continue;
    if (ist_hebelarm(k)) arm_versteifen(matrix, k, f * modellachsen[richtung], drehender);
    if (zylinderlager_dreht_sich(k)) zylinderlager_versteifen(matrix, k, f);
    for (const Kopplungsterm& t : kopplungsterme(k)) kraft[t.freiheitsgrad()] += t.anteil() * f;
  }
  mittelbewegungen_versteifen(matrix, kraft.data(), b);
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
    m.mitte_jetzt = m.mitte_jetzt + gewicht * (knotenort(liste[i]) + knotenweg(liste[i], JETZT));
  }
  return m;
}

void kraft_hinzufuegen(Momentvergleich& m, int term, double kraft) {
  const int knoten = term / 10, richtung = term % 10 - 1;
  if (richtung > 2) return;
  const Vektor arm = knotenort(knoten) - m.mitte_ruhe, jetzt = knotenort(knoten) + knotenweg(knoten, JETZT) - m.mitte_jetzt;
  m.ruhe = m.ruhe + kraft * kreuzprodukt(arm, modellachsen[richtung]);
  m.jetzt = m.jetzt + kraft * kreuzprodukt(jetzt, modellachsen[richtung]);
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
    for (const Kopplungsterm& t : kopplungsterme(k))
      kraft_hinzufuegen(momente[m], t.stelle, t.anteil() * b[termfreiheitsgrad(k[abhaengiger])]);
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
