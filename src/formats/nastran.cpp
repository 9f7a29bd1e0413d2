#include "formats/nastran.h"

#include <algorithm>
#include <string>

#include "formats/lesemeldungen.h"
#include "formats/nastran_elemente.h"
#include "formats/nastran_karten.h"
#include "formats/nastran_lasten.h"
#include "formats/nastran_woerter.h"
#include "formats/op2.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// Cards that the readers know; elements and properties stand in formats/nastran_woerter.h.
constexpr std::uint64_t gelesene_karten[] = {
    kartenname("GRID"),   kartenname("CORD1R"), kartenname("CORD1C"), kartenname("CORD1S"), kartenname("CORD2R"),
    kartenname("CORD2C"), kartenname("CORD2S"), kartenname("MAT1"),   kartenname("RBE2"),   kartenname("RBE3"),
    kartenname("RBAR"),   kartenname("RBAR1"),  kartenname("MPC"),    kartenname("MPCADD"), kartenname("SPC"),
    kartenname("SPC1"),   kartenname("SPCADD"), kartenname("FORCE"),  kartenname("MOMENT"), kartenname("PLOAD4"),
    kartenname("LOAD"),   kartenname("GRDSET")};

// What the others are, by how their names begin: the first row that fits.
struct Kartengruppe {
  std::string_view anfang;
  Auslassungsart art;
} constexpr kartengruppen[] = {
    {"RFORCE", AUSGELASSENE_LAST},       {"RLOAD", AUSGELASSENE_LAST},         {"PARAM", AUSGELASSENE_NEBENSACHE},
    {"EIG", AUSGELASSENE_NEBENSACHE},    {"MDLPRM", AUSGELASSENE_NEBENSACHE},  {"NLPARM", AUSGELASSENE_NEBENSACHE},
    {"TSTEP", AUSGELASSENE_NEBENSACHE},  {"FREQ", AUSGELASSENE_NEBENSACHE},    {"PLOTEL", AUSGELASSENE_NEBENSACHE},
    {"DES", AUSGELASSENE_NEBENSACHE},    {"DRESP", AUSGELASSENE_NEBENSACHE},   {"DCON", AUSGELASSENE_NEBENSACHE},
    {"DVPREL", AUSGELASSENE_NEBENSACHE}, {"DOPTPRM", AUSGELASSENE_NEBENSACHE}, {"SET", AUSGELASSENE_NEBENSACHE},
    {"CORD", AUSGELASSENE_ANGABE},       {"C", AUSGELASSENES_ELEMENT},         {"R", AUSGELASSENES_ELEMENT},
    {"SPOINT", AUSGELASSENES_ELEMENT},   {"BC", AUSGELASSENES_ELEMENT},        {"GENEL", AUSGELASSENES_ELEMENT},
    {"PLOAD", AUSGELASSENE_LAST},        {"GRAV", AUSGELASSENE_LAST},          {"ACCEL", AUSGELASSENE_LAST},
    {"FORCE", AUSGELASSENE_LAST},        {"MOMENT", AUSGELASSENE_LAST},        {"TEMP", AUSGELASSENE_LAST},
    {"SPCD", AUSGELASSENE_LAST},         {"DEFORM", AUSGELASSENE_LAST},        {"SLOAD", AUSGELASSENE_LAST},
    {"LSEQ", AUSGELASSENE_LAST},         {"DLOAD", AUSGELASSENE_LAST},         {"SPC", AUSGELASSENES_LAGER},
    {"SUPORT", AUSGELASSENES_LAGER},
};

void ungelesene_karten_nennen() {
  const auto gelesen = [](std::uint64_t name) {
    return std::ranges::count(gelesene_karten, name) || std::ranges::count(elementkarten, name, &Elementkarte::kennung) ||
           std::ranges::count(propertykarten, name, &Propertykarte::kennung);
  };
  for (const Karte& karte : nastrankarten()) {
    if (gelesen(karte.name)) continue;
    const std::string name = kartentext(karte.name);
    if (name.empty() || name.find(' ') != std::string::npos) continue;  // executive control
    const auto* gruppe = std::ranges::find_if(kartengruppen, [&](const Kartengruppe& g) { return name.starts_with(g.anfang); });
    auslassung(gruppe == std::end(kartengruppen) ? AUSGELASSENE_ANGABE : gruppe->art, name, karte.zeile);
  }
}

bool deck_einlesen(const std::string& pfad) {
  if (!nastrandaten_lesen(pfad)) return false;
  debug("  Materialdaten");
  const Nummernverzeichnis materialien = nastranmaterial_einlesen();
  debug("  Propertydaten");
  Propertyverzeichnis properties = nastranproperty_einlesen(materialien);
  debug("  Knotendaten");
  const Knotensysteme systeme = nastranknoten_einlesen();
  debug("  Elementdaten");
  nastranelemente_einlesen(std::move(properties));
  debug("  Knoten- und Elementsetdaten");
  nastranset_einlesen();
  debug("  RBEdaten");
  nastranrbe_einlesen(systeme);
  debug("  Randbedingungsdaten");
  nastranrandbedingungen_einlesen(systeme);
  ungelesene_karten_nennen();
  nastrandaten_loeschen();
  nummernkarten_loeschen();
  return true;
}

}  // namespace

int nastrandaten_einlesen(const std::string& pfad) {
  debug("Beginn NASTRAN-Daten konvertieren");
  bool gelesen = datei_vorhanden(pfad);
  if (pfad.ends_with("op2"))
    geometrie_aus_op2_datei(1, pfad);
  else
    gelesen = deck_einlesen(pfad);
  debug("Ende NASTRAN-Daten konvertieren");
  return gelesen;
}

}  // namespace korvex
