#include "elements/schale_normalen.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "elements/schale_punkt.h"
#include "elements/strukturelement.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// 0 where no shell is.
int erste_gruppe_lesen(int knoten) {
  const std::vector<int>& erste = laufzustand.schalennormalen.erste_gruppe;
  return knoten < static_cast<int>(erste.size()) ? erste[knoten] : 0;
}

// The group of the node that fits a unit normal, whichever way either of them points.
int gruppe_suchen(int knoten, const Vektor& n) {
  const std::vector<Normalengruppe>& gruppen = laufzustand.schalennormalen.gruppen;
  int g = erste_gruppe_lesen(knoten);
  while (g && std::abs(punktprodukt(gruppen[g].summe, n)) < glatte_kante * laenge(gruppen[g].summe)) g = gruppen[g].naechste;
  return g;
}

void normale_hinzufuegen(int knoten, const Vektor& n) {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  int g = gruppe_suchen(knoten, n);
  if (!g) {
    g = static_cast<int>(gruppen.size());
    gruppen.push_back({{}, erste_gruppe[knoten]});
    erste_gruppe[knoten] = g;
  }
  Vektor& summe = gruppen[g].summe;
  summe = summe + (punktprodukt(summe, n) < 0 ? -1 : 1) * n;
}

// What a coupling does to the rotations that it names. Ties follow their surface, and an equation of one node is a support: these
// only pass on what turns one of their nodes. Where nodes turn far, a tie has to hold them to their surface: nothing else would
// stop their spin.
Drehungsteilnahme kopplungsteilnahme(const int* kopplung) {
  bool ein_knoten = true;
  for (int j = 2; j < kopplung[0]; j += 2) {
    const int k = kopplung[j] / 10;
    if (kopplung[j] % 10 > 3 && laufzustand.schalennormalen.drehung[k] == WIRD_GEDREHT) return WIRD_GEDREHT;
    ein_knoten = ein_knoten && k == kopplung[2] / 10;
  }
  const bool folgt = kopplung[1] == KOPPLUNG_RBE3 && !geometrisch_nichtlinear();
  return ein_knoten || folgt ? DREHT_GEKOPPELT : WIRD_GEDREHT;
}

// A support that holds rotations has no say in them, one that turns a node about the normal of its shell has.
bool dreht_um_normale(const int* b, int knoten) {
  for (int g = erste_gruppe_lesen(knoten); g; g = laufzustand.schalennormalen.gruppen[g].naechste) {
    const Vektor& n = laufzustand.schalennormalen.gruppen[g].summe;
    const double komponenten[] = {n.x, n.y, n.z};
    for (int i = 0; i < 3; ++i)
      if (b[RW_STELLE] >> (3 + i) & 1 && std::abs(komponenten[i]) > 1e-3 * laenge(n)) return true;
  }
  return false;
}

// Takes along only what the axes before it, at right angles to one another, don't hold yet.
void achse_hinzufuegen(std::vector<Vektor>& achsen, const Vektor& neue) {
  Vektor rest = neue;
  for (const Vektor& a : achsen) rest = rest - punktprodukt(a, rest) * a;
  if (laenge(rest) > 1e-3 * laenge(neue)) achsen.push_back(normiert(rest));
}

// About which axes supports hold a node that has shells: conditions, and equations of its rotations alone.
std::unordered_map<int, std::vector<Vektor>> gehaltene_achsen() {
  std::unordered_map<int, std::vector<Vektor>> gehalten;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG || !(b[RW_STELLE] >> 3 & 7)) continue;
    for (const int k : zielknoten(b))
      for (int j = 0; j < 3 && erste_gruppe_lesen(k); ++j)
        if (b[RW_STELLE] >> (3 + j) & 1) achse_hinzufuegen(gehalten[k], modellachsen[j]);
  }
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int *kopplung = kopplungen_lesen(i), knoten = kopplung[2] / 10;
    if (kopplung[1] < 0 || !erste_gruppe_lesen(knoten)) continue;
    Vektor achse{};
    int j = 2;
    for (; j < kopplung[0] && kopplung[j] / 10 == knoten && kopplung[j] % 10 > 3; j += 2)
      achse = achse + i2f(kopplung + j + 1) * modellachsen[kopplung[j] % 10 - 4];
    if (j >= kopplung[0]) achse_hinzufuegen(gehalten[knoten], achse);
  }
  return gehalten;
}

// Supports hold axes of the model, and a shell may lean from them. Then its tilt would give way to the support by a large spin,
// which costs nothing: a plane of symmetry would be a hinge. So such a node turns with its surface. Where an axis is the normal,
// or almost, the spin itself is held. At a fold each side holds the spin of the other.
void lehnende_knoten_binden() {
  constexpr double meint_den_spin = 0.9;
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  for (const auto& [knoten, achsen] : gehaltene_achsen()) {
    const auto& [n, weitere] = gruppen[erste_gruppe[knoten]];
    double anteil = 0;
    for (const Vektor& a : achsen) anteil += punktprodukt(n, a) * punktprodukt(n, a) / punktprodukt(n, n);
    if (!weitere && anteil < meint_den_spin) drehung[knoten] = WIRD_GEDREHT;
  }
}

void gedrehte_knoten_bestimmen() {
  std::vector<Drehungsteilnahme>& drehung = laufzustand.schalennormalen.drehung;
  drehung.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, DREHT_FREI);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN)
      for (int i = 1; i <= 2; ++i) drehung[elementknoten_lesen(e)[i]] = WIRD_GEDREHT;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_PUNKTLAST && b[RW_STELLE] > 3)
      for (const int k : zielknoten(b)) drehung[k] = WIRD_GEDREHT;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG && integer2float(b[RW_WERT]) != 0)
      for (const int k : zielknoten(b))
        if (dreht_um_normale(b, k)) drehung[k] = WIRD_GEDREHT;

  for (bool weiter = true; weiter;) {
    weiter = false;
    for (int i = 1; i <= kopplungs_anzahl(); ++i) {
      const int* kopplung = kopplungen_lesen(i);
      const Drehungsteilnahme teilnahme = kopplungsteilnahme(kopplung);
      for (int j = 2; j < kopplung[0]; j += 2) {
        Drehungsteilnahme& knoten = drehung[kopplung[j] / 10];
        if (kopplung[j] % 10 <= 3 || knoten >= teilnahme) continue;
        knoten = teilnahme;
        weiter = true;
      }
    }
  }
  lehnende_knoten_binden();
}

}  // namespace

Vektor gewoelbte_normale(int element, int stelle) {
  Schalenelement e;
  schalenknoten_lesen(element, &e);
  const Vektor n = flaechennormale(e, schalen_punkttabelle(e.anzahl, stelle ? an_den_knoten : 1), std::max(stelle - 1, 0));
  return normiert(n);
}

void schalennormalen_bestimmen() {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  erste_gruppe.clear();
  gruppen.assign(1, {});
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    if (erste_gruppe.empty()) erste_gruppe.resize(knoten_anzahl() + 1);
    Schalenelement e;
    Vektor normalen[8];
    schalenknoten_lesen(element, &e);
    eigene_normalen_bestimmen(e, normalen);
    for (int k = 0; k < e.anzahl; ++k) normale_hinzufuegen(e.knoten[k + 1], normalen[k]);
  }
  if (!erste_gruppe.empty()) gedrehte_knoten_bestimmen();
}

Vektor schalennormale(int knoten, const Vektor& eigene) {
  const int g = gruppe_suchen(knoten, eigene);
  if (!g) return eigene;
  const Vektor& summe = laufzustand.schalennormalen.gruppen[g].summe;
  return (punktprodukt(summe, eigene) < 0 ? -1 : 1) / laenge(summe) * summe;
}

bool schalenspin_ist_gebunden(int knoten) { return laufzustand.schalennormalen.drehung[knoten] == WIRD_GEDREHT; }

bool schalenspin_ist_frei(int knoten) {
  if (laufzustand.schalennormalen.drehung[knoten] != DREHT_FREI || (*knotenfixierung(knoten) >> 3 & 7) != 0) return false;
  const int g = erste_gruppe_lesen(knoten);
  return !g || !laufzustand.schalennormalen.gruppen[g].naechste;
}

}  // namespace korvex
