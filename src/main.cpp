#include "viewer/start.h"

int main(int anzahl, char** argumente) { return korvex::programm_starten(anzahl, argumente); }
