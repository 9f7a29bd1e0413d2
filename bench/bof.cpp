// How fast results reach the result file, against plain writes of as many bytes in the same run.
//
//   bench_bof [folder] [edge]     nodes (edge + 1)^3, default 100
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "platform/uhr.h"
#include "results/ergebnisausgabe.h"

using namespace korvex;

namespace {

constexpr int wiederholungen = 5;

// The shortest of the runs is the one least disturbed by the rest of the machine. The start value
// only has to exceed any real time.
double beste_zeit(const std::function<void()>& f) {
  double beste = 1e9;
  for (int i = 0; i < wiederholungen; ++i) {
    const double start = uhr_sekunden();
    f();
    beste = std::min(beste, uhr_sekunden() - start);
  }
  return beste;
}

void wuerfel(int n) {
  parameter_initialisieren();
  daten_initialisieren();
  // The first word counts the four after it; real numbers are stored as the bits of a float in an
  // int.
  const int elastizitaet[] = {4, 1, float2integer(210000), float2integer(0.3f), float2integer(keine_temperatur)};
  const int stahl = material_schreiben("STAHL");
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, elastizitaet);
  const int p = property_schreiben("WUERFEL", PROPERTY_SOLID, stahl);
  propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
  const int m = n + 1;
  // Place of a corner in the store, from 1, with x running fastest. For n = 2, m is 3 and the
  // corner (1, 2, 1) is 1 + 1 + 3 * (2 + 3) = 17. The loops below create the nodes in just this
  // order.
  const auto ecke = [m](int x, int y, int z) { return 1 + x + m * (y + m * z); };
  for (int z = 0; z < m; ++z)
    for (int y = 0; y < m; ++y)
      for (int x = 0; x < m; ++x) {
        const float xyz[] = {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
        // The modulus is prime, so numbers stay distinct and above 0. Corner 126279 is the first
        // to wrap and gets 3394. The product needs 64 bits: for a million nodes it passes the
        // range of int.
        knoten_schreiben((ecke(x, y, z) * 7919LL) % 1000000007, xyz);  // numbers in another order than the store
      }
  for (int z = 0; z < n; ++z)
    for (int y = 0; y < n; ++y)
      for (int x = 0; x < n; ++x) {
        // Elements name their corners by place in the store, not by the scattered node numbers.
        // Four run around the lower face, then four around the upper one in the same sense.
        const int unten = ecke(x, y, z), oben = ecke(x, y, z + 1);
        const int satz[] = {112,      element_anzahl() + 1, p,       8, unten, unten + 1, unten + m + 1, unten + m, oben,
                            oben + 1, oben + m + 1,         oben + m};
        element_schreiben(satz);
      }
  const int knoten = knoten_anzahl();
  // Three unknowns per node, numbered without gaps: node 1 begins at 1, node 2 at 4. The last one
  // is 3 * knoten, which is why the next free number below is one more.
  for (int k = 1; k <= knoten; ++k) {
    *knotenfreiheitsgrad(k) = 3 * k - 2;
    *knotenfixierung(k) = 0;
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
  }
  zusatzknoten_schreiben(-1, 3 * knoten + 1);
  berechnungsgroessen_dimensionieren(1, 3 * knoten);
  // Made-up displacements that differ from node to node; nothing is solved here.
  for (int k = 1; k <= knoten; ++k)
    for (int i = 0; i < 3; ++i) knotenberechnungsgroessen(k)[i] = 1e-3f * std::sin(static_cast<float>(k + i));
  grafzeiger_erzeugen(knoten + 1)[0] = knoten;
}

}  // namespace

int main(int argc, char** argv) {
  const std::string datei = std::string(argc > 1 ? argv[1] : std::filesystem::temp_directory_path().c_str()) + "/bench.bof";
  wuerfel(argc > 2 ? std::atoi(argv[2]) : 100);
  std::printf("%i nodes, %i hexahedra\n", knoten_anzahl(), element_anzahl());
  std::printf("%-34s %8s %8s %8s %14s\n", "", "MB", "s", "MB/s", "plain write = 1");

  struct {
    const char* name;
    int typ, punkt, groessen;
  } faelle[] = {{"displacements", B_KNOTENDATEI, 0, 1 << KG_VERSCHIEBUNG},
                {"node stresses", B_KNOTENDATEI, 0, 1 << KG_SPANNUNG},
                {"element stresses, centres", B_ELEMENTDATEI, 1, 1 << EG_SPANNUNG},
                {"element stresses, element nodes", B_ELEMENTDATEI, 2, 1 << EG_SPANNUNG}};
  // Takes the size of the file that the timed run has just left, so it must follow that run before
  // anything else writes there. The plain write goes to the same folder and thus meets the same
  // disk.
  const auto zeile = [&](const char* name, double zeit) {
    const std::size_t bytes = std::filesystem::file_size(datei);
    const std::vector<char> inhalt(bytes);
    const double einfach = beste_zeit([&] {
      std::FILE* f = std::fopen((datei + ".vergleich").c_str(), "wb");
      std::fwrite(inhalt.data(), 1, bytes, f);
      std::fclose(f);
    });
    std::printf("%-34s %8.1f %8.3f %8.0f %14.2f\n", name, bytes * 1e-6, zeit, bytes * 1e-6 / zeit, zeit / einfach);
  };

  // One million ready rows stand in for ten million: 70 million words, or 280 MB, reach the file
  // without as much memory being held.
  const std::vector<int> fertig(7 * 1000000, 42);
  const Bofkopf kopf{.schluessel = 231, .zeilen = 10000000, .woerter = 7, .titel = "Verschiebungen"};
  zeile("ready rows through the frames", beste_zeit([&] {
          ergebnisdatei_initialisieren(1, datei);
          bof_block_schreiben(datei, kopf, [&](long long erste, int anzahl, int* ziel) {
            // Starting rows wrap at 900000, so a piece of up to 100000 rows ends inside the
            // million that exist.
            std::copy_n(fertig.data() + 7 * (erste % 900000), 7 * anzahl, ziel);
          });
        }));
  // Each run begins the file anew, so its size is that of one output and not of five.
  for (const auto& f : faelle) {
    const int anforderung[] = {5, f.typ, 0, f.punkt, f.groessen, 0};
    berechnungen_schreiben(anforderung);
    zeile(f.name, beste_zeit([&] {
            ergebnisdatei_initialisieren(1, datei);
            ergebnisdatei_schreiben(datei);
          }));
    // Changes the type of the request just measured, so that it no longer asks for node or element
    // results when the next case is written.
    berechnungen_lesen(berechnungen_anzahl())[1] = B_RESTART;
  }

  // How a node moved over 50 load cases, against one walk through the rows of a single case.
  ergebnisdatei_initialisieren(1, datei);
  const int bewegung[] = {5, B_KNOTENDATEI, 0, 0, 1 << KG_VERSCHIEBUNG, 0};
  berechnungen_schreiben(bewegung);
  // The file is begun once before this loop, so the outputs follow each other in it as separate
  // cases.
  for (int i = 0; i < 50; ++i) ergebnisdatei_schreiben(datei);
  ergebnisdatei_schliessen(datei);
  ergebniskopf_einlesen(datei);
  Bofleser leser;
  // Only the first and the last row of the first case are read, for the node numbers in their
  // first word.
  if (!bof_block_oeffnen(leser, datei, ergebnisanfang(1))) return 1;
  const int erster = bof_zeile_lesen(leser)[0];
  bof_zeile_aufsuchen(leser, leser.block.zeilen - 1);
  const int letzter = bof_zeile_lesen(leser)[0];
  const auto suchen = [&](int nummer, int block) {
    float werte[3];
    if (!knotenergebnisse_lesen(nummer, ergebnisanfang(block), datei, werte)) std::puts("not found");
  };
  // The last row is the farthest from the start of a block, so a search that walks the rows has
  // the longest way to it.
  const auto verfolgen = [&](int faelle) {
    return beste_zeit([&] {
      suchen(erster, 1);  // so that the other one is not where it was found last
      for (int block = 1; block <= faelle; ++block) suchen(letzter, block);
    });
  };
  // A ratio near 1 means that the place found in one case serves the others; near the number of
  // cases, that each is searched from the start.
  const double verlauf = verfolgen(ergebnis_anzahl() - 1), einzeln = verfolgen(1);
  std::printf("\n%i cases of a node: %.4f s, one case alone %.4f s, ratio %.2f\n", ergebnis_anzahl() - 1, verlauf, einzeln,
              verlauf / einzeln);
  std::filesystem::remove(datei);
  std::filesystem::remove(datei + ".vergleich");
}
