// The command line decides which role the program plays.
//
//   KORVEX INPUT=teil.inp DEBUG PROCESSES=4     a computation without a window
//   KORVEX GEOMETRIE=teil.kvx ERGEBNIS=teil.bof the interface with a model and its results
//
// Keys are compared in upper case at the start of an argument; what no key matches is passed over.
#pragma once

#include <string>
#include <vector>

namespace korvex {

struct Startangaben {
  bool stapellauf = false;
  std::string deck;
  int debugmodus = 0;
  int knotensortierung = 2;
  int prozesse = 1, prozessnummer = 1;
  int gigabytes = 0;      // for the factor of the direct solver, 0 = what is free
  int partner = 0;        // 1 control file named, 2 it can be read, 4 viewer inside the partner's window
  std::string steuerung;  // what the control file says
  long long elternfenster = 0;
  int dateien = 0;  // 1 model, 2 results, 4 fatigue parameters
  std::string geometrie, ergebnis, lebensdauer;
  int breite = 1000, hoehe = 800;  // of the drawing area
};

Startangaben startangaben_lesen(const std::vector<std::string>& argumente);
void inidatei_lesen(const std::string& pfad, Startangaben& angaben);

void leeres_modell_anlegen();  // what the interface begins with, in its language; before the main window is built
int programm_starten(int anzahl, char** argumente);  // exit status

}  // namespace korvex
