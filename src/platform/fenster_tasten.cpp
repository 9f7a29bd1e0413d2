// Keys of an X server as virtual keys and characters.
#include <X11/Xutil.h>
#include <X11/keysym.h>

#include <algorithm>

#include "platform/fenster_x11.h"
#include "platform/tasten.h"

namespace korvex {

namespace {

// Several key symbols may share one virtual key, such as both Shift keys or the arrows of the
// keypad.
struct Zuordnung {
  KeySym x11;
  int taste;
};
// clang-format off
constexpr Zuordnung zuordnungen[] = {
    {XK_BackSpace, TASTE_RUECK}, {XK_Tab, TASTE_TAB}, {XK_ISO_Left_Tab, TASTE_TAB}, {XK_Return, TASTE_RETURN},
    {XK_KP_Enter, TASTE_RETURN}, {XK_Escape, TASTE_ESC}, {XK_Shift_L, TASTE_SHIFT}, {XK_Shift_R, TASTE_SHIFT},
    {XK_Control_L, TASTE_STRG}, {XK_Control_R, TASTE_STRG}, {XK_Prior, TASTE_SEITE_HOCH}, {XK_KP_Prior, TASTE_SEITE_HOCH},
    {XK_Next, TASTE_SEITE_RUNTER}, {XK_KP_Next, TASTE_SEITE_RUNTER}, {XK_End, TASTE_ENDE}, {XK_KP_End, TASTE_ENDE},
    {XK_Home, TASTE_POS1}, {XK_KP_Home, TASTE_POS1}, {XK_Left, TASTE_LINKS}, {XK_KP_Left, TASTE_LINKS},
    {XK_Up, TASTE_HOCH}, {XK_KP_Up, TASTE_HOCH}, {XK_Right, TASTE_RECHTS}, {XK_KP_Right, TASTE_RECHTS},
    {XK_Down, TASTE_RUNTER}, {XK_KP_Down, TASTE_RUNTER}, {XK_Delete, TASTE_ENTF}, {XK_KP_Delete, TASTE_ENTF},
    {XK_udiaeresis, TASTE_UE}, {XK_Udiaeresis, TASTE_UE}, {XK_odiaeresis, TASTE_OE}, {XK_Odiaeresis, TASTE_OE},
    {XK_adiaeresis, TASTE_AE}, {XK_Adiaeresis, TASTE_AE}, {XK_ssharp, TASTE_SZ},
};
// clang-format on

std::vector<int> umschalter;  // Shift, Ctrl and Alt that are held down

// Small and capital letters give the same key: XK_c and XK_C are both TASTE_A + 2. 0 means that
// there is no virtual key, and x11_taste then goes by the letter alone.
int virtuelle_taste(KeySym k) {
  if (k >= XK_a && k <= XK_z) return static_cast<int>(k - XK_a) + TASTE_A;
  if (k >= XK_A && k <= XK_Z) return static_cast<int>(k - XK_A) + TASTE_A;
  const auto z = std::find_if(std::begin(zuordnungen), std::end(zuordnungen), [k](const Zuordnung& a) { return a.x11 == k; });
  return z == std::end(zuordnungen) ? 0 : z->taste;
}

void umschalter_melden(int taste, int unten, int fenster, double zeit) {
  // Erased first, so a repeated press leaves one entry. x11_tasten_loslassen needs this too: its
  // loop ends because each report removes the key.
  std::erase(umschalter, taste);
  if (unten) umschalter.push_back(taste);
  ereignis_melden({.art = EREIGNIS_TASTE, .fenster = fenster, .code = taste, .unten = unten, .zeit = zeit});
}

}  // namespace

void x11_taste(XKeyEvent& e, int fenster) {
  char text[16];
  KeySym k = NoSymbol;
  const int laenge = XLookupString(&e, text, sizeof text, &k, nullptr);
  const int unten = e.type == KeyPress;
  const double zeit = e.time / 1000.;
  if (k == XK_ISO_Level3_Shift || k == XK_Mode_switch) {  // AltGr is Ctrl and Alt in one key
    umschalter_melden(TASTE_STRG, unten, fenster, zeit);
    return umschalter_melden(TASTE_ALT, unten, fenster, zeit);
  }
  const int taste = virtuelle_taste(k);
  if (taste == TASTE_SHIFT || taste == TASTE_STRG) return umschalter_melden(taste, unten, fenster, zeit);
  // Only the press is dropped. A release still goes out, or a key pressed before Alt would seem
  // held for ever.
  if (e.state & Mod1Mask && unten) return;  // the left Alt belongs to the desktop
  // A key symbol from here on is a letter beyond Latin-1.
  constexpr KeySym unicode = 0x1000000;
  // A single byte from XLookupString is Latin-1 and equals its Unicode number. Beyond that the
  // offset is taken off: 0x1000416 becomes 0x416. Keys such as the arrows give 0.
  const unsigned c = laenge == 1 ? static_cast<unsigned char>(text[0]) : k > unicode ? static_cast<unsigned>(k - unicode) : 0;
  // Backspace yields a control character and Delete 127, so they go out as virtual keys without a
  // letter. With Ctrl held, letters do too. The Ctrl reported for AltGr above does not change
  // e.state, so letters typed with AltGr still count.
  const bool schreibt = c >= ' ' && c != 127 && !(e.state & ControlMask);
  if (!taste && !schreibt) return;
  ereignis_melden(
      {.art = EREIGNIS_TASTE, .fenster = fenster, .code = taste, .unten = unten, .zeichen = schreibt ? c : 0u, .zeit = zeit});
}

// For releases that do not arrive here: without it Shift or Ctrl would stay held for the program.
// They are reported to the main window, the last one pressed first.
void x11_tasten_loslassen(double zeit) {
  while (!umschalter.empty()) umschalter_melden(umschalter.back(), 0, HAUPTFENSTER, zeit);
}

}  // namespace korvex
