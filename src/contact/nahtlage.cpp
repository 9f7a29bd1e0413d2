#include "contact/nahtlage.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

#include "contact/aufstandsflaeche.h"
#include "contact/rundflaeche.h"
#include "mesh/flaechensuche.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// At the edge of a part two faces are equally near to what stands there. It wants the one that its own end looks at.
const Nahtflaeche* standflaeche_suchen(const Nahtknoten& k, const Nahtteil& andere, const Flaechentreffer& naechste,
                                       const Knotenelemente& netz) {
  constexpr double wenig = 0.01;  // of a face, and of a cosine
  Vektor hinaus{0, 0, 0};
  for (const int e : netz.am_knoten(k.nummer))
    if (dimension(e) < 3)
      for (const int ecke : ecken_lesen(e)) hinaus = hinaus + normiert(knotenort(k.nummer) - knotenort(ecke));
  hinaus = normiert(hinaus);
  const auto blick = [&](const Nahtflaeche& f) {
    const double gegen = -punktprodukt(hinaus, f.normale);
    return f.blech ? std::abs(gegen) : gegen;
  };
  const Nahtflaeche* beste = &andere.flaechen[static_cast<std::size_t>(naechste.flaeche) - 1];
  const double weite = static_cast<double>(naechste.abstand) + wenig * beste->diagonale;
  for (const Flaechentreffer& t : nahe_flaechen(andere.suche, knotenkoordinaten(k.nummer), static_cast<float>(weite)))
    if (const Nahtflaeche& f = andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; blick(f) > blick(*beste) + wenig)
      beste = &f;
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
const Nahtflaeche* gegenueber_suchen(const Nahtknoten& k, const Nahtteil& andere, const Knotenelemente& netz) {
  const auto flaeche = [&](const Flaechentreffer& t) { return &andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; };
  const auto passt = [&](const Flaechentreffer& t) {
    return std::ranges::any_of(k.eigene, [&](const Nahtflaeche* f) { return liegen_aufeinander(*f, *flaeche(t)); });
  };
  const float* ort = knotenkoordinaten(k.nummer);
  const Flaechentreffer erste = naechste_flaeche(andere.suche, ort);
  if (!erste.flaeche) return nullptr;
  if (k.eigene.empty()) return standflaeche_suchen(k, andere, erste, netz);
  constexpr double fast_so_nah = 0.15;  // of a face
  const bool blech = std::ranges::any_of(k.eigene, &Nahtflaeche::blech);
  const double weiter = fast_so_nah * flaeche(erste)->diagonale;
  const std::vector<Flaechentreffer> nahe = nahe_flaechen(andere.suche, ort, erste.abstand + static_cast<float>(weiter));
  std::vector<Flaechentreffer> passende;
  std::ranges::copy_if(nahe, std::back_inserter(passende), passt);
  if (passende.empty()) return blech ? standflaeche_suchen(k, andere, erste, netz) : nullptr;
  const Flaechentreffer beste =
      *std::ranges::min_element(passende, {}, [](const Flaechentreffer& t) { return std::pair(t.abstand, t.flaeche); });
  const Nahtflaeche* f = flaeche(beste);
  const bool von_hinten = !f->blech && punktprodukt(knotenort(k.nummer) - f->mitte, f->normale) < 0;
  const auto davor = [&](const Flaechentreffer& t) { return t.abstand < beste.abstand && sehen_sich(*flaeche(t), *f); };
  return von_hinten && std::ranges::any_of(nahe, davor) ? nullptr : f;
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
  const auto reicht_hinein = [&](const Nahtflaeche* f) { return versatz_bestimmen(a) <= daneben * f->diagonale; };
  const bool darueber = liegt_genau_darueber(a) || std::ranges::any_of(k.eigene, reicht_hinein);
  return darueber ? std::abs(punktprodukt(weg, seitennormale(a.form, false))) : laenge(weg);
}

// The far side of a solid looks at a sheet, too, but its near side lies between them.
//
//   ──────────── sheet
//   ┌──o──o──┐
//   └──x──x──┘
//
bool liegt_abgewandt(const Nahtknoten& k, const Nahtteil& s, const Auflage& a, const Nahtflaeche& blech) {
  constexpr double merklich = 1e-3;  // of a face
  const Vektor weg = hebel_bestimmen(a.form, a.gewichte);
  const double weite = std::abs(punktprodukt(weg, blech.normale)) / 2 - merklich * blech.diagonale;
  if (weite <= 0) return false;
  float dort[3];
  ablegen(knotenort(k.nummer) - weg, dort);
  return std::ranges::any_of(nahe_flaechen(s.suche, dort, static_cast<float>(weite)), [&](const Flaechentreffer& t) {
    return sehen_sich(s.flaechen[static_cast<std::size_t>(t.flaeche) - 1], blech);
  });
}

bool ist_flach(const Formpunkte& seite, const Knotennormalen& normalen) {
  float gewichte[groesste_seite] = {};
  std::fill_n(gewichte, seite.ecken, 1.f / static_cast<float>(seite.ecken));
  return std::abs(rundung_bestimmen(seite, normalen, gewichte)) < merkliche_rundung * seitengroesse(seite);
}

// Between the round surfaces that the faces of both sides stand for. Nothing round stands inside a flat face, so the flat gap
// counts there.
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
  for (const Nahtflaeche* f : k.eigene) {
    const Vektor n = seitennormale(f->form, false);
    if (const double g = std::abs(punktprodukt(n, unten)); g > gegen)
      gegen = g, oben = rundung_am_knoten(f->form, eigene, k.nummer) * n;
  }
  const double hoehe = rundung_bestimmen(a.form, andere, a.gewichte);
  if (std::abs(hoehe) > steilste * seitengroesse(a.form)) return {flacher_spalt, flacher_spalt, 0};  // near the middle of the arc
  const Vektor zwischen = hebel_bestimmen(a.form, a.gewichte) + oben - hoehe * unten;
  const double spalt = ist_flach(a.form, andere) ? hoehe_bestimmen(a, k) : laenge(zwischen);
  const bool blech = ist_blech(a.seite);
  return {spalt, blech ? spalt : -punktprodukt(zwischen, unten), std::abs(hoehe) + laenge(oben)};
}

void lage_bestimmen(Nahtknoten& k, const Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  const Nahtflaeche* f = gegenueber_suchen(k, andere, netz);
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

}  // namespace

bool sehen_sich(const Nahtflaeche& a, const Nahtflaeche& b) {
  constexpr double schraeg = 0.5;
  const double richtung = punktprodukt(a.normale, b.normale);
  return a.blech || b.blech ? std::abs(richtung) > schraeg : richtung < -schraeg;
}

bool liegen_aufeinander(const Nahtflaeche& a, const Nahtflaeche& b) {
  constexpr double merklich = 0.01;  // of the narrower one
  if (!sehen_sich(a, b)) return false;
  if (!a.blech && !b.blech) return true;
  const auto spanne = [](const Nahtflaeche& f, const Vektor& quer) {
    double orte[4];
    for (int i = 0; i < f.form.ecken; ++i) orte[i] = punktprodukt(f.form.punkt(i + 1), quer);
    return std::ranges::minmax(std::span(orte, static_cast<std::size_t>(f.form.ecken)));
  };
  for (const Nahtflaeche* f : {&a, &b})
    for (int i = 1; i <= f->form.ecken; ++i) {
      const Vektor quer = kreuzprodukt(f->form.punkt(i % f->form.ecken + 1) - f->form.punkt(i), b.normale);
      const auto hier = spanne(a, quer), dort = spanne(b, quer);
      const double gemeinsam = std::min(hier.max, dort.max) - std::max(hier.min, dort.min);
      if (gemeinsam < merklich * std::min(hier.max - hier.min, dort.max - dort.min)) return false;
    }
  return true;
}

Auflage auflage_bilden(int knoten, const Nahtflaeche& f) {
  Auflage a;
  a.form = f.form;
  formpunkt_setzen(a.form, 0, knoten);
  if (formgewichte_bestimmen(a.form, a.gewichte)) a.seite = f.seite;
  for (int i = 1; i <= a.form.anzahl(); ++i) a.traeger.emplace_back(a.form.knoten[i], a.gewichte[i - 1]);
  return a;
}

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

bool liegt_darueber(const Auflage& a) {
  constexpr double daneben = 0.1;
  return versatz_bestimmen(a) <= daneben * seitengroesse(a.form);
}

bool liegt_daneben(int knoten, const Nahtteil& andere) {
  const int treffer = naechste_flaeche(andere.suche, knotenkoordinaten(knoten)).flaeche;
  return treffer && !liegt_darueber(auflage_bilden(knoten, andere.flaechen[static_cast<std::size_t>(treffer) - 1]));
}

void lagen_einer_seite_bestimmen(Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz, double weite) {
  for (Nahtknoten* k : s.nahe) static_cast<Nahtlage&>(*k) = {};
  s.nahe.clear();
  constexpr int stueck = 64;
  parallel_schleife(0, std::ssize(s.knoten) - 1, stueck, [&](long long von, long long bis) {
    for (Nahtknoten& k : std::span(s.knoten).subspan(von, bis - von + 1))
      if (!k.innen && !std::ranges::binary_search(*s.eingelassene, k.nummer) &&
          kastenabstand(andere, knotenkoordinaten(k.nummer)) <= weite)
        lage_bestimmen(k, s, andere, netz);
  });
  for (Nahtknoten& k : s.knoten)
    if (k.unter) s.nahe.push_back(&k);
}

double reserve_bestimmen(const Nahtteil& s, const Nahtteil& andere) {
  constexpr double rundung = 0.35, wachstum = 0.01;
  double kanten = 0;
  for (int i = 0; !andere.suche.baum.empty() && i < 3; ++i)
    kanten += static_cast<double>(andere.suche.baum[0].oben[i] - andere.suche.baum[0].unten[i]);
  return rundung * std::max(s.groesste, andere.groesste) + wachstum * kanten + s.blechdicke + andere.blechdicke;
}

}  // namespace korvex
