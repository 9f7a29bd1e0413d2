#include "platform/hilfsordner.h"

#include <cstdlib>
#include <filesystem>

namespace korvex {

namespace {

// As std::filesystem::temp_directory_path() does, which has no name for a folder that is missing.
std::string ordner_fuer_hilfsdateien() {
  for (const char* variable : {"TMPDIR", "TMP", "TEMP", "TEMPDIR"})
    if (const char* ordner = std::getenv(variable); ordner && *ordner) return ordner;
  return "/tmp";
}

}  // namespace

Hilfsordner::Hilfsordner() : darueber(ordner_fuer_hilfsdateien()) {
  std::string name = darueber + "/korvex-XXXXXX";
  if (mkdtemp(name.data())) pfad = name;
}

Hilfsordner::~Hilfsordner() {
  std::error_code fehler;
  if (!pfad.empty()) std::filesystem::remove_all(pfad, fehler);
}

}  // namespace korvex
