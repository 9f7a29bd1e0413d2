/*
 * Checks the reading of STL files against the report of admesh, against known volumes, and with
 * damaged or imprecise text. Whole files pass through einlesen, which defines the work store,
 * reads, finds neighbours, aligns the facets and then sums up the parts. The tests of cut and
 * degenerate files call the reader directly and look at its facet count, some also at the nodes
 * left in the store. The store is shared by all of these calls, so it is defined anew before a
 * file whose contents are to be counted.
 */
#include "geometry/stldatei.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>

#include "formats/deck.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "orte.h"

using namespace korvex;

namespace {

struct Inhalt {
  int facetten = 0, teile = 0, offene_kanten = 0;
  double volumen = 0;  // sum over the parts, whichever way they face
};

// Neighbours must be known before the facets are aligned, and both come before the parts are
// measured. The factor scales lengths while reading, so a volume grows with its cube.
Inhalt einlesen(const std::string& pfad, double faktor = 1) {
  stlfelder_definieren(1);
  Inhalt inhalt = {viewer_stldatei_einlesen(pfad, faktor)};
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  for (const Stlteil& t : stlteile_bestimmen()) {
    // Entries without elements are not counted as parts.
    inhalt.teile += t.elemente > 0;
    inhalt.offene_kanten += t.offene_kanten;
    inhalt.volumen += std::abs(t.volumen);
  }
  return inhalt;
}

// A word of the report that another program writes about the same file.
double nachricht_von_admesh(const std::string& bericht, const std::string& wort) {
  // Takes the number behind the first colon after the word. A word that is missing gives -1, which
  // no count or volume can match, so the comparison fails if admesh did not run.
  const std::size_t ort = bericht.find(wort);
  return ort == std::string::npos ? -1 : std::stod(bericht.substr(bericht.find(':', ort) + 1));
}
std::string bericht_von_admesh(const std::string& teil) {
  std::string bericht;
  FILE* lauf = popen(("admesh " + std::string(KORVEX_TEILE) + "/" + teil + ".stl 2>/dev/null").c_str(), "r");
  for (char puffer[1000]; std::fgets(puffer, sizeof puffer, lauf);) bericht += puffer;
  pclose(lauf);
  return bericht;
}

// The corners are passed as text so that a case can hold exact digits or something unreadable. The
// normal is the same whichever way the corners run.
std::string facette(const char* a, const char* b, const char* c) {
  std::string text = " facet normal 0 0 1\n  outer loop\n";
  for (const char* p : {a, b, c}) text += std::string("   vertex ") + p + "\n";
  return text + "  endloop\n endfacet\n";
}

}  // namespace

TEST(Stldatei, WieEinAnderesProgrammSieLiest) {
  for (const char* teil : {"baugruppe", "flansch", "gehaeuse", "gewinde", "hohlkasten", "kegel", "kugel", "lochblech", "quader",
                           "rippenplatte", "torus", "welle", "zwei_quader"}) {
    SCOPED_TRACE(teil);
    const std::string bericht = bericht_von_admesh(teil);
    const Inhalt inhalt = einlesen(std::string(KORVEX_TEILE) + "/" + teil + ".stl");
    EXPECT_EQ(inhalt.facetten, nachricht_von_admesh(bericht, "Number of facets"));
    EXPECT_EQ(inhalt.teile, nachricht_von_admesh(bericht, "Number of parts"));
    EXPECT_EQ(inhalt.offene_kanten, 0);
    // The quotient makes the tolerance relative, whatever the size of the part.
    EXPECT_NEAR(inhalt.volumen / nachricht_von_admesh(bericht, "Volume"), 1, 1e-5);
  }
}

TEST(Stldatei, FaktorUndKantenMitDreiFacetten) {
  const std::string pfad = std::string(KORVEX_TEILE) + "/quader.stl";
  EXPECT_NEAR(einlesen(pfad, 2).volumen, 8 * 240, 1e-3);
  // Each of the three facets at such an edge counts it as open: 21 edges give 63.
  EXPECT_EQ(einlesen(std::string(KORVEX_TEILE) + "/drehteil.stl").offene_kanten, 3 * 21);
}

// Whatever is missing, the rest is read or the file refused.
TEST(Stldatei, AnJederStelleAbgeschnitten) {
  const Testdeck ordner;
  for (const char* name : {"/quader.stl", "/hohlkasten.stl", "/kegel.stl"}) {
    const std::string ganz = dateiinhalt(std::string(KORVEX_TEILE) + name);
    int bisher = 0;
    // The step grows with the file, so there are at most 300 cuts; the first leaves an empty file.
    for (std::size_t n = 0; n < ganz.size(); n += 1 + ganz.size() / 300) {
      ordner.schreiben("teil.stl", ganz.substr(0, n));
      stlfelder_definieren(1);
      const int facetten = viewer_stldatei_einlesen(ordner.pfad("teil.stl"), 1);
      // A longer beginning of the same file must never yield fewer facets than a shorter one.
      ASSERT_GE(facetten, bisher);
      bisher = facetten;
    }
    EXPECT_GT(bisher, 10);
  }
}

TEST(Stldatei, UngenaueUndEntarteteFacetten) {
  const Testdeck ordner;
  // The two facets share a diagonal whose ends differ by 0.001. Six corners must become four
  // nodes.
  const std::string dreieck = facette("0 0 0", "3 0 0", "3 4 0"), nachbar = facette("1e-3 0 0", "3 4.001 0", "0 4 0");
  struct Fall {
    const char* name;
    std::string text;
    int facetten, knoten;
  };
  // Each case gives the facets and nodes that must remain. Dropped facets leave no nodes behind:
  // the loop with two corners adds none to the three of the triangle. In the case at the pole, 0
  // and 1e-16 fall together, so the third facet loses its area and two are left.
  const Fall faelle[] = {
      {"nahe Ecken", "solid\n" + dreieck + nachbar, 2, 4},
      {"leere zweite Zeile", "solid\n\n" + dreieck, 1, 3},
      {"eine Facette ohne Flaeche", "solid\n" + facette("0 0 0", "0 0 0", "3 4 0") + dreieck + nachbar, 2, 4},
      {"Rundung am Pol", "solid\n" + dreieck + facette("1e-16 0 0", "3 4 0", "0 4 0") + facette("0 0 0", "1e-16 0 0", "3 4 0"), 2,
       4},
      {"Schleife mit zwei Ecken", "solid\n" + dreieck + "outer loop\nvertex 9 9 9\nvertex 8 8 8\nendloop\n", 1, 3},
      {"Schleife mit vier Ecken", "solid\nouter loop\nvertex 0 0 0\nvertex 3 0 0\nvertex 3 4 0\nvertex 0 4 0\nendloop\n", 1, 3},
      {"Grossbuchstaben, Vorzeichen", "SOLID\r\nOUTER LOOP\r\nVERTEX +1E0 0 0\r\nVERTEX 0 1 0\r\nVERTEX 0 0 1\r\nENDLOOP\r\n", 1,
       3},
      {"unlesbare Zahl", "solid\n" + facette("0 x 0", "3 0 0", "3 4 0") + dreieck, 1, 3},
      {"zwei Milliarden Facetten", std::string(80, ' ') + "\xff\xff\xff\x7f" + std::string(100, ' '), 0, 0},
      {"leer", "", 0, 0},
  };
  for (const Fall& fall : faelle) {
    SCOPED_TRACE(fall.name);
    ordner.schreiben("teil.stl", fall.text);
    stlfelder_definieren(1);
    EXPECT_EQ(viewer_stldatei_einlesen(ordner.pfad("teil.stl"), 1), fall.facetten);
    EXPECT_EQ(stlknoten_anzahl(), fall.knoten);
  }
  EXPECT_EQ(viewer_stldatei_einlesen(ordner.pfad("fehlt.stl"), 1), 0);
}
