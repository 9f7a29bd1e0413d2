#include "model/rbe3.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int verschiebungen = 7;  // their bits in a mask
constexpr double gerundet = 1e-6;

int freiheitsgrade(int modus, int knoten) { return modus == 0 ? knoten_markieren(knoten, 0) : bewegungsfreiheitsgrade(knoten); }

std::string rbe3name(int mpc) {
  char name[recordpuffer] = {0}, flaeche[recordpuffer] = {0};
  mpcnamen_lesen(mpc, name, flaeche);
  return name;
}

// The nodes that take part, with weights of the sum 1.
struct Rbe3knoten {
  int knoten, grade;
  double gewicht, drehgewicht;
  Vektor arm;  // from the centre
};

// A tied node has the weights of its place in a face: nothing at far nodes, less than that in curved faces. They tell where it
// moves. How it turns all nodes of the face tell, the near ones most.
void drehgewichte_einer_naht(std::vector<Rbe3knoten>& knoten) {
  constexpr double kleinstes = 1e-4;
  double summe = 0;
  for (Rbe3knoten& k : knoten) summe += k.drehgewicht = std::max(std::abs(k.gewicht), kleinstes);
  for (Rbe3knoten& k : knoten) k.drehgewicht /= summe;
}

std::vector<Rbe3knoten> knoten_auflisten(int modus, int* liste) {
  std::vector<Rbe3knoten> knoten;
  double summe = 0;
  for (int i = 3; i < liste[0]; i += 2)
    if (const int grade = freiheitsgrade(modus, liste[i]); grade > 0) {
      knoten.push_back({liste[i], grade, integer2float(liste[i + 1]), 0, knotenort(liste[i])});
      summe += knoten.back().gewicht;
    }
  if (!(summe >= 0.00001)) return {};
  if (std::abs(summe - 1) < gerundet) summe = 1;  // what a deck has from here stays as it is
  for (int i = 4; i <= liste[0]; i += 2) liste[i] = float2integer(static_cast<float>(integer2float(liste[i]) / summe));
  for (Rbe3knoten& k : knoten) k.drehgewicht = k.gewicht /= summe;
  return knoten;
}

Vektor mitte_bestimmen(const std::vector<Rbe3knoten>& knoten, double Rbe3knoten::*gewicht) {
  Vektor mitte{0, 0, 0};
  for (const Rbe3knoten& k : knoten) mitte = mitte + k.*gewicht * k.arm;
  return mitte;
}

struct Matrix3 {
  Vektor a, b, c;  // rows
};

Matrix3 traegheit(const std::vector<Rbe3knoten>& knoten) {
  Matrix3 m{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}};
  for (const auto& [knoten, grade, gewicht, w, d] : knoten) {
    const double q = punktprodukt(d, d);
    m.a = m.a + w * (Vektor{q, 0, 0} - d.x * d);
    m.b = m.b + w * (Vektor{0, q, 0} - d.y * d);
    m.c = m.c + w * (Vektor{0, 0, q} - d.z * d);
  }
  return m;
}

// Nodes on a line say nothing about a rotation around it.
bool dreht_sich(const Matrix3& m, std::size_t anzahl) {
  constexpr double kleinster = 0.00001, flach = 1e-7;
  const double spur = m.a.x + m.b.y + m.c.z;
  return anzahl >= 3 && std::min({m.a.x, m.b.y, m.c.z}) > kleinster * spur &&
         spatprodukt(m.a, m.b, m.c) > flach * spur * spur * spur;
}

// Where a node is tied to a shell, the shell's own rotations turn it; only about the normal, where a shell has none, the ways
// of its nodes do. On top of one of these nodes it is that node: the normal is 0.
//
//      .-x-.       The sheet beside it bends between their nodes, and so does the tie. A straight one would lock:
//    k1     k2       u(x) = sum w u(k) + 1/2 sum w theta(k) x (x - x(k))        x: the place below the tied node
struct Schalennaht {
  bool vorhanden;
  Vektor normale, ort;
};

Schalennaht schalennaht_bestimmen(const std::vector<Rbe3knoten>& knoten) {
  constexpr double daneben = 1e-5;
  if (knoten.size() < 3 || !std::ranges::all_of(knoten, [](const Rbe3knoten& k) { return k.grade == 6; })) return {};
  const Vektor ort = mitte_bestimmen(knoten, &Rbe3knoten::gewicht);
  if (std::ranges::any_of(knoten, [](const Rbe3knoten& k) { return std::abs(k.gewicht - 1) < daneben; })) return {true, {}, ort};
  const Vektor n = kreuzprodukt(knoten[1].arm - knoten[0].arm, knoten[2].arm - knoten[0].arm);
  return {true, 1 / laenge(n) * n, ort};
}

// Share of the six motions of one node in those of the reference node.
using Anteile = std::array<std::array<double, 6>, 6>;

Anteile anteile_bestimmen(const Rbe3knoten& k, const Matrix3& m, bool drehung, const Schalennaht& naht, const Vektor& hebel) {
  constexpr Vektor achsen[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  Anteile anteile;
  for (std::size_t j = 0; j < 6; ++j) {
    const Vektor achse = achsen[j % 3];
    Vektor theta{0, 0, 0}, weg{0, 0, 0};
    if (j < 3) {
      weg = k.gewicht * achse;
      const Vektor t = (drehung ? k.drehgewicht / spatprodukt(m.a, m.b, m.c) : 0) * kreuzprodukt(k.arm, achse);
      theta = t.x * kreuzprodukt(m.b, m.c) + t.y * kreuzprodukt(m.c, m.a) + t.z * kreuzprodukt(m.a, m.b);
      if (naht.vorhanden) theta = punktprodukt(theta, naht.normale) * naht.normale;
    } else if (naht.vorhanden) {
      theta = k.gewicht * (achse - punktprodukt(achse, naht.normale) * naht.normale);
      weg = 0.5 * kreuzprodukt(theta, naht.ort - k.arm);
    }
    const Vektor u = weg + kreuzprodukt(theta, hebel);
    const double werte[] = {u.x, u.y, u.z, theta.x, theta.y, theta.z};
    for (std::size_t i = 0; i < 6; ++i) anteile[i][j] = werte[i];
  }
  return anteile;
}

// Terms that do not count are left out. What counts is told by the largest one: with many nodes all are small.
void kopplung_schreiben(int referenz, std::size_t i, const std::vector<Rbe3knoten>& knoten, const std::vector<Anteile>& anteile) {
  constexpr double vernachlaessigbar = 0.00001;
  double groesster = 0;
  for (const Anteile& a : anteile)
    for (const double wert : a[i]) groesster = std::max(groesster, std::abs(wert));
  const double grenze = vernachlaessigbar * std::min(groesster, 1.);
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_RBE3, referenz, static_cast<int>(i) + 1);
  for (std::size_t k = 0; k < knoten.size(); ++k)
    for (int j = 0; j < std::min(6, knoten[k].grade); ++j) {
      const double wert = anteile[k][i][static_cast<std::size_t>(j)];
      if (std::abs(wert) > grenze) kopplungsterm_anfuegen(satz, knoten[k].knoten, j + 1, -wert);
    }
  kopplung_speichern(satz);
}

}  // namespace

bool ist_naht(int mpc) { return mpctyp_lesen(mpc) == MPC_RBE3 && rbe3name(mpc).starts_with(nahtname); }

void rbe3_zu_kopplungen_umwandeln(int modus, int mpc, int verlangte) {
  int *liste = mpcknoten_lesen(mpc), maske = mpcfreiheitsgrad_lesen(mpc) & verlangte;
  if (liste[0] < 4) return;
  std::vector<Rbe3knoten> knoten = knoten_auflisten(modus, liste);
  if (knoten.empty()) return;
  const int referenz = liste[1], grade = freiheitsgrade(modus, referenz);
  const bool naht = ist_naht(mpc);
  if (naht) drehgewichte_einer_naht(knoten);
  const Vektor hebel = knotenort(referenz) - mitte_bestimmen(knoten, &Rbe3knoten::gewicht);
  const Vektor drehpunkt = mitte_bestimmen(knoten, &Rbe3knoten::drehgewicht);
  for (Rbe3knoten& k : knoten) k.arm = k.arm - drehpunkt;
  const Matrix3 m = traegheit(knoten);
  const double M[] = {m.a.x, m.a.y, m.a.z, m.b.x, m.b.y, m.b.z, m.c.x, m.c.y, m.c.z};
  const bool drehung = dreht_sich(m, knoten.size());
  // The nodes of a tied face always tell its rotation, also where the tied node sits on one of them and the others weigh
  // next to nothing.
  if (!drehung || !naht) rang_der_rbe3matrix_kontrollieren(modus, mpc, liste, M, maske);

  const Schalennaht schale = naht ? schalennaht_bestimmen(knoten) : Schalennaht{};
  std::vector<Anteile> anteile;
  for (const Rbe3knoten& k : knoten) anteile.push_back(anteile_bestimmen(k, m, drehung, schale, hebel));
  for (int i = 0; i < std::min(6, grade); ++i)
    if (maske >> i & 1) kopplung_schreiben(referenz, static_cast<std::size_t>(i), knoten, anteile);
}

void rang_der_rbe3matrix_kontrollieren(int modus, int mpc, const int* knotenliste, const double* M, int& maske) {
  if (freiheitsgrade(modus, knotenliste[1]) <= 3 && maske > verschiebungen) {
    maske &= verschiebungen;
    berechnung_fehler(WARNUNG,
                      formatiert(" In der RBE3-Definition > %s < mit dem Fuehrungsknoten > %i < werden\n die Freiheitsgrade 4, 5 "
                                 "und 6 angebunden, der Fuehrungsknoten hat aber nur drei Freiheitsgrade",
                                 rbe3name(mpc), knotennummer_lesen(knotenliste[1])));
  }
  constexpr double linie = 1e-5;  // of the largest: a part in metres has the same shape as one in millimetres
  double A[9], V[9];
  std::copy_n(M, 9, A);
  jacobiverfahren(3, 0, A, V);
  const bool voll = std::abs(A[0]) > linie * std::abs(A[8]);
  if (voll || maske <= verschiebungen) return;
  maske &= verschiebungen;

  const int anzahl = knotenliste[0] / 2 - 1;
  std::string nummern;
  for (int i = 1; i <= std::min(anzahl, 3); ++i)
    nummern += formatiert(i > 1 ? ", %i" : "%i", knotennummer_lesen(knotenliste[1 + 2 * i]));
  berechnung_fehler(WARNUNG, formatiert(" Bei der RBE3-Definition > %s < liegen die\n Fuehrungsknoten > %s%s < auf\n"
                                        " im wesentlichen auf einer Linie, nur die Verschiebungen werden angebunden",
                                        rbe3name(mpc), nummern, anzahl > 3 ? ",..." : ""));
}

void freiheitsgrade_markieren() {
  marken_loeschen(speicher[KNOTEN]);
  for (const bool mit_drehung : {false, true})
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int typ = elementtyp_lesen(e);
      if (typ == E_PUNKTMASSE) continue;  // it keeps no node from turning
      if (mit_drehung != (typ == E_BALKEN || elementgestalt(typ).dimension == 2)) continue;
      for (const int k : zaehlfeld(elementknoten_lesen(e)).subspan(1)) knotensatz(k)[0] = mit_drehung ? 6 : 3;
    }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!knoten_markieren(k, 0)) knotensatz(k)[0] = 6;
}

}  // namespace korvex
