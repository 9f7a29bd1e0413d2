// Nodes get other coordinates or numbers, or move along with the levers of a mechanism.
//
//   journal   {12000, .., 1, node, number, ...}        {12000, .., 2, node, x, y, z, ...}
//             {12010, ..}                              a solved mechanism: dialogs/knotenkinematik.h
//
// Each pick goes on from what the ones before it are about to do, and OK does all of it in this order.
#include <algorithm>

#include "dialogs/eingabewert.h"
#include "dialogs/knotenkinematik.h"
#include "editing/mitbewegung.h"
#include "editing/nahtanpassung.h"
#include "graphics/eintragsformen.h"
#include "graphics/formelwerte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/hilfe.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Gives existing nodes new coordinates or numbers, or takes node sets along with a solved
// mechanism. auswerten sends picks to nummern_aufnehmen or orte_aufnehmen and the transformation
// button to transformieren, and these change nothing but the journal. What a new pick starts from
// comes from kuenftige_werte, which plays the journal onto the nodes for a moment and then
// restores them. On OK uebernehmen plays the same journal for good, so a later pick sees just what
// OK will do.
constexpr int MODIFIKATION = 12000;
enum { LAYOUT = 11, SET_GEWAEHLT = 21, TRANSFORMATION = 22 };
enum { NEUE_NUMMERN = 1, NEUE_ORTE = 2 };  // first value of a record

constexpr Text box = "CX_KnotenmodifizierenAuswahl", koordinaten = "CO_KnotenmodifizierenKoordinaten",
               nummer = "CO_KnotenmodifizierenNummer", kinematik = "CO_KnotenmodifizierenKinematik",
               nummerneingabe = "EY_KnotenmodifizierenNummer", startwerte = "TB_KnotenmodifizierenStartwerte",
               bedingungen = "TB_KnotenmodifizierenZwangsbedingungen", systeme = "TB_KnotenmodifizierenKoordinatensystem",
               setbox = "CX_KnotenmodifizierenKnotenset", endwerte = "CB_KnotenmodifizierenEndwerte",
               transformation = "BT_KnotenmodifizierenKinematik", set_waehlen = "Knotenset waehlen";
constexpr Text ortseingaben[] = {"EY_KnotenmodifizierenXWert", "EY_KnotenmodifizierenYWert", "EY_KnotenmodifizierenZWert"};
constexpr Text ebenen[] = {"RB_KnotenmodifizierenXYEbene", "RB_KnotenmodifizierenYZEbene", "RB_KnotenmodifizierenZXEbene"};

constexpr Dialogmodus modus(int schluessel, Text auswahl, Text zeigen, int knotenmodi) {
  return {.schluessel = schluessel,
          .menue = "MI_KnotenModifizieren",
          .auswahl = auswahl,
          .titel = "Knoten modifizieren",
          .speichern = "Aenderung speichern",
          .zeigen = zeigen,
          .knotenmodi = knotenmodi,
          .hilfe = schluessel == KNOTENKINEMATIK ? startseite : Text{}};
}
// The first two uses share one key, so their entries are told apart by the first value of the
// record, not by the key. The mechanism works on whole sets and has no node selection, hence its
// 0.
constexpr Dialogmodus modi[] = {
    modus(MODIFIKATION, "Knotenkoordinaten", "CO_KnotenmodifizierenKoordinaten CO_Knotenmodifizieren_Knotenauswahl", 255),
    modus(MODIFIKATION, "Knotennummer", "CO_KnotenmodifizierenNummer CO_Knotenmodifizieren_Knotenauswahl", 255),
    modus(KNOTENKINEMATIK, "Knotenkinematik", "CO_KnotenmodifizierenKinematik CO_Knotenmodifizieren_NurUndo", 0)};
constexpr Vorschau vorschauen[] = {{.key = MODIFIKATION, .form = knotenverlegung_zeichnen},
                                   {.key = KNOTENKINEMATIK, .form = knotenkinematik_zeichnen}};
constexpr Dialogteil teile[] = {
    {"CO_KnotenmodifizierenAuswahl", "", 0, 0, 215, 30},
    {box, "CO_KnotenmodifizierenAuswahl", 10, 5, 204, 20, "Knotenkoordinaten"},
    {"CI_KnotenmodifizierenKoordinaten", box, 0, 0, 0, 0, "Knotenkoordinaten"},
    {"CI_KnotenmodifizierenNummer", box, 0, 0, 0, 0, "Knotennummer"},
    {"CI_KnotenmodifizierenKinematik", box, 0, 0, 0, 0, "Knotenkinematik"},
    {koordinaten, "", 0, 0, 215, 150},
    {"LB_KnotenmodifizierenXWert", koordinaten, 10, 0, 200, 20, "x-Koordinate:"},
    {ortseingaben[0], koordinaten, 90, 25, 124, 20, "",
     "ist ein Wert eingetragen, wird dieser den x-Koordinaten der ausgewaehlten Knoten zugewiesen"},
    {"LB_KnotenmodifizierenYWert", koordinaten, 10, 50, 200, 20, "y-Koordinate:"},
    {ortseingaben[1], koordinaten, 90, 75, 124, 20, "",
     "ist ein Wert eingetragen, wird dieser den y-Koordinaten der ausgewaehlten Knoten zugewiesen"},
    {"LB_KnotenmodifizierenZWert", koordinaten, 10, 100, 200, 20, "z-Koordinate:"},
    {ortseingaben[2], koordinaten, 90, 125, 124, 20, "",
     "ist ein Wert eingetragen, wird dieser den z-Koordinaten der ausgewaehlten Knoten zugewiesen"},
    {nummer, "", 0, 0, 215, 50},
    {"LB_KnotenmodifizierenNummer", nummer, 10, 0, 200, 20, "erste Knotennummer:"},
    {nummerneingabe, nummer, 90, 25, 124, 20, "",
     "die ausgewaehlten Knoten werden fortlaufend nummeriert, die angegebene Knotennummer ist die erste vergebene",
     EINGABE_NUMMER},
    {kinematik, "", 0, 0, 225, 540},
    {"LB_KnotenmodifizierenStartwerte", kinematik, 10, 0, 215, 20, "Startwerte der Bezugskoordinaten:"},
    {startwerte, kinematik, 90, 25, 124, 80, "", "", EINGABE_FREI},
    {"LB_KnotenmodifizierenZwangsbedingungen", kinematik, 10, 125, 200, 20, "Zwangsbedingungen:"},
    {bedingungen, kinematik, 10, 150, 204, 80, "", "", EINGABE_FREI},
    {"LB_KnotenmodifizierenKnotenset", kinematik, 10, 250, 200, 20, "Knotenset hinzufuegen:"},
    {setbox, kinematik, 10, 275, 205, 20, set_waehlen},
    {"LB_KnotenmodifizierenKoordinatensystem", kinematik, 10, 300, 200, 20, "Bezugskoordinatenssystem:"},
    {systeme, kinematik, 10, 325, 204, 80, "", "", EINGABE_FREI},
    {"LB_KnotenmodifizierenTransformationsebene", kinematik, 10, 425, 200, 20, "Transformationsebene:"},
    {ebenen[0], kinematik, 10, 450, 50, 20, "xy", "", 0, ANGEKREUZT},
    {ebenen[1], kinematik, 80, 450, 50, 20, "yz"},
    {ebenen[2], kinematik, 150, 450, 50, 20, "zx"},
    {endwerte, kinematik, 10, 480, 215, 20, "Start- durch Endwert ersetzen", "", 0, GILT_BEI_OK},
    {transformation, kinematik, 10, 510, 204, 20, "Transformation", "", BUTTON_WEISS},
    {"CO_Knotenmodifizieren_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Knotenmodifizieren_Knotenauswahl", "", 0, 0, 215, 200},
    {"CO_Knotenmodifizieren_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{box, LAYOUT}, {setbox, SET_GEWAEHLT}, {transformation, TRANSFORMATION, true}};

// ---- What OK does

void anwenden(int art, std::span<const int> werte) {
  // werte comes without the kind. The numbers {5, 100, 6, 101} give node 5 the number 100 and node
  // 6 the number 101. Since art stands in the loop conditions, only the loop that fits the record
  // runs.
  for (std::size_t i = 0; art == NEUE_NUMMERN && i < werte.size(); i += 2) knotennummer_modifizieren(werte[i], werte[i + 1]);
  for (std::size_t i = 0; art == NEUE_ORTE && i < werte.size(); i += 4)
    for (std::size_t c = 0; c < 3; ++c) knotenkoordinaten(werte[i])[c] = integer2float(werte[i + 1 + c]);
}

// Entries count from 1 and are played from the oldest to the newest, so the last one wins where
// two concern the same node. Entries with other keys are passed over.
void journal_anwenden() {
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    // The + 1 steps over the key, so that zaehlinhalt begins at the count. The first value is read
    // unchecked below, so each MODIFIKATION record must at least hold its kind.
    const std::span<const int> werte = zaehlinhalt(prepost_lesen(i) + 1);
    if (prepostkey(i) == MODIFIKATION) anwenden(werte[0], werte.subspan(1));
    if (prepostkey(i) == KNOTENKINEMATIK) kinematik_anwenden(werte);
  }
}

// A value of each node as it will be after OK; index 0 is none.
template <class Lesen>
auto kuenftige_werte(Lesen lesen) {
  std::vector<int> woerter;
  // knotenfeld[0] tells how many words follow it, hence the + 1 for the word itself. Without
  // journal entries nothing will change, so nothing is saved and the copy back writes nothing.
  if (prepost_anzahl()) woerter.assign(knotenfeld, knotenfeld + knotenfeld[0] + 1);
  // This changes the real nodes until the copy below undoes it. The values must be read in
  // between, and whatever the journal changes must lie in knotenfeld, as nothing else is restored.
  // The function must not be left early from here on.
  journal_anwenden();
  std::vector<decltype(lesen(1))> werte(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) werte[k] = lesen(k);
  std::ranges::copy(woerter, knotenfeld);
  return werte;
}

// ---- Numbers

void naechste_nummer_zeigen(long long naechste) {
  kwEntry_Text_setzen(nummerneingabe, std::to_string(naechste));
  kwEntry_Update(nummerneingabe);
}

int nummern_aufnehmen(const std::vector<int>& gewaehlt) {
  int erste = 0;
  // 0 stands for an empty field and a negative result for an unreadable one, which is refused
  // further down together with numbers below 1.
  const int gelesen = nummern_lesen(nummerneingabe, {&erste, 1});
  if (gelesen == 0) return ablehnen("es muss eine erste Knotennummer angegeben werden");
  std::vector<int> vergebene = kuenftige_werte(knotennummer_lesen);
  for (const int k : gewaehlt) vergebene[k] = 0;  // theirs become free
  // The numbers count as taken as they will be after OK, so two picks in a row can't be given the
  // same ones. A first number of 0 or less gives an empty list and ends in the refusal below,
  // which also keeps freie.back() from being called on an empty list.
  const std::vector<int> freie = erste > 0 ? freie_nummern(erste, gewaehlt.size(), vergebene) : std::vector<int>{};
  if (gelesen < 0 || freie.empty()) return ablehnen("die Knotennummer muss groesser null sein");
  std::vector<int> werte = {NEUE_NUMMERN};
  // The record names nodes by their index, not by their number, so an earlier renumbering in the
  // journal doesn't disturb it.
  for (std::size_t i = 0; i < gewaehlt.size(); ++i) werte.insert(werte.end(), {gewaehlt[i], freie[i]});
  journal_eintragen(MODIFIKATION, werte);
  // If 105 was the last number given, the field now offers 106. The sum is formed as long long,
  // since the greatest int plus one would overflow.
  naechste_nummer_zeigen(freie.back() + 1LL);
  return 0;
}

// Whoever takes numbers back can give them once more.
int zuruecknehmen() {
  const int* letzter = prepost_anzahl() ? prepost_lesen(prepost_anzahl()) : nullptr;
  // In {12000, .., 1, 8, 100, 9, 101} place 4 holds 100, the first number that was really given.
  // It has to be read while the entry still stands; taking it back is not done here, hence the -1.
  if (letzter && letzter[0] == MODIFIKATION && letzter[2] == NEUE_NUMMERN) naechste_nummer_zeigen(letzter[4]);
  return -1;
}

// ---- Coordinates

// What an entry gives a coordinate: a value, or a formula of the place at which the node stands.
struct Vorgabe {
  // Trimmed and without the leading '='. If it is empty and formel is false, the coordinate stays
  // as it is.
  std::string text;
  bool formel = false;
  // Counts only if text is not empty and formel is false.
  float wert = 0;
};

// False when there is no value.
bool verlegen(std::span<const Vorgabe> vorgaben, Vektor& ort) {
  // Place 0 is a filler, so that x, y and z stand at 1 to 3. The formulas read from here and write
  // to neu, so all of them see the old place: at (2, 3, 4) with 10 typed for x, a formula for y
  // still reckons with x = 2.
  const float werte[] = {0, static_cast<float>(ort.x), static_cast<float>(ort.y), static_cast<float>(ort.z)};
  float neu[] = {werte[1], werte[2], werte[3]};
  for (std::size_t i = 0; i < 3; ++i) {
    if (!vorgaben[i].formel)
      neu[i] = vorgaben[i].text.empty() ? neu[i] : vorgaben[i].wert;
    else if (viewer_analytische_funktion_auswerten(FORMEL_ORT, werte, vorgaben[i].text, neu + i) || !std::isfinite(neu[i]))
      return false;
  }
  // Written only when all three coordinates are there, so a formula that fails or gives no finite
  // value leaves ort untouched.
  ort = vektor(neu);
  return true;
}

// Stands beside the 1 of the picked nodes. Both count as moved, so nodes taken along enter the
// record like picked ones.
constexpr char GEHT_MIT = 2;

// A node in the middle of an edge that was not picked moves by the mean of its two ends, or the edge would fold.
void kantenmitten_mitnehmen(std::vector<Vektor>& orte, std::vector<char>& bewegt) {
  // Without an element that has nodes on its edges there is nothing to take along, and playing the
  // journal once more is spared. The sign of the type plays no part here.
  if (!ersten_suchen(element_anzahl(), [](int e) { return hat_kantenmitten(std::abs(elementtyp_lesen(e))); })) return;
  // orte already holds the new places of the picked nodes, so the old ones are fetched again. Both
  // come from the same journal, and their difference is the motion of this pick alone.
  const std::vector<Vektor> vorher = kuenftige_werte(knotenort);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int *knoten = elementknoten_lesen(e), typ = std::abs(elementtyp_lesen(e));
    if (!hat_kantenmitten(typ)) continue;
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(typ)) {
      const auto m = static_cast<std::size_t>(knoten[mitte]), a = static_cast<std::size_t>(knoten[ecke1]),
                 b = static_cast<std::size_t>(knoten[ecke2]);
      // A picked middle keeps the place it was given, and an edge shared by several elements is
      // worked out once. One moved end is enough.
      if (bewegt[m] || !(bewegt[a] || bewegt[b])) continue;
      // The middle is shifted, not put halfway, so a curved edge keeps its bulge. With ends at 0
      // and 10 and the middle at 5.2, moving the second end to 14 gives 5.2 + 0.5 * (0 + 4) = 7.2.
      orte[m] = vorher[m] + 0.5 * (orte[a] - vorher[a] + orte[b] - vorher[b]);
      bewegt[m] = GEHT_MIT;
    }
  }
}

int orte_aufnehmen(const std::vector<int>& gewaehlt) {
  Vorgabe vorgaben[3];
  for (std::size_t i = 0; i < 3; ++i) {
    Vorgabe& v = vorgaben[i];
    v.text = gekuerzt(text_lesen(ortseingaben[i]));
    v.formel = v.text.starts_with('=');
    if (v.formel) v.text.erase(0, 1);
    if (v.formel && !formel_zulassen(v.text)) return 0;
    // Only a negative result is refused, so an empty field passes and leaves its coordinate alone.
    if (!v.formel && zahlen_lesen(ortseingaben[i], {&v.wert, 1}) < 0)
      return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
  }
  if (std::ranges::all_of(vorgaben, [](const Vorgabe& v) { return v.text.empty() && !v.formel; }))
    return ablehnen("mindestens eine Koordinate muss angegeben werden");
  std::vector<Vektor> orte = kuenftige_werte(knotenort);
  std::vector<char> bewegt(orte.size());
  for (const int k : gewaehlt) {
    // One node without a value refuses the whole pick. Until the journal entry only local copies
    // have changed, so nothing has to be undone.
    if (!verlegen(vorgaben, orte[k])) return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
    bewegt[k] = 1;
  }
  kantenmitten_mitnehmen(orte, bewegt);
  std::vector<int> werte = {NEUE_ORTE};
  // Four words for each moved node and one for the kind: three nodes need 13. Counted after
  // kantenmitten_mitnehmen, so that the middles are included.
  werte.reserve(4 * static_cast<std::size_t>(std::ranges::count_if(bewegt, [](char b) { return b != 0; })) + 1);
  for (std::size_t k = 1; k < orte.size(); ++k) {
    if (!bewegt[k]) continue;
    float xyz[3];
    ablegen(orte[k], xyz);
    // Finished places are recorded, not formulas or shifts, so playing the entry several times
    // gives the same result.
    werte.insert(werte.end(), {static_cast<int>(k), float2integer(xyz[0]), float2integer(xyz[1]), float2integer(xyz[2])});
  }
  journal_eintragen(MODIFIKATION, werte);
  return 0;
}

// ---- The mechanism

std::vector<std::string> zeilen_lesen(Text textbox) {
  std::vector<std::string> zeilen;
  for (int i = 1; i <= kwTextbox_Zeilenanzahl(textbox); ++i) {
    // Emptied for each line, so nothing of the line before can remain in it.
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen(textbox, i, zeile);
    // Blank lines are dropped; the others keep their spaces.
    if (!gekuerzt(zeile).empty()) zeilen.emplace_back(zeile);
  }
  return zeilen;
}

// The last one first, so that the box begins with the first one.
void zeilen_schreiben(Text textbox, const std::vector<std::string>& zeilen) {
  kwTextbox_Zeilen_loeschen(textbox, 1, textende);
  for (std::size_t i = zeilen.size(); i > 0; --i) kwTextbox_Zeile_einfuegen(textbox, 1, zeilen[i - 1]);
  kwTextbox_Update(textbox);
}

void kinematik_anordnen() {
  const Kinematikeingabe beispiel = kinematikbeispiel();
  // Each box gets the example only if it is empty, so lines the user has typed survive a change of
  // use.
  if (zeilen_lesen(startwerte).empty()) zeilen_schreiben(startwerte, beispiel.startwerte);
  if (zeilen_lesen(bedingungen).empty()) zeilen_schreiben(bedingungen, beispiel.bedingungen);
  if (zeilen_lesen(systeme).empty()) zeilen_schreiben(systeme, beispiel.systeme);
  // The list is rebuilt from the present sets each time; without the deletion every name would be
  // added again.
  kwElementtoechter_loeschen(setbox);
  for (int s = 1; s <= knotenset_anzahl(); ++s) boxzeile_anlegen(setbox, knotensetname(s));
  kwCombobox_Text_setzen(setbox, knoten_sprache(set_waehlen));
}

int set_hinzufuegen() {
  // A text that names no set, such as the prompt itself, adds nothing. Only the name is put at the
  // end, and the two points of the frame are left to the user.
  if (knotensetnummer_bestimmen(text_lesen(setbox))) kwTextbox_Zeile_einfuegen(systeme, textende, text_lesen(setbox));
  kwCombobox_Text_setzen(setbox, knoten_sprache(set_waehlen));
  kwCombobox_Update(setbox);
  kwTextbox_Update(systeme);
  return 0;
}

// A new solution takes the place of the last one.
int transformieren() {
  // The plane starts as EBENE_XY, and the loop below moves on until it meets a marked button. It
  // stops at EBENE_ZX without asking, so that plane holds when neither of the first two is marked.
  Kinematikeingabe eingabe = {zeilen_lesen(startwerte), zeilen_lesen(bedingungen), zeilen_lesen(systeme)};
  while (eingabe.ebene < EBENE_ZX && !kwRadiobutton_Markierung_lesen(ebenen[eingabe.ebene - 1])) ++eingabe.ebene;
  std::vector<int> eintrag;
  if (const Text grund = kinematik_berechnen(eingabe, eintrag); !grund.empty()) return ablehnen(grund);
  // The old solution goes only once the new one has been found and has something to record, so a
  // refusal leaves the journal as it was. Only the last entry is replaced; a mechanism with a
  // later change on top stays and is played before the new one.
  if (!eintrag.empty() && prepost_anzahl() && prepostkey(prepost_anzahl()) == KNOTENKINEMATIK) letzter_preposteintrag_loeschen();
  journal_eintragen(KNOTENKINEMATIK, eintrag);
  return 0;
}

// ---- Events

int uebernehmen() {
  // Must come before the journal is played, since axes and seams are adjusted by comparing with
  // the old places.
  const Nahtstand vorher = nahtstand_bestimmen();
  journal_anwenden();
  // Two separate initialisers, so the seams are renewed even if an axis could not follow.
  const bool achsen_folgen = achsen_mitnehmen(vorher.orte), alle_gebunden = naehte_erneuern(vorher);
  bool umnummeriert = false;
  std::vector<std::string> geloest;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const std::span<const int> werte = zaehlinhalt(prepost_lesen(i) + 1);
    umnummeriert |= prepostkey(i) == MODIFIKATION && werte[0] == NEUE_NUMMERN;
    // With several mechanisms in the journal the last one supplies the end values.
    if (prepostkey(i) == KNOTENKINEMATIK) geloest = kinematik_endwerte(werte);
  }
  if (!geloest.empty() && kwCheckbutton_Checkbox_lesen(endwerte)) zeilen_schreiben(startwerte, geloest);
  if (umnummeriert) ergebnisse_schliessen_nach_umnummerierung();
  // By now the changes are made. These two messages only report what did not follow, and the
  // result stays 1.
  if (!alle_gebunden) ablehnen("geklebte Knoten liegen auf keiner Flaeche mehr: sie sind jetzt lose");
  if (!achsen_folgen) ablehnen("die Achse einer zylindrischen Lagerung ist geblieben, wo sie war");
  return 1;
}

bool anordnen(Text = {}) {
  // Runs on opening and on each change of use, so a value typed for one use can't slip into
  // another.
  for (const Text eingabe : {nummerneingabe, ortseingaben[0], ortseingaben[1], ortseingaben[2]}) kwEntry_Text_setzen(eingabe, "");
  if (key_lesen() == KNOTENKINEMATIK) kinematik_anordnen();
  return true;
}

int aufnehmen() {
  const std::vector<int> gewaehlt = knoten_uebernehmen();
  // The box holds the translated text, so the name is translated before comparing.
  return text_lesen(box) == knoten_sprache("Knotennummer") ? nummern_aufnehmen(gewaehlt) : orte_aufnehmen(gewaehlt);
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // anordnen gives true, so the result is 0, which sets the event apart from the -1 of unhandled
    // ones.
    case LAYOUT: return anordnen() - 1;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case SET_GEWAEHLT: return set_hinzufuegen();
    case TRANSFORMATION: return transformieren();
    case RUECKGAENGIG: return zuruecknehmen();
    case OK: return uebernehmen();
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_knotenmodifizieren = {.name = "Knotenmodifizieren",
                                                 .auswerten = auswerten,
                                                 .oeffnen = anordnen,
                                                 .modi = modi,
                                                 .teile = teile,
                                                 .steuerungen = steuerungen,
                                                 .modusbox = box,
                                                 .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                                 .sprache = knoten_sprache,
                                                 .vorschauen = vorschauen,
                                                 .hilfe = "knoten/KnotenModifizieren"};

}  // namespace korvex
