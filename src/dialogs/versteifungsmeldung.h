// For dialogs that let nodes hang on others.
//
//   const int vorher = versteifte_seiten();    // editing/versteifung.h
//   ...                                        // elements become finer
//   versteifung_melden(vorher);                // a message when layers beside them have become too stiff
#pragma once

namespace korvex {

void versteifung_melden(int vorher);

}  // namespace korvex
