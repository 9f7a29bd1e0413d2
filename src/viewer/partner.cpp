/*
 * Holds what distinguishes a run with a partner from one alone: a word, a control text and the
 * status with which the window was left. partner_setzen stores the first two and resets the third;
 * after that steht_hier and steuerwert answer from them. The commands for sets change bits in the
 * display word of each set, for visibility and for stresses left out, while sets_uebergeben copies
 * the ticks of the tree into the same words.
 */
#include "viewer/partner.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "graphics/ansichtsbild.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "toolkit/ansicht.h"
#include "toolkit/menue.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/setdateien.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

constexpr int uebernommen = 1, verworfen = 2;

// Starting as verworfen means that a window closed by any way other than uebernehmen counts as
// discarded.
int partnerwort = 0, status = verworfen;
std::string steuerung;

// ---- Sets

struct Setart {
  Speicherart art;
  Baumgruppe gruppe;
  Text vorsilbe, oben, unten;
};
// The position is the number that allein_zeigen and spannungen_umschalten receive from the command
// table: 0 for node sets, 1 for element sets. Both places must keep the same order.
constexpr Setart arten[] = {
    {KNOTENSETS, BAUM_KNOTENSET, "TI_Kset_", "MI_Knotenset2Oberspannungen", "MI_Knotenset2Unterspannungen"},
    {ELEMENTSETS, BAUM_ELEMENTSET, "TI_Eset_", "MI_Elementset2Oberspannungen", "MI_Elementset2Unterspannungen"}};

// Only this one is seen, or none when it was.
void allein_zeigen(int art) {
  const Setart& a = arten[art];
  const int gewaehlt = setnummer_bestimmen(speicher[a.art], menueobjekt());
  for (int s = 1; s <= satz_anzahl(speicher[a.art]); ++s) {
    int& wort = setdarstellung(speicher[a.art], s);
    // The chosen set is flipped, the others are cleared. With sets 1 to 3 and 2 chosen, the first
    // call shows only 2 and the second none. A number of 0 matches no set, as they count from 1,
    // and hides them all.
    wort = s == gewaehlt ? wort ^ SET_SICHTBAR : wort & ~SET_SICHTBAR;
  }
  viewer_zeichnen(1);
}

// A node set is usable as soon as one shell element has one of its nodes. The members are marked
// first, so that each node of an element needs only a look at the table. It has one place more
// than there are nodes because their numbers start at 1.
bool an_flaechen(const Setart& a, int set) {
  if (a.art == ELEMENTSETS) return true;
  std::vector<char> mitglied(static_cast<std::size_t>(satz_anzahl(speicher[KNOTEN])) + 1);
  for (const int k : zaehlinhalt(setmitglieder(speicher[a.art], set))) mitglied[k] = 1;
  return ersten_suchen(element_anzahl(), [&](int e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    return ist_schale(elementtyp_lesen(e)) && std::ranges::any_of(knoten, [&](int k) { return mitglied[k] != 0; });
  });
}

// The bits say what is left out, so a tick stands for stresses that are switched off.
void haken_setzen(const Setart& a, int set) {
  const bool brauchbar = an_flaechen(a, set);
  for (const auto& [item, bit] : {std::pair(a.oben, SET_OHNE_OBERSPANNUNGEN), std::pair(a.unten, SET_OHNE_UNTERSPANNUNGEN)}) {
    kwMenuItem_aktivieren(item, brauchbar);
    kwMenuItem_Pixmap_setzen(item, setdarstellung(speicher[a.art], set) & bit ? "Haken" : "", 2, 3);
  }
}

template <int art, int bit>
void spannungen_umschalten(int) {
  const int set = setnummer_bestimmen(speicher[arten[art].art], menueobjekt());
  if (!set) return;
  setdarstellung(speicher[arten[art].art], set) ^= bit;
  haken_setzen(arten[art], set);
}

// ---- Leaving

void uebernehmen(int) {
  // The status changes only after the file is written. If saving fails, the window stays open and
  // the status remains as it was.
  if (!viewer_korvexdatei_speichern()) return;  // the user was told, and can mend it
  status = uebernommen;
  kwView_beenden();
}

void verwerfen(int) {
  status = verworfen;
  kwView_beenden();
}

constexpr Befehl tabelle[] = {
    {"BT_VerlassenOk", uebernehmen},
    {"BT_VerlassenCancel", verwerfen},
    {"BT_KORVEX", [](int) { prozess_starten({programmdatei()}); }},
    {"MI_KnoteninformationenAufrufen", [](int) { befehl_ausfuehren("MI_KnotenInfoNummer"); }},
    {"MI_ElementinformationenAufrufen", [](int) { befehl_ausfuehren("MI_ElementInfoNummer"); }},
    {"KW_KnotensetAllein", allein_zeigen, 0},
    {"KW_ElementsetAllein", allein_zeigen, 1},
    {"MI_Knotenset1Importieren", [](int) { viewer_knotenset_importieren(); }},
    {"MI_Knotenset2Exportieren", [](int) { viewer_knotenset_exportieren(menueobjekt()); }},
    {"MI_Knotenset2Oberspannungen", spannungen_umschalten<0, SET_OHNE_OBERSPANNUNGEN>},
    {"MI_Knotenset2Unterspannungen", spannungen_umschalten<0, SET_OHNE_UNTERSPANNUNGEN>},
    {"MI_Elementset1Importieren", [](int) { viewer_elementset_importieren(); }},
    {"MI_Elementset2Exportieren", [](int) { viewer_elementset_exportieren(menueobjekt()); }},
    {"MI_Elementset2Oberspannungen", spannungen_umschalten<1, SET_OHNE_OBERSPANNUNGEN>},
    {"MI_Elementset2Unterspannungen", spannungen_umschalten<1, SET_OHNE_UNTERSPANNUNGEN>},
};

}  // namespace

extern const std::span<const Befehl> befehle_partner = tabelle;

// Something marked NUR_PARTNER is refused while the word is 0, something marked NUR_ALLEIN while
// it is not; without either mark it belongs to both kinds of run.
bool steht_hier(unsigned merkmale) { return !(merkmale & (partnerwort ? NUR_ALLEIN : NUR_PARTNER)); }

int tolvare() { return partnerwort; }

void partner_setzen(int wort, std::string datei) {
  partnerwort = wort;
  steuerung = std::move(datei);
  status = verworfen;
}

// Finds a value in the first line that begins with zeile and contains wort. From a line Netz
// Name="a b" Zahl=7 in angle brackets, Name gives a b and Zahl gives 7. The blank before the key
// keeps Name from matching inside Vorname. An unquoted value ends at a blank, a slash or the
// closing bracket; without a hit the result is empty.
std::string steuerwert(std::string_view zeile, std::string_view wort) {
  const std::string anfang = "<" + std::string(zeile) + " ", schluessel = " " + std::string(wort) + "=";
  for (std::string_view rest = steuerung; !rest.empty();) {
    const std::size_t laenge = std::min(rest.find('\n'), rest.size());
    const std::string_view text = gekuerzt(rest.substr(0, laenge));
    // The last line may lack its line break. With 5 characters left, laenge is 5 and min(6, 5)
    // removes just these, where removing 6 would be undefined.
    rest.remove_prefix(std::min(laenge + 1, rest.size()));
    const std::size_t ort = text.find(schluessel);
    if (!text.starts_with(anfang) || ort == std::string_view::npos) continue;
    const std::string_view wert = text.substr(ort + schluessel.size());
    const bool in_strichen = wert.starts_with('"');
    return std::string(in_strichen ? wert.substr(1, wert.find('"', 1) - 1) : wert.substr(0, wert.find_first_of(" />")));
  }
  return {};
}

void partnerversion_schreiben() {
  constexpr int modelldatei = 101, ergebnisdatei = 101;
  viewer4tolvare_schreiben(1);
  // Both versions share one number, the model file in the millions: 101 and 101 give 101000101.
  parameter_schreiben(P_DATEIVERSION, modelldatei * 1000000 + ergebnisdatei);
}

void viewer_sets_ausblenden() {
  if (!partnerwort) return;
  for (const Setart& a : arten)
    for (int s = 1; s <= satz_anzahl(speicher[a.art]); ++s) setdarstellung(speicher[a.art], s) &= ~SET_SICHTBAR;
}

bool ohne_sets_oeffnen(std::string_view) {
  viewer_sets_ausblenden();
  return true;
}

// The prefix decides the kind of set and the rest is its name: TI_Kset_Rand looks for Rand among
// the node sets. Other entries, or a name that is not found, change nothing.
void spannungshaken_zeigen(std::string_view item) {
  for (const Setart& a : arten)
    if (item.starts_with(a.vorsilbe))
      if (const int set = setnummer_bestimmen(speicher[a.art], item.substr(a.vorsilbe.size()))) haken_setzen(a, set);
}

void sets_uebergeben() {
  for (const Setart& a : arten)
    for (int s = 1; s <= satz_anzahl(speicher[a.art]); ++s) {
      const bool gewaehlt = baumeintrag_angekreuzt(a.gruppe, setname(speicher[a.art], s));
      // The bit is cleared before it is set anew, so a set whose tick was removed loses it, while
      // visibility and stress bits stay.
      setdarstellung(speicher[a.art], s) = (setdarstellung(speicher[a.art], s) & ~SET_GEWAEHLT) | (gewaehlt ? SET_GEWAEHLT : 0);
    }
}

int partnerstatus() { return status; }

}  // namespace korvex
