#include "graphics/palettentitel.h"

#include <algorithm>

#include "model/einstellungen.h"

namespace korvex {

namespace {

constexpr int ALLE = -1, ATTRIBUTE = 18000;
enum Partner { AUCH_OHNE, NUR_PARTNER };  // of the partner product, whose results mean something else

struct Titel {
  int schluessel, komponente;
  std::string_view deutsch, englisch = {};  // none: the German one
  Partner partner = AUCH_OHNE;
};

// The first row that fits holds. Keys of elements stand under those of the nodes.
// clang-format off
constexpr Titel titel[] = {
    {204, ALLE, "Temperaturen", "temperature"},
    {231, 0, "Verschiebungsbetrag", "Total displacement"},
    {231, 1, "x-Verschiebung", "x-displacement"},
    {231, 2, "y-Verschiebung", "y-displacement"},
    {231, 3, "z-Verschiebung", "z-displacement"},
    {231, ALLE, "Verschiebungen", "translation"},
    {239, ALLE, "Optimierungsdichte"},
    {251, 0, "Betrag Lagerkraft"},
    {251, 1, "Kraft Fx"},
    {251, 2, "Kraft Fy"},
    {251, 3, "Kraft Fz"},
    {252, 0, "Betrag Kontaktkraft"},
    {252, 1, "Kraft Fx"},
    {252, 2, "Kraft Fy"},
    {252, 3, "Kraft Fz"},
    {281, 0, "Geschwindigkeit Betrag"},
    {281, 1, "Geschwindigkeit Vx"},
    {281, 2, "Geschwindigkeit Vy"},
    {281, 3, "Geschwindigkeit Vz"},
    {281, 4, "Druck"},
    {281, 5, "Turbulenzenergie"},
    {281, 6, "Dissipation"},
    {281, ALLE, "Stroemungsergebnisse"},
    {619, 0, "Mises-Vergleichsspannung", "Mises equivalent stress"},
    {619, 1, "sigma_x"},
    {619, 2, "sigma_y"},
    {619, 3, "sigma_z"},
    {619, 4, "tau_xy"},
    {619, 5, "tau_xz"},
    {619, 6, "tau_yz"},
    {619, 7, "erste Hauptspannung", "first principle stress"},
    {619, 8, "zweite Hauptspannung", "second principle stress"},
    {619, 9, "dritte Hauptspannung", "third principle stress"},
    {619, 10, "bezogener Spannungsgradient", "relative stress gradient"},
    {619, 11, "sigma_x (Oberflaeche)", "sigma_x (surface)"},
    {619, 12, "sigma_y (Oberflaeche)", "sigma_y (surface)"},
    {619, 13, "tau_xy (oberflaeche)", "tau_xy (surface)"},
    {619, 14, "erste Hauptspannung (Oberflaeche)", "first principle stress (surface)"},
    {619, 15, "zweite Hauptspannung (Oberflaeche)", "second principle stress (surface)"},
    {619, 16, "sigma_max / max. Hauptspannung", "sigma max / maximale principle stress"},
    {619, 17, "max. Schubspannung", "max. shear stress"},
    {619, 18, "bezogener Spannungsgradient sigma_x (Oberflaeche)", "relative stress gradient sigma_x (surface)"},
    {619, 19, "bezogener Spannungsgradient sigma_y (Oberflaeche)", "relative stress gradient sigma_y (surface)"},
    {619, 20, "bezogener Spannungsgradient tau_xy (Oberflaeche)", "relative stress gradient tau_x (surface)"},
    {619, 21, "bezogener Spannungsgradient erste Hauptspannung (Oberflaeche)", "relative stress gradient first principle stress (surface)"},
    {619, 22, "bezogener Spannungsgradient zweite Hauptspannung (Oberflaeche)", "relative stress gradient second principle stress (surface)"},
    {619, 23, "Kantengradient"},
    {619, ALLE, "Spannungen", "stresses"},
    {631, ALLE, "Balkenradien"},
    {701, 0, "Schadenssumme", "Damage sum", NUR_PARTNER},
    {701, 1, "Aequivalente Ampl. 1", "Equivalent ampl. 1", NUR_PARTNER},
    {701, 2, "Aequivalente Ampl. Summenlastspielzahl", "Equivalent ampl. sum of load cycles", NUR_PARTNER},
    {701, 3, "Aequivalente Ampl. Ecklastspielzahl", "Equivalent ampl. corner load", NUR_PARTNER},
    {701, 4, "Auslastungsgrad", "Degree of utilization", NUR_PARTNER},
    {701, 0, "Schaedigung", "Damage sum"},
    {701, 1, "Lastspielzahl Nv"},
    {701, 2, "Amplitude 1"},
    {701, 3, "Amplitude N"},
    {701, 4, "Sicherheit", "Safety"},
    {711, 0, "Schadenssumme", "Damage sum"},
    {711, 1, "Schweissnahtnummer", "Weld number"},
    {711, 2, "FAT-Klasse", "Detail class"},
    {711, 3, "Aequivalente Ampl. 1", "Equivalent ampl. 1"},
    {711, 4, "Aequivalente Ampl. Summenlastspielzahl", "Equivalent ampl. sum of load cycles"},
    {711, 5, "Aequivalente Ampl. Ecklastspielzahl", "Equivalent ampl. corner load"},
    {711, 6, "Auslastungsgrad", "Degree of utilization"},
    {711, 7, "Verw.Strukturspg"},
    {721, 0, "Amplitude", "Amplitude", NUR_PARTNER},
    {721, 0, "Aequivalente Ampl. 1", "Equivalent ampl. 1"},
    {721, 1, "Auslastungsgrad", "Degree of utilization"},
    {721, 2, "Sicherheit", "Safety"},
    {721, 3, "Schweissnahtnummer", "Weld number"},
    {721, 4, "FAT-Klasse", "Detail class"},
    {731, 0, "Amplitude", "Amplitude", NUR_PARTNER},
    {731, 0, "Aequivalente Ampl. 1", "Equivalent ampl. 1"},
    {731, 1, "Auslastungsgrad", "Degree of utilization"},
    {731, 2, "Sicherheit", "Safety"},
    {741, 0, "Auslastungsgrad (statisch)", "Degree of utilization (static)"},
    {741, 1, "Auslastungsgrad (Ermuedung)", "Degree of utilization (fatigue)"},
    {ATTRIBUTE, 1, "Temperatur", "Temperature"},
    {ATTRIBUTE, 2, "Rauhigkeit", "Roughness"},
    {ATTRIBUTE, 3, "FAT-Klasse", "Detail class"},
    {ATTRIBUTE, 4, "Schweissnahtnummer"},
    {ATTRIBUTE, 5, "Blechdicke", "Sheet thickness"},
    {ATTRIBUTE, 6, "Randschichtfaktor"},
    {ATTRIBUTE, 7, "Schutzschichtfaktor"},
    {ATTRIBUTE, 8, "Woehlerliniennummer"},
    {ATTRIBUTE, 9, "Dauerfestigkeit"},
    {ATTRIBUTE, 10, "Woehlerliniensteigung"},
    {20001, 0, "Temperatur", "Temperature"},
    {20001, 1, "FAT-Klasse", "Detail class"},
    {20001, 2, "Blechdicke", "Sheet thickness"},
    {20001, 3, "Rauhigkeit", "Roughness"},
    {21001, 0, "Temperatur", "Temperature"},
    {21001, 1, "Rauhigkeit", "Roughness"},
    {21001, 2, "Schweissnahtnummer", "Weld number"},
};
constexpr Titel sonstige = {0, ALLE, "Ergebnisse"};
// clang-format on

// Results of elements are called as those of the nodes; attributes count in their key.
struct Ergebnis {
  int schluessel, komponente;
};
Ergebnis eingeordnet(int schluessel, int komponente) {
  constexpr int gleich[][2] = {{599, 619}, {702, 701}, {712, 711}, {751, 711}, {752, 711}, {722, 721}, {732, 731}, {742, 741}};
  for (const auto& [alias, name] : gleich)
    if (schluessel == alias) return {name, komponente};
  const int gruppe = schluessel / 1000;
  if ((gruppe == 18 || gruppe == 19) && schluessel % 1000 < 100) return {ATTRIBUTE, schluessel % 1000};
  return {schluessel, komponente};
}

}  // namespace

std::string_view palettentitel(int schluessel, int komponente) {
  const Ergebnis gesucht = eingeordnet(schluessel, komponente);
  const auto schluessel_passt = [&](const Titel& t) { return t.schluessel == gesucht.schluessel; };
  const auto alles_passt = [&](const Titel& t) {
    return schluessel_passt(t) && (t.komponente == ALLE || t.komponente == gesucht.komponente) &&
           (t.partner == AUCH_OHNE || viewer4tolvare());
  };
  const Titel* gefunden = std::ranges::find_if(titel, alles_passt);
  if (gefunden == std::end(titel)) {
    if (std::ranges::any_of(titel, schluessel_passt)) return {};
    gefunden = &sonstige;
  }
  return Sprache_lesen() == 1 && !gefunden->englisch.empty() ? gefunden->englisch : gefunden->deutsch;
}

}  // namespace korvex
