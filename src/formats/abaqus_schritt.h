// *STEP, *END STEP, the procedure keywords and *PARAMETER: the settings of the run.
#pragma once

namespace korvex {

void abaqusstep2korvexberechnung();

}  // namespace korvex
