/*
 * Carries dialogs that enter boundary conditions, from the pick to the stored record. Each pick
 * goes into the journal, and beside it is kept what the dialog showed at that moment. From the
 * journal the conditions are formed again whenever needed and compared with those of the model,
 * which yields the lines on what is replaced and what stays. At OK, entries changed since the last
 * pick can be applied to the picks that shared its entries, by making these once more.
 * bedingungen_auswerten receives the events and calls the functions of the dialog; the curve box
 * and its flag are shared by all steps.
 */
#include "dialogs/bedingungseingabe.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>

#include "dialogs/eingabewert.h"
#include "dialogs/funktionswahl.h"
#include "graphics/eintragsbilder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/text.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/zeichnen.h"
#include "viewer/auswahltafel.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The values at one node, in the order of their first degree of freedom.
struct Gruppe {
  // Bit i stands for the entry i of the dialog.
  int maske;
  float wert;
};

// With `gemeinsam` equal values share a group: the entries 0, blank, 0, 5 give mask 5 with 0 and
// mask 8 with 5. Without it each value has a group of its own, and so a mask of one bit. After
// false the groups are incomplete and not to be used.
bool werte_gruppieren(std::span<const Eingabewert> werte, const float* xyz, bool gemeinsam, std::vector<Gruppe>& gruppen) {
  gruppen.clear();
  for (std::size_t i = 0; i < werte.size(); ++i) {
    float wert;
    if (werte[i].leer) continue;
    if (!wert_an(werte[i], xyz, &wert)) return false;
    const auto gleiche = gemeinsam ? std::ranges::find(gruppen, wert, &Gruppe::wert) : gruppen.end();
    if (gleiche == gruppen.end())
      gruppen.push_back({1 << i, wert});
    else
      gleiche->maske |= 1 << i;
  }
  return true;
}

Abgleich abgleichen(const Bedingungstafel& tafel, std::span<const int> neu) {
  Abgleich a = randbedingungen_abgleichen(neu);
  // With the box ticked the new conditions come on top: nothing ends, what would have given way
  // stays, and no old curve is there to be taken over. `weichen` has to be copied before it is
  // cleared.
  if (tafel.zusaetzlich.empty() || !kwCheckbutton_Checkbox_lesen(tafel.zusaetzlich)) return a;
  a.neue.assign(neu.begin(), neu.end());
  a.bleiben.insert(a.bleiben.end(), a.weichen.begin(), a.weichen.end());
  a.weichen.clear(), a.endende.clear(), a.kurven.clear();
  return a;
}

// Those of the picks that count.
template <class Zaehlt>
std::vector<int> bedingungen_sammeln(const Bedingungstafel& tafel, Zaehlt zaehlt) {
  // The conditions keep the order of the journal, which eingaben_genuegen relies on when it
  // compares two such lists.
  std::vector<int> alle;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (!zaehlt(i)) continue;
    const std::vector<int> neu = tafel.bedingungen(prepostkey(i), zaehlinhalt(prepost_lesen(i) + 1));
    alle.insert(alle.end(), neu.begin(), neu.end());
  }
  return alle;
}

// What each pick was made with, by the state of the journal. A curve that came with the pick is no entry.
struct Auswahlstand {
  int schluessel = 0;
  // By place among the parts of the dialog, so a state can be read only while the dialog it was
  // taken in is open.
  std::vector<std::string> eingaben;
  int kurve = 0;  // that the box shows behind it
};
std::map<std::int64_t, Auswahlstand> auswahlen;
// Creates a blank state where none has been kept.
Auswahlstand& auswahlstand(int eintrag) { return auswahlen[prepost_stand(eintrag)]; }

std::vector<std::string> eingaben_lesen(Text funktion) {
  std::vector<std::string> stand = teilestand();
  const std::span<const Dialogteil> teile = offener_dialog()->teile;
  // A curve that the program put into the box is blanked. Otherwise picks with the same entries
  // would count as different just because they replaced conditions with different curves.
  for (std::size_t i = 0; i < teile.size(); ++i)
    if (teile[i].name == funktion && !funktionswahl.vom_benutzer) stand[i].clear();
  return stand;
}

// The picks that had the entries of the last one: the first of them.
int erste_gleiche_auswahl() {
  // Goes back from the last pick as long as key and entries agree: with entries A, B, B, B the
  // result is 2. An empty journal gives 0.
  int i = prepost_anzahl();
  while (i > 1 && prepostkey(i - 1) == prepostkey(i) && auswahlstand(i - 1).eingaben == auswahlstand(i).eingaben) --i;
  return i;
}

void auswahl_markieren(int eintrag) {
  const Vorschau& v = *vorschau_zu(eintrag);
  const Eintrag e = eintrag_lesen(eintrag);
  // The number of a side counts from 1, so side 3 is marked by 1 << 2 = 4. The entry must have a
  // preview, as it is read without a check.
  liste_besuchen(e, v, [&](int i) {
    if (v.liste == knoten_zeigen)
      knoten_markieren(e[i], GEWAEHLT);
    else  // a side is marked by its bit
      element_markieren(e[i], v.liste == seiten_zeigen ? 1 << (e[i + 1] - 1) : +GEWAEHLT);
  });
}

// With the entries of now, and with its own curve unless the user has chosen another one. False: refused.
bool auswahl_wiederholen(int eintrag) {
  const int vorher = prepost_anzahl();
  // While the flag is set, kurve_bestimmen takes the curve from the box and doesn't ask what the
  // pick replaces. It is put back after the evaluation.
  const bool andere_kurve = std::exchange(funktionswahl.vom_benutzer, true);
  if (!andere_kurve) funktion_zeigen(funktionswahl.box, auswahlstand(eintrag).kurve);
  auswahl_markieren(eintrag);
  // The dialog treats the marked nodes or elements like a fresh pick and appends a new journal
  // entry. That the journal has grown is the sign of success, since a refusal leaves it as it was.
  offener_dialog()->auswerten(AUSWAHL);
  funktionswahl.vom_benutzer = andere_kurve;
  return prepost_anzahl() > vorher;
}

// False: refused, and the old picks stay.
bool auswahlen_wiederholen(int erste) {
  // Fixed before the loop, because each repetition makes the journal longer. The old entries
  // remain until all repetitions have succeeded, so a refusal just has to take off what lies
  // beyond this number.
  const int letzte = prepost_anzahl();
  for (int i = erste; i <= letzte; ++i) {
    if (auswahl_wiederholen(i)) continue;
    while (prepost_anzahl() > letzte) letzter_preposteintrag_loeschen();
    return false;
  }
  // Deleting moves the later entries down, so the same index is deleted each time. With three
  // picks and `erste` = 2 the new ones are 4 and 5; two deletions at 2 make them 2 and 3.
  for (int i = erste; i <= letzte; ++i) preposteintrag_loeschen(erste);
  return true;
}

// The curve of what is picked: that of the conditions which the pick replaces, or else what the box shows. What the user has
// chosen there always holds. -1: it isn't clear.
int kurve_bestimmen(const Bedingungstafel& tafel, std::span<const int> bedingungen) {
  if (funktionswahl.vom_benutzer) return funktion_lesen(tafel.funktion);
  const std::set<int> kurven = abgleichen(tafel, bedingungen).kurven;
  if (kurven.empty()) return funktion_lesen(tafel.funktion);
  // One curve is taken over. Several show as 0, no curve: the first time that ends in a refusal,
  // but the set is remembered, and the next pick that meets the same set goes through with 0.
  const int kurve = kurven.size() == 1 ? *kurven.begin() : 0;
  funktion_zeigen(tafel.funktion, kurve);
  if (kurven.size() == 1 || kurven == funktionswahl.gemeldete) return kurve;
  funktionswahl.gemeldete = kurven;
  ablehnen(
      "hier gelten mehrere Funktionsverlaeufe, die eine Eingabe ohne Funktion alle ersetzt. Entweder einen "
      "Funktionsverlauf waehlen oder die Auswahl wiederholen");
  return -1;
}

// The box goes on with the pick that is the last one now. After OK there is none.
void funktion_zuruecknehmen() {
  const int letzte = prepost_anzahl();
  if (!funktionswahl.vom_benutzer) funktion_zeigen(funktionswahl.box, letzte ? auswahlstand(letzte).kurve : 0);
}

// "0" and "0.0" are the same.
bool gleiche_eingabe(const std::string& a, const std::string& b) {
  // A comma counts as a decimal point, so "1,50" equals "1.5". Blank entries and those with a
  // space are no numbers here and have to agree as text.
  const auto zahl = [](std::string text, float* wert) {
    std::ranges::replace(text, ',', '.');
    return text.find(' ') == text.npos && !text.empty() && floatwert_lesen(text, wert) == 0;
  };
  float x = 0, y = 0;
  return a == b || (zahl(a, &x) && zahl(b, &y) && x == y);
}

const std::string& eingegeben(const Auswahlstand& a, Text eingabe) {
  const std::span<const Dialogteil> teile = offener_dialog()->teile;
  // The place of the part in the dialog is the place of its entry in the state. The name must be
  // one of the open dialog's parts.
  return a.eingaben[static_cast<std::size_t>(std::ranges::find(teile, eingabe, &Dialogteil::name) - teile.begin())];
}

bool gleich_eingegeben(const Bedingungstafel& tafel, const Auswahlstand& a, const Auswahlstand& b) {
  return a.schluessel == b.schluessel && (tafel.funktion.empty() || a.kurve == b.kurve) &&
         std::ranges::all_of(tafel.eingaben,
                             [&](Text eingabe) { return gleiche_eingabe(eingegeben(a, eingabe), eingegeben(b, eingabe)); });
}

// 0 where the sides were picked themselves, or none is typed yet.
int getippte_seite(const Bedingungstafel& tafel, const Auswahlstand& a) {
  // A number that can't be read counts as 0 as well.
  int seite = 0;
  return !tafel.seite.empty() && integerwert_lesen(gekuerzt(eingegeben(a, tafel.seite)), &seite) == 0 ? seite : 0;
}

// Whether picks load an element on two typed sides: who corrects the number and picks once more may mean the second one alone.
bool an_zwei_seiten(const Bedingungstafel& tafel) {
  if (tafel.seite.empty()) return false;
  // By element: the side typed for it so far, 0 = none. Element 12 with side 1 and later side 3
  // gives true, with side 1 twice it doesn't. The step must be above 0 where a side can be typed,
  // or the inner loop would not advance.
  std::vector<int> seiten(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const int getippte = getippte_seite(tafel, auswahlstand(i));
    if (!getippte) continue;
    const std::span<const int> werte = zaehlinhalt(prepost_lesen(i) + 1);
    for (std::size_t k = 0; k < werte.size(); k += static_cast<std::size_t>(tafel.schritt)) {
      int& bisherige = seiten[werte[k]];
      if (bisherige && bisherige != getippte) return true;
      bisherige = getippte;
    }
  }
  return false;
}

Auswahlstand gezeigter_stand(const Bedingungstafel& tafel) {
  return {key_lesen(), teilestand(), tafel.funktion.empty() ? 0 : funktion_lesen(tafel.funktion)};
}

// Whether OK has to ask: an entry was changed, and nothing was picked since. Those of another use are meant for what comes next.
bool eingabe_veraltet(const Bedingungstafel& tafel) {
  const int letzte = prepost_anzahl();
  // After a change of key the entries belong to the next pick, and the last one isn't questioned.
  if (!letzte || prepostkey(letzte) != key_lesen()) return false;
  const auto geaendert = [](Text eingabe) { return beruehrt({eingabe}); };
  // That an entry was touched isn't enough: one that was typed back to its old value agrees with
  // the last pick again. The curve counts if the user has set it.
  return ((funktionswahl.vom_benutzer && geaendert(tafel.funktion)) || std::ranges::any_of(tafel.eingaben, geaendert)) &&
         !gleich_eingegeben(tafel, auswahlstand(letzte), gezeigter_stand(tafel));
}

// Whether the dialog still shows what the last pick was made with, and every place gets just that.
bool eingaben_genuegen(const Bedingungstafel& tafel, std::span<const int> neue) {
  const int letzte = prepost_anzahl();
  if (!letzte) return true;
  if (an_zwei_seiten(tafel)) return false;
  const Auswahlstand jetzt = gezeigter_stand(tafel);
  const auto wie_gezeigt = [&](int i) { return gleich_eingegeben(tafel, auswahlstand(i), jetzt); };
  const int seite = getippte_seite(tafel, jetzt);
  // The typed side is compared apart from the other entries, and only if one is typed now.
  if (!wie_gezeigt(letzte) || (seite && seite != getippte_seite(tafel, auswahlstand(letzte)))) return false;
  const bool mehrfach = !tafel.zusaetzlich.empty() && kwCheckbutton_Checkbox_lesen(tafel.zusaetzlich);
  // Ends at the last pick that was made with something else, 0 if there is none. Without such a
  // pick the entries tell all, unless several picks add up at one place.
  int andere = letzte;
  while (andere && wie_gezeigt(andere)) --andere;
  if (!andere && (letzte == 1 || !mehrfach)) return true;
  // Where picks add up the last one alone stands for what is shown, else all that agree with the
  // dialog. If their conditions equal the whole result, the other picks leave no trace in it, and
  // the dialog tells enough.
  const auto zaehlt = [&](int i) { return mehrfach ? i == letzte : wie_gezeigt(i); };
  const std::vector<int> gezeigte = abgleichen(tafel, bedingungen_sammeln(tafel, zaehlt)).neue;
  return std::ranges::equal(neue, gezeigte) || wirken_gleich(neue, gezeigte);
}

// Names of curves may have any length.
std::string passend(std::string text, int breite) {
  // If not even the dots fit they are returned all the same.
  if (kwTextbreite(text) <= breite) return text;
  while (!text.empty() && kwTextbreite(text + "...") > breite) text.pop_back();
  return text + "...";
}

// In as many lines as it takes; a single word stays whole.
std::vector<std::string> umgebrochen(const std::string& text, int breite) {
  // Begins with one blank line, so a blank text gives one line too. The first word of a line is
  // taken whatever its width.
  std::vector<std::string> zeilen = {{}};
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t ende = std::min(text.find(' ', i), text.size());
    const std::string wort = text.substr(i, ende - i), verlaengert = zeilen.back() + (zeilen.back().empty() ? "" : " ") + wort;
    if (zeilen.back().empty() || kwTextbreite(verlaengert) <= breite)
      zeilen.back() = verlaengert;
    else
      zeilen.push_back(wort);
    i = ende + 1;
  }
  return zeilen;
}

}  // namespace

int auswahl_eintragen(const Bedingungstafel& tafel, int schluessel, std::vector<int> eintrag) {
  if (eintrag.empty()) return 0;
  if (!tafel.funktion.empty()) {
    // The conditions are formed while the curve is still missing in the entry, because what they
    // replace decides which curve it will be.
    const int kurve = kurve_bestimmen(tafel, tafel.bedingungen(schluessel, eintrag));
    if (kurve < 0) return 0;
    // A step of 0 means that the entry is one single group, and the curve is written once. With
    // groups of four and the curve at 2 it goes to 2, 6, 10 and so on.
    const std::size_t schritt = tafel.schritt ? static_cast<std::size_t>(tafel.schritt) : eintrag.size();
    for (std::size_t i = static_cast<std::size_t>(tafel.kurve); i < eintrag.size(); i += schritt) eintrag[i] = kurve;
  }
  // The first pick of an empty journal discards the states of earlier ones.
  if (!prepost_anzahl()) auswahlen.clear();
  journal_eintragen(schluessel, eintrag);
  // Has to follow the journal entry, as the state belongs to the pick that is the last one now.
  // The box already shows the curve that kurve_bestimmen has settled on.
  auswahlstand(prepost_anzahl()) = {schluessel, eingaben_lesen(tafel.funktion), funktion_lesen(funktionswahl.box)};
  return 0;
}

std::vector<int> offene_bedingungen(const Bedingungstafel& tafel) {
  return bedingungen_sammeln(tafel, [](int) { return true; });
}

Abgleich offener_abgleich(const Bedingungstafel& tafel) { return abgleichen(tafel, offene_bedingungen(tafel)); }

void hinweise_zeigen(const Bedingungstafel& tafel, std::span<const Hinweis> hinweise) {
  constexpr int rand = 10, rechts = 215, hoehe = 20;
  int textbreite = 0, wertbreite = 0, zeilen = 0;
  for (const Hinweis& h : hinweise) {
    // Hints without values get no line, so their text doesn't widen the column. Values that may
    // wrap don't count for the width either, since they adapt to what is left.
    if (!h.werte.empty()) textbreite = std::max(textbreite, kwTextbreite(h.text));
    for (const std::string& wert : h.werte)
      if (!h.umbruch) wertbreite = std::max(wertbreite, kwTextbreite(wert));
  }
  // Texts of 80 and values of 120 need 10 + 80 + 120 = 210 and fit beside each other. With values
  // of 130 it would be 220: then the text has a line of its own, and the values begin at 215 - 130
  // = 85.
  const bool alle_nebeneinander = rand + textbreite + wertbreite <= rechts;
  kwElementtoechter_loeschen(tafel.hinweise);
  const auto schreiben = [&](int x, const std::string& text) {
    // The running number keeps the names of the lines apart. `zeilen` goes up when the line is
    // placed, so the name has to be formed before that.
    const std::string name = "LB_" + std::string(tafel.hinweise.substr(3)) + std::to_string(zeilen + 1);
    const std::string kurz = passend(text, rechts - x);
    const Dialogteil zeile[] = {{name, tafel.hinweise, x, hoehe * zeilen++, rechts - x, hoehe, kurz}};
    teile_erzeugen(zeile, tafel.hinweise, [](Text fertig) { return fertig; });
  };
  for (const Hinweis& h : hinweise) {
    const bool nebeneinander = alle_nebeneinander || h.umbruch;
    const int spalte = nebeneinander ? rand + textbreite : std::max(rand, rechts - wertbreite);
    std::vector<std::string> werte;
    for (const std::string& wert : h.werte)
      for (std::string& zeile : h.umbruch ? umgebrochen(wert, rechts - spalte) : std::vector{wert}) werte.push_back(zeile);
    if (!nebeneinander && !werte.empty()) schreiben(rand, h.text);
    for (const std::string& wert : werte)
      if (nebeneinander && &wert == &werte.front())
        schreiben(spalte - kwTextbreite(h.text), h.text + wert);
      else
        schreiben(spalte, wert);
  }
  // Without any line the container keeps the height of one.
  kwContainer_Abmessungen_setzen(tafel.hinweise, 0, 0, rechts, hoehe * std::max(1, zeilen));
}

std::string richtungen_in_worten(int richtungen) {
  std::string text;
  // Bit 0 is the first direction: 5 gives the first and the third, with a space between.
  for (int i = 0; i < 6; ++i)
    if (richtungen >> i & 1) text.append(text.empty() ? "" : " ").append(lagerrichtungen[i]);
  return text;
}

void abgleich_zeigen(const Bedingungstafel& tafel) {
  const Abgleich a = offener_abgleich(tafel);
  const auto name = [](int kurve) { return std::string(kurve ? amplitudenname(kurve) : physik_sprache("die ohne Funktion")); };
  // Sets, so that a curve shared by many conditions is named once.
  std::set<std::string> endende, bleibende;
  int richtungen = 0;
  for (const int kurve : a.endende) endende.insert(name(kurve));
  for (const Bedingungsteil& t : a.bleiben) {
    const int* b = randbedingungen_lesen(t.bedingung);
    if (b[RW_TYP] == R_ZYLINDERLAGERUNG)
      bleibende.emplace(physik_sprache("zylindrische Lagerung"));
    else if (b[RW_TYP] == R_VERSCHIEBUNG && !b[RW_AMPLITUDE])
      richtungen |= t.stellen;
    else
      bleibende.insert(name(b[RW_AMPLITUDE]));
  }
  Hinweis dazu = {std::string(physik_sprache("dazu bleibt ")), {bleibende.begin(), bleibende.end()}};
  if (richtungen) dazu.werte.insert(dazu.werte.begin(), richtungen_in_worten(richtungen));
  std::vector<Hinweis> hinweise;
  // The new values are spelled out where the dialog alone doesn't tell them. Otherwise just
  // gravity gets a line, with its share of the weight.
  if (!eingaben_genuegen(tafel, a.neue))
    hinweise = bedingungen_in_worten(a.neue);
  else if (!a.neue.empty() && a.neue[RW_TYP] == R_SCHWERKRAFT)
    hinweise.push_back(gewichtsanteil_in_worten(a.neue));
  hinweise.push_back({std::string(physik_sprache("ersetzt ")), {endende.begin(), endende.end()}});
  hinweise.push_back(dazu);
  hinweise_zeigen(tafel, hinweise);
}

int knotengroessen_aufnehmen(const Bedingungstafel& tafel, const Knotengroessen& g, std::span<const int> knoten) {
  std::vector<Eingabewert> werte(g.eingaben.size());
  // An entry that can't be read ends the pick with nothing recorded, and so does a node where a
  // value can't be evaluated: the journal is written at the very end, for all nodes together.
  for (std::size_t i = 0; i < werte.size(); ++i)
    if (!wert_lesen(g.eingaben[i], werte[i])) return 0;
  if (std::ranges::all_of(werte, &Eingabewert::leer)) return ablehnen(g.leer);

  // Types that store their place as a mask hold several components with one value in one record.
  // Others need a record for each component.
  const bool maske = randbedingungsart(g.typ).stelle == STELLENMASKE;
  std::vector<int> eintrag;
  std::vector<Gruppe> gruppen;
  for (const int k : knoten) {
    if (!werte_gruppieren(werte, knotenkoordinaten(k), maske, gruppen))
      return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
    for (const Gruppe& gruppe : gruppen) {
      // Turns a mask of one bit into a number from 1: bit 2 is the mask 4, and its width is 3.
      // This is used without `maske`, where each group has exactly one bit.
      const int nummer = std::bit_width(static_cast<unsigned>(gruppe.maske));
      // The 0 keeps the place of the curve, which auswahl_eintragen fills in if the dialog has
      // one.
      eintrag.insert(eintrag.end(), {k, maske ? gruppe.maske : nummer, 0, float2integer(gruppe.wert)});
    }
  }
  return auswahl_eintragen(tafel, g.schluessel, std::move(eintrag));
}

std::vector<int> bedingungen_bilden(int typ, std::span<const int> gruppen) {
  std::vector<int> bedingungen;
  bedingungen.reserve(gruppen.size() / 4 * 6);
  // Each group of four gets the count of what follows and the type in front: 12, 3, 0, w becomes
  // 5, typ, 12, 3, 0, w. The length must be a multiple of four, or the last group would be read
  // beyond the end.
  for (std::size_t i = 0; i < gruppen.size(); i += 4)
    bedingungen.insert(bedingungen.end(), {5, typ, gruppen[i], gruppen[i + 1], gruppen[i + 2], gruppen[i + 3]});
  return bedingungen;
}

bool speichern_erlaubt(const Bedingungstafel& tafel) {
  const int letzte = prepost_anzahl();
  if (!letzte) return ablehnen(knotenauswahltyp ? "es sind keine Knoten ausgewaehlt" : "es sind keine Elemente ausgewaehlt");
  if (!eingabe_veraltet(tafel)) return true;
  const int erste = erste_gleiche_auswahl(), anzahl = letzte - erste + 1;
  const Text frage = physik_sprache(
      anzahl == 1 ? "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer diese Auswahl gelten?"
                  : "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer die letzten %i Auswahlen gelten?");
  // Who says no stays in the dialog and nothing is stored; the same holds if one of the picks is
  // refused when it is repeated.
  return bestaetigen(formatiert(frage, anzahl)) && auswahlen_wiederholen(erste);
}

int bedingungen_auswerten(const Bedingungstafel& tafel, int ereignis, int (*aufnehmen)(), int (*speichern)(), void (*zeigen)()) {
  // Set while the lines are gone because an entry is being changed. It outlasts the call, so that
  // they can come back without a new pick.
  static bool zeilen_ruhen = false;
  int antwort = 0;
  if (ereignis == GEAENDERT && prepost_anzahl() && !eingabe_veraltet(tafel)) {  // an entry is again what it was
    if (std::exchange(zeilen_ruhen, false)) zeigen(), dialog_anordnen();
    return 0;
  }
  if (ereignis == GEAENDERT) {  // whether the lines hold is decided by the next pick, or at OK
    // The container is empty from the second change on, so the flag is added to and not
    // overwritten; else it would be lost while typing.
    zeilen_ruhen |= kwElementtochter_lesen(kwElementnummer_bestimmen(KW_CONTAINER, tafel.hinweise)) != 0;
    kwElementtoechter_loeschen(tafel.hinweise);
    kwContainer_Update(tafel.hinweise);
    return 0;
  }
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: antwort = aufnehmen(); break;
    case OK: antwort = speichern(); break;
    case RUECKGAENGIG: letzter_preposteintrag_loeschen(); break;
    default: return -1;
  }
  // Both can remove the pick whose curve the box shows, so the box is set before the lines are
  // drawn anew.
  if (ereignis == OK || ereignis == RUECKGAENGIG) funktion_zuruecknehmen();
  // The remembered set holds numbers of curves that would no longer fit, and an old warning could
  // pass for one already given.
  if (antwort > 0) funktionswahl.gemeldete.clear();  // the records have other numbers now
  zeilen_ruhen = false;
  zeigen();
  dialog_anordnen();
  return antwort;
}

void symbole_zeigen(std::span<const int> neu) {
  // If symbols are switched off the earlier choice of kinds is dropped, and just the new kind
  // appears. If they are on, it joins those shown. The first condition decides on the kind.
  const int gezeigt = Randbedingungen_lesen() & ZEIGE_SYMBOLE ? Randbedingungen_lesen() : ZEIGE_SYMBOLE;
  if (!neu.empty()) Randbedingungen_schreiben(gezeigt | randbedingungsart(neu[1]).anzeige);
}

int bedingungen_speichern(std::span<const int> neu) {
  symbole_zeigen(neu);
  prepost_schliessen();
  randbedingungen_anwenden(neu);
  // Above 0 tells bedingungen_auswerten that the model has changed.
  return 1;
}

}  // namespace korvex
