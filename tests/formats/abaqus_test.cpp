// The whole read: names of added decks, debug lines, decks that are damaged.
#include "formats/abaqus.h"

#include <gtest/gtest.h>

#include <random>

#include "formats/abaqus_namen.h"
#include "formats/deck.h"
#include "formats/lesemeldungen.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "orte.h"

using namespace korvex;

// What an added deck says about TOP means its own one. It takes no name that the model has, nor one that it brings itself: it was
// put together in the same way.
TEST(Abaqus, HinzugefuegtesDeckMeintSeineEigenenNamen) {
  const auto stab = [](const std::string& name, int knoten) {
    const std::string a = std::to_string(knoten), b = std::to_string(knoten + 1);
    return "*MATERIAL, NAME=" + name + "\n*SOLID SECTION, ELSET=" + name + ", MATERIAL=" + name + "\n*NODE\n" + a + ", " + a +
           ".\n" + b + ", " + b + ".\n*ELEMENT, TYPE=T3D2, ELSET=" + name + "\n" + a + ", " + a + ", " + b +
           "\n*NSET, NSET=" + name + "\n" + b + "\n*ELSET, ELSET=" + name + "\n" + a + "\n*SECTION PHYSICS, TYPE=TEMPERATURE\n" +
           name + "\n*BOUNDARY\n" + name + ", 1, 3\n";
  };
  const Testdeck deck(IMPORT);
  const auto hinzufuegen = [&](const std::string& text) {
    deck.schreiben("teil.inp", text);
    ASSERT_EQ(modell_importieren(deck.pfad("teil.inp")), FORMAT_ABAQUS);
    EXPECT_EQ(lesemeldungen_abholen().fehler, 0);
  };
  lesemeldungen_abholen();  // of other readers
  hinzufuegen(stab("TOP", 1));
  hinzufuegen(stab("TOP", 1) + stab("TOP(1)", 3));
  ASSERT_EQ(randbedingungen_anzahl(), 3);
  for (const auto& [i, name] : {std::pair{1, "TOP"}, {2, "TOP(2)"}, {3, "TOP(1)"}}) {
    EXPECT_EQ(materialname(i), name);
    EXPECT_EQ(propertyname(i), name);
    EXPECT_EQ(propertymaterial_lesen(i), i);
    EXPECT_EQ(propertyphysik_lesen(i), PHYSIK_TEMPERATUR);
    EXPECT_EQ(elementproperty_lesen(i), i);
    EXPECT_EQ(knotensetname(i), name);
    EXPECT_EQ(knotensetknoten_lesen(i)[1], 2 * i);
    EXPECT_EQ(elementsetname(i), name);
    EXPECT_EQ(elementsetelement_lesen(i)[1], i);
    EXPECT_EQ(randbedingungen_lesen(i)[2], -i);
  }

  // What a deck gives one name keeps one name.
  hinzufuegen("*NODE\n1, 0.\n*NSET, NSET=TOP\n1\n*NSET, NSET=TOP\n1\n");
  EXPECT_EQ(knotensetname(4), "TOP(3)");
  EXPECT_EQ(knotensetname(5), "TOP(3)");

  // A deck that only holds loads finds the set of the model.
  abaqusnamen_merken();
  EXPECT_EQ(abaqusnummer_bestimmen(DECK_KNOTENSET, "TOP"), 1);
  EXPECT_EQ(abaqusnummer_bestimmen(DECK_KNOTENSET, "BOTTOM"), 0);
  // But a load on the deck's own section must not press on that of the model.
  EXPECT_EQ(abaqusnummer_bestimmen(DECK_ELEMENTSET, "TOP"), 1);
  property_schreiben("TOP", PROPERTY_SOLID, 1);
  EXPECT_EQ(abaqusnummer_bestimmen(DECK_ELEMENTSET, "TOP"), 0);
}

TEST(Abaqus, Debugzeilen) {
  const Testdeck deck;
  record_setzen(korvex_geometriedatei(), deck.pfad("teil.inp"));
  parameter_schreiben(P_DEBUG, 2);
  deck.lesen("*NODE\n1, 0.\n");
  parameter_schreiben(P_DEBUG, 0);
  std::istringstream protokoll(deck.protokoll());
  std::string zeile, text;
  while (std::getline(protokoll, zeile)) text += zeile.substr(std::string("  >> DEBUG >> ").size()) + "\n";
  text.replace(text.find("dauer: ") + 7, 4, "0.00");
  const std::string datei = "ABAQUS-Eingabedatei " + deck.pfad("teil.inp") + " einlesen\n";
  EXPECT_EQ(text, "Beginn ABAQUS-Daten konvertieren\n  Beginn " + datei + "  Ende " + datei +
                      "  Amplitudendaten\n  Stepdaten \n  Koordinatensystemdaten\n  Materialdaten \n  Sectiondaten\n"
                      "  Knotendaten\n    1 Knoten eingelesen\n  Knotensetdaten\n"
                      "  Elementdaten\n    0 Elemente eingelesen\n  Elementsetdaten\n"
                      "  Couplingdaten\n  Equationdaten\n  Inertia Relief\n  Boundarydaten\n  Loaddaten\n"
                      "  Temperaturdaten\n  Tiedaten\n  Kontaktdaten\n  Optimierungsdaten\n  Ergebnisdaten\n"
                      "  - Einlesedauer: 0.00 sec -\nEnde ABAQUS-Daten konvertieren\n");
}

TEST(Abaqus, BeispielOhneMeldungen) {
  const Testdeck deck;
  std::filesystem::copy_file(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp", deck.pfad("teil.inp"));
  EXPECT_EQ(datenformat_bestimmen(deck.pfad("teil.inp")), FORMAT_ABAQUS);  // opens in the interface too
  EXPECT_EQ(eingabedatei_lesen(deck.pfad("teil.inp")), 0);
  EXPECT_EQ(deck.protokoll(), "");
  EXPECT_EQ(knoten_anzahl(), 615);
  EXPECT_EQ(element_anzahl(), 320);
}

TEST(Abaqus, KeinDeck) {
  for (const char* text : {"", "\n\n", "** nur Kommentar\n", "ELF\x7F\x01\x02"}) {
    const Testdeck deck;
    deck.schreiben("teil.inp", text);
    EXPECT_EQ(eingabedatei_lesen(deck.pfad("teil.inp")), 1) << text;
    EXPECT_NE(deck.protokoll().find("teil.inp < kann nicht eingelesen werden"), std::string::npos) << text;
  }
}

// A misspelt load must not vanish without a word, and without a part of its model nothing is computed.
TEST(Abaqus, UnbekannteKeywords) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*NODE\n1, 0., 0., 0.\n*CLAOD\n1, 1, 5.\n*PREPRINT, ECHO=NO\n*CLAOD\n1, 2, 5."), 0);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 2);
  EXPECT_NE(deck.protokoll().find("> *CLAOD < ist nicht bekannt und wird ignoriert\n (Zeile 3 "), std::string::npos);
  for (const char* keyword : {"*INITIAL CONDITIONS, TYPE=TEMPERATURE", "*Rigid Body, REF NODE=1", "*DYNAMIC\n*DAMPING, ALPHA=1.",
                              "*DLOAD\n, GRAV, 9810., 0., -1., 0."}) {
    const Testdeck anderes_modell;
    EXPECT_EQ(anderes_modell.lesen(std::string("*NODE\n1, 0., 0., 0.\n") + keyword), 1) << anderes_modell.protokoll();
  }
  for (const char* bekannte : {"alle_keywords.inp", "ganzes_modell.inp"}) {
    const Testdeck voll;
    std::filesystem::copy_file(std::string(KORVEX_QUELLE) + "/tests/formats/" + bekannte, voll.pfad("teil.inp"));
    eingabedatei_lesen(voll.pfad("teil.inp"));
    EXPECT_EQ(voll.protokoll().find("Keywort"), std::string::npos) << voll.protokoll();
    EXPECT_EQ(voll.protokoll().find("> *"), std::string::npos) << voll.protokoll();
  }
}

// An option of other programs does not end the material; one of our own in the wrong place is no more unknown than unread.
TEST(Abaqus, FremdeAngabenImMaterial) {
  const Testdeck deck;
  deck.lesen(
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DAMPING, ALPHA=0.1\n*DENSITY\n7.85e-9\n*NODE\n1, 0.\n*PLASTIC\n250., 0.\n*STATIC");
  EXPECT_NE(materialwerte_lesen(1, MATERIAL_DICHTE), nullptr);
  EXPECT_EQ(materialwerte_lesen(1, MATERIAL_PLASTIZITAET), nullptr);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 2);
  EXPECT_NE(deck.protokoll().find("> *PLASTIC < ist nicht notwendig"), std::string::npos) << deck.protokoll();
}

// Cut, overwritten and shuffled decks end with messages, not with a crash.
TEST(Abaqus, BeschaedigteDecks) {
  const std::string gut = dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/formats/alle_keywords.inp");
  ASSERT_FALSE(gut.empty());
  constexpr std::string_view zeichen = ",,,\n\n*=- .019eE\xE4\0x";
  std::mt19937 zufall(4);
  for (int i = 0; i < 300; ++i) {
    std::string text = gut;
    for (int n = static_cast<int>(zufall() % 20); n > 0; --n) {
      const std::size_t ort = zufall() % text.size(), laenge = zufall() % 40;
      if (zufall() % 3 == 0) text.insert(zufall() % text.size(), text.substr(ort, laenge));
      if (zufall() % 3 == 0) text.erase(ort, laenge);
      text[zufall() % text.size()] = zeichen[zufall() % zeichen.size()];
    }
    const Testdeck deck(i % 4 ? STAPELLAUF : IMPORT);
    deck.lesen(text);
  }
}
