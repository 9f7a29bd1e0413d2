/*
 * Builds the working data of one joint partner from its node and side numbers: sorted nodes, faces
 * with outward normals, a search tree, and surfaces. The nodes come first, then the faces, and
 * flaechen_zuordnen links them, because the later steps ask which faces a node has. Nodes and
 * search results refer to faces by pointer or position, so the list of faces must stay as it is
 * once they are linked. nahtteil_merken keeps finished parts for reuse, and
 * oberflaeche_herausloesen cuts single surfaces out of them as parts of their own.
 */
#include "contact/nahtteil.h"

#include <algorithm>
#include <utility>

#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"

namespace korvex {

namespace {

Nahtflaeche flaeche_bilden(int seite) {
  // A side number is the element x 10 plus the side: 427 is side 7 of element 42.
  const int element = seite / 10;
  Nahtflaeche f = {};
  f.seite = seite;
  f.form = seite_lesen(seite);
  f.diagonale = seitengroesse(f.form);
  f.blech = ist_schale(elementtyp_lesen(element));
  for (int i = 1; i <= f.form.ecken; ++i) f.mitte = f.mitte + 1. / f.form.ecken * f.form.punkt(i);
  const Vektor n = flaechenvektor(f.form);
  f.inhalt = laenge(n);
  // A face without area keeps a zero normal, and sehen_sich then finds that it looks at nothing.
  if (f.inhalt > 0) f.normale = 1 / f.inhalt * n;
  if (f.blech) return f;
  // The sum of the ways from the middle of the face to all corners of the solid points inwards, as
  // those to its own corners cancel out. For a tetrahedron with its face at z = 0 and its tip at z
  // = 3 the sum is 3 along z, so a normal along +z is turned to -z.
  Vektor innen{0, 0, 0};
  const std::span<const int> ecken(elementknoten_lesen(element) + 1, elementgestalt(elementtyp_lesen(element)).ecken);
  for (const int k : ecken) innen = innen + knotenort(k) - f.mitte;
  if (punktprodukt(f.normale, innen) > 0) f.normale = -1 * f.normale;
  return f;
}

bool ist_ecke(int element, int knoten) {
  const std::span<const int> ecken = ecken_lesen(element);
  return std::ranges::find(ecken, knoten) != ecken.end();
}

bool haelt_koerper(Nahtteil& s, int element) {
  return dimension(element) == 3 && std::ranges::all_of(ecken_lesen(element), [&](int k) { return knoten_suchen(s, k); });
}

// Sorted and without duplicates, since knoten_suchen halves its way through the list.
std::vector<Nahtknoten> nahtknoten_auflisten(std::vector<int> nummern) {
  std::ranges::sort(nummern);
  nummern.erase(std::ranges::unique(nummern).begin(), nummern.end());
  std::vector<Nahtknoten> knoten(nummern.size());
  for (std::size_t i = 0; i < nummern.size(); ++i) knoten[i].nummer = nummern[i];
  return knoten;
}

// What its elements tell of a node.
void umgebung_bestimmen(Nahtteil& s, Nahtknoten& k, const Knotenelemente& netz) {
  const std::span<const int> elemente = netz.am_knoten(k.nummer);
  // Grows node by node to the thickest half sheet of the part.
  s.blechdicke = std::max(s.blechdicke, halbe_blechdicke(k.nummer, netz));
  // Meshers put some nodes of a solid a hair below its round surface.
  k.innen = k.eigene.empty() && !elemente.empty() && std::ranges::all_of(elemente, [&](int e) { return haelt_koerper(s, e); });
  for (const int e : elemente) {
    if (dimension(e) != 2) continue;
    std::vector<int> weitere;
    for (const int ecke : ecken_lesen(e))
      if (!knoten_suchen(s, ecke)) weitere.push_back(ecke);
    // A sheet is entered once for each of its nodes in this part, each time with the same corners
    // outside it.
    if (!weitere.empty()) s.ueberstand.emplace_back(10 * e + 1, std::move(weitere));
  }
}

// A whole part names all outer faces of its solids, or has corners inside: in a thin bolt each corner of a tetrahedron may lie on
// the skin.
bool ist_ausgewaehlt(const Nahtteil& s, const Knotenelemente& netz) {
  const auto aussen = [&](int element, int seite) {
    const Formpunkte f = elementseite_lesen(element, seite);
    // Only one element uses these corners, so nothing lies on the other side.
    return gemeinsame_verwender(netz, std::span(f.knoten + 1, static_cast<std::size_t>(f.ecken))).size() == 1;
  };
  const auto liegt_innen = [&](const Nahtknoten& k) {
    const std::span<const int> elemente = netz.am_knoten(k.nummer);
    return k.eigene.empty() && !elemente.empty() && std::ranges::all_of(elemente, [&](int e) {
             // Nodes between the corners do not count, nor do those that also hold a sheet or a
             // beam.
             if (dimension(e) != 3 || !ist_ecke(e, k.nummer)) return false;
             for (int seite = 1; seite <= seitenanzahl(e); ++seite) {
               const Formpunkte f = elementseite_lesen(e, seite);
               if (std::find(f.knoten + 1, f.knoten + 1 + f.ecken, k.nummer) != f.knoten + 1 + f.ecken && aussen(e, seite))
                 return false;
             }
             return true;
           });
  };
  const auto nennt_nicht_alle = [&](const Nahtflaeche& f) {
    const int element = f.seite / 10;
    for (int seite = 1; seite <= seitenanzahl(element); ++seite)
      if (!std::ranges::binary_search(s.flaechen, 10 * element + seite, {}, &Nahtflaeche::seite) && aussen(element, seite))
        return true;
    return false;
  };
  return std::ranges::none_of(s.knoten, liegt_innen) && std::ranges::any_of(s.flaechen, nennt_nicht_alle);
}

}  // namespace

// Null if the part does not have the node. The pointer holds only as long as s.knoten does not
// grow.
Nahtknoten* knoten_suchen(Nahtteil& s, int nummer) {
  const auto k = std::ranges::lower_bound(s.knoten, nummer, {}, &Nahtknoten::nummer);
  return k != s.knoten.end() && k->nummer == nummer ? &*k : nullptr;
}

int dimension(int element) { return elementgestalt(elementtyp_lesen(element)).dimension; }

std::span<const int> ecken_lesen(int element) {
  return {elementknoten_lesen(element) + 1, static_cast<std::size_t>(elementgestalt(elementtyp_lesen(element)).ecken)};
}

void flaechen_auflisten(Nahtteil& s, const std::vector<int>& seiten) {
  // Whatever has fewer than three corners is dropped, as it spans no area.
  for (const int seite : aussenseiten(seiten))
    if (const Nahtflaeche f = flaeche_bilden(seite); f.form.ecken >= 3) s.flaechen.push_back(f);
}

void flaechen_zuordnen(Nahtteil& s) {
  for (const Nahtflaeche& f : s.flaechen) {
    // Faces enter the search in the order of s.flaechen, because a hit is their position counted
    // from 1, and 0 means none.
    flaeche_anfuegen(s.suche, f.form.ecken, f.form.x, f.form.y, f.form.z);
    s.groesste = std::max(s.groesste, f.diagonale);
    for (int i = 1; i <= f.form.anzahl(); ++i)
      if (Nahtknoten* k = knoten_suchen(s, f.form.knoten[i])) k->eigene.push_back(&f);
  }
  flaechensuche_aufbauen(s.suche);
}

// The thickest sheet at the node counts: 8 and 12 give 6. Without sheets it is 0.
double halbe_blechdicke(int knoten, const Knotenelemente& netz) {
  double dicke = 0;
  for (const int e : netz.am_knoten(knoten))
    if (dimension(e) == 2) dicke = std::max(dicke, schalendicke(elementproperty_lesen(e)));
  return dicke / 2;
}

std::shared_ptr<Nahtteil> nahtteil_bilden(const Nahtpartner& naht, const Knotenelemente& netz) {
  const auto teil = std::make_shared<Nahtteil>();
  Nahtteil& s = *teil;
  s.knoten = nahtknoten_auflisten(naht.knoten);
  flaechen_auflisten(s, naht.seiten);
  flaechen_zuordnen(s);
  std::vector<int> seiten;
  for (const Nahtflaeche& f : s.flaechen) seiten.push_back(f.seite);
  s.normalen = std::make_shared<Knotennormalen>(knotennormalen_bestimmen(seiten));
  const std::vector<int> oberflaechen = oberflaechen_bestimmen(seiten, *s.normalen);
  // The surfaces come in the order of `seiten`, which is that of s.flaechen, so one index serves
  // both.
  for (std::size_t f = 0; f < s.flaechen.size(); ++f) {
    s.flaechen[f].oberflaeche = oberflaechen[f];
    s.nach_oberflaeche.push_back(&s.flaechen[f]);
  }
  // Sorted by surface for the equal_range in oberflaeche_herausloesen; stable, so that faces of
  // one surface keep their order.
  std::ranges::stable_sort(s.nach_oberflaeche, {}, &Nahtflaeche::oberflaeche);
  // Needs the faces of each node, and ist_ausgewaehlt after it needs both lists complete.
  for (Nahtknoten& k : s.knoten) umgebung_bestimmen(s, k, netz);
  s.ausgewaehlt = ist_ausgewaehlt(s, netz);
  return teil;
}

std::shared_ptr<Nahtteil> nahtteil_merken(const Nahtpartner& naht, const Knotenelemente& netz, Nahtteile& teile) {
  const auto bekannt = std::ranges::find(teile, naht, &Nahtteile::value_type::first);
  return bekannt != teile.end() ? bekannt->second : teile.emplace_back(naht, nahtteil_bilden(naht, netz)).second;
}

// Cut out at the first call and then kept in `s`, which owns it. Later changes to `s` do not reach
// a piece that exists already.
Nahtteil& oberflaeche_herausloesen(Nahtteil& s, int nummer) {
  std::unique_ptr<Nahtteil>& teil = s.oberflaechen[nummer];
  if (teil) return *teil;
  teil = std::make_unique<Nahtteil>();
  Nahtteil& o = *teil;
  // The faces are copied, as the piece has its own search and its nodes point to its own faces.
  for (const Nahtflaeche* f : std::ranges::equal_range(s.nach_oberflaeche, nummer, {}, &Nahtflaeche::oberflaeche))
    o.flaechen.push_back(*f);
  std::vector<int> knoten;
  for (const Nahtflaeche& f : o.flaechen) knoten.insert(knoten.end(), f.form.knoten + 1, f.form.knoten + 1 + f.form.anzahl());
  for (const Nahtknoten& k : s.knoten)
    if (nummer == einzelne && k.eigene.empty() && !k.innen) knoten.push_back(k.nummer);
  // A face may have nodes that the joint does not name; they stay out here as well.
  std::erase_if(knoten, [&](int k) { return !knoten_suchen(s, k); });
  o.knoten = nahtknoten_auflisten(std::move(knoten));
  flaechen_zuordnen(o);
  o.normalen = s.normalen;
  o.eingelassene = s.eingelassene;
  return o;
}

}  // namespace korvex
