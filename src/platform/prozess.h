// Programs are started with an argument vector, never through a shell.
#pragma once

#include <string>
#include <vector>

namespace korvex {

// Detached, goes on by itself, and nobody hears what it writes to its outputs; 0 = started. Whoever keeps its number can ask
// for it:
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
int prozess_befragen(const std::vector<std::string>& argumente, std::string& antwort);  // likewise, and what it has written

// A process that belongs to this one: it ends when this one does, however that comes about, and the main thread lives as long
// as the process. Of the open descriptors it inherits those named here, under their numbers. Its id, -1 = not started.
//
//   const int kind = kindprozess_starten({programmdatei(), "CHILD=2002"}, {rohr[0]});
//   ...
//   if (kindprozess_abwarten(kind, 10) == laeuft_noch) kindprozess_toeten(kind);
int kindprozess_starten(const std::vector<std::string>& argumente, const std::vector<int>& offene);
constexpr int laeuft_noch = 1000;
int kindprozess_abwarten(int kind, double sekunden);  // exit status, or minus the signal that ended it
void kindprozess_toeten(int kind);

// What a run still has to say when its queue, its terminal or a limit of processor time ends it: called once, in the middle of
// whatever it was doing, so it may take no memory. The signal then ends the process as if nobody had listened.
void bei_abbruch(void (*tun)());

void signal_abfangen(int signal, void (*tun)(int));  // one that is ignored when the program starts, as under nohup, stays so

// In a copy of a process: it ends with its parent, which had this id before the copy was made.
void mit_elternprozess_enden(int elternprozess);

// A pipe carries bytes from one process to another: reading end, writing end.
struct Rohr {
  int lesen = -1, schreiben = -1;
};
bool rohr_anlegen(Rohr& rohr);
void rohr_weiten(const Rohr& rohr);  // for messages of megabytes
void rohr_schliessen(int& ende);     // -1 afterwards
bool ist_rohr(int ende);
void rohrbruch_ueberleben();  // writing to a process that has ended then fails and ends nobody

// All of it; false: the other end is gone.
bool rohr_lesen(int ende, void* daten, long long bytes);
bool rohr_schreiben(int ende, const void* daten, long long bytes);

// A program that comes with this one, in the folder EXTERN beside it, or that the system has; empty when there is none.
std::string programm_suchen(const std::string& name);

}  // namespace korvex
