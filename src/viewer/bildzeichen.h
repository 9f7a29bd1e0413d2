// The pictures of buttons, menus and tree items, by the names that the widgets ask for: "Lupe", "Undo", "Balken", ...
// All are drawn as shapes in one hand: dark lines, blue bodies, orange for what is picked or loaded.
#pragma once

namespace korvex {

void bildzeichen_erzeugen();

}  // namespace korvex
