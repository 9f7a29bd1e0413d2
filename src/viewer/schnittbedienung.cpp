// The cut plane: its button, and the panel with axis, place and direction that stands in the menu bar while it is on.
#include "graphics/ansichtsbild.h"
#include "graphics/schnittebene.h"
#include "model/einstellungen.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/menue.h"
#include "toolkit/slider.h"
#include "viewer/befehle.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Six parameters: a point of the plane and its normal. The slider runs through the shown part.
void ebene_legen() {
  float box[6] = {};
  schnittebene_minmax_bestimmen(box);
  const std::string text = text_lesen("CX_Schnittebene");
  const int achse = text.starts_with('x') ? 0 : text.starts_with('y') ? 1 : 2;
  const float anteil = static_cast<float>(kwSlider_Schieberposition_lesen("SL_Schnittebene")) / 100;
  Schnittflaechenparameter_schreiben(1 + achse, box[achse] + (box[achse + 3] - box[achse]) * anteil);
  for (int i = 0; i < 3; ++i) Schnittflaechenparameter_schreiben(4 + i, 0);
  Schnittflaechenparameter_schreiben(4 + achse, kwCheckbutton_Checkbox_lesen("CB_Schnittebene") ? -1.f : 1.f);
}

void anpassen(int) {
  ebene_legen();
  viewer_zeichnen(1);
}

void umschalten(int) {
  const int an = !Schnittflaeche_lesen();
  if (an) ebene_legen();
  Schnittflaeche_schreiben(an);
  kwContainer_Sichtbarkeit_setzen("CO_Schnittebene", an);
  kwMenubar_Update("MB_Menubar");
  viewer_zeichnen(1);
}

constexpr Befehl tabelle[] = {
    {"BT_Schnittebene", umschalten}, {"CX_Schnittebene", anpassen}, {"SL_Schnittebene", anpassen}, {"CB_Schnittebene", anpassen}};

}  // namespace

extern const std::span<const Befehl> befehle_schnitt = tabelle;

}  // namespace korvex
