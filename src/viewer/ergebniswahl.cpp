#include "viewer/ergebniswahl.h"

#include <algorithm>
#include <bit>
#include <span>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/modellimport.h"
#include "graphics/ansichtsbild.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "results/attribute.h"
#include "results/ergebnisanzeige.h"
#include "results/fremdformate.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/menue.h"
#include "viewer/befehle.h"
#include "viewer/ergebnisparameter.h"
#include "viewer/lastfaelle.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Text artbox = "CB_Ergebnisart", komponentenbox = "CB_Ergebniskomponente";

// A kind of results: what a load case must hold to offer it, and the blocks that show it. Displacements give the shape.
struct Art {
  int art;  // 0: attributes, which are in the model
  Text text;
  int saetze[3];
  int attribute = 0;  // R_KNOTENATTRIBUT, R_ELEMENTATTRIBUT
};
constexpr Art arten[] = {
    {ART_VERSCHIEBUNGEN, "Verschiebungen", {SATZ_VERSCHIEBUNGEN}},
    {ART_SPANNUNGEN, "Spannungen", {SATZ_VERSCHIEBUNGEN, SATZ_ZWEITE_SPANNUNGEN, SATZ_SPANNUNGEN}},
    {ART_ZWEITE_SPANNUNGEN, "Oberspannungen", {SATZ_VERSCHIEBUNGEN, SATZ_ZWEITE_SPANNUNGEN}},
    {ART_ZWEITE_SPANNUNGEN, "Unterspannungen", {SATZ_VERSCHIEBUNGEN, SATZ_SPANNUNGEN}},
    {ART_DICHTE, "Topologieoptimierung", {SATZ_DICHTE}},
    {ART_LEBENSDAUER, "Lebensdauer", {SATZ_LEBENSDAUER}},
    {ART_LEBENSDAUER_FKM, "Lebensdauer FKM", {SATZ_LEBENSDAUER}},
    {ART_SCHWEISSNAHT, "Schweisslebensdauer", {SATZ_LEBENSDAUER}},
    {ART_SCHWEISSNAHT_FKM, "Schweisslebensdauer FKM", {SATZ_LEBENSDAUER}},
    {0, "Knotenattribute", {SATZ_VERSCHIEBUNGEN}, R_KNOTENATTRIBUT},
    {0, "Elementattribute", {SATZ_VERSCHIEBUNGEN}, R_ELEMENTATTRIBUT},
};

// Values in a row of the fatigue results, where the file that they come from has fewer than its kind may have.
int lebensspalten = 0;

// How often other results have come. What was shown of the last ones can't be shown again.
int geoeffnete_dateien = 0;

// What can be chosen of the shown result, in the language of the interface. Of attributes the number is a result key.
struct Auswahl {
  std::string text;
  int nummer;
};
std::vector<Auswahl> komponenten_lesen() {
  const int schluessel = Ergebniskey_lesen();
  std::vector<Auswahl> alle;
  if (const int gezeigtes = attributnummer(schluessel)) {
    const int art = schluessel - gezeigtes;
    for (int k = 1; k <= static_cast<int>(std::size(attribute)); ++k)
      if (vorhandene_attribute(art) >> (k - 1) & 1)
        alle.push_back(
            {std::string((art == R_KNOTENATTRIBUT ? knoten_sprache : element_sprache)(attribute[k - 1].name)), art + k});
    return alle;
  }
  if (const Ergebnisgroesse* g = ergebnisgroesse(schluessel))
    for (const Ergebniskomponente& k : g->komponenten)
      if (lebensspalten == 0 || static_cast<int>(alle.size()) < lebensspalten)
        alle.push_back({std::string(einaus_sprache(k.auswahl)), k.nummer});
  return alle;
}

// The first line is chosen.
void box_fuellen(Text box, const std::vector<std::string>& texte, Text leer) {
  kwElementtoechter_loeschen(box);
  for (const std::string& text : texte) boxzeile_anlegen(box, text);
  kwCombobox_Text_setzen(box, texte.empty() ? einaus_sprache(leer) : Text(texte.front()));
}

void boxen_zeigen(int sichtbar) {
  for (const Text box : {artbox, komponentenbox}) kwCombobox_Sichtbarkeit_setzen(box, sichtbar);
  kwMenubar_Update("MB_Menubar");
}

// ---- Choosing

void werte_laden(int komponente) {
  Ergebniskomponente_schreiben(komponente);
  ergebnis_einlesen(1);
  ergebnis_defaultminmax_bestimmen();
  ergebnisparameter_zeigen();
}

void art_laden(const Art& art) {
  marken_loeschen(speicher[ERGEBNISSE]);
  for (const int satzart : art.saetze)
    if (const int satz = satzart ? ergebnissatz_suchen(aktiver_lastfall_lesen(), satzart) : 0) ergebnis_markieren(satz, 1);
  const int attribut = art.attribute ? std::countr_zero(static_cast<unsigned>(vorhandene_attribute(art.attribute))) + 1 : 0;
  Ergebniskey_schreiben(art.attribute + attribut);
  werte_laden(0);
  std::vector<std::string> texte;
  for (const Auswahl& k : komponenten_lesen()) texte.push_back(k.text);
  box_fuellen(komponentenbox, texte, "keine Komponente");
}

void art_gewaehlt(int) {
  const std::string text = text_lesen(artbox);
  const auto art = std::ranges::find_if(arten, [&](const Art& a) { return einaus_sprache(a.text) == text; });
  if (art == std::end(arten)) return;
  art_laden(*art);
  viewer_zeichnen(1);
}

void komponente_gewaehlt(int) {
  const std::string text = text_lesen(komponentenbox);
  for (const Auswahl& k : komponenten_lesen()) {
    if (k.text != text) continue;
    const bool attribut = attributnummer(k.nummer) != 0;
    if (attribut) Ergebniskey_schreiben(k.nummer);
    werte_laden(attribut ? 0 : k.nummer);
  }
  viewer_zeichnen(1);
}

// ---- Load cases

std::string lastfalltext(int lastfall) {
  return "LF" + std::to_string(lastfall) + "_" + lastfaelle()[static_cast<std::size_t>(lastfall - 1)].name;
}

void lastfall_laden(int lastfall) {
  aktiver_lastfall_schreiben(lastfall);
  const int vorhanden = lastfaelle()[static_cast<std::size_t>(lastfall - 1)].arten;
  std::vector<std::string> texte;
  const Art* erste = nullptr;
  for (const Art& art : arten) {
    if (!(art.art & vorhanden) && !(art.attribute && vorhandene_attribute(art.attribute))) continue;
    if (!erste) erste = &art;
    texte.emplace_back(einaus_sprache(art.text));
  }
  const auto spannungen = std::ranges::find(arten, ART_SPANNUNGEN, &Art::art);
  if (tolvare() && vorhanden & ART_SPANNUNGEN) erste = &*spannungen;
  box_fuellen(artbox, texte, "keine Ergebnisse");
  if (erste) kwCombobox_Text_setzen(artbox, einaus_sprache(erste->text));
  if (erste) art_laden(*erste);
}

void lastfall_gewaehlt(int) {
  for (int i = 1; i <= static_cast<int>(lastfaelle().size()); ++i)
    if (lastfalltext(i) == menueobjekt()) return lastfall_zeigen(i);
}

void lastfaelle_eintragen() {
  kwElementtoechter_loeschen("TI_Ergebnisse");
  for (int i = 1; i <= static_cast<int>(lastfaelle().size()); ++i) baumeintrag_hinzufuegen(BAUM_LASTFALL, lastfalltext(i));
  if (aktiver_lastfall_lesen()) baumeintrag_ankreuzen(BAUM_LASTFALL, lastfalltext(aktiver_lastfall_lesen()), true);
  kwTreeviewItem_Expandieren_setzen("TI_Ergebnisse", 1);
  kwTreeview_Update("TV_Strukturbaum");
}

// ---- Files

bool gehoert_zum_modell(const std::string& pfad) {
  const int schluessel = ergebnis_lesen(1)[2];
  if (schluessel != EB_VERSCHIEBUNG && schluessel != EB_KNOTENSPANNUNG) return true;
  float werte[6];
  return knotenergebnisse_lesen(knotennummer_lesen(1), ergebnisanfang(1), pfad, werte) ||
         knotenergebnisse_lesen(knotennummer_lesen(knoten_anzahl()), ergebnisanfang(1), pfad, werte);
}

// A file of another program gives way to the own one that is written from it.
Text hindernis(std::string& pfad) {
  if (knoten_anzahl() == 0 || element_anzahl() == 0)
    return "es sind keine Knoten oder Elemente vorhanden, dadurch ist es nicht moeglich, eine Ergebnisdatei einzulesen";
  const int format = ergebnisformat_bestimmen(pfad);
  if (format != ERGEBNIS_BOF && !fremdergebnis_bekannt(format)) return "Ergebnisse dieses Formats koennen nicht gelesen werden: ";
  if (format != ERGEBNIS_BOF && !fremdergebnis_umwandeln(format, UM_VERSCHIEBUNGEN | UM_KNOTENSPANNUNGEN, pfad))
    return umwandlungsmeldung();
  if (!ergebniskopf_einlesen(pfad) || ergebnis_anzahl() < 2) return "die Datei enthaelt keine Ergebnisse: ";
  return gehoert_zum_modell(pfad) ? Text{} : "die Ergebnisse gehoeren nicht zu diesem Modell: ";
}

void ersten_lastfall_zeigen() {
  ++geoeffnete_dateien;
  lastfaelle_bestimmen();
  lastfall_laden(1);
  lastfaelle_eintragen();
  Ergebnis_schreiben(3);
  kwElement_Sichtbarkeit_setzen(KW_BUTTON, "BT_Ergebnisse", 1);
  boxen_zeigen(1);
  viewer_zeichnen(1);
}

void schliessen() {
  ergebnisauswahl_leeren();
  lastfaelle_eintragen();
}

// What is shown stays as it is.
void neue_schritte_eintragen(const std::string& pfad) {
  const Ergebnisanzeige gezeigt = ergebnisanzeige_merken();
  const int bisher = static_cast<int>(lastfaelle().size());
  if (!ergebniskopf_einlesen(pfad)) return;
  lastfaelle_bestimmen();
  aktiver_lastfall_schreiben(gezeigt.lastfall);
  for (const int satz : gezeigt.saetze) ergebnis_markieren(satz, 1);
  for (int i = bisher + 1; i <= static_cast<int>(lastfaelle().size()); ++i)
    baumeintrag_hinzufuegen(BAUM_LASTFALL, lastfalltext(i));
  if (static_cast<int>(lastfaelle().size()) > bisher) kwTreeview_Update("TV_Strukturbaum");
}

void datei_gewaehlt(int) {
  const std::string pfad = datei_erfragen(DATEI_OEFFNEN, ".bof", "Ergebnisdatei einlesen");
  if (!pfad.empty()) ergebnisse_oeffnen(pfad);
}

void darstellung_umschalten(int) {
  if (Ergebnis_lesen()) return viewer_ergebnis_ausblenden();
  Ergebnis_schreiben(3);
  ergebnis_einlesen(1);  // nodes made since have no place on the deformed shape
  boxen_zeigen(1);
  viewer_zeichnen(1);
}

constexpr Befehl tabelle[] = {
    {"MI_Ergebnisdatei", datei_gewaehlt},
    {"TI_Erg_", lastfall_gewaehlt},
    {artbox, art_gewaehlt},
    {komponentenbox, komponente_gewaehlt},
    {"BT_Ergebnisse", darstellung_umschalten},
};

}  // namespace

extern const std::span<const Befehl> befehle_ergebnisse = tabelle;

bool ergebnisse_oeffnen(const std::string& gewaehlt) {
  std::string pfad = gewaehlt;
  const std::string vorher = korvex_ergebnisdatei();
  if (const Text grund = hindernis(pfad); !grund.empty()) {
    if (vorher.empty() || !ergebniskopf_einlesen(vorher)) ergebnisse_loeschen();
    melden(grund, grund.ends_with(' ') ? pfad : "");
    return false;
  }
  record_setzen(korvex_ergebnisdatei(), pfad);
  lebensspalten = ergebnisformat_bestimmen(gewaehlt) == ERGEBNIS_EXP ? lebenswertzahl() : 0;
  ersten_lastfall_zeigen();
  if (pfad != gewaehlt && !umwandlungsmeldung().empty()) melden(umwandlungsmeldung(), gewaehlt);
  return true;
}

void ergebnisstand_pruefen() {
  if (lastfaelle().empty()) return;
  std::string pfad = korvex_ergebnisdatei();
  const Ergebniszustand zustand = ergebniszustand_bestimmen(pfad);
  if (zustand == ERGEBNISSE_GLEICH) return;
  if (zustand == ERGEBNISSE_GEWACHSEN) return neue_schritte_eintragen(pfad);
  const bool eingeblendet = Ergebnis_lesen();
  if (zustand == ERGEBNISSE_FORT || !hindernis(pfad).empty())
    schliessen(), viewer_zeichnen(1);
  else
    ersten_lastfall_zeigen();
  if (!eingeblendet) viewer_ergebnis_ausblenden();
  melden(
      zustand == ERGEBNISSE_FORT ? "die Ergebnisdatei ist nicht mehr vorhanden: " : "die Ergebnisdatei wurde neu geschrieben: ",
      pfad);
}

void ergebnisauswahl_leeren() {
  ++geoeffnete_dateien;
  Ergebnis_schreiben(0);
  ergebnisse_loeschen();
  lastfaelle_bestimmen();
  record_loeschen(korvex_ergebnisdatei());
  box_fuellen(artbox, {}, "keine Ergebnisse");
  box_fuellen(komponentenbox, {}, "keine Komponente");
  kwElement_Sichtbarkeit_setzen(KW_BUTTON, "BT_Ergebnisse", 0);
  boxen_zeigen(0);
}

void ergebnisse_schliessen_nach_umnummerierung() {
  if (lastfaelle().empty()) return;
  schliessen();
  melden("die Ergebnisse gehoeren zu den alten Nummern und werden geschlossen");
}

void viewer_ergebnis_ausblenden() {
  if (!Ergebnis_lesen()) return;
  Ergebnis_schreiben(0);
  boxen_zeigen(0);
  viewer_zeichnen(1);
}

void lastfall_zeigen(int lastfall) {
  const int vorher = aktiver_lastfall_lesen();
  if (vorher && vorher != lastfall) baumeintrag_ankreuzen(BAUM_LASTFALL, lastfalltext(vorher), false);
  baumeintrag_ankreuzen(BAUM_LASTFALL, lastfalltext(lastfall), true);
  kwTreeview_Update("TV_Strukturbaum");
  if (vorher == lastfall) return;
  lastfall_laden(lastfall);
  viewer_zeichnen(1);
}

Ergebnisanzeige ergebnisanzeige_merken() {
  Ergebnisanzeige a = {Ergebniskey_lesen(),     Ergebniskomponente_lesen(), aktiver_lastfall_lesen(), Ergebnisminimum_lesen(),
                       Ergebnismaximum_lesen(), Ueberhoehung_lesen(),       geoeffnete_dateien,       {}};
  for (int i = 1; i < ergebnis_anzahl(); ++i)
    if (ergebnis_markieren(i, 0)) a.saetze.push_back(i);
  return a;
}

void ergebnisanzeige_herstellen(const Ergebnisanzeige& a) {
  if (a.datei != geoeffnete_dateien) return;
  marken_loeschen(speicher[ERGEBNISSE]);
  for (const int satz : a.saetze) ergebnis_markieren(satz, 1);
  Ergebniskey_schreiben(a.schluessel);
  Ergebniskomponente_schreiben(a.komponente);
  Ueberhoehung_schreiben(a.ueberhoehung);
  ergebnis_einlesen(1);
  Ergebnisminimum_schreiben(a.minimum);
  Ergebnismaximum_schreiben(a.maximum);
  aktiver_lastfall_schreiben(a.lastfall);
}

}  // namespace korvex
