#include <cstdio>
#include <cstdlib>
#include <new>

#include "model/parameter.h"
#include "platform/faeden.h"
#include "viewer/start.h"

int main(int anzahl, char** argumente) {
  korvex::ohne_blas_faeden_beginnen(argumente);
  std::set_new_handler([] { korvex::fehlender_arbeitsspeicher(1); });
  const int status = korvex::programm_starten(anzahl, argumente);
  std::fflush(nullptr);
  std::_Exit(status);  // an orderly end would wait for the threads of the BLAS
}
