// Deletes nodes that no element uses.
#include "model/knoten.h"
#include "model/verweise.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// Collects picked nodes that are free and deletes them on OK. Each pick goes through aufnehmen,
// which asks the marks set by loeschbare_knoten_markieren about every node and puts the free ones
// into the journal. On OK auswerten reads the journal back, marks its nodes and has them deleted.
constexpr int schluessel = 14100, nummer_box_polygon = 7;

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_KnotenLoeschen",
                                 .titel = "freie Knoten loeschen",
                                 .speichern = "Knoten loeschen",
                                 .knotenmodi = nummer_box_polygon}};
constexpr Vorschau vorschauen[] = {{.key = schluessel, .farbe = INFO_WEG, .liste = knoten_zeigen}};
constexpr Dialogteil teile[] = {{"CO_Knotenloeschen_OkAbbrechen", "", 0, 0, 215, 40},
                                {"CO_Knotenloeschen_Knotenauswahl", "", 0, 0, 215, 200}};

// Free ones are recorded. Those that a set or a condition needs are refused; what elements use is simply not meant.
int aufnehmen() {
  std::vector<int> freie;
  bool geschuetzt = false;
  const std::vector<int> gewaehlt = knoten_uebernehmen();
  // The answers in the loop rest on these marks, so they are set before it and taken back after
  // it. A 0 means free and GESCHUETZT means refused; any other mark is passed over without a
  // message.
  loeschbare_knoten_markieren(1);
  for (const int k : gewaehlt) {
    if (knoten_markieren(k, 0) == 0) freie.push_back(k);
    geschuetzt |= knoten_markieren(k, 0) == GESCHUETZT;
  }
  loeschbare_knoten_markieren(0);
  // Recorded before the refusal, so a mixed pick keeps its free part: of 4, 7 and 9 with 7
  // protected, 4 and 9 are recorded and the message still appears.
  journal_eintragen(schluessel, freie);
  return geschuetzt ? ablehnen(
                          "es koennen freie Knoten nicht geloescht werden, da sie in einem Knotenset oder in einer "
                          "Randbedingung beinhaltet sind")
                    : 0;
}

int auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) return aufnehmen();
  if (ereignis != OK) return -1;
  // All recorded nodes are marked first and then deleted in one call, so no index from the journal
  // is used after a deletion.
  for (const int k : journal_lesen(schluessel)) knoten_markieren(k, GEWAEHLT);
  markierte_knoten_loeschen();
  return 1;
}

}  // namespace

extern const Dialog dialog_knotenloeschen = {.name = "Knotenloeschen",
                                             .auswerten = auswerten,
                                             .modi = modi,
                                             .teile = teile,
                                             .merkmale = ERGEBNIS_AUS,
                                             .sprache = knoten_sprache,
                                             .vorschauen = vorschauen,
                                             .hilfe = "knoten/KnotenLoeschen"};

}  // namespace korvex
