#include "platform/kontrollgruppe.h"

#include <algorithm>
#include <cstdio>

#include "platform/datei.h"

namespace korvex {

namespace {

// Among what a group uses is what the system keeps of files only as long as nobody needs the room.
long long freier_speicher(const std::string& gruppe) {
  const long long grenze = zahl_aus_datei(gruppe + "/memory.max", "%lld");
  const long long belegt = zahl_aus_datei(gruppe + "/memory.current", "%lld");
  const long long dateien = std::max(zahl_aus_datei(gruppe + "/memory.stat", "inactive_file %lld"), 0ll);
  return grenze < 0 || belegt < 0 ? -1 : std::max(grenze - belegt + dateien, 0ll);
}

int kerne(const std::string& gruppe) {
  const long long quote = zahl_aus_datei(gruppe + "/cpu.max", "%lld");
  const long long zeitraum = zahl_aus_datei(gruppe + "/cpu.max", "%*d %lld");
  return quote > 0 && zeitraum > 0 ? static_cast<int>((quote + zeitraum - 1) / zeitraum) : 0;
}

}  // namespace

long long zahl_aus_datei(const std::string& pfad, const char* muster) {
  std::FILE* datei = std::fopen(pfad.c_str(), "re");
  if (!datei) return -1;
  long long zahl = -1;
  char zeile[256];
  while (std::fgets(zeile, sizeof zeile, datei))
    if (std::sscanf(zeile, muster, &zahl) == 1) break;
  std::fclose(datei);
  return zahl;
}

std::vector<std::string> kontrollgruppen(std::string_view zugehoerigkeit, const std::string& wurzel) {
  constexpr std::string_view kennung = "0::";
  std::vector<std::string> gruppen;
  const std::size_t zeile = zugehoerigkeit.starts_with(kennung) ? 0 : zugehoerigkeit.find("\n0::") + 1;
  std::string_view pfad = zugehoerigkeit.substr(zeile);
  pfad = pfad.starts_with(kennung) ? pfad.substr(kennung.size(), pfad.find('\n') - kennung.size()) : "";
  for (; pfad.size() > 1; pfad = pfad.substr(0, pfad.rfind('/'))) gruppen.push_back(wurzel + std::string(pfad));
  gruppen.push_back(wurzel);
  return gruppen;
}

std::vector<std::string> eigene_kontrollgruppen() {
  std::string zugehoerigkeit;
  datei_einlesen("/proc/self/cgroup", zugehoerigkeit);
  return kontrollgruppen(zugehoerigkeit);
}

long long gruppenspeicher(const std::vector<std::string>& gruppen) {
  long long frei = -1;
  for (const std::string& gruppe : gruppen)
    if (const long long hier = freier_speicher(gruppe); hier >= 0) frei = frei < 0 ? hier : std::min(frei, hier);
  return frei;
}

int gruppenkerne(const std::vector<std::string>& gruppen) {
  int anzahl = 0;
  for (const std::string& gruppe : gruppen)
    if (const int hier = kerne(gruppe)) anzahl = anzahl ? std::min(anzahl, hier) : hier;
  return anzahl;
}

}  // namespace korvex
