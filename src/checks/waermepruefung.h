// Temperatures, and what a run makes of them. Findings go to the run log.
#pragma once

namespace korvex {

void waerme_pruefen();
void kalte_teile_melden();  // once the nodes have their order; steady conduction holds those that it finds

}  // namespace korvex
