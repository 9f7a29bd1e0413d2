// Results as the user sees them: read from a file, bent, coloured, explained.
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <string>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "graphics/szene.h"
#include "model/einstellungen.h"
#include "model/anforderung.h"
#include "model/pruefnetz.h"
#include "results/ergebnisanzeige.h"

namespace korvex {
namespace {

constexpr int laenge = 24, hoehe = 4;

// The process id in the name keeps test programs that run at the same time apart. The file exists
// exactly as long as the object.
struct Ergebnisdatei {
  std::string pfad = std::filesystem::temp_directory_path() / ("korvex_szene_" + std::to_string(getpid()) + ".bof");
  Ergebnisdatei() { ergebnisdatei_initialisieren(1, pfad); }
  ~Ergebnisdatei() { std::filesystem::remove(pfad); }

  // Writes one line of seven words per node: its number, then six floats as bit patterns. The
  // callback gets the index of the first line counted from 0, while nodes count from 1, hence the
  // + 1.
  void block(int schluessel, std::array<float, 6> (*werte)(const float* ort)) const {
    const Bofkopf kopf{.schluessel = schluessel, .zeilen = knoten_anzahl(), .woerter = 7, .zeit = 1};
    bof_block_schreiben(pfad, kopf, [&](long long erste, int anzahl, int* woerter) {
      for (int k = static_cast<int>(erste) + 1; k <= erste + anzahl; ++k) {
        *woerter++ = knotennummer_lesen(k);
        for (const float wert : werte(knotenkoordinaten(k))) *woerter++ = float2integer(wert);
      }
    });
  }
};

// Clamped at x = 0, pulled down at the other end: bending stress grows towards the clamp and away from the middle plane.
void kragarm() {
  // The mesh stays in the global stores when this object goes out of scope; the scene is drawn
  // from there later.
  Pruefnetz netz;
  // x runs fastest, then y, then z: element 100 lies at x = 100 % 24 = 4, y = 4 % 4 = 0, z = 4 / 4
  // = 1.
  for (int i = 0; i < laenge * hoehe * hoehe; ++i)
    netz.element(E_HEXAEDER8, zelle(i % laenge, i / laenge % hoehe, i / laenge / hoehe));
  const Ergebnisdatei datei;
  // Deflection of a beam with a load at its end, scaled so that the tip at x = 24 sinks by exactly
  // 1: (24 - 72) * 24² / (2 * 24³) = -1. The first component is the turn of the section times the
  // distance from the middle plane.
  datei.block(231, [](const float* p) {
    constexpr float L = laenge, mitte = hoehe / 2.f, c = 1 / (2 * L * L * L);
    return std::array<float, 6>{
        c * (6 * L * p[0] - 3 * p[0] * p[0]) * (p[2] - mitte), 0, c * (p[0] - 3 * L) * p[0] * p[0], 0, 0, 0};
  });
  // The extremes are at the clamp: 24 * 2 * 4.5 = 216 on one side, -216 on the other.
  datei.block(619,
              [](const float* p) { return std::array<float, 6>{(laenge - p[0]) * (p[2] - hoehe / 2.f) * 4.5f, 0, 0, 0, 0, 0}; });
  ergebnisdatei_schliessen(datei.pfad);

  ASSERT_EQ(ergebniskopf_einlesen(datei.pfad), 1);
  for (const int block : {1, 2}) ergebnis_markieren(block, 1);
  Ueberhoehung_schreiben(6);
  Ergebniskomponente_schreiben(1);
  // The values must be in memory before this function returns, because the destructor of datei
  // then removes the file. The limits of the scale are taken from the values just read.
  ergebnis_einlesen(1);
  ergebnis_defaultminmax_bestimmen();
  Extremstellen_kennzeichnen_schreiben(1);
  gamma_schreiben(-70);
  beta_schreiben(20);
}

TEST(Ergebnisszenen, cantilever_in_bending) {
  // In the variants kragarm() comes first, since it sets the component itself and would undo a
  // setting made before it.
  const Szene szenen[] = {
      {"ergebnis", kragarm, {{935, 730, 0x0000FF}, {935, 422, 0xFF0000}}},
      {"ergebnis_englisch", [] { kragarm(), Ergebniskomponente_schreiben(0), Ergebniskey_schreiben(231), Sprache_schreiben(1); }},
      {"ergebnis_hoch", kragarm, {{735, 931, 0x0000FF}}, 800, 1001},
      {"ergebnis_dunkel", [] { kragarm(), Hintergrund_schreiben(0), Hintergrundfarbe_schreiben(0x202830); }},
  };
  for (const Szene& s : szenen) szene_pruefen(s);
}

// One solid of every type in a row, cut obliquely; the values run on across the cut.
void alle_koerper() {
  // The solids stand five to a row, 6 apart: the seventh has platz 6 and moves by 6 in x and 6 in
  // y.
  Pruefnetz netz;
  int platz = 0;
  for (const Elementgestalt& g : elementgestalten)
    if (g.dimension == 3) {
      std::vector<Ort> ecken = einzelecken(g.typ);
      for (Ort& o : ecken) o[0] += 6 * (platz % 5), o[1] += 6 * (platz / 5);
      netz.element(g.typ, ecken);
      ++platz;
    }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const float* p = knotenkoordinaten(k);
    // Deformed and undeformed positions agree, so the solids keep their shape although a result is
    // shown.
    std::copy_n(p, 3, knotenprepostverformung(k));
    *knotenprepostergebnis(k) = p[0] + 2 * p[1] + 3 * p[2];
  }
  Ergebnis_schreiben(3);
  Ergebniskey_schreiben(619);
  ergebnis_defaultminmax_bestimmen();
  Schnittflaeche_schreiben(1);
  constexpr float ebene[] = {3.5f, 1, 0.5f, 0.05f, -0.1f, 1};
  for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(i + 1, ebene[i]);
  gamma_schreiben(-40);
  beta_schreiben(15);
}

// The sections lie in one plane: all of them have one colour.
TEST(Ergebnisszenen, all_solids_cut) {
  constexpr std::uint32_t schnittfarbe = 0x4C647E;
  // Ergebnis_schreiben(0) has to follow alle_koerper(), which switches the result on.
  const Szene ohne_ergebnis = {"schnitt_ohne_ergebnis", [] { alle_koerper(), Ergebnis_schreiben(0); }};
  const Bild bild = szene_aufnehmen(ohne_ergebnis);
  for (const auto& [x, y] :
       {std::pair(105, 505), {290, 505}, {490, 500}, {660, 500}, {850, 480}, {130, 310}, {320, 300}, {460, 350}, {640, 350}})
    EXPECT_EQ(bild_farbe(bild, x, y), schnittfarbe) << x << ", " << y;
  // The point 130, 310 is one of those tested above, so it lies on a cut face: with the result
  // switched on it has a colour of the scale instead of schnittfarbe.
  szene_pruefen({"schnitt", alle_koerper, {{130, 310, 0x43FB00}}});
}

}  // namespace
}  // namespace korvex
