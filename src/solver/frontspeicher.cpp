#include "solver/frontspeicher.h"

#include <algorithm>
#include <iterator>

#include "model/parameter.h"
#include "platform/faeden.h"

namespace korvex {

// What could ever lie here is far more than what does at a time. Where addresses are limited, those that are left have to do.
void Frontspeicher::reservieren(long long werte, long long warm_) {
  warm = warm_;
  const long long vorhanden = bereich.reserviert;
  long long bytes = 8 * werte;
  if (const long long rest = freie_adressen(); rest != unbegrenzt)
    bytes = std::clamp(rest - fadenadressen * faeden_anzahl(), vorhanden, std::max(bytes, vorhanden));
  if (bytes > vorhanden && !bereich_reservieren(bereich, bytes)) fehlender_arbeitsspeicher(1);
  frei = {{0, bereich.reserviert / 8}};
}

// The lowest place that fits: what lies high is touched only when nothing else is left.
double* Frontspeicher::holen(long long werte) {
  if (werte == 0) return nullptr;
  werte = aufgerundet(werte);
  std::lock_guard schloss(sperre);
  const auto platz = std::find_if(frei.begin(), frei.end(), [&](const auto& f) { return f.second >= werte; });
  if (platz == frei.end()) fehlender_arbeitsspeicher(1);
  const auto [anfang, laenge] = *platz;
  frei.erase(platz);
  if (laenge > werte) frei.emplace(anfang + werte, laenge - werte);
  if (!bereich_bereitstellen(bereich, 8 * (anfang + werte))) fehlender_arbeitsspeicher(1);
  return reinterpret_cast<double*>(bereich.anfang) + anfang;
}

void Frontspeicher::zurueckgeben(double* p, long long werte) {
  if (werte == 0) return;
  std::lock_guard schloss(sperre);
  const auto platz = frei.emplace(p - reinterpret_cast<double*>(bereich.anfang), aufgerundet(werte)).first;
  if (const auto danach = std::next(platz); danach != frei.end() && platz->first + platz->second == danach->first) {
    platz->second += danach->second;
    frei.erase(danach);
  }
  if (platz == frei.begin()) return;
  if (const auto davor = std::prev(platz); davor->first + davor->second == platz->first) {
    davor->second += platz->second;
    frei.erase(platz);
  }
}

void Frontspeicher::aufgeben(double* p, long long werte) {
  double* kalt = std::max(p, reinterpret_cast<double*>(bereich.anfang) + warm);
  if (kalt < p + werte) bereich_leeren(kalt, 8 * (p + werte - kalt));
  zurueckgeben(p, werte);
}

}  // namespace korvex
