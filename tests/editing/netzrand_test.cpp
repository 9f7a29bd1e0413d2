#include "mesh/netzrand.h"

#include <gtest/gtest.h>

#include <functional>
#include <numeric>

#include "editing/elementumbau.h"
#include "editing/elementzerlegung.h"
#include "editing/randerneuerung.h"
#include "editing/zuwachs.h"
#include "mesh/mpcgewichte.h"
#include "model/geometrie.h"
#include "model/netzmass.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

void halbieren(const std::vector<int>& elemente) {
  Zerlegung zerlegung = zerlegung_beginnen();
  for (const int e : elemente) element_zerlegen(zerlegung, e, 2, 1, ALLE_KANTEN);
  zerlegung_abschliessen(zerlegung);
}

void umwandeln(int key, const std::vector<int>& elemente) {
  prepost_definieren();
  prepost_eintrag(key, 0);
  for (const int e : elemente) prepost_eintrag(0, e);
  element_typ_modifizieren_speichern(key);
}

void loeschen(const std::vector<int>& elemente) {
  for (const int e : elemente) element_markieren(e, GEWAEHLT);
  raender_erneuern();
}

bool liegt_in(Formpunkte f, int knoten) {
  float gewichte[groesste_seite];
  formpunkt_setzen(f, 0, knoten);
  if (!formgewichte_bestimmen(f, gewichte)) return false;
  Vektor q = ort(knoten);
  for (int i = 1; i <= f.ecken; ++i) q = q - static_cast<double>(gewichte[i - 1]) * ort(f.knoten[i]);
  return laenge(q) < 1e-5;
}

// Nodes on sides that don't have them, found the long way.
std::vector<bool> auf_fremden_seiten() {
  std::vector<bool> liste(knoten_anzahl() + 1);
  const std::vector<bool> im_netz = knoten_in_elementen();
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> eigene = zaehlinhalt(elementknoten_lesen(e));
    for (const std::vector<int>& seite : seiten(e)) {
      Formpunkte f;
      for (const int k : seite) formpunkt_setzen(f, ++f.ecken, k);
      const auto [x0, x1] = std::minmax_element(f.x + 1, f.x + 1 + f.ecken);
      const auto [y0, y1] = std::minmax_element(f.y + 1, f.y + 1 + f.ecken);
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        const float* p = knotenkoordinaten(k);
        if (p[0] < *x0 || p[0] > *x1 || p[1] < *y0 || p[1] > *y1 || !im_netz[k] || liste[k]) continue;
        liste[k] = std::ranges::find(eigene, k) == eigene.end() && liegt_in(f, k);
      }
    }
  }
  return liste;
}

// Every tie leads to its place, and none to itself through others.
void bindungen_pruefen() {
  std::vector<int> bindung(knoten_anzahl() + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int* paare = mpcknoten_lesen(m);
    EXPECT_EQ(std::exchange(bindung[paare[1]], m), 0);
    Vektor q = ort(paare[1]);
    for (int i = 3; i < paare[0]; i += 2) q = q - static_cast<double>(integer2float(paare[i + 1])) * ort(paare[i]);
    EXPECT_LT(laenge(q), 1e-5);
  }
  const std::function<int(int)> tiefe = [&](int k) {
    int tiefste = 0;
    for (int i = 3; bindung[k] && i < mpcknoten_lesen(bindung[k])[0]; i += 2)
      tiefste = std::max(tiefste, 1 + tiefe(mpcknoten_lesen(bindung[k])[i]));
    return tiefste;
  };
  for (int k = 1; k <= knoten_anzahl(); ++k) EXPECT_LT(tiefe(k), 10);
}

}  // namespace

// Whatever is halved, made quadratic, made linear again or deleted, in any order: what lies on a foreign side is tied, and
// nothing else.
TEST(Netzrand, NichtsHaengtLose) {
  std::mt19937 zufall(33);
  const auto waehlen = [&](int prozent) {
    std::vector<int> elemente;
    for (int e = 1; e <= element_anzahl(); ++e)
      if (static_cast<int>(zufall() % 100) < prozent) elemente.push_back(e);
    return elemente;
  };
  int gebundene = 0;
  for (const int typ : {E_VIERECK4, E_DREIECK3, E_TETRAEDER4, E_KEIL6, E_HEXAEDER8})
    for (int lauf = 0; lauf < 3; ++lauf) {
      Pruefnetz netz;
      if (ist_schale(typ))
        netz.gitter(typ, 4, 3);
      else
        block(netz, typ, 2);
      for (int schritt = 0; schritt < 6; ++schritt) {
        const int was = schritt % 2 ? static_cast<int>(zufall() % 4) : 0;
        if (was == 0 && element_anzahl() < 150) halbieren(waehlen(25));
        if (was == 1) umwandeln(ZU_QUADRATISCH, waehlen(20));
        if (was == 2) umwandeln(ZU_LINEAR, waehlen(60));
        if (was == 3) loeschen(waehlen(15));
        ASSERT_EQ(haengende_knoten(), auf_fremden_seiten()) << typ << " " << lauf << " " << schritt << " " << was;
        ASSERT_TRUE(zaehler_stimmen());
        bindungen_pruefen();
        gebundene += mpc_anzahl();
      }
    }
  EXPECT_GT(gebundene, 1000);
}

// One neighbour has three layers, then both are halved: five nodes of the one lie on the edge of the other, which has its own in
// the middle.
TEST(Netzrand, UngleichGeteilteNachbarn) {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 2, 1);
  Zerlegung zerlegung = zerlegung_beginnen();
  element_zerlegen(zerlegung, 2, 3, 1, 2);
  zerlegung_abschliessen(zerlegung);
  EXPECT_EQ(mpc_anzahl(), 2);
  halbieren({1, 2, 3, 4});
  EXPECT_EQ(mpc_anzahl(), 5);
  bindungen_pruefen();
}

// Two blocks touch and have nodes of their own there, as at a contact or a crack: refined, they stay apart.
TEST(Netzrand, WasSichNurBeruehrtBleibtGetrennt) {
  Pruefnetz netz;
  netz.element(E_HEXAEDER8, zelle(0, 0, 0));
  netz.orte.clear();
  netz.element(E_HEXAEDER8, zelle(1, 0, 0));
  halbieren({1});
  EXPECT_EQ(mpc_anzahl(), 0);
  halbieren({1, 2, 3});
  for (int m = 1; m <= mpc_anzahl(); ++m)
    for (int i = 3; i < mpcknoten_lesen(m)[0]; i += 2)
      EXPECT_EQ(ort(mpcknoten_lesen(m)[1]).x > 1, ort(mpcknoten_lesen(m)[i]).x > 1);
}

// A neighbour that is gone holds nobody, and what hangs in a mesh hangs in its copy too.
TEST(Netzrand, LoeschenUndKopieren) {
  Pruefnetz netz;
  for (int x = 0; x < 3; ++x) netz.element(E_HEXAEDER8, zelle(x, 0, 0));
  halbieren({2});
  EXPECT_EQ(mpc_anzahl(), 5 + 5);
  loeschen({1});
  EXPECT_EQ(mpc_anzahl(), 5);

  Zuwachs neu;
  std::vector<int> alle(element_anzahl());
  std::iota(alle.begin(), alle.end(), 1);
  alle.push_back(-2);  // a picked tie comes once
  kopie_bilden(neu, alle, [](const Vektor& p, int) { return p + Vektor{0, 5, 0}; });
  zuwachs_anfuegen({&neu, 1});
  EXPECT_EQ(mpc_anzahl(), 5 + 5);
  EXPECT_EQ(haengende_knoten(), auf_fremden_seiten());
}

// Solids on a refined sheet hang together as the sheet does, in every layer. Some of its nodes may stay in their place.
TEST(Netzrand, SchichtenHaengenWieIhrBlech) {
  for (const bool gedreht : {false, true}) {
    Pruefnetz netz;
    netz.gitter(E_VIERECK4, 4, 3);
    halbieren({1, 2, 7});
    const int im_blech = mpc_anzahl();
    EXPECT_GT(im_blech, 4);
    std::vector<int> alle(element_anzahl());
    std::iota(alle.begin(), alle.end(), 1);
    Zuwachs neu;
    const double s = std::sin(0.3), c = std::cos(0.3);
    schichten_bilden(neu, alle, 2, [=](const Vektor& p, int) {
      return gedreht ? Vektor{p.x, c * p.y - s * p.z, s * p.y + c * p.z} : p + Vektor{0, 0, 1};
    });
    zuwachs_anfuegen({&neu, 1});
    EXPECT_EQ(haengende_knoten(), auf_fremden_seiten()) << gedreht;
    EXPECT_EQ(mpc_anzahl() - im_blech, 2 * im_blech) << gedreht;
    bindungen_pruefen();
    EXPECT_TRUE(zaehler_stimmen());
  }
}
