/*
 * Prepares the two sides of a contact: the faces of each become shape points and a search
 * structure, and a side that holds whole solids is cut down to the faces that look at the other
 * one. On these sides the later functions decide which one gives the nodes, collect the nodes
 * along the contact's rim and compare a gap with half sheet thicknesses. A face is coded as
 * element x 10 + side. Its index is the same in flaechen and formen, and one higher in the search
 * structure.
 */
#include "model/kontaktseiten.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>

#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

Vektor normale(const Formpunkte& f) {  // as long as the face is large
  float n[3];
  flaechennormale_bestimmen(0, f.ecken, f.x + 1, f.y + 1, f.z + 1, n);
  return vektor(n);
}

Vektor ecke(const Formpunkte& f, int i) { return {f.x[i], f.y[i], f.z[i]}; }

Vektor mitte(const Formpunkte& f) {
  Vektor summe{0, 0, 0};
  for (int i = 1; i <= f.ecken; ++i) summe = summe + ecke(f, i);
  return 1. / f.ecken * summe;
}

// Sorted ends give faces that run along an edge in opposite directions the same key; the index
// wraps from the last corner to 1.
std::pair<int, int> kante(const Formpunkte& f, int i) { return std::minmax({f.knoten[i], f.knoten[i % f.ecken + 1]}); }

// The cosine between the two. A face without area gives NaN, which fails the comparisons made with
// it.
double gleiche_richtung(const Vektor& a, const Vektor& b) { return punktprodukt(a, b) / (laenge(a) * laenge(b)); }

// Has to run again after each change of s.flaechen, or the indices of faces, shapes and search
// hits no longer agree.
void aufbauen(Kontaktseite& s) {
  s.formen.clear(), s.suche = {};
  for (const int flaeche : s.flaechen) {
    const Formpunkte& f = s.formen.emplace_back(elementseite_lesen(flaeche / 10, flaeche % 10));
    flaeche_anfuegen(s.suche, f.ecken, f.x, f.y, f.z);
  }
  flaechensuche_aufbauen(s.suche);
}

// True once the list names as many sides of one solid element as it has; each side must be listed
// once for that count to hold.
bool haelt_ganze_koerper(const std::vector<int>& seiten) {
  std::map<int, int> je_element;
  return std::ranges::any_of(seiten, [&](int seite) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(seite / 10));
    return gestalt.dimension == 3 && ++je_element[seite / 10] == gestalt.seiten;
  });
}

Kontaktseite seite_bilden(const Nahtseite& naht) {
  // Whole solids are looked for in the full list of sides, not in what aussenseiten leaves of it.
  Kontaktseite s = {naht.knoten, aussenseiten(naht.seiten), {}, {}, haelt_ganze_koerper(naht.seiten)};
  aufbauen(s);
  return s;
}

// ---- Edges

using Kanten = std::map<std::pair<int, int>, std::vector<std::size_t>>;  // by their ends the faces

Kanten kanten_bestimmen(const Kontaktseite& s) {
  Kanten kanten;
  for (std::size_t f = 0; f < s.formen.size(); ++f)
    for (int i = 1; i <= s.formen[f].ecken; ++i) kanten[kante(s.formen[f], i)].push_back(f);
  return kanten;
}

bool gehen_glatt_weiter(const Kontaktseite& s, std::size_t a, std::size_t b) {
  // Twelve faces turn by 30 degrees each, cosine 0.866, and still pass as smooth. For shells the
  // sign is dropped, since neighbours may be numbered in opposite directions.
  constexpr double glatt = 0.85;  // twelve faces are a circle
  const double gleich = gleiche_richtung(normale(s.formen[a]), normale(s.formen[b]));
  return (ist_schale(elementtyp_lesen(s.flaechen[a] / 10)) ? std::abs(gleich) : gleich) > glatt;
}

// ---- Whole parts

// Marks the faces on both sides that look at each other.
void blicke_suchen(const Kontaktseite& von, const Kontaktseite& nach, std::vector<char>& sehende, std::vector<char>& gesehene) {
  // Normals must point against each other by more than a right angle, cosine below -0.1, so faces
  // standing square to each other do not count.
  constexpr double schraeg = 0.1;
  for (std::size_t i = 0; i < von.formen.size(); ++i) {
    const int gegenueber = nach.flaeche_unter(mitte(von.formen[i]));
    if (gegenueber < 0) continue;
    const auto j = static_cast<std::size_t>(gegenueber);
    const double gleich = gleiche_richtung(normale(von.formen[i]), normale(nach.formen[j]));
    const bool blech = ist_schale(elementtyp_lesen(von.flaechen[i] / 10)) || ist_schale(elementtyp_lesen(nach.flaechen[j] / 10));
    // A sheet can be touched from both sides, hence the absolute value. Marking both faces keeps a
    // large one whose own centre misses the other side but which a smaller one looks at.
    if ((blech ? -std::abs(gleich) : gleich) < -schraeg) sehende[i] = gesehene[j] = 1;
  }
}

void beschraenken(Kontaktseite& s, const std::vector<char>& dabei) {
  // When no face was marked the side stays as it is instead of becoming empty.
  if (!s.ganz || std::ranges::count(dabei, 1) == 0) return;
  std::vector<int> flaechen;
  std::set<int> knoten;
  for (std::size_t f = 0; f < s.formen.size(); ++f) {
    if (!dabei[f]) continue;
    flaechen.push_back(s.flaechen[f]);
    knoten.insert(s.formen[f].knoten + 1, s.formen[f].knoten + 1 + s.formen[f].anzahl());
  }
  s.flaechen = std::move(flaechen);
  s.knoten = {knoten.begin(), knoten.end()};
  aufbauen(s);
}

// ---- Who gives the nodes

double maschenweite(const Kontaktseite& s) {  // area of a face on average, 0 = there is none
  double summe = 0;
  for (const Formpunkte& f : s.formen) summe += laenge(normale(f));
  return s.formen.empty() ? 0 : summe / static_cast<double>(s.formen.size());
}

bool liegt_darueber(const Kontaktseite& s, const Kontaktseite& flaechen) {
  return std::ranges::any_of(s.knoten, [&](int k) { return flaechen.flaeche_unter(knotenort(k)) >= 0; });
}

}  // namespace

bool Kontaktseite::hat_schalen() const {
  return std::ranges::any_of(flaechen, [](int f) { return ist_schale(elementtyp_lesen(f / 10)); });
}

// Search hits count from 1 with 0 for none, the result from 0 with -1 for none: hit 3 becomes 2. A
// nearest face that the point lies beside is refused, too.
int Kontaktseite::flaeche_unter(const Vektor& punkt) const {
  float xyz[3];
  ablegen(punkt, xyz);
  const Flaechentreffer t = naechste_flaeche(suche, xyz);
  return t.flaeche && ueber_der_seite(formen[static_cast<std::size_t>(t.flaeche) - 1].ecken, t.lokal) ? t.flaeche - 1 : -1;
}

std::array<Kontaktseite, 2> kontaktseiten_bestimmen(const Nahtseite& erste, const Nahtseite& zweite) {
  std::array<Kontaktseite, 2> s = {seite_bilden(erste), seite_bilden(zweite)};
  if (!s[0].ganz && !s[1].ganz) return s;
  std::vector<char> dabei[] = {std::vector<char>(s[0].formen.size()), std::vector<char>(s[1].formen.size())};
  // Both directions are searched before either side is cut down, because the marks go by the
  // present face indices.
  blicke_suchen(s[0], s[1], dabei[0], dabei[1]);
  blicke_suchen(s[1], s[0], dabei[1], dabei[0]);
  beschraenken(s[0], dabei[0]);
  beschraenken(s[1], dabei[1]);
  return s;
}

bool gibt_die_knoten(const Kontaktseite& seite, const Kontaktseite& andere) {
  constexpr double deutlich = 0.9;
  // Areas 1 and 2 make this side the finer one, as 1 < 1.8; with 1.9 and 2 the other one gives the
  // nodes, so near a tie the order of the arguments decides.
  const bool feiner = maschenweite(seite) < deutlich * maschenweite(andere);  // one without faces gives the nodes, too
  const Kontaktseite &slave = feiner ? seite : andere, &master = feiner ? andere : seite;
  // The roles are swapped when no node of the chosen slave lies over the master but one of the
  // master lies over the slave.
  return feiner != (!liegt_darueber(slave, master) && liegt_darueber(master, slave));
}

std::vector<int> kontaktrand_bestimmen(const Kontaktseite& s, const Kontaktseite& gegenueber) {
  const Kanten kanten = kanten_bestimmen(s);
  std::set<int> knoten;
  for (std::size_t n = 0; n < s.formen.size(); ++n) {
    const Formpunkte& f = s.formen[n];
    for (int i = 1; i <= f.ecken; ++i) {
      const auto glatt = [&](std::size_t andere) { return andere != n && gehen_glatt_weiter(s, n, andere); };
      const int j = i % f.ecken + 1;
      // An edge belongs to the rim when no other face goes on smoothly behind it, be it a free
      // border or a sharp bend.
      if (std::ranges::any_of(kanten.at(kante(f, i)), glatt)) continue;
      if (gegenueber.flaeche_unter(0.5 * (ecke(f, i) + ecke(f, j))) < 0) continue;
      knoten.insert({f.knoten[i], f.knoten[j]});
      // Midside nodes follow the corners: edge 2 of a quadrilateral has its own at 6.
      if (f.mitten) knoten.insert(f.knoten[f.ecken + i]);
    }
  }
  return {knoten.begin(), knoten.end()};
}

bool ist_halbe_blechdicke(double spalt, int knoten, int flaeche, const Knotenelemente& netz) {
  constexpr double genau = 0.01;
  const auto halbe_dicke = [](int element) { return schalendicke(elementproperty_lesen(element)) / 2; };
  const double unten = halbe_dicke(flaeche / 10);
  double oben = 0;
  for (const int e : netz.am_knoten(knoten)) oben = std::max(oben, halbe_dicke(e));
  // With sheets 2 and 1 thick, gaps of 1, 0.5 and 1.5 match within one percent; thickness 0
  // matches none.
  return std::ranges::any_of(std::array{oben, unten, oben + unten},
                             [&](double dicke) { return dicke > 0 && std::abs(spalt - dicke) < genau * dicke; });
}

}  // namespace korvex
