/*
 * Warns of nodes where elements that can turn meet elements that can't and nothing else holds the
 * rotation. Each node collects flags from its elements; couplings clear them, supports rule out
 * further nodes, and last go those where a turning element lies inside the volume.
 */
#include "checks/scharniere.h"

#include <algorithm>
#include <string>
#include <vector>

#include "mesh/einbettung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

// Who ties a node to others, or holds its rotations, has thought of them.
void scharniere_melden() {
  if (fehler_anzahl()) return;
  // All three must be held: with two of them, 0x18, the node can still turn about the third axis
  // and stays a candidate.
  constexpr int drehungen = 0x38;  // as bits of a support
  std::vector<char> beteiligte(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) beteiligte[k] |= drehbarkeit_bestimmen(e);
  // Has to follow the loop over the elements, which would set the flags again. A cleared node
  // can't match the test for both flags below.
  for (int i = 1; i <= verbindungs_anzahl(); ++i)
    if (const int* k = verbindungen_lesen(i); k[1] != KOPPLUNG_BALKENREIHE)
      for (const Kopplungsterm& t : gleichungsterme(k)) beteiligte[t.knoten()] = 0;
  const std::vector<int> gehalten = vorgegebene_freiheitsgrade();
  std::vector<int> scharniere;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (beteiligte[k] == (NICHT_DREHBAR | DREHBAR) && (gehalten[k] & drehungen) != drehungen) scharniere.push_back(k);
  if (scharniere.empty()) return;
  const Knotenelemente elemente = knotenelemente_bestimmen();
  // One turning element inside the volume is enough to drop the node. The rest stay in ascending
  // order, so front() is the lowest.
  std::erase_if(scharniere, [&](int k) {
    return std::ranges::any_of(elemente.am_knoten(k),
                               [&](int e) { return drehbarkeit_bestimmen(e) == DREHBAR && liegt_im_volumen(e, elemente); });
  });
  if (scharniere.empty()) return;
  berechnung_fehler(WARNUNG,
                    std::string(scharnier_am_volumen) +
                        formatiert("\n an %i Knoten, der erste ist > %i <. Elemente im Volumen, so tief, wie sie dick sind,\n"
                                   " spannen sie dort ein. Eigene Knoten mit *CONTACT, FIXED tun es auch",
                                   static_cast<int>(scharniere.size()), knotennummer_lesen(scharniere.front())));
}

}  // namespace korvex
