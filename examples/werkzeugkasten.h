// The parts of the window, each in a file of its own. They fill the columns on the left, one section below the other.
#pragma once

// An empty section: a container with a heading, in CO_Werte or CO_Listen.
void abschnitt(const char* spalte, const char* name, const char* titel, int hoehe);

void werte_zeigen();      // buttons, sliders, entries, labels, a canvas
void listen_zeigen();     // a menu bar, combo boxes, a text box, a tree
void menue_aufklappen();  // as if the user had pressed on it
