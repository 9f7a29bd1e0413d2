#include "model/naht.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "model/aufstandsflaeche.h"
#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/rbe3.h"
#include "model/rundflaeche.h"
#include "model/seiten.h"
#include "model/sets.h"
#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Flaeche {
  int seite;  // element x 10 + side
  Formpunkte form;
  Vektor mitte, normale;  // that of a solid leads out of it
  double diagonale, inhalt;
  bool blech;
  int oberflaeche;  // the same number for all faces that go on smoothly
};

Flaeche flaeche_bilden(int seite) {
  const int element = seite / 10;
  Flaeche f = {};
  f.seite = seite;
  f.form = seite_lesen(seite);
  f.diagonale = seitengroesse(f.form);
  f.blech = ist_schale(elementtyp_lesen(element));
  for (int i = 1; i <= f.form.ecken; ++i) f.mitte = f.mitte + 1. / f.form.ecken * f.form.punkt(i);
  float n[3];
  flaechennormale_bestimmen(0, f.form.ecken, f.form.x + 1, f.form.y + 1, f.form.z + 1, n);
  f.inhalt = laenge(vektor(n));
  if (f.inhalt > 0) f.normale = 1 / f.inhalt * vektor(n);
  if (f.blech) return f;
  Vektor innen{0, 0, 0};
  const std::span<const int> ecken(elementknoten_lesen(element) + 1, elementgestalt(elementtyp_lesen(element)).ecken);
  for (const int k : ecken) innen = innen + knotenort(k) - f.mitte;
  if (punktprodukt(f.normale, innen) > 0) f.normale = -1 * f.normale;
  return f;
}

// Where a node lies on the other part, for one joint.
struct Lage {
  const Flaeche* unter = nullptr;        // of the other part: the one on which it may lie
  double abstand = 0, gemessen = 0;      // from there, and between the round surfaces; half of the thickness of sheets is no gap
  double luft = 0, rundung = 0;          // of a Rundspalt
  double dicke = 0;                      // half of that of the sheets here
  bool darueber = false, genau = false;  // over the face, or a little beside it; just over it
  double spalt = 0;                      // as it counts
  bool steht = false;                    // above the joint
  bool dabei = false;                    // it belongs to the joint

  // What is out here stays out: the joint doesn't grow over it either.
  bool kommt_in_frage() const { return unter && darueber && !steht; }
};

struct Nahtknoten : Lage {
  int nummer = 0;
  std::vector<const Flaeche*> eigene;  // of its part
  bool innen = false;
};

}  // namespace

struct Nahtteil {
  std::vector<Nahtknoten> knoten;  // by number
  std::vector<Flaeche> flaechen;
  Flaechensuche suche;
  std::shared_ptr<const Knotennormalen> normalen;
  bool ausgewaehlt = false;                                  // faces of solids that somebody has picked
  std::vector<std::pair<int, std::vector<int>>> ueberstand;  // sheets that reach out of the part, and their corners there
  double groesste = 0, blechdicke = 0;                       // the largest diagonal of a face, and half of a thickness
  std::vector<Nahtknoten*> nahe;                             // by number: those that have a place on the other part
  std::vector<const Flaeche*> nach_oberflaeche;              // the faces by the number of their surface
  std::map<int, std::unique_ptr<Nahtteil>> oberflaechen;     // each as a part, as far as joints have asked for it
};

namespace {

Nahtknoten* knoten_suchen(Nahtteil& s, int nummer) {
  const auto k = std::ranges::lower_bound(s.knoten, nummer, {}, &Nahtknoten::nummer);
  return k != s.knoten.end() && k->nummer == nummer ? &*k : nullptr;
}

bool ist_dabei(Nahtteil& s, int nummer) {
  const Nahtknoten* k = knoten_suchen(s, nummer);
  return k && k->dabei;
}

int dimension(int element) { return elementgestalt(elementtyp_lesen(element)).dimension; }

std::span<const int> ecken_lesen(int element) {
  return {elementknoten_lesen(element) + 1, static_cast<std::size_t>(elementgestalt(elementtyp_lesen(element)).ecken)};
}

bool ist_ecke(int element, int knoten) {
  const std::span<const int> ecken = ecken_lesen(element);
  return std::ranges::find(ecken, knoten) != ecken.end();
}

bool haelt_koerper(Nahtteil& s, int element) {
  return dimension(element) == 3 && std::ranges::all_of(ecken_lesen(element), [&](int k) { return knoten_suchen(s, k); });
}

std::vector<Nahtknoten> nahtknoten_auflisten(std::vector<int> nummern) {
  std::ranges::sort(nummern);
  nummern.erase(std::ranges::unique(nummern).begin(), nummern.end());
  std::vector<Nahtknoten> knoten(nummern.size());
  for (std::size_t i = 0; i < nummern.size(); ++i) knoten[i].nummer = nummern[i];
  return knoten;
}

void flaechen_auflisten(Nahtteil& s, const std::vector<int>& seiten) {
  for (const int seite : aussenseiten(seiten))
    if (const Flaeche f = flaeche_bilden(seite); f.form.ecken >= 3) s.flaechen.push_back(f);
}

// Makes them known to the search and to their nodes.
void flaechen_zuordnen(Nahtteil& s) {
  for (const Flaeche& f : s.flaechen) {
    flaeche_anfuegen(s.suche, f.form.ecken, f.form.x, f.form.y, f.form.z);
    s.groesste = std::max(s.groesste, f.diagonale);
    for (int i = 1; i <= f.form.anzahl(); ++i)
      if (Nahtknoten* k = knoten_suchen(s, f.form.knoten[i])) k->eigene.push_back(&f);
  }
  flaechensuche_aufbauen(s.suche);
}

double halbe_blechdicke(int knoten, const Knotenelemente& netz) {
  double dicke = 0;
  for (const int e : netz.am_knoten(knoten))
    if (dimension(e) == 2) dicke = std::max(dicke, schalendicke(elementproperty_lesen(e)));
  return dicke / 2;
}

// What its elements tell of a node.
void umgebung_bestimmen(Nahtteil& s, Nahtknoten& k, const Knotenelemente& netz) {
  const std::span<const int> elemente = netz.am_knoten(k.nummer);
  s.blechdicke = std::max(s.blechdicke, halbe_blechdicke(k.nummer, netz));
  // Meshers put some nodes of a solid a hair below its round surface.
  k.innen = k.eigene.empty() && !elemente.empty() && std::ranges::all_of(elemente, [&](int e) { return haelt_koerper(s, e); });
  for (const int e : elemente) {
    if (dimension(e) != 2 || k.eigene.empty()) continue;
    std::vector<int> weitere;
    for (const int ecke : ecken_lesen(e))
      if (!knoten_suchen(s, ecke)) weitere.push_back(ecke);
    if (!weitere.empty()) s.ueberstand.emplace_back(10 * e + 1, std::move(weitere));
  }
}

// ---- Which face a node lies on

bool sehen_sich(const Flaeche& a, const Flaeche& b) {
  constexpr double schraeg = 0.5;
  const double richtung = punktprodukt(a.normale, b.normale);
  return a.blech || b.blech ? std::abs(richtung) > schraeg : richtung < -schraeg;
}

// A sheet looks to both sides, and sees the narrow side of a plate on whose edge it stands, too. It lies on that only when they
// have more in common than a line, seen along the normal of the second one.
//
//       |
//   ----+
//   ----+
bool liegen_aufeinander(const Flaeche& a, const Flaeche& b) {
  constexpr double merklich = 0.01;  // of the narrower one
  if (!sehen_sich(a, b)) return false;
  if (!a.blech && !b.blech) return true;
  const auto spanne = [](const Flaeche& f, const Vektor& quer) {
    double orte[4];
    for (int i = 0; i < f.form.ecken; ++i) orte[i] = punktprodukt(f.form.punkt(i + 1), quer);
    return std::ranges::minmax(std::span(orte, static_cast<std::size_t>(f.form.ecken)));
  };
  for (const Flaeche* f : {&a, &b})
    for (int i = 1; i <= f->form.ecken; ++i) {
      const Vektor quer = kreuzprodukt(f->form.punkt(i % f->form.ecken + 1) - f->form.punkt(i), b.normale);
      const auto hier = spanne(a, quer), dort = spanne(b, quer);
      const double gemeinsam = std::min(hier.max, dort.max) - std::max(hier.min, dort.min);
      if (gemeinsam < merklich * std::min(hier.max - hier.min, dort.max - dort.min)) return false;
    }
  return true;
}

// At the edge of a part two faces are equally near to what stands there. It wants the one that its own end looks at.
const Flaeche* standflaeche_suchen(const Nahtknoten& k, const Nahtteil& andere, const Flaechentreffer& naechste,
                                   const Knotenelemente& netz) {
  constexpr double wenig = 0.01;  // of a face, and of a cosine
  Vektor hinaus{0, 0, 0};
  for (const int e : netz.am_knoten(k.nummer))
    if (dimension(e) < 3)
      for (const int ecke : ecken_lesen(e)) hinaus = hinaus + normiert(knotenort(k.nummer) - knotenort(ecke));
  hinaus = normiert(hinaus);
  const auto blick = [&](const Flaeche& f) {
    const double gegen = -punktprodukt(hinaus, f.normale);
    return f.blech ? std::abs(gegen) : gegen;
  };
  const Flaeche* beste = &andere.flaechen[static_cast<std::size_t>(naechste.flaeche) - 1];
  const double weite = static_cast<double>(naechste.abstand) + wenig * beste->diagonale;
  for (const Flaechentreffer& t : nahe_flaechen(andere.suche, knotenkoordinaten(k.nummer), static_cast<float>(weite)))
    if (const Flaeche& f = andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; blick(f) > blick(*beste) + wenig) beste = &f;
  return beste;
}

// The nearest face. At the edge of a part two are equally near, and the node wants one that looks at one of its own:
//
//      o---o
//      |   |        x  is as near to the side of the plate as to its top
//   +--o---x
//   |      |
//
// A sheet that stands on a face by its edge looks at none: it wants that face, and no other that is parallel to it farther off.
// The far sides of two plates on each other look away, not at each other: the node sees that one from behind, through the plate.
const Flaeche* gegenueber_suchen(const Nahtknoten& k, const Nahtteil& andere, const Knotenelemente& netz) {
  const auto flaeche = [&](const Flaechentreffer& t) { return &andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; };
  const auto passt = [&](const Flaechentreffer& t) {
    constexpr float weit = 1;  // of a face: who is farther beside it lies on nothing
    const Flaeche& f = *flaeche(t);
    const auto trifft = ueber_der_seite(f.form.ecken, t.lokal, weit) ? liegen_aufeinander : sehen_sich;
    return std::ranges::any_of(k.eigene, [&](const Flaeche* e) { return trifft(*e, f); });
  };
  const float* ort = knotenkoordinaten(k.nummer);
  const Flaechentreffer erste = naechste_flaeche(andere.suche, ort);
  if (!erste.flaeche) return nullptr;
  if (k.eigene.empty()) return standflaeche_suchen(k, andere, erste, netz);
  if (passt(erste)) return flaeche(erste);
  constexpr double fast_so_nah = 0.15;  // of a face
  const bool blech = std::ranges::any_of(k.eigene, &Flaeche::blech);
  const double weiter = (blech ? fast_so_nah : 1) * flaeche(erste)->diagonale;
  const std::vector<Flaechentreffer> nahe = nahe_flaechen(andere.suche, ort, erste.abstand + static_cast<float>(weiter));
  std::vector<Flaechentreffer> passende;
  std::ranges::copy_if(nahe, std::back_inserter(passende), passt);
  if (passende.empty()) return blech ? standflaeche_suchen(k, andere, erste, netz) : nullptr;
  const Flaechentreffer beste =
      *std::ranges::min_element(passende, {}, [](const Flaechentreffer& t) { return std::pair(t.abstand, t.flaeche); });
  const Flaeche* f = flaeche(beste);
  const bool von_hinten = !f->blech && punktprodukt(knotenort(k.nummer) - f->mitte, f->normale) < 0;
  const auto davor = [&](const Flaechentreffer& t) {
    return t.abstand < beste.abstand && !flaeche(t)->blech && sehen_sich(*flaeche(t), *f);
  };
  return von_hinten && std::ranges::any_of(nahe, davor) ? nullptr : f;
}

Auflage auflage_bilden(int knoten, const Flaeche& f) {
  Auflage a;
  a.form = f.form;
  formpunkt_setzen(a.form, 0, knoten);
  if (formgewichte_bestimmen(a.form, a.gewichte)) a.seite = f.seite;
  for (int i = 1; i <= a.form.anzahl(); ++i) a.traeger.emplace_back(a.form.knoten[i], a.gewichte[i - 1]);
  return a;
}

// What stands there hands them on with its whole section, where the faces are smaller.
void drehungen_weitergeben(Auflage& a, const Nahtteil& andere, const Knotenelemente& netz) {
  constexpr int alle = 63;
  a.freiheitsgrade = alle;
  if (!a.seite) return;
  const bool auf_blech = ist_blech(a.seite);
  const std::vector<Vektor> orte = aufstandsorte_bestimmen(a.knoten(), a.form, auf_blech, netz);
  if (orte.empty()) return;
  for (auto& [knoten, gewicht] : a.traeger) gewicht = 0;
  for (const Vektor& ort : orte) {
    float xyz[3], gewichte[groesste_seite];
    ablegen(ort, xyz);
    Formpunkte form = andere.flaechen[static_cast<std::size_t>(naechste_flaeche(andere.suche, xyz).flaeche) - 1].form;
    form.x[0] = xyz[0], form.y[0] = xyz[1], form.z[0] = xyz[2];
    if (!formgewichte_bestimmen(form, gewichte)) continue;
    for (int i = 1; i <= form.anzahl(); ++i) {
      auto traeger = std::ranges::find(a.traeger, form.knoten[i], &std::pair<int, float>::first);
      if (traeger == a.traeger.end()) traeger = a.traeger.insert(traeger, {form.knoten[i], 0.f});
      traeger->second += gewichte[i - 1] / static_cast<float>(orte.size());
    }
  }
}

// How far it is beside the face.
double versatz_bestimmen(const Auflage& a) {
  const Vektor weg = hebel_bestimmen(a.form, a.gewichte), n = seitennormale(a.form, false);
  return laenge(weg - punktprodukt(weg, n) * n);
}

bool liegt_genau_darueber(const Auflage& a) {
  constexpr double genau = 0.01;
  return versatz_bestimmen(a) <= genau * seitengroesse(a.form);
}

// Over a flat face. Circles of unlike division, and plates that are a little out of line, end beside each other: that is no gap.
// But the close nodes of a fine plate beside a coarse foot would make it wider.
double hoehe_bestimmen(const Auflage& a, const Nahtknoten& k) {
  constexpr double daneben = 0.1;  // of its own faces
  const Vektor weg = hebel_bestimmen(a.form, a.gewichte);
  const auto reicht_hinein = [&](const Flaeche* f) { return versatz_bestimmen(a) <= daneben * f->diagonale; };
  const bool darueber = liegt_genau_darueber(a) || (liegt_darueber(a) && std::ranges::any_of(k.eigene, reicht_hinein));
  return darueber ? std::abs(punktprodukt(weg, seitennormale(a.form, false))) : laenge(weg);
}

// The far side of a solid looks at a sheet, too, but its near side lies between them.
//
//   ──────────── sheet
//   ┌──o──o──┐
//   └──x──x──┘
//
bool liegt_abgewandt(const Nahtknoten& k, const Nahtteil& s, const Auflage& a, const Flaeche& blech) {
  constexpr double merklich = 1e-3;  // of a face
  const Vektor weg = hebel_bestimmen(a.form, a.gewichte);
  const double weite = std::abs(punktprodukt(weg, blech.normale)) / 2 - merklich * blech.diagonale;
  if (weite <= 0 || std::ranges::any_of(k.eigene, &Flaeche::blech)) return false;
  float dort[3];
  ablegen(knotenort(k.nummer) - weg, dort);
  return std::ranges::any_of(nahe_flaechen(s.suche, dort, static_cast<float>(weite)), [&](const Flaechentreffer& t) {
    return sehen_sich(s.flaechen[static_cast<std::size_t>(t.flaeche) - 1], blech);
  });
}

bool liegt_daneben(int knoten, const Nahtteil& andere) {
  const int treffer = naechste_flaeche(andere.suche, knotenkoordinaten(knoten)).flaeche;
  return treffer && !liegt_darueber(auflage_bilden(knoten, andere.flaechen[static_cast<std::size_t>(treffer) - 1]));
}

// A whole part names all outer faces of its solids, or has corners inside: in a thin bolt each corner of a tetrahedron may lie on
// the skin.
bool ist_ausgewaehlt(const Nahtteil& s, const Knotenelemente& netz) {
  const auto aussen = [&](int element, int seite) {
    const Formpunkte f = elementseite_lesen(element, seite);
    return gemeinsame_verwender(netz, std::span(f.knoten + 1, static_cast<std::size_t>(f.ecken))).size() == 1;
  };
  const auto liegt_innen = [&](const Nahtknoten& k) {
    const std::span<const int> elemente = netz.am_knoten(k.nummer);
    return k.eigene.empty() && !elemente.empty() && std::ranges::all_of(elemente, [&](int e) {
             if (dimension(e) != 3 || !ist_ecke(e, k.nummer)) return false;
             for (int seite = 1; seite <= seitenanzahl(e); ++seite) {
               const Formpunkte f = elementseite_lesen(e, seite);
               if (std::find(f.knoten + 1, f.knoten + 1 + f.ecken, k.nummer) != f.knoten + 1 + f.ecken && aussen(e, seite))
                 return false;
             }
             return true;
           });
  };
  const auto nennt_nicht_alle = [&](const Flaeche& f) {
    const int element = f.seite / 10;
    for (int seite = 1; seite <= seitenanzahl(element); ++seite)
      if (!std::ranges::binary_search(s.flaechen, 10 * element + seite, {}, &Flaeche::seite) && aussen(element, seite))
        return true;
    return false;
  };
  return std::ranges::none_of(s.flaechen, &Flaeche::blech) && std::ranges::none_of(s.knoten, liegt_innen) &&
         std::ranges::any_of(s.flaechen, nennt_nicht_alle);
}

std::shared_ptr<Nahtteil> nahtteil_bilden(const Nahtpartner& naht, const Knotenelemente& netz) {
  const auto teil = std::make_shared<Nahtteil>();
  Nahtteil& s = *teil;
  s.knoten = nahtknoten_auflisten(naht.knoten);
  flaechen_auflisten(s, naht.seiten);
  flaechen_zuordnen(s);
  std::vector<int> seiten;
  for (const Flaeche& f : s.flaechen) seiten.push_back(f.seite);
  s.normalen = std::make_shared<Knotennormalen>(knotennormalen_bestimmen(seiten, false));
  const std::vector<int> oberflaechen = oberflaechen_bestimmen(seiten, *s.normalen);
  for (std::size_t f = 0; f < s.flaechen.size(); ++f) {
    s.flaechen[f].oberflaeche = oberflaechen[f];
    s.nach_oberflaeche.push_back(&s.flaechen[f]);
  }
  std::ranges::stable_sort(s.nach_oberflaeche, {}, &Flaeche::oberflaeche);
  for (Nahtknoten& k : s.knoten) umgebung_bestimmen(s, k, netz);
  s.ausgewaehlt = ist_ausgewaehlt(s, netz);
  return teil;
}

// One smooth surface as a part of its own, with the round normals of the whole skin. `einzelne`: the nodes that have no face.
constexpr int einzelne = -1;

Nahtteil& oberflaeche_herausloesen(Nahtteil& s, int nummer) {
  std::unique_ptr<Nahtteil>& teil = s.oberflaechen[nummer];
  if (teil) return *teil;
  teil = std::make_unique<Nahtteil>();
  Nahtteil& o = *teil;
  for (const Flaeche* f : std::ranges::equal_range(s.nach_oberflaeche, nummer, {}, &Flaeche::oberflaeche))
    o.flaechen.push_back(*f);
  std::vector<int> knoten;
  for (const Flaeche& f : o.flaechen) knoten.insert(knoten.end(), f.form.knoten + 1, f.form.knoten + 1 + f.form.anzahl());
  for (const Nahtknoten& k : s.knoten)
    if (nummer == einzelne && k.eigene.empty() && !k.innen) knoten.push_back(k.nummer);
  std::erase_if(knoten, [&](int k) { return !knoten_suchen(s, k); });
  o.knoten = nahtknoten_auflisten(std::move(knoten));
  flaechen_zuordnen(o);
  o.normalen = s.normalen, o.blechdicke = s.blechdicke;
  return o;
}

// Who picks the nodes of a sheet that lie over a block means the faces that reach over its edge, too. None: there are no such
// faces.
std::shared_ptr<Nahtteil> mit_ueberstehenden_blechen(const Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  Nahtpartner naht;
  for (const auto& [seite, ecken] : s.ueberstand)
    if (std::ranges::all_of(ecken, [&](int ecke) { return liegt_daneben(ecke, andere); })) naht.seiten.push_back(seite);
  if (naht.seiten.empty()) return nullptr;
  for (const Flaeche& f : s.flaechen) naht.seiten.push_back(f.seite);
  for (const Nahtknoten& k : s.knoten) naht.knoten.push_back(k.nummer);
  return nahtteil_bilden(naht, netz);
}

bool ist_flach(const Formpunkte& seite, const Knotennormalen& normalen) {
  constexpr double flach = 1e-6;
  float gewichte[groesste_seite] = {};
  std::fill_n(gewichte, seite.ecken, 1.f / static_cast<float>(seite.ecken));
  return std::abs(rundung_bestimmen(seite, normalen, gewichte)) < flach * seitengroesse(seite);
}

// Between the round surfaces that the faces of both sides stand for. Nothing round stands inside a flat face, so the flat gap
// counts there where it is the smaller one.
struct Rundspalt {
  double spalt, luft;  // luft: below 0 where solids overlap
  double rundung;      // how far both surfaces stand out over the faces
};

Rundspalt rundspalt_bestimmen(Auflage a, const Nahtknoten& k, const Knotennormalen& eigene, const Knotennormalen& andere) {
  constexpr double steilste = 0.15;  // seven faces around
  const double flacher_spalt = laenge(hebel_bestimmen(a.form, a.gewichte));
  float lokal[3];
  formkoordinaten_bestimmen(a.form, lokal);
  mpcwerte_begrenzen(a.form.ecken, lokal);
  const Vektor unten = rundpunkt_bestimmen(a.form, false, andere, lokal, a.gewichte);
  Vektor oben{0, 0, 0};  // from the node to its own surface
  double gegen = 0;
  for (const Flaeche* f : k.eigene) {
    const Vektor n = seitennormale(f->form, false);
    if (const double g = f->blech ? std::abs(punktprodukt(n, unten)) : -punktprodukt(n, unten); g > gegen)
      gegen = g, oben = rundung_am_knoten(f->form, eigene, k.nummer) * n;
  }
  const double hoehe = rundung_bestimmen(a.form, andere, a.gewichte);
  if (std::abs(hoehe) > steilste * seitengroesse(a.form)) return {flacher_spalt, flacher_spalt, 0};  // near the middle of the arc
  const Vektor zwischen = hebel_bestimmen(a.form, a.gewichte) + oben - hoehe * unten;
  const double spalt = ist_flach(a.form, andere) ? std::min(laenge(zwischen), hoehe_bestimmen(a, k)) : laenge(zwischen);
  const bool blech = ist_blech(a.seite);
  return {spalt, blech ? spalt : -punktprodukt(zwischen, unten), std::abs(hoehe) + laenge(oben)};
}

void lage_bestimmen(Nahtknoten& k, const Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  const Flaeche* f = gegenueber_suchen(k, andere, netz);
  if (!f) return;
  const auto ende = f->form.knoten + 1 + f->form.anzahl();
  const Auflage a = auflage_bilden(k.nummer, *f);
  if (!a.seite || std::find(f->form.knoten + 1, ende, k.nummer) != ende) return;  // the parts are one there
  if (f->blech && liegt_abgewandt(k, s, a, *f)) return;
  k.unter = f;
  k.abstand = laenge(hebel_bestimmen(a.form, a.gewichte));
  const double blech = f->blech ? schalendicke(elementproperty_lesen(f->seite / 10)) / 2 : 0;
  const double dicke = blech + halbe_blechdicke(k.nummer, netz);
  const Rundspalt rund = rundspalt_bestimmen(a, k, *s.normalen, *andere.normalen);
  k.gemessen = std::max(0., rund.spalt - dicke), k.luft = rund.luft, k.dicke = dicke, k.rundung = rund.rundung;
  k.darueber = liegt_darueber(a);
  k.genau = liegt_genau_darueber(a);
}

double kastenabstand(const Nahtteil& s, const float* p) {  // from the box around its faces
  if (s.suche.baum.empty()) return HUGE_VAL;
  const Flaechensuche::Baumkasten& k = s.suche.baum[0];
  const auto weg = [&](int i) { return static_cast<double>(std::max({0.f, k.unten[i] - p[i], p[i] - k.oben[i]})); };
  return laenge({weg(0), weg(1), weg(2)});
}

// Of the nodes that are no farther from the box around the other part.
void lagen_einer_seite_bestimmen(Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz, double weite) {
  for (Nahtknoten* k : s.nahe) static_cast<Lage&>(*k) = {};
  s.nahe.clear();
  for (Nahtknoten& k : s.knoten) {
    if (k.innen || kastenabstand(andere, knotenkoordinaten(k.nummer)) > weite) continue;
    lage_bestimmen(k, s, andere, netz);
    if (k.unter) s.nahe.push_back(&k);
  }
}

// What may lie between the box around a part and a node that belongs to the joint, besides the gap: rises, a growing gap, sheets.
double reserve_bestimmen(const Nahtteil& s, const Nahtteil& andere) {
  constexpr double rundung = 0.35, wachstum = 0.01;
  double kanten = 0;
  for (int i = 0; !andere.suche.baum.empty() && i < 3; ++i)
    kanten += static_cast<double>(andere.suche.baum[0].oben[i] - andere.suche.baum[0].unten[i]);
  return rundung * std::max(s.groesste, andere.groesste) + wachstum * kanten + s.blechdicke + andere.blechdicke;
}

// ---- Pins in their holes
//
// Coarse triangles know their round surface badly: a single gap is wrong by a part of what it stands out over them. But where
// there is play, the places agree on it, and all have their mean. Where the gaps scatter more than they are wide the pin fills
// its hole. Between these it touches one side. Each pin is judged on its own, or a tight one would glue the loose one beside it.

bool ist_runde_stelle(const Nahtknoten& k) {
  constexpr double merklich = 1e-3;  // of a face: circles of 300 have more, and the rounding of flat ones that lean far less
  const double wenig = merklich * k.unter->diagonale;  // who lies on the flat face has just its rise as a gap
  const auto dreieck = [](const Flaeche* f) { return f->form.ecken == 3; };
  return k.kommt_in_frage() && k.rundung > wenig && k.gemessen < k.rundung + wenig &&
         (dreieck(k.unter) || std::ranges::any_of(k.eigene, dreieck));
}

// The places between two smooth surfaces: a pin may be tight in one half of its hole and have play in the other.
struct Passung {
  std::vector<Nahtknoten*> stellen;
  double luft = 0, quadrate = 0, dicke = 0;
};

std::map<std::pair<int, int>, Passung> passungen_bestimmen(Nahtteil& a, Nahtteil& b) {
  std::map<std::pair<int, int>, Passung> passungen;
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) {
      if (!ist_runde_stelle(*k)) continue;
      const auto ueber = std::ranges::max_element(
          k->eigene, {}, [&](const Flaeche* f) { return std::abs(punktprodukt(f->normale, k->unter->normale)); });
      const int hier = k->eigene.empty() ? -1 : (*ueber)->oberflaeche, dort = k->unter->oberflaeche;
      Passung& p = passungen[s == &a ? std::pair(hier, dort) : std::pair(dort, hier)];
      p.stellen.push_back(k), p.luft += k->luft, p.quadrate += k->luft * k->luft, p.dicke += k->dicke;
    }
  return passungen;
}

void spiel_ausgleichen(Nahtteil& a, Nahtteil& b) {
  constexpr double einig = 2;
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) k->spalt = k->gemessen;
  for (const auto& [oberflaechen, passung] : passungen_bestimmen(a, b)) {
    const double anzahl = static_cast<double>(passung.stellen.size()), luft = passung.luft / anzahl;
    const double streuung = std::sqrt(std::max(0., passung.quadrate / anzahl - luft * luft));
    const double mittel = std::max(0., std::abs(luft) - passung.dicke / anzahl);
    for (Nahtknoten* k : passung.stellen)
      if (mittel <= streuung || mittel > einig * streuung) k->spalt = mittel <= streuung ? 0 : mittel;
  }
}

// ---- Who belongs to the joint

// Calls f(node, neighbour) for the edges between nodes that have a place on the other part, in both directions. A node in the
// middle makes two of one edge.
template <class Funktion>
void nachbarn_besuchen(Nahtteil& s, const Knotenelemente& netz, Funktion f) {
  for (Nahtknoten* k : s.nahe) {
    const auto besuchen = [&](int a, int b) {
      if (a != k->nummer && b != k->nummer) return;
      if (Nahtknoten* nachbar = knoten_suchen(s, a == k->nummer ? b : a); nachbar && nachbar->unter) f(*k, *nachbar);
    };
    for (const int e : netz.am_knoten(k->nummer))
      elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int a, int b, int mitte) {
        if (mitte && knoten_suchen(s, mitte))
          besuchen(a, mitte), besuchen(mitte, b);
        else
          besuchen(a, b);
      });
  }
}

// Its neighbour is nearer by more than half of the edge between them: it stands above the joint.
void stehende_auslassen(Nahtteil& s, const Knotenelemente& netz) {
  nachbarn_besuchen(s, netz, [](Nahtknoten& k, const Nahtknoten& nachbar) {
    k.steht |= k.abstand - nachbar.abstand > static_cast<double>(knotenabstand(k.nummer, nachbar.nummer)) / 2;
  });
}

double kleinster_spalt(const Nahtteil& s) {
  double spalt = kein_abstand;
  for (const Nahtknoten* k : s.nahe)
    if (k->kommt_in_frage()) spalt = std::min(spalt, k->spalt);
  return spalt;
}

// Those that are as near as the nearest one. Between picked faces any gap counts, but not beside them: a plate's nodes would hang
// on the edge of a small block.
void anliegende_bestimmen(Nahtteil& s, double naechster, bool ausgewaehlt) {
  constexpr double ein_wenig = 0.002;  // of a face
  for (Nahtknoten* k : s.nahe)
    k->dabei = k->kommt_in_frage() && (k->spalt <= naechster + ein_wenig * k->unter->diagonale || (ausgewaehlt && k->genau));
}

// Plates are seldom flat and parallel: from those that lie close the joint grows while the gap changes slowly.
void wachsen(Nahtteil& s, const Knotenelemente& netz) {
  constexpr double langsam = 0.01;
  std::vector<std::pair<Nahtknoten*, Nahtknoten*>> kanten;
  nachbarn_besuchen(s, netz, [&](Nahtknoten& a, Nahtknoten& b) {
    if (a.kommt_in_frage() && b.kommt_in_frage() &&
        std::abs(a.spalt - b.spalt) < langsam * static_cast<double>(knotenabstand(a.nummer, b.nummer)))
      kanten.emplace_back(&a, &b);
  });
  std::ranges::sort(kanten);
  std::vector<Nahtknoten*> offen;
  std::ranges::copy_if(s.nahe, std::back_inserter(offen), &Nahtknoten::dabei);
  while (!offen.empty()) {
    Nahtknoten* k = offen.back();
    offen.pop_back();
    for (const auto& [von, nach] : std::ranges::equal_range(kanten, k, {}, &std::pair<Nahtknoten*, Nahtknoten*>::first))
      if (!std::exchange(nach->dabei, true)) offen.push_back(nach);
  }
}

std::vector<const Flaeche*> beteiligte_flaechen(const Nahtteil& s) {  // of nodes that have a place on the other part
  std::vector<const Flaeche*> flaechen;
  for (const Nahtknoten* k : s.nahe) flaechen.insert(flaechen.end(), k->eigene.begin(), k->eigene.end());
  std::ranges::sort(flaechen);
  flaechen.erase(std::ranges::unique(flaechen).begin(), flaechen.end());
  return flaechen;
}

// 1 / radius, 0 = flat. Along a cylinder the normals differ only by the part of an edge that leads around it.
double kruemmung_bestimmen(const Flaeche& f, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(f.form, false);
  double drehungen = 0, wege = 0;
  for (int i = 1; i <= f.form.ecken; ++i) {
    const int j = i % f.form.ecken + 1;
    const Vektor drehung = eckennormale(f.form, j, eben, normalen) - eckennormale(f.form, i, eben, normalen);
    drehungen += punktprodukt(drehung, drehung), wege += std::abs(punktprodukt(drehung, f.form.punkt(j) - f.form.punkt(i)));
  }
  return wege > 0 ? drehungen / wege : 0;
}

bool liegt_ganz(Nahtteil& s, const Flaeche& f) {
  return std::all_of(f.form.knoten + 1, f.form.knoten + 1 + f.form.ecken, [&](int k) { return ist_dabei(s, k); });
}

// Of a whole face that lies close, and yet doesn't belong to the joint, nor does what it lies on. A bolt in its hole has play on
// purpose.
double ausgelassener_spalt(Nahtteil& s, Nahtteil& andere, double naechster) {
  constexpr double nah = 0.05, spiel = 0.03;  // of the face, and of the radius
  double kleinster = kein_abstand;
  for (const Flaeche* f : beteiligte_flaechen(s)) {
    double spalt = 0;
    for (int i = 1; i <= f->form.ecken; ++i) {
      const Nahtknoten* k = knoten_suchen(s, f->form.knoten[i]);
      const bool frei = k && k->kommt_in_frage() && !k->dabei && !liegt_ganz(andere, *k->unter);
      spalt = std::max(spalt, frei ? k->spalt : kein_abstand);
    }
    if (spalt < naechster + nah * f->diagonale && (spalt - naechster) * kruemmung_bestimmen(*f, *s.normalen) < spiel)
      kleinster = std::min(kleinster, spalt);
  }
  return kleinster;
}

// ---- Who hangs on whom

// From sheet to sheet, and where neither a face nor two beams of the node lie whole on the other part.
bool gibt_drehungen_weiter(Nahtteil& s, const Nahtknoten& k, const Knotenelemente& netz) {
  const std::span<const int> elemente = netz.am_knoten(k.nummer);
  const auto dreht = [](int e) { return elementgestalt(elementtyp_lesen(e)).freiheitsgrade == 6; };
  if (!elemente.empty() && std::ranges::none_of(elemente, dreht)) return false;
  if (k.unter->blech) return true;
  const auto liegender_balken = [&](int e) {
    const int* enden = elementknoten_lesen(e);
    return dimension(e) == 1 && ist_dabei(s, enden[1]) && ist_dabei(s, enden[2]);
  };
  return std::ranges::none_of(k.eigene, [&](const Flaeche* f) { return liegt_ganz(s, *f); }) &&
         std::ranges::count_if(elemente, liegender_balken) < 2;
}

struct Haengende {
  std::vector<Auflage> auflagen;
  std::vector<int> ganze;  // of these nodes those whose face lies whole on the other part, ascending
  bool haelt = false;      // by a whole face or by rotations
  double flaeche = 0;      // of their faces that lie whole on the other part
  double kanten = 0;       // the length of their edges there
  double dichte = 0;       // nodes of these faces, each shared with its neighbours: half a model has half of them
};

Haengende haengende_bestimmen(Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  Haengende h;
  for (const Nahtknoten* k : s.nahe) {
    if (!k->dabei) continue;
    Auflage a = auflage_bilden(k->nummer, *k->unter);
    const bool dreht = gibt_drehungen_weiter(s, *k, netz);
    if (dreht) drehungen_weitergeben(a, andere, netz);
    h.haelt |= dreht;
    h.auflagen.push_back(a);
    if (std::ranges::any_of(k->eigene, [&](const Flaeche* f) { return liegt_ganz(s, *f); })) h.ganze.push_back(k->nummer);
  }
  for (const Flaeche* f : beteiligte_flaechen(s))
    if (liegt_ganz(s, *f)) {
      h.haelt = true;
      h.flaeche += f->inhalt;
      h.dichte += (f->form.ecken - 2 + (f->form.mitten ? f->form.ecken : 0)) / 2.;
    }
  std::set<std::pair<int, int>> kanten;
  nachbarn_besuchen(s, netz, [&](const Nahtknoten& k, const Nahtknoten& nachbar) {
    if (k.dabei && nachbar.dabei && k.nummer < nachbar.nummer && kanten.emplace(k.nummer, nachbar.nummer).second)
      h.kanten += static_cast<double>(knotenabstand(k.nummer, nachbar.nummer));
  });
  return h;
}

bool haengen_die_zweiten(const Haengende& a, const Haengende& b) {
  constexpr double etwas_mehr = 1.05;  // as circles of unlike division have; a strip as narrow holds hardly anything
  const auto ungleich = [](double m, double n) { return std::max(m, n) > etwas_mehr * std::min(m, n); };
  if (a.haelt != b.haelt) return b.haelt;
  if (ungleich(a.flaeche, b.flaeche)) return b.flaeche > a.flaeche;
  if (a.flaeche == 0 && ungleich(a.kanten, b.kanten)) return b.kanten > a.kanten;
  return a.dichte > 0 && b.dichte > 0 ? b.dichte > a.dichte : b.auflagen.size() > a.auflagen.size();
}

// Those hang that lie on more of the other surface, and where both are alike, those with more nodes. What carries none of them
// would be free between them, and hangs, too. If neither holds by itself, both hang: two rows of nodes hold what each alone would
// let turn.
std::vector<Auflage> seite_waehlen(Haengende a, Haengende b) {
  constexpr double niemanden = 0.01;  // of a node
  const bool beide = !a.haelt && !b.haelt;
  if (!beide && haengen_die_zweiten(a, b)) std::swap(a, b);
  std::unordered_map<int, double> last;
  for (const Auflage& auflage : a.auflagen)
    for (const auto& [knoten, gewicht] : auflage.traeger) last[knoten] += std::abs(static_cast<double>(gewicht));
  for (Auflage& auflage : b.auflagen) {
    auflage.traegt = beide;
    if (beide || (last[auflage.knoten()] < niemanden && std::ranges::binary_search(b.ganze, auflage.knoten())))
      a.auflagen.push_back(std::move(auflage));
  }
  return a.auflagen;
}

// ---- A joint is the sum of its pairs of surfaces
//
//      ┌───────────────┐
//      │ ┌───────────┐ │      Who hangs is asked for each sole: below the one the plate's nodes, where
//      └─┘           └─┘      they are close together, at the other one the foot's.
//    ──┴┴┴──────────┴─────┴──

using Flaechenpaar = std::pair<int, int>;  // the numbers of surfaces that touch

// At a corner several surfaces meet. Those make a pair that look at each other most: a block in a corner has one with the floor
// and one with the wall. The bevel of its sole looks at the floor, too, but less. The edge of a sheet looks at nobody.
void flaechenpaare_anfuegen(const Nahtknoten& k, const Nahtteil& andere, std::vector<Flaechenpaar>& paare) {
  constexpr double so_nah = 0.002, so_gut = 0.01;  // of a face, and of a cosine
  const auto blick = [](const Flaeche& a, const Flaeche& b) { return std::abs(punktprodukt(a.normale, b.normale)); };
  const double wenig = so_nah * k.unter->diagonale;
  const auto von_hinten = [&](const Flaeche& f) {  // a sheet sees the far side of a thin plate, too
    return !f.blech && punktprodukt(knotenort(k.nummer) - f.mitte, f.normale) < -wenig;
  };
  std::vector<const Flaeche*> dortige = {k.unter};
  for (const Flaechentreffer& t :
       nahe_flaechen(andere.suche, knotenkoordinaten(k.nummer), static_cast<float>(k.spalt + k.dicke + wenig)))
    if (const Flaeche& f = andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; k.dicke == 0 || !von_hinten(f))
      dortige.push_back(&f);
  std::map<Flaechenpaar, double> blicke;
  std::map<int, double> beste_hier, beste_dort;
  for (const Flaeche* hier : k.eigene)
    for (const Flaeche* dort : dortige) {
      if (!liegen_aufeinander(*hier, *dort)) continue;
      const int h = hier->oberflaeche, d = dort->oberflaeche;
      for (double* bisher : {&blicke[{h, d}], &beste_hier[h], &beste_dort[d]}) *bisher = std::max(*bisher, blick(*hier, *dort));
    }
  for (const auto& [paar, b] : blicke)
    if (b + so_gut > std::max(beste_hier[paar.first], beste_dort[paar.second])) paare.push_back(paar);
  if (!blicke.empty()) return;
  const auto ueber = std::ranges::max_element(k.eigene, {}, [&](const Flaeche* f) { return blick(*f, *k.unter); });
  paare.emplace_back(k.eigene.empty() ? einzelne : (*ueber)->oberflaeche, k.unter->oberflaeche);
}

std::vector<Flaechenpaar> flaechenpaare_bestimmen(const Nahtteil& a, const Nahtteil& b) {
  std::vector<Flaechenpaar> paare, umgekehrte;
  for (const Nahtknoten* k : a.nahe)
    if (k->dabei) flaechenpaare_anfuegen(*k, b, paare);
  for (const Nahtknoten* k : b.nahe)
    if (k->dabei) flaechenpaare_anfuegen(*k, a, umgekehrte);
  for (const auto& [dort, hier] : umgekehrte) paare.emplace_back(hier, dort);
  std::ranges::sort(paare);
  paare.erase(std::ranges::unique(paare).begin(), paare.end());
  return paare;
}

void lagen_bestimmen(Nahtteil& a, Nahtteil& b, const Knotenelemente& netz, double weite) {
  lagen_einer_seite_bestimmen(a, b, netz, weite);
  lagen_einer_seite_bestimmen(b, a, netz, weite);
  spiel_ausgleichen(a, b);
  for (Nahtteil* s : {&a, &b}) stehende_auslassen(*s, netz);
}

// The joint of one pair, and how much of its surfaces lies on each other.
struct Paarnaht {
  std::vector<Auflage> auflagen;
  double flaeche = 0;
};

// Through which pair a node hangs, and on whom.
struct Haltepunkt {
  int paar;
  std::vector<int> traeger;
};
using Haltepunkte = std::unordered_map<int, Haltepunkt>;  // by node

// By way of another pair a node could hang on itself, and forces would come from nothing: the rim of a hole on the bolt in it,
// and the head of the bolt on this rim. Within one pair both sides may hang on each other.
bool haengt_an_sich(int knoten, const Haltepunkt& neuer, const Haltepunkte& bisherige) {
  std::set<std::pair<int, bool>> besucht;  // with whether another pair lies on the way
  std::vector<std::pair<int, bool>> offen;
  const auto weitergehen = [&](const Haltepunkt& h, bool anderes) {
    for (const int t : h.traeger)
      if (besucht.emplace(t, anderes).second) offen.emplace_back(t, anderes);
  };
  weitergehen(neuer, false);
  while (!offen.empty()) {
    const auto [k, anderes] = offen.back();
    offen.pop_back();
    if (k == knoten && anderes) return true;
    if (const auto h = bisherige.find(k); h != bisherige.end()) weitergehen(h->second, anderes || h->second.paar != neuer.paar);
  }
  return false;
}

// The larger ones first, in whatever order the parts were named.
std::vector<Auflage> paare_vereinen(std::vector<Paarnaht> paare) {
  std::erase_if(paare, [](const Paarnaht& p) { return p.auflagen.empty(); });
  std::ranges::sort(paare, {}, [](const Paarnaht& p) {
    const Auflage& erste = *std::ranges::min_element(p.auflagen, {}, &Auflage::knoten);
    return std::tuple(-p.flaeche, -std::ssize(p.auflagen), erste.knoten(), erste.seite);
  });
  if (paare.size() == 1) return std::move(paare[0].auflagen);
  std::vector<Auflage> auflagen;
  Haltepunkte haltepunkte;
  for (int paar = 0; paar < std::ssize(paare); ++paar)
    for (Auflage& a : paare[paar].auflagen) {
      Haltepunkt h = {paar, {}};
      for (const auto& [knoten, gewicht] : a.traeger)
        if (gewicht != 0) h.traeger.push_back(knoten);
      if (haltepunkte.contains(a.knoten()) || (paar > 0 && haengt_an_sich(a.knoten(), h, haltepunkte))) continue;
      haltepunkte.emplace(a.knoten(), std::move(h));
      auflagen.push_back(std::move(a));
    }
  return auflagen;
}

// abstand: below 0 the smallest gap counts.
Paarnaht paar_verbinden(Nahtteil& a, Nahtteil& b, const Knotenelemente& netz, double abstand, bool ausgewaehlt, double weite) {
  lagen_bestimmen(a, b, netz, weite);
  const double spalt = abstand >= 0 ? abstand : std::min(kleinster_spalt(a), kleinster_spalt(b));
  for (Nahtteil* s : {&a, &b}) {
    anliegende_bestimmen(*s, spalt, ausgewaehlt);
    wachsen(*s, netz);
  }
  Haengende ha = haengende_bestimmen(a, b, netz), hb = haengende_bestimmen(b, a, netz);
  Paarnaht naht = {{}, std::max(ha.flaeche, hb.flaeche)};
  naht.auflagen = seite_waehlen(std::move(ha), std::move(hb));
  return naht;
}

void beteiligte_uebernehmen(Nahtteil& s, const Nahtteil& oberflaeche) {
  for (const Nahtknoten* k : oberflaeche.nahe)
    if (Nahtknoten* ganz = k->dabei ? knoten_suchen(s, k->nummer) : nullptr; ganz && ganz->unter) ganz->dabei = true;
}

// Only nodes near the other part are looked at. How near is known when the smallest gap is.
Naht teile_verbinden(Nahtteil& erstes, Nahtteil& zweites, const Knotenelemente& netz, double abstand) {
  const std::shared_ptr<Nahtteil> breites = mit_ueberstehenden_blechen(erstes, zweites, netz);
  Nahtteil& a = breites ? *breites : erstes;
  const std::shared_ptr<Nahtteil> zweites_breites = mit_ueberstehenden_blechen(zweites, a, netz);
  Nahtteil& b = zweites_breites ? *zweites_breites : zweites;
  const bool ausgewaehlt = a.ausgewaehlt && b.ausgewaehlt, ueberall = abstand >= 0 || ausgewaehlt;
  const double reserve = std::max(reserve_bestimmen(a, b), reserve_bestimmen(b, a));
  constexpr double beruehrend = 0.1;
  double weite = ueberall ? HUGE_VAL : beruehrend * reserve, spalt = HUGE_VAL;
  for (bool genug = false; !genug; weite = spalt < kein_abstand ? spalt : HUGE_VAL) {
    lagen_bestimmen(a, b, netz, weite + reserve);
    spalt = std::min(kleinster_spalt(a), kleinster_spalt(b));
    genug = spalt <= weite;
  }
  if (abstand >= 0) spalt = abstand;
  for (Nahtteil* s : {&a, &b}) anliegende_bestimmen(*s, spalt, ausgewaehlt);
  const std::vector<Flaechenpaar> flaechenpaare = flaechenpaare_bestimmen(a, b);
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) k->dabei = false;
  std::vector<Paarnaht> paare;
  for (const auto& [hier, dort] : flaechenpaare) {
    Nahtteil &u = oberflaeche_herausloesen(a, hier), &v = oberflaeche_herausloesen(b, dort);
    paare.push_back(paar_verbinden(u, v, netz, abstand, ausgewaehlt, ueberall ? HUGE_VAL : spalt + reserve));
    beteiligte_uebernehmen(a, u), beteiligte_uebernehmen(b, v);
  }
  const double ausgelassen =
      abstand < 0 ? std::min(ausgelassener_spalt(a, b, spalt), ausgelassener_spalt(b, a, spalt)) : kein_abstand;
  return {paare_vereinen(std::move(paare)), ausgelassen < kein_abstand ? ausgelassen : 0};
}

}  // namespace

Nahtpartner nahtpartner_bestimmen(int set, const Knotenelemente& netz) {
  const std::span<const int> knoten = zaehlinhalt(knotensetknoten_lesen(set));
  Nahtpartner naht = {{knoten.begin(), knoten.end()}, seiten_zwischen(knoten, netz)};
  for (const int seite : naht.seiten) {
    const Formpunkte f = seite_lesen(seite);
    naht.knoten.insert(naht.knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
  }
  std::ranges::sort(naht.knoten);
  naht.knoten.erase(std::ranges::unique(naht.knoten).begin(), naht.knoten.end());
  return naht;
}

std::vector<Auflage> auflagen_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz,
                                        double abstand) {
  return naht_bestimmen(erste, zweite, netz, abstand).auflagen;
}

Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, double abstand) {
  Nahtteile teile;
  return naht_bestimmen(erste, zweite, netz, teile, abstand);
}

Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, Nahtteile& teile,
                    double abstand) {
  const auto teil = [&](const Nahtpartner& naht) {
    const auto bekannt = std::ranges::find(teile, naht, &Nahtteile::value_type::first);
    return bekannt != teile.end() ? bekannt->second : teile.emplace_back(naht, nahtteil_bilden(naht, netz)).second;
  };
  const std::shared_ptr<Nahtteil> a = teil(erste), b = teil(zweite);
  return teile_verbinden(*a, *b, netz, abstand);
}

bool liegt_darueber(const Auflage& a) {
  constexpr double daneben = 0.1;
  return versatz_bestimmen(a) <= daneben * seitengroesse(a.form);
}

std::vector<Auflage> naechste_auflagen(const std::vector<int>& knoten, const std::vector<int>& seiten,
                                       const Knotenelemente& netz) {
  Nahtteil s;
  flaechen_auflisten(s, seiten);
  flaechen_zuordnen(s);
  std::vector<Auflage> auflagen;
  for (const int k : knoten) {
    const int treffer = naechste_flaeche(s.suche, knotenkoordinaten(k)).flaeche;
    auflagen.push_back(treffer ? auflage_bilden(k, s.flaechen[static_cast<std::size_t>(treffer) - 1]) : Auflage{});
    if (treffer) drehungen_weitergeben(auflagen.back(), s, netz);
  }
  return auflagen;
}

std::vector<int> nahtpaare(const Auflage& a) {
  std::vector<int> paare = {a.knoten(), float2integer(-1)};
  for (const auto& [knoten, gewicht] : a.traeger) paare.insert(paare.end(), {knoten, float2integer(gewicht)});
  return paare;
}

void naht_schreiben(const std::string& name, int nummer, const Auflage& a) {
  const std::vector<int> paare = nahtpaare(a);
  std::vector<int> satz = {MPC_RBE3, a.freiheitsgrade, 0, nummer, static_cast<int>(paare.size())};
  satz.insert(satz.end(), paare.begin(), paare.end());
  mpc_schreiben(satz.data());
  const std::string ganz = std::string(nahtname) + (name.empty() ? "" : name + "_") + std::to_string(nummer);
  mpcnamen_schreiben(ganz, ganz);
}

}  // namespace korvex
