// A run log of its own for a test, and what has been written into it.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "elements/modell.h"
#include "platform/datei.h"

namespace korvex {

struct Protokoll {
  std::filesystem::path ordner = std::filesystem::path(testing::TempDir()) / "korvex_solver";
  std::filesystem::path vorher = std::filesystem::current_path();

  Protokoll() {
    std::filesystem::remove_all(ordner);
    std::filesystem::create_directories(ordner);
    std::filesystem::current_path(ordner);  // scratch files of the solver appear here, if at all
    modell_beginnen();
    record_setzen(korvex_geometriedatei(), "teil.aof");
  }
  ~Protokoll() {
    record_setzen(korvex_geometriedatei(), "");
    std::filesystem::current_path(vorher);
    std::filesystem::remove_all(ordner);
  }
  Protokoll(const Protokoll&) = delete;
  Protokoll& operator=(const Protokoll&) = delete;

  std::string text() const {
    std::string inhalt;
    datei_einlesen("teil.aof", inhalt);
    return inhalt;
  }
};

}  // namespace korvex
