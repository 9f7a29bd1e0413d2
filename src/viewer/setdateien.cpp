/*
 * Writes a node or element set to a text file and makes a new set from such a file. Both kinds
 * share the same code, steered by a Setart record with their store, tree group, extension and
 * texts. Export looks up the set and asks for a path; import reads the members, puts them in
 * order, finds a free name and hands over to set_anlegen, which fills store and tree.
 */
#include "viewer/setdateien.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "model/sets.h"
#include "model/settext.h"
#include "platform/datei.h"
#include "platform/dialoge.h"
#include "toolkit/baum.h"
#include "toolkit/dienste.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

struct Setart {
  Speicherart sets;
  Baumgruppe gruppe;
  Text endung, exportieren, importieren;
  Text (*sprache)(Text);
};
constexpr Setart knoten = {KNOTENSETS, BAUM_KNOTENSET, ".kno", "Knotenset exportieren", "Knotenset importieren", knoten_sprache};
constexpr Setart elemente = {ELEMENTSETS,    BAUM_ELEMENTSET, ".ele", "Elementset exportieren", "Elementset importieren",
                             element_sprache};

std::string pfad_erfragen(Dateiauswahl art, const Setart& s, const std::string& vorschlag = {}) {
  char pfad[kwtextpuffer];
  std::snprintf(pfad, sizeof pfad, "%s", vorschlag.c_str());
  kwDateiname_bestimmen(art == DATEI_OEFFNEN, pfad, 0, s.endung, s.sprache(art == DATEI_OEFFNEN ? s.importieren : s.exportieren));
  return pfad;
}

void exportieren(const Setart& s, Text name) {
  const int set = setnummer_bestimmen(speicher[s.sets], name);
  // Number 0 means that there is no such set: the path then stays empty, and nothing is asked or
  // written.
  const std::string pfad = set ? pfad_erfragen(DATEI_SPEICHERN, s, std::string(name) + std::string(s.endung)) : "";
  if (pfad.empty()) return;
  Ausgabedatei datei;
  const bool offen = datei_oeffnen(datei, pfad);
  if (offen) datei_schreiben(datei, settext(speicher[s.sets], set));
  // Closing is part of the test: a file that opened but can't be closed properly is reported like
  // one that didn't open.
  if (!offen || !datei_schliessen(datei)) melden("die Datei kann nicht geschrieben werden: ", pfad);
}

// The file name without folder and extension, with a number behind it while another set has the name.
std::string freier_name(const Setart& s, const std::string& pfad) {
  // Without a folder find_last_of gives npos, and npos + 1 wraps round to 0, so the name starts at
  // the first character.
  const std::size_t anfang = pfad.find_last_of("/\\") + 1;
  const std::string name = pfad.substr(anfang, endungspunkt(pfad) - anfang);
  std::string frei = name;
  // Each try starts from the plain name: with "Halter" and "Halter_Kopie(1)" taken the result is
  // "Halter_Kopie(2)", not a copy of a copy.
  for (int i = 1; setnummer_bestimmen(speicher[s.sets], frei); ++i)
    frei = name + "_" + std::string(s.sprache("Kopie")) + "(" + std::to_string(i) + ")";
  return frei;
}

void importieren(const Setart& s) {
  const std::string pfad = pfad_erfragen(DATEI_OEFFNEN, s);
  std::string inhalt;
  if (pfad.empty() || !datei_einlesen(pfad, inhalt)) return;
  std::vector<int> mitglieder = settext_lesen(speicher[s.sets], inhalt);
  // unique drops equal neighbours only, so the sort must come first: 7, 3, 7 becomes 3, 7.
  std::ranges::sort(mitglieder);
  mitglieder.erase(std::ranges::unique(mitglieder).begin(), mitglieder.end());
  if (mitglieder.empty()) return;
  const std::string name = freier_name(s, pfad);
  set_anlegen(s.sets, s.gruppe, name, mitglieder);
  kwTreeview_Update("TV_Strukturbaum");
}

}  // namespace

void set_anlegen(Speicherart sets, Baumgruppe gruppe, const std::string& name, std::span<const int> mitglieder) {
  setmitglieder_ersetzen(speicher[sets], set_schreiben(speicher[sets], name), mitglieder);
  baumeintrag_hinzufuegen(gruppe, name);
  if (tolvare()) baumeintrag_ankreuzen(gruppe, name, true);  // whoever makes a set there wants to hand it over
}

void viewer_knotenset_exportieren(Text set) { exportieren(knoten, set); }
void viewer_elementset_exportieren(Text set) { exportieren(elemente, set); }
void viewer_knotenset_importieren() { importieren(knoten); }
void viewer_elementset_importieren() { importieren(elemente); }

}  // namespace korvex
