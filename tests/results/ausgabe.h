// A run without a solver: a small model whose node values are set by hand, its requests, and what came out.
//
//   Ausgabe a;                                        // a folder, an empty model, a log and a result file in it
//   ... nodes, elements, knotenwerte_anlegen(3);
//   a.fertigstellen();                                // node graph and supports
//   a.anfordern(B_KNOTENDATEI, 1 << KG_VERSCHIEBUNG);
//   a.schreiben(1, 0.5f);                             // step, time
//   a.block(231)[4711][0];                            // first value in the last such block
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "dateiinhalt.h"
#include "elements/modell.h"
#include "formats/bof_datei.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "results/ergebnisausgabe.h"

namespace korvex {

struct Ausgabe {
  std::filesystem::path ordner = std::filesystem::temp_directory_path() / ("korvex_ausgabe_" + std::to_string(getpid()));
  std::string datei = ordner / "teil.bof";

  Ausgabe() {
    std::filesystem::remove_all(ordner);
    std::filesystem::create_directories(ordner);
    modell_beginnen();
    record_setzen(korvex_geometriedatei(), (ordner / "teil.inp").string());
    ergebnisdatei_initialisieren(1, datei);
  }
  ~Ausgabe() {
    record_setzen(korvex_geometriedatei(), "");
    std::filesystem::remove_all(ordner);
  }
  Ausgabe(const Ausgabe&) = delete;
  Ausgabe& operator=(const Ausgabe&) = delete;

  void fertigstellen() const {
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      knotenphysik_schreiben(k, STRUKTURKNOTEN);
      *knotenfixierung(k) = 0;
    }
    grafzeiger_erzeugen(knoten_anzahl() + 1)[0] = knoten_anzahl();
  }

  void anfordern(int typ, int groessen, int intervall = 0, int set = 0, int punkt = 0) const {
    const int woerter[] = {5, typ, set, punkt, groessen, intervall};
    berechnungen_schreiben(woerter);
  }

  void schreiben(int schritt, float zeit) const {
    parameter_schreiben(401, schritt);
    gleitparameter_schreiben(402, zeit);
    ergebnisdatei_schreiben(datei);
  }

  std::vector<Bofblock> bloecke() const {
    std::vector<Bofblock> liste;
    bof_bloecke_lesen(datei, liste);
    return liste;
  }

  // Values of each node or element; of several rows of one element all, one behind the other.
  std::map<int, std::vector<float>> block(int schluessel) const {
    std::map<int, std::vector<float>> werte;
    Bofleser leser;
    for (const Bofblock& b : bloecke())
      if (b.schluessel == schluessel && bof_block_oeffnen(leser, datei, b.anfang)) {
        werte.clear();
        while (const int* zeile = bof_zeile_lesen(leser))
          for (int i = bof_schluesselart(schluessel); i < b.woerter; ++i) werte[zeile[0]].push_back(integer2float(zeile[i]));
      }
    return werte;
  }

  std::string protokoll() const { return dateiinhalt(ordner / "teil.aof"); }
};

}  // namespace korvex
