// Commands for the program as a whole.
#include "toolkit/ansicht.h"
#include "toolkit/dienste.h"
#include "toolkit/tooltip.h"
#include "viewer/befehle.h"
#include "viewer/hauptfenster.h"

namespace korvex {

void programm_beenden(int) {
  if (kwNachricht(2, viewer_sprache("KORVEX beenden?")) == 1) kwView_beenden();
}

namespace {

constexpr Befehl tabelle[] = {
    {"MI_Ende", programm_beenden},
    {"MI_Tooltips", [](int) { kwTooltips_aktivieren(); }},
};

}  // namespace

extern const std::span<const Befehl> befehle_programm = tabelle;

}  // namespace korvex
