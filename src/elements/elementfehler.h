// An element that cannot be computed: a degenerate shape, a law without values.
//
//   if (!(volumen > 0)) return elementfehler(element, element_entartet);   // from any thread
//
// Of all that fail in one assembly the one with the lowest index is kept, whichever thread met it first. The run reads it with
// elementfehler_melden (elements/strukturelement.h).
#pragma once

#include <string_view>

namespace korvex {

// A reason that begins with a blank, as messages do, is one by itself: the element is not to blame.
void elementfehler(int element, std::string_view grund);
constexpr std::string_view element_entartet = "seine Form ist entartet (Jacobi-Determinante <= 0)";
constexpr std::string_view ohne_elastizitaet = "sein Material hat keine brauchbaren elastischen Werte";
constexpr std::string_view zu_weit_verformt =
    "es verformt\n sich in einem Zeitschritt zu weit. Es sind mehr Zeitschritte noetig, oder das\n Bauteil traegt die Last nicht";

}  // namespace korvex
