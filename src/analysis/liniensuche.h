// Keeps Newton's method from running away where a body yields, or where rubber would be turned inside out.
//
//   force                   At a, the material has just begun to yield and is soft. The tangent there leads back to b, deep
//     |     ____a__         in the elastic range, and from b the next one leads further still. So before an iteration is
//     |    /    :           solved, the last increments are shortened until the residual does little work on them.
//     |   /     :
//   --b--/------a---> way
//
//   system_aufbauen();                               // matrix, right-hand side and residual at the node values
//   zuwachs_verkuerzen([] { system_aufbauen(); });   // builds them again, nearer to the values before, while it helps
//   lineares_gleichungssystem_loesen();
//   zuwachs_merken();
//
// Only models with a plastic material or with rubber are looked at.
#pragma once

namespace korvex {

void zuwachs_verkuerzen(void (*system_aufbauen)());
void zuwachs_merken();

}  // namespace korvex
