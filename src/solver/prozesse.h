// One computation on several processes of this machine, 2, 4 or 8 of them, each joined to every other by a pipe per direction.
//
//   process 1    deck ─► model ─► loop: assembly ─► K x = b ─► results        owns model and log, starts and ends the others
//                                                     │ ▲
//   2 to P                                            ▼ │                     help the solver (solver/helfer.h)
//
// Every process calls the same collective operations in the same order; data arrive in the order in which they were sent, and
// need no address. Sums are formed as process 1 + 2 + ... + P, and are the same everywhere.
//
//   double summe[2] = {kraft, weg};
//   parallel_double_reduzieren(SUMME, 2, summe, summe);
//
// When somebody dies his pipes close. A helper whose pipe closes ends quietly, so nobody is left behind. In process 1 all later
// operations do nothing and numbers become NaN, until parallel_stoerung_melden puts the error into the log.
#pragma once

#include <string>
#include <vector>

namespace korvex {

// Slots 10 and 11 hold the number of processes and the own one. Process 1 starts the others; false, with an error, when that
// fails. These pass what their command line says about the pipes; false: it is none of ours.
bool parallel_initialisieren(const std::string& rohrliste = "");
void parallel_beenden();  // the others end; who doesn't is ended by force. Nothing when there are none

// The two halves of that: a table of descriptors, two for every ordered pair of processes, and taking the place of this one in
// it, which closes what belongs to others. Empty: the system grants no more.
std::vector<int> rohre_anlegen(int prozesse);
void rohre_uebernehmen(std::vector<int> rohre);
int kwAdressefd(int von, int an);  // place of the reading end of a pipe in the table; its writing end stands behind it

enum Reduktion { MAXIMUM = 1, MINIMUM = 2, SUMME = 3 };

// At most 100 values; `ein` and `aus` may be the same.
void parallel_double_reduzieren(int art, int anzahl, const double* ein, double* aus);
void parallel_warten();  // for all others

// From one process to another, or to all others (0), into the same array there.
void parallel_integer_verschicken(int von, int an, long long anzahl, int* daten);
void parallel_float_verschicken(int von, int an, long long anzahl, float* daten);
void parallel_double_verschicken(int von, int an, long long anzahl, double* daten);

// One message of any kind. Process 1 may call them from any thread, one for each process.
bool parallel_senden(int an, const void* daten, long long bytes);
bool parallel_empfangen(int von, void* daten, long long bytes);

bool parallel_gestoert();
void parallel_stoerung_melden();  // on the main thread, when there is one

// Offered, and not called yet.
void parallel_integer_reduzieren(int art, int anzahl, const int* ein, int* aus);
void parallel_float_reduzieren(int art, int anzahl, const float* ein, float* aus);

}  // namespace korvex
