// What a model holds and the files of other programs have no place for.
//
//   ungeschriebenes_melden({R_VERSCHIEBUNG, R_PUNKTLAST});   // ends a writer: the kinds of condition that it has written
//
//   Nicht geschrieben:
//   Schwerkraft (ohne diese Last): 1 mal
//   Fliesskurve STAHL (mit anderer Steifigkeit): 1 mal
//
// A new writer for such a file needs no list of its own: rows are added to the table in ungeschriebenes.cpp.
#pragma once

#include <initializer_list>

namespace korvex {

void ungeschriebenes_melden(std::initializer_list<int> bedingungen);

}  // namespace korvex
