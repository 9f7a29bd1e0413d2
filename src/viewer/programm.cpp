// Commands for the program as a whole.
#include <utility>

#include "toolkit/ansicht.h"
#include "toolkit/dienste.h"
#include "toolkit/tooltip.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/hauptfenster.h"

namespace korvex {

void programm_beenden(int) {
  if (verwerfen_erlaubt("KORVEX beenden?")) kwView_beenden();
}

namespace {

std::string startmeldung;

// std::exchange empties the store while it hands the text to the box, so a message noted later
// doesn't repeat this one.
void startmeldung_zeigen(int) {
  kwTimer_stoppen(startuhr);
  kwNachricht(1, std::exchange(startmeldung, ""));
}

constexpr Befehl tabelle[] = {
    {"KW_START", startmeldung_zeigen},
    {"MI_Ende", programm_beenden},
    {"MI_Tooltips", [](int) { kwTooltips_aktivieren(); }},
};

}  // namespace

extern const std::span<const Befehl> befehle_programm = tabelle;

void nach_dem_start_melden(std::string text) {
  constexpr int fenster_steht = 200;  // milliseconds
  // Messages that arrive before the clock runs out are gathered in one text, each on a new line,
  // and one box shows them together.
  startmeldung += (startmeldung.empty() ? "" : "\n") + text;
  kwTimer_starten(startuhr, fenster_steht);
}

}  // namespace korvex
