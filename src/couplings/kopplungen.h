// Turns everything that ties degrees of freedom together into couplings, in an order in which they can be eliminated.
//
//   kopplungen_erzeugen();                       // once per run; the records: model/kopplungssatz.h
//   schurgraf_durch_kopplungen_ergaenzen();      // couplings/schurkomplement.h
//
// Whoever depends on others comes before those:   u1 = u2 + 3 u6,   then   u2 = 0.5 u7 + 0.5 u8
//
// A degree of freedom can depend once only, and not on itself through others. Equations and contacts then let another of theirs
// follow (couplings/naehte.h), and so where a displacement is prescribed. Ties are glued on (couplings/klebschicht.h). Of
// *COUPLING both are errors, and it counts before what is prescribed: unless a rigid one leads a single node, which then leads
// it.
#pragma once

namespace korvex {

void kopplungen_erzeugen();

}  // namespace korvex
