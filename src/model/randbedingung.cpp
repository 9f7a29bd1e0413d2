/*
 * Looks up, writes and evaluates the counted arrays in speicher[RANDBEDINGUNGEN], addressed by
 * record numbers from 1. randbedingungsart turns a type word into its table row, and both writing
 * and ordering rely on it. Contact records belong together by adjacency and exchanged sets, and
 * each query about neighbours goes back to kontaktsatz_davor. Curves are records of the same
 * store; bedingungsfolge evaluates them to order the conditions when load cases are separate.
 */
#include "model/randbedingung.h"

#include <climits>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "model/einstellungen.h"

namespace korvex {

namespace {

constexpr Randbedingungsart keine = {0, "", 1};

// The row of each type below the attributes, + 1. Every pass over the conditions asks for it.
constexpr auto zeilennummern = [] {
  std::array<unsigned char, R_INERTIARELIEF + 1> nummern{};
  for (std::size_t i = 0; i < std::size(randbedingungsarten); ++i)
    if (const int typ = randbedingungsarten[i].typ; typ <= R_INERTIARELIEF) nummern[typ] = static_cast<unsigned char>(i + 1);
  return nummern;
}();

bool attribut(int typ, int art) { return typ >= art && typ <= art + 100; }

float gleitwert(const int* satz, int wort) { return integer2float(satz[wort]); }

// First interval that holds t; outside the table its first or last value.
float tabellenwert(const int* satz, float t) {
  // The values begin at word 4, so the four of (0, 0) (1, 10) end at word 7.
  const int ende = satz[3] + 3;
  if (t <= gleitwert(satz, 4)) return gleitwert(satz, 5);
  for (int i = 4; i + 3 <= ende; i += 2) {
    const float ta = gleitwert(satz, i), tb = gleitwert(satz, i + 2);
    if (t > tb) continue;
    // t > ta holds here, so two points at the same time never divide by zero. At such a jump t
    // still gets the value of the earlier point.
    return std::lerp(gleitwert(satz, i + 1), gleitwert(satz, i + 3), (t - ta) / (tb - ta));  // exact between equal values
  }
  return gleitwert(satz, ende);
}

float fourierwert(const int* satz, float t) {
  const float omega = gleitwert(satz, 4), start = gleitwert(satz, 5);
  float summe = gleitwert(satz, 6);
  // Until its start time the curve rests at its constant term.
  if (t < start) return summe;
  for (int i = 1; i <= (satz[3] - 6) / 2; ++i) {
    const float phase = static_cast<float>(i) * omega * (t - start);
    summe += gleitwert(satz, 5 + 2 * i) * std::cos(phase) + gleitwert(satz, 6 + 2 * i) * std::sin(phase);
  }
  return summe;
}

}  // namespace

const Randbedingungsart& randbedingungsart(int typ) {
  // A switched-off type -51 finds the row of 51. The smallest int has no positive counterpart, so
  // it is raised by one before std::abs.
  typ = std::abs(std::max(typ, -INT_MAX));
  if (typ <= R_INERTIARELIEF) {
    const int zeile = zeilennummern[typ];
    return zeile ? randbedingungsarten[zeile - 1] : keine;
  }
  const int art = attribut(typ, R_KNOTENATTRIBUT) ? R_KNOTENATTRIBUT : attribut(typ, R_ELEMENTATTRIBUT) ? R_ELEMENTATTRIBUT : 0;
  return art ? *std::ranges::find(randbedingungsarten, art, &Randbedingungsart::typ) : keine;
}

int randbedingungen_schreiben(const int* werte) {
  assert(randbedingungsart(werte[RW_TYP]).typ);
  return zaehlsatz_schreiben(speicher[RANDBEDINGUNGEN], werte);
}

int kontaktsatz_davor(int satz) {
  // Record 1 is tested first, since satz - 1 would be no record. A switched-off neighbour has a
  // negative type and so ends the chain.
  if (satz == 1 || randbedingungstyp_lesen(satz) != R_KONTAKT || randbedingungstyp_lesen(satz - 1) != R_KONTAKT) return 0;
  const int *hier = randbedingungen_lesen(satz), *davor = randbedingungen_lesen(satz - 1);
  return hier[KONTAKT_SLAVE] == davor[KONTAKT_MASTER] && hier[KONTAKT_MASTER] == davor[KONTAKT_SLAVE] ? satz - 1 : 0;
}

int erster_kontaktsatz(int satz) {
  const int davor = kontaktsatz_davor(satz);
  return davor ? erster_kontaktsatz(davor) : satz;
}

int kontaktsatz_danach(int satz) { return satz < randbedingungen_anzahl() && kontaktsatz_davor(satz + 1) ? satz + 1 : 0; }

// Of the records 4, 5 and 6 of one contact only 6 gives a result, which is 5.
int kontakt_des_randes(int satz) { return kontaktsatz_danach(satz) ? 0 : kontaktsatz_davor(satz); }

bool gibt_feinere_stellen(int satz) {
  const int danach = kontaktsatz_danach(satz);
  return danach && kontaktsatz_danach(danach);
}

bool kann_sich_oeffnen(int typ) { return typ == R_KONTAKT || typ == R_KONTAKT_KLEINES_GLEITEN; }

bool kontakt_vorhanden() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) { return kann_sich_oeffnen(randbedingungstyp_lesen(i)); }) != 0;
}

int amplitude_schreiben(int typ, std::span<const float> werte, std::string_view name) {
  std::vector<int> satz = {0, R_AMPLITUDE, typ, static_cast<int>(werte.size())};
  for (const float wert : werte) satz.push_back(float2integer(wert));
  const std::vector<int> text = packname(name);
  satz.insert(satz.end(), text.begin(), text.end());
  // Word 0 doesn't count itself, and is known only once the name is packed: four values and two
  // words of name make 10 words, so it becomes 9.
  satz[0] = static_cast<int>(satz.size()) - 1;
  return randbedingungen_schreiben(satz.data());
}

std::string_view amplitudenname(int i) {
  const int* werte = randbedingungen_lesen(i);
  return satzname(werte + 4 + werte[3]);
}

int amplitudennummer_bestimmen(std::string_view name) {
  return ersten_suchen(randbedingungen_anzahl(),
                       [&](int i) { return randbedingungstyp_lesen(i) == R_AMPLITUDE && amplitudenname(i) == name; });
}

bool ist_funktion(int i) { return randbedingungstyp_lesen(i) == R_AMPLITUDE && randbedingungen_lesen(i)[2] == AMPLITUDE_TABELLE; }

int funktionsnummer_bestimmen(std::string_view name) {
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) { return ist_funktion(i) && amplitudenname(i) == name; });
}

float amplitudenwert_bestimmen(float t, int amplitude) {
  if (amplitude == 0) return 1.f;
  const int* satz = randbedingungen_lesen(amplitude);
  // Other subtypes, and a table without one full point, leave a condition unscaled.
  return satz[2] == AMPLITUDE_TABELLE && satz[3] >= 2 ? tabellenwert(satz, t)
         : satz[2] == AMPLITUDE_FOURIER               ? fourierwert(satz, t)
                                                      : 1.f;
}

std::vector<int> bedingungsfolge(float t) {
  std::vector<int> folge(static_cast<std::size_t>(randbedingungen_anzahl()));
  std::iota(folge.begin(), folge.end(), 1);
  // Later entries replace earlier ones, so conditions whose factor is 0 at t go to the front: if
  // that is record 2 of three, the order is 2, 1, 3. The partition must be stable to keep the
  // deck's order within both groups.
  if (lastfaelle_getrennt())
    std::ranges::stable_partition(folge, [t](int i) {
      const int* b = randbedingungen_lesen(i);
      // The word is a curve only for types with this column; the others keep their place among the
      // active ones.
      return randbedingungsart(b[RW_TYP]).amplitude && amplitudenwert_bestimmen(t, b[RW_AMPLITUDE]) == 0;
    });
  return folge;
}

}  // namespace korvex
