// A fresh scratch folder for the files that another program reads and writes. It goes with all that stands in it.
//
//   const Hilfsordner ordner;
//   if (!ordner.pfad.empty()) prozess_ausfuehren({"tetgen", "-p", ordner.pfad + "/teil.poly"});
#pragma once

#include <string>

namespace korvex {

struct Hilfsordner {
  std::string darueber;  // the folder for scratch files, in which it stands
  std::string pfad;      // empty when it can't be made

  Hilfsordner();
  ~Hilfsordner();
  Hilfsordner(const Hilfsordner&) = delete;
  Hilfsordner& operator=(const Hilfsordner&) = delete;
};

}  // namespace korvex
