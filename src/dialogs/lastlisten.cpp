// The conditions of a model, five kinds of them: deleting those of what was picked, listing them, and their symbols.
//
//   journal   {2310, 3n, condition, node or element, places ...} and 2410, 2510, 2540, 2810: to be deleted there. A negative
//                                                                condition stays: it belongs to a face beside
//             {2320, n, numbers shown, lines, nodes ...}         and 2420: listed
//             {2520, n, numbers shown, element, side, ...}
//             {2550, n, numbers shown, elements ...}             and 2820, nodes
#include <algorithm>
#include <map>
#include <set>
#include <string>

#include "dialogs/bedingungseingabe.h"
#include "editing/bedingungsrand.h"
#include "graphics/ansichtsbild.h"
#include "mesh/elementauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/randbedingungsziele.h"
#include "toolkit/button.h"
#include "toolkit/label.h"
#include "toolkit/textfeld.h"
#include "toolkit/tooltip.h"
#include "toolkit/zeichnen.h"
#include "viewer/auswahltafel.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// ---- What a line says behind the number

std::string zahl(float wert) {
  char text[recordpuffer] = "";
  floatwert_genau_ausgeben(wert, text);
  return text;
}

// Begins with a comma because it is put behind the number of the node or element, and several can
// follow one another: "12, gx: 1, gy: 2".
std::string angabe(Text groesse, float wert) { return ", " + std::string(groesse) + ": " + zahl(wert); }

// One line for each place: the six directions, 6 = the whole cylinder.
struct Zeile {
  // The target is the index in the model, not the number shown to the user; auflisten translates
  // it. The place is 0 to 5 for supports and forces, the side for pressures, and 0 where there is
  // nothing to tell apart.
  int ziel, stelle;
  std::string text;
  // The listing methods leave it at 0, and zeilen_bestimmen fills it in for all lines of a
  // condition at once.
  int kurve = 0;
};
using Zeilen = std::vector<Zeile>;

constexpr Text kraefte[] = {"Fx", "Fy", "Fz", "Mx", "My", "Mz"};
constexpr Text beschleunigungen[] = {"gx", "gy", "gz"};
constexpr Text achsen[] = {"Drehung um x-Achse", "Drehung um y-Achse", "Drehung um z-Achse"};

// A cylinder gives a single line with its axis and point. An ordinary support holds its directions
// as bits and has one value for all of them: 5 gives two lines, for places 0 and 2, with the same
// value.
void lager_auflisten(const int* b, int knoten, Zeilen& zeilen) {
  if (b[RW_TYP] == R_ZYLINDERLAGERUNG) {
    std::string text = ", " + std::string(physik_sprache(achsen[std::clamp(b[RW_STELLE], 1, 3) - 1]));
    text += physik_sprache(", Stuetzpunkt: ");
    for (int i = 0; i < 3; ++i) text += (i ? " " : "") + zahl(integer2float(b[RW_WERT + i]));
    zeilen.push_back({knoten, 6, text});
    return;
  }
  for (int i = 0; i < 6; ++i)
    if (b[RW_STELLE] >> i & 1) zeilen.push_back({knoten, i, angabe(lagerrichtungen[i], integer2float(b[RW_WERT]))});
}
void kraft_auflisten(const int* b, int knoten, Zeilen& zeilen) {
  // Forces name one direction from 1 to 6, not bits as supports do. The clamp keeps the index
  // inside the table of names.
  const int stelle = std::clamp(b[RW_STELLE], 1, 6) - 1;
  zeilen.push_back({knoten, stelle, angabe(kraefte[stelle], integer2float(b[RW_WERT]))});
}
void druck_auflisten(const int* b, int element, Zeilen& zeilen) {
  zeilen.push_back(
      {element, b[RW_STELLE], formatiert(physik_sprache(", Seite: %i dru: %s"), b[RW_STELLE], zahl(integer2float(b[RW_WERT])))});
}
// One line for the whole vector, without the components that are 0. If all three are 0, the text
// is empty and the line shows the number alone.
void schwerkraft_auflisten(const int* b, int element, Zeilen& zeilen) {
  std::string text;
  for (int i = 0; i < 3; ++i)
    if (const float wert = integer2float(b[RW_WERT + i]); wert != 0) text += angabe(beschleunigungen[i], wert);
  zeilen.push_back({element, 0, text});
}
void temperatur_auflisten(const int* b, int knoten, Zeilen& zeilen) {
  zeilen.push_back({knoten, 0, angabe("temp", integer2float(b[RW_WERT]))});
}

// ---- The kinds

struct Lastart {
  // The two keys under which the same kind is deleted and listed.
  int loeschen, info;  // keys
  int anzeige;         // the bit that tells its conditions
  void (*auflisten)(const int* b, int ziel, Zeilen& zeilen);
  Text liste, listentext, nummerntext;  // of the info panel
};
constexpr Text knotennummern = "die Nummern der ausgewaehlten Knoten werden in der Darstellungsflaeche angezeigt",
               elementnummern = "die Nummern der ausgewaehlten Elemente werden in der Darstellungsflaeche angezeigt";
// A row ties together what the two dialogs need for one kind. Its keys must agree with those in
// the mode and preview tables of both, and its display bit with the one of its symbol command.
constexpr Lastart lastarten[] = {
    {2310, 2320, ZEIGE_LAGER, lager_auflisten, "Knotennummer Verschiebungen:",
     "die Werte der Lagerungen der ausgewaehlten Knoten werden im Textfeld dargestellt", knotennummern},
    {2410, 2420, ZEIGE_PUNKTLASTEN, kraft_auflisten, "Knotennummer Kraefte/Momente:",
     "die Kraefte und Momente der ausgewaehlten Knoten werden im Textfeld dargestellt", knotennummern},
    {2510, 2520, ZEIGE_FLAECHENLASTEN, druck_auflisten, "Elementnummer Seite Flaechenlast:",
     "die Flaechenlasten der ausgewaehlten Elemente werden im Textfeld dargestellt", elementnummern},
    {2540, 2550, ZEIGE_SCHWERKRAFT, schwerkraft_auflisten, "Elementnummer Erdbeschleunigung:",
     "die Schwerkraft der ausgewaehlten Elemente werden im Textfeld dargestellt", elementnummern},
    {2810, 2820, ZEIGE_TEMPERATUREN, temperatur_auflisten,
     "Knotennummer Temperatur:", "die Temperaturen der ausgewaehlten Knoten werden im Textfeld dargestellt", knotennummern},
};

// Finds the row by either key. The result is used without a check for the end of the table, so the
// current key must be one of the ten here: a new mode needs its row first.
const Lastart& lastart() {
  return *std::ranges::find_if(lastarten, [](const Lastart& a) { return a.loeschen == key_lesen() || a.info == key_lesen(); });
}

// Compares the display bit and not the type, so that ordinary and cylindrical supports come under
// one kind.
bool gehoert_zu(const int* b, const Lastart& art) { return randbedingungsart(b[RW_TYP]).anzeige == art.anzeige; }
bool am_element(const int* b) { return randbedingungsart(b[RW_TYP]).ziel == ZIEL_ELEMENT; }

// f(condition, target) for all of the kind at what was picked.
template <class Funktion>
void bedingungen_besuchen(const Lastart& art, Funktion f) {
  // Conditions count from 1. One that reaches several nodes or elements calls f once for each
  // picked one, with the same condition number. f must not add or remove conditions, since the
  // loop goes by their numbers.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (!gehoert_zu(b, art)) continue;
    for (const int ziel : am_element(b) ? zielelemente(b) : zielknoten(b))
      if (am_element(b) ? element_markieren(ziel, 0) : knoten_markieren(ziel, 0)) f(i, ziel);
  }
}

// Ends both kinds of picking, whichever was in use. The marks have to be read before this, so the
// callers gather their parts or lines first.
void auswahl_beenden() {
  knoten_uebernehmen();
  elemente_uebernehmen();
}

// ---- Deleting

constexpr Text typteil = "CO_LagerloeschenTyp", translatorische = "CB_LagerloeschenTranslation",
               zylindrische = "CB_LagerloeschenZylinder";

// Only supports show the container with the two check boxes, as only they come in two types.
// Pressures and gravity are picked by element, the others by node.
constexpr Dialogmodus loeschmodi[] = {
    {.schluessel = 2310,
     .menue = "MI_LagerungLoeschen",
     .titel = "Lagerungen loeschen",
     .speichern = "Lagerung loeschen",
     .zeigen = "CO_LagerloeschenTyp CO_Lagerloeschen_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungLagerungenLoeschen"},
    {.schluessel = 2410,
     .menue = "MI_KraftLoeschen",
     .titel = "Kraefte und Momente loeschen",
     .speichern = "Kraefte loeschen",
     .zeigen = "CO_Lagerloeschen_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungKraefteLoeschen"},
    {.schluessel = 2510,
     .menue = "MI_FlaechenlastLoeschen",
     .titel = "Flaechenlasten loeschen",
     .speichern = "Flaechenlast loeschen",
     .zeigen = "CO_Lagerloeschen_Elementauswahl",
     .elementmodi = 511,
     .elementfilter = FILTER_MIT_FLAECHEN,
     .hilfe = "physik/FestigkeitsberechnungFlaechenlastenLoeschen"},
    {.schluessel = 2540,
     .menue = "MI_SchwerkraftLoeschen",
     .titel = "Schwerkraft loeschen",
     .speichern = "Schwerkraft loeschen",
     .zeigen = "CO_Lagerloeschen_Elementauswahl",
     .elementmodi = 511,
     .elementfilter = FILTER_MIT_GEWICHT,
     .hilfe = "physik/FestigkeitsberechnungSchwerkraftLoeschen"},
    {.schluessel = 2810,
     .menue = "MI_TemperaturLoeschen",
     .titel = "Temperaturen loeschen",
     .speichern = "Temperaturen loeschen",
     .zeigen = "CO_Lagerloeschen_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungTemperaturenLoeschen"},
};
// All five lists hold groups of three: condition, target and places.
constexpr Vorschau loeschvorschauen[] = {{.key = 2310, .farbe = INFO_WEG, .liste = bedingungen_zeigen, .schritt = 3},
                                         {.key = 2410, .farbe = INFO_WEG, .liste = bedingungen_zeigen, .schritt = 3},
                                         {.key = 2510, .farbe = INFO_WEG, .liste = bedingungen_zeigen, .schritt = 3},
                                         {.key = 2540, .farbe = INFO_WEG, .liste = bedingungen_zeigen, .schritt = 3},
                                         {.key = 2810, .farbe = INFO_WEG, .liste = bedingungen_zeigen, .schritt = 3}};
constexpr Dialogteil loeschteile[] = {
    {typteil, "", 0, 0, 215, 50},
    {translatorische, typteil, 10, 0, 205, 20, "translatorische Lagerung", "Standardlagerungen koennen geloescht werden", 0,
     ANGEKREUZT},
    {zylindrische, typteil, 10, 25, 205, 20, "zylindrische Lagerung", "zylindrische Lagerungen koennen geloescht werden", 0,
     ANGEKREUZT},
    {"CO_Lagerloeschen_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Lagerloeschen_Knotenauswahl", "", 0, 120, 215, 210},
    {"CO_Lagerloeschen_Elementauswahl", "", 0, 120, 215, 210},
};

// The check boxes matter for the two types of support only; conditions of other types may always
// go.
bool darf_weg(int typ) {
  if (typ == R_VERSCHIEBUNG) return kwCheckbutton_Checkbox_lesen(translatorische);
  return typ != R_ZYLINDERLAGERUNG || kwCheckbutton_Checkbox_lesen(zylindrische);
}

// What was picked so far and stays because of its neighbours: it goes once they are picked too.
std::vector<Bedingungsteil> geschonte_teile() {
  // Joins entries for the same condition and node: {-7, 12, 1} and {-7, 12, 2} become one part
  // with places 3.
  std::map<std::pair<int, int>, Stellen> geschonte;
  // Nodes marked right now are passed over, since the new pick brings their conditions in anyway
  // and they would stand there twice.
  const std::vector<int> journal = journal_lesen(key_lesen());
  for (std::size_t i = 0; i < journal.size(); i += 3)
    if (journal[i] < 0 && !knoten_markieren(journal[i + 1], 0))
      geschonte[{-journal[i], journal[i + 1]}] |= static_cast<Stellen>(journal[i + 2]);
  std::vector<Bedingungsteil> teile;
  for (const auto& [ort, stellen] : geschonte) teile.push_back({ort.first, ort.second, stellen});
  return teile;
}

// Takes out of the parts those that other faces keep.
std::vector<Bedingungsteil> nachbarn_schonen(std::vector<Bedingungsteil>& teile) {
  // What counts as picked is the present marks together with the nodes of earlier entries, also of
  // those that were spared. Only so can faces picked one after the other release what they share.
  std::vector<Stellen> gewaehlt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (knoten_markieren(k, 0)) gewaehlt[k] = alle_stellen;
  const std::vector<int> journal = journal_lesen(key_lesen());
  for (std::size_t i = 0; i < journal.size(); i += 3) gewaehlt[journal[i + 1]] = alle_stellen;
  const std::vector<Bedingungsteil> geschonte = geschonte_teile();
  // Parts spared earlier are judged again with the new ones. Those that no other face keeps now
  // remain in the caller's list and will be deleted; the rest come back as the result.
  teile.insert(teile.end(), geschonte.begin(), geschonte.end());
  return nachbarteile_abtrennen(teile, gewaehlt, false);
}

// Load cases at one place go together: who wants to lose only one of them hears it in time, once for the same ones.
std::set<std::string> gemeldete_verlaeufe;
// Conditions without a curve do not count, and curves are compared by name. After a message about
// A and B the same two stay silent, while A, B and C are told again. The memory lasts until the
// dialog is opened anew.
void verlaeufe_melden(std::span<const Bedingungsteil> teile) {
  std::set<std::string> verlaeufe;
  for (const Bedingungsteil& t : teile)
    if (const int kurve = randbedingungen_lesen(t.bedingung)[RW_AMPLITUDE]) verlaeufe.emplace(amplitudenname(kurve));
  if (verlaeufe.size() < 2 || verlaeufe == gemeldete_verlaeufe) return;
  gemeldete_verlaeufe = verlaeufe;
  melden(
      "hier gelten mehrere Funktionsverlaeufe, OK loescht alle. Eine einzelne Kraft oder Flaechenlast nimmt der Wert 0 mit "
      "ihrem Funktionsverlauf weg");
}

// Only notes what is to go; the model stays as it is until OK. What neighbours keep is entered
// with a negative condition number, so that a later pick can find it again.
int zum_loeschen_aufnehmen() {
  std::vector<Bedingungsteil> teile, fremde;
  bedingungen_besuchen(lastart(), [&](int i, int ziel) {
    const int* b = randbedingungen_lesen(i);
    // If sides were picked, a pressure is meant only when its side is among the marked ones. The &
    // binds tighter than the ||, so it compares the two sets of side bits.
    const bool gemeint = b[RW_TYP] != R_FLAECHENLAST || !seiten_gewaehlt() || element_markieren(ziel, 0) & bedingungsstellen(b);
    if (gemeint && darf_weg(b[RW_TYP])) teile.push_back({i, ziel, bedingungsstellen(b)});
  });
  // Sharing with neighbouring faces is looked at for picked nodes only; for elements the second
  // list stays empty.
  if (knotenauswahltyp) fremde = nachbarn_schonen(teile);
  auswahl_beenden();
  std::vector<int> eintrag;
  for (const Bedingungsteil& t : teile) eintrag.insert(eintrag.end(), {t.bedingung, t.ziel, t.stellen});
  for (const Bedingungsteil& t : fremde) eintrag.insert(eintrag.end(), {-t.bedingung, t.ziel, t.stellen});
  // Told only if the pick yields nothing to delete at all, as otherwise it would seem to have had
  // no effect.
  if (teile.empty() && !fremde.empty())
    melden("was hier steht, tragen auch Nachbarflaechen. Es bleibt, bis auch sie ausgewaehlt sind");
  verlaeufe_melden(teile);
  journal_eintragen(key_lesen(), eintrag);
  return 0;
}

bool loeschen_oeffnen(Text) {
  // Without this a message given in an earlier use of the dialog would be held back in this one.
  gemeldete_verlaeufe.clear();
  return true;
}

int loeschen_auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) return zum_loeschen_aufnehmen();
  if (ereignis != OK) return -1;
  const std::vector<int> journal = journal_lesen(key_lesen());
  std::vector<Bedingungsteil> teile;
  // Negative entries are spared parts and are left out. If only such are there, it counts as
  // nothing picked.
  for (std::size_t i = 0; i < journal.size(); i += 3)
    if (journal[i] > 0) teile.push_back({journal[i], journal[i + 1], static_cast<Stellen>(journal[i + 2])});
  if (teile.empty()) return ablehnen("es ist nichts zum Loeschen ausgewaehlt");
  // The parts were copied out of the journal before, so closing it does not touch them.
  prepost_schliessen();
  randbedingungen_wegnehmen(teile);
  return 1;
}

// ---- Listing

constexpr int dialogrand = 215;
constexpr Text tabelle = "CO_LagerinfoTabelle", beschriftung = "LB_LagerinfoTabelle", liste = "TB_LagerinfoTabelle",
               nummern = "CB_LagerinfoNummer";

constexpr Dialogmodus infomodi[] = {
    {.schluessel = 2320,
     .menue = "MI_LagerungInfo",
     .titel = "Lagerinfo",
     .zeigen = "CO_Lagerinfo_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungLagerungenInfo"},
    {.schluessel = 2420,
     .menue = "MI_KraftInfo",
     .titel = "Kraefte- und Momenteinfo",
     .zeigen = "CO_Lagerinfo_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungKraefteInfo"},
    {.schluessel = 2520,
     .menue = "MI_FlaechenlastInfo",
     .titel = "Flaechenlastinfo",
     .zeigen = "CO_Lagerinfo_Elementauswahl",
     .elementmodi = 511,
     .elementfilter = FILTER_MIT_FLAECHEN,
     .hilfe = "physik/FestigkeitsberechnungFlaechenlastenInfo"},
    {.schluessel = 2550,
     .menue = "MI_SchwerkraftInfo",
     .titel = "Schwerkraftinfo",
     .zeigen = "CO_Lagerinfo_Elementauswahl",
     .elementmodi = 511,
     .elementfilter = FILTER_MIT_GEWICHT,
     .hilfe = "physik/FestigkeitsberechnungSchwerkraftInfo"},
    {.schluessel = 2820,
     .menue = "MI_TemperaturInfo",
     .titel = "Temperaturinfo",
     .zeigen = "CO_Lagerinfo_Knotenauswahl",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungTemperaturenInfo"},
};
// Positions count from the key: key, length, numbers shown, then for supports and forces the
// number of lines, so their nodes begin at 4 and the others at 3. Pressures have pairs of element
// and side, hence the step of 2.
constexpr Vorschau infovorschauen[] = {
    {.key = 2320, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 4, .beschriftung = jedes_bit},
    {.key = 2420, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 4, .beschriftung = jedes_bit},
    {.key = 2520, .farbe = INFO_GEWAEHLT, .liste = seiten_zeigen, .erstes = 3, .schritt = 2, .beschriftung = jedes_bit},
    {.key = 2550, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits},
    {.key = 2820, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 3, .beschriftung = jedes_bit},
};
constexpr Dialogteil infoteile[] = {
    {tabelle, "", 0, 0, 215, 220},
    {beschriftung, tabelle, 10, 0, 205, 20, "Knotennummer Verschiebungen:"},
    {liste, tabelle, 10, 25, 205, 160, "", "die Werte der Lagerungen der ausgewaehlten Knoten werden im Textfeld dargestellt"},
    {nummern, tabelle, 10, 195, 205, 20, "Nummern anzeigen", knotennummern},
    {"CO_Lagerinfo_Knotenauswahl", "", 0, 120, 215, 210},
    {"CO_Lagerinfo_Elementauswahl", "", 0, 120, 215, 210},
};

bool info_oeffnen(Text) {
  const Lastart& art = lastart();
  kwTextbox_Zeilen_loeschen(liste, 1, textende);
  const Text spalten = physik_sprache(art.liste);
  // With a width of 215, a heading of 200 begins at 10, one of 210 at 5, and one of 230 at 0. The
  // label is then given all the room to the right of that.
  const int x = std::clamp(dialogrand - kwTextbreite(spalten), 0, 10);  // the longest ones begin further left
  kwLabel_Abmessungen_setzen(beschriftung, x, 0, dialogrand - x, 20);
  kwLabel_Text_setzen(beschriftung, spalten);
  kwTooltip_Text_setzen("TP_LagerinfoTabelle", physik_sprache(art.listentext));
  kwTooltip_Text_setzen("TP_LagerinfoNummer", physik_sprache(art.nummerntext));
  return true;
}

// Whether a later support in the same direction takes the place of this one at any time.
bool ersetzt(const Zeile& spaeter, const Zeile& z) {
  // A later support without a curve replaces any earlier one, one with a curve only those with the
  // same curve. If load cases are not kept apart, the later one always wins.
  return !lastfaelle_getrennt() || spaeter.kurve == 0 || spaeter.kurve == z.kurve;
}

// Node by node, in the order in which the model names them, and direction by direction. Of two supports in one direction the
// later one holds, in its load case if it has one; forces add up, so all are listed.
void nach_knoten_ordnen(Zeilen& zeilen, bool letzte_gilt) {
  // The rank is the order of first appearance, not the node number; 0 means not seen yet. If nodes
  // 8, 3, 8 appear, 8 gets rank 1 and 3 gets rank 2.
  std::vector<int> rang(static_cast<std::size_t>(knoten_anzahl()) + 1);
  int knoten = 0;
  for (const Zeile& z : zeilen)
    if (int& r = rang[z.ziel]; !r) r = ++knoten;
  const auto ort = [&](const Zeile& z) { return std::pair{rang[z.ziel], z.stelle}; };
  // Must be stable: lines at the same place keep the order of their conditions, and the step below
  // relies on that to know which is later.
  std::ranges::stable_sort(zeilen, {}, ort);
  if (!letzte_gilt) return;
  Zeilen geltende;
  for (const Zeile& z : zeilen) {
    // Goes back to the first kept line of the same node and direction. Those that z replaces are
    // taken out, then z is added. With load cases apart, curves 0, 3, 3 leave 0 and the second 3;
    // a further one without a curve would leave only itself. A cylinder has place 6 and so never
    // displaces an ordinary support.
    auto hier = geltende.end();
    while (hier != geltende.begin() && ort(hier[-1]) == ort(z)) --hier;
    geltende.erase(std::remove_if(hier, geltende.end(), [&z](const Zeile& alt) { return ersetzt(z, alt); }), geltende.end());
    geltende.push_back(z);
  }
  zeilen = std::move(geltende);
}

Zeilen zeilen_bestimmen(const Lastart& art) {
  Zeilen zeilen;
  bedingungen_besuchen(art, [&](int i, int ziel) {
    // A condition may add several lines or none, so the start is kept to give the curve to just
    // the new ones.
    const std::size_t erste = zeilen.size();
    art.auflisten(randbedingungen_lesen(i), ziel, zeilen);
    const int kurve = randbedingungen_lesen(i)[RW_AMPLITUDE];
    for (Zeile& z : std::span(zeilen).subspan(erste)) {
      z.kurve = kurve;
      if (kurve) z.text += std::string(physik_sprache(", Funktion: ")) + std::string(amplitudenname(kurve));
    }
  });
  // Pressures, gravity and temperatures stay in the order of their conditions.
  if (art.anzeige & (ZEIGE_LAGER | ZEIGE_PUNKTLASTEN)) nach_knoten_ordnen(zeilen, art.anzeige == ZEIGE_LAGER);
  return zeilen;
}

// Those at nodes tell their lines, since a node stands once for all of its own.
bool zaehlt_zeilen(const Lastart& art) { return art.anzeige & (ZEIGE_LAGER | ZEIGE_PUNKTLASTEN); }

int auflisten() {
  const Lastart& art = lastart();
  const Zeilen zeilen = zeilen_bestimmen(art);
  auswahl_beenden();
  // No entry is made for an empty result, so that each undo has lines of its own to remove.
  if (zeilen.empty()) return 0;
  std::vector<int> eintrag = {kwCheckbutton_Checkbox_lesen(nummern)};
  if (zaehlt_zeilen(art)) eintrag.push_back(static_cast<int>(zeilen.size()));
  for (const Zeile& z : zeilen) {
    const int nummer = knotenauswahltyp ? knotennummer_lesen(z.ziel) : elementnummer_lesen(z.ziel);
    kwTextbox_Zeile_einfuegen(liste, textende, std::to_string(nummer) + z.text);
    // The lines are ordered by node, so comparing with the last entry is enough to name a node
    // once. The test for size 2 is needed because the last number is then still the line count:
    // with 12 lines and node 12 first, that node would be missing.
    if (!zaehlt_zeilen(art) || eintrag.size() == 2 || eintrag.back() != z.ziel) eintrag.push_back(z.ziel);
    if (art.anzeige == ZEIGE_FLAECHENLASTEN) eintrag.push_back(z.stelle);
  }
  journal_eintragen(art.info, eintrag);
  kwTextbox_Update(liste);
  return 0;
}

// Takes back the last listing. The number of lines must be found from its entry, so the entry is
// removed last, after the text.
int zuruecknehmen() {
  if (!prepost_anzahl()) return 0;
  const Lastart& art = lastart();
  const int* werte = prepost_lesen(prepost_anzahl()) + 1;
  // Supports and forces have their line count stored. For the others it follows from the length
  // less the check box: 7 numbers are 3 pressures, as (7 - 1) / 2, while 4 numbers are 3 elements
  // or nodes.
  const int zeilen = zaehlt_zeilen(art) ? werte[2] : (werte[0] - 1) / (art.anzeige == ZEIGE_FLAECHENLASTEN ? 2 : 1);
  kwTextbox_Zeilen_loeschen(liste, kwTextbox_Zeilenanzahl(liste) - zeilen + 1, textende);
  kwTextbox_Update(liste);
  letzter_preposteintrag_loeschen();
  return 0;
}

// Returns -1 for events that are not dealt with here.
int info_auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) return auflisten();
  return ereignis == RUECKGAENGIG ? zuruecknehmen() : -1;
}

// ---- Symbols

void ein_ausblenden(int art) {
  // Showing a kind also turns on the bit for symbols as a whole, or it could stay unseen. Hiding
  // clears the bit of the kind alone, so the other kinds keep their state.
  const int gezeigt = Randbedingungen_lesen();
  Randbedingungen_schreiben(gezeigt & art ? gezeigt & ~art : gezeigt | art | ZEIGE_SYMBOLE);
  viewer_zeichnen(1);
}
constexpr Befehl symbolbefehle[] = {{"MI_LagerungEinAusblenden", ein_ausblenden, ZEIGE_LAGER},
                                    {"MI_KraftEinAusblenden", ein_ausblenden, ZEIGE_PUNKTLASTEN},
                                    {"MI_FlaechenlastEinAusblenden", ein_ausblenden, ZEIGE_FLAECHENLASTEN},
                                    {"MI_SchwerkraftEinAusblenden", ein_ausblenden, ZEIGE_SCHWERKRAFT},
                                    {"MI_TemperaturEinAusblenden", ein_ausblenden, ZEIGE_TEMPERATUREN}};

}  // namespace

extern const Dialog dialog_lastloeschen = {.name = "Lagerloeschen",
                                           .auswerten = loeschen_auswerten,
                                           .oeffnen = loeschen_oeffnen,
                                           .modi = loeschmodi,
                                           .teile = loeschteile,
                                           .merkmale = SEITEN_WAEHLEN | NUR_ANSICHT | MIT_ZWISCHENKNOTEN | AUSWAHL_HAT_WERTE,
                                           .sprache = physik_sprache,
                                           .vorschauen = loeschvorschauen};
extern const Dialog dialog_lastinfo = {.name = "Lagerinfo",
                                       .auswerten = info_auswerten,
                                       .oeffnen = info_oeffnen,
                                       .modi = infomodi,
                                       .teile = infoteile,
                                       .merkmale = MIT_ZWISCHENKNOTEN,
                                       .sprache = physik_sprache,
                                       .vorschauen = infovorschauen};
// The span only points at the table, which lives as long as the program does.
extern const std::span<const Befehl> befehle_lastsymbole = symbolbefehle;

}  // namespace korvex
