#include "contact/nahtkoerper.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <set>
#include <tuple>
#include <utility>

#include "contact/knotennormalen.h"
#include "contact/nahtlage.h"
#include "contact/rundflaeche.h"
#include "elements/formfunktionen.h"
#include "mesh/mpcgewichte.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- The place between the nodes of an element

struct Elementlage {
  double lokal[3];
  std::vector<double> gewichte;
  double daneben;  // 0 = inside, else how far outside, as a part of the element
};

double ueberstand_bestimmen(int typ, const double (&r)[3]) {
  const double unten = -std::min({r[0], r[1], r[2]});
  switch (elementgestalt(typ).ecken) {
    case 4: return std::max({0., unten, r[0] + r[1] + r[2] - 1});
    case 6: return std::max({0., unten, r[0] + r[1] - 1, r[2] - 1});
    default: return std::max({0., unten, r[0] - 1, r[1] - 1, r[2] - 1});
  }
}

// The search cuts elements into tetrahedra between their corners. Newton steps lead on to the place to which the shape functions
// lead back: what is uneven or bent would else press on itself as soon as it grows.
Elementlage elementlage_bestimmen(int element, const Vektor& ort, const float* anfang) {
  constexpr int hoechstens = 20;
  constexpr double genau = 1e-9;
  const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
  const int anzahl = static_cast<int>(knoten.size());
  Elementlage l = {{anfang[0], anfang[1], anfang[2]}, std::vector<double>(knoten.size()), 0};
  for (int schritt = 0; schritt < hoechstens; ++schritt) {
    Vektor rest = ort, achsen[3] = {};
    for (int i = 0; i < anzahl; ++i) {
      double n = 0, dn[3] = {};
      lokale_formfunktionen(3, anzahl, i, l.lokal[0], l.lokal[1], l.lokal[2], &n, &dn[0], &dn[1], &dn[2]);
      const Vektor p = knotenort(knoten[i]);
      l.gewichte[i] = n;
      rest = rest - n * p;
      for (int a = 0; a < 3; ++a) achsen[a] = achsen[a] + dn[a] * p;
    }
    const double volumen = spatprodukt(achsen[0], achsen[1], achsen[2]);
    if (volumen == 0) break;
    double groesster = 0;
    for (int a = 0; a < 3; ++a) {
      const double weiter = spatprodukt(rest, achsen[(a + 1) % 3], achsen[(a + 2) % 3]) / volumen;
      l.lokal[a] += weiter;
      groesster = std::max(groesster, std::abs(weiter));
    }
    if (groesster < genau) break;
  }
  l.daneben = ueberstand_bestimmen(elementtyp_lesen(element), l.lokal);
  return l;
}

// ---- Who lies inside

bool hat_nur_balken_und_bleche(int knoten, const Knotenelemente& netz) {
  const std::span<const int> elemente = netz.am_knoten(knoten);
  return !elemente.empty() && std::ranges::all_of(elemente, [](int e) { return dimension(e) == 1 || dimension(e) == 2; });
}

// Also in the round surface that a flat face stands for, or by the thickness of a sheet.
bool liegt_in_flaeche(int knoten, const Nahtteil& andere, const Knotenelemente& netz) {
  const int treffer = naechste_flaeche(andere.suche, knotenkoordinaten(knoten)).flaeche;
  if (!treffer) return false;
  const Nahtflaeche& f = andere.flaechen[static_cast<std::size_t>(treffer) - 1];
  const Auflage a = auflage_bilden(knoten, f);
  const double blech = f.blech ? schalendicke(elementproperty_lesen(f.seite / 10)) / 2 : 0;
  const double weite = liegt_darin * f.diagonale + blech + halbe_blechdicke(knoten, netz);
  return laenge(hebel_bestimmen(a.form, a.gewichte)) <= weite + std::abs(rundung_bestimmen(a.form, *andere.normalen, a.gewichte));
}

// ---- Sheets aren't divided where they pass through a face
//
//        |              o              o       x  clamps the sheet: the end of the edge that is nearer to the face, or the place
//        x              |              |          in the face itself, as a mean of both ends. That needs elements farther down,
//     ▓▓▓|▓▓▓        ▓▓▓|▓▓▓        ▓▓▓x▓▓▓       which keep the sheet from turning.
//     ▓▓▓o▓▓▓        ▓▓▓x▓▓▓        ▓▓▓o▓▓▓
//                                   ▓▓▓o▓▓▓

struct Durchgang {  // of an edge
  int innen, aussen;
  double anteil, laenge;  // how much of it is outside
  Vektor ort;
};

const Nahtflaeche& naechste_bestimmen(const Nahtteil& teil, const Vektor& ort) {
  float xyz[3];
  ablegen(ort, xyz);
  return teil.flaechen[static_cast<std::size_t>(naechste_flaeche(teil.suche, xyz).flaeche) - 1];
}

std::vector<Durchgang> durchgaenge_auflisten(const std::vector<Auflage>& eingelassene, Nahtteil& s, const Nahtteil& andere,
                                             const Knotenelemente& netz) {
  constexpr int schritte = 3;
  std::vector<Durchgang> liste;
  const auto aufnehmen = [&](int innen, int aussen) {
    if (std::ranges::binary_search(eingelassene, aussen, {}, &Auflage::knoten) || !knoten_suchen(s, aussen)) return;
    if (!hat_nur_balken_und_bleche(aussen, netz)) return;
    const Vektor hier = knotenort(aussen), kante = knotenort(innen) - hier;
    const Nahtflaeche& f = naechste_bestimmen(andere, hier);
    double anteil = punktprodukt(f.mitte - hier, f.normale) / punktprodukt(kante, f.normale);
    // On round solids that face leads to the one which the edge passes through.
    for (int i = 0; i < schritte && anteil > 0 && anteil < 1; ++i) {
      const Nahtflaeche& g = naechste_bestimmen(andere, hier + anteil * kante);
      if (punktprodukt(kante, g.normale) >= 0) break;
      anteil = punktprodukt(g.mitte - hier, g.normale) / punktprodukt(kante, g.normale);
    }
    if (!f.blech && punktprodukt(kante, f.normale) < 0 && anteil > 0 && anteil < 1 && liegt_darueber(auflage_bilden(aussen, f)))
      liste.push_back({innen, aussen, anteil, laenge(kante), hier + anteil * kante});
  };
  for (const Auflage& a : eingelassene)
    for (const int e : netz.am_knoten(a.knoten()))
      if (dimension(e) == 2)
        elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int von, int bis, int mitte) {
          if (a.knoten() == mitte) aufnehmen(mitte, von), aufnehmen(mitte, bis);
          if (a.knoten() == von) aufnehmen(von, mitte ? mitte : bis);
          if (a.knoten() == bis) aufnehmen(bis, mitte ? mitte : von);
        });
  std::ranges::sort(liste, {}, [](const Durchgang& d) { return std::tuple(d.laenge, d.innen, d.aussen); });
  return liste;
}

// One end on the line through the place in the face and the other end. With a lever, what is warm would press on itself.
Auflage auf_kante_auflegen(int ende, const Durchgang& d, const std::vector<std::pair<int, float>>& anderes,
                           const Nahtteil& andere) {
  const float weite = static_cast<float>(1 / (ende == d.innen ? d.anteil : 1 - d.anteil));
  Auflage a;
  const Nahtflaeche& f = naechste_bestimmen(andere, d.ort);
  a.seite = f.seite, a.form = f.form;
  float ort[3];
  ablegen(d.ort, ort);
  a.form.x[0] = ort[0], a.form.y[0] = ort[1], a.form.z[0] = ort[2];
  formgewichte_bestimmen(a.form, a.gewichte);
  std::map<int, float> traeger;
  for (int i = 1; i <= a.form.anzahl(); ++i) traeger[a.form.knoten[i]] += weite * a.gewichte[i - 1];
  for (const auto& [knoten, gewicht] : anderes) traeger[knoten] -= (weite - 1) * gewicht;
  a.traeger.assign(traeger.begin(), traeger.end());
  a.form.knoten[0] = ende;
  return a;
}

void bleche_einspannen(std::vector<Auflage>& eingelassene, Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  constexpr int alle = 63;
  // As parts of the edge. Up to the first one the end outside is nearer to the truth than the place in the face, up to the second
  // one nearer than the end inside: what is too short bends less by a larger factor than what is as much too long bends more.
  constexpr double am_ort = 0.25, innen_besser = 0.43;
  const auto geht_tiefer = [&](int k) {
    return std::ranges::any_of(netz.am_knoten(k), [&](int e) {
      return dimension(e) == 2 && std::ranges::all_of(zaehlinhalt(elementknoten_lesen(e)), [&](int ecke) {
               return std::ranges::binary_search(eingelassene, ecke, {}, &Auflage::knoten);
             });
    });
  };
  std::map<int, Auflage> aeussere;
  for (const Durchgang& d : durchgaenge_auflisten(eingelassene, s, andere, netz)) {
    Auflage& innen = *std::ranges::lower_bound(eingelassene, d.innen, {}, &Auflage::knoten);
    if (innen.form.ecken || aeussere.contains(d.aussen)) continue;
    if (d.anteil > am_ort && geht_tiefer(d.innen)) {
      innen = auf_kante_auflegen(d.innen, d, {{d.aussen, 1.f}}, andere);
    } else if (d.anteil > innen_besser) {
      innen.freiheitsgrade = alle;
    } else {
      Auflage& a = aeussere[d.aussen] = auf_kante_auflegen(d.aussen, d, innen.traeger, andere);
      a.freiheitsgrade = alle;
    }
  }
  for (auto& [knoten, a] : aeussere) eingelassene.push_back(std::move(a));
}

}  // namespace

Nahtkoerper koerper_auflisten(std::span<const int> knoten, Nahtteil& teil, const Knotenelemente& netz) {
  Kasten naehe;
  for (const int k : knoten) naehe.aufnehmen(knotenort(k));
  Nahtkoerper koerper;
  for (const Nahtknoten& k : teil.knoten)
    for (const int e : netz.am_knoten(k.nummer)) {
      const int* ecken = elementknoten_lesen(e);
      if (dimension(e) != 3 || ecken[1] != k.nummer) continue;
      Kasten kasten;
      float x[9], y[9], z[9];
      for (int i = 1; const int ecke : ecken_lesen(e)) {
        const float* ort = knotenkoordinaten(ecke);
        x[i] = ort[0], y[i] = ort[1], z[i++] = ort[2];
        kasten.aufnehmen(knotenort(ecke));
      }
      const bool nah = 2 * laenge(kasten.mitte() - naehe.mitte()) <= kasten.diagonale() + naehe.diagonale();
      if (!nah || !std::ranges::all_of(ecken_lesen(e), [&](int ecke) { return knoten_suchen(teil, ecke); })) continue;
      koerper.elemente.push_back(e);
      flaeche_anfuegen(koerper.suche, elementgestalt(elementtyp_lesen(e)).linear, x, y, z);
    }
  flaechensuche_aufbauen(koerper.suche);
  return koerper;
}

Auflage in_koerper_auflegen(int knoten, const Nahtkoerper& koerper) {
  constexpr double genau = 1e-3, gewoelbt = 0.1;  // of an element: how far it may reach over the edges between its corners
  Auflage a;
  formpunkt_setzen(a.form, 0, knoten);
  const float* ort = knotenkoordinaten(knoten);
  Elementlage beste = {{}, {}, HUGE_VAL};
  const auto versuchen = [&](const Flaechentreffer& t) {
    const int element = koerper.elemente[static_cast<std::size_t>(t.flaeche) - 1];
    Elementlage l = elementlage_bestimmen(element, knotenort(knoten), t.lokal);
    if (l.daneben < beste.daneben) beste = std::move(l), a.seite = 10 * element;
  };
  const Flaechentreffer naechster = naechste_flaeche(koerper.suche, ort);
  if (!naechster.flaeche) return a;
  versuchen(naechster);
  if (beste.daneben > genau) {
    const std::span<const int> ecken = ecken_lesen(a.seite / 10);
    const float weite = static_cast<float>(gewoelbt) * knotenabstand(ecken.front(), ecken.back());
    for (const Flaechentreffer& t : nahe_flaechen(koerper.suche, ort, weite)) versuchen(t);
  }
  if (beste.daneben > genau) {
    a.seite = 0;
    return a;
  }
  const std::span<const int> traeger = zaehlinhalt(elementknoten_lesen(a.seite / 10));
  for (std::size_t i = 0; i < traeger.size(); ++i) a.traeger.emplace_back(traeger[i], static_cast<float>(beste.gewichte[i]));
  return a;
}

std::vector<Auflage> eingelassene_auflegen(Nahtteil& s, Nahtteil& andere, const Knotenelemente& netz) {
  if (andere.suche.baum.empty() || std::ranges::all_of(andere.flaechen, &Nahtflaeche::blech)) return {};
  const Flaechensuche::Baumkasten& kasten = andere.suche.baum[0];
  std::vector<int> innere;
  for (const Nahtknoten& k : s.knoten) {
    const float* ort = knotenkoordinaten(k.nummer);
    bool im_kasten = true;
    for (int i = 0; i < 3; ++i) im_kasten &= ort[i] > kasten.unten[i] && ort[i] < kasten.oben[i];
    if (im_kasten && hat_nur_balken_und_bleche(k.nummer, netz) && !liegt_in_flaeche(k.nummer, andere, netz))
      innere.push_back(k.nummer);
  }
  if (innere.empty()) return {};
  const Nahtkoerper koerper = koerper_auflisten(innere, andere, netz);
  std::vector<Auflage> auflagen;
  for (const int k : innere)
    if (Auflage a = in_koerper_auflegen(k, koerper); a.seite) auflagen.push_back(std::move(a));
  bleche_einspannen(auflagen, s, andere, netz);
  std::ranges::sort(auflagen, {}, &Auflage::knoten);
  return auflagen;
}

void drehungen_eingelassener_weitergeben(std::vector<Auflage>& eingelassene, const Nahtteil& s, const Knotenelemente& netz) {
  constexpr int alle = 63;
  std::set<int> freie;
  std::vector<int> gehaltene;
  for (const Auflage& a : eingelassene)
    if (!a.form.ecken)
      freie.insert(a.knoten());
    else if (a.freiheitsgrade == alle)
      gehaltene.push_back(a.knoten());
  for (const Nahtknoten* k : s.nahe)
    if (k->dabei) gehaltene.push_back(k->nummer);
  while (!gehaltene.empty()) {
    const int knoten = gehaltene.back();
    gehaltene.pop_back();
    for (const int e : netz.am_knoten(knoten))
      if (dimension(e) == 1 || dimension(e) == 2)
        for (const int k : zaehlinhalt(elementknoten_lesen(e)))
          if (freie.erase(k)) gehaltene.push_back(k);
  }
  for (Auflage& a : eingelassene)
    if (freie.contains(a.knoten())) a.freiheitsgrade = alle;
}

// The lever from the node to the wall is led round the beam. Beside a plate its end leaves the wall at once, and in a corner it
// meets another one for a moment.
//
//      ▓▓▓▓▓▓▓              o
//      ▓▓ · ▓▓        ▓▓▓▓▓▓·▓▓▓▓▓▓
//      ▓· o ·▓        ▓▓▓▓▓▓▓▓▓▓▓▓▓
//      ▓▓ · ▓▓
//      ▓▓▓▓▓▓▓
bool liegt_in_bohrung(const Auflage& a, const Nahtteil& andere, const Knotenelemente& netz) {
  constexpr int richtungen = 36;
  constexpr double am_rand = 0.1, genug = 0.4;  // of the lever, and of the way round: half a bore is enough
  if (!a.form.ecken) return false;
  const Vektor ort = a.form.punkt(0), hebel = -1 * hebel_bestimmen(a.form, a.gewichte);
  if (laenge(hebel) <= liegt_darin * seitengroesse(a.form)) return false;
  return std::ranges::any_of(netz.am_knoten(a.knoten()), [&](int e) {
    if (elementtyp_lesen(e) != E_BALKEN) return false;
    const int* enden = elementknoten_lesen(e);
    const Vektor achse = normiert(knotenort(enden[2]) - knotenort(enden[1]));
    const Vektor laengs = punktprodukt(hebel, achse) * achse, quer = hebel - laengs, drittes = kreuzprodukt(achse, quer);
    if (laenge(quer) < laenge(laengs)) return false;  // it stands on the face
    int am_wall = 0;
    for (int i = 0; i < richtungen; ++i) {
      const double winkel = 2 * std::numbers::pi * i / richtungen;
      float ende[3];
      ablegen(ort + laengs + std::cos(winkel) * quer + std::sin(winkel) * drittes, ende);
      am_wall += naechste_flaeche(andere.suche, ende, static_cast<float>(am_rand * laenge(quer))).flaeche != 0;
    }
    return am_wall > genug * richtungen;
  });
}

}  // namespace korvex
