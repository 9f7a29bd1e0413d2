/*
 * Spreads the movement of the structure over the nodes of the flow by means of a coarse mesh.
 * Once, fsi_hintergrundnetz_erzeugen fills a box around the flow with two triangles or six
 * tetrahedra, inserts the coupled fluid nodes and stores for each fluid node its coarse element
 * and local coordinates. After that, fsi_hintergrundknoten_anpassen moves the coarse nodes with
 * the structure and interpolates displacement and velocity between them. The corners of the box
 * have no condition and rest, so the movement fades towards them. The mesh generator keeps its own
 * global fields, in use between tetfelder_definieren(1) and tetfelder_definieren(0).
 */
#include "flow/fsi_hintergrundnetz.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "mesh/delaunay.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "platform/datei.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// Not 0, so that the node is built into the coarse mesh; netz_uebernehmen turns it into 0, which
// means no movement.
constexpr int ruhend = -1;  // a coupled node without a condition of its own

// By node: its condition, `ruhend`, or 0 for those that only follow.
std::vector<int> kopplungsknoten_bestimmen() {
  // Entry 0 stays 0 and serves the corners of the box, written with node number 0. A condition for
  // a single node wins over a node set in either order.
  std::vector<int> art(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_FSI_KNOTENSET)
      for (const int k : zielknoten(b))
        if (int& a = art[k]; a == 0) a = ruhend;
    if (b[RW_TYP] == R_FSI_KNOTEN) art[b[RW_ZIEL]] = i;
  }
  return art;
}

// What fills the box: corners 1 to 4 below and 5 to 8 above, each time round.
constexpr std::array<int, 4> tetraeder[] = {{1, 2, 3, 7}, {1, 3, 4, 7}, {1, 4, 8, 7}, {1, 8, 5, 7}, {1, 5, 6, 7}, {1, 6, 2, 7}};
// Places in a tetrahedron's corner list. The order must be that of the four neighbours given to
// tetelement_schreiben.
constexpr int tetraederflaechen[4][3] = {{0, 1, 2}, {1, 0, 3}, {2, 1, 3}, {0, 2, 3}};

// Compares sorted corner numbers, so the direction round a face doesn't matter. Takes an element
// from 0 but returns it from 1, with 0 for the outside: face 3 of element 0 has corners 1, 3, 7,
// as has face 1 of element 1, so the result is 2.
int nachbar_bestimmen(int element, int flaeche) {
  const auto ecken = [](int e, int f) {
    std::array<int, 3> k;
    for (int i = 0; i < 3; ++i) k[i] = tetraeder[e][tetraederflaechen[f][i]];
    std::ranges::sort(k);
    return k;
  };
  for (int e = 0; e < 6; ++e)
    for (int f = 0; f < 4; ++f)
      if (e != element && ecken(e, f) == ecken(element, flaeche)) return e + 1;
  return 0;
}

constexpr double flach = 1e-6;  // of the box
bool ist_eben(const Kasten& k) { return k.oben.z - k.unten.z < flach * k.diagonale(); }

Kasten stroemungskasten() {
  constexpr double erweiterung = 0.05;  // on each side, of the length
  Kasten k;
  for (int i = 1; i <= knoten_anzahl(); ++i)
    if (fluidknoten(i)) k.aufnehmen(knotenort(i));
  // Keeps coupled nodes at the rim of the flow off the resting corners of the box. A flow of 10 x
  // 2 x 0 gets margins of 0.5, 0.1 and 0: z is not widened below, or ist_eben would no longer see
  // a plane flow.
  Vektor rand = erweiterung * (k.oben - k.unten);
  for (double* breite : {&rand.x, &rand.y})  // a plane flow that doesn't lie parallel to both is a sheet in space
    if (*breite < flach * k.diagonale()) *breite = erweiterung * k.diagonale();
  return {k.unten - rand, k.oben + rand};
}

void kasten_fuellen(const Kasten& k) {
  const auto ecken_schreiben = [&](double z) {
    tetknoten_schreiben(0, k.unten.x, k.unten.y, z);
    tetknoten_schreiben(0, k.oben.x, k.unten.y, z);
    tetknoten_schreiben(0, k.oben.x, k.oben.y, z);
    tetknoten_schreiben(0, k.unten.x, k.oben.y, z);
  };
  if (ist_eben(k)) {
    ecken_schreiben(0);
    // Both triangles share the diagonal from corner 1 to 3, their third edge, and name each other
    // there; 0 marks an outer edge.
    tetelement_schreiben(1, 2, 3, 0, 0, 0, 2, 0);
    tetelement_schreiben(3, 4, 1, 0, 0, 0, 1, 0);
    return;
  }
  // Below first, then above: the numbers in `tetraeder` count the corners in this order.
  ecken_schreiben(k.unten.z);
  ecken_schreiben(k.oben.z);
  for (int e = 0; e < 6; ++e)
    tetelement_schreiben(tetraeder[e][0], tetraeder[e][1], tetraeder[e][2], tetraeder[e][3], nachbar_bestimmen(e, 0),
                         nachbar_bestimmen(e, 1), nachbar_bestimmen(e, 2), nachbar_bestimmen(e, 3));
}

// Triangles are made at z = 0.
void auf_hoehe_bringen(double z) {
  for (int i = 1; i <= tetknoten_anzahl(); ++i) {
    int k = 0;
    double p[3];
    tetknoten_lesen(i, &k, p);
    // bezug_suchen compares all three coordinates, so the triangles must lie at the height of the
    // flow.
    p[2] = z;
    tetknotenkoordinaten_korrigieren(i, p);
  }
}

// Adds the shares of one condition and subtracts those of the other, node by node, so their order
// doesn't matter. Node 3 with share 1 against node 4 with share 1 leaves 1 and -1: different. Two
// resting nodes leave nothing and count as equal.
bool bewegen_sich_gleich(int art1, int art2) {
  constexpr double gerundet = 1e-3;
  std::map<int, double> unterschied;  // of their shares of each node of the structure; those that stay have none
  for (const auto& [art, vorzeichen] : {std::pair(art1, 1), {art2, -1}}) {
    const int* b = art > 0 ? randbedingungen_lesen(art) : nullptr;
    for (int i = 6; b && i + 1 <= b[0]; i += 2) unterschied[b[i]] += vorzeichen * static_cast<double>(integer2float(b[i + 1]));
  }
  return std::ranges::all_of(unterschied, [](const auto& u) { return std::abs(u.second) < gerundet; });
}

// Looks at smaller numbers alone, as kopplungsknoten_einbauen goes upwards and has dealt with
// those before.
int am_selben_ort(int knoten, const std::vector<int>& art, double groesse) {
  return ersten_suchen(knoten - 1, [&](int k) {
    return art[k] != 0 && fluidknoten(k) && laenge(knotenort(k) - knotenort(knoten)) < flach * groesse;
  });
}

// On both sides of a thin part the flow has nodes at the same places: one of them tells the mesh how both move.
void kopplungsknoten_einbauen(const std::vector<int>& art, int form, double groesse) {
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k) || art[k] == 0) continue;
    const Vektor ort = knotenort(k);
    const double punkt[] = {ort.x, ort.y, ort.z};
    if (tetknoten_einbauen(form, k, punkt) == 0) continue;
    const int anderer = am_selben_ort(k, art, groesse);
    // A refused node is no error if one at its place already carries the same movement.
    if (anderer && bewegen_sich_gleich(art[k], art[anderer])) continue;
    berechnung_fehler(
        FEHLER,
        formatiert("Der Fluidknoten > %i < kann nicht in das Hintergrundnetz fuer die FSI-Kopplung eingbaut werden",
                   knotennummer_lesen(k)) +
            (anderer ? formatiert("\nAm selben Ort bewegt sich der Knoten > %i < anders: *CFSI nennt fuer beide dieselben Knoten",
                                  knotennummer_lesen(anderer))
                     : ""));
  }
}

void netz_uebernehmen(const std::vector<int>& art) {
  fsi_hintergrundknotenfeld_dimensionieren(tetknoten_anzahl());
  for (int i = 1; i <= tetknoten_anzahl(); ++i) {
    int k = 0;
    double p[3];
    tetknoten_lesen(i, &k, p);
    fsi_hintergrundknoten_schreiben(i, std::max(0, art[k]), static_cast<float>(p[0]), static_cast<float>(p[1]),
                                    static_cast<float>(p[2]));
  }
  fsi_hintergrundelementfeld_dimensionieren(tetelement_anzahl());
  for (int e = 1; e <= tetelement_anzahl(); ++e) {
    int k[4];
    tetelement_lesen(e, &k[0], &k[1], &k[2], &k[3]);
    fsi_hintergrundelement_schreiben(e, k[0], k[1], k[2], k[3]);
  }
}

// ---- The place of a node in the coarse mesh

struct Bezug {
  int element = 0;
  float lokal[3] = {}, abstand = kein_abstand;
};

// The nearest element, of several the first.
Bezug bezug_suchen(int knoten) {
  Bezug b;
  const float* p = knotenkoordinaten(knoten);
  for (int e = 1; e <= fsi_hintergrundelement_anzahl() && b.abstand > 0; ++e) {
    // A fourth corner of 0 marks a triangle.
    const int *ecken = fsi_hintergrundelementknoten_lesen(e), n = ecken[3] ? 4 : 3;
    float x[5] = {p[0]}, y[5] = {p[1]}, z[5] = {p[2]}, ausserhalb = 0;
    for (int i = 0; i < n; ++i) {
      const float* ort = fsi_hintergrundknotenkoordinaten(ecken[i]);
      x[i + 1] = ort[0], y[i + 1] = ort[1], z[i + 1] = ort[2];
    }
    // The largest overshoot along a single axis is never more than the true distance, so an
    // element passed over by it can't be nearer.
    for (const float* c : {x, y, z})
      ausserhalb = std::max({ausserhalb, *std::min_element(c + 1, c + n + 1) - c[0], c[0] - *std::max_element(c + 1, c + n + 1)});
    if (ausserhalb >= b.abstand) continue;
    float lokal[3] = {}, abstand, ebene;
    if (n == 3)
      mpcwerte_im_dreieck_berechnen(x, y, z, lokal, &abstand, &ebene);
    else
      mpcwerte_im_tetraeder_berechnen(x, y, z, lokal, &abstand);
    if (!(abstand < b.abstand)) continue;
    mpcwerte_begrenzen(n == 3 ? 3 : 6, lokal);
    b = {e, {lokal[0], lokal[1], lokal[2]}, abstand};
  }
  return b;
}

void knoten_zuweisen(double groesse) {
  constexpr double hoechstens = 1e-4;  // beside its element, of the box
  fsi_knotenkopplungen_dimensionieren(knoten_anzahl());
  std::vector<float> abstand(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // Threads share no entry, each writing those of its own nodes. Distances are collected and
  // judged afterwards, so errors come from one thread and in node order.
  parallel_schleife(1, knoten_anzahl(), 64, [&](long long von, long long bis) {
    for (int k = static_cast<int>(von); k <= bis; ++k) {
      if (!fluidknoten(k)) continue;
      const Bezug b = bezug_suchen(k);
      fsi_knotenkopplungen_schreiben(k, b.element, b.lokal[0], b.lokal[1], b.lokal[2]);
      abstand[k] = b.abstand;
    }
  });
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (static_cast<double>(abstand[k]) > hoechstens * groesse)
      berechnung_fehler(FEHLER,
                        formatiert("Dem Knoten > %i < kann kein Hintergrundelement zugeordnet werden", knotennummer_lesen(k)));
}

void fsi_hintergrunddaten_ausgeben(int art) {
  const std::string log = korvex_protokolldatei();
  // Replaces the last four characters: modell.log becomes modell_tet.inp.
  if (parameter_lesen(P_FSI_NETZ_AUSGEBEN)) tetnetz_ausgeben(art, log.substr(0, log.size() - 4) + "_tet.inp");
}

// ---- Its movement

struct Bewegter {
  Vektor weg{}, geschwindigkeit{};
};

Bewegter hintergrundbewegung(int knoten) {
  Bewegter b;
  const int randbedingung = fsi_hintergrundrandbedingungsnummer_lesen(knoten);
  if (randbedingung == 0) return b;
  const int* satz = randbedingungen_lesen(randbedingung);
  // From field 6 on the record holds pairs: a node of the structure and its weight, a float kept
  // in the bits of an int. Displacements of 4 and 8 with weights 0.25 and 0.75 give 7.
  for (int i = 6; i + 1 <= satz[0]; i += 2) {
    const double gewicht = static_cast<double>(integer2float(satz[i + 1]));
    const Vektor u = vektor(knotenverschiebungen(satz[i]));
    b.weg = b.weg + gewicht * u;
    // Change since the step began over its length: from 0.2 to 0.3 in 0.05 gives 2. A static run
    // has no such velocity and keeps 0.
    if (!stationaer())
      b.geschwindigkeit =
          b.geschwindigkeit + gewicht / static_cast<double>(schrittweite()) * (u - vektor(knotenaltwerte(satz[i])));
  }
  return b;
}

}  // namespace

void fsi_hintergrundnetz_erzeugen() {
  if (!fsi_kopplung() || fehler_anzahl()) return;
  const Zeitmessung zeit(ZEIT_VORBEREITUNG);
  debug("Beginn FSI-Hintergrundnetz erzeugen");
  const std::vector<int> art = kopplungsknoten_bestimmen();
  const Kasten kasten = stroemungskasten();
  const int form = ist_eben(kasten) ? 2 : 3;
  tetfelder_definieren(1);
  kasten_fuellen(kasten);
  kopplungsknoten_einbauen(art, form, kasten.diagonale());
  if (form == 2) auf_hoehe_bringen(kasten.unten.z);
  // Has to come before tetfelder_definieren(0); knoten_zuweisen then works on the copy.
  netz_uebernehmen(art);
  fsi_hintergrunddaten_ausgeben(form);
  tetfelder_definieren(0);
  debug("Ende FSI-Hintergrundnetz erzeugen");
  debug("Beginn Knoten FSI-Hintergrundnetz zuweisen");
  knoten_zuweisen(kasten.diagonale());
  debug("Ende Knoten FSI-Hintergrundnetz zuweisen");
}

void fsi_hintergrundknoten_anpassen() {
  if (!fsi_kopplung() || keine_fsi_verschiebungskopplung()) return;
  std::vector<Bewegter> bewegung(static_cast<std::size_t>(fsi_hintergrundknoten_anzahl()) + 1);
  for (int i = 1; i <= fsi_hintergrundknoten_anzahl(); ++i) bewegung[i] = hintergrundbewegung(i);
  auto& s = laufzustand.stroemung;
  // Starts from zero in each call: the displacements are total ones, so repeated calls don't add
  // up.
  s.netzweg.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  s.netzgeschwindigkeit.assign(s.netzweg.size(), {});
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    int element = 0;
    float l[3];
    fsi_knotenkopplungen_lesen(k, &element, &l[0], &l[1], &l[2]);
    const int* ecken = fsi_hintergrundelementknoten_lesen(element);
    // Linear shape functions, with sum 1: local coordinates 0.2, 0.3, 0 give 0.5, 0.2, 0.3, 0. For
    // a triangle the third coordinate has to be 0, since it lowers the first weight while the
    // fourth is not used.
    const double gewichte[] = {1 - static_cast<double>(l[0] + l[1] + l[2]), l[0], l[1], l[2]};
    for (int i = 0; i < (ecken[3] ? 4 : 3); ++i) {
      const Bewegter& b = bewegung[ecken[i]];
      const auto n = static_cast<std::size_t>(k);
      s.netzweg[n] = s.netzweg[n] + gewichte[i] * b.weg;
      s.netzgeschwindigkeit[n] = s.netzgeschwindigkeit[n] + gewichte[i] * b.geschwindigkeit;
    }
  }
}

}  // namespace korvex
