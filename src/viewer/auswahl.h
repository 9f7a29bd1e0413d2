// From a pick to the dialog: the way that the selection panel shows turns a click, an outline or a typed text into marks on
// nodes, elements and constraints; then the open dialog gets its event. What marked nothing never reaches the dialog.
//
//   viewer_elementevent_auswerten(AUSWAHL, 410, 230);     // a click into the 3D view
//   viewer_elementevent_auswerten(AUSWAHL_FERTIG, 0, 0);  // the box, outline, chain or loop is complete
//   viewer_knotenevent_auswerten(EINGABE, 0, 0);          // "12:10 3" was typed: nodes 3, 10, 11 and 12
//
// "A" picks everything, "S" everything that is shown.
#pragma once

namespace korvex {

enum Auswahlereignis { AUSWAHL_FERTIG = 201, AUSWAHL_ZURUECK = 202, AUSWAHL_VERWERFEN = 203 };

void viewer_knotenevent_auswerten(int ereignis, int x, int y);
void viewer_elementevent_auswerten(int ereignis, int x, int y);

// A chain, a loop and a polygon have several steps. The context menu of the 3D area finishes them, takes back the last step or
// drops them all.
bool auswahl_offen();                   // this is the way of picking
bool auswahl_begonnen();                // there is a first step
void auswahl_fortsetzen(int ereignis);  // to the panel of this way

// OK of a dialog finishes what is begun, and takes numbers that still wait for Return. False: nothing was picked, or the dialog
// has refused it. Then one message has said so, and everything is as it was.
bool auswahl_abschliessen();

}  // namespace korvex
