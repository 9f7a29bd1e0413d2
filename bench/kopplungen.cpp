// Reads n x n nodes that are tied to a plate of other mesh, that touch it, or that have a *COUPLING each: the time for one
// node may hardly grow with their number. Then a plate on which 10 and 40 small blocks are glued, each as a whole part: nor may
// the time for one joint.
//
//   bench_kopplungen [n]      n = 300; measured beside a plate of n / 4
//
//   Knoten   Tie us/Knoten   Kontakt us/Knoten   Coupling us/Knoten
//   Kloetze   Naht ms/Klotz
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "formats/abaqus.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

// The nodes 1 to (n + 1)^2 of quadrilaterals, or so many from `erste` on.
void platte_schreiben(std::FILE* datei, const char* name, int n, int erste, double z) {
  const int m = n + 1;
  std::fputs("*NODE\n", datei);
  for (int i = 0; i < m * m; ++i) std::fprintf(datei, "%d, %.6f, %.6f, %.3f\n", erste + i, i % m * 100. / n, i / m * 100. / n, z);
  std::fprintf(datei, "*SHELL SECTION, ELSET=%s, MATERIAL=M\n1.\n*ELEMENT, TYPE=S4, ELSET=%s\n", name, name);
  for (int i = 0; i < n * n; ++i) {
    const int a = erste + i % n + i / n * m;
    std::fprintf(datei, "%d, %d, %d, %d, %d\n", erste + i, a, a + 1, a + 1 + m, a + m);
  }
  std::fprintf(datei, "*ELSET, ELSET=%s, GENERATE\n%d, %d\n", name, erste, erste + n * n - 1);
  std::fprintf(datei, "*NSET, NSET=%s, GENERATE\n%d, %d\n", name, erste, erste + m * m - 1);
}

enum Inhalt { NETZ, TIE, KONTAKT, COUPLING };

void deck_schreiben(const std::string& pfad, int n, Inhalt inhalt) {
  const int m = n + 1, zweite = 10 * m * m;
  std::FILE* datei = std::fopen(pfad.c_str(), "w");
  std::fputs("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n", datei);
  platte_schreiben(datei, "NEBEN", n, 1, 0.01);
  platte_schreiben(datei, "HAUPT", n - 1, zweite, 0);
  if (inhalt == TIE) std::fputs("*SURFACE, NAME=A\nNEBEN, S1\n*SURFACE, NAME=B\nHAUPT, S1\n*TIE, NAME=T\nA, B\n", datei);
  if (inhalt == KONTAKT) std::fputs("*CONTACT, NAME=K\nNEBEN, HAUPT\n", datei);
  for (int i = 1; inhalt == COUPLING && i <= m * m; ++i)
    std::fprintf(datei,
                 "*COUPLING, REF NODE=%d, CONSTRAINT NAME=C%d, SURFACE=S%d\n*DISTRIBUTING\n1, 3\n"
                 "*SURFACE, NAME=S%d, TYPE=NODE\n%d, 1.\n",
                 i, i, i, i, zweite);
  std::fputs("*NODE FILE\nU\n", datei);
  std::fclose(datei);
}

// x times y times 2 cubes, their first node and element being `erster`.
void quader_schreiben(std::FILE* datei, const char* name, int x, int y, int erster, double x0, double z0) {
  const int a = x + 1, b = a * (y + 1);
  std::fputs("*NODE\n", datei);
  for (int i = 0; i < 3 * b; ++i)
    std::fprintf(datei, "%d, %.3f, %d, %.3f\n", erster + i, x0 + i % a, i / a % (y + 1), z0 + i / b);
  std::fprintf(datei, "*SOLID SECTION, ELSET=%s, MATERIAL=M\n*ELEMENT, TYPE=C3D8R, ELSET=%s\n", name, name);
  for (int i = 0; i < 2 * x * y; ++i) {
    const int k = erster + i % x + i / x % y * a + i / (x * y) * b;
    std::fprintf(datei, "%d, %d, %d, %d, %d, %d, %d, %d, %d\n", erster + i, k, k + 1, k + 1 + a, k + a, k + b, k + b + 1,
                 k + b + 1 + a, k + b + a);
  }
  std::fprintf(datei, "*NSET, NSET=%s, GENERATE\n%d, %d\n", name, erster, erster + 3 * b - 1);
}

constexpr int meiste_kloetze = 40;

void kloetze_schreiben(const std::string& pfad, int breite, int geklebte) {
  std::FILE* datei = std::fopen(pfad.c_str(), "w");
  std::fputs("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n", datei);
  quader_schreiben(datei, "PLATTE", 10 * meiste_kloetze, breite, 1, 0, -2);
  for (int i = 0; i < meiste_kloetze; ++i) {
    const std::string name = "K" + std::to_string(i);
    quader_schreiben(datei, name.c_str(), 4, 4, 10'000'000 + 1000 * i, 10 * i + 2.5, 0);
    if (i < geklebte) std::fprintf(datei, "*CONTACT, NAME=%s, FIXED\n%s, PLATTE\n", name.c_str(), name.c_str());
  }
  std::fputs("*NODE FILE\nU\n", datei);
  std::fclose(datei);
}

// The shortest of three.
double lesedauer(const std::string& pfad) {
  double dauer = HUGE_VAL;
  for (int i = 0; i < 3; ++i) {
    parameter_initialisieren();
    parameter_schreiben(P_STAPELLAUF, 2);
    daten_initialisieren();
    const double start = uhr_sekunden();
    if (eingabedatei_lesen(pfad)) std::puts("Fehler im Deck");
    dauer = std::min(dauer, uhr_sekunden() - start);
  }
  return dauer;
}

double lesedauer(const std::string& pfad, int n, Inhalt inhalt) {
  deck_schreiben(pfad, n, inhalt);
  return lesedauer(pfad);
}

double lesedauer_der_kloetze(const std::string& pfad, int breite, int geklebte) {
  kloetze_schreiben(pfad, breite, geklebte);
  return lesedauer(pfad);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 300;
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_kopplungen.inp").string();
  std::printf("  Knoten   Tie us/Knoten   Kontakt us/Knoten   Coupling us/Knoten\n");
  for (const int k : {n / 4, n}) {
    const double knoten = (k + 1.) * (k + 1), netz = lesedauer(pfad, k, NETZ);
    const auto je_knoten = [&](Inhalt inhalt) { return 1e6 * (lesedauer(pfad, k, inhalt) - netz) / knoten; };
    const double tie = je_knoten(TIE), kontakt = je_knoten(KONTAKT), coupling = je_knoten(COUPLING);
    std::printf("%8.0f   %13.2f   %17.2f   %18.2f\n", knoten, tie, kontakt, coupling);
  }
  std::printf("\n Kloetze   Naht ms/Klotz\n");
  const double ohne = lesedauer_der_kloetze(pfad, n / 6, 0);
  for (const int k : {meiste_kloetze / 4, meiste_kloetze})
    std::printf("%8d   %13.2f\n", k, 1e3 * (lesedauer_der_kloetze(pfad, n / 6, k) - ohne) / k);
  std::filesystem::remove(pfad);
  return 0;
}
