/*
 * Collects from properties and elements which physics each node carries and how many degrees of
 * freedom it needs, then replaces these counts, in the same field, by consecutive global numbers.
 * Elements other than point masses go first, then guide nodes, point masses and temperatures; each
 * step builds on what the earlier ones left in the node fields, so their order is fixed. Flow
 * faces are turned and further nodes marked after the numbering. The wall distances are a separate
 * step that needs the node graph and spreads through it from the wall nodes.
 */
#include "analysis/knotenphysik.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "analysis/lasten.h"
#include "analysis/loeserwahl.h"
#include "elements/stroemung.h"
#include "elements/strukturelement.h"
#include "elements/waerme.h"
#include "mesh/fuehrungsknoten.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int reine_physik = PHYSIK_STRUKTUR | PHYSIK_FLUID | PHYSIK_TEMPERATUR;
// These share one word with the physics of the node, so they are added with physik_ergaenzen,
// which keeps the bits already there.
constexpr int designknoten = 0x40, knoten_3d_flaeche = 0x20;

int elementphysik(int element) {
  const int physik = propertyphysik_lesen(elementproperty_lesen(element)) & reine_physik;
  // An element without a thermal degree of freedom drops the temperature bit even if its property
  // has it, so it gives its nodes no temperature.
  return waermefreiheitsgrade(elementtyp_lesen(element)) ? physik : physik & ~PHYSIK_TEMPERATUR;
}
void physik_ergaenzen(int knoten, int bits) { knotenphysik_schreiben(knoten, knotenphysik_lesen(knoten) | bits); }

std::span<const int> elementknoten(int element) { return zaehlinhalt(elementknoten_lesen(element)); }

// A property counts here even if no element uses it.
int modellphysik_bestimmen() {
  int physik = 0;
  for (int p = 1; p <= property_anzahl(); ++p) {
    const int bits = propertyphysik_lesen(p) & reine_physik;
    physik |= bits;
    if ((bits & PHYSIK_STRUKTUR) && (bits & PHYSIK_FLUID))
      berechnung_fehler(FEHLER, formatiert(" Die Property > %s < darf nicht gleichzeitig\n"
                                           " Struktur- und Fluideigenschaften besitzen",
                                           propertyname(p)));
  }
  return physik;
}

// Flow nodes carry u, v, w, p, then k and omega, then the free surface. A temperature comes behind them all, whichever of the
// elements at the node conducts.
int freiheitsgrade_pro_knoten(int typ, int physik) {
  // Structure goes before flow. Pure heat conduction yields 0, because its one degree of freedom
  // is added later by temperaturen_anhaengen.
  if (physik & PHYSIK_STRUKTUR) return strukturfreiheitsgrade(typ) == 6 ? 6 : 3;
  return physik & PHYSIK_FLUID ? stroemungsfreiheitsgrade(typ) : 0;
}

// At a node the physics bits add up, while of the counts the largest wins. A point mass in the
// second round therefore cannot shrink what an element or a guide node has set.
void elementphysik_verteilen(bool punktmassen) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if ((elementtyp_lesen(e) == E_PUNKTMASSE) != punktmassen) continue;
    const int physik = elementphysik(e), anzahl = freiheitsgrade_pro_knoten(elementtyp_lesen(e), physik);
    for (int k : elementknoten(e)) {
      physik_ergaenzen(k, physik);
      *knotenfreiheitsgrad(k) = std::max(*knotenfreiheitsgrad(k), anzahl);
    }
  }
}

// Must follow all the maxima and precede the numbering. Added earlier, a solid's 3 + 1 = 4 would
// vanish in the 6 of a shell at the same node, and the temperature would have no place.
void temperaturen_anhaengen() {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (temperaturknoten(k)) ++*knotenfreiheitsgrad(k);
}

// One that carries only a point mass is free, too: the mass alone would keep the coupled nodes from turning. Masses come
// after this.
void fuehrungsknoten_ausstatten() {
  std::vector<char> gehalten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // Point masses have not been distributed yet, so any physics here comes from another kind of
  // element.
  for (int k = 1; k <= knoten_anzahl(); ++k) gehalten[k] = knotenphysik_lesen(k) != 0;
  const std::vector<int> freiheitsgrade = fuehrungsknoten_bestimmen(gehalten);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int anzahl = freiheitsgrade[k];
    if (anzahl == 0) continue;
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
    *knotenfreiheitsgrad(k) = anzahl;
  }
}

// Turns the counts into first numbers in place: counts 3, 0, 6 become 1, 4, 4, and the next free
// number is 10. A node without degrees of freedom thus has the same number as its successor, and
// the difference between neighbours gives the count back.
void freiheitsgrade_nummerieren() {
  // Wider than int, so that the sum itself cannot overflow before the check below the loop.
  long long naechster = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int anzahl = *knotenfreiheitsgrad(k);
    *knotenfreiheitsgrad(k) = static_cast<int>(naechster);
    naechster += anzahl;
  }
  if (naechster > 0x7FFFFFFF) {
    berechnung_fehler(FEHLER, " Das Modell hat mehr als 2147483646 Freiheitsgrade");
    naechster = 1;
  }
  // The end mark, one more than the number of degrees of freedom.
  zusatzknoten_schreiben(-1, static_cast<int>(naechster));
}

// Plane flow meshes must be drawn counter-clockwise. Returns true when the element's normal points to -z.
bool stroemungsflaeche_pruefen(int element) {
  const std::span<const int> knoten = elementknoten(element);
  const int ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  float x[4], y[4], z[4], normale[3];
  for (int i = 0; i < ecken; ++i) {
    const float* xyz = knotenkoordinaten(knoten[i]);
    x[i] = xyz[0], y[i] = xyz[1], z[i] = xyz[2];
  }
  flaechennormale_bestimmen(1, ecken, x, y, z, normale);
  // One face tilted against the xy plane by more than about 0.8 degrees is enough to set the
  // parameter for the whole model.
  if (std::abs(normale[2]) < 0.9999f) parameter_schreiben(22, 1);
  return normale[2] < 0;
}

void stroemungsflaechen_ausrichten() {
  std::vector<char> umgedreht(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e);
    int* knoten = elementknoten_lesen(e);
    // The check comes last because it can set parameter 22: only flow faces without mid-edge nodes
    // may do that.
    if (!ist_schale(typ) || hat_kantenmitten(typ) || !(elementphysik(e) & PHYSIK_FLUID) || !stroemungsflaeche_pruefen(e))
      continue;
    // Place 0 holds the number of nodes, so the corners start at 1. A quadrilateral 1 2 3 4
    // becomes 1 4 3 2, a triangle 1 2 3 becomes 1 3 2; the first corner stays.
    std::swap(knoten[2], knoten[elementgestalt(typ).ecken]);
    umgedreht[e] = 1;
  }
  if (fluid_3d_flaechen()) {
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (fluidknoten(k)) physik_ergaenzen(k, knoten_3d_flaeche);
    return;
  }
  // The edges of a turned element count the other way round.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    int* wand = randbedingungen_lesen(i);
    // Only a positive target is an element number and may index umgedreht.
    if (wand[RW_TYP] != R_WAND || wand[RW_ZIEL] <= 0 || !umgedreht[wand[RW_ZIEL]]) continue;
    // In a quadrilateral, edge 1 becomes 4 and edge 2 becomes 3, so the wall stays at the same two
    // nodes.
    wand[RW_STELLE] = elementgestalt(elementtyp_lesen(wand[RW_ZIEL])).ecken + 1 - wand[RW_STELLE];
  }
}

template <class F>
void elemente_der_property(int property, F f) {
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementproperty_lesen(e) == property) f(e);
}

template <class F>
void bedingungen_vom_typ(int typ, F f) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == typ) f(randbedingungen_lesen(i));
}

// Beams first get -1 as a mark for no optimisation; those whose property is to be optimised then
// get the radius of their cross section as the starting value.
void balkenradien_vorgeben() {
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN) *element_optimierungsradius(e) = -1.f;
  bedingungen_vom_typ(R_RADIUSOPTIMIERUNG, [](const int* b) {
    const float radius = static_cast<float>(querschnitt_lesen(b[3]).radius);  // 0, no beam: the check of the input says so
    elemente_der_property(b[3], [&](int e) { *element_optimierungsradius(e) = radius; });
  });
}

void rotierende_knoten_kennzeichnen() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    // Asks the property directly, since elementphysik lets only the bits of reine_physik through.
    if (!(propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_NUR_DRUCK)) continue;
    for (int k : elementknoten(e))
      if (fluidknoten(k)) physik_ergaenzen(k, ROTIERENDERKNOTEN);
  }
}

// Walls as far as they are known: for each node its nearest wall node, 0 = not reached.
std::vector<int> wandknoten_bestimmen(std::vector<int>& wandknoten) {
  std::vector<int> schicht;
  bedingungen_vom_typ(R_WAND, [&](const int* b) {
    for (int e : zielelemente(b)) {
      int seite[5] = {0};
      seitenknoten_bestimmen(e, b[RW_STELLE], seite);
      for (int k : zaehlinhalt(seite)) {
        *knoten_wandabstand(k) = integer2float(b[RW_WERT]);
        // A wall node is its own nearest wall node. That is the seed from which the search hands
        // wall nodes on.
        wandknoten[k] = k;
      }
    }
  });
  // Collected from the field and not while walking the walls, so a node shared by several wall
  // faces enters the layer once.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (wandknoten[k]) schicht.push_back(k);
  return schicht;
}

}  // namespace

void knotenphysik_und_knotenfreiheitsgrade_bestimmen() {
  if (fehler_anzahl()) return;
  debug("  Knotenphysik und Knotenfreiheitsgrade bestimmen");
  wortsinn_freigeben();
  // The field still holds global numbers if this has run before, and the maxima would take them
  // for counts.
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    knotenphysik_schreiben(k, 0);
    *knotenfreiheitsgrad(k) = 0;
  }
  const int physik = modellphysik_bestimmen();
  if (physik & PHYSIK_TEMPERATUR) parameter_schreiben(P_TEMPERATUR_DEFINIERT, 1);
  elementphysik_verteilen(false);
  if (physik & PHYSIK_STRUKTUR) fuehrungsknoten_ausstatten();
  elementphysik_verteilen(true);
  temperaturen_anhaengen();
  freiheitsgrade_nummerieren();
  loeser_vorbelegen(physik);
  if (physik & PHYSIK_FLUID) stroemungsflaechen_ausrichten();
  if (topologie_optimierung())
    bedingungen_vom_typ(R_TOPOLOGIEOPTIMIERUNG, [](const int* b) {
      elemente_der_property(b[4], [](int e) {
        for (int k : elementknoten(e)) physik_ergaenzen(k, designknoten);
      });
    });
  if (radius_optimierung()) balkenradien_vorgeben();
  rotierende_knoten_kennzeichnen();
  temperatur_optimierung_zuordnen();
}

void temperatur_optimierung_zuordnen() {
  if (temperatur_definiert() || topologie_optimierung()) debug("  Felder fuer Temperatur und Topologieoptimierung definieren");
  if (temperatur_definiert()) {
    temperatur_dimensionieren(knoten_anzahl());
    bedingungen_vom_typ(R_TEMPERATUR, [](const int* b) {
      // Prescribed temperatures start at their value at time 0: a value of 80 with an amplitude of
      // 0.5 there gives 40.
      const float anfang = amplitudenwert_bestimmen(0, b[RW_AMPLITUDE]);
      for (int k : zielknoten(b)) *knotentemperatur(k) = integer2float(b[RW_WERT]) * anfang;
    });
    haengende_temperaturen_bestimmen();
  }
  if (topologie_optimierung()) {
    optimierung_dimensionieren(knoten_anzahl());
    // Full density is the default. Nodes of design properties then take the start value of their
    // condition, and where two such properties meet, the later condition wins.
    for (int k = 1; k <= knoten_anzahl(); ++k) *knotenoptimierung(k) = 1.f;
    bedingungen_vom_typ(R_TOPOLOGIEOPTIMIERUNG, [](const int* b) {
      elemente_der_property(b[4], [&](int e) {
        for (int k : elementknoten(e)) *knotenoptimierung(k) = integer2float(b[3]);
      });
    });
  }
}

// The distance travels from the walls inwards, one layer of the node graph at a time: each node asks the neighbours that
// are already reached for their wall nodes and keeps the nearest.
void komega_wandabstand_bestimmen() {
  if (!turbulenz() || fehler_anzahl()) return;
  constexpr float ohne_wand = 1e9f;
  // Nodes that no path in the graph joins to a wall keep this value.
  for (int k = 1; k <= knoten_anzahl(); ++k) *knoten_wandabstand(k) = ohne_wand;
  std::vector<int> wandknoten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<int> schicht = wandknoten_bestimmen(wandknoten), naechste;
  std::vector<char> vorgemerkt(wandknoten.size());
  // The neighbours of node k stand in feld from zeiger[k] up to, but not including, zeiger[k + 1].
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  for (; !schicht.empty(); schicht.swap(naechste)) {
    naechste.clear();
    for (int k : schicht)
      for (int j = zeiger[k]; j < zeiger[k + 1]; ++j) {
        const auto nachbar = static_cast<std::size_t>(feld[j]);
        // Without the second mark, a node with several neighbours in the layer would be listed
        // several times.
        if (wandknoten[nachbar] || vorgemerkt[nachbar]) continue;
        vorgemerkt[nachbar] = 1;
        naechste.push_back(feld[j]);
      }
    // Wall nodes are stored at once, so later nodes of the same layer can already ask earlier
    // ones.
    for (int k : naechste) {
      float abstand = 1e9f;
      int wand = 0;
      for (int j = zeiger[k]; j < zeiger[k + 1]; ++j) {
        const int kandidat = wandknoten[feld[j]];
        // The straight distance to the wall node itself, not a sum along the edges. With
        // candidates 0.3 and 0.2 away, 0.2 stays. A neighbour not yet reached yields the present
        // minimum and so changes nothing.
        const float d = kandidat ? punktabstand(knotenkoordinaten(k), knotenkoordinaten(kandidat)) : abstand;
        if (d < abstand) abstand = d, wand = kandidat;
      }
      *knoten_wandabstand(k) = abstand;
      wandknoten[k] = wand;
    }
  }
}

}  // namespace korvex
