#include "checks/offene_naht.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string>
#include <vector>

#include "mesh/mpcgewichte.h"
#include "mesh/oberflaechen.h"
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

bool hat_nachbarn(int element, int seite, const Knotenelemente& netz) {
  int ecken[5] = {};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, ecken);
  return gemeinsames_suchen(netz, ecken[1], ecken[ecken[0] - 1], [&](int anderes) {  // opposite corners have the fewest
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(anderes));
    return anderes != element && elementgestalt(elementtyp_lesen(anderes)).dimension == 3 &&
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

// Who is tied by more than the mesh: somebody has thought of it.
std::vector<bool> gebundene_knoten() {
  std::vector<bool> gebunden(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m)
    for (int i = 1; i < mpcknoten_lesen(m)[0]; i += 2) gebunden[mpcknoten_lesen(m)[i]] = true;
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

// The face's element has neither the node nor another one at its place, as the other side of a crack or of a hinge does; but the
// node's own elements have a corner of the face, which parts that only touch don't.
bool haengt_daneben(int knoten, int element, const Formpunkte& form, float spiel, const Knotenelemente& netz) {
  const auto am_ort = [=](int k) { return k == knoten || knotenabstand(k, knoten) < spiel; };
  if (std::ranges::any_of(zaehlinhalt(elementknoten_lesen(element)), am_ort)) return false;
  return std::ranges::any_of(netz.am_knoten(knoten), [&](int e) {
    return std::ranges::any_of(zaehlinhalt(elementknoten_lesen(e)),
                               [&](int k) { return std::ranges::find(ecken(form), k) != ecken(form).end(); });
  });
}

}  // namespace

void offene_naehte_melden() {
  if (fehler_anzahl()) return;
  const Knotenelemente netz = knotenelemente_bestimmen();
  const std::vector<int> flaechen = freie_flaechen(netz);
  const std::vector<bool> gebunden = gebundene_knoten();
  std::vector<bool> kandidaten(gebunden.size());
  const Flaechensuche suche = seitensuche_bilden(flaechen);
  float weite = 0;
  for (const int f : flaechen) {
    const Formpunkte form = seite_lesen(f);
    for (int i = 1; i <= form.anzahl(); ++i) kandidaten[form.knoten[i]] = !gebunden[form.knoten[i]];
    weite = std::max(weite, genau * kuerzeste_kante(form));
  }
  std::vector<int> lose;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (kandidaten[k] && std::ranges::any_of(nahe_flaechen(suche, knotenkoordinaten(k), weite), [&](const Flaechentreffer& t) {
          const int f = flaechen[static_cast<std::size_t>(t.flaeche) - 1];
          const Formpunkte form = seite_lesen(f);
          const float spiel = genau * kuerzeste_kante(form);
          return t.abstand < spiel && zwischen_ecken(form, t) && haengt_daneben(k, f / 10, form, spiel, netz) &&
                 std::none_of(form.knoten + 1, form.knoten + 1 + form.anzahl(), [&](int i) { return gebunden[i]; });
        }))
      lose.push_back(k);
  if (lose.empty()) return;
  berechnung_fehler(
      WARNUNG, std::string(naht_halb_offen) + formatiert("\n %i Knoten liegen lose auf dem anderen Netz, der erste ist > %i <:\n"
                                                         " 'Inkompatible Netze' verbindet sie, oder ein Kontakt 'fixiert' mit\n"
                                                         " Sets, die keinen Knoten gemeinsam haben",
                                                         static_cast<int>(lose.size()), knotennummer_lesen(lose.front())));
}

}  // namespace korvex
