// Writes the pages behind the help button, in a folder for each language: one for every dialog, and the manual that holds them
// all behind a worked example.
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

// The fixed words of the manual in one language; everything else in it comes from the dialogs.
struct Wortlaut {
  Text titel, einleitung, inhalt, beispiel;
  // What the example starts from, the six numbered steps, and the check by hand.
  Text schritte[8];
};
// Indexed by the language constant, so the entries have to stand in the order of DEUTSCH and
// ENGLISCH. The numbers hang together: 21 nodes with 100/21 N each make up the 100 N, and 21 is
// what an end of 2 by 2 quadratic element faces has, 9 corners and 12 mid-side nodes. With I =
// 10^4 / 12 = 833 mm4 the middle gets 30 MPa and the clamped end, with twice the lever arm, 60
// MPa. A change to the mesh or the load has to reach both languages.
constexpr Wortlaut wortlaut[] = {
    {"KORVEX: Handbuch",
     "KORVEX berechnet die Festigkeit von Bauteilen mit finiten Elementen. Der Baum links im Fenster zeigt, was zum Modell "
     "gehoert. Ein Rechtsklick auf einen Eintrag bietet an, was sich damit tun laesst, und oeffnet die Dialoge, die hier in der "
     "Reihenfolge der Menues beschrieben sind. In einem offenen Dialog fuehrt der Hilfeknopf auf dessen Seite.",
     "Dialoge",
     "Beispiel: vom Netz zur Spannung",
     {"Ein Kragarm aus Stahl, 100 mm lang und 10 x 10 mm dick, ist an einem Ende eingespannt und wird am anderen mit 100 N nach "
      "unten gezogen. Laengen sind in mm angegeben und Kraefte in N, also kommen Spannungen in MPa heraus.",
      "1. Netz: im Menue mit dem Ordner \"Geometrie\", \"Einlesen\" waehlen und die Datei examples/netz.bdf oeffnen. Sie enthaelt "
      "40 Hexaeder mit Zwischenknoten und sonst nichts.",
      "2. Material: Rechtsklick auf \"Material\", dann \"Bibliothek\", \"Stahl\". Das Netz hat noch keins und bekommt "
      "dieses.",
      "3. Einspannung: Rechtsklick auf \"Lagerungen\" unter \"Festigkeitsberechnung\", dann \"Erzeugen/Bearbeiten\". Die drei "
      "Verschiebungen sind mit 0.0 schon richtig. Als Nummer 1:99 eintragen, das sind die Knoten am linken Ende, und speichern.",
      "4. Last: Rechtsklick auf \"Kraefte und Momente\" darunter, dann \"Erzeugen/Bearbeiten\". Als Kraft in y-Richtung =-100/21 "
      "eintragen, denn das rechte Ende hat 21 Knoten. Als Nummer 2001:2099 eintragen und speichern.",
      "5. Berechnung: Rechtsklick auf \"Festigkeitsberechnung\", dann \"Berechnen\", die Berechnung starten und ihren "
      "Dateien einen Namen geben.",
      "6. Ergebnis: in der Menueleiste \"Spannungen\" und \"sigma_x\" waehlen, dann nach einem Rechtsklick ins Bild \"Knotenwerte "
      "anzeigen\". Zeigt die Maus oben auf die Mitte des Kragarms, stehen dort 30.0 MPa.",
      "Zur Kontrolle die Balkentheorie: M y / I = 100 N * 50 mm * 5 mm / 833 mm4 = 30 MPa. Das Ende senkt sich um F L3 / (3 E I) = "
      "0.19 mm. Direkt an der Einspannung liegt die Spannung hoeher als die 60 MPa des Balkens: die Knoten koennen dort auch "
      "quer nicht ausweichen, und mit feinerem Netz steigt der Wert weiter. Solche Stellen taugen nicht zur Bewertung."}},
    {"KORVEX: manual",
     "KORVEX calculates the strength of parts with finite elements. The tree on the left of the window shows what belongs to the "
     "model. A right click on an item offers what can be done with it and opens the dialogs, which are described here in the "
     "order of the menus. In an open dialog the help button leads to its page.",
     "Dialogs",
     "Example: from mesh to stress",
     {"A steel cantilever, 100 mm long and 10 x 10 mm thick, is clamped at one end and pulled down at the other with 100 N. "
      "Lengths are in mm and forces in N, so stresses come in MPa.",
      "1. Mesh: in the menu with the folder choose \"geometry\", \"read\" and open the file examples/netz.bdf. It holds 40 hexahedra "
      "with mid-side nodes and nothing else.",
      "2. Material: right click on \"materials\", then \"library\", \"steel\". The mesh has none yet and takes it.",
      "3. Clamping: right click on \"boundary conditions\" below \"strength calculation\", then \"create/edit\". The three "
      "displacements of 0.0 are right already. Enter 1:99 as the number, which are the nodes at the left end, and save.",
      "4. Load: right click on \"forces and moments\" below it, then \"create/edit\". Enter =-100/21 as the force in y-direction, "
      "since the right end has 21 nodes. Enter 2001:2099 as the number and save.",
      "5. Calculation: right click on \"strength calculation\", then \"calculate\", start the calculation and name its "
      "files.",
      "6. Result: choose \"stresses\" and \"sigma_x\" in the menu bar, then, after a right click into the picture, \"show node "
      "values\". Point at the top of the middle of the cantilever, and you read 30.0 MPa.",
      "To check this with beam theory: M y / I = 100 N * 50 mm * 5 mm / 833 mm4 = 30 MPa. The end sinks by F L3 / (3 E I) = 0.19 "
      "mm. Right at the clamping the stress is higher than the 60 MPa of the beam: the nodes there cannot give way sideways "
      "either, and a finer mesh raises the value further. Such places are no basis for an assessment."}},
};

// How the panels pick that dialogs share. Captions are those of the panels, or name what follows.
struct Auswahlzeile {
  Text beschriftung, erklaerung;
};
struct Auswahlseite {
  Text titel, einleitung;
  // Both languages fill all ten rows. A shorter list would still compile, and auswahl_beschreiben
  // would hand the empty rows to eintrag as well.
  Auswahlzeile zeilen[10];
};
// Indexed by the language like wortlaut. The titles also serve as a line in the contents of the
// manual.
constexpr Auswahlseite auswahlseiten[] = {
    {"Knoten und Elemente auswaehlen",
     "In vielen Dialogen steht unten, wie ausgewaehlt wird. Unter \"Auswahl:\" stehen die Wege, die der Dialog erlaubt. Was "
     "farbig hervorgehoben ist, gilt beim Speichern.",
     {{"Nummer",
       "Knoten und Elemente werden angeklickt oder mit ihren Nummern eingetragen: \"3 10:12\" sind 3, 10, 11 und 12, "
       "\"A\" sind alle, \"S\" alle sichtbaren."},
      {"Box",
       "Mit der linken Maustaste wird ein Rahmen aufgezogen. Beim Loslassen ist gewaehlt, was darin liegt, auch dahinter."},
      {"Polygonzug", "Jeder Klick setzt eine Ecke. Gewaehlt ist am Ende, was im Vieleck liegt."},
      {"Knotenzug", "Jeder Klick verlaengert eine Kette von Knoten, auf dem kuerzesten Weg ueber die sichtbaren Kanten."},
      {"Knotenschleife",
       "Ein Knotenzug, der eine Flaeche umrandet. Ein Klick auf den ersten Knoten schliesst ihn, und was er "
       "einschliesst, ist gewaehlt."},
      {"Kantenwinkel",
       "Ein Klick waehlt die ganze Flaeche bis zur naechsten scharfen Kante. Ab welchem Winkel eine Kante scharf "
       "ist, steht unter \"Elemente\", \"Parameter\". Eine Bohrung mit wenigen Elementen auf dem Umfang braucht 45 Grad."},
      {"mit Zwischenknoten",
       "Flaechen aus quadratischen Elementen haben auch Knoten zwischen den Ecken. Bei Lagerungen, Kraeften "
       "und Temperaturen gehoeren sie dazu."},
      {"Abschliessen",
       "Speichern schliesst einen Polygonzug, einen Knotenzug und eine Schleife ab, ebenso \"ok\" nach einem "
       "Rechtsklick ins Bild."},
      {"Zuruecknehmen", "Der Pfeil nimmt die letzte Ecke, das letzte Stueck der Kette oder die letzte Auswahl zurueck."},
      {"Ansicht bewegen",
       "Solange ein Dialog offen ist, waehlt die Maus aus. Mit gedrueckter Taste Strg dreht die linke Taste das "
       "Bauteil, die mittlere verschiebt es, die rechte und das Rad zoomen."}}},
    {"Selecting nodes and elements",
     "Many dialogs show at their lower end how to select. \"selection:\" lists the ways that the dialog allows. What is "
     "highlighted in colour is what saving applies to.",
     {{"number",
       "Click nodes and elements or enter their numbers: \"3 10:12\" means 3, 10, 11 and 12, \"A\" means all, \"S\" all "
       "that are shown."},
      {"box", "Draw a frame with the left mouse button. When you let go, what lies in it is selected, also what lies behind."},
      {"polygon", "Each click sets a corner. In the end what lies in the polygon is selected."},
      {"node chain", "Each click extends a chain of nodes, by the shortest way along the edges that are shown."},
      {"node loop", "A node chain around an area. A click on its first node closes it, and what it encloses is selected."},
      {"edge angle",
       "One click selects the whole face up to the next sharp edge. The angle from which on an edge is sharp stands "
       "under \"elements\", \"parameter\". A bore with few elements around it needs 45 degrees."},
      {"with intermediate nodes",
       "Areas of quadratic elements have nodes between the corners too. Boundary conditions, forces and "
       "temperatures include them."},
      {"finishing",
       "Saving finishes a polygon, a node chain and a node loop. So does \"ok\" after a right click into the picture."},
      {"taking back", "The arrow takes back the last corner, the last part of the chain or the last selection."},
      {"moving the view",
       "While a dialog is open, the mouse selects. With the Ctrl key held, the left button turns the part, the "
       "middle one moves it, the right one and the wheel zoom."}}},
};

// Used at the end of a single page and once in the manual, both times at heading level 2.
void auswahl_beschreiben(Papier& p, int sprache, int ebene) {
  const Auswahlseite& seite = auswahlseiten[sprache];
  ueberschrift(p, seite.titel, ebene);
  absatz(p, seite.einleitung);
  for (const Auswahlzeile& z : seite.zeilen) eintrag(p, z.beschriftung, z.erklaerung);
}

// Joins the steps of the menu, as in "Knoten > Erzeugen > mit Koordinaten". A section without a
// menu gives an empty text. The manual shows the same line in its contents and under the heading,
// so a reader can match the two.
std::string weg(const Abschnitt& a) {
  std::string text;
  for (const std::string& m : a.menue) text += (text.empty() ? "" : " > ") + m;
  return text;
}

// The one layout for a section, shared by the single page (level 1) and the manual (level 2); a
// change here shows in both.
void abschnitt_schreiben(Papier& p, const Abschnitt& a, int ebene) {
  ueberschrift(p, a.titel, ebene);
  absatz(p, weg(a));
  absatz(p, a.text);
  bilder(p, a.bilder);
  for (const Abschnitt::Teil& t : a.teile) eintrag(p, t.beschriftung, t.erklaerung, t.knopf);
}

using Abschnitte = std::vector<Abschnitt>;

bool papier_ablegen(Papier& p, const fs::path& ordner, Text datei) {
  const fs::path pfad = ordner / datei;
  // Created for the file's own parent, not just for ordner, so datei may itself contain a folder.
  fs::create_directories(pfad.parent_path());
  // The ending is appended to the whole name, so a dot within datei is kept.
  if (papier_speichern(p, pfad.string() + ".pdf")) return true;
  std::fprintf(stderr, "%s.pdf cannot be written\n", pfad.c_str());
  return false;
}

bool seite_schreiben(const Abschnitt& a, int sprache, const fs::path& ordner) {
  Papier p;
  papier_beginnen(p, a.titel);
  neues_blatt(p);
  abschnitt_schreiben(p, a, 1);
  // A single page is opened on its own from the help button, so it carries the explanation of the
  // panels itself. The manual has it once for all sections.
  if (a.auswahl) auswahl_beschreiben(p, sprache, 2);
  return papier_ablegen(p, ordner, a.datei);
}

// Heading and picture stay together.
float mindesthoehe(const Abschnitt& a) {
  int hoehe = 0;
  // The tallest picture counts, not the sum of them; a section without pictures needs just the 150
  // below.
  for (const Bild& b : a.bilder) hoehe = std::max(hoehe, b.hoehe);
  // 150 is room for what stands above the picture, in units of the paper; punktgroesse converts
  // the picture's rows into the same units.
  return 150 + static_cast<float>(hoehe) * punktgroesse;
}

// Links are made in two passes. The contents come first, and each verweiszeile returns a Verweis
// whose target does not exist yet; verweis_setzen supplies the target when the writing gets there.
// A line of the contents and its section are matched by position in verweise alone, so both loops
// have to run over abschnitte in the same order.
bool handbuch_schreiben(const Abschnitte& abschnitte, int sprache, const fs::path& ordner, const std::string& bild) {
  const Wortlaut& w = wortlaut[sprache];
  Papier p;
  papier_beginnen(p, "KORVEX");
  neues_blatt(p);
  ueberschrift(p, w.titel, 1);
  absatz(p, w.einleitung);
  // The braces evaluate from left to right, so the line for the example is written before the one
  // for selecting, and they take places 0 and 1.
  std::vector<Verweis> verweise = {verweiszeile(p, w.beispiel), verweiszeile(p, auswahlseiten[sprache].titel)};
  // The number of links in front of the sections, here 2: section 0 has its link at verweise[2].
  const std::size_t davor = verweise.size();
  ueberschrift(p, w.inhalt, 3);
  for (const Abschnitt& a : abschnitte) verweise.push_back(verweiszeile(p, weg(a)));
  neues_blatt(p);
  verweis_setzen(p, verweise[0]);
  ueberschrift(p, w.beispiel, 2);
  for (const Text schritt : w.schritte) absatz(p, schritt);
  bilddatei(p, bild);
  neues_blatt(p);
  verweis_setzen(p, verweise[1]);
  auswahl_beschreiben(p, sprache, 2);
  for (std::size_t i = 0; i < abschnitte.size(); ++i) {
    // Comes before the link is set: if the section has to move to a new sheet, the link has to
    // lead there and not to the end of the old one.
    platz_schaffen(p, mindesthoehe(abschnitte[i]));
    verweis_setzen(p, verweise[i + davor]);
    abschnitt_schreiben(p, abschnitte[i], 2);
  }
  // Stored under the name of the start page, in the same folder as the single pages of this
  // language.
  return papier_ablegen(p, ordner, startseite);
}

// The dialogs about results need some: the example is computed first.
std::string beispiel_rechnen(const fs::path& ordner, const fs::path& quellen) {
  const fs::path deck = ordner / "kragarm.inp";
  fs::create_directories(ordner);
  // Works on a copy, so the folder of the sources gets no results. Overwriting lets a copy left by
  // an interrupted run pass, where copy_file would otherwise throw.
  fs::copy_file(quellen / "examples/kragarm.inp", deck, fs::copy_options::overwrite_existing);
  // programm_starten takes arguments as main does, as pointers to writable characters. The strings
  // are held here so that these pointers stay valid during the call.
  std::string argumente[] = {"KORVEX", "INPUT=" + deck.string()};
  char* zeiger[] = {argumente[0].data(), argumente[1].data()};
  // An empty name stands for a failed calculation; hilfe_schreiben tests for it before any dialog
  // is read.
  return programm_starten(2, zeiger) == 0 ? deck.string() : "";
}

// Computes the example once and uses its results for both languages. For each language the dialogs
// are read first, then the single pages are written and last the manual. The result is the exit
// code of the program: 0 only if everything was read and written.
int hilfe_schreiben(const fs::path& ordner, const fs::path& quellen) {
  const fs::path rechnung = ordner / "rechnung";
  const std::string deck = beispiel_rechnen(rechnung, quellen);
  bool gut = !deck.empty();
  for (const int s : {DEUTSCH, ENGLISCH}) {
    Abschnitte abschnitte;
    // After a failed calculation the dialogs are not opened at all. A failure in German, even of a
    // single page, also ends the loop before English is read.
    gut = gut && abschnitte_lesen(s, deck, abschnitte);
    if (!gut) break;
    sprache_setzen(s);
    const fs::path seiten = ordner / sprachordner[s];
    // A section filed under the start page gets no page of its own, since the manual is written to
    // that very name afterwards. With &= the remaining pages are still written after one has
    // failed, so each failure is reported.
    for (const Abschnitt& a : abschnitte) gut &= a.datei == startseite || seite_schreiben(a, s, seiten);
    gut &= handbuch_schreiben(abschnitte, s, seiten, quellen / "docs/spannung.png");
  }
  // Reached after a break as well, so the folder of the calculation goes in either case. Pages
  // that were already written stay.
  fs::remove_all(rechnung);
  return gut ? 0 : 1;
}

}  // namespace

}  // namespace korvex

// Both folders are required; with any other number of arguments nothing is written and the exit
// code is 1.
int main(int anzahl, char** argumente) { return anzahl == 3 ? korvex::hilfe_schreiben(argumente[1], argumente[2]) : 1; }
