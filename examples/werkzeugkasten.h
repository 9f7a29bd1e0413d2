// The parts of the window, each in a file of its own. They fill the column on the left, one section below the other.
#pragma once

void abschnitt(const char* name, const char* titel, int hoehe);  // an empty section: a container with a heading

void werte_zeigen();  // buttons, sliders, entries, labels, a canvas
