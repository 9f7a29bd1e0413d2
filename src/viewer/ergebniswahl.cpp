#include "viewer/ergebniswahl.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "contact/durchgang.h"
#include "formats/abaqus_pyramiden.h"
#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "formats/modellimport.h"
#include "graphics/ansichtsbild.h"
#include "graphics/legende.h"
#include "graphics/palettentitel.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "results/attribute.h"
#include "results/ergebnisanzeige.h"
#include "results/fremdformate.h"
#include "results/spannungsgradient.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/menue.h"
#include "viewer/befehle.h"
#include "viewer/ergebnisparameter.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Text artbox = "CB_Ergebnisart", komponentenbox = "CB_Ergebniskomponente",
               unvollendet = "diese Berechnung ist nicht zu Ende, gezeigt werden ihre fertigen Zeitschritte: ";

// A line of the type box. Of shells each face can be shown alone.
enum Flaeche { BEIDE, OBEN, UNTEN };
struct Art {
  int schluessel = 0;  // of its blocks; EB_KNOTENATTRIBUT, EB_ELEMENTATTRIBUT: of the model itself
  Flaeche flaeche = BEIDE;
  std::string text = {};  // in the language of the interface

  bool operator==(const Art& a) const { return schluessel == a.schluessel && flaeche == a.flaeche; }
};

// What the boxes say.
struct {
  Art art;
  int komponente = 0;  // its number in the component box
} gezeigt;

// The case that was chosen, as the tree calls it. Results that replace its own have it at another number, or not yet.
struct {
  std::string name;
  int nummer = 0;
  bool letzter = false, eigenform = false;
} gewaehlter_fall;

// Values in a row of the fatigue results, where the file that they come from has fewer than its kind may have.
int lebensspalten = 0;

// How often other results have come. What was shown of the last ones can't be shown again.
int geoeffnete_dateien = 0;

bool hat_schalen() {
  return ersten_suchen(element_anzahl(), [](int e) { return elementgestalt(elementtyp_lesen(e)).dimension == 2; }) != 0;
}

// What the active load case holds, and what the model brings.
std::vector<Art> arten_lesen() {
  std::vector<Art> arten;
  const auto anfuegen = [&](int schluessel, Flaeche flaeche, Text text) {
    arten.push_back({schluessel, flaeche, std::string(einaus_sprache(text))});
  };
  const int lastfall = aktiver_lastfall_lesen();
  for (const Ergebnisgroesse& g : ergebnisgroessen()) {
    const std::vector<int> saetze = ergebnissaetze(lastfall, g.schluessel);
    if (saetze.empty()) continue;
    const bool neben_knoten = g.ort == BOF_ELEMENT && !ergebnissaetze(lastfall, EB_KNOTENSPANNUNG).empty();
    const bool hauptsache = g.form == SPANNUNG && !neben_knoten;
    anfuegen(g.schluessel, BEIDE, hauptsache ? "Spannungen" : g.auswahl);
    if (!hauptsache || ergebnisschicht(saetze.back()) == 1 || !hat_schalen()) continue;
    anfuegen(g.schluessel, OBEN, "Oberspannungen");
    anfuegen(g.schluessel, UNTEN, "Unterspannungen");
  }
  if (vorhandene_attribute(R_KNOTENATTRIBUT)) anfuegen(EB_KNOTENATTRIBUT, BEIDE, "Knotenattribute");
  if (vorhandene_attribute(R_ELEMENTATTRIBUT)) anfuegen(EB_ELEMENTATTRIBUT, BEIDE, "Elementattribute");
  return arten;
}

// What can be chosen of a kind, in the language of the interface. Of attributes the number is a result key.
struct Auswahl {
  std::string text;
  int nummer;
};
std::vector<Auswahl> komponenten_lesen(int schluessel) {
  std::vector<Auswahl> alle;
  const auto attributsprache = schluessel == EB_KNOTENATTRIBUT ? knoten_sprache : element_sprache;
  const int vorhandene = vorhandene_attribute(schluessel);
  for (int k = 1; k <= static_cast<int>(std::size(attribute)); ++k)
    if (vorhandene >> (k - 1) & 1) alle.push_back({std::string(attributsprache(attribute[k - 1].name)), schluessel + k});
  if (const Ergebnisgroesse* g = ergebnisgroesse(schluessel))
    for (const Ergebniskomponente& k : g->komponenten)
      if (lebensspalten == 0 || static_cast<int>(alle.size()) < lebensspalten)
        alle.push_back({std::string(einaus_sprache(k.auswahl)), k.nummer});
  return alle;
}

template <class Zeilen>
void box_fuellen(Text box, const Zeilen& zeilen, Text gewaehlt) {
  kwElementtoechter_loeschen(box);
  for (const auto& zeile : zeilen) boxzeile_anlegen(box, zeile.text);
  kwCombobox_Text_setzen(box, gewaehlt);
}

void boxen_zeigen(int sichtbar) {
  for (const Text box : {artbox, komponentenbox}) kwCombobox_Sichtbarkeit_setzen(box, sichtbar);
  kwMenubar_Update("MB_Menubar");
}

// ---- Choosing

void saetze_markieren(int lastfall, const Art& art, int komponente = 0) {
  marken_loeschen(speicher[ERGEBNISSE]);
  for (const int satz : ergebnissaetze(lastfall, EB_VERSCHIEBUNG)) ergebnis_markieren(satz, GEZEIGT);  // the shape
  for (const int satz : ergebnissaetze(lastfall, art.schluessel))
    if (art.flaeche != UNTEN || ergebnisschicht(satz) == 1 || ist_gradient(komponente))  // gradients run from face to face
      ergebnis_markieren(satz, art.flaeche == OBEN ? GEZEIGT | OBERSTE_SCHICHT : GEZEIGT);
}

// Without this component the first one is shown.
void laden(const Art& art, int komponente) {
  const std::vector<Auswahl> komponenten = komponenten_lesen(art.schluessel);
  auto k = std::ranges::find(komponenten, komponente, &Auswahl::nummer);
  if (k == komponenten.end()) k = komponenten.begin();
  gezeigt = {art, k->nummer};
  saetze_markieren(aktiver_lastfall_lesen(), art, k->nummer);
  const bool attribut = attributnummer(k->nummer) != 0;
  Ergebniskey_schreiben(attribut ? k->nummer : 0);
  Ergebniskomponente_schreiben(attribut ? 0 : k->nummer);
  ergebnis_einlesen(GEZEIGT);
  ergebnisgrenzen_bestimmen();
  ergebnisparameter_zeigen();
  box_fuellen(komponentenbox, komponenten, k->text);
}

void neu_laden(const Art& art, int komponente) {
  eingegebene_grenzen_vergessen();
  laden(art, komponente);
}

void art_gewaehlt(int) {
  const std::string text = text_lesen(artbox);
  for (const Art& art : arten_lesen())
    if (art.text == text) {
      neu_laden(art, 0);
      return viewer_zeichnen(1);
    }
}

void komponente_gewaehlt(int) {
  const std::string text = text_lesen(komponentenbox);
  for (const Auswahl& k : komponenten_lesen(gezeigt.art.schluessel))
    if (k.text == text) {
      neu_laden(gezeigt.art, k.nummer);
      return viewer_zeichnen(1);
    }
}

// ---- Load cases

// A run scales its modes: the largest displacement along an axis is 1.
bool ist_skaliert(int lastfall) {
  float groesste = 0;
  for (const int satz : ergebnissaetze(lastfall, EB_VERSCHIEBUNG)) {
    Bofleser leser;
    if (!bof_block_oeffnen(leser, ergebnispfad(), ergebnisanfang(satz))) return false;
    while (const int* zeile = bof_zeile_lesen(leser))
      for (int i = 1; i <= std::min(3, leser.block.woerter - 1); ++i)
        groesste = std::max(groesste, std::abs(integer2float(zeile[i])));
  }
  return groesste == 1;
}

// Earlier runs don't say that they have written modes, but their files hold nothing besides displacements, stresses and
// reactions. Reactions mostly stand for static results: there the scale decides.
bool moden_geoeffnet = false;
void moden_erkennen() {
  const auto ungenannt = [](const Lastfall& f) { return f.schritt == SCHRITT_UNBEKANNT; };
  moden_geoeffnet = berechnungsart() == BERECHNUNG_EIGENWERTE && std::ranges::any_of(lastfaelle(), ungenannt);
  bool reaktionen = false;
  for (int i = 1; i < ergebnis_anzahl(); ++i) {
    if (ergebnisschritt(i) != SCHRITT_UNBEKANNT) continue;
    const int schluessel = ergebnis_lesen(i)[2];
    reaktionen |= schluessel == EB_REAKTIONSKRAFT;
    moden_geoeffnet &= schluessel == EB_VERSCHIEBUNG || schluessel == EB_KNOTENSPANNUNG || schluessel == EB_ELEMENTSPANNUNG ||
                       schluessel == EB_REAKTIONSKRAFT;
  }
  for (int i = 1; i <= static_cast<int>(lastfaelle().size()) && reaktionen && moden_geoeffnet; ++i)
    moden_geoeffnet = !ungenannt(lastfaelle()[i - 1]) || ist_skaliert(i);
}

bool ist_eigenform(const Lastfall& f) {
  return f.schritt == SCHRITT_UNBEKANNT ? moden_geoeffnet : f.schritt == SCHRITT_EIGENFORM;
}

// Modes and random responses have their frequency where other results have their time.
std::string lastfalltext(int lastfall) {
  const Lastfall& f = lastfaelle()[lastfall - 1];
  std::string name = f.name;
  const Text zeitwort = ist_eigenform(f) || f.schritt == SCHRITT_SPEKTRUM ? "Frequenz" : "Zeitpunkt";
  if (name.starts_with(zeitpunkt)) name.replace(0, zeitpunkt.size(), std::string(einaus_sprache(zeitwort)) + '_');
  return "LF" + std::to_string(lastfall) + "_" + name;
}

// The quantity of its first block. The partner asks for stresses.
Art erste_art(const std::vector<Art>& arten, int lastfall) {
  const int erster = ergebnis_lesen(lastfaelle()[lastfall - 1].erster)[2];
  const auto spannungen = [](const Art& a) { return a.schluessel == EB_KNOTENSPANNUNG || a.schluessel == EB_ELEMENTSPANNUNG; };
  if (const auto art = std::ranges::find_if(arten, spannungen); tolvare() && art != arten.end()) return *art;
  return *std::ranges::find(arten, erster, &Art::schluessel);
}

// What was chosen stays where this case has it too, but not in the partner's window.
void lastfall_laden(int lastfall) {
  aktiver_lastfall_schreiben(lastfall);
  eigenformen_gezeigt = ist_eigenform(lastfaelle()[lastfall - 1]);
  const std::vector<Art> arten = arten_lesen();
  const auto bisherige = std::ranges::find(arten, gezeigt.art);
  if (bisherige != arten.end() && !tolvare())
    laden(*bisherige, gezeigt.komponente);
  else
    neu_laden(erste_art(arten, lastfall), 0);
  box_fuellen(artbox, arten, gezeigt.art.text);
  kwMenubar_Update("MB_Menubar");
}

void lastfall_merken(int lastfall) {
  const Lastfall& f = lastfaelle()[lastfall - 1];
  gewaehlter_fall = {f.name, lastfall, lastfall == static_cast<int>(lastfaelle().size()), ist_eigenform(f)};
}

// Modes keep their number, since their frequencies change with the part. Between modes and time steps nothing is the same. What
// is missing is remembered: a run that goes on may still bring it.
int gewaehlten_lastfall_suchen() {
  const std::vector<Lastfall>& faelle = lastfaelle();
  const int anzahl = static_cast<int>(faelle.size());
  if (ist_eigenform(faelle[0]) != gewaehlter_fall.eigenform) lastfall_merken(1);
  const auto passt = [&faelle](int i) { return faelle[i - 1].name == gewaehlter_fall.name; };
  int i = gewaehlter_fall.nummer;
  if (i > anzahl || !(ist_eigenform(faelle[i - 1]) || passt(i))) i = ersten_suchen(anzahl, passt);
  if (i == 0) return gewaehlter_fall.letzter ? anzahl : 1;
  lastfall_merken(i);
  return i;
}

void lastfall_gewaehlt(int) {
  for (int i = 1; i <= static_cast<int>(lastfaelle().size()); ++i)
    if (lastfalltext(i) == menueobjekt()) return lastfall_merken(i), lastfall_zeigen(i);
}

void lastfaelle_eintragen() {
  kwElementtoechter_loeschen("TI_Ergebnisse");
  for (int i = 1; i <= static_cast<int>(lastfaelle().size()); ++i) baumeintrag_hinzufuegen(BAUM_LASTFALL, lastfalltext(i));
  if (aktiver_lastfall_lesen()) baumeintrag_ankreuzen(BAUM_LASTFALL, lastfalltext(aktiver_lastfall_lesen()), true);
  kwTreeviewItem_Expandieren_setzen("TI_Ergebnisse", 1);
  kwTreeview_Update("TV_Strukturbaum");
}

// ---- Files

// Of the first block, which may be about a few nodes or elements: how many of these the model has.
struct Zugehoerigkeit {
  int werte = 0, eigene = 0;
  int letzter_knoten = 0;  // where the block has all from 1 on, and elements use others behind it
};

// The results of a smaller mesh look like those of this one whose other nodes stay at rest.
bool knoten_dahinter(int letzter) {
  return ersten_suchen(element_anzahl(), [=](int e) {
    return std::ranges::any_of(zaehlinhalt(elementknoten_lesen(e)), [=](int k) { return knotennummer_lesen(k) > letzter; });
  });
}

Zugehoerigkeit zugehoerigkeit_bestimmen(const std::string& pfad) {
  Bofleser leser;
  Zugehoerigkeit z;
  if (!bof_block_oeffnen(leser, pfad, ergebnisanfang(1))) return z;
  const bool elemente = bof_schluesselart(leser.block.schluessel) == BOF_ELEMENT;
  knotennummern_anlegen();
  elementnummern_anlegen();
  int letztes = 0;
  bool lueckenlos = !elemente;
  while (const int* zeile = bof_zeile_lesen(leser)) {
    lueckenlos &= zeile[0] == letztes + 1;
    if (std::exchange(letztes, zeile[0]) == zeile[0]) continue;  // one more point of the same element
    ++z.werte;
    z.eigene += (elemente ? interne_elementnummer : interne_knotennummer)[zeile[0]] != 0;
  }
  nummernkarten_loeschen();
  if (lueckenlos && knoten_dahinter(letztes)) z.letzter_knoten = letztes;
  if (const int fremde = z.werte - z.eigene; fremde > 0) {
    const Pyramidenzuwachs zuwachs = pyramidenzuwachs();
    z.werte -= std::min(fremde, elemente ? zuwachs.elemente : zuwachs.knoten + balkenzuwachs());
  }
  return z;
}

// A file of another program gives way to the own one that is written from it.
Text hindernis(std::string& pfad, Zugehoerigkeit& z) {
  if (knoten_anzahl() == 0 || element_anzahl() == 0)
    return "es sind keine Knoten oder Elemente vorhanden, dadurch ist es nicht moeglich, eine Ergebnisdatei einzulesen";
  const int format = ergebnisformat_bestimmen(pfad);
  if (format != ERGEBNIS_BOF && !fremdergebnis_bekannt(format)) return "Ergebnisse dieses Formats koennen nicht gelesen werden: ";
  if (format != ERGEBNIS_BOF && !fremdergebnis_umwandeln(format, UM_VERSCHIEBUNGEN | UM_KNOTENSPANNUNGEN, pfad))
    return umwandlungsmeldung();
  if (!ergebniskopf_einlesen(pfad) || ergebnis_anzahl() < 2) return "die Datei enthaelt keine Ergebnisse: ";
  z = zugehoerigkeit_bestimmen(pfad);
  return z.eigene || !z.werte ? Text{} : "die Ergebnisse gehoeren nicht zu diesem Modell: ";
}

// The choice of load case and quantity stays for a file that comes again, and for the next run, where they have them.
void ergebnisse_zeigen(bool wahl_bleibt) {
  ++geoeffnete_dateien;
  lastfaelle_bestimmen();
  moden_erkennen();
  if (!wahl_bleibt) gezeigt = {}, lastfall_merken(1);
  lastfall_laden(gewaehlten_lastfall_suchen());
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

void marken_setzen(const std::vector<int>& marken) {
  marken_loeschen(speicher[ERGEBNISSE]);
  for (int i = 1; i <= static_cast<int>(marken.size()) && i < ergebnis_anzahl(); ++i)
    if (const int marke = marken[i - 1]) ergebnis_markieren(i, marke);
}

// What is shown stays as it is, unless it stood in for a case that has come now.
void neue_schritte_eintragen(const std::string& pfad) {
  const Ergebnisanzeige vorher = ergebnisanzeige_merken();
  const int bisher = static_cast<int>(lastfaelle().size());
  if (!ergebniskopf_einlesen(pfad)) return;
  lastfaelle_bestimmen();
  aktiver_lastfall_schreiben(vorher.lastfall);
  marken_setzen(vorher.marken);
  for (int i = bisher + 1; i <= static_cast<int>(lastfaelle().size()); ++i)
    baumeintrag_hinzufuegen(BAUM_LASTFALL, lastfalltext(i));
  if (static_cast<int>(lastfaelle().size()) == bisher) return;
  kwTreeview_Update("TV_Strukturbaum");
  lastfall_zeigen(gewaehlten_lastfall_suchen());
}

void datei_gewaehlt(int) {
  const std::string pfad = datei_erfragen(DATEI_OEFFNEN, ".bof", "Ergebnisdatei einlesen");
  if (!pfad.empty()) ergebnisse_oeffnen(pfad);
}

void darstellung_umschalten(int) {
  if (Ergebnis_lesen()) return viewer_ergebnis_ausblenden();
  Ergebnis_schreiben(3);
  ergebnis_einlesen(GEZEIGT);  // nodes made since have no place on the deformed shape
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

bool ergebnisse_oeffnen(const std::string& gewaehlt, bool naechster_lauf) {
  std::string pfad = gewaehlt;
  const std::string vorher = korvex_ergebnisdatei();
  const std::vector<int> marken = ergebnisanzeige_merken().marken;
  const int lastfall = aktiver_lastfall_lesen();
  Zugehoerigkeit z;
  if (const Text grund = hindernis(pfad, z); !grund.empty()) {
    if (vorher.empty() || !ergebniskopf_einlesen(vorher)) ergebnisse_loeschen();
    marken_setzen(marken);
    melden(grund, grund.ends_with(' ') ? pfad : "");
    return false;
  }
  record_setzen(korvex_ergebnisdatei(), pfad);
  lebensspalten = ergebnisformat_bestimmen(gewaehlt) == ERGEBNIS_EXP ? lebenswertzahl() : 0;
  aenderungen_im_ergebnis = modellaenderungen;
  ergebnisse_zeigen(lastfall && (naechster_lauf || gleiche_datei(pfad, vorher)));
  if (z.eigene < z.werte)
    melden({}, formatiert(einaus_sprache("die Ergebnisse gehoeren zu einem anderen Netz: %i Werte, von denen das Modell %i hat"),
                          z.werte, z.eigene));
  else if (z.letzter_knoten)
    melden({}, formatiert(einaus_sprache("Ergebnisse gibt es nur fuer die Knoten 1 bis %i"), z.letzter_knoten));
  if (pfad != gewaehlt)
    for (const Text meldung : umwandlungsmeldungen()) melden(meldung, gewaehlt);
  if (!bof_vollstaendig(pfad)) melden(unvollendet, pfad);
  return true;
}

void ergebnisstand_pruefen() {
  if (lastfaelle().empty()) return;
  std::string pfad = korvex_ergebnisdatei();
  const Ergebniszustand zustand = ergebniszustand_bestimmen(pfad);
  if (zustand == ERGEBNISSE_GLEICH) return;
  if (zustand == ERGEBNISSE_GEWACHSEN) return neue_schritte_eintragen(pfad);
  Zugehoerigkeit z;
  const bool eingeblendet = Ergebnis_lesen(), lesbar = zustand != ERGEBNISSE_FORT && hindernis(pfad, z).empty();
  if (lesbar)
    ergebnisse_zeigen(true);
  else
    schliessen(), viewer_zeichnen(1);
  if (!eingeblendet) viewer_ergebnis_ausblenden();
  melden(zustand == ERGEBNISSE_FORT          ? "die Ergebnisdatei ist nicht mehr vorhanden: "
         : lesbar && !bof_vollstaendig(pfad) ? unvollendet
                                             : "die Ergebnisdatei wurde neu geschrieben: ",
         pfad);
}

void ergebnisauswahl_leeren() {
  ++geoeffnete_dateien;
  Ergebnis_schreiben(0);
  ergebnisse_loeschen();
  lastfaelle_bestimmen();
  record_loeschen(korvex_ergebnisdatei());
  box_fuellen(artbox, std::vector<Art>{}, einaus_sprache("keine Ergebnisse"));
  box_fuellen(komponentenbox, std::vector<Auswahl>{}, einaus_sprache("keine Komponente"));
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

void lastfall_markieren(int lastfall, bool spannungen) {
  const bool an_knoten = !ergebnissaetze(lastfall, EB_KNOTENSPANNUNG).empty();
  const Art art = {!spannungen ? EB_VERSCHIEBUNG : an_knoten ? EB_KNOTENSPANNUNG : EB_ELEMENTSPANNUNG};
  const bool vorhanden = !ergebnissaetze(lastfall, art.schluessel).empty() || !ergebnissaetze(lastfall, EB_VERSCHIEBUNG).empty();
  saetze_markieren(lastfall, vorhanden ? art : gezeigt.art);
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
  for (int i = 1; i < ergebnis_anzahl(); ++i) a.marken.push_back(ergebnis_markieren(i, 0));
  return a;
}

void ergebnisanzeige_herstellen(const Ergebnisanzeige& a) {
  if (a.datei != geoeffnete_dateien) return;
  marken_setzen(a.marken);
  Ergebniskey_schreiben(a.schluessel);
  Ergebniskomponente_schreiben(a.komponente);
  Ueberhoehung_schreiben(a.ueberhoehung);
  ergebnis_einlesen(GEZEIGT);
  Ergebnisminimum_schreiben(a.minimum);
  Ergebnismaximum_schreiben(a.maximum);
  aktiver_lastfall_schreiben(a.lastfall);
}

}  // namespace korvex
