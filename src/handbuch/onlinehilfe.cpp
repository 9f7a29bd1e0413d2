// Writes the pages behind the help button, each in German and in English: one for every dialog, and the manual that holds
// them all behind a worked example.
//
//   handbuch build/onlinehilfe .   // the folder of the pages, the folder of the sources
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "handbuch/dialogseiten.h"
#include "handbuch/papier.h"
#include "viewer/hilfe.h"
#include "viewer/start.h"

namespace korvex {

namespace {

namespace fs = std::filesystem;

struct Wortlaut {
  Text titel, einleitung, inhalt, beispiel, auswahl;
  Text schritte[9];
};
constexpr Wortlaut wortlaut[] = {
    {"KORVEX: Handbuch",
     "KORVEX berechnet die Festigkeit von Bauteilen mit finiten Elementen. Der Baum links im Fenster zeigt, was zum Modell "
     "gehoert. Ein Rechtsklick auf einen Eintrag bietet an, was sich damit tun laesst, und oeffnet die Dialoge, die hier in der "
     "Reihenfolge der Menues beschrieben sind. In einem offenen Dialog fuehrt der Hilfeknopf auf dessen Seite.",
     "Dialoge",
     "Beispiel: vom Netz zur Spannung",
     "Knoten und Elemente werden angeklickt oder mit ihren Nummern eingetragen: \"3 10:12\" sind 3, 10, 11 und 12, \"A\" sind "
     "alle, \"S\" alle sichtbaren. Unter \"Auswahl:\" stehen die anderen Wege, die der Dialog erlaubt, etwa eine Box oder ein "
     "Set. Der Pfeil nimmt die letzte Auswahl zurueck.",
     {"Ein Kragarm aus Stahl, 100 mm lang und 10 x 10 mm dick, ist an einem Ende eingespannt und wird am anderen mit 100 N nach "
      "unten gezogen. Laengen sind in mm angegeben und Kraefte in N, also kommen Spannungen in MPa heraus.",
      "1. Netz: im Menue mit dem Ordner \"Geometrie\", \"Einlesen\" waehlen und die Datei examples/netz.bdf oeffnen. Sie enthaelt "
      "40 Hexaeder mit Zwischenknoten und sonst nichts.",
      "2. Material: Rechtsklick auf \"Material\", dann \"Bibliothek\", \"Stahl\".",
      "3. Property: Rechtsklick auf \"PSOLID_1\" unter \"Property\", dann \"Bearbeiten\". Als Material \"Stahl\" waehlen und "
      "speichern.",
      "4. Einspannung: Rechtsklick auf \"Lagerungen\", dann \"Erzeugen/Bearbeiten\". Die drei Verschiebungen sind mit 0.0 schon "
      "richtig. Als Nummer 1:99 eintragen, das sind die Knoten am linken Ende, und speichern.",
      "5. Last: Rechtsklick auf \"Kraefte und Momente\", dann \"Erzeugen/Bearbeiten\". Als Kraft in y-Richtung =-100/21 eintragen, "
      "denn das rechte Ende hat 21 Knoten. Als Nummer 2001:2099 eintragen und speichern.",
      "6. Berechnung: Rechtsklick auf \"Festigkeitsberechnung\", dann \"Berechnen\", und die Berechnung starten.",
      "7. Ergebnis: in der Menueleiste \"Spannungen\" und \"sigma_x\" waehlen. In der Mitte des Kragarms steht oben 30.0 MPa.",
      "Zur Kontrolle die Balkentheorie: M y / I = 100 N * 50 mm * 5 mm / 833 mm4 = 30 MPa. Das Ende senkt sich um F L3 / (3 E I) = "
      "0.19 mm. Direkt an der Einspannung liegt die Spannung hoeher als die 60 MPa des Balkens: die Knoten koennen dort auch "
      "quer nicht ausweichen, und mit feinerem Netz steigt der Wert weiter. Solche Stellen taugen nicht zur Bewertung."}},
    {"KORVEX: manual",
     "KORVEX calculates the strength of parts with finite elements. The tree on the left of the window shows what belongs to the "
     "model. A right click on an item offers what can be done with it and opens the dialogs, which are described here in the "
     "order of the menus. In an open dialog the help button leads to its page.",
     "Dialogs",
     "Example: from mesh to stress",
     "Click nodes and elements or enter their numbers: \"3 10:12\" means 3, 10, 11 and 12, \"A\" means all, \"S\" all that are "
     "shown. \"selection:\" lists the other ways that the dialog allows, such as a box or a set. The arrow takes back the last "
     "selection.",
     {"A steel cantilever, 100 mm long and 10 x 10 mm thick, is clamped at one end and pulled down at the other with 100 N. "
      "Lengths are in mm and forces in N, so stresses come in MPa.",
      "1. Mesh: in the menu with the folder choose \"geometry\", \"read\" and open the file examples/netz.bdf. It holds 40 hexahedra "
      "with mid-side nodes and nothing else.",
      "2. Material: right click on \"materials\", then \"library\", \"steel\".",
      "3. Property: right click on \"PSOLID_1\" below \"properties\", then \"edit\". Choose the steel as material and save.",
      "4. Clamping: right click on \"boundary conditions\", then \"create/edit\". The three displacements of 0.0 are right already. "
      "Enter 1:99 as the number, which are the nodes at the left end, and save.",
      "5. Load: right click on \"forces and moments\", then \"create/edit\". Enter =-100/21 as the force in y-direction, since the "
      "right end has 21 nodes. Enter 2001:2099 as the number and save.",
      "6. Calculation: right click on \"strength calculation\", then \"calculate\", and start the calculation.",
      "7. Result: choose \"stresses\" and \"sigma_x\" in the menu bar. On top of the middle of the cantilever you read 30.0 MPa.",
      "To check this with beam theory: M y / I = 100 N * 50 mm * 5 mm / 833 mm4 = 30 MPa. The end sinks by F L3 / (3 E I) = 0.19 "
      "mm. Right at the clamping the stress is higher than the 60 MPa of the beam: the nodes there cannot give way sideways "
      "either, and a finer mesh raises the value further. Such places are no basis for an assessment."}},
};

std::string weg(const Abschnitt& a) {
  std::string text;
  for (const std::string& m : a.menue) text += (text.empty() ? "" : " > ") + m;
  return text;
}

void abschnitt_schreiben(Papier& p, const Abschnitt& a, int ebene) {
  ueberschrift(p, a.titel, ebene);
  absatz(p, weg(a));
  absatz(p, a.text);
  bilder(p, a.bilder);
  for (const Abschnitt::Teil& t : a.teile) eintrag(p, t.beschriftung, t.erklaerung, t.knopf);
}

using Abschnitte = std::vector<Abschnitt>;

bool seite_schreiben(std::size_t dialog, const Abschnitte (&sprachen)[2], const fs::path& ordner) {
  Papier p;
  papier_beginnen(p, "KORVEX");
  for (const int s : {DEUTSCH, ENGLISCH}) {
    sprache_setzen(s);
    const Abschnitt& a = sprachen[s][dialog];
    neues_blatt(p);
    abschnitt_schreiben(p, a, 1);
    if (a.auswahl) eintrag(p, element_sprache("Auswahl:"), wortlaut[s].auswahl);
  }
  const fs::path datei = ordner / sprachen[DEUTSCH][dialog].datei;
  fs::create_directories(datei.parent_path());
  return papier_speichern(p, datei.string() + ".pdf");
}

// Heading and picture stay together.
float mindesthoehe(const Abschnitt& a) {
  int hoehe = 0;
  for (const Bild& b : a.bilder) hoehe = std::max(hoehe, b.hoehe);
  return 150 + static_cast<float>(hoehe) * punktgroesse;
}

void handbuch_schreiben(Papier& p, const Abschnitte& abschnitte, const Wortlaut& w, const std::string& bild) {
  neues_blatt(p);
  ueberschrift(p, w.titel, 1);
  absatz(p, w.einleitung);
  absatz(p, w.auswahl);
  std::vector<Verweis> verweise = {verweiszeile(p, w.beispiel)};
  ueberschrift(p, w.inhalt, 3);
  for (const Abschnitt& a : abschnitte) verweise.push_back(verweiszeile(p, weg(a)));
  neues_blatt(p);
  verweis_setzen(p, verweise[0]);
  ueberschrift(p, w.beispiel, 2);
  for (const Text schritt : w.schritte) absatz(p, schritt);
  bilddatei(p, bild);
  for (std::size_t i = 0; i < abschnitte.size(); ++i) {
    platz_schaffen(p, mindesthoehe(abschnitte[i]));
    verweis_setzen(p, verweise[i + 1]);
    abschnitt_schreiben(p, abschnitte[i], 2);
  }
}

// The dialogs about results need some: the example is computed first.
std::string beispiel_rechnen(const fs::path& ordner, const fs::path& quellen) {
  const fs::path deck = ordner / "kragarm.inp";
  fs::create_directories(ordner);
  fs::copy_file(quellen / "examples/kragarm.inp", deck, fs::copy_options::overwrite_existing);
  std::string argumente[] = {"KORVEX", "INPUT=" + deck.string()};
  char* zeiger[] = {argumente[0].data(), argumente[1].data()};
  return programm_starten(2, zeiger) == 0 ? deck.string() : "";
}

int hilfe_schreiben(const fs::path& ordner, const fs::path& quellen) {
  const fs::path rechnung = ordner / "rechnung";
  const std::string deck = beispiel_rechnen(rechnung, quellen);
  Abschnitte sprachen[2];
  bool gut = !deck.empty();
  for (const int s : {DEUTSCH, ENGLISCH}) gut = gut && abschnitte_lesen(s, deck, sprachen[s]);
  fs::remove_all(rechnung);
  if (!gut) return 1;
  for (std::size_t i = 0; i < sprachen[DEUTSCH].size(); ++i) {
    const Text datei = sprachen[DEUTSCH][i].datei;
    if (datei == startseite || seite_schreiben(i, sprachen, ordner)) continue;
    std::fprintf(stderr, "%s cannot be written\n", std::string(datei).c_str());
    gut = false;
  }
  Papier p;
  papier_beginnen(p, "KORVEX");
  for (const int s : {DEUTSCH, ENGLISCH}) {
    sprache_setzen(s);
    handbuch_schreiben(p, sprachen[s], wortlaut[s], quellen / "docs/spannung.png");
  }
  return papier_speichern(p, (ordner / startseite).string() + ".pdf") && gut ? 0 : 1;
}

}  // namespace

}  // namespace korvex

int main(int anzahl, char** argumente) { return anzahl == 3 ? korvex::hilfe_schreiben(argumente[1], argumente[2]) : 1; }
