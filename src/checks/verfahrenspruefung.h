// The kind of computation: what it needs, cannot do, or takes no notice of. Findings go to the run log.
#pragma once

namespace korvex {

void verfahren_pruefen();

}  // namespace korvex
