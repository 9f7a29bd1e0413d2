// One RBE2 or RBE3: what it holds, its reference node, and the others with their weights.
//
//   journal   {35530, 2, numbers shown, constraint}
#include <array>
#include <string>

#include "graphics/ansichtsbild.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// One key for the mode, the preview and the journal entry, so that what is picked, drawn and
// listed belongs together.
constexpr int schluessel = 35530, nur_rbe = 0x180;
constexpr Text art = "EY_MPCinfoVerschiebungen", knotenbox = "TB_MPCinfoKnoten", nummern = "CB_MPCinfoNummer";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_ElementInfoMPC",
                                 .titel = "RBE2/RBE3-Info",
                                 .elementmodi = 1,
                                 .elementfilter = nur_rbe}};
constexpr Vorschau vorschauen[] = {
    {.key = schluessel, .farbe = INFO_GEWAEHLT, .liste = kopplungen_zeigen, .erstes = 3, .beschriftung = jedes_bit}};
constexpr Dialogteil teile[] = {
    {"CO_MPCinfoVerschiebungen", "", 0, 0, 215, 50},
    {"LB_MPCinfoVerschiebungen", "CO_MPCinfoVerschiebungen", 10, 0, 204, 20, "MPC-Freiheitsgrade:"},
    {art, "CO_MPCinfoVerschiebungen", 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"CO_MPCinfoKnoten", "", 0, 0, 215, 145},
    {"LB_MPCinfoKnoten", "CO_MPCinfoKnoten", 10, 0, 204, 20, "MPC-Knoten und -Gewichte:"},
    {knotenbox, "CO_MPCinfoKnoten", 10, 25, 204, 120},
    {"CO_MPCinfoAnzeige", "", 0, 0, 215, 20},
    {nummern, "CO_MPCinfoAnzeige", 10, 0, 204, 20, "Knotennummern anzeigen",
     "die Knotennummern der ausgewaehlten MPC werden in der Darstellungsflaeche angezeigt"},
    {"CO_MPCinfo_Elementauswahl", "", 0, 0, 215, 210},
};

// "RBE2, 123": the degrees of freedom as digits.
std::string arttext(int mpc) {
  // Any other type gives an empty text. Bit k - 1 stands for the digit k, so an RBE2 with the bits
  // 0, 1 and 2 reads "RBE2, 123".
  const int typ = mpctyp_lesen(mpc);
  if (typ != MPC_RBE2 && typ != MPC_RBE3) return {};
  std::string text = typ == MPC_RBE2 ? "RBE2, " : "RBE3, ";
  for (int k = 1; k <= 6; ++k)
    if (mpcfreiheitsgrad_lesen(mpc) & 1 << (k - 1)) text += std::to_string(k);
  return text;
}

// The list is a count followed by pairs of node and weight. With a count of 4 the nodes are words
// 1 and 3 and the weights 2 and 4. The first pair is the reference node, which gets a word in
// place of its weight.
std::vector<std::string> knotenzeilen(int mpc) {
  std::vector<std::string> zeilen;
  const int* paare = mpcknoten_lesen(mpc);
  for (int i = 1; i < paare[0]; i += 2) {
    const std::string gewicht = i == 1 ? std::string(element_sprache("Zentralknoten")) : formatiert("%.4f", i2f(paare + i + 1));
    zeilen.push_back(std::to_string(knotennummer_lesen(paare[i])) + ", " + gewicht);
  }
  return zeilen;
}

// Shows the current journal entry, or empties both fields if there is none. It is the last step of
// opening, of each choice and of undo, so the panel follows the journal and keeps no state of its
// own.
bool anzeigen() {
  // Key and count are left out here: word 0 tells whether numbers are shown, word 1 is the
  // constraint.
  const std::span<const int> eintrag = gezeigter_eintrag(schluessel);
  kwEntry_Text_setzen(art, eintrag.empty() ? "" : arttext(eintrag[1]));
  kwEntry_Update(art);
  // The old rows go first, or those of the next constraint would be added below them.
  kwTextbox_Zeilen_loeschen(knotenbox, 1, textende);
  if (!eintrag.empty()) kwTextbox_Zeilen_anfuegen(knotenbox, knotenzeilen(eintrag[1]));
  kwTextbox_Update(knotenbox);
  return true;
}

// What is to be picked has to be seen.
bool oeffnen(Text) {
  // Switches the display on and redraws only if it was off; a setting that already shows them
  // stays as it is.
  if (!RBE_lesen()) {
    RBE_schreiben(2);
    viewer_zeichnen(1);
  }
  return anzeigen();
}

int auswerten(int ereignis) {
  // The checkbox and the picked element are read together for either event, as the entry is
  // replaced as a whole. The element's number is negated to give the constraint that arttext and
  // knotenzeilen look up.
  if (ereignis == AUSWAHL || ereignis == EINGABE)
    journal_ersetzen(schluessel, std::array{kwCheckbutton_Checkbox_lesen(nummern), -elemente_uebernehmen().front()});
  else if (ereignis == RUECKGAENGIG)
    ersetzten_eintrag_zurueckholen();
  else
    return -1;
  // anzeigen returns true, so this is 0, which sets a handled event apart from the -1 above.
  return anzeigen() - 1;
}

}  // namespace

extern const Dialog dialog_mpcinfo = {.name = "MPCinfo",
                                      .auswerten = auswerten,
                                      .oeffnen = oeffnen,
                                      .modi = modi,
                                      .teile = teile,
                                      .vorschauen = vorschauen,
                                      .hilfe = "elemente/ElementeInfoRBE"};

}  // namespace korvex
