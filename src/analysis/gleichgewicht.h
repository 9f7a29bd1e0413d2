// Is a structure in balance when its last step has used up its iterations? Of load cases each step is the last one.
//
//   force                  Newton's method has come to u. There the body holds with f(u) alone: the rest of the load is carried
//  load ------/-----       by nothing, and the stresses belong to another load than that of the deck.
//        | rest
//  f(u) -/----------
//       /:
//      / u        way
#pragma once

#include <string>

namespace korvex {

// False, with an error in the log, when more than a hundredth of the load is left over. Where it is true, stresses and
// reactions are those of the state that was reached. Costs an assembly, and nothing in a linear analysis or over time, where
// inertia carries what is left over.
bool struktur_im_gleichgewicht();

// False, with an error in the log, when large displacements have turned a solid inside out: the law of *ELASTIC has a balance
// there, too.
bool volumen_sind_heil();

// The last iteration has balanced no more than what rounded displacements make.
bool nur_rundung_uebrig();

// A warning where the load has pushed a structure beyond the point at which it buckles: an iteration comes to rest on a summit as
// well as in a valley. At the end of a static run or load case, after its last solve.
void knicken_melden();

// A warning where all loads go straight into supports, and nothing has moved: new nodes between two supports are held as well.
void gelagerte_last_melden();

// A warning where joints have added force, or swallowed it: supports carry something else than what acts.
void verfaelschte_kraefte_melden();

// Inertia does not carry what the last iteration of a step over time still throws about: an error where that moves the part by
// more than a hundredth of its size.
void unfertige_bewegung_melden();

// The error of a part that iterations have thrown about. Where a flow moves it, their coupling is to blame, not what the text
// says; but a first solve that fails has not been coupled to anything yet.
void bewegungsfehler_melden(const std::string& ohne_kopplung);

void auseinanderlaufen_melden(double weg);  // the error of a part that has moved so far because nothing carries the load

// The line of a warning that names the load case, empty in a run without them. The window shows a warning once.
std::string im_lastfall();

std::string gummihinweis();  // the rest of an error, where *ELASTIC gives way under what only rubber bears; else empty

bool nichtlinear();  // later iterations may still change something

}  // namespace korvex
