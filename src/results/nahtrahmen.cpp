/*
 * Packs a frame of three axes into three floats and back, and turns a text file of seam frames
 * into such packed records. The reader fills saetze line by line, packing a frame as soon as its
 * nine numbers are read.
 */
#include "results/nahtrahmen.h"

#include <algorithm>
#include <cmath>

#include "formats/fremddatei.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int nullkommaneunneunneun = 999;  // stands for 1
// The 0.1 keeps a product just short of a whole number from losing a digit. The cap comes before
// the conversion, which is undefined for floats beyond int. 1.0 gives 1000.1, becomes 999 and
// returns from betrag as 1.
int ziffern(float x) {
  return static_cast<int>(std::min<float>(nullkommaneunneunneun, std::abs(x) * 1000 + 0.1f));  // a damaged file may say 1e39
}
float betrag(int ziffern) { return ziffern == nullkommaneunneunneun ? 1.f : static_cast<float>(ziffern) / 1000; }

}  // namespace

void normale_komprimieren(int modus, float* rahmen, float* gepackt) {
  float *a = rahmen, *c = rahmen + 6;
  for (int i = 0; i < 3; ++i) {
    if (modus == 1) {
      // For 0.6 and -0.8 the sign digit is 2, so 2600800 is stored as 0.26008.
      const int zeichen = 1 + (a[i] < 0 ? 2 : 0) + (c[i] < 0 ? 1 : 0);
      gepackt[i] = static_cast<float>((zeichen * 1000000 + ziffern(a[i]) * 1000 + ziffern(c[i])) / 1e7);
      continue;
    }
    // Rounding restores the digits that a float holds only nearly: 0.26008 gives 2600800, zeichen
    // 1, and so 0.6 and -0.8.
    const int zahl = static_cast<int>(std::lround(std::clamp(static_cast<double>(gepackt[i]), 0., 1.) * 1e7)),
              zeichen = zahl / 1000000 - 1;
    a[i] = betrag(zahl / 1000 % 1000) * (zeichen & 2 ? -1.f : 1.f);
    c[i] = betrag(zahl % 1000) * (zeichen & 1 ? -1.f : 1.f);
  }
  // The second axis is not stored but rebuilt, so only right-handed frames with perpendicular axes
  // survive the round trip.
  if (modus != 1) ablegen(kreuzprodukt(vektor(c), vektor(a)), rahmen + 3);
}

// {node, class of the seam, its number, first axis, second axis, normal}
int normalenfeld_schreiben(const std::string& pfad, std::vector<Nahtrahmen>& saetze) {
  constexpr std::string_view kopfzeilen = "Number_of_headlines";
  Zeilenleser datei;
  const bool vorhanden = zeilen_oeffnen(datei, pfad);
  Normalenausgabe_schreiben(vorhanden);
  std::vector<int> letzter(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<std::string_view> felder;
  std::string_view zeile;
  // Until the line with the count turns up, lines pass as header; a file without it yields no
  // records.
  long long kopf = 1'000'000'000;
  int datenzeilen = 0;
  while (vorhanden && zeile_lesen(datei, zeile)) {
    if (datei.nummer <= kopf) {
      if (gekuerzt(zeile).starts_with(kopfzeilen)) kopf = fremdganzzahl(gekuerzt(gekuerzt(zeile).substr(kopfzeilen.size())));
      continue;
    }
    ++datenzeilen;
    wortfelder_lesen(zeile, felder);
    const int knoten = interne_knotennummer[fremdganzzahl(felder[0])];
    if (knoten == 0 || felder.size() < 12) continue;
    float rahmen[9];
    for (int i = 0; i < 9; ++i) rahmen[i] = fremdzahl(felder[3 + i]);
    // A reference, so that the new record first takes the old number and the node then gets the
    // new one; 0 ends the chain.
    int& vorheriger = letzter[knoten];
    Nahtrahmen& satz = saetze.emplace_back(Nahtrahmen{knoten, fremdganzzahl(felder[2]), vorheriger, {}});
    normale_komprimieren(1, rahmen, satz.gepackt);
    vorheriger = static_cast<int>(saetze.size());
  }
  return datenzeilen;
}

}  // namespace korvex
