// What of a bulk-data deck no reader takes over: cards, and fields that would change the result.
#pragma once

namespace korvex {

void ungelesenes_nennen();  // for auslassungen_melden, after all readers

}  // namespace korvex
