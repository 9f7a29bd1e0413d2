// A model that the program writes as a deck computes as the deck it came from, to the last bit.
#include <gtest/gtest.h>

#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "formats/bof_datei.h"
#include "laeufe/lauf.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// A beam of two tied meshes with a lid, a rigid and a distributing coupling, a strut and a shell: nothing at a round place.
std::string deck_bauen() {
  // Nine digits keep the long fractions made below; a rounding to six would hide differences that
  // the comparison of bits is meant to find.
  std::ostringstream deck;
  deck.precision(9);
  deck
      << "*AMPLITUDE, NAME=RAMPE\n0., 0., 1., 1.\n*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n"
      << "*EXPANSION\n1.23e-5\n*PLASTIC\n201.7, 0.\n333.3, 0.1\n"
      << "*MATERIAL, NAME=HOLZ\n*ELASTIC, TYPE=ENGINEERING CONSTANTS\n11000., 900., 500., 0.4, 0.4, 0.3, 700., 650.\n60.\n*NODE\n";
  // Thirds, sevenths and ninths don't end in decimals: x = 1 becomes 0.433333333, so a writer that
  // drops digits shows up.
  const auto knoten = [&](int nummer, double x, double y, double z) {
    deck << nummer << ", " << 0.1 + x / 3 << ", " << 1234.5678 + y / 7 << ", " << -3e-3 + z / 9 << "\n";
  };
  // Three layers of four nodes per mesh, i / 4 being the layer and i % 4 the corner, which runs
  // around the section. The second mesh starts at x = 2 where the first one ends, so 101 to 104
  // lie on 9 to 12 and can be tied to them.
  for (const int teil : {0, 100})
    for (int i = 0; i < 12; ++i) knoten(teil + i + 1, (teil ? 2 : 0) + i / 4, i % 4 == 1 || i % 4 == 2, i % 4 / 2);
  knoten(201, 4.5, 0.5, 0.5);
  knoten(202, 6, 0.5, 0.5);
  knoten(203, 2, 3, 0.5);
  knoten(204, 3, 3, 0.5);
  for (const int teil : {0, 100}) {
    deck << "*ELEMENT, TYPE=C3D8, ELSET=KOERPER" << teil << "\n";
    for (int e = 0; e < 2; ++e) {
      deck << teil + e + 1;
      // Four nodes at z = 0, then the four above them. This order makes S4 of element 2 the face
      // 9, 10, 11, 12, on which the tie below relies.
      for (const int ecke : {1, 5, 6, 2, 4, 8, 7, 3}) deck << ", " << teil + 4 * e + ecke;
      deck << "\n";
    }
  }
  deck
      << "*ELEMENT, TYPE=B31, ELSET=STREBE\n201, 201, 202\n*ELEMENT, TYPE=S4, ELSET=BLECH\n202, 102, 106, 204, 203\n"
      << "*SOLID SECTION, ELSET=KOERPER0, MATERIAL=STAHL\n*SOLID SECTION, ELSET=KOERPER100, MATERIAL=STAHL\n"
      << "*BEAM SECTION, ELSET=STREBE, MATERIAL=STAHL, SECTION=PIPE\n0.123, 0.0321\n0., 0., 1.\n"
      << "*ORIENTATION, NAME=FASER\n0.3, 0.7, 0.1, -0.7, 0.3, 0.\n*SHELL SECTION, ELSET=BLECH, COMPOSITE, ORIENTATION=FASER\n0.0123, 3, HOLZ, 33.3\n0.0321, 3, HOLZ, -12.\n"
      << "*NSET, NSET=FEST, GENERATE\n1, 4\n*NSET, NSET=ALLE\n1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12\n"
      << "*ELSET, ELSET=HINTEN\n2\n*ELSET, ELSET=VORN\n101\n*NSET, NSET=NAHT, GENERATE\n101, 104\n"
      << "*SURFACE, NAME=SLAVE, TYPE=NODE\nNAHT\n*SURFACE, NAME=MASTER\nHINTEN, S4\n*TIE, NAME=NAHT\nSLAVE, MASTER\n"
      << "*COUPLING, CONSTRAINT NAME=KOPF, REF NODE=201, SURFACE=ENDE\n*DISTRIBUTING\n1, 6\n*SURFACE, NAME=ENDE, TYPE=NODE\n"
      << "109, 1.\n110, 0.7\n111, 0.3\n112, 1.1\n"
      << "*STEP\n*PARAMETER, ITERATION=12\n*STATIC\n0.25, 1.\n*BOUNDARY\nFEST, 1, 3\n203, 3, 3\n204, 3, 3\n*CLOAD, AMPLITUDE=RAMPE\n202, 2, 0.3\n"
      << "202, 3, 0.0133\n*DLOAD\n1, P2, 0.17\n2, GRAV, 9810., 0.1, 0.2, -1.\n*TEMPERATURE\nALLE, 33.3\n"
      << "*NODE FILE, FREQUENCY=1\nU, RF, NS\n*EL FILE\nS\n*END STEP\n";
  return deck.str();
}

// Drops the head of bof_kopfwoerter words of four bytes. What follows is compared byte by byte.
std::string inhalt_ohne_datum(const Lauf& lauf) { return dateiinhalt(lauf.ordner / "teil.bof").substr(4 * bof_kopfwoerter); }

}  // namespace

TEST(DeckSchreiben, RechnetBisAufsLetzteBitGleich) {
  Lauf original, geschrieben;
  const std::string deck = deck_bauen();
  ASSERT_EQ(original.rechnen(deck), 0) << original.protokoll;
  EXPECT_GT(original.anzahl("Innere Konvergenz"), 0);  // a part of it yields

  // Reading and writing happen in this process, so parameters and data are reset first and nothing
  // of the first run is carried along.
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);  // as the interface does before a computation
  daten_initialisieren();
  ASSERT_EQ(eingabedatei_lesen((original.ordner / "teil.inp").string()), 0);
  ausgabegroessen_markieren(1);
  const std::string pfad = (original.ordner / "neu.inp").string();
  // Success is 1 here, whereas the reader above reports it with 0.
  ASSERT_EQ(ausgabedatei_schreiben(pfad), 1);
  ausgabegroessen_markieren(0);
  // Takes P_PREPOST back before the second run, which is to start under the conditions of the
  // first.
  parameter_initialisieren();
  ASSERT_EQ(geschrieben.rechnen(dateiinhalt(pfad)), 0) << geschrieben.protokoll;
  // Not EXPECT_EQ, which would print both binary files on a difference.
  EXPECT_TRUE(inhalt_ohne_datum(geschrieben) == inhalt_ohne_datum(original));
  // Steps of 0.25 up to 1 make four increments. They count from 0, so 3 is the last. This
  // comparison names the node that differs, which the one of the files can't.
  const auto u = original.werte(231, 3), v = geschrieben.werte(231, 3);
  for (const auto& [k, werte] : u) EXPECT_EQ(v.at(k), werte) << k;
}
