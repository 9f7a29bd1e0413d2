// What the window adds to a large model: the model itself is the measure.
//
//   bench_fenster [n]      a cube of n x n x n hexahedra; default 100
//
//   Oeffnen     faces and tree / reading the deck                        below 1
//   Loeschen    an element picked by its number / one look at every element
//   Alle        every element picked, and its mark in the view / finding the display faces   about 3
//   Suche       node pairs of a plate normal to x / normal to y          about 1.5
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "formats/modellimport.h"
#include "graphics/ansichtsbild.h"
#include "mesh/oberflaechen.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/eingabe.h"
#include "viewer/auswahl.h"
#include "viewer/dialog.h"
#include "viewer/hauptfenster.h"
#include "viewer/strukturbaum.h"

using namespace korvex;

namespace {

void leeren() {
  parameter_initialisieren();
  daten_initialisieren();
  ausschnitt_definieren();
  prepost_definieren();
  parameter_schreiben(P_PREPOST, 1);
  kwUserOpenGL_konfigurieren(1, 980, 761);  // the settings hold the size of the view, too
}

void deck_schreiben(const Wuerfel& w, const std::string& pfad) {
  std::ofstream deck(pfad);
  deck << "*HEADING\n*NODE\n";
  for (int k = 1; k <= w.knoten(); ++k)
    deck << k << ", " << w.ort(k)[0] << ".0, " << w.ort(k)[1] << ".0, " << w.ort(k)[2] << ".0\n";
  deck << "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n";
  for (int e = 1; e <= w.elemente(); ++e) {
    deck << e;
    for (const int k : w.ecken(e)) deck << ", " << k;
    deck << "\n";
  }
}

void oeffnen_messen(const std::string& pfad) {
  const double lesen = dauer([&] { modell_importieren(pfad); });
  const double zeigen = dauer([] {
    oberflaechen_bestimmen();
    strukturbaum_anpasssen(1, {});
  });
  std::printf("Oeffnen   lesen %7.0f ms   zeigen %7.0f ms   x %5.2f\n", 1e3 * lesen, 1e3 * zeigen, zeigen / lesen);
}

void loeschen_messen() {
  dialog_oeffnen(34100);
  int summe = 0;
  const double ansehen = dauer(
      [&] {
        for (int e = 1; e <= element_anzahl(); ++e) summe += element_markieren(e, 0) + elementtyp_lesen(e);
      },
      5);
  const double waehlen = dauer(
      [] {
        kwEntry_Text_setzen("EY_Elementauswahl", "17");
        viewer_elementevent_auswerten(EINGABE, 0, 0);
      },
      5);
  std::printf("Loeschen  ansehen %5.1f ms  waehlen %6.1f ms   x %5.2f\n", 1e3 * ansehen, 1e3 * waehlen,
              summe ? waehlen / ansehen : 0);
  const double flaechen = dauer(oberflaechen_bestimmen, 3);
  kwEntry_Text_setzen("EY_Elementauswahl", "A");
  const double alle = dauer([] { viewer_elementevent_auswerten(EINGABE, 0, 0); });
  std::printf("Alle      flaechen %4.0f ms  waehlen %6.0f ms   x %5.2f\n", 1e3 * flaechen, 1e3 * alle, alle / flaechen);
  dialog_schliessen();
}

// Two plates of n x n nodes that lie on each other.
double suche(int n, int normale) {
  leeren();
  FreieKnoten_schreiben(1);
  for (int i = 0; i < 2 * n * n; ++i) {
    float xyz[3] = {};
    xyz[(normale + 1) % 3] = static_cast<float>(i % n);
    xyz[(normale + 2) % 3] = static_cast<float>(i / n % n);
    knoten_schreiben(i + 1, xyz);
  }
  dialog_oeffnen(12110);
  const double zeit = dauer([] { steuerung_melden("BT_KnotenverschmelzenSuchradius"); }, 3);
  if (journal_lesen(12111).size() != static_cast<std::size_t>(2 * n * n)) std::puts("falsche Paare");
  dialog_schliessen();
  return zeit;
}

}  // namespace

int main(int anzahl, char** argumente) {
  const int n = anzahl > 1 ? std::atoi(argumente[1]) : 100;
  const std::string pfad = (std::filesystem::temp_directory_path() / "bench_fenster.inp").string();
  deck_schreiben({n}, pfad);
  leeren();
  fenster_ohne_anzeige();
  hauptfenster_erzeugen(1000, 800);
  eingabe_aufruf([&] {
    oeffnen_messen(pfad);
    loeschen_messen();
    const double x = suche(10 * n / 2, 0), y = suche(10 * n / 2, 1);
    std::printf("Suche     normal x %4.0f ms   normal y %5.0f ms   x %5.2f\n", 1e3 * x, 1e3 * y, x / y);
  });
  kwView_starten(0);
  std::filesystem::remove(pfad);
}
