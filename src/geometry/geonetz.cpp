/*
 * Keeps nodes, elements and front edges in three vectors that last for the whole run and are
 * shared by all callers, so they hold one meshing job at a time. Records refer to each other by
 * index counted from 1, which leaves 0 free for "none". Writers append and return the new index;
 * readers and changers go through satz(), which turns an index into a pointer or null. The rest
 * moves points into a component's place and prints the store as a keyword deck or record by
 * record.
 */
#include "geometry/geonetz.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "model/geometrie.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

struct Geoknoten {
  int nummer;
  float rs[2], xyz[3];
};
struct Geoelement {
  int ecken[4];
};
// anfang and ende are indices of nodes, vorige and naechste indices of other fronts.
struct Geofront {
  int anfang, ende, vorige, naechste;
};
std::vector<Geoknoten> knoten;
std::vector<Geoelement> elemente;
std::vector<Geofront> fronten;

template <class Satz>
int anfuegen(std::vector<Satz>& saetze, const Satz& satz) {
  // The size after appending is the index of the new record, as indices start at 1.
  saetze.push_back(satz);
  return static_cast<int>(saetze.size());
}

// Record i, null when there is none.
template <class Satz>
Satz* satz(std::vector<Satz>& saetze, int i) {
  // Index 0 and negative ones wrap to a huge unsigned number, so the one comparison below turns
  // them away together with those behind the last. The pointer holds only until the next append,
  // which may move the vector.
  const std::size_t platz = static_cast<std::size_t>(i) - 1;
  return platz < saetze.size() ? &saetze[platz] : nullptr;
}

}  // namespace

void geofronten_auf_null_setzen() { fronten.clear(); }
void geofelder_auf_null_setzen() {
  knoten.clear();
  elemente.clear();
  fronten.clear();
}
// Clearing keeps the memory for the next region; only flag 0 goes on and asks the vectors to give
// it back.
void geofelder_definieren(int flag) {
  geofelder_auf_null_setzen();
  if (flag) return;
  knoten.shrink_to_fit();
  elemente.shrink_to_fit();
  fronten.shrink_to_fit();
}

int geoknoten_anzahl() { return static_cast<int>(knoten.size()); }
int geoelement_anzahl() { return static_cast<int>(elemente.size()); }
int geofront_anzahl() { return static_cast<int>(fronten.size()); }

int geoknoten_schreiben(int nummer, const float* rs, const float* xyz) {
  return anfuegen(knoten, {nummer, {rs[0], rs[1]}, {xyz[0], xyz[1], xyz[2]}});
}
// Without a record i the outputs stay as they were, so callers who may ask for one should set them
// first.
void geoknoten_lesen(int i, int* nummer, float* rs, float* xyz) {
  const Geoknoten* k = satz(knoten, i);
  if (!k) return;
  *nummer = k->nummer;
  std::copy_n(k->rs, 2, rs);
  std::copy_n(k->xyz, 3, xyz);
}
void geoknoten_modifizieren(int i, int nummer, const float* rs, const float* xyz) {
  if (Geoknoten* k = satz(knoten, i)) *k = {nummer, {rs[0], rs[1]}, {xyz[0], xyz[1], xyz[2]}};
}

int geoelement_schreiben(int ecke1, int ecke2, int ecke3, int ecke4) {
  return anfuegen(elemente, {{ecke1, ecke2, ecke3, ecke4}});
}
void geoelement_lesen(int i, int* ecke1, int* ecke2, int* ecke3, int* ecke4) {
  const Geoelement* e = satz(elemente, i);
  if (!e) return;
  *ecke1 = e->ecken[0], *ecke2 = e->ecken[1], *ecke3 = e->ecken[2], *ecke4 = e->ecken[3];
}
void geoelement_modifizieren(int i, int ecke1, int ecke2, int ecke3, int ecke4) {
  if (Geoelement* e = satz(elemente, i)) *e = {{ecke1, ecke2, ecke3, ecke4}};
}

int geofront_schreiben(int anfang, int ende, int vorige, int naechste) {
  return anfuegen(fronten, {anfang, ende, vorige, naechste});
}
void geofront_lesen(int i, int* anfang, int* ende, int* vorige, int* naechste) {
  const Geofront* f = satz(fronten, i);
  if (!f) return;
  *anfang = f->anfang, *ende = f->ende, *vorige = f->vorige, *naechste = f->naechste;
}
void geofront_modifizieren(int i, int anfang, int ende, int vorige, int naechste) {
  if (Geofront* f = satz(fronten, i)) *f = {anfang, ende, vorige, naechste};
}
void georing_schreiben(int erster, int letzter) {
  // The nodes must be numbered without gaps. With an empty store, nodes 1 to 8 give front 1 from 1
  // to 2 with neighbours 8 and 2, and front 8 from 8 back to 1 with neighbours 7 and 1. Fronts
  // already there shift the neighbours by vor, so a second loop links only to itself.
  const int vor = geofront_anzahl(), n = letzter - erster + 1;
  for (int i = 0; i < n; ++i)
    geofront_schreiben(erster + i, erster + (i + 1) % n, vor + 1 + (i + n - 1) % n, vor + 1 + (i + 1) % n);
}

void geoknoten_koordinatensystem_wechseln(float* punkt, const float* lage) {
  // Copied first, because the loop overwrites punkt while it still needs all three old values.
  // With x axis (0, 1, 0) and origin (5, 0, 0), the point (2, 0, 0) comes to (5, 2, 0).
  const double p[] = {punkt[0], punkt[1], punkt[2]};
  for (int d = 0; d < 3; ++d)
    punkt[d] = static_cast<float>(p[0] * lage[d] + p[1] * lage[3 + d] + p[2] * lage[6 + d] + lage[9 + d]);
}

bool randknoten_koordinatensystem_wechsel(const int* flaeche, float* lage) {
  const int bauteil = ersten_suchen(geometrie_anzahl(), [=](int i) {
    return geometrietyp_lesen(i) == GEOMETRIE_BAUTEIL && geometrie_bauteilnummer_lesen(i) == flaeche[2];
  });
  const int* satz = bauteil ? geometrie_lesen(bauteil) : nullptr;
  // Word 4 of a component's record is the place of its axes. Where it is 0, or the component has
  // no record, lage stays untouched.
  if (!satz || !satz[4]) return false;
  std::transform(satz + satz[4], satz + satz[4] + lagewerte, lage, integer2float);
  return true;
}

int geonetz_ausgeben(const std::string& pfad) {
  Ausgabedatei datei;
  if (!datei_oeffnen(datei, pfad)) return 0;
  datei_schreiben(datei, "*HEADING\n Flaechenvernetzung\n");
  if (!knoten.empty()) datei_schreiben(datei, "*NODE, NSET=ALL\n");
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    const float* p = satz(knoten, i)->xyz;
    datei_schreiben(datei, formatiert(" %8i, %14.6f, %14.6f, %14.6f\n", i, p[0], p[1], p[2]));
  }
  if (!fronten.empty()) datei_schreiben(datei, "*ELEMENT, ELSET=FRONTEN, TYPE=T3D2\n");
  for (int i = 1; i <= geofront_anzahl(); ++i)
    datei_schreiben(datei, formatiert(" %8i, %8i, %8i\n", i, satz(fronten, i)->anfang, satz(fronten, i)->ende));
  // The number of corners stands in the keyword line, so quadrilaterals and triangles go out in
  // two passes. Elements keep their index in the store as number, which leaves gaps within each
  // pass.
  for (const bool viereck : {true, false}) {
    bool erstes = true;
    for (int i = 1; i <= geoelement_anzahl(); ++i) {
      const int* k = satz(elemente, i)->ecken;
      if ((k[3] != 0) != viereck) continue;
      // True once per pass: the keyword line comes before the first element of its kind, and is
      // left out when there is none.
      if (std::exchange(erstes, false))
        datei_schreiben(datei, formatiert("*ELEMENT, ELSET=FLAECHEN, TYPE=S%i\n", viereck ? 4 : 3));
      datei_schreiben(datei, formatiert(" %8i, %8i, %8i, %8i", i, k[0], k[1], k[2]));
      datei_schreiben(datei, viereck ? formatiert(", %8i\n", k[3]) : "\n");
    }
  }
  if (!fronten.empty()) datei_schreiben(datei, "*SOLID SECTION, ELSET=FRONTEN\n");
  if (!elemente.empty()) datei_schreiben(datei, "*SHELL SECTION, ELSET=FLAECHEN\n");
  return datei_schliessen(datei);
}

void geoknotendaten_ausgeben(int i) {
  if (const Geoknoten* k = satz(knoten, i))
    std::printf(" GEOKNOTEN: %i NUMMER: %i RR: %.8f %.8f XYZ: %.4f %.4f %.4f\n", i, k->nummer, k->rs[0], k->rs[1], k->xyz[0],
                k->xyz[1], k->xyz[2]);
}
void geoelementdaten_ausgeben(int i) {
  if (const Geoelement* e = satz(elemente, i))
    std::printf(" GEOELEMENT: %i NUMMER: 0 KNT: %i %i %i %i\n", i, e->ecken[0], e->ecken[1], e->ecken[2], e->ecken[3]);
}
void geofrontdaten_ausgeben(int i) {
  if (const Geofront* f = satz(fronten, i))
    std::printf(" GEOFRONT: %i KNOTEN: %i %i NACHBARN: %i %i\n", i, f->anfang, f->ende, f->vorige, f->naechste);
}

}  // namespace korvex
