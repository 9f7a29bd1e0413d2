// The protocol of a fatigue computation at one node, written over the 3D view, and the preview of a map.
//
//   Protokoll der Lebensdauerberechnung
//   Knotennummer: 17 Schicht: 1, Schnittebene: 5 von 18 (Schnittwinkel: 40.00)
//   Woehlerlinie: sigma_d: 100.0, ND: 2000000, k: 5, kII: 9
//   ...
//   Nummer    Klassen      Haeufigkeit ...
//             (von/nach)
//   ---------------------------------------
//   1         3 / 17       12          ...
//
// Both draw a record of the journal and read it only as far as it reaches.
#pragma once

namespace korvex {

void viewer_info_lebensdauer_protokoll(int eintrag);  // records 200102
void viewer_info_globusdatei(int eintrag);            // records {903002, n, points, -, x and y of each point, pairs of points}

}  // namespace korvex
