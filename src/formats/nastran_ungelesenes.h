// What of a bulk-data deck no reader takes over: cards, and fields that would change the result.
#pragma once

#include <string_view>

#include "formats/lesemeldungen.h"

namespace korvex {

Auslassungsart art_der_karte(std::string_view name);  // of one that is not read: "CONM2" is a mass

void ungelesenes_nennen();  // for auslassungen_melden, after all readers

}  // namespace korvex
