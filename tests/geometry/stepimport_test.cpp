#include "geometry/stepimport.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "formats/deck.h"
#include "geometry/cadimport.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/vektor.h"
#include "orte.h"

using namespace korvex;

namespace {

struct Werte {
  int koerper, flaechen;
  double volumen, inhalt;
};
std::map<std::string, Werte> werte_lesen() {
  std::map<std::string, Werte> werte;
  std::ifstream datei(std::string(KORVEX_TEILE) + "/werte.tsv");
  std::string zeile, name;
  std::getline(datei, zeile);
  while (std::getline(datei, zeile)) {
    std::istringstream felder(zeile);
    Werte w;
    felder >> name >> w.koerper >> w.flaechen >> w.volumen >> w.inhalt;
    werte[name] = w;
  }
  return werte;
}

// Sums over the triangles of the first components. An edge counts up one way and down the other.
struct Messung {
  int flaechen = 0, offene_kanten = 0;
  double volumen = 0, inhalt = 0;
};
Messung geometrie_messen(int bauteile) {
  Messung m;
  std::map<std::array<float, 3>, int> ecken;
  std::map<std::pair<int, int>, int> kanten;
  for (int g = 1; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || geometrie_bauteilnummer_lesen(g) > bauteile) continue;
    ++m.flaechen;
    for (int d = 1; d <= geometriedreieck_anzahl(g); ++d) {
      Vektor p[3];
      int k[3];
      for (int i = 0; i < 3; ++i) {
        const float* xyz = geometriepunkt(g, geometriedreieck(g, d)[i + 1]);
        p[i] = vektor(xyz);
        k[i] = ecken.try_emplace({xyz[0], xyz[1], xyz[2]}, static_cast<int>(ecken.size())).first->second;
      }
      for (int i = 0; i < 3; ++i) {
        const int a = k[i], b = k[(i + 1) % 3];
        kanten[std::minmax(a, b)] += a < b ? 1 : -1;
      }
      m.volumen += spatprodukt(p[0], p[1], p[2]) / 6;
      m.inhalt += laenge(kreuzprodukt(p[1] - p[0], p[2] - p[0])) / 2;
    }
  }
  for (const auto& [kante, summe] : kanten) m.offene_kanten += summe != 0;
  return m;
}

}  // namespace

TEST(Stepimport, AlltagsteileSindGeschlossenUndHabenIhrVolumen) {
  const std::map<std::string, Werte> werte = werte_lesen();
  int dateien = 0;
  for (const auto& eintrag : std::filesystem::directory_iterator(KORVEX_TEILE)) {
    if (eintrag.path().extension() != ".step") continue;
    std::string name = eintrag.path().stem();
    SCOPED_TRACE(name);
    for (const char* endung : {"_zoll", "_grad", "_ohne_naht", "_versetzt"})
      if (name.ends_with(endung)) name.resize(name.size() - std::string(endung).size());
    const Werte& w = werte.at(name);
    const Testdeck deck(IMPORT);
    const Importergebnis e = stepdatei_einlesen(eintrag.path());
    EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
    const Messung m = geometrie_messen(w.koerper);  // the turned part's file holds its profile, too
    EXPECT_EQ(m.flaechen, w.flaechen);
    EXPECT_EQ(m.offene_kanten, 0);
    EXPECT_NEAR(m.volumen, w.volumen, 0.005 * w.volumen);
    EXPECT_NEAR(m.inhalt, w.inhalt, 0.005 * w.inhalt);
    ++dateien;
  }
  EXPECT_EQ(dateien, 37);
}

TEST(Stepimport, BauteileStehenAnIhremPlatzInDerBaugruppe) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(stepdatei_einlesen(std::string(KORVEX_TEILE) + "/baugruppe_versetzt.step").meldung, nullptr);
  Vektor kleinste = {1e30, 1e30, 1e30}, groesste = {-1e30, -1e30, -1e30};
  for (int g = 1; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || geometrie_bauteilnummer_lesen(g) != 2) continue;
    for (int i = 1; i <= geometriepunkt_anzahl(g); ++i) {
      const Vektor p = vektor(geometriepunkt(g, i));
      kleinste = {std::min(kleinste.x, p.x), std::min(kleinste.y, p.y), std::min(kleinste.z, p.z)};
      groesste = {std::max(groesste.x, p.x), std::max(groesste.y, p.y), std::max(groesste.z, p.z)};
    }
  }
  EXPECT_LT(laenge(kleinste - Vektor{110, 14, 14}) + laenge(groesste - Vektor{140, 26, 26}), 0.05);
}

TEST(Stepimport, ZeichenInNamenSindKeineSyntax) {
  const Testdeck deck(IMPORT);
  std::string text = dateiinhalt(std::string(KORVEX_TEILE) + "/quader.step");
  const auto ersetzen = [&](const std::string& alt, const std::string& neu) {
    std::size_t i = text.find(alt);
    ASSERT_NE(i, std::string::npos) << alt;
    for (; i != std::string::npos; i = text.find(alt, i + neu.size())) text.replace(i, alt.size(), neu);
  };
  ersetzen("ADVANCED_FACE(''", "ADVANCED_FACE('f;#1(''x'/* ' ; */");
  ersetzen("PRODUCT('", "PRODUCT('7','Halter ''A(1;'/*");
  ersetzen("MANIFOLD_SOLID_BREP(", "MANIFOLD_SOLID_BREP  (\r\n ");
  const std::size_t produkt = text.find("/*", text.find("Halter")), komma = text.find("',(", produkt);
  text.replace(komma, 1, "*/,''");
  deck.schreiben("namen.step", text);
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("namen.step")).meldung, nullptr);
  const Messung m = geometrie_messen(1);
  EXPECT_EQ(m.flaechen, 6);
  EXPECT_NEAR(m.volumen, 240, 1e-3);
  EXPECT_EQ(geometriename(geometrie_anzahl()), "Halter 'A(1;");
}

// Free curves, in a file that counts angles in degrees.
TEST(Stepimport, KurvenWerdenBalken) {
  constexpr char kopf[] =
      "ISO-10303-21;\nDATA;\n"
      "#1=(CONVERSION_BASED_UNIT('degree',#2)NAMED_UNIT(*)PLANE_ANGLE_UNIT());\n"
      "#10=CARTESIAN_POINT('',(1.,0.,0.)); #11=DIRECTION('',(0.,0.,1.)); #12=DIRECTION('',(1.,0.,0.));\n"
      "#13=AXIS2_PLACEMENT_3D('',#10,#11,#12);#14=VECTOR('',#12,1.);#15=LINE('',#10,#14);\n"
      "#16=CIRCLE('',#13,5.);#17=ELLIPSE('',#13,5.,2.);#18=CARTESIAN_POINT('',(11.,0.));\n";
  struct Fall {
    const char* kurve;
    double groesse;
    int balken;
    Vektor anfang, mitte, ende;
  };
  const double r = 5 * std::sqrt(0.5), s = std::sqrt(0.75);
  for (const Fall& fall : {
           Fall{"#15,(#10),(#18),.T.", 3, 3, {1, 0, 0}, {6, 0, 0}, {11, 0, 0}},
           Fall{"#15,(#10),(#18),.T.", 20, 1, {1, 0, 0}, {6, 0, 0}, {11, 0, 0}},
           Fall{"#15,(PARAMETER_VALUE(2.)),(PARAMETER_VALUE(4.)),.T.", 1, 2, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}},
           Fall{"#16,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(90.)),.T.", 1, 7, {6, 0, 0}, {1 + r, r, 0}, {1, 5, 0}},
           Fall{"#16,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(90.)),.F.", 1, 23, {6, 0, 0}, {1 - r, -r, 0}, {1, 5, 0}},
           Fall{"#17,(PARAMETER_VALUE(30.)),(PARAMETER_VALUE(90.)),.T.", 9, 1, {1 + 5 * s, 1, 0}, {3.5, 2 * s, 0}, {1, 2, 0}},
       }) {
    SCOPED_TRACE(fall.kurve);
    const Testdeck deck(IMPORT);
    deck.schreiben("kurve.stp", std::string(kopf) + "#20=TRIMMED_CURVE(''," + fall.kurve + ",.PARAMETER.);");
    EXPECT_STREQ(viewer_stepdatei_einlesen(deck.pfad("kurve.stp"), fall.groesse, 0).meldung, nullptr);
    EXPECT_EQ(modellfehler_bestimmen(), "");
    ASSERT_EQ(element_anzahl(), fall.balken);
    EXPECT_EQ(knoten_anzahl(), fall.balken + 1);
    const int n = geometriepunkt_anzahl(1);
    const Vektor anfang = vektor(geometriepunkt(1, 1)), ende = vektor(geometriepunkt(1, n));
    EXPECT_LT(laenge(anfang - fall.anfang) + laenge(ende - fall.ende), 1e-5);
    const Vektor mitte = n == 2 ? 0.5 * (anfang + ende) : vektor(geometriepunkt(1, 51));
    EXPECT_LT(laenge(mitte - fall.mitte), 1e-5);
  }
}

TEST(Stepimport, WasFehltWirdGenannt) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("keine.stp")).meldung, MELDUNG_KEINE_GEOMETRIE);
  const std::string text = dateiinhalt(std::string(KORVEX_TEILE) + "/zylinder.step");
  for (std::size_t laenge = 0; laenge < text.find("#109 ="); laenge += 61) {  // cut off before the last face
    deck.schreiben("ab.stp", text.substr(0, laenge));
    EXPECT_STRNE(stepdatei_einlesen(deck.pfad("ab.stp")).meldung, nullptr);
  }
  std::string fremd = text;
  fremd.replace(fremd.find("CYLINDRICAL_SURFACE"), 19, "OFFSET_SURFACE     ");
  deck.schreiben("fremd.stp", fremd);
  const int vorher = geometrie_anzahl();
  const Importergebnis e = stepdatei_einlesen(deck.pfad("fremd.stp"));
  EXPECT_STREQ(e.meldung, MELDUNG_OHNE_FLAECHEN);
  EXPECT_EQ(e.betroffene, "#17");
  EXPECT_EQ(geometrie_anzahl() - vorher, 3);  // both ends and the component
}
