// The widgets in words, for the debugger.
//
//   call ausgabe("")                      // all of them to the terminal, or into the file of this name
//   call textbox_protokoll("TB_Tabelle")
//   set var korvex::kwdebug = 1           // from now on: which widgets are drawn, and in which order
//
//    II: 12 TYP: kwButton NAME: BT_Ok MUTTER: 3 SCHWESTER: 13 TOCHTER: 0 XX: 10 YY: 5 BREITE: 80 HOEHE: 20
#pragma once

#include <string_view>

namespace korvex {

void ausgabe(const char* pfad);
void textbox_protokoll(const char* name);

enum Kwdebug { KWDEBUG_TERMINAL = 1, KWDEBUG_DATEI = 2 };  // the latter into kwview_kwdebug.dat
extern int kwdebug;
void kwDebug(int n, std::string_view text);

}  // namespace korvex
