#include "platform/hilfsordner.h"

#include <cstdlib>
#include <filesystem>

namespace korvex {

Hilfsordner::Hilfsordner() {
  std::error_code fehler;
  std::string name = (std::filesystem::temp_directory_path(fehler) / "korvex-XXXXXX").string();
  if (!fehler && mkdtemp(name.data())) pfad = name;
}

Hilfsordner::~Hilfsordner() {
  std::error_code fehler;
  if (!pfad.empty()) std::filesystem::remove_all(pfad, fehler);
}

}  // namespace korvex
