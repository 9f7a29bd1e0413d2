#include "results/kontaktkraefte.h"

#include <cstdlib>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/randbedingung.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Point 0 is the slave, points 1 to 4 the corners of its face.
struct Kontaktpunkte {
  int knoten[5];
  int ecken;
  float x[5], y[5], z[5];
};

void kraft_eintragen(int knoten, const float* normale, float kraft) {
  const int erster = ersterknotenfreiheitsgrad(knoten);
  for (int i = 0; i < 3; ++i) laufzustand.kontaktkraefte[static_cast<std::size_t>(erster + i)] += kraft * normale[i];
}

// flaeche = element x 10 + side; the contact of large sliding stands at the deformed positions.
bool punkte_bestimmen(int slave, int flaeche, bool verformt, Kontaktpunkte& p) {
  int ecken[5] = {};
  seitenknoten_ohne_physik_bestimmen(1, flaeche / 10, flaeche % 10, ecken);
  p.ecken = ecken[0];
  if (p.ecken != 3 && p.ecken != 4) return false;
  for (int i = 0; i <= p.ecken; ++i) {
    const int knoten = p.knoten[i] = i == 0 ? slave : ecken[i];
    const float* ort = knotenkoordinaten(knoten);
    const float* weg = knotenberechnungsgroessen(knoten);
    p.x[i] = ort[0] + (verformt ? weg[0] : 0.f);
    p.y[i] = ort[1] + (verformt ? weg[1] : 0.f);
    p.z[i] = ort[2] + (verformt ? weg[2] : 0.f);
  }
  return true;
}

void kontaktpaar(int slave, int flaeche, float kraft, bool verformt) {
  Kontaktpunkte p;
  if (!punkte_bestimmen(slave, flaeche, verformt, p)) return;
  float normale[3], lokal[2], abstand, gewichte[4];
  flaechennormale_bestimmen(1, p.ecken, p.x + 1, p.y + 1, p.z + 1, normale);
  mpcwerte_berechnen(p.ecken, p.x, p.y, p.z, lokal, &abstand);
  if (abstand >= kein_abstand) return;
  mpcwerte_begrenzen(p.ecken, lokal);
  mpcwerte_gewichten(p.ecken, lokal, gewichte);
  kraft_eintragen(slave, normale, kraft);
  for (int i = 0; i < p.ecken; ++i) kraft_eintragen(p.knoten[i + 1], normale, -gewichte[i] * kraft);
}

}  // namespace

void kontaktkraefte_berechnen() {
  laufzustand.kontaktkraefte.assign(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1, 0.);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int typ = randbedingungstyp_lesen(i);
    if (typ != R_KONTAKT && typ != R_KONTAKT_KLEINES_GLEITEN) continue;
    const int* rb = randbedingungen_lesen(i);
    const int ende = rb[KONTAKT_SEITEN];
    for (int j = KONTAKT_PAARE, m = 0; j + 2 < ende; j += 3, ++m) {
      const float kraft = integer2float(rb[j + 1]);
      if (kraft == 0) continue;
      if (typ == R_KONTAKT_KLEINES_GLEITEN) {
        if (rb[ende + m] != 0) kontaktpaar(rb[j], rb[ende + m], kraft, false);
      } else if (const int ort = rb[j + 2]; ort != 0) {  // a negative place: the slave lies behind the face
        kontaktpaar(rb[j], rb[std::abs(ort)], ort < 0 ? -kraft : kraft, true);
      }
    }
  }
}

double kontaktkraft(int freiheitsgrad) {
  const std::size_t d = static_cast<std::size_t>(freiheitsgrad);
  return d < laufzustand.kontaktkraefte.size() ? laufzustand.kontaktkraefte[d] : 0.;
}

}  // namespace korvex
