#include <new>

#include "model/parameter.h"
#include "viewer/start.h"

int main(int anzahl, char** argumente) {
  std::set_new_handler([] { korvex::fehlender_arbeitsspeicher(1); });
  return korvex::programm_starten(anzahl, argumente);
}
