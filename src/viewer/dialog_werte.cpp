// What the functions of a dialog use: picks, entries, the journal, messages.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <utility>

#include "graphics/eintragszuwachs.h"
#include "model/geometrie.h"
#include "toolkit/button.h"
#include "model/property.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// In one pass: large models are read from memory each time.
std::vector<int> marken_abholen(Speicherart art, int vorzeichen) {
  std::vector<int> gewaehlt;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
    // The mark is the first integer of the record and is taken by reference, so the pass that
    // reads it also clears it. A second call without a new pick gives an empty list. With sign -1,
    // a marked record 4 comes back as -4.
    int& marke = satz_lesen(speicher[art], i)[0];
    if (marke) gewaehlt.push_back(vorzeichen * i);
    marke = 0;
  }
  return gewaehlt;
}

// In a file an empty place may count as 0. Who types "-" means that there is none, and "1e" isn't finished.
bool hat_ziffern(Text zahl) {
  constexpr Text ziffern = "0123456789";
  if (zahl.starts_with('-')) zahl.remove_prefix(1);
  // A lone "-" is empty by now: both searches then give npos, the comparison is false, and back()
  // is not reached on an empty text. "e5" fails because the letter comes before the digit, "1e"
  // because of its last character, while "5." passes.
  return zahl.find_first_of(ziffern) < zahl.find_first_of("eEdD+-") &&
         (ziffern.find(zahl.back()) != ziffern.npos || zahl.ends_with('.'));
}

// The numbers of a line, in which a comma is a decimal point.
template <class Zahl>
int lesen(std::string text, std::span<Zahl> werte, int (*zahl_lesen)(Text, Zahl*)) {
  // The text is taken by value, so its commas can be replaced here. "0,5 2" holds the two numbers
  // 0.5 and 2, but "1,2" is the single number 1.2.
  std::ranges::replace(text, ',', '.');
  std::size_t anzahl = 0;
  for (Text rest = gekuerzt(text); !rest.empty(); rest = gekuerzt(rest)) {
    const std::size_t ende = static_cast<std::size_t>(std::ranges::find_if(rest, ist_leerzeichen) - rest.begin());
    const Text zahl = rest.substr(0, ende);
    // The test against the size has to come first: it turns a surplus number into -1 before
    // anything is written behind the span. Numbers read before a failure stay in werte, so a
    // caller must look at the result before using them.
    if (anzahl == werte.size() || !hat_ziffern(zahl) || zahl_lesen(zahl, &werte[anzahl++])) return -1;
    rest.remove_prefix(ende);
  }
  return static_cast<int>(anzahl);
}

// 1e99 is no number that a model can hold.
int endliche_zahl_lesen(Text text, float* wert) { return floatwert_lesen(text, wert) || !std::isfinite(*wert); }

std::string genauer_text(float wert) {
  char text[recordpuffer] = "";
  floatwert_genau_ausgeben(wert, text);
  return text;
}

// What the user sees of a control: text, lines, mark.
std::string gezeigt(Text name) {
  const int n = kwElementnummer_bestimmen(KW_ALLE, name);
  if (!n) return {};  // a row that stands only in a partner's window
  std::string inhalt = element(n).text;
  // Each line ends with its own break, so that the lines "ab", "c" and "a", "bc" don't count as
  // the same content.
  for (const std::string& zeile : element(n).zeilen) inhalt += zeile + '\n';
  if (kwElementtyp_lesen(n) == KW_RADIOBUTTON) inhalt += kwRadiobutton_Markierung_lesen(name) ? "1" : "0";
  if (kwElementtyp_lesen(n) == KW_CHECKBUTTON) inhalt += kwCheckbutton_Checkbox_lesen(name) ? "1" : "0";
  return inhalt;
}

// Of the open dialog: one for each row of its table, when it was opened and behind each pick that waits for OK.
std::vector<std::vector<std::string>> staende;

}  // namespace

std::vector<int> knoten_uebernehmen() { return marken_abholen(KNOTEN, 1); }

std::vector<int> elemente_uebernehmen() {
  std::vector<int> gewaehlt = marken_abholen(ELEMENTE, 1);
  for (const int mpc : marken_abholen(MPCS, -1)) gewaehlt.push_back(mpc);
  return gewaehlt;
}

void zahlen_zeigen(Text entry, std::span<const float> werte) {
  std::string text;
  for (const float wert : werte) text += (text.empty() ? "" : " ") + genauer_text(wert);
  kwEntry_Text_setzen(entry, text);
}
void zahl_zeigen(Text entry, float wert) { zahlen_zeigen(entry, {&wert, 1}); }

std::string kurze_zahl(float wert, int ziffern) {
  constexpr double klein = 1e-3;  // from here on the zeros behind the point take more room than an exponent
  // Zero is left out because it is smaller than the limit too and would otherwise be written with
  // an exponent.
  const bool mit_exponent = wert != 0 && std::abs(wert) < klein;
  char zahl[24];
  // With e the precision counts the digits behind the point, with g all digits, hence one less for
  // e. For six digits 1.25e-5 becomes "1.25000e-05"; below, the mantissa is cut to "1.25" and stoi
  // makes -5 of "-05", which gives "1.25e-5".
  std::snprintf(zahl, sizeof zahl, mit_exponent ? "%.*e" : "%.*g", ziffern - mit_exponent, static_cast<double>(wert));
  const std::string text = zahl;
  const std::size_t e = text.find('e');
  if (e == text.npos) return text;
  std::string mantisse = text.substr(0, e);
  if (mantisse.find('.') != mantisse.npos) mantisse.erase(mantisse.find_last_not_of('0') + 1);
  if (mantisse.ends_with('.')) mantisse.pop_back();
  return mantisse + 'e' + std::to_string(std::stoi(text.substr(e + 1)));
}

void zahlen_wie_getippt_zeigen(Text entry, std::span<const float> werte) {
  constexpr int uebliche_ziffern = 6, alle_ziffern = 9;
  std::string text;
  for (const float wert : werte) {
    std::string zahl;
    float gelesen = 0;
    // Takes the fewest digits that read back as the same float; nine are enough for each finite
    // one. 1234567 is "1.23457e6" with six digits, reads back as 1234570 and so gets a seventh:
    // "1234567". The test for an empty text forces the first round for 0, which equals the initial
    // value of gelesen.
    for (int ziffern = uebliche_ziffern; ziffern <= alle_ziffern && (zahl.empty() || gelesen != wert); ++ziffern)
      floatwert_lesen(zahl = kurze_zahl(wert, ziffern), &gelesen);
    text += (text.empty() ? "" : " ") + zahl;
  }
  kwEntry_Text_setzen(entry, text);
}

int zahlen_lesen(Text entry, std::span<float> werte) { return lesen(text_lesen(entry), werte, endliche_zahl_lesen); }
int nummern_lesen(Text entry, std::span<int> nummern) { return lesen(text_lesen(entry), nummern, integerwert_lesen); }

bool werte_lesen(Text entry, std::span<float> werte) {
  // Filled first because reading writes only the numbers it finds: "5" in an entry for three gives
  // 5, 0, 0. An empty entry is readable and gives zeros only.
  std::ranges::fill(werte, 0.f);
  if (zahlen_lesen(entry, werte) >= 0) return true;
  ablehnen("eine Eingabe ist keine Zahl");
  return false;
}

void tabelle_zeigen(Text box, std::size_t spalten, std::span<const float> werte) {
  kwTextbox_Zeilen_loeschen(box, 1, textende);
  // The length of werte must be a multiple of spalten, since the values behind the first of a row
  // are read without a check. Six values in two columns make three rows.
  for (std::size_t i = 0; i < werte.size(); i += spalten) {
    char zeile[kwtextpuffer] = "";
    kwText_ausgeben(genauer_text(werte[i]), zeile);
    for (std::size_t k = 1; k < spalten; ++k) kwText_mit_Tabulator_zusammensetzen(zeile, genauer_text(werte[i + k]));
    kwTextbox_Zeile_einfuegen(box, textende, zeile);
  }
  kwTextbox_Eingabe_abschliessen(box);
}

bool tabelle_lesen(Text box, std::size_t spalten, std::vector<float>& werte, std::size_t entbehrlich) {
  werte.clear();
  for (int i = 1; i <= kwTextbox_Zeilenanzahl(box); ++i) {
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen(box, i, zeile);
    if (gekuerzt(zeile).empty()) continue;
    // The new row starts with zeros, so columns that may be missing are 0. After a refusal werte
    // still holds the rows up to the refused one.
    werte.resize(werte.size() + spalten);
    const int zahlen = lesen(zeile, std::span(werte).last(spalten), endliche_zahl_lesen);
    if (zahlen < 0) return ablehnen("eine Eingabe ist keine Zahl");
    if (static_cast<std::size_t>(zahlen) + entbehrlich < spalten)  // "0,1" is one number
      return ablehnen("jede Zeile braucht zwei Zahlen mit einem Leerzeichen dazwischen");
  }
  return true;
}

int ganzzahl_lesen(Text entry, int vorgabe, int kleinste, int groesste) {
  float wert = 0;
  // An empty entry counts 0 numbers, an unreadable one or one with two numbers -1; all of them end
  // in the default.
  if (zahlen_lesen(entry, {&wert, 1}) != 1) return vorgabe;
  // Limited before the cast, because a float outside the range of int must not be converted. The
  // cast drops the fraction: "2,7" gives 2.
  return static_cast<int>(std::clamp(wert, static_cast<float>(kleinste), static_cast<float>(groesste)));
}

int anzahl_lesen(Text entry, Text grund) {
  constexpr int hoechste = 10000;
  int anzahl = 0;
  if (nummern_lesen(entry, {&anzahl, 1}) != 1 || anzahl < 1) return ablehnen(grund);
  return anzahl <= hoechste ? anzahl : ablehnen("die Anzahl darf hoechstens 10000 sein");
}

std::vector<int> journal_lesen(int schluessel) {
  std::vector<int> werte;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    // Entries hidden by journal_ersetzen have the negative key and don't match. The key is the
    // first integer of an entry, and its counted values start one behind it.
    if (prepostkey(i) != schluessel) continue;
    const std::span<const int> eintrag = zaehlinhalt(prepost_lesen(i) + 1);
    werte.insert(werte.end(), eintrag.begin(), eintrag.end());
  }
  return werte;
}

void journal_eintragen(int schluessel, std::span<const int> werte) {
  if (!werte.empty()) prepost_eintragen(schluessel, werte);
}

std::vector<std::string> teilestand() {
  std::vector<std::string> jetzt;
  if (const Dialog* d = offener_dialog())
    for (const Dialogteil& t : d->teile) jetzt.push_back(gezeigt(t.name));
  return jetzt;
}

void teile_merken() {
  const std::vector<std::string> jetzt = teilestand();
  // staende holds one state for the opening and one behind each entry, so its size is the number
  // of entries plus one. If a pick made several entries, resize fills the gap with the present
  // state; if entries have gone, it cuts off theirs.
  staende.resize(static_cast<std::size_t>(prepost_anzahl()), jetzt);
  staende.push_back(jetzt);
}
// Undo has removed the entry already: with two left, three states stay. The minimum keeps resize
// from adding empty states, on which the at() in beruehrt would throw.
void teile_zuruecknehmen() { staende.resize(std::min(staende.size(), static_cast<std::size_t>(prepost_anzahl()) + 1)); }

bool beruehrt(std::initializer_list<Text> teile, int auswahlen_davor) {
  const std::span<const Dialogteil> alle = offener_dialog()->teile;
  return std::ranges::any_of(teile, [&](Text name) {
    if (name.empty()) return false;
    const auto t = std::ranges::find(alle, name, &Dialogteil::name);
    // Needs an open dialog, a remembered state and names from its table; at() throws for a name
    // that has no row there. Counted from the back, 0 is the latest state and 1 the one before the
    // last pick.
    return gezeigt(name) != staende.rbegin()[auswahlen_davor].at(static_cast<std::size_t>(t - alle.begin()));
  });
}

int zuwachs_eintragen(int schluessel, Zuwachs neu) {
  if (ist_leer(neu)) return 0;
  // Only a property whose first number is negative is compared; the same property with the same
  // template is no contradiction.
  const auto widerspricht = [&neu](const Zuwachs& z) {
    return !neu.property.empty() && neu.property[0] < 0 && z.property == neu.property && z.vorlage != neu.vorlage;
  };
  if (!std::ranges::all_of(neu.knoten, ist_irgendwo))
    return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
  if (neu.verdrehte) return ablehnen("es wuerden verdrehte Elemente entstehen");
  if (std::ranges::any_of(journalzuwachs(), widerspricht))
    return ablehnen("die angegebene Property existiert bereits und passt nicht zum Elementtyp");
  // Stands behind all checks, because neu is moved away here and a refused pick must leave the
  // journal as it was.
  zuwachs_merken(schluessel, std::move(neu));
  return 0;
}

int zuwachs_uebernehmen() {
  // Counted before the append, so that the loop enters just the added properties in the tree.
  const int vorhandene = property_anzahl();
  zuwachs_anfuegen(journalzuwachs());
  for (int p = vorhandene + 1; p <= property_anzahl(); ++p) strukturbaum_property(p);
  return 1;
}

void journal_ersetzen(int schluessel, std::span<const int> werte) {
  // An entry that is hidden already keeps its negative key. Key 7 becomes -7 and the new entry 7
  // follows; Undo deletes that one and turns -7 back into 7.
  if (prepost_anzahl() && prepostkey(prepost_anzahl()) > 0) prepost_lesen(prepost_anzahl())[0] *= -1;
  journal_eintragen(schluessel, werte);
}
void ersetzten_eintrag_zurueckholen() {
  if (!prepost_anzahl()) return;
  letzter_preposteintrag_loeschen();
  // The absolute value leaves a key alone that was never hidden.
  if (prepost_anzahl()) prepost_lesen(prepost_anzahl())[0] = std::abs(prepostkey(prepost_anzahl()));
}
std::span<const int> gezeigter_eintrag(int schluessel) {
  const int letzter = prepost_anzahl();
  if (!letzter || prepostkey(letzter) != schluessel) return {};
  // A view, not a copy: use it before the journal is changed.
  return zaehlinhalt(prepost_lesen(letzter) + 1);
}

void eintrag_mit_zeilen_loeschen(Text textbox, int zeilen) {
  kwTextbox_Zeilen_loeschen(textbox, kwTextbox_Zeilenanzahl(textbox) - zeilen + 1, textende);
  letzter_preposteintrag_loeschen();
}

namespace {
// Never set back: compare the count before and after a call.
int abgelehnt = 0;
}
int ablehnungen() { return abgelehnt; }

// The 0 lets callers return a refusal directly, as false or as no number. Without an open dialog
// the table of the viewer translates the text.
int ablehnen(Text text) {
  ++abgelehnt;
  const Dialog* d = offener_dialog();
  kwNachricht(1, d ? d->sprache(text) : viewer_sprache(text));
  return 0;
}

}  // namespace korvex
