// The program that shows this viewer in a window of its own, and what its control file says. Its user looks at a part and ticks
// sets; the partner reads them from the saved model.
//
//   <Sprache Sprache="englisch"/>
//   <Viewer Breite="1200" Hoehe="700"/>
//
//   steuerwert("Viewer", "Breite") == "1200";  // empty when the line or the word is missing
//
// A row in the tables of menus, tree and dialogs stands there always, or has one of these marks.
#pragma once

#include <string>
#include <string_view>

namespace korvex {

enum Partnermerkmal : unsigned { NUR_ALLEIN = 0x100, NUR_PARTNER = 0x200 };
bool steht_hier(unsigned merkmale);

int tolvare();  // 0 alone, 7 in a partner's window
void partner_setzen(int wort, std::string steuerung = {});
std::string steuerwert(std::string_view zeile, std::string_view wort);

void partnerversion_schreiben();                    // what the partner asks model and result files for; after a model was read
void viewer_sets_ausblenden();                      // in a partner's window no set is shown until it is clicked
bool ohne_sets_oeffnen(std::string_view);           // for dialogs that mark what is picked
void spannungshaken_zeigen(std::string_view item);  // at the menu of this set: which of its stresses the partner shall leave out
void sets_uebergeben();                             // what is ticked goes into the model, before it is saved
int partnerstatus();                                // exit status: 1 the user took over what he chose, 2 he did not

}  // namespace korvex
