#include "viewer/lastfaelle.h"

#include <algorithm>
#include <cmath>

#include "model/anforderung.h"
#include "model/text.h"

namespace korvex {

namespace {

std::vector<Lastfall> faelle;
int aktiver = 0;

// Frequencies that the eigenvalue analysis writes for rigid-body modes. They lie closer than two times can.
constexpr double starrkoerpermoden[] = {1.5915e-7, 2.2508e-7, 2.7566e-7, 3.1831e-7, 3.5588e-7, 3.8985e-7};

bool beginnt_neuen(std::size_t anzahl, float zeit, float vorher) {
  if (anzahl < std::size(starrkoerpermoden) && std::abs(static_cast<double>(zeit) - starrkoerpermoden[anzahl]) < 1e-11)
    return true;
  return anzahl == 0 || std::abs(zeit - vorher) > 1e-6f;
}

const int* titel(int satz) { return ergebnis_lesen(satz) + 6; }
Text satztitel(int satz) { return packtext(titel(satz)); }
Text satzname_lesen(int satz) { return packtext(titel(satz) + titel(satz)[0] + 1); }

// By the beginning of a block's title. The second set of stresses in a case is that of the other face.
struct Titel {
  Text anfang;
  int art, satzart;
};
constexpr Titel titelarten[] = {
    {"Verschiebungen", ART_VERSCHIEBUNGEN, SATZ_VERSCHIEBUNGEN}, {"Spannungstensor", ART_SPANNUNGEN, SATZ_SPANNUNGEN},
    {"Knotenspannungen", ART_SPANNUNGEN, SATZ_SPANNUNGEN},       {"Spannungen", ART_SPANNUNGEN, SATZ_ZWEITE_SPANNUNGEN},
    {"Unterspannungen", ART_SPANNUNGEN, SATZ_SPANNUNGEN},        {"Opt.dichte", ART_DICHTE, SATZ_DICHTE},
    {"Lebensdauer FK", ART_LEBENSDAUER_FKM, SATZ_LEBENSDAUER},   {"Lebensdauer", ART_LEBENSDAUER, SATZ_LEBENSDAUER},
    {"SchweissLebensd.", ART_SCHWEISSNAHT, SATZ_LEBENSDAUER},    {"SchweissLd FKM", ART_SCHWEISSNAHT_FKM, SATZ_LEBENSDAUER},
};

// Visits the blocks of a case with what they are, until f returns true; the block is the result, else 0.
template <class Funktion>
int saetze_besuchen(int erster, int letzter, Funktion f) {
  bool spannungen = false;
  for (int i = erster; i <= letzter; ++i) {
    const auto t = std::ranges::find_if(titelarten, [&](const Titel& t) { return satztitel(i).starts_with(t.anfang); });
    if (t == std::end(titelarten)) continue;
    Titel gefunden = *t;
    if (spannungen && t->art == ART_SPANNUNGEN) gefunden.art = ART_ZWEITE_SPANNUNGEN;
    if (spannungen && t->satzart == SATZ_SPANNUNGEN && !t->anfang.starts_with("Unter")) gefunden.satzart = SATZ_ZWEITE_SPANNUNGEN;
    spannungen |= t->art == ART_SPANNUNGEN;
    if (f(gefunden)) return i;
  }
  return 0;
}

}  // namespace

void lastfaelle_bestimmen() {
  faelle.clear();
  aktiver = 0;
  float vorher = 0;
  for (int i = 1; i < ergebnis_anzahl(); ++i) {  // the last record holds the path
    const float zeit = i2f(ergebnis_lesen(i) + 5);
    if (beginnt_neuen(faelle.size(), zeit, vorher)) {
      faelle.push_back({i, i, 0, std::string(gekuerzt(satzname_lesen(i)))});
      vorher = zeit;
    }
    faelle.back().letzter = i;
  }
  for (Lastfall& f : faelle) saetze_besuchen(f.erster, f.letzter, [&f](const Titel& t) { return f.arten |= t.art, false; });
}

const std::vector<Lastfall>& lastfaelle() { return faelle; }

int ergebnissatz_suchen(int lastfall, int satzart) {
  if (lastfall < 1 || lastfall > static_cast<int>(faelle.size())) return 0;
  const Lastfall& f = faelle[static_cast<std::size_t>(lastfall - 1)];
  return saetze_besuchen(f.erster, f.letzter, [satzart](const Titel& t) { return t.satzart == satzart; });
}

int aktiver_lastfall_lesen() { return aktiver; }
void aktiver_lastfall_schreiben(int lastfall) { aktiver = lastfall; }

}  // namespace korvex
