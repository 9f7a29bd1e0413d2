// Long lists in the window: each operation on n items and on ten times as many. A factor of 10 is linear; the milliseconds
// are those of the longer list.
//
//   bench_widgets [items]      default 10000
//
//   Baum anlegen           2.21 ms   x 11.3
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "platform/fenster.h"
#include "platform/uhr.h"
#include "toolkit/ansicht.h"
#include "toolkit/baum.h"
#include "toolkit/container.h"
#include "toolkit/routing.h"
#include "toolkit/textfeld.h"

using namespace korvex;

namespace {

// Times a fixed series of list operations on a window, once with n / 10 items and once with n, and
// prints the time for n next to the ratio of the two. The operations run in table order on one
// shared window: the first fills the tree that the next ones read, redraw, scroll, click and
// empty, and the last two fill and clear the text box. Each run resets the toolkit and builds the
// window anew before the clock starts.
std::string item(int i) { return "TI_Eset_" + std::to_string(i); }

void aufbauen() {
  kwView_initialisieren("Fenster", 420, 850);
  kwContainer_erzeugen("CO", "Fenster");
  kwContainer_Abmessungen_setzen("CO", 0, 0, 300, 600);
  kwContainer_Yscroll_setzen("CO");
  kwTreeview_erzeugen("TV", "CO");
  kwTreeviewItem_erzeugen("TI_Elementset", "TV");
  kwTreeviewItem_Expandieren_setzen("TI_Elementset", 1);
  kwTextbox_erzeugen("TB", "Fenster");
  kwTextbox_Abmessungen_setzen("TB", 0, 610, 300, 180);
}

struct Aufgabe {
  const char* name;
  void (*ausfuehren)(int n);
};
const Aufgabe aufgaben[] = {
    {"Baum anlegen",
     [](int n) {
       for (int i = 0; i < n; ++i) {
         kwTreeviewItem_erzeugen(item(i), "TI_Elementset");
         kwTreeviewItem_Text_setzen(item(i), item(i));
         kwTreeviewItem_Checkbox_setzen(item(i), CHECKBOX_OHNE);
       }
     }},
    {"Namen lesen",
     [](int n) {
       char name[kwtextpuffer];
       // Children are counted from 1 here, while the names made by item() count from 0.
       for (int i = 1; i <= n; ++i) kwTreeviewItem_Tochtername("TI_Elementset", i, name);
     }},
    {"Baum zeigen", [](int) { kwTreeview_Update("TV"); }},
    {"ans Ende rollen",
     [](int) {
       kwElement_suchen(KW_CONTAINER, "CO")->wort[VERSATZ_Y] = 1 << 30;
       kwContainer_Update("CO");
     }},
    {"Item druecken", [](int) { kwWindowsMausevent(70, 500, MAUS_LINKS, 1); }},
    {"einzeln loeschen",
     [](int n) {
       for (int i = 0; i < n; ++i) kwElement_loeschen(item(i));
       // Belongs to the task, so the clean-up after the n deletions counts in its time.
       kwElementfeld_aufraeumen();
     }},
    {"Text fuellen",
     [](int n) {
       for (int i = 0; i < n; ++i) kwTextbox_Zeile_einfuegen("TB", textende, item(i));
       kwTextbox_Update("TB");
     }},
    {"Text loeschen", [](int) { kwTextbox_Zeilen_loeschen("TB", 1, textende); }},
};
// Taken from the table, so the result arrays and loops follow when a task is added.
constexpr int anzahl = std::size(aufgaben);

// The best of three windows with n items.
void messen(int n, double (&beste)[anzahl]) {
  // 1e9 seconds lies above any real measurement, so the first run always replaces it.
  std::fill(beste, beste + anzahl, 1e9);
  for (int lauf = 0; lauf < 3; ++lauf) {
    kwView_zuruecksetzen();
    fenster_ohne_anzeige();
    aufbauen();
    eingabe_aufruf([&] {
      for (int i = 0; i < anzahl; ++i) {
        const double start = uhr_sekunden();
        aufgaben[i].ausfuehren(n);
        // The minimum is kept per task, so the values in one result may come from different runs.
        beste[i] = std::min(beste[i], uhr_sekunden() - start);
      }
    });
    kwView_starten(0);
  }
}

}  // namespace

int main(int argumente, char** argument) {
  const int n = argumente > 1 ? std::atoi(argument[1]) : 10000;
  double kurz[anzahl], lang[anzahl];
  // Integer division: the default gives 1000 and 10000 items, and only multiples of ten give an
  // exact factor of 10.
  messen(n / 10, kurz);
  messen(n, lang);
  for (int i = 0; i < anzahl; ++i) std::printf("%-18s %8.2f ms   x %.1f\n", aufgaben[i].name, 1000 * lang[i], lang[i] / kurz[i]);
}
