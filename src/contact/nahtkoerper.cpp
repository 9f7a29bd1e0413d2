#include "contact/nahtkoerper.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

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

std::vector<Auflage> eingelassene_auflegen(const Nahtteil& s, Nahtteil& andere, const Knotenelemente& netz) {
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
  return auflagen;
}

void drehungen_eingelassener_weitergeben(std::vector<Auflage>& eingelassene, const Nahtteil& s, const Knotenelemente& netz) {
  constexpr int alle = 63;
  std::set<int> freie;
  for (const Auflage& a : eingelassene) freie.insert(a.knoten());
  std::vector<int> gehaltene;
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
