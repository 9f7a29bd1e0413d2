// Containers: they hold the other widgets, stack them, scroll them, and split their area in two.
//
//   kwContainer_erzeugen("CO_Dialog", "CO_Splitter");
//   kwContainer_Abmessungen_setzen("CO_Dialog", 0, 0, 215, 400);
//   kwContainer_Yscroll_setzen("CO_Dialog");
//   kwContainer_Toechteranordnung_setzen("CO_Dialog", 2, 10);  // below each other, 10 points apart
#pragma once

#include "toolkit/element.h"

namespace korvex {

// Words of a container. The first ones are known to the store: they decide where the daughters are.
enum Containerwort {
  SCROLL_X,  // position of the horizontal thumb on its track; -1: the container has no such bar
  DAUMEN_X,  // its length; 0: the content fits and the bar is not shown
  SCROLL_Y,
  DAUMEN_Y,
  BEDIENUNG,  // what is being done with a bar or the splitter, see container.cpp; 0 nothing
  ANORDNUNG,  // 2: the visible daughters are stacked
  ABSTAND,
  SPLITTER,  // -1 none, 1 left and right field, 2 top and bottom field
  SPLITTER_LAGE,
  SPLITTER_BREITE,
  ZWEITES_FELD,  // 2: this is the second field of its mother
  RAHMEN,        // distance of the frame from the edge, 0 none
  VERSATZ_X,     // how far the daughters are scrolled, points: the thumb follows it
  VERSATZ_Y,
  ZIEHLAGE,  // where the splitter is being dragged to
};
constexpr int balkenbreite = 17;

int kwContainer_erzeugen(std::string_view name, std::string_view mutter);
void kwContainer_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);
void kwContainer_Abmessungen_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe);
void kwContainer_Xscroll_setzen(std::string_view name);
void kwContainer_Yscroll_setzen(std::string_view name);
void kwContainer_Splitter_setzen(std::string_view name, int richtung, int lage, int breite);
void kwContainer_Splitterfeld_zwei_setzen(std::string_view name);
void kwContainer_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwContainer_Rahmen_setzen(std::string_view name, int abstand);
void kwContainer_Sichtbarkeit_setzen(std::string_view name, int flag);
int kwContainer_Sichtbarkeit_lesen(std::string_view name);
void kwContainer_Tochtercontainer_einbinden(std::string_view platz, std::string_view container);  // takes it from where it was
void kwContainer_Toechteranordnung_setzen(std::string_view name, int anordnung, int abstand);
void kwContainer_Toechterposition_anpassen(std::string_view name);
void kwContainer_Update(std::string_view name);

void kwContainer_Toechter_anordnen(int n);
void kwContainer_zeichnen(int n);
int kwContainerMausevent_ausfuehren(int n, Mausevent e);

// Offered, and not called yet.
void kwContainer_Position_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe);

}  // namespace korvex
