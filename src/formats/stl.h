// The shown surface of the model as triangles, in ASCII.
//
//   oberflaechen_bestimmen();
//   if (!stldaten_schreiben("gehaeuse.stl")) ...   // the old "gehaeuse.stl", if any, is untouched
#pragma once

#include <string>

namespace korvex {

int stldaten_schreiben(const std::string& pfad);  // 1 = written

}  // namespace korvex
