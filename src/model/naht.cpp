#include "model/naht.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <unordered_map>
#include <utility>

#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/rbe3.h"
#include "model/rundflaeche.h"
#include "model/vektor.h"

namespace korvex {

namespace {

Vektor punkt(const Formpunkte& f, int i) { return {f.x[i], f.y[i], f.z[i]}; }

double diagonale(const Formpunkte& f) {
  double d = laenge(punkt(f, 3) - punkt(f, 1));
  if (f.ecken == 3) d = std::max({d, laenge(punkt(f, 2) - punkt(f, 1)), laenge(punkt(f, 3) - punkt(f, 2))});
  return d;
}

struct Flaeche {
  int seite;  // element x 10 + side
  Formpunkte form;
  Vektor mitte, normale;  // that of a solid leads out of it
  double diagonale, inhalt;
  bool blech;
};

Flaeche flaeche_bilden(int seite) {
  const int element = seite / 10;
  Flaeche f = {};
  f.seite = seite;
  f.form = elementseite_lesen(element, seite % 10);
  f.diagonale = diagonale(f.form);
  f.blech = ist_schale(elementtyp_lesen(element));
  for (int i = 1; i <= f.form.ecken; ++i) f.mitte = f.mitte + 1. / f.form.ecken * punkt(f.form, i);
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

// ---- The two sides

struct Nahtknoten {
  int nummer = 0;
  std::vector<const Flaeche*> eigene;    // of its side
  const Flaeche* unter = nullptr;        // of the other side: the one on which it may lie
  double abstand = 0, spalt = 0;         // from there, and between the round surfaces; half of the thickness of sheets is no gap
  double luft = 0, rundung = 0;          // of a Rundspalt
  bool darueber = false, genau = false;  // over the face, or a little beside it; just over it
  bool dabei = false;                    // it belongs to the joint

  bool liegt() const { return unter && darueber; }
};

struct Seite {
  std::vector<Nahtknoten> knoten;  // by number
  std::vector<Flaeche> flaechen;
  Flaechensuche suche;
  Knotennormalen normalen;
  bool ausgewaehlt = false;  // faces of solids that somebody has picked: the solids behind them are not in the set
};

Nahtknoten* knoten_suchen(Seite& s, int nummer) {
  const auto k = std::ranges::lower_bound(s.knoten, nummer, {}, &Nahtknoten::nummer);
  return k != s.knoten.end() && k->nummer == nummer ? &*k : nullptr;
}

bool ist_dabei(Seite& s, int nummer) {
  const Nahtknoten* k = knoten_suchen(s, nummer);
  return k && k->dabei;
}

bool haelt_koerper(Seite& s, int element) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const std::span<const int> ecken(elementknoten_lesen(element) + 1, gestalt.ecken);
  return gestalt.dimension == 3 && std::ranges::all_of(ecken, [&](int k) { return knoten_suchen(s, k); });
}

std::vector<Nahtknoten> nahtknoten_auflisten(std::vector<int> nummern) {
  std::ranges::sort(nummern);
  nummern.erase(std::ranges::unique(nummern).begin(), nummern.end());
  std::vector<Nahtknoten> knoten(nummern.size());
  for (std::size_t i = 0; i < nummern.size(); ++i) knoten[i].nummer = nummern[i];
  return knoten;
}

Seite seite_bilden(const Nahtseite& naht) {
  Seite s;
  s.knoten = nahtknoten_auflisten(naht.knoten);
  for (const int seite : aussenseiten(naht.seiten))
    if (const Flaeche f = flaeche_bilden(seite); f.form.ecken >= 3) s.flaechen.push_back(f);
  for (const Flaeche& f : s.flaechen) {
    flaeche_anfuegen(s.suche, f.form.ecken, f.form.x, f.form.y, f.form.z);
    for (int i = 1; i <= f.form.anzahl(); ++i)
      if (Nahtknoten* k = knoten_suchen(s, f.form.knoten[i])) k->eigene.push_back(&f);
  }
  flaechensuche_aufbauen(s.suche);
  std::vector<int> seiten;
  for (const Flaeche& f : s.flaechen) seiten.push_back(f.seite);
  s.normalen = knotennormalen_bestimmen(std::move(seiten), false);
  const auto ganze = std::ranges::count_if(s.flaechen, [&](const Flaeche& f) { return haelt_koerper(s, f.seite / 10); });
  s.ausgewaehlt = 2 * ganze < std::ssize(s.flaechen) && std::ranges::none_of(s.flaechen, &Flaeche::blech);
  return s;
}

// ---- Which face a node lies on

std::span<const int> elemente_am(const Knotenelemente& netz, int knoten) { return zaehlfeld(netz.am_knoten(knoten)).subspan(1); }

int dimension(int element) { return elementgestalt(elementtyp_lesen(element)).dimension; }

bool sehen_sich(const Flaeche& a, const Flaeche& b) {
  constexpr double schraeg = 0.5;
  const double richtung = punktprodukt(a.normale, b.normale);
  return a.blech || b.blech ? std::abs(richtung) > schraeg : richtung < -schraeg;
}

// The nearest face. At the edge of a part two are equally near, and the node wants one that looks at one of its own:
//
//      o---o
//      |   |        x  is as near to the side of the plate as to its top
//   +--o---x
//   |      |
const Flaeche* gegenueber_suchen(const Nahtknoten& k, const Seite& andere) {
  const auto flaeche = [&](const Flaechentreffer& t) { return &andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; };
  const auto passt = [&](const Flaechentreffer& t) {
    return k.eigene.empty() || std::ranges::any_of(k.eigene, [&](const Flaeche* e) { return sehen_sich(*e, *flaeche(t)); });
  };
  const float* ort = knotenkoordinaten(k.nummer);
  const Flaechentreffer erste = naechste_flaeche(andere.suche, ort);
  if (!erste.flaeche) return nullptr;
  if (passt(erste)) return flaeche(erste);
  std::vector<Flaechentreffer> nahe =
      nahe_flaechen(andere.suche, ort, erste.abstand + static_cast<float>(flaeche(erste)->diagonale));
  std::erase_if(nahe, [&](const Flaechentreffer& t) { return !passt(t); });
  if (nahe.empty()) return std::ranges::any_of(k.eigene, &Flaeche::blech) ? flaeche(erste) : nullptr;
  return flaeche(*std::ranges::min_element(nahe, {}, [](const Flaechentreffer& t) { return std::pair(t.abstand, t.flaeche); }));
}

Auflage auflage_bilden(int knoten, const Flaeche& f) {
  Auflage a;
  a.form = f.form;
  formpunkt_setzen(a.form, 0, knoten);
  if (formgewichte_bestimmen(a.form, a.gewichte)) a.seite = f.seite;
  return a;
}

double halbe_blechdicke(int knoten, const Knotenelemente& netz) {
  double dicke = 0;
  for (const int e : elemente_am(netz, knoten))
    if (dimension(e) == 2) dicke = std::max(dicke, schalendicke(elementproperty_lesen(e)));
  return dicke / 2;
}

// How far it is beside the face.
double versatz_bestimmen(const Auflage& a) {
  const Vektor weg = hebel_bestimmen(a), n = seitennormale(a.form, false);
  return laenge(weg - punktprodukt(weg, n) * n);
}

bool liegt_daneben(int knoten, const Seite& andere) {
  const int treffer = naechste_flaeche(andere.suche, knotenkoordinaten(knoten)).flaeche;
  return treffer && !liegt_darueber(auflage_bilden(knoten, andere.flaechen[static_cast<std::size_t>(treffer) - 1]));
}

// Who picks the nodes of a sheet that lie over a block means the faces that reach over its edge, too.
Seite mit_ueberstehenden_blechen(Seite s, Nahtseite naht, const Seite& andere, const Knotenelemente& netz) {
  const std::size_t vorher = naht.seiten.size();
  for (const Nahtknoten& k : s.knoten)
    for (const int e : elemente_am(netz, k.nummer)) {
      if (dimension(e) != 2 || k.eigene.empty()) continue;
      std::vector<int> weitere;
      for (const int ecke : std::span(elementknoten_lesen(e) + 1, elementgestalt(elementtyp_lesen(e)).ecken))
        if (!knoten_suchen(s, ecke)) weitere.push_back(ecke);
      if (!weitere.empty() && std::ranges::all_of(weitere, [&](int ecke) { return liegt_daneben(ecke, andere); }))
        naht.seiten.push_back(10 * e + 1);
    }
  return naht.seiten.size() == vorher ? std::move(s) : seite_bilden(naht);
}

// Meshers put some nodes of a solid a hair below its round surface.
bool ist_innen(const Nahtknoten& k, Seite& s, const Knotenelemente& netz) {
  const std::span<const int> elemente = elemente_am(netz, k.nummer);
  return k.eigene.empty() && !elemente.empty() && std::ranges::all_of(elemente, [&](int e) { return haelt_koerper(s, e); });
}

bool ist_flach(const Formpunkte& seite, const Knotennormalen& normalen) {
  constexpr double flach = 1e-6;
  float gewichte[groesste_seite] = {};
  std::fill_n(gewichte, seite.ecken, 1.f / static_cast<float>(seite.ecken));
  return std::abs(rundung_bestimmen(seite, normalen, gewichte)) < flach * diagonale(seite);
}

// Between the round surfaces that the faces of both sides stand for. Nothing round stands inside a flat face, so the flat gap
// counts there where it is the smaller one.
struct Rundspalt {
  double spalt, luft;  // luft: below 0 where solids overlap
  double rundung;      // how far both surfaces stand out over the faces
};

Rundspalt rundspalt_bestimmen(Auflage a, const Nahtknoten& k, const Knotennormalen& eigene, const Knotennormalen& andere) {
  constexpr double steilste = 0.15;  // seven faces around
  const double flacher_spalt = laenge(hebel_bestimmen(a));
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
  if (std::abs(hoehe) > steilste * diagonale(a.form)) return {flacher_spalt, flacher_spalt, 0};  // near the middle of the arc
  const Vektor zwischen = hebel_bestimmen(a) + oben - hoehe * unten;
  const double spalt = ist_flach(a.form, andere) ? std::min(laenge(zwischen), flacher_spalt) : laenge(zwischen);
  const bool blech = ist_schale(elementtyp_lesen(a.seite / 10));
  return {spalt, blech ? spalt : -punktprodukt(zwischen, unten), std::abs(hoehe) + laenge(oben)};
}

void lagen_bestimmen(Seite& s, const Seite& andere, const Knotenelemente& netz) {
  constexpr double genau = 0.01;
  for (Nahtknoten& k : s.knoten) {
    if (ist_innen(k, s, netz)) continue;
    const Flaeche* f = gegenueber_suchen(k, andere);
    if (!f) continue;
    const auto ende = f->form.knoten + 1 + f->form.anzahl();
    const Auflage a = auflage_bilden(k.nummer, *f);
    if (!a.seite || std::find(f->form.knoten + 1, ende, k.nummer) != ende) continue;  // the parts are one there
    k.unter = f;
    k.abstand = laenge(hebel_bestimmen(a));
    const double blech = f->blech ? schalendicke(elementproperty_lesen(f->seite / 10)) / 2 : 0;
    const double dicke = blech + halbe_blechdicke(k.nummer, netz);
    const Rundspalt rund = rundspalt_bestimmen(a, k, s.normalen, andere.normalen);
    k.spalt = std::max(0., rund.spalt - dicke), k.luft = rund.luft - dicke, k.rundung = rund.rundung;
    k.darueber = liegt_darueber(a);
    k.genau = versatz_bestimmen(a) <= genau * f->diagonale;
  }
}

// ---- Pins in their holes
//
// Coarse triangles know their round surface badly: a single gap is wrong by a part of what it stands out over them. But where
// there is play, the places agree on it, and all have their mean. Where the gaps scatter more than they are wide the pin fills
// its hole. Between these it touches one side. Each pin is judged on its own, or a tight one would glue the loose one beside it.

bool ist_runde_stelle(const Nahtknoten& k) {
  const auto dreieck = [](const Flaeche* f) { return f->form.ecken == 3; };
  return k.liegt() && k.rundung > 0 && (dreieck(k.unter) || std::ranges::any_of(k.eigene, dreieck));
}

// The places that lie on one another, from a node to those of the face below it and on. Gaps larger than the rises are none of
// this.
struct Passung {
  std::vector<Nahtknoten*> stellen;
  double luft = 0, quadrate = 0;
};

std::unordered_map<int, Passung> passungen_bestimmen(Seite& a, Seite& b) {
  std::unordered_map<int, int> weiter;  // from node to node, up to one that stands for all
  const auto erster = [&](int k) {
    for (auto i = weiter.try_emplace(k, k).first; i->second != k; i = weiter.find(k)) k = i->second = weiter.at(i->second);
    return k;
  };
  for (const Seite* s : {&a, &b})
    for (const Nahtknoten& k : s->knoten)
      for (int i = 1; ist_runde_stelle(k) && i <= k.unter->form.anzahl(); ++i)
        weiter[erster(k.unter->form.knoten[i])] = erster(k.nummer);
  std::unordered_map<int, Passung> passungen;
  for (Seite* s : {&a, &b})
    for (Nahtknoten& k : s->knoten) {
      if (!ist_runde_stelle(k) || k.spalt >= k.rundung) continue;
      Passung& p = passungen[erster(k.nummer)];
      p.stellen.push_back(&k), p.luft += k.luft, p.quadrate += k.luft * k.luft;
    }
  return passungen;
}

void spiel_ausgleichen(Seite& a, Seite& b) {
  constexpr double einig = 2;
  for (const auto& [knoten, passung] : passungen_bestimmen(a, b)) {
    const double anzahl = static_cast<double>(passung.stellen.size()), mittel = std::abs(passung.luft / anzahl);
    const double streuung = std::sqrt(std::max(0., passung.quadrate / anzahl - mittel * mittel));
    for (Nahtknoten* k : passung.stellen)
      if (mittel <= streuung || mittel > einig * streuung) k->spalt = mittel <= streuung ? 0 : mittel;
  }
}

// ---- Who belongs to the joint

// Calls f(node, neighbour) for the edges between nodes of the side, in both directions. A node in the middle makes two of one
// edge.
template <class Funktion>
void nachbarn_besuchen(Seite& s, const Knotenelemente& netz, Funktion f) {
  for (Nahtknoten& k : s.knoten) {
    const auto besuchen = [&](int a, int b) {
      if (a != k.nummer && b != k.nummer) return;
      if (Nahtknoten* nachbar = knoten_suchen(s, a == k.nummer ? b : a)) f(k, *nachbar);
    };
    for (const int e : elemente_am(netz, k.nummer))
      elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int a, int b, int mitte) {
        if (mitte && knoten_suchen(s, mitte))
          besuchen(a, mitte), besuchen(mitte, b);
        else
          besuchen(a, b);
      });
  }
}

// Its neighbour is nearer by more than half of the edge between them: it stands above the joint.
void stehende_auslassen(Seite& s, const Knotenelemente& netz) {
  std::vector<Nahtknoten*> stehende;
  nachbarn_besuchen(s, netz, [&](Nahtknoten& k, const Nahtknoten& nachbar) {
    if (k.unter && nachbar.unter &&
        k.abstand - nachbar.abstand > static_cast<double>(knotenabstand(k.nummer, nachbar.nummer)) / 2)
      stehende.push_back(&k);
  });
  for (Nahtknoten* k : stehende) k->unter = nullptr;
}

double kleinster_spalt(const Seite& s) {
  double spalt = kein_abstand;
  for (const Nahtknoten& k : s.knoten)
    if (k.liegt()) spalt = std::min(spalt, k.spalt);
  return spalt;
}

// Plates are seldom flat and parallel: from those that lie close the joint grows while the gap changes slowly.
void wachsen(Seite& s, const Knotenelemente& netz) {
  constexpr double langsam = 0.01;
  std::vector<std::pair<Nahtknoten*, Nahtknoten*>> kanten;
  nachbarn_besuchen(s, netz, [&](Nahtknoten& a, Nahtknoten& b) {
    if (a.liegt() && b.liegt() && std::abs(a.spalt - b.spalt) < langsam * static_cast<double>(knotenabstand(a.nummer, b.nummer)))
      kanten.emplace_back(&a, &b);
  });
  std::ranges::sort(kanten);
  std::vector<Nahtknoten*> offen;
  for (Nahtknoten& k : s.knoten)
    if (k.dabei) offen.push_back(&k);
  while (!offen.empty()) {
    Nahtknoten* k = offen.back();
    offen.pop_back();
    for (const auto& [von, nach] : std::ranges::equal_range(kanten, k, {}, &std::pair<Nahtknoten*, Nahtknoten*>::first))
      if (!std::exchange(nach->dabei, true)) offen.push_back(nach);
  }
}

// Those that are as near as the nearest one. Between picked faces any gap counts, but not beside them: a plate's nodes would hang
// on the edge of a small block.
void anliegende_bestimmen(Seite& s, const Knotenelemente& netz, double naechster, bool ausgewaehlt) {
  constexpr double ein_wenig = 0.002;  // of a face
  for (Nahtknoten& k : s.knoten) {
    if (!k.liegt()) continue;
    k.dabei = k.spalt <= naechster + ein_wenig * k.unter->diagonale || (ausgewaehlt && k.genau);
  }
  wachsen(s, netz);
}

// 1 / radius, 0 = flat. Along a cylinder the normals differ only by the part of an edge that leads around it.
double kruemmung_bestimmen(const Flaeche& f, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(f.form, false);
  double drehungen = 0, wege = 0;
  for (int i = 1; i <= f.form.ecken; ++i) {
    const int j = i % f.form.ecken + 1;
    const Vektor drehung = eckennormale(f.form, j, eben, normalen) - eckennormale(f.form, i, eben, normalen);
    drehungen += punktprodukt(drehung, drehung), wege += std::abs(punktprodukt(drehung, punkt(f.form, j) - punkt(f.form, i)));
  }
  return wege > 0 ? drehungen / wege : 0;
}

// Of a whole face that lies close, and yet doesn't belong to the joint. A bolt in its hole has play on purpose.
double ausgelassener_spalt(Seite& s, double naechster) {
  constexpr double nah = 0.05, spiel = 0.03;  // of the face, and of the radius
  double kleinster = kein_abstand;
  for (const Flaeche& f : s.flaechen) {
    double spalt = 0;
    for (int i = 1; i <= f.form.ecken; ++i) {
      const Nahtknoten* k = knoten_suchen(s, f.form.knoten[i]);
      spalt = std::max(spalt, k && k->liegt() && !k->dabei ? k->spalt : kein_abstand);
    }
    if (spalt < naechster + nah * f.diagonale && (spalt - naechster) * kruemmung_bestimmen(f, s.normalen) < spiel)
      kleinster = std::min(kleinster, spalt);
  }
  return kleinster;
}

// ---- Who hangs on whom

bool liegt_ganz(Seite& s, const Flaeche& f) {
  return std::all_of(f.form.knoten + 1, f.form.knoten + 1 + f.form.ecken, [&](int k) { return ist_dabei(s, k); });
}

// From sheet to sheet, and where neither a face nor two beams of the node lie whole on the other part.
bool gibt_drehungen_weiter(Seite& s, const Nahtknoten& k, const Knotenelemente& netz) {
  const std::span<const int> elemente = elemente_am(netz, k.nummer);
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
  bool haelt = false;  // by a whole face or by rotations
  bool rand = false;   // some belong to no face of their side
  double flaeche = 0;  // of their faces that lie whole on the other part
  double dichte = 0;   // nodes of these faces, each shared with its neighbours: half a model has half of them
};

Haengende haengende_bestimmen(Seite& s, const Knotenelemente& netz) {
  constexpr int verschiebungen = 7, alle = 63;
  Haengende h;
  for (const Nahtknoten& k : s.knoten) {
    if (!k.dabei) continue;
    Auflage a = auflage_bilden(k.nummer, *k.unter);
    a.freiheitsgrade = gibt_drehungen_weiter(s, k, netz) ? alle : verschiebungen;
    h.haelt |= a.freiheitsgrade == alle;
    h.rand |= k.eigene.empty();
    h.auflagen.push_back(a);
  }
  for (const Flaeche& f : s.flaechen)
    if (liegt_ganz(s, f)) {
      h.haelt = true;
      h.flaeche += f.inhalt;
      h.dichte += (f.form.ecken - 2 + (f.form.mitten ? f.form.ecken : 0)) / 2.;
    }
  return h;
}

// If neither holds by itself, both hang: two rows of nodes hold what each alone would let turn. Where as many nodes hang, more or
// less, those that lie on more of the other part do.
std::vector<Auflage> seite_waehlen(Haengende a, Haengende b) {
  constexpr double viel = 2, gerundet = 1.001;
  if (!a.haelt && !b.haelt) {
    a.auflagen.insert(a.auflagen.end(), b.auflagen.begin(), b.auflagen.end());
    return a.auflagen;
  }
  if (a.haelt != b.haelt) return a.haelt ? a.auflagen : b.auflagen;
  if (a.rand != b.rand) return a.rand ? a.auflagen : b.auflagen;
  const bool flaechen = a.dichte > 0 && b.dichte > 0;
  const double m = flaechen ? a.dichte : static_cast<double>(a.auflagen.size()),
               n = flaechen ? b.dichte : static_cast<double>(b.auflagen.size());
  const bool viel_mehr = std::max(m, n) > viel * std::min(m, n);
  const bool gleich_gross = std::max(a.flaeche, b.flaeche) <= gerundet * std::min(a.flaeche, b.flaeche);
  return (viel_mehr || gleich_gross ? n > m : b.flaeche > a.flaeche) ? b.auflagen : a.auflagen;
}

}  // namespace

std::vector<int> aussenseiten(std::vector<int> seiten) {
  std::ranges::sort(seiten);
  seiten.erase(std::ranges::unique(seiten).begin(), seiten.end());
  std::vector<std::pair<std::array<int, 4>, int>> nach_ecken;
  for (const int seite : seiten) {
    if (ist_schale(elementtyp_lesen(seite / 10))) continue;
    int liste[5] = {0};
    seitenknoten_ohne_physik_bestimmen(1, seite / 10, seite % 10, liste);
    std::array<int, 4> ecken = {};
    std::copy_n(liste + 1, liste[0], ecken.begin());
    std::ranges::sort(ecken);
    nach_ecken.emplace_back(ecken, seite);
  }
  std::ranges::sort(nach_ecken);
  std::vector<int> innere;
  for (std::size_t i = 1; i < nach_ecken.size(); ++i)
    if (nach_ecken[i].first == nach_ecken[i - 1].first)
      innere.insert(innere.end(), {nach_ecken[i - 1].second, nach_ecken[i].second});
  std::ranges::sort(innere);
  std::erase_if(seiten, [&](int seite) { return std::ranges::binary_search(innere, seite); });
  return seiten;
}

std::vector<Auflage> auflagen_bestimmen(const Nahtseite& erste, const Nahtseite& zweite, const Knotenelemente& netz,
                                        double abstand) {
  return naht_bestimmen(erste, zweite, netz, abstand).auflagen;
}

Naht naht_bestimmen(const Nahtseite& erste, const Nahtseite& zweite, const Knotenelemente& netz, double abstand) {
  Seite a = seite_bilden(erste), b = seite_bilden(zweite);
  a = mit_ueberstehenden_blechen(std::move(a), erste, b, netz);
  b = mit_ueberstehenden_blechen(std::move(b), zweite, a, netz);
  lagen_bestimmen(a, b, netz);
  lagen_bestimmen(b, a, netz);
  spiel_ausgleichen(a, b);
  for (Seite* s : {&a, &b}) stehende_auslassen(*s, netz);
  const double spalt = abstand < 0 ? std::min(kleinster_spalt(a), kleinster_spalt(b)) : abstand;
  for (Seite* s : {&a, &b}) anliegende_bestimmen(*s, netz, spalt, a.ausgewaehlt && b.ausgewaehlt);
  const double ausgelassen = abstand < 0 ? std::min(ausgelassener_spalt(a, spalt), ausgelassener_spalt(b, spalt)) : kein_abstand;
  return {seite_waehlen(haengende_bestimmen(a, netz), haengende_bestimmen(b, netz)),
          ausgelassen < kein_abstand ? ausgelassen : 0};
}

Vektor hebel_bestimmen(const Auflage& a) {
  Vektor hebel{0, 0, 0};
  for (int i = 1; i <= a.form.anzahl(); ++i)
    hebel = hebel + static_cast<double>(a.gewichte[i - 1]) * (punkt(a.form, 0) - punkt(a.form, i));
  return hebel;
}

bool liegt_darueber(const Auflage& a) {
  constexpr double daneben = 0.1;
  return versatz_bestimmen(a) <= daneben * diagonale(a.form);
}

std::vector<Auflage> naechste_auflagen(const Nahtseite& slave, const Nahtseite& master) {
  constexpr int verschiebungen = 7, alle = 63;
  const Seite s = seite_bilden(master);
  std::vector<Auflage> auflagen;
  for (const int k : slave.knoten) {
    const int treffer = naechste_flaeche(s.suche, knotenkoordinaten(k)).flaeche;
    auflagen.push_back(treffer ? auflage_bilden(k, s.flaechen[static_cast<std::size_t>(treffer) - 1]) : Auflage{});
    auflagen.back().freiheitsgrade = slave.seiten.empty() ? alle : verschiebungen;
  }
  return auflagen;
}

std::vector<int> nahtpaare(const Auflage& a) {
  std::vector<int> paare = {a.knoten(), float2integer(-1)};
  for (int i = 1; i <= a.form.anzahl(); ++i) paare.insert(paare.end(), {a.form.knoten[i], float2integer(a.gewichte[i - 1])});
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
