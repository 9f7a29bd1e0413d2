// The pages behind the help button, as a reader finds them: beside the program, in the folder of his language.
#include "viewer/hilfe.h"

#include <gtest/gtest.h>

#include "laeufe/lauf.h"
#include "viewer/bausteine.h"

namespace korvex {

namespace {

std::string seitentext(Text seite, int wahl) {
  const Lauf lauf;
  const std::filesystem::path ordner = std::filesystem::path(KORVEX_PROGRAMM).parent_path() / "onlinehilfe" / sprachordner[wahl];
  const std::string pfad = ordner / (std::string(seite) + ".pdf");
  const std::string text = lauf.ordner / "seite.txt";
  EXPECT_EQ(prozess_ausfuehren({"pdftotext", "-layout", pfad, text}), 0) << pfad;
  return dateiinhalt(text);
}

std::string in_sprache(int wahl, const Dialog& d, Text text) {
  sprache_setzen(wahl);
  const std::string ergebnis(d.sprache(text));
  sprache_setzen(DEUTSCH);
  return ergebnis;
}

TEST(Hilfe, DerKnopfFuehrtZurSeiteDesDialogs) {
  for (const int wahl : {DEUTSCH, ENGLISCH}) {
    std::map<Text, std::string> seiten;
    for (const Dialog* d : alle_dialoge())
      for (const Dialogmodus& m : d->modi) {
        if (m.titel.empty() || m.menue.empty() || m.menue == "MI_StroemungsgroessenBearbeiten") continue;  // no menu has that one
        const Text datei = hilfeseite(m.schluessel);
        if (!seiten.contains(datei)) seiten[datei] = seitentext(datei, wahl);
        EXPECT_NE(seiten[datei].find(in_sprache(wahl, *d, m.titel) + "\n"), std::string::npos) << m.schluessel << " " << datei;
      }
  }
}

// What a dialog shows only in one of its uses, or only when something is chosen, is explained too; what belongs to another one
// with the same widgets is not.
TEST(Hilfe, NenntAlleFelderDesDialogs) {
  const auto zweisprachig = [](Text seite) { return seitentext(seite, DEUTSCH) + seitentext(seite, ENGLISCH); };
  const std::string lager = zweisprachig("physik/FestigkeitsberechnungLagerungenErzeugen"),
                    kraefte = zweisprachig("physik/FestigkeitsberechnungKraefteErzeugen"),
                    material = zweisprachig("physik/MaterialNeu");
  for (const char* text : {"Festigkeitsberechnung > Lagerungen > Erzeugen/Bearbeiten",
                           "Verschiebung in x-Richtung:", "Stuetzpunkt der Drehachse:", "displacement in x-direction:"})
    EXPECT_NE(lager.find(text), std::string::npos) << text;
  for (const char* text : {"Kraft in z-Richtung:", "Moment um x-Achse:", "force in y-direction:"})
    EXPECT_NE(kraefte.find(text), std::string::npos) << text;
  EXPECT_EQ(kraefte.find("Stuetzpunkt"), std::string::npos);
  for (const char* text : {"Gmodul G12 G13 G23:", "plas. Dehnung und Spannung:", "kinematic plasticity"})
    EXPECT_NE(material.find(text), std::string::npos) << text;
}

}  // namespace
}  // namespace korvex
