#include "graphics/randsymbole.h"

#include "graphics/blick.h"
#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/szene.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"

namespace korvex {
namespace {

int w(float x) { return float2integer(x); }
void bedingung(std::vector<int> werte) {
  werte.insert(werte.begin(), static_cast<int>(werte.size()));
  randbedingungen_schreiben(werte.data());
}

struct Symbole : testing::Test {
  Pruefnetz netz;
  Symbole() {
    Randbedingungen_schreiben(0x3FF);
    Ansichtsperspektive_schreiben(1, 12);
  }
  static std::vector<Ecke> zeichnen() {
    oberflaechen_bestimmen();
    kwUserOpenGL_konfigurieren(1, 1000, 800);
    haut_bestimmen();
    zeichenliste_leeren();
    randbedingungen_zeichnen();
    return zeichenliste().ecken;
  }
  static int anzahl(Stueckart art) {
    int summe = 0;
    for (const Stueck& s : zeichenliste().stuecke) summe += s.art == art ? s.anzahl : 0;
    return summe;
  }
};

// All six degrees of freedom: three straight and three circular arrows, the latter smaller and smaller.
TEST_F(Symbole, Lager) {
  netz.element(E_VIERECK4, zelle(0, 0, 0));
  bedingung({R_VERSCHIEBUNG, 1, 63, 0, w(0)});
  const std::vector<Ecke> ecken = zeichnen();
  EXPECT_EQ(anzahl(LINIEN), 2 * 48);
  EXPECT_EQ(anzahl(DREIECKE), 3 * 96);
  std::vector<double> laengen;  // of the shafts, and the radii of the arcs
  std::size_t stelle = 0;
  for (const int linien : {1, 1, 1, 15, 15, 15}) {
    const Vektor anfang = vektor(ecken[stelle].ort);
    laengen.push_back(linien == 1 ? laenge(vektor(ecken[stelle + 1].ort) - anfang) / 0.8 : laenge(anfang));
    stelle += static_cast<std::size_t>(2 * linien + 48);
  }
  const double soll[] = {0.15, 0.15, 0.15, 0.05, 0.045, 0.0405};
  for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(laengen[i], soll[i] / zoom_lesen(), 1e-6);
  elementshow_setzen(1, -1);
  EXPECT_TRUE(zeichnen().empty()) << "the node is hidden";
}

// Pressure pushes against the side: the tip of the arrow touches it. Suction points away. So for every type.
TEST_F(Symbole, Druck) {
  for (const int typ : {E_DREIECK3, E_DREIECK6, E_VIERECK8, E_TETRAEDER4, E_HEXAEDER8, E_PYRAMIDE5})
    for (const float druck : {1.f, -1.f}) {
      Pruefnetz anderes;
      Randbedingungen_schreiben(0x3FF);
      anderes.element(typ, einzelecken(typ));  // its side 1 lies in the plane z = 0
      bedingung({R_FLAECHENLAST, 1, 1, 0, w(druck)});
      const std::vector<Ecke> ecken = zeichnen();
      const Vektor spitze = vektor(ecken[ecken.size() - 48].ort), fuss = vektor(ecken[ecken.size() - 50].ort);
      const double seite = elementgestalt(typ).dimension == 3 ? -1 : 1;
      EXPECT_NEAR(druck > 0 ? spitze.z : fuss.z, 0, 1e-6) << typ;
      EXPECT_GT((druck > 0 ? fuss.z : spitze.z) * seite, 0.01) << typ;
    }
}

// Weight is an arrow, and the outline of what has one. That of a beam would hide its colours.
TEST_F(Symbole, Gewicht) {
  for (const auto& [typ, kanten] : {std::pair{E_BALKEN, 0}, {E_VIERECK4, 4}}) {
    Pruefnetz anderes;
    Randbedingungen_schreiben(0x3FF);
    anderes.element(typ, einzelecken(typ));
    bedingung({R_SCHWERKRAFT, 1, 1, 0, w(0), w(0), w(-9.81f)});
    zeichnen();
    EXPECT_EQ(anzahl(LINIEN), 2 * (kanten + 1)) << typ;
  }
}

// The cube of n cells, also of tetrahedra: six around a diagonal of each cell.
void wuerfel_bauen(Pruefnetz& netz, int typ, int n) {
  if (elementgestalt(typ).ecken != 4) return netz.wuerfel(typ, n);
  constexpr int wege[][3] = {{0, 1, 2}, {1, 2, 0}, {2, 0, 1}, {1, 0, 2}, {0, 2, 1}, {2, 1, 0}};
  for (int i = 0; i < n * n * n; ++i)
    for (int w = 0; w < 6; ++w) {
      std::vector<Ort> ecken = {zelle(i % n, i / n % n, i / n / n)[0]};
      for (const int achse : wege[w]) {
        ecken.push_back(ecken.back());
        ecken.back()[achse] += zellenschritt;
      }
      if (w >= 3) std::swap(ecken[1], ecken[2]);
      netz.element(typ, ecken);
    }
}

// Whatever pushes or holds a solid stands outside of it, and points as its value says.
TEST_F(Symbole, StehenAusserhalb) {
  constexpr int n = 2;
  for (const int typ : {E_HEXAEDER8, E_HEXAEDER20, E_TETRAEDER10})
    for (const int art : {R_PUNKTLAST, R_VERSCHIEBUNG})
      for (int achse = 0; achse < 3; ++achse)
        for (const float richtung : {1.f, -1.f}) {
          Pruefnetz wuerfel;
          Randbedingungen_schreiben(0x3FF);
          wuerfel_bauen(wuerfel, typ, n);
          const auto lage = [](const Vektor& p) {  // 1 outside, 0 on the surface, -1 inside
            const double weiteste = std::max({std::abs(p.x - 1), std::abs(p.y - 1), std::abs(p.z - 1)}) - 1;
            return (weiteste > 1e-5) - (weiteste < -1e-5);
          };
          int oben = 0;
          for (int k = 1; k <= knoten_anzahl(); ++k)
            if (lage(vektor(knotenkoordinaten(k))) == 0) {
              bedingung({art, k, art == R_PUNKTLAST ? achse + 1 : 1 << achse, 0, w(richtung)});
              ++oben;
            }
          const std::vector<Ecke> ecken = zeichnen();
          ASSERT_EQ(ecken.size(), static_cast<std::size_t>(50 * oben)) << typ;
          for (std::size_t i = 0; i < ecken.size(); i += 50) {
            const Vektor fuss = vektor(ecken[i].ort), spitze = vektor(ecken[i + 2].ort);
            EXPECT_GE(std::min(lage(fuss), lage(spitze)), 0) << typ << " " << fuss.x << " " << fuss.y << " " << fuss.z;
            const double entlang[] = {spitze.x - fuss.x, spitze.y - fuss.y, spitze.z - fuss.z};
            EXPECT_GT(entlang[achse] * richtung, 0.01);
          }
        }
}

// Whether a sheet comes between the eye and the place.
bool hinter_einem_blech(const Vektor& p) {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const Vektor strahl = augpunkt(m, p);
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(i));
    for (std::size_t k = 2; k < ecken.size(); ++k) {
      const Vektor a = augpunkt(m, ort(ecken[0])), b = augpunkt(m, ort(ecken[k - 1])), c = augpunkt(m, ort(ecken[k]));
      const double u = spatprodukt(strahl, b, c), v = spatprodukt(strahl, c, a), w = spatprodukt(strahl, a, b), summe = u + v + w;
      if (summe != 0 && std::min({u / summe, v / summe, w / summe}) > 0 && spatprodukt(a, b, c) / summe < 1 - 1e-6) return true;
    }
  }
  return false;
}

// A force on a sheet is seen from both sides whichever way it points, also at a fold and however the shells are turned.
//
//      |            ^
//      v            |
//   ---o---      ---o---   from above; from below likewise
TEST_F(Symbole, VorDemBlech) {
  for (const int typ : {E_VIERECK4, E_VIERECK8})
    for (const bool gefaltet : {false, true})
      for (const bool gewendet : {false, true})
        for (const float gamma : {-60.f, 120.f})
          for (int i = 0; i < 6; ++i) {
            Pruefnetz blech;
            Randbedingungen_schreiben(0x3FF);
            alpha_schreiben(20), beta_schreiben(30), gamma_schreiben(gamma);
            for (const int x : {0, 8}) {
              std::vector<Ort> stehend = {{x, 0, 0}, {x + 8, 0, 0}, {x + 8, 0, -8}, {x, 0, -8}};
              if (gewendet) std::ranges::reverse(stehend);
              blech.element(typ, {{x, 0, 0}, {x + 8, 0, 0}, {x + 8, 8, 0}, {x, 8, 0}});
              if (gefaltet) blech.element(typ, stehend);
            }
            const int knoten = blech.knoten({8, 0, 0}), achse = i / 2;
            bedingung({R_PUNKTLAST, knoten, achse + 1, 0, w(i % 2 ? 1 : -1)});
            const std::vector<Ecke> ecken = zeichnen();
            ASSERT_EQ(ecken.size(), 50u);
            const Vektor fuss = vektor(ecken[0].ort), spitze = vektor(ecken[2].ort);
            EXPECT_GT(punktprodukt(spitze - fuss, modellachsen[achse]) * (i % 2 ? 1 : -1), 0.01);
            EXPECT_LT(std::min(laenge(fuss - ort(knoten)), laenge(spitze - ort(knoten))), 1e-6);
            EXPECT_FALSE(hinter_einem_blech(0.5 * (fuss + spitze)))
                << typ << (gefaltet ? " folded" : "") << (gewendet ? " turned" : "") << " from " << gamma << ", force " << i;
          }
}

// At the edge of a shell the pressure lies in its plane.
TEST_F(Symbole, DruckAnDerKante) {
  for (const int typ : {E_DREIECK3, E_VIERECK4})
    for (int kante = 11; kante < 11 + elementgestalt(typ).ecken; ++kante)
      for (const float druck : {1.f, -1.f}) {
        Pruefnetz anderes;
        Randbedingungen_schreiben(0x3FF);
        anderes.element(typ, einzelecken(typ));
        bedingung({R_FLAECHENLAST, 1, kante, 0, w(druck)});
        const std::vector<Ecke> ecken = zeichnen();
        ASSERT_EQ(ecken.size(), 52u) << "the edge and an arrow";
        const Vektor a = vektor(ecken[0].ort), b = vektor(ecken[1].ort), mitte = 0.5 * (a + b);
        const Vektor spitze = vektor(ecken[4].ort), fuss = vektor(ecken[2].ort);
        const Vektor an = druck > 0 ? spitze : fuss, ab = druck > 0 ? fuss : spitze, heraus = mitte - info_elementmittelpunkt(1);
        EXPECT_LT(laenge(an - mitte), 1e-6) << typ << " " << kante;
        EXPECT_GT(punktprodukt(ab - an, heraus), 0.001) << typ << " " << kante;
        EXPECT_NEAR(punktprodukt(ab - an, b - a), 0, 1e-6);
        EXPECT_NEAR(ab.z, 0, 1e-6);
      }
}

// The load of a coupling is seen while the part is, whether couplings are drawn or not.
TEST_F(Symbole, AnDerKopplung) {
  netz.element(E_HEXAEDER8, zelle(0, 0, 0));
  const int referenz = netz.knoten({2, 2, 6}), rbe2[] = {MPC_RBE2, 63, 0, 9, 4, referenz, 0, netz.ecke(1, 1, 1), 0};
  mpcshow_setzen(mpc_schreiben(rbe2), 1);
  bedingung({R_PUNKTLAST, referenz, 3, 0, w(-1)});
  FreieKnoten_schreiben(0);
  for (const int kopplungen : {2, 0}) {
    RBE_schreiben(kopplungen);
    zeichnen();
    EXPECT_EQ(anzahl(LINIEN), 2) << kopplungen;
  }
  elementshow_setzen(1, -1);
  EXPECT_TRUE(zeichnen().empty());
}

// Every node of a coarse mesh has its symbol. On a fine one they leave room for the faces, and what is beside the view has none.
TEST_F(Symbole, LassenPlatz) {
  for (const auto& [kante, wenigstens, hoechstens] : {std::array{10, 121, 121}, {100, 500, 3500}}) {
    Pruefnetz platte;
    Randbedingungen_schreiben(0x3FF);
    platte.gitter(E_VIERECK4, kante, kante);
    knotenset_schreiben("ALLE");
    for (int k = 1; k <= knoten_anzahl(); ++k) knotensetknoten_schreiben(k);
    bedingung({R_TEMPERATUR, -1, 0, 0, w(20)});
    bedingung({R_PUNKTLAST, 1, 1, 0, w(1)});
    bedingung({R_PUNKTLAST, 1, 2, 0, w(1)});
    zeichnen();
    EXPECT_GE(anzahl(PUNKTE), wenigstens);
    EXPECT_LE(anzahl(PUNKTE), hoechstens);
    EXPECT_EQ(anzahl(LINIEN), 2 * 2) << "two loads at one node";
    xbmit_schreiben(5);
    zeichenliste_leeren();
    randbedingungen_zeichnen();
    EXPECT_EQ(anzahl(PUNKTE), 0);
  }
}

// Every side has its arrow as soon as there is room, also where all elements share their first node.
TEST_F(Symbole, JedeSeiteHatIhrenDruck) {
  constexpr int zahl = 24;
  const auto am_rand = [](int i) {
    const double winkel = 2 * M_PI * i / zahl;
    return Ort{static_cast<int>(std::lround(400 * std::cos(winkel))), static_cast<int>(std::lround(400 * std::sin(winkel))), 0};
  };
  for (int i = 0; i < zahl; ++i) {
    netz.element(E_DREIECK3, {{0, 0, 0}, am_rand(i), am_rand(i + 1)});
    bedingung({R_FLAECHENLAST, i + 1, 1, 0, w(1)});
  }
  zeichnen();
  EXPECT_EQ(anzahl(DREIECKE), zahl * 3 * 16);
}

// What the cutting plane takes away has no symbols, and the arrows of gravity are to be seen inside the body.
TEST_F(Symbole, AmSchnitt) {
  netz.wuerfel(E_HEXAEDER8, 2);
  for (int k = 1; k <= knoten_anzahl(); ++k) bedingung({R_TEMPERATUR, k, 0, 0, w(20)});
  for (int e = 1; e <= element_anzahl(); ++e) {
    bedingung({R_SCHWERKRAFT, e, 0, 0, w(0), w(0), w(-9)});
  }
  const auto pfeile = [] {
    int summe = 0;
    for (const Stueck& s : zeichenliste().stuecke) summe += s.art == DREIECKE && s.stift.tiefe == IMMER ? s.anzahl : 0;
    return summe;
  };
  zeichnen();
  EXPECT_EQ(anzahl(PUNKTE), 27);
  const int alle = pfeile();
  EXPECT_GT(alle, 0);
  const float ebene[] = {1, 0, 0, 1, 0, 0};
  for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(1 + i, ebene[i]);
  Schnittflaeche_schreiben(1);
  zeichnen();
  EXPECT_EQ(anzahl(PUNKTE), 18) << "the layer on the plane stays";
  EXPECT_EQ(pfeile(), alle / 2);
  Pruefnetz blech;
  Randbedingungen_schreiben(0x3FF);
  blech.gitter(E_VIERECK4, 2, 2);
  for (int k = 1; k <= knoten_anzahl(); ++k) bedingung({R_TEMPERATUR, k, 0, 0, w(20)});
  for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(1 + i, ebene[i]);
  Schnittflaeche_schreiben(1);
  zeichnen();
  EXPECT_EQ(anzahl(PUNKTE), 6) << "a sheet is cut as well";
}

// In motion the symbols of the last exact frame are drawn again, at their nodes as they are now.
TEST_F(Symbole, InBewegung) {
  netz.gitter(E_VIERECK4, 3, 3);
  for (int k = 1; k <= knoten_anzahl(); ++k) bedingung({R_TEMPERATUR, k, 0, 0, w(20)});
  const auto punkte = [](bool bewegt) {
    grobes_bild = bewegt;
    zeichenliste_leeren();
    randbedingungen_zeichnen();
    grobes_bild = false;
    return anzahl(PUNKTE);
  };
  zeichnen();
  xbmit_schreiben(5);
  EXPECT_EQ(punkte(true), 16);
  EXPECT_EQ(punkte(false), 0) << "all of them are beside the view";
  xbmit_schreiben(0);
  punkte(false);
  randbedingungen_markieren(16, 1);
  markierte_randbedingungen_loeschen();
  EXPECT_EQ(punkte(true), 15) << "the condition is gone";
}

// Records that name what is gone are passed over.
TEST_F(Symbole, WasEsNichtMehrGibt) {
  netz.element(E_HEXAEDER8, zelle(0, 0, 0));
  for (const int ziel : {0, 99}) {
    for (const int typ :
         {R_VERSCHIEBUNG, R_ZYLINDERLAGERUNG, R_PUNKTLAST, R_FLAECHENLAST, R_SCHWERKRAFT, R_TEMPERATUR, R_FLUID, R_WAND})
      bedingung({typ, ziel, 1, 0, w(1)});
    bedingung({R_GLEICHUNG, ziel, 1, w(1), 99, 1, w(1)});
  }
  EXPECT_TRUE(zeichnen().empty());
}

// One of each kind, on a block and on a plate.
void lasten() {
  Pruefnetz netz;
  netz.wuerfel(E_HEXAEDER8, 3);
  for (int i = 0; i < 3; ++i) netz.element(E_VIERECK4, zelle(4 + i, 0, 0));
  const auto k = [&](int x, int y, int z = 0) { return netz.ecke(x, y, z); };
  knotenset_schreiben("RAND");
  for (int y = 0; y < 4; ++y) knotensetknoten_schreiben(k(0, y, 3));
  bedingung({R_VERSCHIEBUNG, -1, 7, 0, w(0)});
  bedingung({R_VERSCHIEBUNG, k(7, 0), 63, 0, w(0)});
  bedingung({R_PUNKTLAST, k(3, 3, 3), 2, 0, w(-10)});
  bedingung({R_PUNKTLAST, k(3, 0, 3), 6, 0, w(10)});
  bedingung({R_FLAECHENLAST, 23, 2, 0, w(1)});
  bedingung({R_FLAECHENLAST, 24, 2, 0, w(-1)});
  bedingung({R_SCHWERKRAFT, 29, 0, 0, w(0), w(-9.81f), w(0)});
  bedingung({R_TEMPERATUR, k(1, 3, 3), 0, 0, w(20)});
  bedingung({R_FLUID, k(5, 1), 63, 0, w(2)});
  bedingung({R_WAND, 30, 3, 0});
  bedingung({R_ZYLINDERLAGERUNG, k(4, 1), 3, 0, w(4.5f), w(0), w(0)});
  bedingung({R_GLEICHUNG, k(2, 3, 3), 1, w(1), k(4, 1), 1, w(-1), k(5, 1), 1, w(-1)});
  Randbedingungen_schreiben(0x3FF);
  alpha_schreiben(10);
  beta_schreiben(25);
  gamma_schreiben(20);
}

TEST(Lastszene, Alle) {
  szene_aufnehmen({"lasten", lasten});
  zoom_schreiben(2 * zoom_lesen());
  szene_ablegen("lasten_nah", ansicht_lesen());
}

}  // namespace
}  // namespace korvex
