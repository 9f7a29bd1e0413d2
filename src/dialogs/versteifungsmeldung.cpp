/*
 * Warns the user when versteifte_seiten() has risen above the count taken before the change; an
 * equal or lower count passes without a message.
 */
#include "dialogs/versteifungsmeldung.h"

#include "editing/versteifung.h"
#include "toolkit/dienste.h"
#include "viewer/sprache.h"

namespace korvex {

void versteifung_melden(int vorher) {
  if (versteifte_seiten() > vorher)
    kwNachricht(1, element_sprache("die Schicht daneben ist jetzt zu steif: ihre flachen Elemente biegen sich nicht zwischen den "
                                   "neuen Knoten. Alle Schichten uebereinander verfeinern"));
}

}  // namespace korvex
