#include "model/rbe3.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int verschiebungen = 7;  // their bits in a mask

int freiheitsgrade(int modus, int knoten) {
  if (modus == 0) return knoten_markieren(knoten, 0);
  return knotenfreiheitsgradanzahl(knoten) - (temperaturknoten(knoten) ? 1 : 0);
}

// The nodes that take part, with weights of the sum 1.
struct Rbe3knoten {
  int knoten, grade;
  double gewicht;
  Vektor arm;  // from the centre
};

std::vector<Rbe3knoten> knoten_auflisten(int modus, int* liste) {
  std::vector<Rbe3knoten> knoten;
  double summe = 0;
  for (int i = 3; i < liste[0]; i += 2)
    if (const int grade = freiheitsgrade(modus, liste[i]); grade > 0) {
      knoten.push_back({liste[i], grade, integer2float(liste[i + 1]), vektor(knotenkoordinaten(liste[i]))});
      summe += knoten.back().gewicht;
    }
  if (!(summe >= 0.00001)) return {};
  for (int i = 4; i <= liste[0]; i += 2) liste[i] = float2integer(static_cast<float>(integer2float(liste[i]) / summe));
  for (Rbe3knoten& k : knoten) k.gewicht /= summe;
  return knoten;
}

Vektor auf_mitte_beziehen(std::vector<Rbe3knoten>& knoten) {
  Vektor mitte{0, 0, 0};
  for (const Rbe3knoten& k : knoten) mitte = mitte + k.gewicht * k.arm;
  for (Rbe3knoten& k : knoten) k.arm = k.arm - mitte;
  return mitte;
}

struct Matrix3 {
  Vektor a, b, c;  // rows
};

Matrix3 traegheit(const std::vector<Rbe3knoten>& knoten) {
  Matrix3 m{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}};
  for (const auto& [knoten, grade, w, d] : knoten) {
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

// Share of the translations x, y and z of one node in the six motions of the reference node.
using Anteile = std::array<std::array<double, 3>, 6>;

Anteile anteile_bestimmen(const Rbe3knoten& k, const Matrix3& m, bool drehung, const Vektor& hebel) {
  constexpr Vektor achsen[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  Anteile anteile;
  for (std::size_t j = 0; j < 3; ++j) {
    Vektor theta{0, 0, 0};
    if (drehung) {
      const Vektor t = (1 / spatprodukt(m.a, m.b, m.c)) * kreuzprodukt(k.arm, achsen[j]);
      theta = t.x * kreuzprodukt(m.b, m.c) + t.y * kreuzprodukt(m.c, m.a) + t.z * kreuzprodukt(m.a, m.b);
    }
    const Vektor u = achsen[j] + kreuzprodukt(theta, hebel);
    const double werte[] = {u.x, u.y, u.z, theta.x, theta.y, theta.z};
    for (std::size_t i = 0; i < 6; ++i) anteile[i][j] = k.gewicht * werte[i];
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
    for (int j = 0; j < std::min(3, knoten[k].grade); ++j) {
      const double wert = anteile[k][i][static_cast<std::size_t>(j)];
      if (std::abs(wert) > grenze) kopplungsterm_anfuegen(satz, knoten[k].knoten, j + 1, -wert);
    }
  kopplung_speichern(satz);
}

std::string rbe3name(int mpc) {
  char name[recordpuffer] = {0}, flaeche[recordpuffer] = {0};
  mpcnamen_lesen(mpc, name, flaeche);
  return name;
}

}  // namespace

void rbe3_zu_kopplungen_umwandeln(int modus, int mpc) {
  int *liste = mpcknoten_lesen(mpc), maske = mpcfreiheitsgrad_lesen(mpc);
  if (liste[0] < 4) return;
  std::vector<Rbe3knoten> knoten = knoten_auflisten(modus, liste);
  if (knoten.empty()) return;
  const int referenz = liste[1], grade = freiheitsgrade(modus, referenz);
  const Vektor mitte = auf_mitte_beziehen(knoten);
  const Matrix3 m = traegheit(knoten);
  const double M[] = {m.a.x, m.a.y, m.a.z, m.b.x, m.b.y, m.b.z, m.c.x, m.c.y, m.c.z};
  const bool drehung = dreht_sich(m, knoten.size());
  // The nodes of a tied face always tell its rotation, also where the tied node sits on one of them and the others weigh
  // next to nothing.
  if (!drehung || !rbe3name(mpc).starts_with("RBE3_TIE_")) rang_der_rbe3matrix_kontrollieren(modus, mpc, liste, M, maske);

  const Vektor hebel = vektor(knotenkoordinaten(referenz)) - mitte;
  std::vector<Anteile> anteile;
  for (const Rbe3knoten& k : knoten) anteile.push_back(anteile_bestimmen(k, m, drehung, hebel));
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
  double A[9], V[9];
  std::transform(M, M + 9, A, [](double wert) { return wert + 0.00001; });
  jacobiverfahren(3, 0, A, V);
  const bool voll = std::min({std::abs(A[0]), std::abs(A[4]), std::abs(A[8])}) >= 0.1;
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

}  // namespace korvex
