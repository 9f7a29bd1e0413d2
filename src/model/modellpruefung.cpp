#include "model/modellpruefung.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "model/anforderung.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/randbedingung.h"
#include "model/satzausgabe.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// A record whose words may be anything.
struct Satz {
  std::span<const int> woerter;

  int operator[](int i) const { return woerter[i]; }
  int groesse() const { return static_cast<int>(woerter.size()); }

  // The count at this word and what it counts lie within the record.
  bool liste(int stelle) const {
    return stelle >= 1 && stelle < groesse() && (*this)[stelle] >= 0 && (*this)[stelle] < groesse() - stelle;
  }
  bool name(int stelle) const { return liste(stelle) && (*this)[stelle] <= recordlaenge / 4; }
  bool indizes(int stelle, int schritt) const {
    for (int k = 1; k <= (*this)[stelle]; k += schritt)
      if ((*this)[stelle + k] <= 0) return false;
    return true;
  }
};

int betrag(int typ) { return std::abs(std::max(typ, -INT_MAX)); }  // the sign switches a record off

bool material_passt(Satz satz) {
  if (satz.groesse() <= MATERIAL_ENDE || (satz[1] && !satz.name(satz[1]))) return false;
  for (int block = 1; block < MATERIAL_ENDE; ++block)
    if (satz[1 + block] && !satz.liste(satz[1 + block])) return false;
  return true;
}

bool property_passt(Satz satz) {
  return satz.groesse() >= 8 && (!satz[1] || satz.name(satz[1])) && (!satz[5] || satz.liste(satz[5]));
}

bool set_passt(Satz satz) {
  constexpr int laengster = recordlaenge / 4;
  if (satz.groesse() < 5 || satz[2] < -laengster || satz[2] > laengster) return false;
  const int namensende = 3 + std::abs(satz[2]);  // files without display words have the member count here
  return (satz[1] == namensende || satz[1] == namensende + 1) && satz.liste(satz[1]) && satz.indizes(satz[1], 1);
}

bool element_passt(Satz satz) {
  if (satz.groesse() < 8 || !satz.liste(6) || !satz.indizes(6, 1)) return false;
  const Elementgestalt& gestalt = elementgestalt(betrag(satz[1]));
  return gestalt.typ && satz[6] == gestalt.knoten;
}

bool mpc_passt(Satz satz) {
  return satz.groesse() >= 9 && satz.liste(8) && satz[8] >= 2 && satz[8] % 2 == 0 && satz.indizes(8, 2) &&
         (!satz[5] || satz.name(satz[5])) && (!satz[6] || satz.name(satz[6]));
}

// Words of a counted array that whoever knows its type takes for granted.
struct Mindestlaenge {
  int typ, woerter;
};
// clang-format off
constexpr Mindestlaenge berechnungslaengen[] = {
    {B_KNOTENDATEI, 5}, {B_KNOTENPROTOKOLL, 5}, {B_ELEMENTDATEI, 5}, {B_ELEMENTPROTOKOLL, 5}, {B_KNOTENBEOBACHTUNG, 3},
    {B_RESTART, 3}, {B_ELEMENTMATRIZEN, 4}};
// clang-format on

bool zaehlfeld_passt(Satz satz, std::span<const Mindestlaenge> laengen = {}) {
  if (!satz.liste(1) || satz[1] < 1) return false;
  return std::ranges::none_of(laengen, [&](const Mindestlaenge& m) { return m.typ == betrag(satz[2]) && satz[1] < m.woerter; });
}

// Counts are those of the record, whose counted array begins at word 1.
bool randbedingung_passt(Satz satz) {
  if (!zaehlfeld_passt(satz)) return false;
  const Randbedingungsart& art = randbedingungsart(satz[2]);
  if (satz[1] < art.laenge || (art.amplitude && satz[1 + RW_AMPLITUDE] < 0)) return false;
  if (art.typ == R_AMPLITUDE) return satz[4] >= 0 && satz[4] < satz.groesse() - 5 && satz.name(5 + satz[4]);
  if (art.ziel != ZIEL_KNOTENSETS || satz[1] == 4) return true;
  return satz[6] == 0 ? satz.name(7) : satz[6] > 0 && satz[6] <= satz[1] + 1;  // name, or place behind the pairs of a batch run
}

bool satz_passt(Speicherart art, Satz satz) {
  switch (art) {
    case KOORDINATENSYSTEME: return satz.groesse() >= 12 && satz.name(satz[1]);
    case MATERIALIEN: return material_passt(satz);
    case PROPERTIES: return property_passt(satz);
    case KNOTEN: return satz.groesse() >= knotenwoerter;
    case KNOTENSETS:
    case ELEMENTSETS: return set_passt(satz);
    case ELEMENTE: return element_passt(satz);
    case MPCS: return mpc_passt(satz);
    case RANDBEDINGUNGEN: return randbedingung_passt(satz);
    case BERECHNUNGEN: return zaehlfeld_passt(satz, berechnungslaengen);
    default: return zaehlfeld_passt(satz);
  }
}

// The user knows nodes and elements by their numbers, where the record is there and has one.
std::string bezeichnung(Speicherart art, int i) {
  const int stelle = art == KNOTEN ? 1 : art == ELEMENTE ? 2 : 0;
  if (stelle == 0 || i > satz_anzahl(speicher[art])) return satzbezeichnung(art, i);
  const Satz satz{satzwoerter(speicher[art], i)};
  return satzbezeichnung(art, stelle < satz.groesse() ? satz[stelle] : i);
}

}  // namespace

std::string modellfehler_bestimmen() {
  for (int art = 0; art < gespeicherte_arten; ++art)
    for (int i = 1; i <= satz_anzahl(speicher[art]); ++i)
      if (!satz_passt(static_cast<Speicherart>(art), {satzwoerter(speicher[art], i)}))
        return bezeichnung(static_cast<Speicherart>(art), i) + " ist unvollstaendig";
  const Verweisfehler fehler = verweisfehler_suchen();
  if (!fehler.satz) return {};
  return bezeichnung(fehler.quelle, fehler.satz) + " nennt " + bezeichnung(fehler.ziel, fehler.index);
}

}  // namespace korvex
