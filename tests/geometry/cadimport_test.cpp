/*
 * Imports sample STEP and STL files, meshes them and compares the result with what is known of the
 * part: its volume, its number of bodies, its place or the equation of its surface. The usual path
 * is a fresh Testdeck, einlesen with an element size and the kinds wanted, a look at the message,
 * and then modell_messen, whose entries per property are added up by summe. All imports go into
 * one shared model, so a second one adds to the first unless daten_initialisieren comes between.
 * Some tests ask groesse_festlegen directly, which needs only the measures of a part.
 */
#include "geometry/cadimport.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <regex>
#include <set>

#include "formats/deck.h"
#include "geometry/elementgroesse.h"
#include "geometry/modellinhalt.h"
#include "model/geometrie.h"
#include "model/koerper.h"
#include "model/speicher.h"
#include "orte.h"

using namespace korvex;

namespace {

std::string teil(const std::string& name) { return std::string(KORVEX_TEILE) + "/" + name + ".step"; }

// A groesse of 0 leaves the choice of the element size to the import. The kinds are bits: FLAECHEN
// and VOLUMEN may be combined, or both be missing.
Importergebnis einlesen(const std::string& name, double groesse, int arten) {
  return caddatei_importieren({teil(name), groesse, arten, 1});
}

}  // namespace

TEST(Cadimport, BauteileWerdenWasAngekreuztIst) {
  // With 0 neither shells nor volume may appear, yet the geometry has to be there in each of the
  // four cases.
  for (const int arten : {0, int{FLAECHEN}, int{VOLUMEN}, FLAECHEN | VOLUMEN}) {
    SCOPED_TRACE(arten);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(einlesen("baugruppe", 5, arten).meldung, nullptr);
    const Teilinhalt inhalt = summe(modell_messen());
    EXPECT_GT(geometrie_anzahl(), 15);
    EXPECT_EQ(inhalt.schalen > 0, (arten & FLAECHEN) != 0);
    EXPECT_NEAR(inhalt.volumen, arten & VOLUMEN ? 19392.92 : 0, 0.002 * 19392.92);
  }
}

TEST(Cadimport, SchwierigeTeileWerdenGefuellt) {
  struct Probe {
    const char* name;
    double oberflaeche;
    // Sorted, so that bodies are compared by size and not by the order or the names the import
    // gives them. The two of einschluss add up to 1000, and kugelhohlraum keeps only the larger.
    std::multiset<double> volumen;  // of each body
  };
  const Probe proben[] = {{"platte_mit_stift", 7616.8, {1256.64, 23214.60}},
                          {"einschluss", 826.2, {113.10, 886.90}},
                          {"durchbohrte_kugel", 403.1, {403.10}},
                          {"kugelhohlraum", 713.1, {886.90}},
                          {"beruehrendes_loch", 904.8, {1206.37}},
                          {"streifen", 2220, {1000}},
                          {"rundstab", 3298.7, {7853.98}},
                          {"winkel", 11492.9, {34892.39}},
                          {"pruefform", 248, {240}},
                          {"pruefform_kugel", 314.2, {523.60}},
                          {"nase", 616, {1203.13}},
                          {"linsenkopf", 104, {54.772}},
                          {"linsenkopf_entartet", 104, {54.772}},
                          {"kegelspitze", 254.2, {261.80}},
                          {"kegel_andere_haelfte", 320.7, {408.41}},
                          {"halber_kegel", 708.3, {1047.20}},
                          {"kugelsenkung", 813.7, {1459.62}},
                          {"kegelsenkung", 834.8, {1652.55}},
                          {"ring_ohne_kanten", 2368.7, {3553.06}},
                          {"ellipsoid", 1694.9, {5026.55}},
                          {"gedrehte_kugel", 804.2, {2144.66}},
                          {"kugelzapfen_splines", 1764.3, {5418.24}},
                          {"ringschraube", 4743.2, {11129.91}},
                          {"ohne_knoten", 305.2, {320}}};
  for (const Probe& probe : proben)
    for (const int elemente : {300, 1000}) {
      SCOPED_TRACE(::testing::Message() << probe.name << " " << elemente);
      const Testdeck deck(IMPORT);
      // A square of this size fits about "elemente" times into the surface, so large and small
      // parts get meshes of similar effort. For pruefform with its 248 that is 0.91 at 300 and
      // 0.50 at 1000.
      const Importergebnis e = einlesen(std::string("proben/") + probe.name, std::sqrt(probe.oberflaeche / elemente), VOLUMEN);
      EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
      std::multiset<double> volumen;
      const auto inhalt = modell_messen();
      EXPECT_EQ(summe(inhalt).schalen, 0);
      for (const auto& [name, i] : inhalt) volumen.insert(i.volumen);
      // Has to stop the test: the loop below walks both sets in step and checks only the end of
      // the first.
      ASSERT_EQ(volumen.size(), probe.volumen.size());
      // The finer mesh has to be closer. For the 240 of pruefform 1.2 is allowed at 300 elements,
      // and 0.48 at 1000.
      for (auto ist = volumen.begin(), soll = probe.volumen.begin(); ist != volumen.end(); ++ist, ++soll)
        EXPECT_NEAR(*ist, *soll, (elemente < 1000 ? 0.005 : 0.002) * *soll);
    }
}

// Elements as large as a bore, a tip, or half the tube of a ring. Those of the ring met in one place, and had no volume there.
TEST(Cadimport, GrobeElementeFuellenEngeStellen) {
  struct Probe {
    const char* name;
    double groesse, volumen;
  };
  // The first entry spells out the type, and the others in braces take it from there. The volume
  // of the torus is 2 * pi² * 8 * 2² = 631.65, with the radii 8 and 2.
  for (const auto& [name, groesse, volumen] :
       {Probe{"proben/kreuzbohrungen", 8, 100237}, {"proben/zentrierung", 4, 6182.7}, {"torus", 1.32, 631.65}}) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    const Importergebnis e = einlesen(name, groesse, VOLUMEN);
    EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
    EXPECT_NEAR(summe(modell_messen()).volumen, volumen, 0.01 * volumen);
  }
}

// Two faces that end in the same few nodes had nothing between them there: a tip was lost, or a body of its own.
TEST(Cadimport, SpitzenGehoerenZuIhremKoerper) {
  for (const auto& [name, volumen] : {std::pair("schlanker_kegel", 3141.59),
                                      {"schlanker_kegel_haelften", 3141.59},
                                      {"schlanker_halber_kegel", 2617.99},
                                      {"dreiviertel_kegel", 2356.19},
                                      {"nadel_haelften", 1570.80},
                                      {"fein/blatt", 185.314}})
    for (const double groesse : {1.7, 0.9}) {
      SCOPED_TRACE(::testing::Message() << name << " " << groesse);
      const Testdeck deck(IMPORT);
      const Importergebnis e = einlesen(std::string("proben/") + name, groesse, VOLUMEN);
      EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
      EXPECT_NEAR(summe(modell_messen()).volumen, volumen, 0.001 * volumen);
      // Holds a body number for each element. Elements count from 1, so the entry at 0 is skipped.
      // A tip that hangs on to nothing would bring a second number into the set, even where the
      // volume is right.
      const std::vector<int> koerper = elementkoerper_bestimmen();
      EXPECT_EQ(std::set<int>(koerper.begin() + 1, koerper.end()).size(), 1);
    }
}

TEST(Cadimport, ZuGrosseElementeWerdenGenannt) {
  const Testdeck deck(IMPORT);
  const Importergebnis e = einlesen("duennes_rohr", 400, VOLUMEN);  // 1 mm thick, and 40 wide
  EXPECT_STREQ(e.meldung, MELDUNG_VOLUMEN_UNGENAU);
  // The end of the text is enough here: the deviation in percent depends on the mesh.
  EXPECT_TRUE(e.betroffene.ends_with(" %)")) << e.betroffene;
}

// A panel bends right when its elements are shorter than this. Massive parts have the size that suits them.
TEST(Cadimport, DuenneWaendeBekommenKuerzereElemente) {
  struct Fall {
    const char* teil;
    Bauteilmass mass;
    double von, bis;
  };
  // The upper limit for a panel, from its wall and its width: 0.45 * sqrt(1.5 * 200) = 7.8 for the
  // cabinet, and the same for the cover with 3 and 100.
  const auto feld = [](double wand, double breite) { return 0.45 * std::sqrt(wand * breite); };
  // In a Bauteilmass the surface comes first and the volume third, as the cube shows with 600 and
  // 1000. The open sheets have the same surface as the cabinet but no volume: they keep 29.2,
  // where the cabinet has to come down to 7.8 or less.
  for (const Fall& f : {
           Fall{"cabinet 600 x 400 x 200", {1274618, 0, 953713.5, true}, 3, feld(1.5, 200)},
           {"cover 300 x 200 x 100", {314672, 0, 467508, true}, 6, feld(3, 100)},
           {"tube of 2 m, 20 x 2", {226421, 0, 226195, true}, 4, 10},
           {"cube", {600, 0, 1000, true}, 0.794, 0.794},
           {"plate 300 x 200 x 5", {125000, 0, 300000, true}, 9.13, 9.13},
           {"wire of 1 m, 4 thick", {12591.5, 0, 12566.4, true}, 2.9, 2.9},
           {"a thousand cubes", {600000, 0, 1000000, false}, 20, 20},
           {"open sheets", {1274618, 0, 0, false}, 29.2, 29.2},
       }) {
    SCOPED_TRACE(f.teil);
    const double groesse = groesse_festlegen(0, f.mass, VOLUMEN).groesse;
    // Where von and bis are equal, both checks together demand exactly that number, without a
    // tolerance.
    EXPECT_GE(groesse, f.von);
    EXPECT_LE(groesse, f.bis);
  }
}

TEST(Cadimport, EineDuenneHaubeNebenEinemBlock) {
  // Gives the result of the import together with the number of elements per property, in the order
  // of modell_messen. For the pair that means the block at 0 and the haube at 1.
  const auto einlesen_und_zaehlen = [](const char* name, double groesse, int arten) {
    const Importergebnis e = einlesen(std::string("proben/") + name, groesse, arten);
    std::vector<int> elemente;
    for (const auto& [property, i] : modell_messen()) elemente.push_back(i.tetraeder + i.schalen);
    return std::pair(e, elemente);
  };
  const Testdeck deck(IMPORT);
  // The yardstick for the rest: the size and the number of elements that the haube gets when
  // nothing stands beside it.
  const auto [alleine, haube] = einlesen_und_zaehlen("haube", 0, VOLUMEN);
  EXPECT_STREQ(alleine.meldung, nullptr);
  daten_initialisieren();
  const auto [beide, block_und_haube] = einlesen_und_zaehlen("block_und_haube", 0, VOLUMEN);
  EXPECT_STREQ(beide.meldung, nullptr);
  ASSERT_EQ(block_und_haube.size(), 2);
  // With a single size for both, the large block would decide and leave the haube far fewer
  // elements than it has alone.
  EXPECT_NEAR(block_und_haube[1], haube[0], 0.2 * haube[0]);
  // What the field shows is the size of the block.
  daten_initialisieren();
  // The same size as before, but now given and not chosen. It then holds for the haube too, so the
  // message has to come, and it names the size the haube had alone.
  const auto [grob, grobe] = einlesen_und_zaehlen("block_und_haube", beide.groesse, VOLUMEN);
  EXPECT_STREQ(grob.meldung, MELDUNG_WAENDE_GROB);
  EXPECT_NEAR(std::stod(grob.betroffene), alleine.groesse, 0.05 * alleine.groesse);
  // An equal count shows that the size returned before was really the one the block was meshed
  // with.
  EXPECT_EQ(grobe[0], block_und_haube[0]);
  // Shells know how thick they are.
  daten_initialisieren();
  const auto [schalen, flaechen] = einlesen_und_zaehlen("haube", 0, FLAECHEN);
  EXPECT_STREQ(schalen.meldung, nullptr);
  EXPECT_LT(flaechen[0], 2000);
}

// Its triangles in the view are flat, and lack a tenth of it. The elements don't.
TEST(Cadimport, GrobeRadienWerdenGenannt) {
  for (const double groesse : {0., 1.2}) {
    const Testdeck deck(IMPORT);
    const Importergebnis e = einlesen("proben/lochfeld", groesse, FLAECHEN);  // 16 holes of diameter 2
    // Left to itself the import has to report the radii; with a given size of 1.2 it has nothing
    // to say.
    EXPECT_STREQ(e.meldung, groesse > 0 ? nullptr : MELDUNG_RADIEN_GROB);
    EXPECT_EQ(e.betroffene, groesse > 0 ? "" : "1.0");
  }
}

TEST(Cadimport, EineFlacheLinseHatIhrVolumen) {
  for (const double groesse : {0., 1.}) {
    const Testdeck deck(IMPORT);
    const Importergebnis e = einlesen("proben/linse", groesse, VOLUMEN);
    EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
    // An absolute limit, about 0.003 % of the volume, and the same for the chosen size as for the
    // given one.
    EXPECT_NEAR(summe(modell_messen()).volumen, 313.11, 0.01);
  }
}

// In the coordinates of a country a plate with holes had 6 % too much volume, and nobody was told.
TEST(Cadimport, ZuWeitVomUrsprungWirdGenannt) {
  // Finds the third coordinate of a point in either format. The first group reaches up to it, past
  // two commas in STEP or two numbers after "vertex" in STL, and the second is its first digit. A
  // height with a minus sign wouldn't match and would stay where it is.
  const std::regex hoehe(R"((CARTESIAN_POINT\('',\([^,]*,[^,]*,|vertex \S+ \S+ )(\d))");
  for (const char* ziffern : {"", "1", "540000"}) {  // before the height of each point
    SCOPED_TRACE(ziffern);
    // Only the six digits move the part too far away: a height of 0. becomes 5400000., but just
    // 10. with the "1".
    const char* meldung = std::string(ziffern).size() > 1 ? MELDUNG_ZU_WEIT_WEG : nullptr;
    const Testdeck deck(IMPORT);
    // The groups are written with two digits because others follow directly: "$1" and then "1"
    // would be read as group 11.
    for (const char* datei : {"quader.step", "quader.stl"})
      deck.schreiben(datei, std::regex_replace(dateiinhalt(std::string(KORVEX_TEILE) + "/" + datei), hoehe,
                                               "$01" + std::string(ziffern) + "$02"));
    EXPECT_STREQ(caddatei_importieren({deck.pfad("quader.step"), 2, VOLUMEN, 1}).meldung, meldung);
    // Near the origin, facets taken over as they are must be reported as too long, and remeshed
    // ones not at all. Far away the distance is named in both modes, and goes before the length of
    // the facets.
    for (const Stlmodus modus : {FACETTEN_UEBERNEHMEN, ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN})
      EXPECT_STREQ(stldatei_importieren({deck.pfad("quader.stl"), modus, 2, VOLUMEN, 1}).meldung,
                   meldung || modus != FACETTEN_UEBERNEHMEN ? meldung : MELDUNG_FACETTEN_ZU_LANG);
  }
}

TEST(Cadimport, EinTeilStehtWoDieBaugruppeEsZeigt) {
  for (const char* name : {"proben/bilder", "proben/bilder_abbildung"}) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(einlesen(name, 2, VOLUMEN).meldung, nullptr);
    EXPECT_NEAR(summe(modell_messen()).volumen, 2 * 240, 0.01);
    // The nodes have to lie in two groups along x, from 0 to 10 and from 100 to 104, with nothing
    // between. The second is 4 long and not 10, so moving a copy without turning it would not
    // pass.
    std::set<float> orte;
    for (int k = 1; k <= knoten_anzahl(); ++k) orte.insert(knotenkoordinaten(k)[0]);
    EXPECT_EQ(*orte.begin(), 0);
    // upper_bound finds the first place beyond 50, so the one before it is the far end of the
    // first group.
    EXPECT_EQ(*std::prev(orte.upper_bound(50)), 10);
    EXPECT_EQ(*orte.upper_bound(50), 100);
    EXPECT_EQ(*orte.rbegin(), 104);
  }
}

// Whoever gives one body a material, a colour or a place in the picture means that one. Copies of one shape are one part.
TEST(Cadimport, VerschiedeneKoerperHabenVerschiedeneProperties) {
  const Testdeck deck(IMPORT);
  std::string text = dateiinhalt(teil("baugruppe"));
  // Gives all products, and in the next line all their occurrences, the same name. What tells the
  // bodies apart then has to come from the import.
  text = std::regex_replace(text, std::regex("(PRODUCT\\('[^']*',')[^']*"), "$1SOLID");
  text = std::regex_replace(text, std::regex("(NEXT_ASSEMBLY_USAGE_OCCURRENCE\\('[^']*',')[^']*(',')[^']*"), "$1SOLID$2SOLID");
  deck.schreiben("gleiche_namen.step", text);
  for (int i = 0; i < 2; ++i)
    EXPECT_STREQ(caddatei_importieren({deck.pfad("gleiche_namen.step"), 10, FLAECHEN | VOLUMEN, 1}).meldung, nullptr);
  const auto inhalt = modell_messen();
  // The second import of the same file has to add six properties of its own. If equal names were
  // merged, six would be left, or fewer.
  EXPECT_EQ(inhalt.size(), 2 * 6);
  // at() throws for a name that is missing, so this checks the numbering as well as the volume.
  for (const char* name : {"SOLID", "SOLID(1)", "SOLID(5)"}) EXPECT_GT(inhalt.at(name).volumen, 0) << name;
  EXPECT_GT(inhalt.at("VDA-Flaechen_SOLID(5)").schalen, 0);
  EXPECT_STREQ(einlesen("proben/bilder", 2, VOLUMEN).meldung, nullptr);
  // Two copies of one shape add a single property to the twelve.
  EXPECT_EQ(property_anzahl(), 2 * 6 + 1);
}

// Beside bodies they are sketches, axes and notes. A beam that nobody asked for has no material, and stops the run.
TEST(Cadimport, KurvenWerdenBalkenWennSonstNichtsGefragtIst) {
  // A line of length 10 along z, and nothing else in the file. At an element size of 5 that makes
  // the two elements expected below.
  const std::string kurve =
      "DATA;\n#1=CARTESIAN_POINT('',(0.,0.,0.));#2=DIRECTION('',(0.,0.,1.));#3=VECTOR('',#2,1.);#4=LINE('',#1,#3);\n"
      "#5=TRIMMED_CURVE('',#4,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(10.)),.T.,.PARAMETER.);\n";
  for (const int arten : {0, int{VOLUMEN}}) {
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(einlesen("uebergang", 2, arten).meldung, nullptr);
    // Next to bodies, curves become beams only if no kind was asked for.
    EXPECT_EQ(summe(modell_messen()).balken > 0, arten == 0);
    // The elements of the first file stay in the model, so only the difference belongs to the
    // curve.
    const int vorher = element_anzahl();
    deck.schreiben("kurve.step", kurve);
    EXPECT_STREQ(caddatei_importieren({deck.pfad("kurve.step"), 5, arten, 1}).meldung, nullptr);
    // Also holds when volumes were asked for: with nothing but a curve in the file, it is what the
    // user wants to see.
    EXPECT_EQ(element_anzahl() - vorher, 2);
  }
}

// With straight sides the skin would hold only the corners.
TEST(Cadimport, DieHautHatAlleKnotenDerTetraeder) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(einlesen("proben/rundstab", 4, FLAECHEN | VOLUMEN).meldung, nullptr);
  std::set<int> koerper, haut;
  for (int e = 1; e <= element_anzahl(); ++e) {
    // The list of an element starts with the number of its nodes, and the nodes follow from index
    // 1.
    const int typ = elementtyp_lesen(e), *knoten = elementknoten_lesen(e);
    EXPECT_TRUE(hat_kantenmitten(typ));
    (ist_schale(typ) ? haut : koerper).insert(knoten + 1, knoten + 1 + knoten[0]);
  }
  // Needed because an empty set is included in any other, and the next check would pass without a
  // skin.
  EXPECT_FALSE(haut.empty());
  // Expects sorted ranges, which a std::set gives.
  EXPECT_TRUE(std::ranges::includes(koerper, haut));
}

// Dents and bumps of a hundredth of a millimetre press like a shrink fit where another part touches.
TEST(Cadimport, RundeTeileHabenRundeOberflaechen) {
  struct Rundung {
    const char* name;
    double (*abstand)(const Vektor&);  // from the surface
    double groesse = 0;                // 0: as the part asks for
  };
  const Rundung rundungen[] = {
      {"torus", [](const Vektor& p) { return std::hypot(std::hypot(p.x, p.y) - 8, p.z) - 2; }},
      {"proben/schraeg_gebohrte_kugel",
       [](const Vektor& p) { return std::min(std::abs(laenge(p) - 10), std::abs(std::hypot(p.x - 5, p.y) - 2)); }},
      {"proben/runder_quader",
       [](const Vektor& p) {  // edges and corners have the radius 0.8
         // The nearest point of an inner box that is smaller by the radius on each side. Faces,
         // edges and corners all lie 0.8 away from it: (5, 4, 6) has (5, 4, 5.2) as its nearest
         // point, and the result is 0.
         const Vektor innen = {std::clamp(p.x, 0.8, 9.2), std::clamp(p.y, 0.8, 7.2), std::clamp(p.z, 0.8, 5.2)};
         return laenge(p - innen) - 0.8;
       }},
      {"proben/querbohrung",
       [](const Vektor& p) {
         // The part has several surfaces, and a node may lie on whichever is nearest, hence the
         // smallest of the absolute distances. The last term stands for both end faces, at z = 0
         // and z = 30.
         return std::min(
             {std::abs(std::hypot(p.x, p.y) - 10), std::abs(std::hypot(p.x, p.z - 15) - 5), std::abs(std::abs(p.z - 15) - 15)});
       },
       3.5},
      {"proben/kugelzapfen",
       [](const Vektor& p) {
         return std::min({std::abs(laenge(p) - 10), std::abs(std::hypot(p.x, p.y) - 5), std::abs(p.z - 25)});
       },
       2},
      {"proben/griff",
       [](const Vektor& p) {  // to first order
         // The radius is a cubic in s, from 4 at one end to 8 at the other, and steigung is its
         // derivative by z. Dividing by hypot(1, steigung) turns the radial distance into the one
         // at right angles to the slope.
         const double s = p.z / 12, radius = 4 + s * (18 + s * (28 * s - 42)), steigung = (18 + s * (84 * s - 84)) / 12;
         return std::min({std::abs(std::hypot(p.x, p.y) - radius) / std::hypot(1, steigung), std::abs(p.z), std::abs(p.z - 12)});
       },
       2.5},
      {"proben/ellipsoid", [](const Vektor& p) {  // to first order
         // Half the gradient of x²/400 + y²/100 + z²/36, for the half axes 20, 10 and 6. The value
         // of this sum less 1, divided by the length of the full gradient, is the distance close
         // to the surface.
         const Vektor n = {p.x / 400, p.y / 100, p.z / 36};
         return (punktprodukt(n, p) - 1) / (2 * laenge(n));
       }}};
  for (const auto& [name, abstand, groesse] : rundungen) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(einlesen(name, groesse, VOLUMEN).meldung, nullptr);
    modell_messen();
    std::map<std::array<int, 3>, int> seiten;  // by their corners: how many tetrahedra have them
    // Calls f for each of the four sides of each tetrahedron, named by the corner opposite to it.
    // The corners are sorted, so that two neighbours give the same key for the side they share. It
    // takes all elements for tetrahedra, which holds because only volumes are imported.
    const auto seiten_besuchen = [](auto f) {
      for (int e = 1; e <= element_anzahl(); ++e)
        for (int gegenueber = 1; gegenueber <= 4; ++gegenueber) {
          std::vector<int> ecken(elementknoten_lesen(e) + 1, elementknoten_lesen(e) + 5);
          std::erase(ecken, elementknoten_lesen(e)[gegenueber]);
          std::ranges::sort(ecken);
          f(elementknoten_lesen(e) + 1, gegenueber, std::array{ecken[0], ecken[1], ecken[2]});
        }
    };
    // This pass must be complete before the next: only then does a count of 1 mean that the side
    // lies on the outside.
    seiten_besuchen([&](const int*, int, const auto& ecken) { ++seiten[ecken]; });
    int ab = 0, gebogene = 0;
    seiten_besuchen([&](const int* knoten, int gegenueber, const auto& ecken) {
      if (seiten[ecken] > 1) return;
      // Numbers here count from 1 while knoten starts at the first node, hence the - 1. An edge
      // that ends in the opposite corner doesn't belong to this side.
      for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) {
        if (a == gegenueber || b == gegenueber) continue;
        // How far the middle of the straight edge is from the surface, and so how far the node
        // between its ends has to move.
        const double bogen = std::abs(abstand(0.5 * (knotenort(knoten[a - 1]) + knotenort(knoten[b - 1]))));
        constexpr double rundung = 1e-5;  // of coordinates with seven digits
        // Counts edges that bow by more than 0.01. The check on their number below keeps the test
        // from passing on a part whose edges are all nearly straight.
        gebogene += bogen > 1e3 * rundung;
        // A thousandth of the bow may remain, besides the rounding: 0.00011 for an edge that bows
        // by 0.1. On a flat side the bow is 0, and only the rounding is left.
        ab += std::abs(abstand(knotenort(knoten[mitte - 1]))) > 1e-3 * bogen + rundung;
      }
    });
    EXPECT_GT(gebogene, 200);
    EXPECT_EQ(ab, 0);
    for (int e = 1; e <= element_anzahl(); ++e)
      for (int i = 0; i < 4; ++i) {
        const int* knoten = elementknoten_lesen(e) + 1;
        std::array<double, 4> punkt;
        // Each of the four points lies near one corner: its share there is 0.5854102, and
        // 0.1381966 at the other three, which makes 1 in all.
        punkt.fill(0.1381966);
        punkt[i] = 0.5854102;  // where a run computes
        const Vektor p = knotenort(knoten[0]);
        // Six times the volume of the tetrahedron with straight edges, which is what the
        // determinant would be at every point if no edge were bent.
        const double gerade = spatprodukt(knotenort(knoten[1]) - p, knotenort(knoten[2]) - p, knotenort(knoten[3]) - p);
        // Nodes moved onto the surface can squeeze an element or turn it inside out at one of
        // these points although its corners are fine. At least a fifth of the straight value has
        // to be left.
        EXPECT_GT(tetraederdeterminante(knoten, punkt), 0.2 * gerade);
      }
  }
}

TEST(Cadimport, ZuFeinLaesstDasModellWieEsWar) {
  const Testdeck deck(IMPORT);
  const Importergebnis e = einlesen("flansch", 0.2, VOLUMEN);
  EXPECT_STREQ(e.meldung, MELDUNG_ZU_FEIN);
  // None of the counts can be negative, so a sum of 0 means that each of them is 0.
  EXPECT_EQ(geometrie_anzahl() + knoten_anzahl() + element_anzahl() + property_anzahl(), 0);

  // A block of 400 x 300 x 150. What the message names is accepted.
  const Bauteilmass block = {450000, 3400, 18e6};
  // The measures are the surface 450000, the edges 4 * (400 + 300 + 150) = 3400 and the volume
  // 18e6. Cubes of size 1 would be 18 million. The surface alone needs only 450000 squares, which
  // is why the same size is accepted for shells further down.
  EXPECT_EQ(groesse_festlegen(1, block, VOLUMEN).betroffene, "3.6");
  EXPECT_EQ(groesse_festlegen(3.6, block, VOLUMEN).groesse, 3.6);
  EXPECT_EQ(groesse_festlegen(1, block, FLAECHEN).groesse, 1);
}

// Without a seam, as many CAD systems write them, and with edges where a flat cuts a cone.
TEST(Cadimport, GeschlitzteUndAngefasteTeileWerdenGefuellt) {
  for (const auto& [name, volumen] : {std::pair("kupplung_3", 4791.98),
                                      {"kupplung_5", 6646.21},
                                      {"kupplung_8", 9427.57},
                                      {"rundnut", 12090.94},
                                      {"mutter", 1296.67},
                                      {"parabel", 602.75},
                                      {"weiter_kegelkreis", 2.0453},
                                      {"schraeg_gebohrte_kugel", 3974.58},
                                      {"auch_als_flaechen", 240.}}) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    const Importergebnis e = einlesen(std::string("proben/") + name, 0, VOLUMEN);
    EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
    const auto inhalt = modell_messen();
    // A face that was cut open in the wrong place could leave a second body or loose shells
    // behind, so both are ruled out before the volume counts.
    EXPECT_EQ(inhalt.size(), 1);
    EXPECT_EQ(summe(inhalt).schalen, 0);
    EXPECT_NEAR(summe(inhalt).volumen, volumen, 0.005 * volumen);
  }
}
