// An ANSYS archive as commands, each with the lines of numbers behind it.
//
//   NBLOCK,6,SOLID,   3,   3       std::vector<std::string_view> f;
//   (3i8,6e20.13)                  for (const Ansysbefehl& befehl : ansysbefehle()) {
//          1       0       0 1.5     if (befehl.art != A_NBLOCK) continue;
//          2                         befehl_lesen(befehl, f);                    // f[2] == "SOLID"
//                                    Zahlenblock block = zahlenblock(befehl);
//                                    while (zahlenzeile_lesen(block))
//                                      knoten(spaltenganzzahl(block, 1), spaltenzahl(block, 4));
//                                  }
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/lesemeldungen.h"

namespace korvex {

// Commands that mean something to the readers; all others are passed over.
// clang-format off
enum Befehlsart {
  A_N, A_NBLOCK,
  A_EN, A_EMORE, A_EBLOCK, A_TYPE, A_MAT, A_REAL, A_SECNUM, A_CM, A_AUSWAHL,
  A_ET, A_ETBLOCK, A_KEYOPT, A_R, A_RLBLOCK, A_SECTYPE, A_SECDATA, A_SECBLOCK,
  A_MP, A_MPDATA, A_MATERIALWERT,
  A_CMBLOCK, A_CERIG, A_RBE3, A_DIM, A_FELDWERTE, A_CP, A_CE, A_D, A_F, A_BF, A_SFE, A_FDELE, A_LSWRITE, A_TREF
};
// clang-format on

struct Ansysbefehl {
  Befehlsart art;
  int zeile, letzte;      // lines of formats/fremddatei: its own, and the last one before the next command
  std::string_view text;  // without a comment
};

bool ansysdaten_lesen(const std::string& pfad);  // false: the file can't be read
void ansysdaten_loeschen();
std::span<const Ansysbefehl> ansysbefehle();

// The fields between the commas; f[0] is the command itself. At least `befehlsfelder` of them: a missing one is empty.
constexpr std::size_t befehlsfelder = 16;
void befehl_lesen(const Ansysbefehl& befehl, std::vector<std::string_view>& f);

// "R5.0", "R5.3", "UNBL": a program wrote the command. Its fields stand elsewhere than in typed commands.
bool ist_archivform(std::string_view feld);

float ansysbezugstemperatur();  // of the last TREF, else 0: there the whole model is free of stress

// "CP mit fehlenden Knoten": names the command and what of it could not be taken over.
void auslassung(Auslassungsart art, const Ansysbefehl& befehl, std::string_view was);

// "(3i8,6e20.13)" are three columns of 8 and six of 20 characters; the latter hold real numbers.
struct Spalte {
  std::size_t anfang, breite;
  bool reell;
};
std::vector<Spalte> ansysblockformat_einlesen(std::string_view zeile);

// The lines of numbers behind a command. Columns count from 1; one that a line or the format does not have reads as 0.
struct Zahlenblock {
  int zeile, letzte;
  std::vector<Spalte> spalten;
  std::string_view text;
};
constexpr int blockende = -1;  // in the first column
Zahlenblock zahlenblock(const Ansysbefehl& befehl);
bool zahlenzeile_lesen(Zahlenblock& block);  // the next one; false behind the last
std::string_view spaltentext(const Zahlenblock& block, std::size_t spalte);
int spaltenganzzahl(const Zahlenblock& block, std::size_t spalte);
float spaltenzahl(const Zahlenblock& block, std::size_t spalte);

// Calls `tun` with the fields of D, F or SFE in `f`: of the command itself, or of each line of DBLOCK, FBLOCK, SFEBLOCK.
//
//   DBLOCK,        12
//   (i9,a6,2(pg16.9))
//           1    UX               0               0     {"", "1", "UX", "0", "0", ...}
void lasten_besuchen(const Ansysbefehl& befehl, std::vector<std::string_view>& f, const std::function<void()>& tun);

}  // namespace korvex
