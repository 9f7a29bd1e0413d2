/*
 * Checks the German-English word tables of the viewer and the functions that look texts up in
 * them. The tables are compiled in here as plain pairs, so the first two tests walk through their
 * entries, while the others go through the lookup functions, as a dialog or the fetching of reader
 * messages does. Those functions answer by the language set with sprache_setzen, which the fixture
 * switches to English before each test and back to German after it.
 */
#include "viewer/sprache.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <map>
#include <string>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "formats/lesemeldungen.h"
#include "model/einstellungen.h"
#include "model/parameter.h"
#include "viewer/bausteine.h"

namespace korvex {
namespace {

struct Eintrag {
  Text deutsch, englisch;
};
struct Tabelle {
  Text name;
  std::vector<Eintrag> eintraege;
};
// Each .inc file holds brace-enclosed pairs and is pasted into its table, so a new entry is tested
// without a change here; a new .inc file needs a row of its own.
const Tabelle tabellen[] = {
    {"viewer",
     {
#include "viewer/texte/viewer.inc"
     }},
    {"einaus",
     {
#include "viewer/texte/einaus.inc"
     }},
    {"knoten",
     {
#include "viewer/texte/knoten.inc"
     }},
    {"element",
     {
#include "viewer/texte/element.inc"
     }},
    {"physik",
     {
#include "viewer/texte/physik.inc"
     }},
    {"stl",
     {
#include "viewer/texte/stl.inc"
     }},
    {"lebens",
     {
#include "viewer/texte/lebens.inc"
     }},
    {"weitere",
     {
#include "viewer/texte/weitere.inc"
     }},
};

// The language outlives a test, so TearDown has to put German back for the tests that run later in
// the same program.
struct Sprache : testing::Test {
  void SetUp() override { sprache_setzen(ENGLISCH); }
  void TearDown() override { sprache_setzen(DEUTSCH); }
};

// The numbers of a text in their order: "E1 and 0.5" gives "1 0.5 ".
std::string zahlen(Text text) {
  std::string gefunden;
  // Indices past the end count as no digit, so the loop may look one or two characters ahead; the
  // cast keeps negative values away from isdigit.
  const auto ziffer = [&](std::size_t i) { return i < text.size() && std::isdigit(static_cast<unsigned char>(text[i])); };
  for (std::size_t i = 0; i < text.size(); ++i) {
    // A point belongs to the number if it stands between two digits: that of "0.5" is kept, the
    // last one of "Tab. 3." is not.
    if (ziffer(i) || (text[i] == '.' && i > 0 && ziffer(i - 1) && ziffer(i + 1))) gefunden += text[i];
    // The blank closes a number, so that "12" and "1 2" differ. Signs and exponent letters are
    // dropped: "1.0e-4" gives "1.0 4 ".
    if (ziffer(i) && !ziffer(i + 1) && !(i + 1 < text.size() && text[i + 1] == '.' && ziffer(i + 2))) gefunden += ' ';
  }
  return gefunden;
}

bool gleiches_ende(Text deutsch, Text englisch) {
  // Each sign has to stand at the same end in both languages or in neither: "Sigma " against
  // "sigma" fails, because one blank is lost.
  for (const char zeichen : {':', ' ', ','})
    if (deutsch.ends_with(zeichen) != englisch.ends_with(zeichen) ||
        deutsch.starts_with(zeichen) != englisch.starts_with(zeichen))
      return false;
  return true;
}

// Whatever a dialog joins, breaks into lines or binds to a value has to survive the translation.
struct Regel {
  Text name;
  bool (*gilt)(Text deutsch, Text englisch);
  std::vector<Text> ausnahmen;  // beginnings of German texts
};
// An exception frees a text from the one rule it stands under; the other rules still hold for it.
// A semicolon breaks a tooltip into lines, hence the count. The full stop rule looks at the
// English alone and lets two or more points pass.
const Regel regeln[] = {
    {"colons, blanks and commas at both ends",
     gleiches_ende,
     {"Qualitaetskriterium:", "plas. Dehnung und Spannung:", "das Produkt Iyy "}},
    {"lines of a tooltip", [](Text d, Text e) { return std::ranges::count(d, ';') == std::ranges::count(e, ';'); }, {}},
    {"numbers",
     [](Text d, Text e) { return zahlen(d) == zahlen(e); },
     {"die x-Koordinaten der neuen Elementknoten", "die y-Koordinaten der neuen Elementknoten", "Obergrenze Haeufigkeit:"}},
    {"no full stop at the end",
     [](Text, Text e) { return !e.ends_with('.') || e.ends_with(".."); },
     {"mindestens in eine Richtung muss eine Erdbeschleunigung"}},
    {"printable ASCII that fits a message",
     [](Text d, Text e) {
       // Up to 255 bytes pass, in both languages, whereas the character range is checked for the
       // English only. It also shuts out line breaks and umlauts.
       return !e.empty() && std::max(d.size(), e.size()) < 256 &&
              std::ranges::all_of(e, [](char c) { return c >= ' ' && c <= '~'; });
     },
     {}},
};

TEST_F(Sprache, TranslationsKeepWhatTheDialogsRelyOn) {
  for (const Tabelle& t : tabellen)
    for (const Eintrag& e : t.eintraege)
      for (const Regel& r : regeln) {
        const bool ausnahme = std::ranges::any_of(r.ausnahmen, [&](Text a) { return e.deutsch.starts_with(a); });
        EXPECT_TRUE(ausnahme || r.gilt(e.deutsch, e.englisch))
            << t.name << ", " << r.name << ": " << e.deutsch << " = " << e.englisch;
      }
}

// Two buttons of one dialog with the same caption: the user can't tell them apart.
TEST_F(Sprache, DifferentTextsStayDifferent) {
  // Beginnings of German texts that may share their English with another one.
  const std::vector<Text> gleichbedeutend{"Cancel",
                                          "Sigma ",
                                          "Tau ",
                                          "Woehlernummer",
                                          "Woehlerliniennummer",
                                          "Schichtanzahl:",
                                          "Lagerung loeschen",
                                          "Streckgrenze:",
                                          "Wandstaerke:",
                                          "Name der Lastkurve:",
                                          "zumindest Verschiebungen oder Drehungen"};
  for (const Tabelle& t : tabellen) {
    // From the English to the German that had it first. It starts empty for each table, so two
    // tables may use the same English.
    std::map<Text, Text> deutsch;
    for (const Eintrag& e : t.eintraege) {
      // The entry finds itself, hence 1. This comes before the exceptions are skipped, so a German
      // text entered twice fails even if it is listed above.
      EXPECT_EQ(std::ranges::count(t.eintraege, e.deutsch, &Eintrag::deutsch), 1) << t.name << ": " << e.deutsch;
      if (std::ranges::any_of(gleichbedeutend, [&](Text a) { return e.deutsch.starts_with(a); })) continue;
      const auto [erster, neu] = deutsch.emplace(e.englisch, e.deutsch);
      EXPECT_TRUE(neu) << t.name << ": " << e.deutsch << " and " << erster->second << " are both " << e.englisch;
    }
  }
}

// A text without its English stays German, and whoever wrote it sees nothing.
TEST_F(Sprache, EveryCaptionHasItsEnglish) {
  const std::vector<Text> gleich{"RBE2", "RBE3", "Noshow/Show", "start", "sigma ",
                                 "tau ", "log(", "xy",          "yz",    "zx"};  // beginnings
  const auto ist_wort = [](Text text) {
    return std::ranges::any_of(text, [](char c) { return std::isalpha(static_cast<unsigned char>(c)); });
  };
  for (const Dialog* d : alle_dialoge()) {
    std::vector<Text> texte;
    for (const Dialogteil& t : d->teile) texte.insert(texte.end(), {t.text, t.tooltip});
    for (const Dialogmodus& m : d->modi) texte.insert(texte.end(), {m.titel, m.speichern});
    for (const Text text : texte) {
      const bool ausnahme = std::ranges::any_of(gleich, [&](Text g) { return text.starts_with(g); });
      // The lookup gives back what it doesn't know, so an unchanged text is a missing one. Texts
      // without a letter, such as numbers, have nothing to translate.
      EXPECT_TRUE(ausnahme || !ist_wort(text) || d->sprache(text) != text) << d->name << ": " << text;
    }
  }
}

TEST_F(Sprache, TheLongestBeginningWins) {
  // "Oberflaechenrauhigkeit" and "Oberflaechen bestimm" share their first twelve letters and still
  // get different English. Without a match the German comes back, as for "Kantenlaenge" in
  // stl_sprache.
  const struct {
    Text (*nachschlagen)(Text);
    Text deutsch, englisch;
  } faelle[] = {
      {element_sprache, "Oberflaechenrauhigkeit", "surface roughness"},
      {element_sprache, "Oberflaechen bestimm", "faces from solids"},
      {element_sprache, "Balken- Zugstabreite", "beam"},
      {element_sprache, "prisma", "prisma"},
      {physik_sprache, "das Produkt Iyy * Izz muss groesser als das Quadrat des Deviationsmoment Iyz sein",
       "the product Iyy Izz must be greater than the square of the moment of deviation Iyz"},
      {physik_sprache, "Materialname", "material"},
      {physik_sprache, "existiert nicht", "existiert nicht"},
      {stl_sprache, "vorgeben und optimieren", "define and optimize"},
      {stl_sprache, "Kantenlaenge", "Kantenlaenge"},
      {lebens_sprache, "vorgeben", "specify"},
      {lebens_sprache, "Methode Lebensdauerbere.", "fatigue calculation method"},
      {lebens_sprache, "", ""},
  };
  for (const auto& f : faelle) EXPECT_EQ(f.nachschlagen(f.deutsch), f.englisch) << f.deutsch;
  sprache_setzen(DEUTSCH);
  EXPECT_EQ(element_sprache("Balken"), "Balken");
}

// What the file says stays, also where it is a German word.
TEST_F(Sprache, TheListOfWhatWasNotReadIsTranslated) {
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  lesemeldungen_abholen();  // of other readers
  for (int i = 0; i < 2; ++i) auslassung(AUSGELASSENES_ELEMENT, "Elementtyp 14");
  auslassung(AUSGELASSENE_LAST, "PLOAD4 mit einer Richtung");
  auslassung(AUSGELASSENE_ANGABE, "Funktionsverlauf Wand");
  auslassung(AUSGELASSENE_NEBENSACHE, "Material");
  auslassung(AUSGELASSENE_MASSE, "CONM2");
  auslassung(ANDERE_STEIFIGKEIT, "PSHELL 12I/T**3");
  auslassungen_melden();
  // The seven calls make one message. Its lines are ordered by kind, not by call: CONM2 was
  // reported before PSHELL and comes after it. The side matter closes the list, without a count.
  const Lesemeldungen m = lesemeldungen_abholen(meldungswort);
  EXPECT_EQ(m.fehler, 1);
  ASSERT_EQ(m.erste.size(), 1u);
  EXPECT_EQ(m.erste[0],
            "not read:\nelement type 14 (without this element): 2x\nPLOAD4 with a direction (without this load): 1x\n"
            "PSHELL 12I/T**3 (with another stiffness): 1x\nCONM2 (without this mass): 1x\nfunctional process Wand: 1x\n"
            "without influence on the result: Material");
}

// Each message of the deck reader has its English, with the same values in it.
TEST_F(Sprache, TheDeckReaderIsTranslated) {
  // Static, because merken has no captures and couldn't reach ordinary locals.
  static std::vector<std::string> deutsche;
  static int uebersetzte;
  constexpr Wortwahl merken = [](Text deutsch) {
    const Text englisch = meldungswort(deutsch);
    const auto hat = [](Text text, Text wert) { return text.find(wert) != Text::npos; };
    // A placeholder has to be in both texts or in neither; how often it occurs and in which order
    // is free.
    const bool mit_werten =
        std::ranges::all_of(std::array{"%1", "%2", "%3"}, [&](Text wert) { return hat(englisch, wert) == hat(deutsch, wert); });
    if (englisch == deutsch || !mit_werten) deutsche.emplace_back(deutsch);
    ++uebersetzte;
    return englisch;
  };
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  lesemeldungen_abholen();
  // Tries the codes one by one, in both signs, and fetches after each, so that merken gets to see
  // the texts.
  for (int code = 1; code < 91000; ++code) {
    abaqus_fehler(code, {});
    abaqus_fehler(-code, {});
    lesemeldungen_abholen(merken);
  }
  // Without this the test would pass as well if no message had reached merken.
  EXPECT_GT(uebersetzte, 0);
  EXPECT_EQ(deutsche, std::vector<std::string>());

  abaqus_fehler(30008, {120, "ELEMENT"}, "7", "4711");
  abaqus_fehler(KNOTEN_FEHLT, {120, std::string("CLOAD")}, "7");  // the deck has gone when it is fetched
  const std::vector<std::string> texte = lesemeldungen_abholen(meldungswort).erste;
  const Text ort = "\n (line 12 of the ABAQUS input file";
  EXPECT_TRUE(texte.at(0).starts_with(" the node > 7 < in the element > 4711 < does not exist" + std::string(ort))) << texte[0];
  EXPECT_TRUE(texte.at(1).starts_with(" the node > 7 < of the CLOAD definition does not exist" + std::string(ort))) << texte[1];
}

}  // namespace
}  // namespace korvex
