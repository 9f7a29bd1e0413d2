// Programs are started with an argument vector, never through a shell.
#pragma once

#include <string>
#include <vector>

namespace korvex {

int prozess_starten(const std::vector<std::string>& argumente);     // detached, goes on by itself; 0 = started
int prozess_ausfuehren(const std::vector<std::string>& argumente);  // waits; exit status, -1 = not started

}  // namespace korvex
