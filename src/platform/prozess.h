// Programs are started with an argument vector, never through a shell.
#pragma once

#include <string>
#include <vector>

namespace korvex {

// Detached, goes on by itself; 0 = started. Whoever keeps its number can ask for it:
//
//   int rechnung;
//   prozess_starten({programmdatei(), "INPUT=welle.inp"}, &rechnung);
//   ... if (!prozess_laeuft(rechnung)) ...   // it has ended, however that came about
int prozess_starten(const std::vector<std::string>& argumente, int* prozess = nullptr);
bool prozess_laeuft(int& prozess);  // after the end the number is -1 and can be asked on

// Waits; exit status, -1 = not started or ended by a signal.
//
//   prozess_ausfuehren({"tetgen", "-p", pfad}, {.stumm = true, .rechenzeit = 20});
struct Prozessgrenzen {
  bool stumm = false;  // what it writes to its outputs is dropped
  int rechenzeit = 0;  // seconds of processor time after which it is ended, 0 = any; a busy machine doesn't shorten them
};
int prozess_ausfuehren(const std::vector<std::string>& argumente, const Prozessgrenzen& grenzen = {});

// A program that comes with this one, in the folder EXTERN beside it, or that the system has; empty when there is none.
std::string programm_suchen(const std::string& name);

}  // namespace korvex
