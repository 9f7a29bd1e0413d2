/*
 * Takes the entries and picks of a dialog for boundary conditions to the stored records.
 * bedingungen_auswerten receives the event: a pick goes through auswahl_eintragen into the
 * journal, and OK leads to speichern_erlaubt and bedingungen_speichern. In between, the journal is
 * compared with the existing conditions to show what a pick replaces and which curve it takes
 * over. The state shared by these steps is funktionswahl, the curve in the box, and auswahlen, the
 * entries that each pick was made with.
 */
#include "viewer/bedingungseingabe.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>

#include "graphics/eintragsbilder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/zeichnen.h"
#include "viewer/auswahltafel.h"
#include "viewer/dialog.h"
#include "viewer/eingabewert.h"
#include "viewer/funktionswahl.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The values at one node, in the order of their first degree of freedom.
struct Gruppe {
  // Bit i stands for the value at index i of the entries.
  int maske;
  float wert;
};

// With gemeinsam, equal values share a group: 0, empty, 0, 5 gives mask 5 with value 0 and mask 8
// with value 5. Otherwise each value gets its own group. False means that a value could not be
// worked out at this point.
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
  if (tafel.zusaetzlich.empty() || !kwCheckbutton_Checkbox_lesen(tafel.zusaetzlich)) return a;
  // With the box ticked nothing is replaced: what would have given way stays. The curves are
  // cleared too, so kurve_bestimmen finds none to take over.
  a.bleiben.insert(a.bleiben.end(), a.weichen.begin(), a.weichen.end());
  a.weichen.clear(), a.endende.clear(), a.kurven.clear();
  return a;
}

// What each pick was made with, by the state of the journal. A curve that came with the pick is no entry.
struct Auswahlstand {
  std::vector<std::string> eingaben;
  int kurve = 0;  // that the box shows behind it
};
// Not keyed by entry number, because the numbers shift when auswahlen_wiederholen deletes older
// picks.
std::map<std::int64_t, Auswahlstand> auswahlen;
Auswahlstand& auswahlstand(int eintrag) { return auswahlen[prepost_stand(eintrag)]; }

std::vector<std::string> eingaben_lesen(Text funktion) {
  std::vector<std::string> stand = teilestand();
  const std::span<const Dialogteil> teile = offener_dialog()->teile;
  // A curve that the user didn't choose is blanked, so picks that differ only in it still count as
  // made with the same entries.
  for (std::size_t i = 0; i < teile.size(); ++i)
    if (teile[i].name == funktion && !funktionswahl.vom_benutzer) stand[i].clear();
  return stand;
}

// The picks that had the entries of the last one: the first of them.
int erste_gleiche_auswahl() {
  // If the last three of four picks agree in key and entries, this ends at 2.
  int i = prepost_anzahl();
  while (i > 1 && prepostkey(i - 1) == prepostkey(i) && auswahlstand(i - 1).eingaben == auswahlstand(i).eingaben) --i;
  return i;
}

void auswahl_markieren(int eintrag) {
  const Vorschau& v = *vorschau_zu(eintrag);
  const Eintrag e = eintrag_lesen(eintrag);
  liste_besuchen(e, v, [&](int i) {
    // Elements are listed in pairs of number and side when sides were picked; side 3 becomes bit
    // 4.
    if (v.liste == knoten_zeigen)
      knoten_markieren(e[i], GEWAEHLT);
    else  // a side is marked by its bit
      element_markieren(e[i], v.liste == seiten_zeigen ? 1 << (e[i + 1] - 1) : +GEWAEHLT);
  });
}

// With the entries of now, and with its own curve unless the user has chosen another one. False: refused.
bool auswahl_wiederholen(int eintrag) {
  const int vorher = prepost_anzahl();
  // Taken as the user's choice for the moment, so that kurve_bestimmen uses the curve in the box
  // and doesn't ask about several curves.
  const bool andere_kurve = std::exchange(funktionswahl.vom_benutzer, true);
  if (!andere_kurve) funktion_zeigen(funktionswahl.box, auswahlstand(eintrag).kurve);
  auswahl_markieren(eintrag);
  offener_dialog()->auswerten(AUSWAHL);
  funktionswahl.vom_benutzer = andere_kurve;
  // A refused pick adds nothing to the journal, which is how the refusal is noticed.
  return prepost_anzahl() > vorher;
}

// False: refused, and the old picks stay.
bool auswahlen_wiederholen(int erste) {
  // Fixed before the loop, as the repeated picks are appended behind it.
  const int letzte = prepost_anzahl();
  for (int i = erste; i <= letzte; ++i) {
    if (auswahl_wiederholen(i)) continue;
    while (prepost_anzahl() > letzte) letzter_preposteintrag_loeschen();
    return false;
  }
  // Always deletes at erste, because the rest moves up: for picks 3 and 4, entry 3 is deleted
  // twice. The new ones then take their place.
  for (int i = erste; i <= letzte; ++i) preposteintrag_loeschen(erste);
  return true;
}

// The curve of what is picked: that of the conditions which the pick replaces, or else what the box shows. What the user has
// chosen there always holds. -1: it isn't clear.
int kurve_bestimmen(const Bedingungstafel& tafel, std::span<const int> bedingungen) {
  if (funktionswahl.vom_benutzer) return funktion_lesen(tafel.funktion);
  const std::set<int> kurven = abgleichen(tafel, bedingungen).kurven;
  if (kurven.empty()) return funktion_lesen(tafel.funktion);
  const int kurve = kurven.size() == 1 ? *kurven.begin() : 0;
  funktion_zeigen(tafel.funktion, kurve);
  // The message comes once for a set of curves. If the same pick is made again, it goes through
  // with 0, without a curve.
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

// Names of curves may have any length.
std::string passend(std::string text, int breite) {
  // Cuts characters from the end until the rest fits together with the three dots.
  if (kwTextbreite(text) <= breite) return text;
  while (!text.empty() && kwTextbreite(text + "...") > breite) text.pop_back();
  return text + "...";
}

}  // namespace

// Adds a pick to the journal, or nothing if it is empty or its curve isn't clear. The answer is 0
// in each case, as no records have changed yet.
int auswahl_eintragen(const Bedingungstafel& tafel, int schluessel, std::vector<int> eintrag) {
  if (eintrag.empty()) return 0;
  if (!tafel.funktion.empty()) {
    const int kurve = kurve_bestimmen(tafel, tafel.bedingungen(schluessel, eintrag));
    if (kurve < 0) return 0;
    // A step of 0 means that the curve stands only once in the entry. With kurve 2, schritt 4 and
    // eight numbers, places 2 and 6 are filled.
    const std::size_t schritt = tafel.schritt ? static_cast<std::size_t>(tafel.schritt) : eintrag.size();
    for (std::size_t i = static_cast<std::size_t>(tafel.kurve); i < eintrag.size(); i += schritt) eintrag[i] = kurve;
  }
  // An empty journal starts a new series, so the remembered entries of the old one are dropped.
  if (!prepost_anzahl()) auswahlen.clear();
  journal_eintragen(schluessel, eintrag);
  // Stored after the journal entry is made, because its state is the key.
  auswahlstand(prepost_anzahl()) = {eingaben_lesen(tafel.funktion), funktion_lesen(funktionswahl.box)};
  return 0;
}

std::vector<int> offene_bedingungen(const Bedingungstafel& tafel) {
  std::vector<int> alle;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const std::vector<int> neu = tafel.bedingungen(prepostkey(i), zaehlinhalt(prepost_lesen(i) + 1));
    alle.insert(alle.end(), neu.begin(), neu.end());
  }
  return alle;
}

Abgleich offener_abgleich(const Bedingungstafel& tafel) { return abgleichen(tafel, offene_bedingungen(tafel)); }

void hinweise_zeigen(const Bedingungstafel& tafel, std::span<const Hinweis> hinweise) {
  constexpr int rand = 10, rechts = 215, hoehe = 20;
  int textbreite = 0, wertbreite = 0, zeilen = 0;
  for (const Hinweis& h : hinweise) {
    if (!h.werte.empty()) textbreite = std::max(textbreite, kwTextbreite(h.text));
    for (const std::string& wert : h.werte) wertbreite = std::max(wertbreite, kwTextbreite(wert));
  }
  // A caption of 80 and a value of 100 need 190 with the margin and share a line. With 100 and 150
  // it would be 260, so the caption gets its own line and the values start at 65.
  const bool nebeneinander = rand + textbreite + wertbreite <= rechts;
  const int spalte = nebeneinander ? rand + textbreite : std::max(rand, rechts - wertbreite);
  kwElementtoechter_loeschen(tafel.hinweise);
  const auto schreiben = [&](int x, const std::string& text) {
    // substr(3) takes off the prefix CO_, and the line number keeps the names apart.
    const std::string name = "LB_" + std::string(tafel.hinweise.substr(3)) + std::to_string(zeilen + 1);
    const std::string kurz = passend(text, rechts - x);
    const Dialogteil zeile[] = {{name, tafel.hinweise, x, hoehe * zeilen++, rechts - x, hoehe, kurz}};
    teile_erzeugen(zeile, tafel.hinweise, [](Text fertig) { return fertig; });
  };
  for (const Hinweis& h : hinweise) {
    if (!nebeneinander && !h.werte.empty()) schreiben(rand, h.text);
    // Only the first value has the caption before it; the others stand below it in the same
    // column.
    for (const std::string& wert : h.werte)
      if (nebeneinander && &wert == &h.werte.front())
        schreiben(spalte - kwTextbreite(h.text), h.text + wert);
      else
        schreiben(spalte, wert);
  }
  // Keeps the height of one line even if there is nothing to show.
  kwContainer_Abmessungen_setzen(tafel.hinweise, 0, 0, rechts, hoehe * std::max(1, zeilen));
}

std::string richtungen_in_worten(int richtungen) {
  std::string text;
  // Mask 5 gives the first and the third direction, with a space between.
  for (int i = 0; i < 6; ++i)
    if (richtungen >> i & 1) text.append(text.empty() ? "" : " ").append(lagerrichtungen[i]);
  return text;
}

void abgleich_zeigen(const Bedingungstafel& tafel) {
  const Abgleich a = offener_abgleich(tafel);
  const auto name = [](int kurve) { return std::string(kurve ? amplitudenname(kurve) : physik_sprache("die ohne Funktion")); };
  // Sets, so a curve that occurs in many conditions is named once.
  std::set<std::string> endende, bleibende;
  int richtungen = 0;
  for (const int kurve : a.endende) endende.insert(name(kurve));
  // Displacements without a curve are collected as directions and shown in one line; everything
  // else is listed by name.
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
  // A hint without values writes no line, so nothing has to be checked here.
  hinweise_zeigen(tafel, std::array{Hinweis{std::string(physik_sprache("ersetzt ")), {endende.begin(), endende.end()}}, dazu});
}

int knotengroessen_aufnehmen(const Bedingungstafel& tafel, const Knotengroessen& g, std::span<const int> knoten) {
  std::vector<Eingabewert> werte(g.eingaben.size());
  for (std::size_t i = 0; i < werte.size(); ++i)
    if (!wert_lesen(g.eingaben[i], werte[i])) return 0;
  if (std::ranges::all_of(werte, &Eingabewert::leer)) return ablehnen(g.leer);

  // If the type stores a mask of directions, equal values at a node can share one record.
  const bool maske = randbedingungsart(g.typ).stelle == STELLENMASKE;
  std::vector<int> eintrag;
  std::vector<Gruppe> gruppen;
  for (const int k : knoten) {
    // One node that can't be evaluated refuses the whole pick; nothing has reached the journal
    // yet.
    if (!werte_gruppieren(werte, knotenkoordinaten(k), maske, gruppen))
      return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
    for (const Gruppe& gruppe : gruppen) {
      // Without a mask each group has a single bit, and its width is the number counted from 1:
      // mask 4 gives 3.
      const int nummer = std::bit_width(static_cast<unsigned>(gruppe.maske));
      // Four numbers for each group; the 0 is the place for the curve, which auswahl_eintragen can
      // fill in.
      eintrag.insert(eintrag.end(), {k, maske ? gruppe.maske : nummer, 0, float2integer(gruppe.wert)});
    }
  }
  return auswahl_eintragen(tafel, g.schluessel, std::move(eintrag));
}

std::vector<int> bedingungen_bilden(int typ, std::span<const int> gruppen) {
  std::vector<int> bedingungen;
  bedingungen.reserve(gruppen.size() / 4 * 6);
  // Each group of four becomes six numbers: the count of those that follow, the type and the group
  // itself.
  for (std::size_t i = 0; i < gruppen.size(); i += 4)
    bedingungen.insert(bedingungen.end(), {5, typ, gruppen[i], gruppen[i + 1], gruppen[i + 2], gruppen[i + 3]});
  return bedingungen;
}

bool speichern_erlaubt(const Bedingungstafel& tafel, std::span<const Text> eingaben) {
  const int letzte = prepost_anzahl();
  if (!letzte) return ablehnen(knotenauswahltyp ? "es sind keine Knoten ausgewaehlt" : "es sind keine Elemente ausgewaehlt");
  const auto geaendert = [](Text eingabe) { return beruehrt({eingabe}); };
  // A curve that the box took over from a pick is no change by the user.
  const bool andere_kurve = funktionswahl.vom_benutzer && beruehrt({tafel.funktion});
  // Entries of another kind are meant for what comes next.
  if (prepostkey(letzte) != key_lesen() || (!andere_kurve && std::ranges::none_of(eingaben, geaendert))) return true;
  const int erste = erste_gleiche_auswahl(), anzahl = letzte - erste + 1;
  const Text frage = physik_sprache(
      anzahl == 1 ? "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer diese Auswahl gelten?"
                  : "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer die letzten %i Auswahlen gelten?");
  // Without a yes, or if a repeated pick is refused, the answer is false and nothing is stored.
  return bestaetigen(formatiert(frage, anzahl)) && auswahlen_wiederholen(erste);
}

int bedingungen_auswerten(const Bedingungstafel& tafel, int ereignis, int (*aufnehmen)(), int (*speichern)(), void (*zeigen)()) {
  int antwort = 0;
  if (ereignis == GEAENDERT) {  // whether the lines hold is decided by the next pick, or at OK
    kwElementtoechter_loeschen(tafel.hinweise);
    kwContainer_Update(tafel.hinweise);
    return 0;
  }
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: antwort = aufnehmen(); break;
    case OK: antwort = speichern(); break;
    case RUECKGAENGIG: letzter_preposteintrag_loeschen(); break;
    // Tells the caller that the event was not handled here.
    default: return -1;
  }
  // Both events change which pick is the last, and the box has to follow it.
  if (ereignis == OK || ereignis == RUECKGAENGIG) funktion_zuruecknehmen();
  if (antwort > 0) funktionswahl.gemeldete.clear();  // the records have other numbers now
  zeigen();
  dialog_anordnen();
  return antwort;
}

void symbole_zeigen(std::span<const int> neu) {
  // If symbols were off, only the new kind is switched on; otherwise it is added to the kinds
  // already shown.
  const int gezeigt = Randbedingungen_lesen() & ZEIGE_SYMBOLE ? Randbedingungen_lesen() : ZEIGE_SYMBOLE;
  // Index 1 is the type of the first record, after its count.
  if (!neu.empty()) Randbedingungen_schreiben(gezeigt | randbedingungsart(neu[1]).anzeige);
}

int bedingungen_speichern(std::span<const int> neu) {
  symbole_zeigen(neu);
  prepost_schliessen();
  randbedingungen_anwenden(neu);
  return 1;
}

}  // namespace korvex
