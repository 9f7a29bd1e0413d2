// A whole file as a string; "" when there is none.
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

inline std::string dateiinhalt(const std::filesystem::path& pfad) {
  std::ostringstream text;
  text << std::ifstream(pfad, std::ios::binary).rdbuf();
  return text.str();
}
