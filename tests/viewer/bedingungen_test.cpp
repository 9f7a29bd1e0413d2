// Dialogs that put conditions on a model: what was typed and picked, and the records that OK leaves.
#include "model/randbedingung.h"

#include <map>
#include <random>

#include "model/pruefnetz.h"
#include "model/randbedingungsziele.h"
#include "toolkit/textfeld.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// A line for each condition: type, target, place, curve, values.
std::string bedingungen() {
  std::string text;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_AMPLITUDE) continue;
    text += formatiert("%i %i %i %i", b[RW_TYP], b[RW_ZIEL], b[RW_STELLE], b[RW_AMPLITUDE]);
    for (int w = RW_WERT; w <= b[0]; ++w) text += formatiert(" %.4f", integer2float(b[w]));
    text += '\n';
  }
  return text;
}

Handlung erwartet(const char* soll) {
  return [=] { EXPECT_EQ(bedingungen(), soll); };
}

struct Bedingungen : Spieler {
  static std::string meldungen(std::initializer_list<Text> texte) {
    std::string alle;
    for (const Text t : texte) alle += "Nachricht: " + std::string(t) + '\n';
    return alle;
  }
};

// Eight nodes, 1 to 4 and 5 to 8 in rows along x, one apart; and a curve.
void schalen() {
  Pruefnetz netz;
  for (int y = 0; y < 2; ++y)
    for (int x = 0; x < 4; ++x) netz.ecke(x, y);
  netz.gitter(E_VIERECK4, 3, 1);
  const float rampe[] = {0, 0, 1, 1};
  amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "Rampe");
}
void wuerfel() { Pruefnetz().wuerfel(E_HEXAEDER8, 1); }

TEST_F(Bedingungen, Lager) {
  const Spiel spiel = spielen(
      schalen,
      {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 2", "BT_MenuSpeichern", erwartet("1 1 7 0 0.0000\n1 2 7 0 0.0000\n"),
       // one direction is moved, the others stay held
       "EY_LagerungXVerschiebung = ", "EY_LagerungZVerschiebung = ", "EY_LagerungYVerschiebung = 1,5", "EY_Knotenauswahl = 1",
       "BT_MenuSpeichern", erwartet("1 1 5 0 0.0000\n1 2 7 0 0.0000\n1 1 2 0 1.5000\n"),
       // equal values of a node stand together, close ones do not
       "EY_LagerungXVerschiebung = =$x-1", "EY_LagerungYVerschiebung = 1.0e-6", "EY_LagerungZVerschiebung = 1.5e-6",
       "EY_LagerungXDrehung = =1", "CX_LagerungFunktion = Rampe", "EY_Knotenauswahl = 3", "BT_MenuSpeichern",
       erwartet("1 1 5 0 0.0000\n1 2 7 0 0.0000\n1 1 2 0 1.5000\n1 3 9 1 1.0000\n1 3 2 1 0.0000\n1 3 4 1 0.0000\n"),
       // refused: the model stays
       "EY_LagerungXVerschiebung = abc", "EY_Knotenauswahl = 4", "EY_LagerungXVerschiebung = 1,5,2", "EY_Knotenauswahl = 4",
       "EY_LagerungXVerschiebung = =$q", "EY_Knotenauswahl = 4", "EY_LagerungXVerschiebung = =1/($x-3)", "EY_Knotenauswahl = 2:4",
       "BT_MenuSpeichern", "EY_LagerungXVerschiebung =  ", "EY_LagerungYVerschiebung = ", "EY_LagerungZVerschiebung = ",
       "EY_LagerungXDrehung = ", "EY_Knotenauswahl = 4", [] { EXPECT_EQ(randbedingungen_anzahl(), 7); }, "BT_MenuVerlassen"});
  constexpr Text formel = "ein analytischer Funktionsverlauf kann nicht ausgewertet werden";
  EXPECT_EQ(spiel.meldungen, meldungen({"eine Eingabe ist keine Zahl", "eine Eingabe ist keine Zahl", formel, formel,
                                        "es sind keine Knoten ausgewaehlt",
                                        "mindestens ein Eingabefeld muss einen Verschiebungs- oder Drehungswert beinhalten"}));
}

// What the solver does not hold by itself comes as an ordinary support: along the axis, on it in all directions.
TEST_F(Bedingungen, ZylindrischeLager) {
  spielen(schalen,
          {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 2", "CX_LagerungTyp = zylindrische Lagerung",
           "EY_LagerungAchsenstuetzpunkt = 1 0 0", "RB_LagerungZAchse", "EY_Knotenauswahl = 1:3", "BT_MenuSpeichern",
           erwartet("6 1 3 0 1.0000 0.0000 0.0000\n6 2 3 0 1.0000 0.0000 0.0000\n6 3 3 0 1.0000 0.0000 0.0000\n"
                    "1 1 28 0 0.0000\n1 2 31 0 0.0000\n1 3 28 0 0.0000\n"),
           // newer input in single directions comes without the cylinder below it
           "EY_Knotenauswahl = 5", "CX_LagerungTyp = translatorische Lagerung", "EY_Knotenauswahl = 1 5", "BT_MenuSpeichern",
           erwartet("6 1 3 0 1.0000 0.0000 0.0000\n6 2 3 0 1.0000 0.0000 0.0000\n6 3 3 0 1.0000 0.0000 0.0000\n"
                    "1 1 24 0 0.0000\n1 2 31 0 0.0000\n1 3 28 0 0.0000\n1 1 7 0 0.0000\n1 5 7 0 0.0000\n")});
  spielen(wuerfel, {"MI_LagerungBearbeiten", "CX_LagerungTyp = zylindrische Lagerung",
                    "EY_LagerungAchsenstuetzpunkt = ", "RB_LagerungXAchse", "EY_Knotenauswahl = 3", "BT_MenuSpeichern",
                    erwartet("6 3 1 0 0.0000 0.0000 0.0000\n1 3 1 0 0.0000\n")});
}

TEST_F(Bedingungen, KraefteUndMomente) {
  const auto mit_set = [] {
    schalen();
    knotenset_schreiben("RAND");
    for (const int k : {4, 8}) knotensetknoten_schreiben(k);
    const int last[] = {5, R_PUNKTLAST, -1, 1, 0, float2integer(1000)};
    randbedingungen_schreiben(last);
  };
  Spiel spiel =
      spielen(mit_set,
              {[] {
                 journal_eintragen(901, std::array{1, 2, 0});
               },  // the value of a node, still shown
               "MI_KraftBearbeiten", "BT_MenuSpeichern", [] { EXPECT_EQ(text_lesen("EY_LagerungXVerschiebung"), ""); },
               "EY_LagerungXVerschiebung = 500", "EY_LagerungZDrehung = 2", "EY_Knotenauswahl = 4", "BT_MenuSpeichern",
               erwartet("51 8 1 0 1000.0000\n51 4 1 0 500.0000\n51 4 6 0 2.0000\n"), "EY_LagerungZDrehung = ", "BT_MenuVerlassen",
               "MI_LagerungBearbeiten", [] { EXPECT_EQ(text_lesen("EY_LagerungXVerschiebung"), "0.0"); }});
  EXPECT_EQ(spiel.meldungen, meldungen({"es sind keine Knoten ausgewaehlt"}));
  spiel = spielen(wuerfel, {"MI_KraftBearbeiten", "EY_LagerungXDrehung = 1", "EY_Knotenauswahl = A",
                            "EY_LagerungXDrehung = ", "EY_LagerungZVerschiebung = -1", "EY_Knotenauswahl = 8", "BT_MenuSpeichern",
                            erwartet("51 8 3 0 -1.0000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"keiner der ausgewaehlten Knoten kann ein Moment aufnehmen"}));
}

// A corrected entry holds for the pick before it once the user says so. Earlier picks keep their values, and who doesn't say so
// finds everything as it was.
TEST_F(Bedingungen, KorrigierteEingaben) {
  constexpr Text frage = "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer diese Auswahl gelten?",
                 keine_zahl = "eine Eingabe ist keine Zahl";
  const auto kraft = [](const char* wert) { return std::string("EY_LagerungXVerschiebung = ") + wert; };
  const auto nichts = erwartet("");
  const struct {
    std::vector<Handlung> handlungen;
    std::string meldungen, bedingungen;
  } faelle[] = {
      {{"MI_KraftBearbeiten", kraft("7"), "EY_Knotenauswahl = 1", kraft("110"), "EY_Knotenauswahl = 2", "EY_Knotenauswahl = 3 4",
        kraft("10"), "Ja", "BT_MenuSpeichern"},
       "",
       "51 1 1 0 7.0000\n51 2 1 0 110.0000\n51 3 1 0 10.0000\n51 4 1 0 10.0000\n"},
      {{"MI_KraftBearbeiten", kraft("7"), "EY_Knotenauswahl = 1", kraft("110"), "EY_Knotenauswahl = 2", "EY_Knotenauswahl = 3 4",
        "BT_KnotenauswahlUndo", kraft("10"), "BT_MenuSpeichern", nichts, "Ja", "BT_MenuSpeichern"},
       meldungen({frage}),
       "51 1 1 0 7.0000\n51 2 1 0 10.0000\n"},
      {{"MI_KraftBearbeiten", kraft("110"), "EY_Knotenauswahl = 1", kraft("1x"), "Ja", "BT_MenuSpeichern", nichts, kraft("10"),
        "Ja", "BT_MenuSpeichern"},
       meldungen({keine_zahl}),
       "51 1 1 0 10.0000\n"},
      {{"MI_LagerungBearbeiten", "EY_Knotenauswahl = 2", "EY_LagerungYVerschiebung = 5", "Ja", "BT_MenuSpeichern"},
       "",
       "1 2 5 0 0.0000\n1 2 2 0 5.0000\n"},
      {{"MI_TemperaturBearbeiten", "EY_TemperaturWert = 20", "EY_Knotenauswahl = 1 3", "EY_TemperaturWert = =10*$x", "Ja",
        "BT_MenuSpeichern"},
       "",
       "401 1 1 0 0.0000\n401 3 1 0 20.0000\n"},
      {{"MI_SchwerkraftBearbeiten", "EY_SchwerkraftZWert = -9810", "EY_Elementauswahl = 2 3", "EY_SchwerkraftZWert = -9.81", "Ja",
        "BT_MenuSpeichern"},
       "",
       "62 2 1 0 0.0000 0.0000 -9.8100\n62 3 1 0 0.0000 0.0000 -9.8100\n"},
  };
  for (const auto& fall : faelle) {
    std::vector<Handlung> handlungen = fall.handlungen;
    handlungen.push_back(erwartet(fall.bedingungen.c_str()));
    EXPECT_EQ(spielen(schalen, handlungen).meldungen, fall.meldungen);
  }
  // Sides stay with their pick, whatever way of picking is chosen behind it.
  const Spiel seiten = spielen(
      wuerfel, {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 3", "EY_FlaechenlastDruck = 1", "EY_Elementauswahl = 1",
                "CX_Elementauswahl1 = Kantenwinkel", "BT_MenuSpeichern", erwartet("61 1 3 0 1.0000\n"), "Klick Element 1",
                "CX_Elementauswahl1 = Elementnummer", "EY_FlaechenlastDruck = 5", "Ja", "BT_MenuSpeichern",
                [] { EXPECT_EQ(randbedingungen_lesen(randbedingungen_anzahl())[RW_WERT], float2integer(5)); },
                "EY_FlaechenlastSeite = 4", "EY_Elementauswahl = 1", "EY_FlaechenlastSeite = 6", "Ja", "BT_MenuSpeichern",
                [] { EXPECT_EQ(randbedingungen_lesen(randbedingungen_anzahl())[RW_STELLE], 6); }});
  EXPECT_EQ(seiten.meldungen, "");
}

TEST_F(Bedingungen, Temperaturen) {
  const Spiel spiel = spielen(
      schalen, {"MI_TemperaturBearbeiten", "EY_Knotenauswahl = 1", "EY_TemperaturWert = 20", "EY_Knotenauswahl = 1:3",
                "EY_TemperaturWert = =10*$x", "CX_TemperaturFunktion = Rampe", "EY_Knotenauswahl = 3 4", "BT_MenuSpeichern",
                erwartet("401 1 1 0 20.0000\n401 2 1 0 20.0000\n401 3 1 1 20.0000\n401 4 1 1 30.0000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"es ist keine Temperatur angegeben"}));
}

TEST_F(Bedingungen, JedeSchreibweiseIstDieselbeZahl) {
  std::vector<Handlung> handlungen = {"MI_TemperaturBearbeiten"};
  for (int k = 1; const char* zahl : {"1,5", "1.5", "15e-1", "=3/2", "  1.5 ", "= 1,5"}) {
    handlungen.push_back(std::string("EY_TemperaturWert = ") + zahl);
    handlungen.push_back("EY_Knotenauswahl = " + std::to_string(k++));
  }
  handlungen.push_back("BT_MenuSpeichern");
  EXPECT_EQ(spielen(schalen, handlungen).meldungen, "");
  ASSERT_EQ(randbedingungen_anzahl(), 7);
  for (int i = 2; i <= 7; ++i) EXPECT_EQ(randbedingungen_lesen(i)[RW_WERT], float2integer(1.5f));
}

// Supports by a user who changes his mind, beside a plain map from node and direction to the value that was saved last.
TEST_F(Bedingungen, ZufaelligeLagerungen) {
  std::mt19937 zufall(7);
  const auto wurf = [&](int n) { return static_cast<int>(zufall() % static_cast<unsigned>(n)); };
  constexpr int knoten = 20;
  using Karte = std::map<std::pair<int, int>, float>;
  struct Auswahl {
    std::vector<int> knoten;
    std::array<std::string, 3> werte;  // empty: this direction stays as it is
  };
  Karte soll;
  const auto speichern = [&](const Auswahl& a) {
    for (const int k : a.knoten)
      for (int i = 0; i < 3; ++i)
        if (!a.werte[static_cast<std::size_t>(i)].empty()) soll[{k, i}] = std::stof(a.werte[static_cast<std::size_t>(i)]);
  };
  for (int k = 1; k <= knoten; k += 2) soll[{k, 0}] = soll[{k, 2}] = 9;  // on a set

  constexpr Text felder[] = {"EY_LagerungXVerschiebung", "EY_LagerungYVerschiebung", "EY_LagerungZVerschiebung"};
  std::vector<Handlung> handlungen = {"MI_LagerungBearbeiten"};
  std::array<std::string, 3> eingaben = {"0.0", "0.0", "0.0"};
  std::vector<Auswahl> offen;
  for (int schritt = 0; schritt < 60; ++schritt) {
    const int was = wurf(10);
    if (was < 6) {
      const std::size_t feld = static_cast<std::size_t>(wurf(3));
      eingaben[feld] = wurf(3) || eingaben[(feld + 1) % 3].empty() ? std::to_string(wurf(9)) : "";
      Auswahl a = {{}, eingaben};
      std::string nummern;
      for (int n = 1 + wurf(4); n > 0; --n)
        a.knoten.push_back(1 + wurf(knoten)), nummern += std::to_string(a.knoten.back()) + " ";
      handlungen.push_back(std::string(felder[feld]) + " = " + eingaben[feld]);
      handlungen.push_back("EY_Knotenauswahl = " + nummern);
      offen.push_back(a);
    } else if (was < 8 && !offen.empty()) {
      handlungen.push_back("BT_KnotenauswahlUndo");
      offen.pop_back();
    } else if (was == 8) {
      for (const char* h : {"BT_MenuVerlassen", "MI_LagerungBearbeiten"}) handlungen.push_back(h);
      eingaben = {"0.0", "0.0", "0.0"};
      offen.clear();
    } else if (!offen.empty()) {
      handlungen.push_back("BT_MenuSpeichern");
      std::ranges::for_each(offen, speichern);
      offen.clear();
    }
  }
  const auto modell = [] {
    Pruefnetz().gitter(E_VIERECK4, knoten / 2 - 1, 1);
    knotenset_schreiben("HALBE");
    for (int k = 1; k <= knoten; k += 2) knotensetknoten_schreiben(k);
    const int lager[] = {5, R_VERSCHIEBUNG, -1, 5, 0, float2integer(9)};
    randbedingungen_schreiben(lager);
  };
  EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, "");
  Karte ist;
  int anzahl = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    for (const int k : zielknoten(b))
      for (int f = 0; f < 3; ++f)
        if (b[RW_STELLE] >> f & 1) ist[{k, f}] = integer2float(b[RW_WERT]), ++anzahl;
  }
  EXPECT_EQ(ist, soll);
  EXPECT_EQ(anzahl, std::ssize(ist)) << "a direction is given twice";
}

TEST_F(Bedingungen, Flaechenlasten) {
  const auto netz = [] {
    Pruefnetz n;
    n.wuerfel(E_HEXAEDER8, 2);
    n.element(E_VIERECK4, zelle(5, 5, 0));
  };
  const Spiel spiel =
      spielen(netz, {"MI_FlaechenlastBearbeiten", "EY_Elementauswahl = 1", "EY_FlaechenlastSeite = 6", "EY_Elementauswahl = 1",
                     "EY_FlaechenlastDruck = =$z", "EY_Elementauswahl = 1 5", "EY_FlaechenlastSeite = 1",
                     "EY_FlaechenlastDruck = 3", "EY_Elementauswahl = 1 9", "BT_MenuSpeichern",
                     erwartet("61 1 6 0 0.5000\n61 5 6 0 1.5000\n61 1 1 0 3.0000\n61 9 1 0 3.0000\n"),
                     // a shell has one side, a side has a number, and sides are numbered from 1 to 6
                     "EY_FlaechenlastSeite = 2", "EY_Elementauswahl = 1 9", "EY_FlaechenlastSeite = 7", "EY_Elementauswahl = 1",
                     // sides that are picked with their elements: all of the upper face
                     "BT_Flaechenkanten", "CX_Elementauswahl1 = Kantenwinkel",
                     [] { EXPECT_EQ(text_lesen("EY_FlaechenlastSeite"), physik_sprache("wird automatisch bestimmt")); },
                     "Klick Element 8", "BT_MenuSpeichern", "Bild flaechenlast", "CX_Elementauswahl1 = Elementnummer",
                     [] { EXPECT_EQ(text_lesen("EY_FlaechenlastSeite"), ""); }});
  EXPECT_EQ(spiel.meldungen, meldungen({"es muss eine Elementseite angegeben werden", "es ist keine Flaechenlast angegeben",
                                        "ein ausgewaehltes Element besitzt die angegebene Elementseite nicht",
                                        "es muss eine Elementseite zwischen eins und sechs angegeben werden"}));
  EXPECT_EQ(bedingungen(),
            "61 1 6 0 0.5000\n61 5 6 0 1.5000\n61 1 1 0 3.0000\n61 9 1 0 3.0000\n"
            "61 5 2 0 3.0000\n61 6 2 0 3.0000\n61 7 2 0 3.0000\n61 8 2 0 3.0000\n");
}

TEST_F(Bedingungen, Schwerkraft) {
  const Spiel spiel =
      spielen(wuerfel, {"MI_SchwerkraftBearbeiten", "EY_Elementauswahl = 1", "EY_SchwerkraftZWert = -9.81",
                        "EY_Elementauswahl = A", "BT_MenuSpeichern", erwartet("62 1 1 0 0.0000 0.0000 -9.8100\n"),
                        "EY_SchwerkraftXWert = 1", "EY_SchwerkraftZWert = ", "EY_Elementauswahl = A", "BT_MenuSpeichern",
                        erwartet("62 1 1 0 1.0000 0.0000 0.0000\n"), "CB_SchwerkraftDoppelt", "EY_Elementauswahl = A",
                        "BT_MenuSpeichern", erwartet("62 1 1 0 1.0000 0.0000 0.0000\n62 1 1 0 1.0000 0.0000 0.0000\n")});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"mindestens in eine Richtung muss eine Erdbeschleunigung ungleich null angegeben werden"}));
}

TEST_F(Bedingungen, Stroemungsgroessen) {
  spielen(schalen, {[] { dialog_oeffnen(2600); }, "EY_StroemungsgroessenXGeschwindigkeit = 1",
                    "EY_StroemungsgroessenYGeschwindigkeit = 1", "EY_StroemungsgroessenDruck = 0", "EY_Knotenauswahl = 1",
                    "BT_MenuSpeichern", erwartet("101 1 3 0 1.0000\n101 1 8 0 0.0000\n")});
}

// A model with every kind, some of them on sets.
void alles() {
  Pruefnetz netz;
  netz.wuerfel(E_HEXAEDER8, 2);
  const float rampe[] = {0, 0, 1, 1};
  const int k1 = amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "k1"), eins = float2integer(1.5f), zwei = float2integer(-2e-6f);
  knotenset_schreiben("RAND");
  for (const int k : {1, 2, 3}) knotensetknoten_schreiben(k);
  elementset_schreiben("OBEN");
  for (const int e : {5, 6}) elementsetelement_schreiben(e);
  const std::vector<int> saetze[] = {
      {5, R_VERSCHIEBUNG, 12, 7, k1, 0},  {5, R_VERSCHIEBUNG, -1, 1, 0, eins},     {7, R_ZYLINDERLAGERUNG, 2, 2, 0, 0, eins, 0},
      {5, R_PUNKTLAST, -1, 1, 0, eins},   {5, R_PUNKTLAST, 2, 1, 0, zwei},         {5, R_FLAECHENLAST, -1, 2, k1, eins},
      {5, R_FLAECHENLAST, 5, 1, 0, zwei}, {7, R_SCHWERKRAFT, 1, 1, 0, 0, 0, eins}, {5, R_TEMPERATUR, 4, 1, k1, eins}};
  for (const std::vector<int>& satz : saetze) randbedingungen_schreiben(satz.data());
}

std::string liste() {
  std::string text;
  for (int i = 1; i <= kwTextbox_Zeilenanzahl("TB_LagerinfoTabelle"); ++i) {
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen("TB_LagerinfoTabelle", i, zeile);
    text += zeile + std::string("\n");
  }
  return text;
}
Handlung gelistet(const char* soll) {
  return [=] {
    if (sprache() != DEUTSCH) return;
    EXPECT_EQ(liste(), soll);
  };
}

TEST_F(Bedingungen, Listen) {
  spielen(alles, {"MI_LagerungInfo",
                  "EY_Knotenauswahl = 12",
                  gelistet("12, ux: 0.0, Funktion: k1\n12, uy: 0.0, Funktion: k1\n12, uz: 0.0, Funktion: k1\n"),
                  "EY_Knotenauswahl = 2 4",
                  gelistet("12, ux: 0.0, Funktion: k1\n12, uy: 0.0, Funktion: k1\n12, uz: 0.0, Funktion: k1\n"
                           "2, ux: 1.5\n2, Drehung um y-Achse, Stuetzpunkt: 0.0 1.5 0.0\n"),
                  "BT_KnotenauswahlUndo",
                  "BT_KnotenauswahlUndo",
                  gelistet(""),
                  "MI_KraftInfo",
                  "EY_Knotenauswahl = A",
                  gelistet("1, Fx: 1.5\n2, Fx: 1.5\n2, Fx: -2.0e-006\n3, Fx: 1.5\n"),
                  "MI_FlaechenlastInfo",
                  "CB_LagerinfoNummer",
                  "EY_Elementauswahl = 5",
                  gelistet("5, Seite: 2 dru: 1.5, Funktion: k1\n5, Seite: 1 dru: -2.0e-006\n"),
                  "MI_SchwerkraftInfo",
                  "EY_Elementauswahl = A",
                  gelistet("1, gz: 1.5\n"),
                  "MI_TemperaturInfo",
                  "EY_Knotenauswahl = 4",
                  gelistet("4, temp: 1.5, Funktion: k1\n"),
                  "BT_KnotenauswahlUndo",
                  gelistet("")});
}

TEST_F(Bedingungen, Loeschen) {
  const auto anzahl = [](int soll) { return [=] { EXPECT_EQ(randbedingungen_anzahl(), soll) << bedingungen(); }; };
  const Spiel spiel = spielen(
      alles,
      {"MI_LagerungLoeschen",
       "CB_LagerloeschenTranslation",
       "EY_Knotenauswahl = 2",
       "EY_Knotenauswahl = 2",
       "BT_MenuSpeichern",
       anzahl(9),
       "CB_LagerloeschenTranslation",
       "EY_Knotenauswahl = 2",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_KraftLoeschen",
       "EY_Knotenauswahl = 12",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_FlaechenlastLoeschen",
       "EY_Elementauswahl = 6",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_SchwerkraftLoeschen",
       "EY_Elementauswahl = A",
       "BT_MenuSpeichern",
       anzahl(9),
       "MI_TemperaturLoeschen",
       "EY_Knotenauswahl = A",
       "BT_MenuSpeichern",
       erwartet(
           "1 12 7 1 0.0000\n51 -1 1 0 1.5000\n51 2 1 0 -0.0000\n61 5 1 0 -0.0000\n1 1 1 0 1.5000\n1 3 1 0 1.5000\n61 5 2 1 1.5000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"es ist nichts zum Loeschen ausgewaehlt"}));
}

// The sum tells what a face really gets. Solids can be held in all directions, but not turned.
TEST_F(Bedingungen, SummeUndDrehungen) {
  const auto zeilen = [](const char* soll) {
    return [=] {
      std::string text;
      for (const char* zeile : {"LB_LagerungSumme1", "LB_LagerungSumme2", "LB_LagerungSumme3"})
        if (!text_lesen(zeile).empty()) text += text_lesen(zeile) + "|";
      if (sprache() != DEUTSCH) return;
      EXPECT_EQ(text, soll);
    };
  };
  const auto beides = [] {
    Pruefnetz netz;
    netz.wuerfel(E_HEXAEDER8, 1);
    netz.element(E_VIERECK4, zelle(5, 5, 0));
  };
  Spiel spiel = spielen(
      schalen, {"MI_KraftBearbeiten", zeilen(""), "EY_LagerungZVerschiebung = -100", "EY_Knotenauswahl = A", "Bild kraefte",
                zeilen("8 Knoten, zusammen z: -800|"), "EY_LagerungXVerschiebung = 1.5", "EY_LagerungYDrehung = 2",
                "EY_LagerungZVerschiebung = 0", "EY_Knotenauswahl = 1 2", zeilen("8 Knoten, zusammen x: 3|z: -600|My: 4|"),
                "Bild kraefte_moment", "BT_KnotenauswahlUndo", zeilen("8 Knoten, zusammen z: -800|"), "BT_KnotenauswahlUndo",
                zeilen(""), "EY_Knotenauswahl = 1", "BT_MenuSpeichern", zeilen("")});
  EXPECT_EQ(spiel.meldungen, "");
  spiel = spielen(beides, {"MI_LagerungBearbeiten", "EY_LagerungXVerschiebung = ", "EY_LagerungYVerschiebung = ",
                           "EY_LagerungZVerschiebung = ", "EY_LagerungZDrehung = 0.1", "EY_Knotenauswahl = 1:8",
                           "EY_Knotenauswahl = 1 9", "EY_LagerungZDrehung = 0", "EY_Knotenauswahl = 2", "BT_MenuSpeichern",
                           erwartet("1 1 32 0 0.1000\n1 9 32 0 0.1000\n1 2 32 0 0.0000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"keiner der ausgewaehlten Knoten kann sich drehen"}));
}

TEST_F(Bedingungen, EinAusblenden) {
  const auto gezeigt = [](int soll) { return [=] { EXPECT_EQ(Randbedingungen_lesen(), soll); }; };
  spielen(alles, {[] { Randbedingungen_schreiben(207); }, "MI_LagerungEinAusblenden", gezeigt(205), "MI_LagerungEinAusblenden",
                  gezeigt(207), [] { Randbedingungen_schreiben(0); }, "MI_SchwerkraftEinAusblenden", gezeigt(0x41)});
}

}  // namespace
}  // namespace korvex
