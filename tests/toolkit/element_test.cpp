/*
 * Drives the widget tree with random creations, deletions, dockings and clean-ups, and mirrors
 * them in a plain vector of nodes that is compared with it about every twentieth step. A widget
 * carries the number of its node as its text, so both sides can be matched although clean-ups
 * renumber the widgets. Shorter tests fix what deletion does to numbers held elsewhere, which
 * wrong names stop the program, and how long names and texts may be. The widgets are global, so
 * each test resets them first.
 */
#include "toolkit/element.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "toolkit/container.h"

namespace korvex {
namespace {

constexpr Elementart zeigend = {.typ = KW_CONTAINER, .verweise = 1};  // word 0 names another widget

// The same tree, kept the plain way.
struct Knoten {
  int nummer;  // the text of the widget
  std::string name;
  int mutter;  // index or -1
  std::vector<int> toechter;
  int verweis = -1;
  // Nodes are never erased from the vector, only marked, so an index stays valid for the whole
  // run.
  bool da = true;
};

struct Vergleich {
  std::vector<Knoten> baum;

  int widget(int i) const {  // the widget whose text is the node's number
    for (int n = 1; n <= kwElementanzahl_lesen(); ++n)
      if (element(n).typ && element(n).text == std::to_string(i)) return n;
    return 0;
  }
  // Marks a whole subtree as gone. The mother's list keeps i, so the caller has to clear or
  // correct it.
  void weg(int i) {
    for (const int t : baum[i].toechter) weg(t);
    baum[i].toechter.clear();
    baum[i].da = false;
  }
  void loesen(int i) {
    if (baum[i].mutter >= 0) std::erase(baum[baum[i].mutter].toechter, i);
    baum[i].mutter = -1;
  }
  int gesucht(const std::string& name) const {
    const auto k = std::find_if(baum.begin(), baum.end(), [&](const Knoten& a) { return a.da && a.name == name; });
    return k == baum.end() ? -1 : k->nummer;
  }
  // Starts with i itself, so a node counts as standing in itself.
  bool steht_in(int i, int oben) const {
    for (; i >= 0; i = baum[i].mutter)
      if (i == oben) return true;
    return false;
  }

  void pruefen() const {
    for (const Knoten& k : baum) {
      if (!k.da) continue;
      const int n = widget(k.nummer);
      ASSERT_NE(n, 0);
      std::vector<int> toechter;
      for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) toechter.push_back(std::stoi(element(t).text));
      ASSERT_EQ(toechter, k.toechter) << k.name;
      const int m = kwElementmutter_lesen(n);
      ASSERT_EQ(m ? std::stoi(element(m).text) : -1, k.mutter);
      const int v = kwElementverweis_lesen(n, 0), soll = k.verweis >= 0 && baum[k.verweis].da ? k.verweis : -1;
      ASSERT_EQ(v ? std::stoi(element(v).text) : -1, soll);
      const int g = kwElementnummer_bestimmen(KW_ALLE, k.name);
      ASSERT_EQ(std::stoi(element(g).text), gesucht(k.name));
    }
  }
};

TEST(Elemente, WieEinEinfacherBaum) {
  kwElemente_zuruecksetzen();
  std::mt19937 zufall(4711);
  const auto wahl = [&](int n) { return static_cast<int>(zufall() % n); };
  Vergleich v;
  for (int schritt = 0; schritt < 3000; ++schritt) {
    // An empty tree gets art 0 and with it a first widget. Otherwise six in ten steps create, 6
    // deletes a widget, 7 only its children, 8 docks and 9 tidies up.
    const int anzahl = static_cast<int>(v.baum.size()), i = anzahl ? wahl(anzahl) : 0, art = anzahl ? wahl(10) : 0;
    if (art < 6) {
      // Now and then a name comes twice; the oldest one is found.
      const std::string name = "W" + std::to_string(wahl(10) ? anzahl : wahl(anzahl + 1));
      // The mother is passed by name, so the model has to resolve it as the toolkit does: if W3
      // exists twice, the older one gets the child.
      const int mutter = anzahl && wahl(8) ? v.gesucht(v.baum[i].name) : -1;
      const int n = kwElement_erzeugen(zeigend, kwWiederholt(name), mutter < 0 ? "" : v.baum[mutter].name);
      element(n).text = std::to_string(anzahl);
      v.baum.push_back({anzahl, name, mutter, {}, anzahl ? i : -1, true});
      if (mutter >= 0) v.baum[mutter].toechter.push_back(anzahl);
      element(n).wort[0] = anzahl && v.baum[i].da ? v.widget(i) : 0;
      if (element(n).wort[0] == 0) v.baum.back().verweis = -1;
    } else if (art < 8) {
      const int ziel = v.gesucht(v.baum[i].name);
      // Deleting an unknown name would end the program. The comparison at the end of the step is
      // left out as well.
      if (ziel < 0) continue;
      art == 6 ? kwElement_loeschen(v.baum[i].name) : kwElementtoechter_loeschen(v.baum[i].name);
      const std::vector<int> toechter = v.baum[ziel].toechter;
      for (const int t : toechter) v.weg(t);
      v.baum[ziel].toechter.clear();
      if (art == 6) v.loesen(ziel), v.baum[ziel].da = false;
    } else if (art == 8) {
      const int platz = v.gesucht(v.baum[i].name), tafel = v.gesucht(v.baum[wahl(anzahl)].name);
      if (platz < 0 || tafel < 0) continue;
      // Called even if tafel is platz or contains it. The model stays unchanged then, so the
      // toolkit has to leave the tree alone.
      kwContainer_Tochtercontainer_einbinden(v.baum[platz].name, v.baum[tafel].name);
      if (v.steht_in(platz, tafel)) continue;
      // Taken out first, so that a widget docked again where it already was is not among those
      // displaced. Displaced children lose their mother but live on.
      v.loesen(tafel);
      const std::vector<int> bisher = v.baum[platz].toechter;
      if (!bisher.empty()) v.loesen(bisher[0]);
      // The slot shows nothing but what was docked last.
      for (const int t : std::vector<int>(v.baum[platz].toechter)) v.loesen(t);
      v.baum[platz].toechter = {tafel};
      v.baum[tafel].mutter = platz;
    } else {
      // Only numbers may change here, so the model has nothing to do.
      kwElementfeld_aufraeumen();
    }
    if (schritt % 20 == 0) {
      v.pruefen();
      // A failed ASSERT leaves only pruefen(), so the test has to stop itself.
      if (HasFatalFailure()) FAIL() << "step " << schritt;
    }
  }
}

TEST(Elemente, NummernNachDemLoeschen) {
  kwElemente_zuruecksetzen();
  for (const char* name : {"A", "B", "C", "D"}) kwElement_erzeugen(zeigend, name, "");
  // Numbers of B and D, counted from 1 in order of creation. The focus on B falls to 0 at once,
  // while kw.besuch follows D from 4 to 3 in the clean-up.
  kw.fokus = 2;
  kw.besuch = 4;
  EXPECT_EQ(kwElement_loeschen("B"), 1);
  EXPECT_EQ(kw.fokus, 0);
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, "D"), 4);  // until the event is over
  kwElementfeld_aufraeumen();
  EXPECT_EQ(kwElementanzahl_lesen(), 3);
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, "A"), 1);
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, "D"), 3);
  EXPECT_EQ(kw.besuch, 3);
}

// A slip of the pen in one of fifty dialogs shows at its first start.
TEST(Elemente, FalscheNamenHaltenAn) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  kwElemente_zuruecksetzen();
  kwElement_erzeugen(zeigend, "A", "");
  kwElement_erzeugen(zeigend, kwWiederholt("A"), "A");
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, "B"), 0);
  EXPECT_DEATH(kwElement_erzeugen(zeigend, "A", ""), "two widgets of one name: A");
  EXPECT_DEATH(kwElement_erzeugen(zeigend, "B", "C"), "no widget of that name and type: C");
  EXPECT_DEATH(kwElement_Text_setzen(KW_LABEL, "A", "x"), "no widget of that name and type: A");
  EXPECT_DEATH(kwElement_loeschen("B"), "no widget of that name and type: B");
}

TEST(Elemente, LangeNamenUndTexte) {
  kwElemente_zuruecksetzen();
  // Both names can be found again in full length, while a text of 300 characters is cut to 256.
  const std::string genau(256, 'n'), laenger(300, 'm');
  const int n = kwElement_erzeugen(zeigend, genau, ""), m = kwElement_erzeugen(zeigend, laenger, "");
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, genau), n);
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, laenger), m);
  kwElement_Text_setzen(KW_CONTAINER, genau, std::string(300, 't'));
  char text[kwtextpuffer];
  kwElement_Text_lesen(KW_CONTAINER, genau, text);
  EXPECT_EQ(std::string(text), std::string(256, 't'));
}

}  // namespace
}  // namespace korvex
