/*
 * Warns of a closed skin of shells that lies on itself, as happens when a sheet is meshed as the
 * surface of a body. The shells are first chosen without those doubled on the same nodes, then
 * gathered across their edges into closed skins, and each skin is searched for shells that face
 * away from each other within their thickness. The selection, the neighbours and the flip marks
 * share the element number as index, and the first skin found ends the check.
 */
#include "checks/doppelte_haut.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <string>
#include <vector>

#include "mesh/elementgebiet.h"
#include "mesh/flaechensuche.h"
#include "mesh/mpcgewichte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

std::span<const int> ecken(int element) {
  return zaehlinhalt(elementknoten_lesen(element))
      .first(static_cast<std::size_t>(elementgestalt(elementtyp_lesen(element)).ecken));
}

// Without those on the nodes of another one: a warning of their own has named them.
std::vector<bool> schalen_waehlen() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  std::vector<bool> schalen(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    schalen[e] = ist_schale(elementtyp_lesen(e)) && std::ranges::none_of(gemeinsame_verwender(netz, ecken(e)), [&](int anderes) {
                   // Elements are taken in rising order, so of 3, 7 and 9 on the same corners only
                   // 3 stays. The equal corner count keeps a triangle whose corners all belong to
                   // a quadrilateral.
                   return anderes < e && schalen[anderes] && ecken(anderes).size() == ecken(e).size();
                 });
  return schalen;
}

// Shells that hang together across their edges, where each edge has exactly two of them.
std::vector<std::vector<int>> geschlossene_haeute(const std::vector<bool>& schalen, const Schalennachbarn& nachbarn) {
  std::vector<std::vector<int>> haeute;
  std::vector<bool> besucht(schalen.size());
  for (int erste = 1; erste < static_cast<int>(schalen.size()); ++erste) {
    if (!schalen[erste] || besucht[erste]) continue;
    std::vector<int> haut = {erste};
    bool geschlossen = true;
    besucht[erste] = true;
    for (std::size_t i = 0; i < haut.size(); ++i)
      for (int kante = 0; kante < elementgestalt(elementtyp_lesen(haut[i])).seiten; ++kante) {
        const int nachbar = std::abs(nachbarn[haut[i]][kante]);
        // An open edge does not stop the walk. The rest of the skin has to be marked as visited,
        // or it would be started again as a skin of its own.
        geschlossen &= nachbar != 0;
        if (!nachbar || besucht[nachbar]) continue;
        besucht[nachbar] = true;
        haut.push_back(nachbar);
      }
    if (geschlossen) haeute.push_back(std::move(haut));
  }
  return haeute;
}

struct Schale {
  Vektor mitte{}, normale{};  // of length 1
  double flaeche = 0, dicke = 0;
};

Schale schale_bilden(int element, const Formpunkte& form, bool gewendet) {
  const auto ecke = [&](int i) { return knotenort(form.knoten[i]); };
  const Vektor quer =
      form.ecken == 4 ? kreuzprodukt(ecke(3) - ecke(1), ecke(4) - ecke(2)) : kreuzprodukt(ecke(2) - ecke(1), ecke(3) - ecke(1));
  Schale s{.flaeche = laenge(quer) / 2, .dicke = schalendicke(elementproperty_lesen(element))};
  for (int i = 1; i <= form.ecken; ++i) s.mitte = s.mitte + 1. / form.ecken * ecke(i);
  // A shell without area keeps the normal 0, which is opposite to none.
  if (s.flaeche > 0) s.normale = (gewendet ? -1 : 1) / laenge(quer) * quer;
  return s;
}

// More than half of it has another shell opposite, no farther away than they are thick.
bool liegt_in_sich(std::span<const int> haut, const std::vector<bool>& gewendet) {
  constexpr double gegenueber = -0.95, spiel = 1.02;
  Flaechensuche suche;
  std::vector<Schale> schalen;
  double ganze = 0, doppelte = 0, dickste = 0;
  for (const int e : haut) {
    const Formpunkte form = elementseite_lesen(e, 1);
    schalen.push_back(schale_bilden(e, form, gewendet[e]));
    flaeche_anfuegen(suche, form.ecken, form.x, form.y, form.z);
    ganze += schalen.back().flaeche;
    dickste = std::max(dickste, schalen.back().dicke);
  }
  flaechensuche_aufbauen(suche);
  for (const Schale& s : schalen) {
    float ort[3];
    ablegen(s.mitte, ort);
    // The partner's thickness is not known yet, so the search reaches as far as the thickest
    // allows and the test below narrows it. With s of 2 and a thickest of 4 the reach is 3.06, but
    // a partner of 2 counts only up to 2.04.
    const double weite = spiel * (s.dicke + dickste) / 2;
    if (std::ranges::any_of(nahe_flaechen(suche, ort, static_cast<float>(weite)), [&](const Flaechentreffer& t) {
          const Schale& andere = schalen[static_cast<std::size_t>(t.flaeche) - 1];
          // The shell also finds itself at distance 0; the product with its own normal is 1, so it
          // does not count.
          return punktprodukt(s.normale, andere.normale) < gegenueber &&
                 static_cast<double>(t.abstand) <= spiel * (s.dicke + andere.dicke) / 2;
        }))
      doppelte += s.flaeche;
  }
  // A sheet of 10 x 10 and thickness 1 has two sides of 100 and a rim of 40: 2 * 200 > 240.
  return 2 * doppelte > ganze;
}

}  // namespace

void doppelte_haut_melden() {
  if (fehler_anzahl()) return;
  const std::vector<bool> schalen = schalen_waehlen();
  if (std::ranges::find(schalen, true) == schalen.end()) return;
  const Schalennachbarn nachbarn = schalennachbarn_bestimmen(schalen);
  const std::vector<bool> gewendet = gewendete_schalen(nachbarn);
  for (const std::vector<int>& haut : geschlossene_haeute(schalen, nachbarn))
    if (liegt_in_sich(haut, gewendet))
      return berechnung_fehler(WARNUNG, std::string(blech_als_haut) +
                                            formatiert("\n das Blech ist zweimal da, so beim Element > %i <. Ist es als Koerper\n"
                                                       " gezeichnet, macht 'Volumen' beim Einlesen Volumenelemente daraus",
                                                       elementnummer_lesen(haut.front())));
}

}  // namespace korvex
