/*
 * Records a failing element in the state shared by all threads; element 0 there means that none
 * has failed yet.
 */
#include "elements/elementfehler.h"

#include <mutex>
#include <string>

#include "model/laufzustand.h"

namespace korvex {

void elementfehler(int element, std::string_view grund) {
  static std::mutex sperre;
  const std::lock_guard allein(sperre);
  auto& erster = laufzustand.elementfehler;
  if (!erster.element || element < erster.element) erster = {element, std::string(grund)};
}

}  // namespace korvex
