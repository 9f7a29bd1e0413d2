#include "checks/offene_naht.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string>
#include <vector>

#include "mesh/mpcgewichte.h"
#include "mesh/netzrand.h"
#include "mesh/oberflaechen.h"
#include "mesh/rbe3.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr float genau = 1e-3f;  // of the shortest edge of a face

bool ist_solid(int element) { return elementgestalt(elementtyp_lesen(element)).dimension == 3; }

bool hat_nachbarn(int element, int seite, const Knotenelemente& netz) {
  int ecken[5] = {};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, ecken);
  return gemeinsames_suchen(netz, ecken[1], ecken[ecken[0] - 1], [&](int anderes) {  // opposite corners have the fewest
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(anderes));
    return anderes != element && ist_solid(anderes) &&
           std::ranges::all_of(zaehlinhalt(ecken), [&](int k) { return std::ranges::find(knoten, k) != knoten.end(); });
  });
}

// Sheets, and the faces of solids that no other solid has, as element x 10 + side.
std::vector<int> freie_flaechen(const Knotenelemente& netz) {
  std::vector<int> seiten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension < 2 || !(strukturknoten(elementknoten_lesen(e)[1]) || temperaturknoten(elementknoten_lesen(e)[1])))
      continue;
    for (int s = 1; s <= seitenanzahl(e); ++s)
      if (gestalt.dimension == 2 || !hat_nachbarn(e, s, netz)) seiten.push_back(10 * e + s);
  }
  return seiten;
}

// Whether the node i of a seam (1 hangs, the others carry it) has any part in it: the seam names all corners of the face.
bool traegt(const int* paare, int i) {
  return std::abs(integer2float(paare[i + 1])) * static_cast<float>(paare[0] / 2 - 1) > genau;
}

// Who is tied by more than the mesh: somebody has thought of it. A file may leave out the tie of a node that is held anyway.
std::vector<bool> gebundene_knoten() {
  std::vector<bool> gebunden(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<int> gehalten(gebunden.size());
  vorgegebene_eintragen(gehalten);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int grade = ((1 << bewegungsfreiheitsgrade(k)) - 1) | (temperaturknoten(k) ? RANDTEMPERATUR : 0);
    gebunden[k] = (gehalten[k] & grade) == grade;
  }
  for (int m = 1; m <= mpc_anzahl(); ++m)
    for (int i = 1; i < mpcknoten_lesen(m)[0]; i += 2)
      if (!ist_naht(m) || traegt(mpcknoten_lesen(m), i)) gebunden[mpcknoten_lesen(m)[i]] = true;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    for (int j = 2; r[RW_TYP] == R_GLEICHUNG && j + 2 <= r[0]; j += 3) gebunden[r[j]] = true;
    if (randbedingungsart(r[RW_TYP]).ziel != ZIEL_KNOTENSETS) continue;
    for (const int set : {r[KONTAKT_SLAVE], r[KONTAKT_MASTER]})
      for (const int k : zaehlinhalt(knotensetknoten_lesen(set))) gebunden[k] = true;
  }
  return gebunden;
}

std::span<const int> ecken(const Formpunkte& form) { return {form.knoten + 1, static_cast<std::size_t>(form.ecken)}; }

float kuerzeste_kante(const Formpunkte& form) {
  float kante = kein_abstand;
  for (int i = 1; i <= form.ecken; ++i) kante = std::min(kante, knotenabstand(form.knoten[i], form.knoten[i % form.ecken + 1]));
  return kante;
}

bool zwischen_ecken(const Formpunkte& form, const Flaechentreffer& t) {
  float lokal[3], gewichte[groesste_seite];
  std::copy_n(t.lokal, 3, lokal);
  mpcwerte_begrenzen(form.ecken, lokal);
  mpcwerte_gewichten(form.ecken, lokal, gewichte);
  return std::count_if(gewichte, gewichte + form.ecken, [](float g) { return g > genau; }) > 1;
}

struct Nahtsuche {
  Knotenelemente netz, naehte;  // by node its elements, and the seams of the window by which it hangs: *TIE chooses who does
  std::vector<int> flaechen;    // ascending
  Flaechensuche suche;
  float weite = 0;  // how far from a face a node may lie on it
  std::vector<bool> gebunden;
};

Nahtsuche nahtsuche_bilden() {
  Nahtsuche s;
  s.netz = knotenelemente_bestimmen();
  s.naehte = knotentabelle(knoten_anzahl(), [](auto f) {
    for (int m = 1; m <= mpc_anzahl(); ++m)
      if (ist_naht(m) && nahtname_lesen(m).empty()) f(mpcknoten_lesen(m)[1], m);
  });
  s.flaechen = freie_flaechen(s.netz);
  s.suche = seitensuche_bilden(s.flaechen);
  for (const int f : s.flaechen) s.weite = std::max(s.weite, genau * kuerzeste_kante(seite_lesen(f)));
  s.gebunden = gebundene_knoten();
  return s;
}

// Calls f(face, its form, where) for those on which this node lies, until one is true.
bool auf_einer_flaeche(const Nahtsuche& s, int knoten, auto f) {
  return std::ranges::any_of(nahe_flaechen(s.suche, knotenkoordinaten(knoten), s.weite), [&](const Flaechentreffer& t) {
    const int flaeche = s.flaechen[static_cast<std::size_t>(t.flaeche) - 1];
    const Formpunkte form = seite_lesen(flaeche);
    return t.abstand < genau * kuerzeste_kante(form) && f(flaeche, form, t);
  });
}

bool haengt_an(const Nahtsuche& s, int knoten, std::span<const int> traeger) {
  return std::ranges::any_of(s.naehte.am_knoten(knoten), [&](int m) {
    const int* paare = mpcknoten_lesen(m);
    for (int i = 3; i < paare[0]; i += 2)
      if (std::ranges::find(traeger, paare[i]) != traeger.end()) return true;
    return false;
  });
}

// On a face of another mesh that doesn't hold it.
bool liegt_lose(const Nahtsuche& s, int knoten) {
  return !s.gebunden[knoten] && auf_einer_flaeche(s, knoten, [=](int, const Formpunkte& form, const Flaechentreffer&) {
    return std::none_of(form.knoten + 1, form.knoten + 1 + form.anzahl(), [=](int k) { return k == knoten; });
  });
}

// The face's element has neither the node nor another one at its place, as the other side of a crack or of a hinge does; but the
// node's own elements have a corner of the face, or carry one in a seam, which parts that only touch don't. Where the face's
// element has nodes that lie as loose, the seam is a weld along a line or in spots, and nobody wants more of it.
bool haengt_daneben(const Nahtsuche& s, int knoten, int element, const Formpunkte& form) {
  const float spiel = genau * kuerzeste_kante(form);
  const auto am_ort = [=](int k) { return k == knoten || knotenabstand(k, knoten) < spiel; };
  if (std::ranges::any_of(zaehlinhalt(elementknoten_lesen(element)), am_ort)) return false;
  return std::ranges::any_of(s.netz.am_knoten(knoten), [&](int e) {
    const std::span<const int> seine = zaehlinhalt(elementknoten_lesen(e));
    return std::ranges::any_of(ecken(form), [&](int k) { return std::ranges::find(seine, k) != seine.end(); }) ||
           (ist_solid(e) && ist_solid(element) &&
            std::ranges::any_of(ecken(form), [&](int k) { return haengt_an(s, k, seine); }) &&
            std::ranges::none_of(zaehlinhalt(elementknoten_lesen(element)), [&](int k) { return liegt_lose(s, k); }));
  });
}

// A single loose node of a solid is held by those around it: a beam gives way by less than 1 % more there.
bool wird_gehalten(const Nahtsuche& s, int knoten, const std::vector<bool>& lose) {
  return std::ranges::all_of(s.netz.am_knoten(knoten), [&](int e) {
    return ist_solid(e) &&
           std::ranges::none_of(zaehlinhalt(elementknoten_lesen(e)), [&](int k) { return k != knoten && lose[k]; });
  });
}

}  // namespace

void offene_naehte_melden() {
  if (fehler_anzahl()) return;
  const Nahtsuche s = nahtsuche_bilden();
  std::vector<bool> lose(s.gebunden.size());
  for (const int f : s.flaechen) {
    const Formpunkte form = seite_lesen(f);
    for (int i = 1; i <= form.anzahl(); ++i) lose[form.knoten[i]] = !s.gebunden[form.knoten[i]];
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    lose[k] = lose[k] && auf_einer_flaeche(s, k, [&](int flaeche, const Formpunkte& form, const Flaechentreffer& t) {
                return zwischen_ecken(form, t) && haengt_daneben(s, k, flaeche / 10, form);
              });
  int anzahl = 0, erster = 0;
  for (int k = knoten_anzahl(); k > 0; --k)
    if (lose[k] && !wird_gehalten(s, k, lose)) ++anzahl, erster = k;
  if (!anzahl) return;
  berechnung_fehler(WARNUNG, std::string(naht_halb_offen) +
                                 formatiert("\n %i Knoten liegen lose auf dem anderen Netz, der erste ist > %i <:\n"
                                            " 'Inkompatible Netze' haengt das feinere Netz an das groebere, wenn beide\n"
                                            " verschiedene Propertys haben, oder ein Kontakt 'fixiert' mit Sets, die keinen\n"
                                            " Knoten gemeinsam haben. Am genauesten ist die Naht zwischen gleich feinen Netzen",
                                            anzahl, knotennummer_lesen(erster)));
}

}  // namespace korvex
