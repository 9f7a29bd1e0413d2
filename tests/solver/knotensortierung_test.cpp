#include "solver/knotensortierung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "lauf.h"
#include "model/elementgraf.h"
#include "platform/faeden.h"
#include "solver/dissektion.h"
#include "solver/matrixgraf.h"

using namespace korvex;

namespace {

// Two strips of quadrilaterals that do not touch, and between them nodes that belong to nothing.
void zwei_streifen(int laenge, int freie) {
  for (int teil = 0; teil < 2; ++teil) {
    const int erster = knoten_anzahl() + 1;
    for (int i = 0; i <= laenge; ++i) knoten(i, 0, teil), knoten(i, 1, teil);
    for (int i = 0, k = erster; i < laenge; ++i, k += 2) element(104, 1, {k, k + 2, k + 3, k + 1});
    for (int i = 0; teil == 0 && i < freie; ++i) knoten(-1, i, 0);
  }
  const int erster_freier = 2 * laenge + 3;
  int naechster = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const bool frei = k >= erster_freier && k < erster_freier + freie;
    *knotenfreiheitsgrad(k) = naechster;
    naechster += frei ? 0 : 3;
    knotenphysik_schreiben(k, frei ? 0 : STRUKTURKNOTEN);
  }
  zusatzknoten_schreiben(-1, naechster);
  elementgraf_erzeugen();
}

int bandbreite() {
  elementgraf_erzeugen();
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  int breite = 0;
  for (int i = 1; i <= zeiger[0]; ++i) breite = std::max(breite, feld[zeiger[i + 1] - 1] - i);
  return breite;
}

void programm_anlegen(const std::string& inhalt) {
  const std::string eigenes = programmdatei(), ordner = eigenes.substr(0, eigenes.rfind('/')) + "/EXTERN";
  std::filesystem::remove_all(ordner);
  if (inhalt.empty()) return;
  std::filesystem::create_directories(ordner);
  std::ofstream(ordner + "/nummerierung") << "#!/bin/sh\n" << inhalt;
  std::filesystem::permissions(ordner + "/nummerierung", std::filesystem::perms::owner_all);
}

}  // namespace

// Whatever orders them: every node is there once, the free ones last, elements follow their nodes.
TEST(Knotensortierung, OrdnetUmUndMeldet) {
  for (const int sortierung : {1, 2, 3}) {
    const Protokoll protokoll;
    parameter_schreiben(P_KNOTENSORTIERUNG, sortierung);
    zwei_streifen(20, 8);
    std::vector<int> nummern;
    knotennummerierung_optimieren();
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      nummern.push_back(knotennummer_lesen(k));
      EXPECT_EQ(knotenfreiheitsgradanzahl(k), k <= 84 ? 3 : 0);
    }
    for (int i = 0; i < 8; ++i) EXPECT_EQ(nummern[84 + i], 43 + i);
    std::sort(nummern.begin(), nummern.end());
    for (int i = 0; i < 92; ++i) EXPECT_EQ(nummern[i], i + 1);
    for (int e = 1; e <= element_anzahl(); ++e)
      EXPECT_EQ(knotennummer_lesen(elementknoten_lesen(e)[2]), knotennummer_lesen(elementknoten_lesen(e)[1]) + 2);
    EXPECT_TRUE(sortierung != 1 || bandbreite() <= 4);

    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 2);
    EXPECT_NE(protokoll.text().find("\n Die Berechnungsgeometrie besteht aus 2 Teilgebieten\n"), std::string::npos);
    EXPECT_NE(protokoll.text().find("\n Die Berechnungsgeometrie besitzt 8 freie Knoten\n"
                                    "       43,       44,       45,       46,       47,       48,       49\n       50\n"),
              std::string::npos);
  }
}

// A body of 20 x 20 x 30 nodes and one of 10 x 10 x 10: the cuts and the order do not depend on the cores.
TEST(Knotensortierung, DissektionUnabhaengigVonDenKernen) {
  Nachbarn graf;
  for (const auto& [n, hoehe] : {std::pair{20, 30}, {10, 10}}) {
    const int erster = graf.knoten();
    for (int i = 0; i < n * n * hoehe; ++i) {
      const int x = i % n, y = i / n % n, z = i / n / n;
      const std::pair<bool, int> schritte[] = {{z > 0, -n * n}, {y > 0, -n},    {x > 0, -1},
                                               {x < n - 1, 1},  {y < n - 1, n}, {z < hoehe - 1, n * n}};
      for (const auto& [geht, schritt] : schritte)
        if (geht) graf.feld.push_back(erster + i + schritt);
      graf.zeiger.push_back(static_cast<int>(graf.feld.size()));
    }
  }
  faeden_setzen(1);
  std::vector<int> folge = dissektionsfolge(graf);
  faeden_setzen(8);
  EXPECT_EQ(dissektionsfolge(graf), folge);
  faeden_setzen(0);

  // What comes last parts the rest: no more than a layer of the large body, and then two halves.
  std::vector<int> teil(13000, -1);
  int teile = 0, groesster = 0;
  for (int i = 0; i < 13000 - 400; ++i) teil[folge[i]] = 0;
  for (int start = 0; start < 13000; ++start) {
    if (teil[start] != 0) continue;
    std::vector<int> offen = {start};
    teil[start] = ++teile;
    int knoten = 0;
    for (; !offen.empty(); ++knoten) {
      const int k = offen.back();
      offen.pop_back();
      for (int e = graf.zeiger[k]; e < graf.zeiger[k + 1]; ++e)
        if (teil[graf.feld[e]] == 0) teil[graf.feld[e]] = teile, offen.push_back(graf.feld[e]);
    }
    groesster = std::max(groesster, knoten);
  }
  EXPECT_GE(teile, 3);
  EXPECT_LT(groesster, 8000);
  std::sort(folge.begin(), folge.end());
  for (int i = 0; i < 13000; ++i) ASSERT_EQ(folge[i], i);
}

TEST(Knotensortierung, DasProgrammAntwortetInDerselbenDatei) {
  struct {
    const char* antwort;
    int fehler;
    std::vector<int> nummern;
  } faelle[] = {
      {"head -1 \"$1\" | grep -qx '4 8' && echo '-9999 3 1 0 2' > \"$1\"", 0, {4, 2, 1, 3}},
      {"echo '0 3 1 0 2' > \"$1\"", 1, {1, 2, 3, 4}},
      {"echo '-9999 3 1 1 2' > \"$1\"", 1, {1, 2, 3, 4}},
      {"rm \"$1\"", 1, {1, 2, 3, 4}},
  };
  for (const auto& fall : faelle) {
    const Protokoll protokoll;
    programm_anlegen(fall.antwort);
    parameter_schreiben(P_KNOTENSORTIERUNG, 3);
    for (int k = 0; k < 4; ++k) knoten(k, 0, 0);
    for (const auto& [a, b] : {std::pair{1, 2}, {2, 3}, {3, 4}, {4, 1}}) element(101, 1, {a, b});
    knotenwerte_anlegen(3);
    elementgraf_erzeugen();
    knotennummerierung_optimieren();
    EXPECT_EQ(fehler_anzahl(), fall.fehler) << fall.antwort;
    for (int k = 1; k <= 4; ++k) EXPECT_EQ(knotennummer_lesen(k), fall.nummern[k - 1]) << fall.antwort;
    EXPECT_FALSE(datei_vorhanden("nummerierung.dat"));
  }
  programm_anlegen("");
}
