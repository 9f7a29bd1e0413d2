#include "results/infotexte.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <optional>
#include <string_view>
#include <utility>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "results/attribute.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// ---- Names of the shown quantity

// Of the shown result, as far as it belongs to the nodes, or to the elements.
std::string_view gezeigte_groesse(bool elementweise) {
  const int schluessel = Ergebniskey_lesen();
  if (!Ergebnis_lesen() || elementweise != elementweises_ergebnis(schluessel)) return {};
  if (const int nummer = attributnummer(schluessel)) return attribute[nummer - 1].kurz;
  const Ergebniskomponente* k = ergebniskomponente(schluessel, Ergebniskomponente_lesen());
  return k ? k->kurz : std::string_view{};
}

// Numbers of seams, classes and curves are whole ones.
bool ist_ganzzahl(float wert) {
  constexpr float fast = 0.001f;
  const int nummer = attributnummer(Ergebniskey_lesen());
  if (nummer == 0 || !std::isfinite(wert)) return false;
  return attribute[nummer - 1].ganzzahl || (nummer == WOEHLERLINIENNEIGUNG && wert - std::trunc(wert) < fast);
}

std::string werttext(std::string_view name, float wert) {
  constexpr float fast_nichts = 1e-4f, fast_voll = 0.9999f;  // densities end at 0 and 1
  if (name.empty() || std::isnan(wert)) return {};
  if (Ergebniskey_lesen() == EB_OPTIMIERUNGSDICHTE && std::abs(wert) < fast_nichts) wert = 0;
  if (Ergebniskey_lesen() == EB_OPTIMIERUNGSDICHTE && std::abs(wert) > fast_voll) wert = 1;
  if (ist_ganzzahl(wert)) return std::string(name) + ": " + std::to_string(static_cast<long long>(wert));
  return std::string(name) + ": " + zahltext(wert);
}

// ---- Stresses from the result file

using Tensor = std::array<float, 6>;                  // xx, yy, zz, xy, xz, yz
using Tensoren = std::vector<std::optional<Tensor>>;  // in the order of what is asked for

// The blocks of the shown case that hold this quantity, the lowest layer first; none unless it is shown.
std::vector<int> gezeigte_bloecke(int schluessel) {
  std::vector<int> bloecke;
  const int letzter = ergebnis_anzahl() - 1;  // behind it only the path stands
  const auto passt = [&](int i) { return ergebnis_lesen(i)[2] == schluessel; };
  const int gezeigter =
      Ergebnis_lesen() ? ersten_suchen(letzter, [&](int i) { return ergebnis_markieren(i, 0) && passt(i); }) : 0;
  for (int i = 1; i <= letzter && gezeigter; ++i)
    if (passt(i) && ergebnis_lesen(i)[3] == ergebnis_lesen(gezeigter)[3]) bloecke.push_back(i);
  std::ranges::stable_sort(bloecke, {}, ergebnisschicht);
  return bloecke;
}

// The first row with each of the numbers. Where they ascend, as in the files that we write, one comparison for each row does.
void block_lesen(int block, std::span<const int> nummern, Tensoren& werte) {
  Bofleser leser;
  const std::string pfad = ergebnispfad();
  if (!bof_block_oeffnen(leser, pfad, ergebnisanfang(block))) return;
  const int vorspann = bof_schluesselart(leser.block.schluessel);
  const bool quadriert = ergebnis_quadriert(leser.block);
  if (leser.block.woerter < vorspann + 6) return;

  std::vector<std::pair<int, std::size_t>> gefragt;
  for (std::size_t i = 0; i < nummern.size(); ++i) gefragt.emplace_back(nummern[i], i);
  std::ranges::sort(gefragt);
  gefragt.emplace_back(INT_MAX, nummern.size());
  std::vector<char> gefunden(nummern.size() + 1);
  auto naechste = gefragt.begin();
  int vorige = 0;
  while (const int* zeile = bof_zeile_lesen(leser)) {
    if (zeile[0] < vorige) naechste = gefragt.begin();
    vorige = zeile[0];
    while (naechste->first < vorige) ++naechste;
    if (naechste->first > vorige) continue;
    char& bekannt = gefunden[naechste->second];
    // What stands for a node or a point of an element is none for the whole.
    if (bekannt && vorspann == BOF_ELEMENT) werte[naechste->second].reset();
    if (bekannt || (vorspann == BOF_ELEMENT && zeile[1])) continue;
    bekannt = 1;
    Tensor& t = werte[naechste->second].emplace();
    for (int k = 0; k < 6; ++k) t[k] = ergebniswert(zeile[vorspann + k], quadriert);
  }
}

std::string flaechentext(const std::optional<Tensor>& t) {  // in the plane of a shell
  return zahlentext(t ? std::array{(*t)[0], (*t)[1], (*t)[3]} : std::array<float, 3>{});
}

enum Bauart : char { OHNE_SPANNUNG = 0, SCHALE = 1, SOLID = 2 };
Bauart bauart(int element) {
  const int dimension = elementgestalt(elementtyp_lesen(element)).dimension;
  return dimension == 3 ? SOLID : dimension == 2 ? SCHALE : OHNE_SPANNUNG;
}

std::vector<std::string> spannungstexte(int schluessel, std::span<const int> nummern, std::span<const Bauart> arten) {
  std::vector<std::string> texte(nummern.size());
  Tensoren unten(nummern.size() + 1), oben = unten;  // the last one is nobody's
  for (const int block : gezeigte_bloecke(schluessel)) block_lesen(block, nummern, ergebnisschicht(block) == 1 ? unten : oben);
  for (std::size_t i = 0; i < nummern.size(); ++i) {
    if (!unten[i] || arten[i] == OHNE_SPANNUNG) continue;
    texte[i] = arten[i] == SCHALE ? "down: " + flaechentext(unten[i]) + " up: " + flaechentext(oben[i])
                                  : "stress: " + zahlentext(*unten[i]);
  }
  return texte;
}

// A node between shells and solids has the tensor of a solid. Where all sections are of one kind, the elements are not asked.
std::vector<Bauart> bauarten_der_knoten(std::span<const int> knoten) {
  constexpr int andere = 4;
  int sections = 0;
  for (int p = 1; p <= property_anzahl(); ++p) {
    const int typ = propertytyp_lesen(p);
    sections |= typ == PROPERTY_SOLID ? SOLID : typ == PROPERTY_SCHALE || typ == PROPERTY_ALLGEMEINE_SCHALE ? SCHALE : andere;
  }
  if (sections == SOLID || sections == SCHALE) return std::vector<Bauart>(knoten.size(), static_cast<Bauart>(sections));
  std::vector<Bauart> alle(static_cast<std::size_t>(knoten_anzahl()) + 1), arten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Bauart art = bauart(e);
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) alle[k] = std::max(alle[k], art);
  }
  for (const int k : knoten) arten.push_back(alle[k]);
  return arten;
}

}  // namespace

std::string knotenwerttext(int knoten) { return werttext(gezeigte_groesse(false), *knotenprepostergebnis(knoten)); }
std::string elementwerttext(int element) { return werttext(gezeigte_groesse(true), *elementprepostergebnis(element)); }

std::vector<std::string> knotenspannungstexte(std::span<const int> knoten) {
  std::vector<int> nummern;
  for (const int k : knoten) nummern.push_back(knotennummer_lesen(k));
  return spannungstexte(EB_KNOTENSPANNUNG, nummern, bauarten_der_knoten(knoten));
}

std::vector<std::string> elementspannungstexte(std::span<const int> elemente) {
  std::vector<Bauart> arten;
  std::vector<int> nummern;
  for (const int e : elemente) {
    nummern.push_back(elementnummer_lesen(e));
    arten.push_back(bauart(e));
  }
  return spannungstexte(EB_ELEMENTSPANNUNG, nummern, arten);
}

}  // namespace korvex
