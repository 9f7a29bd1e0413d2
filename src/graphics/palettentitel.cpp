#include "graphics/palettentitel.h"

#include <algorithm>

#include "formats/bof_datei.h"
#include "model/einstellungen.h"
#include "results/lebenswerte.h"

namespace korvex {

namespace {

constexpr int ALLE = -1;

struct Titel {
  int schluessel, komponente;
  std::string_view deutsch, englisch = {};  // none: the German one
};

// The first row that fits holds. Keys of elements stand under those of the nodes.
// clang-format off
constexpr Titel titel[] = {
    {EB_TEMPERATUR, ALLE, "Temperaturen", "temperature"},
    {EB_VERSCHIEBUNG, 0, "Verschiebungsbetrag", "Total displacement"},
    {EB_VERSCHIEBUNG, 1, "x-Verschiebung", "x-displacement"},
    {EB_VERSCHIEBUNG, 2, "y-Verschiebung", "y-displacement"},
    {EB_VERSCHIEBUNG, 3, "z-Verschiebung", "z-displacement"},
    {EB_VERSCHIEBUNG, ALLE, "Verschiebungen", "translation"},
    {EB_OPTIMIERUNGSDICHTE, ALLE, "Optimierungsdichte"},
    {EB_REAKTIONSKRAFT, 0, "Betrag Lagerkraft"},
    {EB_REAKTIONSKRAFT, 1, "Kraft Fx"},
    {EB_REAKTIONSKRAFT, 2, "Kraft Fy"},
    {EB_REAKTIONSKRAFT, 3, "Kraft Fz"},
    {EB_KONTAKTKRAFT, 0, "Betrag Kontaktkraft"},
    {EB_KONTAKTKRAFT, 1, "Kraft Fx"},
    {EB_KONTAKTKRAFT, 2, "Kraft Fy"},
    {EB_KONTAKTKRAFT, 3, "Kraft Fz"},
    {EB_STROEMUNG, 0, "Geschwindigkeit Betrag"},
    {EB_STROEMUNG, 1, "Geschwindigkeit Vx"},
    {EB_STROEMUNG, 2, "Geschwindigkeit Vy"},
    {EB_STROEMUNG, 3, "Geschwindigkeit Vz"},
    {EB_STROEMUNG, 4, "Druck"},
    {EB_STROEMUNG, 5, "Turbulenzenergie"},
    {EB_STROEMUNG, 6, "Dissipation"},
    {EB_STROEMUNG, ALLE, "Stroemungsergebnisse"},
    {EB_KNOTENSPANNUNG, 0, "Mises-Vergleichsspannung", "Mises equivalent stress"},
    {EB_KNOTENSPANNUNG, 1, "sigma_x"},
    {EB_KNOTENSPANNUNG, 2, "sigma_y"},
    {EB_KNOTENSPANNUNG, 3, "sigma_z"},
    {EB_KNOTENSPANNUNG, 4, "tau_xy"},
    {EB_KNOTENSPANNUNG, 5, "tau_xz"},
    {EB_KNOTENSPANNUNG, 6, "tau_yz"},
    {EB_KNOTENSPANNUNG, 7, "erste Hauptspannung", "first principle stress"},
    {EB_KNOTENSPANNUNG, 8, "zweite Hauptspannung", "second principle stress"},
    {EB_KNOTENSPANNUNG, 9, "dritte Hauptspannung", "third principle stress"},
    {EB_KNOTENSPANNUNG, 10, "bezogener Spannungsgradient", "relative stress gradient"},
    {EB_KNOTENSPANNUNG, 11, "sigma_x (Oberflaeche)", "sigma_x (surface)"},
    {EB_KNOTENSPANNUNG, 12, "sigma_y (Oberflaeche)", "sigma_y (surface)"},
    {EB_KNOTENSPANNUNG, 13, "tau_xy (oberflaeche)", "tau_xy (surface)"},
    {EB_KNOTENSPANNUNG, 14, "erste Hauptspannung (Oberflaeche)", "first principle stress (surface)"},
    {EB_KNOTENSPANNUNG, 15, "zweite Hauptspannung (Oberflaeche)", "second principle stress (surface)"},
    {EB_KNOTENSPANNUNG, 16, "sigma_max / max. Hauptspannung", "sigma max / maximale principle stress"},
    {EB_KNOTENSPANNUNG, 17, "max. Schubspannung", "max. shear stress"},
    {EB_KNOTENSPANNUNG, 18, "bezogener Spannungsgradient sigma_x (Oberflaeche)", "relative stress gradient sigma_x (surface)"},
    {EB_KNOTENSPANNUNG, 19, "bezogener Spannungsgradient sigma_y (Oberflaeche)", "relative stress gradient sigma_y (surface)"},
    {EB_KNOTENSPANNUNG, 20, "bezogener Spannungsgradient tau_xy (Oberflaeche)", "relative stress gradient tau_x (surface)"},
    {EB_KNOTENSPANNUNG, 21, "bezogener Spannungsgradient erste Hauptspannung (Oberflaeche)", "relative stress gradient first principle stress (surface)"},
    {EB_KNOTENSPANNUNG, 22, "bezogener Spannungsgradient zweite Hauptspannung (Oberflaeche)", "relative stress gradient second principle stress (surface)"},
    {EB_KNOTENSPANNUNG, 23, "Kantengradient"},
    {EB_KNOTENSPANNUNG, ALLE, "Spannungen", "stresses"},
    {EB_BALKENRADIUS, ALLE, "Balkenradien"},
    {EB_KNOTENATTRIBUT, 1, "Temperatur", "Temperature"},
    {EB_KNOTENATTRIBUT, 2, "Rauhigkeit", "Roughness"},
    {EB_KNOTENATTRIBUT, 3, "FAT-Klasse", "Detail class"},
    {EB_KNOTENATTRIBUT, 4, "Schweissnahtnummer"},
    {EB_KNOTENATTRIBUT, 5, "Blechdicke", "Sheet thickness"},
    {EB_KNOTENATTRIBUT, 6, "Randschichtfaktor"},
    {EB_KNOTENATTRIBUT, 7, "Schutzschichtfaktor"},
    {EB_KNOTENATTRIBUT, 8, "Woehlerliniennummer"},
    {EB_KNOTENATTRIBUT, 9, "Dauerfestigkeit"},
    {EB_KNOTENATTRIBUT, 10, "Woehlerliniensteigung"},
    {EB_KNOTENWERTE, 0, "Temperatur", "Temperature"},
    {EB_KNOTENWERTE, 1, "FAT-Klasse", "Detail class"},
    {EB_KNOTENWERTE, 2, "Blechdicke", "Sheet thickness"},
    {EB_KNOTENWERTE, 3, "Rauhigkeit", "Roughness"},
    {EB_ELEMENTWERTE, 0, "Temperatur", "Temperature"},
    {EB_ELEMENTWERTE, 1, "Rauhigkeit", "Roughness"},
    {EB_ELEMENTWERTE, 2, "Schweissnahtnummer", "Weld number"},
};
constexpr Titel sonstige = {0, ALLE, "Ergebnisse"};
// clang-format on

// Results of elements are called as those of the nodes; attributes count in their key.
struct Ergebnis {
  int schluessel, komponente;
};
Ergebnis eingeordnet(int schluessel, int komponente) {
  if (schluessel == EB_ELEMENTSPANNUNG) return {EB_KNOTENSPANNUNG, komponente};
  const int gruppe = schluessel / 1000;
  if ((gruppe == 18 || gruppe == 19) && schluessel % 1000 < 100) return {EB_KNOTENATTRIBUT, schluessel % 1000};
  return {schluessel, komponente};
}

}  // namespace

std::string_view palettentitel(int schluessel, int komponente) {
  const bool englisch = Sprache_lesen() == 1;
  if (const std::span<const Lebenswert> werte = lebenswerte(schluessel); !werte.empty()) {
    if (komponente < 0 || komponente >= static_cast<int>(werte.size())) return {};
    const Lebenswert& wert = werte[static_cast<std::size_t>(komponente)];
    return englisch ? wert.englisch : wert.deutsch;
  }
  const Ergebnis gesucht = eingeordnet(schluessel, komponente);
  const auto schluessel_passt = [&](const Titel& t) { return t.schluessel == gesucht.schluessel; };
  const auto alles_passt = [&](const Titel& t) {
    return schluessel_passt(t) && (t.komponente == ALLE || t.komponente == gesucht.komponente);
  };
  const Titel* gefunden = std::ranges::find_if(titel, alles_passt);
  if (gefunden == std::end(titel)) {
    if (std::ranges::any_of(titel, schluessel_passt)) return {};
    gefunden = &sonstige;
  }
  return englisch && !gefunden->englisch.empty() ? gefunden->englisch : gefunden->deutsch;
}

}  // namespace korvex
