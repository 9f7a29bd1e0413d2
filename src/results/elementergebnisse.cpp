/*
 * Collects stresses at output points and the radii of beams, and writes them as blocks of rows
 * into the result file. binaere_elementergebnisse picks the elements and goes through the layers
 * from the lowest up, shrinking the list to those that still have stresses. For each layer the
 * rows are counted beforehand, then a callback fills them piece by piece on several threads. The
 * values come from elementspannungen_bestimmen, which hands each element to the routine for its
 * kind.
 */
#include "results/elementergebnisse.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "elements/balken.h"
#include "elements/schale.h"
#include "elements/schale_solid.h"
#include "elements/stab.h"
#include "elements/strukturelement.h"
#include "elements/volumen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "results/antwortfelder.h"

namespace korvex {

namespace {

constexpr int spannungswerte = 7;  // six stresses and the first strain

int elementtyp(int element) { return std::abs(elementtyp_lesen(element)); }
// Three-dimensional elements without structural degrees of freedom have no stresses and don't
// count.
bool ist_solid(int typ) { return elementgestalt(typ).dimension == 3 && strukturfreiheitsgrade(typ) > 0; }

// Bars, beams and solids appear in layer 1 alone, shells in as many layers as they have.
bool hat_spannungen(int schicht, const Ausgabepaar& paar) {
  const int typ = elementtyp(paar.index);
  if (ist_schale(typ)) return elementschichten(paar.index) >= schicht;
  return schicht == 1 && (typ == E_STAB || typ == E_BALKEN || (ist_solid(typ) && paar.nummer > 0));
}

// The list must not be empty, since the block's name is formed from its first and last element.
Bofkopf elementkopf(int schluessel, const std::vector<Ausgabepaar>& liste, long long zeilen, float zeit) {
  const Ergebnisgroesse& groesse = *ergebnisgroesse(schluessel);
  return {.schluessel = schluessel,
          .zeilen = zeilen,
          .woerter = groesse.ort + groesse.werte,
          .titel = groesse.titel,
          .zeit = zeit,
          .name = bof_elementliste(liste.front().index, liste.back().index),
          .schritt = ausgabeschritt()};
}

// Output points from this one on: element number, the point's node number or 0, and the values.
void punktzeilen(int feld, int art, int schicht, int punkt, int anzahl, const Ausgabepaar& paar, int* zeile, int woerter) {
  // Room for 27 points of 12 values, so no caller may ask for more points at once.
  float werte[groesste_punktzahl * elementergebnis_woerter];
  elementspannungen_bestimmen(art, schicht, punkt, paar.index, werte, anzahl);
  for (int p = 0; p < anzahl; ++p, zeile += woerter) {
    zeile[0] = paar.nummer;
    // The node list has its count in word 0, so a point counted from 1 is directly the index of
    // its node.
    zeile[1] = art == AP_ELEMENTKNOTEN ? knotennummer_lesen(elementknoten_lesen(paar.index)[punkt + p]) : 0;
    for (int i = 0; i < spannungswerte; ++i) {
      // The row still holds what the previous field left there, as float bits in an integer. In
      // field 0 that content is ignored for the strain; later fields join it as a root of squares,
      // 3 and 4 giving 5.
      const float wert = werte[p * elementergebnis_woerter + i], bisher = integer2float(zeile[2 + i]);
      const float dehnung = feld ? std::hypot(bisher, wert) : wert;  // not squared
      zeile[2 + i] = float2integer(i < 6 ? feldwert(feld, bisher, wert) : dehnung);
    }
  }
}

bool spannungsblock_schreiben(int art, int schicht, const std::vector<Ausgabepaar>& liste, float zeit, const std::string& datei) {
  // Running sums: elements with 8 and 4 points give 0, 8, 12, the last being the number of rows.
  std::vector<long long> start(liste.size() + 1);  // row of each element's first point
  for (std::size_t i = 0; i < liste.size(); ++i) start[i + 1] = start[i] + ausgabepunkt_anzahl(art, liste[i].index);
  const Bofkopf kopf = elementkopf(EB_ELEMENTSPANNUNG, liste, start.back(), zeit);
  return bof_block_schreiben(datei, kopf, [&](long long erste, int anzahl, int* woerter) {
    // The loop over the fields stands outside the parallel one, because a later field builds on
    // the rows the earlier one has filled.
    jedes_feld([&](int feld) {
      parallel_schleife(erste, erste + anzahl - 1, 256, [&](long long von, long long bis) {
        // The last element that starts at or before this row. With starts 0, 8, 12, row 8 belongs
        // to the second element and row 6 to the first. Elements without points share their start
        // with the next one and are passed over.
        std::size_t i = static_cast<std::size_t>(std::upper_bound(start.begin(), start.end(), von) - start.begin()) - 1;
        for (long long zeile = von; zeile <= bis; zeile = start[++i]) {
          // A thread's range may begin or end inside an element. From row 6 on, the first element
          // above contributes its points 7 and 8.
          const int punkt = static_cast<int>(zeile - start[i]) + 1,
                    punkte = static_cast<int>(std::min(bis + 1, start[i + 1]) - zeile);
          // The buffer begins at row `erste` of the block, not at row 0.
          punktzeilen(feld, art, schicht, punkt, punkte, liste[i], woerter + (zeile - erste) * kopf.woerter, kopf.woerter);
        }
      });
    });
  });
}

bool radienblock_schreiben(const std::vector<Ausgabepaar>& liste, float zeit, const std::string& datei) {
  const Bofkopf kopf = elementkopf(EB_BALKENRADIUS, liste, static_cast<long long>(liste.size()), zeit);
  return bof_block_schreiben(datei, kopf, [&](long long erste, int anzahl, int* woerter) {
    for (int i = 0; i < anzahl; ++i, woerter += kopf.woerter) {
      const Ausgabepaar& paar = liste[erste + i];
      float radius;
      balkenradien_zuweisen(paar.index, &radius);
      woerter[0] = paar.nummer;
      // A radius belongs to the whole element, so the place of the node number stays 0.
      woerter[1] = 0;
      woerter[2] = float2integer(radius);
    }
  });
}

}  // namespace

void elementspannungen_bestimmen(int art, int schicht, int punkt, int element, float* werte, int anzahl) {
  const int typ = elementtyp(element);
  // Cleared before the choice below, so that a type no branch takes leaves zeros.
  std::fill_n(werte, anzahl * elementergebnis_woerter, 0.f);
  if (ist_schale(typ)) return schale_elementergebnisse(art, schicht, punkt, element, werte, anzahl);
  if (ist_solid(typ))
    return (ist_solid_als_schale(element) ? solid_als_schale_elementergebnisse : solid_elementergebnisse)(art, punkt, element,
                                                                                                          werte, anzahl);
  // Bars and beams are worked out point by point, while the shell and solid routines above take
  // the whole run of points.
  for (int p = 0; p < anzahl; ++p, werte += elementergebnis_woerter) {
    if (typ == E_STAB) zugstab_elementergebnisse(art, punkt + p, element, werte);
    if (typ == E_BALKEN) balken_elementergebnisse(art, punkt + p, element, werte);
  }
}

void balkenradien_zuweisen(int element, float* werte) {
  const bool optimiert = elementtyp(element) == E_BALKEN && radius_optimierung();
  // The stored radius is only looked up for beams under radius optimisation; a negative one
  // becomes 0.
  werte[0] = optimiert ? std::max(*element_optimierungsradius(element), 0.f) : 0.f;
}

int ausgabepunkt_anzahl(int art, int element) {
  const int typ = elementtyp(element);
  // Stands before the test for structure, so the middle counts as one point for every type.
  if (art == AP_MITTELPUNKT) return 1;
  if (strukturfreiheitsgrade(typ) == 0 || elementgestalt(typ).dimension == 0) return 0;
  // Line elements are reported at their nodes even if integration points are asked for.
  if (art == AP_ELEMENTKNOTEN || elementgestalt(typ).dimension == 1) return elementgestalt(typ).knoten;
  return elementgestalt(typ).punkte;
}

int elementschichten(int element) {
  if (!ist_schale(elementtyp(element))) return 1;
  const int property = elementproperty_lesen(element);
  if (property == 0) return 0;
  // One material through the thickness gives a lower and an upper surface. Otherwise each entry of
  // the layup has two of its own, so three entries make 6.
  return propertymaterial_lesen(property) >= 1 ? 2 : 2 * static_cast<int>(lagen_lesen(property).size());
}

std::vector<Ausgabepaar> ausgabeelemente(int elementset) {
  std::vector<Ausgabepaar> liste;
  // Without a set the loop runs over the element indices themselves; a member list has its count
  // in word 0.
  const int* mitglieder = elementset ? elementsetelement_lesen(elementset) : nullptr;
  const int anzahl = mitglieder ? mitglieder[0] : element_anzahl();
  liste.reserve(static_cast<std::size_t>(anzahl));
  for (int i = 1; i <= anzahl; ++i) {
    const int element = mitglieder ? mitglieder[i] : i;
    // The first node decides for the whole element.
    const int knoten = elementknoten_lesen(element)[1];
    if (strukturknoten(knoten)) liste.push_back({elementnummer_lesen(element), element});
  }
  ausgabepaare_sortieren(liste);
  return liste;
}

int schicht_anzahl(const std::vector<Ausgabepaar>& elemente) {
  int schichten = 1;
  for (const Ausgabepaar& paar : elemente) schichten = std::max(schichten, elementschichten(paar.index));
  return schichten;
}

long long dimension_der_elementergebnisse_bestimmen(int schicht, int art, std::vector<Ausgabepaar>& elemente) {
  // Elements are removed for good, so the layers must be asked for in ascending order. A solid is
  // gone from layer 2 on, a shell with two layers from layer 3 on.
  std::erase_if(elemente, [&](const Ausgabepaar& paar) { return !hat_spannungen(schicht, paar); });
  long long punkte = 0;
  for (const Ausgabepaar& paar : elemente) punkte += ausgabepunkt_anzahl(art, paar.index);
  return punkte;
}

bool binaere_elementergebnisse(int elementset, int art, int groessen, float zeit, const std::string& datei) {
  const std::vector<Ausgabepaar> alle = ausgabeelemente(elementset);
  // Nothing to write is no failure, and the block heads below need at least one element.
  if (alle.empty()) return true;
  // The stress blocks shrink their own copy; the radii need the full list afterwards.
  std::vector<Ausgabepaar> liste = alle;
  const int schichten = groessen >> EG_SPANNUNG & 1 ? schicht_anzahl(liste) : 0;
  for (int schicht = 1; schicht <= schichten && dimension_der_elementergebnisse_bestimmen(schicht, art, liste) > 0; ++schicht)
    if (!spannungsblock_schreiben(art, schicht, liste, zeit, datei)) return false;
  return !(groessen >> EG_BALKENRADIUS & 1) || radienblock_schreiben(alle, zeit, datei);
}

}  // namespace korvex
