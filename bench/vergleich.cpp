// Whole runs beside ccx on the same cores, one deck after the other:
//
//   bench_vergleich [cores] [deck]
//   kragarm C3D8 60x20x20, 1 core:   KORVEX 12.1 s  885 MB  output 0.01   ccx 60.3 s  1270 MB   ratio 0.201, memory 0.697
//
// In statics the program chooses its equation solver, with heat as well: each of the two stands beside it, and it should be about
// as fast as the better one.
//
// Decks named `iterativ` run with the iterative solvers of both programs, and beside our direct one. The largest takes ten
// minutes and runs only when it is asked for by its name.
//
// The deck named `fuss` is a foot whose edge lies on a row of the plate's nodes. The plate is named first in its contact, and
// beside it the foot: either order should be as fast.
//
// The deck named `ganz` has sets that hold the whole parts, and beside it the touching faces alone: both search and find the
// same.
//
// The deck named `geklebt` is two cubes that a fixed contact joins, beside the same in one piece.
//
// The deck named `offen` is two plates that bolts hold together and that may part, beside the same ones glued. It also tells how
// many solves the contact has taken.
//
// The deck named `platten` is two thin plates that are pressed flat on each other, so that thousands of nodes touch, beside the
// same ones glued.
//
// Decks named `waerme` run beside the same mesh whose conductivity has a table, if only of equal rows: its matrix is formed in
// each step.
//
// Decks named `prozesse` run on four processes, with one of our solvers each, and beside one on the same cores; the memory is
// that of the largest process.
//
// Each program runs twice and the better time counts, since other work on the machine only ever slows a run down.
#include <sched.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <string>
#include <vector>

#include "platform/datei.h"
#include "platform/uhr.h"

namespace {

using Zelle = std::array<int, 3>;

// Nodes on a grid of half cells get their numbers as they are met, so that both element types share the generator.
struct Netz {
  std::map<Zelle, int> nummern;
  std::string knoten, elemente;
  int element = 0;

  int knoten_nummer(const Zelle& p) {
    const auto [eintrag, neu] = nummern.try_emplace(p, static_cast<int>(nummern.size()) + 1);
    if (neu)
      knoten += std::to_string(eintrag->second) + ", " + std::to_string(0.5 * p[0]) + ", " + std::to_string(0.5 * p[1]) + ", " +
                std::to_string(0.5 * p[2]) + "\n";
    return eintrag->second;
  }
  void element_anfuegen(const std::vector<Zelle>& ecken) {
    elemente += std::to_string(++element);
    for (const Zelle& p : ecken) elemente += ", " + std::to_string(knoten_nummer(p));
    elemente += "\n";
  }
};

Zelle mitte(const Zelle& a, const Zelle& b) { return {(a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2}; }

// Cell (i, j, k) as the nodes of its elements: one hexahedron, or six tetrahedra with ten nodes each.
std::vector<std::vector<Zelle>> zelle_teilen(const std::string& typ, int i, int j, int k) {
  constexpr int tetraeder[6][4] = {{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6}, {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}};
  constexpr int kanten[6][2] = {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}};
  const auto ecke = [&](int a, int b, int c) { return Zelle{2 * (i + a), 2 * (j + b), 2 * (k + c)}; };
  const std::vector<Zelle> e = {ecke(0, 0, 0), ecke(1, 0, 0), ecke(1, 1, 0), ecke(0, 1, 0),
                                ecke(0, 0, 1), ecke(1, 0, 1), ecke(1, 1, 1), ecke(0, 1, 1)};
  if (typ == "C3D8") return {e};
  std::vector<std::vector<Zelle>> elemente;
  for (const auto& t : tetraeder) {
    std::vector<Zelle>& p = elemente.emplace_back();
    for (int a : t) p.push_back(e[a]);
    for (const auto& [a, b] : kanten) p.push_back(mitte(p[a], p[b]));
  }
  return elemente;
}

// A block with the sets FEST and LAST at its ends.
std::string netz_schreiben(const std::string& typ, int nx, int ny, int nz) {
  Netz netz;
  for (int k = 0; k < nz; ++k)
    for (int j = 0; j < ny; ++j)
      for (int i = 0; i < nx; ++i)
        for (const std::vector<Zelle>& e : zelle_teilen(typ, i, j, k)) netz.element_anfuegen(e);
  std::string fest, last;
  for (const auto& [p, nummer] : netz.nummern) {
    if (p[0] == 0) fest += std::to_string(nummer) + ",\n";
    if (p[0] == 2 * nx) last += std::to_string(nummer) + ",\n";
  }
  return "*NODE\n" + netz.knoten + "*NSET, NSET=KNOTEN, GENERATE\n1, " + std::to_string(netz.nummern.size()) +
         ", 1\n*ELEMENT, TYPE=" + typ + ", ELSET=ALLE\n" + netz.elemente + "*NSET, NSET=FEST\n" + fest + "*NSET, NSET=LAST\n" +
         last + "*SOLID SECTION, ELSET=ALLE, MATERIAL=STAHL\n";
}

void deck_schreiben(const std::string& pfad, const std::string& netz, int moden, const std::string& statik) {
  const std::string verfahren = moden ? "*FREQUENCY\n" + std::to_string(moden) + "\n" : statik;
  const std::string lasten = moden ? "" : "*CLOAD\nLAST, 3, -1.\n";
  std::ofstream(pfad) << netz << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*STEP\n"
                      << verfahren << "*BOUNDARY\nFEST, 1, 3\n"
                      << lasten << "*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
}

// Steel in metres that one end heats, in 20 steps.
void waerme_schreiben(const std::string& pfad, const std::string& netz, const std::string& programm, const std::string& leitung) {
  const bool ccx = programm == "ccx";
  std::ofstream(pfad) << netz << "*MATERIAL, NAME=STAHL\n*CONDUCTIVITY\n" + leitung + "*SPECIFIC HEAT\n460.\n*DENSITY\n7850.\n"
                      << (ccx ? "*INITIAL CONDITIONS, TYPE=TEMPERATURE\nKNOTEN, 0.\n"
                              : "*SECTION PHYSICS, TYPE=TEMPERATURE\nALLE\n")
                      << "*STEP\n"
                      << (ccx ? "*HEAT TRANSFER, DIRECT\n" : "*DYNAMIC\n") << "1e6, 2e7\n"
                      << (ccx ? "*BOUNDARY\nFEST, 11, 11, 0.\nLAST, 11, 11, 100.\n" : "*TEMPERATURE\nFEST, 0.\nLAST, 100.\n")
                      << "*NODE FILE, FREQUENCY=20\nNT\n*END STEP\n";
}

// Steel that one end heats, held at the other one.
void waermespannung_schreiben(const std::string& pfad, const std::string& netz, const std::string& statik) {
  std::ofstream(pfad) << netz << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n"
                      << "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nALLE\n*PARAMETER, ITERATION=10\n*STEP\n"
                      << statik << "*BOUNDARY\nFEST, 1, 3\n*TEMPERATURE\nFEST, 0.\nLAST, 100.\n*NODE FILE\nU, NT\n*END STEP\n";
}

// A cube of n x n x n hexahedra on another one or on a wider block, pressed down in the middle of its top. Without a program
// supports hold it in the place of the contact.
void kontakt_schreiben(const std::string& pfad, int n, int breite, const std::string& programm, const std::string& paar) {
  std::string knoten, elemente, fest, fuge[2], seite[2], last;
  int nummer = 0, element = 0;
  for (int b = 0; b < 2; ++b)
    for (int k = 0, m = b ? n : breite, zeile = m + 1, lage = zeile * zeile, rand = (breite - m) / 2; k <= n; ++k)
      for (int j = 0; j <= m; ++j)
        for (int i = 0; i <= m; ++i) {
          const std::string name = std::to_string(++nummer) + ",\n";
          knoten += std::to_string(nummer) + ", " + std::to_string(rand + i) + ", " + std::to_string(rand + j) + ", " +
                    std::to_string(b * n + k) + "\n";
          if (!b && k == 0) fest += name;
          if (k == (b ? 0 : n)) fuge[b] += name;
          if (i == m || j == m || k == n) continue;
          elemente += std::to_string(++element);
          for (const int e : {0, 1, zeile + 1, zeile, lage, lage + 1, lage + zeile + 1, lage + zeile})
            elemente += ", " + std::to_string(nummer + e);
          elemente += "\n";
          if (k == (b ? 0 : n - 1)) seite[b] += std::to_string(element) + ",\n";
          if (b && k == n - 1 && std::abs(2 * i + 1 - n) < n / 2 && std::abs(2 * j + 1 - n) < n / 2)
            last += std::to_string(element) + ", P2, 100.\n";
        }
  const std::string kontakt = programm == "ccx"
                                  ? "*SURFACE, NAME=U\nSU, S2\n*SURFACE, NAME=O\nSO, S1\n*SURFACE INTERACTION, NAME=I\n"
                                    "*SURFACE BEHAVIOR, PRESSURE-OVERCLOSURE=LINEAR\n1e8\n"
                                    "*CONTACT PAIR, INTERACTION=I, TYPE=SURFACE TO SURFACE\nO, U\n"
                              : programm.empty() ? "*BOUNDARY\nOBEN, 1, 3\n"
                                                 : "*CONTACT, NAME=K" + paar + "\n";
  const int ecke = (n + 1) * (breite + 1) * (breite + 1) + 1;  // the first node of the cube
  std::ofstream(pfad) << "*NODE\n"
                      << knoten << "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n"
                      << elemente << "*NSET, NSET=FEST\n"
                      << fest << "*NSET, NSET=UNTEN\n"
                      << fuge[0] << "*NSET, NSET=OBEN\n"
                      << fuge[1] << "*NSET, NSET=UNTERER, GENERATE\n1, " << ecke - 1 << ", 1\n*NSET, NSET=OBERER, GENERATE\n"
                      << ecke << ", " << nummer << ", 1\n*ELSET, ELSET=SU\n"
                      << seite[0] << "*ELSET, ELSET=SO\n"
                      << seite[1] << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=ALLE, MATERIAL=STAHL\n"
                      << kontakt
                      // what the contact leaves free: the upper cube must not slide or turn
                      << "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n"
                      << ecke << ", 1, 2\n"
                      << ecke + n << ", 2, 2\n*DLOAD\n"
                      << last << "*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
}

// Two plates of nx x ny x nz cells lie on each other. Bolts of 2 x 2 are glued into both of them, and the upper one is
// pressed down at its end.
void verschraubung_schreiben(const std::string& pfad, int nx, int ny, int nz, bool geklebt) {
  constexpr int abstand = 8, erste = 4;  // a bolt in each square of so many
  // Between the bolts the nodes of the plates don't meet.
  const auto ort = [](int teil, int x) {
    const double dazwischen = (x + 2 * abstand - 2 * (erste + 2)) % (2 * abstand) / (2. * abstand - 4);
    return 0.5 * x + (teil == 1 && dazwischen < 1 ? 0.3 * std::sin(dazwischen * std::numbers::pi) : 0);
  };
  std::map<std::array<int, 4>, int> nummern;
  std::map<int, std::string> teile;
  std::string knoten, elemente, fest, last;
  int element = 0;
  for (int k = 0; k < 2 * nz; ++k)
    for (int j = 0; j < ny; ++j)
      for (int i = 0; i < nx; ++i) {
        const auto im_loch = [](int a) { return a % abstand / 2 == erste / 2; };
        const bool bolzen = im_loch(i) && im_loch(j);
        const int teil = bolzen ? 2 + i / abstand + nx * (j / abstand) : k / nz;
        for (const std::vector<Zelle>& e : zelle_teilen("C3D10", i, j, k)) {
          elemente += std::to_string(++element);
          for (const auto& [x, y, z] : e) {
            const auto [eintrag, neu] = nummern.try_emplace({teil, x, y, z}, static_cast<int>(nummern.size()) + 1);
            const std::string name = std::to_string(eintrag->second);
            elemente += ", " + name;
            if (!neu) continue;
            knoten += name + ", " + std::to_string(ort(teil, x)) + ", " + std::to_string(ort(teil, y)) + ", " +
                      std::to_string(0.5 * z) + "\n";
            teile[teil] += name + ",\n";
            if (teil == 0 && x == 0) fest += name + ",\n";
            if (teil == 1 && x == 2 * nx) last += name + ",\n";
          }
          elemente += "\n";
        }
      }
  std::ofstream deck(pfad);
  deck << "*NODE\n"
       << knoten << "*ELEMENT, TYPE=C3D10, ELSET=ALLE\n"
       << elemente << "*NSET, NSET=FEST\n"
       << fest << "*NSET, NSET=LAST\n"
       << last;
  for (const auto& [teil, namen] : teile) deck << "*NSET, NSET=T" << teil << "\n" << namen;
  deck << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=ALLE, MATERIAL=STAHL\n*CONTACT, NAME=FUGE"
       << (geklebt ? ", FIXED" : "") << "\nT1, T0\n";
  for (const auto& [teil, namen] : teile)
    for (int platte = 0; platte < 2 && teil > 1; ++platte)
      deck << "*CONTACT, NAME=B" << teil << "_" << platte << ", FIXED\nT" << teil << ", T" << platte << "\n";
  deck
      << "*PARAMETER, ITERATION=20, PRECONDITIONING=DIRECT\n*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, -1.\n*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
}

// Two plates of n x n cells, one layer each, are pressed flat on each other. Their nodes don't meet.
void platten_schreiben(const std::string& pfad, int n, bool geklebt) {
  constexpr double kante = 100, dicke = 5, versatz = 0.3;
  const int zeile = n + 1, lage = zeile * zeile;
  std::string knoten, elemente, mengen, last;
  for (int k = 0; k < 4; ++k) {
    mengen += "*NSET, GENERATE, NSET=L" + std::to_string(k) + "\n" + std::to_string(k * lage + 1) + ", " +
              std::to_string((k + 1) * lage) + ", 1\n";
    for (int i = 0; i < lage; ++i)
      knoten += std::to_string(k * lage + i + 1) + ", " + std::to_string(kante * (i % zeile) / n + (k > 1 ? versatz : 0)) + ", " +
                std::to_string(kante * (i / zeile) / n + (k > 1 ? versatz : 0)) + ", " + std::to_string(dicke * ((k + 1) / 2)) +
                "\n";
  }
  for (int e = 0; e < 2 * n * n; ++e) {
    const int ecke = 1 + e / (n * n) * 2 * lage + e / n % n * zeile + e % n;
    elemente += std::to_string(e + 1);
    for (const int v : {0, 1, zeile + 1, zeile, lage, lage + 1, lage + zeile + 1, lage + zeile})
      elemente += ", " + std::to_string(ecke + v);
    elemente += "\n";
    if (e >= n * n) last += std::to_string(e + 1) + ", P2, 10.\n";
  }
  std::ofstream(pfad)
      << "*NODE\n"
      << knoten << "*ELEMENT, TYPE=C3D8R, ELSET=ALLE\n"
      << elemente << mengen << "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=ALLE, MATERIAL=STAHL\n"
      << "*CONTACT, NAME=FUGE" << (geklebt ? ", FIXED" : "")
      << "\nL2, L1\n*PARAMETER, ITERATION=30, PRECONDITIONING=DIRECT\n*STEP\n*STATIC\n*BOUNDARY\nL0, 1, 3\nL3, 1, 2\n*DLOAD\n"
      << last << "*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
}

struct Messung {
  double sekunden = 1e9;
  long megabyte = 0;
};

// On the first cores that this process may use.
Messung ausfuehren(const std::vector<std::string>& argumente, int kerne) {
  const double start = korvex::uhr_sekunden();
  const pid_t kind = fork();
  if (kind == 0) {
    cpu_set_t erlaubt, gewaehlt;
    CPU_ZERO(&gewaehlt);
    sched_getaffinity(0, sizeof erlaubt, &erlaubt);
    for (int c = 0, n = 0; c < CPU_SETSIZE && n < kerne; ++c)
      if (CPU_ISSET(c, &erlaubt)) CPU_SET(c, &gewaehlt), ++n;
    sched_setaffinity(0, sizeof gewaehlt, &gewaehlt);
    setenv("OMP_NUM_THREADS", std::to_string(kerne).c_str(), 1);
    const int leer = open("/dev/null", O_WRONLY);
    dup2(leer, 1);
    std::vector<char*> argv;
    for (const std::string& a : argumente) argv.push_back(const_cast<char*>(a.c_str()));
    argv.push_back(nullptr);
    execvp(argv[0], argv.data());
    _exit(127);
  }
  int status = 0;
  rusage verbrauch{};
  wait4(kind, &status, 0, &verbrauch);
  if (!WIFEXITED(status) || WEXITSTATUS(status) != 0) std::printf("%s ended with an error\n", argumente[0].c_str());
  return {korvex::uhr_sekunden() - start, verbrauch.ru_maxrss / 1024};
}

Messung bestes(const std::vector<std::string>& argumente, int kerne) {
  Messung m;
  for (int i = 0; i < 2; ++i) {
    const Messung neu = ausfuehren(argumente, kerne);
    if (neu.sekunden < m.sekunden) m = neu;
  }
  return m;
}

// Share of the run that went into its results, from the log.
double ausgabeanteil(const std::string& protokoll, double sekunden) {
  constexpr std::string_view marke = "Schreibdauer:";
  std::string text;
  korvex::datei_einlesen(protokoll, text);
  const std::size_t ort = text.rfind(marke);
  return ort == std::string::npos ? 0 : std::atof(text.c_str() + ort + marke.size()) / sekunden;
}

int kontaktloesungen(const std::string& protokoll) {
  constexpr std::string_view marke = "Kontaktiteration, Bestimmung";
  std::string text;
  korvex::datei_einlesen(protokoll, text);
  int anzahl = 0;
  for (std::size_t ort = text.find(marke); ort != std::string::npos; ort = text.find(marke, ort + 1)) ++anzahl;
  return anzahl;
}

enum Vergleich {
  WAERMESPANNUNG,
  ALLEIN,
  CCX,
  FUSS,
  GANZ,
  GEKLEBT,
  KONTAKT,
  OFFEN,
  PLATTEN,
  WAERME,
  ITERATIV_ALLEIN,
  ITERATIV,
  ITERATIV_AUF_WUNSCH
};
struct Deck {
  const char* name;
  const char* typ;
  int nx, ny, nz;
  Vergleich vergleich;
  int moden = 0;  // natural modes instead of statics
  int prozesse = 1;
};
constexpr Deck decks[] = {{"kragarm", "C3D8", 60, 20, 20, CCX},
                          {"kragarm_moden", "C3D8", 60, 20, 20, CCX, 20},
                          {"kontakt20", "C3D8", 20, 20, 20, KONTAKT},
                          {"fuss10", "C3D8", 10, 10, 10, FUSS},
                          {"ganz15", "C3D8", 15, 15, 15, GANZ},
                          {"geklebt40", "C3D8", 40, 40, 80, GEKLEBT},  // 413526 degrees of freedom
                          {"offen", "C3D10", 48, 24, 2, OFFEN},
                          {"platten75", "C3D8R", 75, 75, 1, PLATTEN},
                          {"waerme40", "C3D8", 40, 40, 40, WAERME},
                          {"waermespannung40", "C3D8", 40, 40, 40, WAERMESPANNUNG},
                          {"kragarm10", "C3D10", 30, 10, 10, CCX},
                          {"wuerfel27_10", "C3D10", 27, 27, 27, ALLEIN},  // 499125 degrees of freedom
                          {"wuerfel40", "C3D8", 40, 40, 40, CCX},
                          {"wuerfel60", "C3D8", 60, 60, 60, ALLEIN},
                          {"iterativ40", "C3D8", 40, 40, 40, ITERATIV},
                          {"iterativ60", "C3D8", 60, 60, 60, ITERATIV},
                          {"prozesse40", "C3D8", 40, 40, 40, ALLEIN, 0, 4},
                          {"prozesse60", "C3D8", 60, 60, 60, ITERATIV_ALLEIN, 0, 4},
                          {"iterativ120", "C3D8", 120, 120, 120, ITERATIV_AUF_WUNSCH}};

void neben(const char* name, const Messung& wir, const Messung& andere) {
  std::printf("  %s %.2f s %li MB  ratio %.3f, memory %.3f", name, andere.sekunden, andere.megabyte,
              wir.sekunden / andere.sekunden, static_cast<double>(wir.megabyte) / static_cast<double>(andere.megabyte));
  std::fflush(stdout);
}

void vergleichen(const Deck& d, const std::string& stamm, const std::string& programm, int kerne) {
  const std::string netz = netz_schreiben(d.typ, d.nx, d.ny, d.nz);
  // Decks with contact or heat have a counterpart that does without what is measured.
  const auto messen = [&](const std::string& wer, const std::string& statik, int prozesse = 1, bool gegenstueck = false) {
    if (d.vergleich == KONTAKT)
      kontakt_schreiben(stamm + ".inp", d.nx, d.nx, gegenstueck ? "" : wer, "\nOBEN, UNTEN");
    else if (d.vergleich == FUSS)
      kontakt_schreiben(stamm + ".inp", d.nx, 2 * d.nx, wer,
                        (gegenstueck ? "\nOBEN, UNTEN" : "\nUNTEN, OBEN") + std::string("\n*PARAMETER, ITERATION=20"));
    else if (d.vergleich == GANZ)
      kontakt_schreiben(stamm + ".inp", d.nx, 2 * d.nx, wer,
                        (gegenstueck ? "\nOBEN, UNTEN" : "\nOBERER, UNTERER") + std::string("\n*PARAMETER, ITERATION=20"));
    else if (d.vergleich == GEKLEBT && !gegenstueck)
      kontakt_schreiben(stamm + ".inp", d.nx, d.nx, wer, ", FIXED\nOBEN, UNTEN");
    else if (d.vergleich == OFFEN)
      verschraubung_schreiben(stamm + ".inp", d.nx, d.ny, d.nz, gegenstueck);
    else if (d.vergleich == PLATTEN)
      platten_schreiben(stamm + ".inp", d.nx, gegenstueck);
    else if (d.vergleich == WAERME)
      waerme_schreiben(stamm + ".inp", netz, wer, gegenstueck ? "50., -2.\n50., -1.\n" : "50.\n");
    else if (d.vergleich == WAERMESPANNUNG)
      waermespannung_schreiben(stamm + ".inp", netz, statik);
    else
      deck_schreiben(stamm + ".inp", netz, d.moden, statik);
    if (wer == "ccx") return bestes({wer, stamm}, kerne);
    return bestes({wer, "INPUT=" + stamm + ".inp", "DEBUG", "PROCESSES=" + std::to_string(prozesse)}, kerne);
  };
  const std::string direkt = "*PARAMETER, PRECONDITIONING=DIRECT\n*STATIC\n", ilu = "*PARAMETER, PRECONDITIONING=ILU\n*STATIC\n";
  const bool iterativ = d.vergleich >= ITERATIV_ALLEIN;
  const bool waehlt = d.vergleich <= CCX && !d.moden && d.prozesse == 1;
  const std::string statik = iterativ ? ilu : waehlt || d.vergleich == GEKLEBT ? "*STATIC\n" : direkt;
  const Messung wir = messen(programm, statik, d.prozesse);
  std::printf("%s %s %ix%ix%i, %i cores:  KORVEX %.2f s %li MB output %.3f", d.name, d.typ, d.nx, d.ny, d.nz, kerne, wir.sekunden,
              wir.megabyte, ausgabeanteil(stamm + ".aof", wir.sekunden));
  std::fflush(stdout);
  if (d.vergleich == OFFEN) std::printf(" solves %i", kontaktloesungen(stamm + ".aof"));
  if (d.prozesse > 1) neben("one process", wir, messen(programm, statik));
  if (d.vergleich == KONTAKT) neben("without contact", wir, messen(programm, statik, 1, true));
  if (d.vergleich == FUSS) neben("foot named first", wir, messen(programm, statik, 1, true));
  if (d.vergleich == GANZ) neben("touching faces", wir, messen(programm, statik, 1, true));
  if (d.vergleich == GEKLEBT) neben("in one piece", wir, messen(programm, statik, 1, true));
  if (d.vergleich == OFFEN || d.vergleich == PLATTEN) neben("glued", wir, messen(programm, statik, 1, true));
  if (d.vergleich == WAERME) neben("with a table", wir, messen(programm, statik, 1, true));
  if (waehlt || d.vergleich == ITERATIV) neben("direct", wir, messen(programm, direkt));
  if (waehlt) neben("iterative", wir, messen(programm, ilu));
  if (d.vergleich != WAERMESPANNUNG && d.vergleich != ALLEIN && d.vergleich != FUSS && d.vergleich != GANZ &&
      d.vergleich != GEKLEBT && d.vergleich != OFFEN && d.vergleich != PLATTEN && d.vergleich != ITERATIV_ALLEIN)
    neben("ccx", wir, messen("ccx", iterativ ? "*STATIC, SOLVER=ITERATIVE CHOLESKY\n" : "*STATIC\n"));
  std::printf("\n");
  std::fflush(stdout);
}

}  // namespace

int main(int anzahl, char** argumente) {
  const int kerne = anzahl > 1 ? std::atoi(argumente[1]) : 8;
  const std::filesystem::path ordner = std::filesystem::temp_directory_path() / "korvex_vergleich";
  std::filesystem::create_directories(ordner);
  const std::string programm = (std::filesystem::path(korvex::programmdatei()).parent_path() / "KORVEX").string();
  for (const Deck& d : decks) {
    if (anzahl > 2 ? std::string(argumente[2]) != d.name : d.vergleich == ITERATIV_AUF_WUNSCH) continue;
    vergleichen(d, (ordner / d.name).string(), programm, kerne);
  }
  std::filesystem::remove_all(ordner);
}
