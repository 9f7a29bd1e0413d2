#include "formats/lastfaelle.h"

#include <algorithm>
#include <charconv>

#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/text.h"

namespace korvex {

namespace {

std::vector<Lastfall> faelle;
int aktiver = 0;

int fallnummer(int satz) { return ergebnis_lesen(satz)[3]; }

std::string satzname_lesen(int satz) {
  const int* titel = ergebnis_lesen(satz) + 6;
  return std::string(gekuerzt(packtext(titel + titel[0] + 1)));
}

}  // namespace

// Behind the seventh digit a float is noise: five steps of 0.002 end at 0.010000001.
std::string zeitziffern(float zeit) {
  constexpr int stellen = 7;
  char ziffern[32];
  const auto [ende, fehler] = std::to_chars(ziffern, ziffern + sizeof ziffern, zeit, std::chars_format::general, stellen);
  return {ziffern, ende};
}

void lastfaelle_bestimmen() {
  faelle.clear();
  aktiver = 0;
  for (int i = 1; i < ergebnis_anzahl(); ++i) {  // the last record holds the path
    if (fallnummer(i) > static_cast<int>(faelle.size()))
      faelle.push_back({i, i, i2f(ergebnis_lesen(i) + 5), ergebnisschritt(i), ""});
    faelle.back().letzter = i;
    if (faelle.back().name.empty()) faelle.back().name = satzname_lesen(i);
  }
  for (Lastfall& f : faelle)
    if (f.name.empty() || f.name.starts_with(zeitpunkt)) f.name = std::string(zeitpunkt) + zeitziffern(f.zeit);
}

const std::vector<Lastfall>& lastfaelle() { return faelle; }

std::vector<int> ergebnissaetze(int lastfall, int schluessel) {
  std::vector<int> saetze;
  if (lastfall < 1 || lastfall > static_cast<int>(faelle.size())) return saetze;
  const Lastfall& f = faelle[lastfall - 1];
  for (int i = f.erster; i <= f.letzter; ++i)
    if (ergebnis_lesen(i)[2] == schluessel) saetze.push_back(i);
  std::ranges::stable_sort(saetze, {}, ergebnisschicht);
  return saetze;
}

int ergebnisschicht(int satz) { return ergebnis_lesen(satz)[4]; }

int aktiver_lastfall_lesen() { return aktiver; }
void aktiver_lastfall_schreiben(int lastfall) { aktiver = lastfall; }

}  // namespace korvex
