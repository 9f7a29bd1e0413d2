// What a line of text tells about the shown results of a node or an element: the value with the name of its quantity, and the
// stress tensor from the result file.
//
//   knotenwerttext(4)                      // "uy: 1.25"; empty: no result of nodes is shown, or this one has no name
//   knotenspannungstexte(knoten)           // {"stress: 12.5, 0.0, 0.0, 3.1, 0.0, 0.0", "down: ... up: ...", ""}
//
// A block of the file is read once, however many ask.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace korvex {

std::string knotenwerttext(int knoten);
std::string elementwerttext(int element);

// In the order of what is asked for; empty where nothing is known. Stresses are those of the shown load case.
std::vector<std::string> knotenspannungstexte(std::span<const int> knoten);
std::vector<std::string> elementspannungstexte(std::span<const int> elemente);

}  // namespace korvex
