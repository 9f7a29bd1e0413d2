#include "solver/knotensortierung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "lauf.h"
#include "model/elementgraf.h"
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
