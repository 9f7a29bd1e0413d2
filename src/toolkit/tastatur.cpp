/*
 * Translates between keys and characters in both directions over one fixed table. The pair that
 * taste_zuordnen returns makes ziffer_zuordnen give the same character again, once its second
 * value stands in kw.shifttaste. Letters are computed and bypass the table.
 */
#include "toolkit/tastatur.h"

#include "platform/buchstaben.h"
#include "platform/tasten.h"
#include "toolkit/element.h"

namespace korvex {

namespace {

struct Belegung {
  int taste;
  char allein, shift, alt;
};
// A 0 means that the key gives no character in that state, as TASTE_0 + 3 with Shift.
constexpr Belegung belegungen[] = {
    {TASTE_0, '0', '=', '0'},     {TASTE_0 + 1, '1', '!', '1'},   {TASTE_0 + 2, '2', '"', '2'}, {TASTE_0 + 3, '3', 0, '3'},
    {TASTE_0 + 4, '4', '$', '4'}, {TASTE_0 + 5, '5', '%', '5'},   {TASTE_0 + 6, '6', '&', '6'}, {TASTE_0 + 7, '7', '/', '7'},
    {TASTE_0 + 8, '8', '(', '['}, {TASTE_0 + 9, '9', ')', ']'},   {TASTE_LEER, ' ', ' ', ' '},  {TASTE_PLUS, '+', '*', '~'},
    {TASTE_KOMMA, ',', ';', ';'}, {TASTE_MINUS, '-', '_', '_'},   {TASTE_PUNKT, '.', ':', ':'}, {TASTE_RAUTE, '#', '\'', '\''},
    {TASTE_SZ, 's', '?', '\\'},   {TASTE_KLEINER, '<', '>', '|'}, {TASTE_AE, 'a', 'A', 'A'},    {TASTE_OE, 'o', 'O', 'O'},
    {TASTE_UE, 'u', 'U', 'U'},
};

constexpr int shift = 1, alt = 4;

}  // namespace

int ziffer_zuordnen(int taste) {
  if (taste >= TASTE_A && taste <= TASTE_A + 25) return kw.shifttaste ? taste : taste + 'a' - 'A';
  for (const Belegung& b : belegungen) {
    if (b.taste != taste) continue;
    // Two modifiers at once count as Alt, but not for the brackets.
    const bool ziffer = taste >= TASTE_0 && taste <= TASTE_0 + 9;
    // In state 5 TASTE_0 + 8 gives '8', not '[', while TASTE_PLUS still gives '~'.
    if (kw.shifttaste == 0 || (ziffer && kw.shifttaste != shift && kw.shifttaste != alt)) return b.allein;
    return kw.shifttaste == shift ? b.shift : b.alt;
  }
  return 0;
}

bool taste_zuordnen(char zeichen, int* taste, int* shifttaste) {
  const bool gross = zeichen >= 'A' && zeichen <= 'Z';
  if (gross || (zeichen >= 'a' && zeichen <= 'z')) {
    *taste = grossbuchstabe(zeichen);
    *shifttaste = gross ? shift : 0;
    return true;
  }
  for (const Belegung& b : belegungen) {
    // A character of 0 is refused, or it would match the empty place in the table. '_' stands
    // under both Shift and Alt and comes back with Shift.
    if (zeichen == 0 || (zeichen != b.allein && zeichen != b.shift && zeichen != b.alt)) continue;
    *taste = b.taste;
    *shifttaste = zeichen == b.allein ? 0 : zeichen == b.shift ? shift : alt;
    return true;
  }
  return false;
}

}  // namespace korvex
