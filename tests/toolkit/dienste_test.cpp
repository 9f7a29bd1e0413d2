/*
 * Checks the file dialog, the message box and the reading and drawing of XPM pictures. Dialog
 * answers are listed after the call that opens the dialog, and ablaufen plays them in that order;
 * results left in static or global state are looked at once it has returned.
 */
#include "toolkit/dienste.h"

#include <filesystem>
#include <fstream>

#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/pixmap.h"

namespace korvex {
namespace {

TEST_F(Buehne, DateinameNachEndung) {
  static char pfad[kwtextpuffer];
  struct {
    const char *endung, *getippt, *soll;
  } faelle[] = {
      {".in2", "neu", "neu.inp"},  // a deck, never "neu.in2"
      {".bof", "neu", "neu.bof"},
      {".png", "neu.tif", "neu.tif"},
      {".xyz", "neu", "neu"},
  };
  // The dialog runs once per row. A known ending is added to a bare name, one that was typed
  // stays, and for an unknown one such as .xyz nothing is added.
  for (const auto& f : faelle) {
    eingabe_aufruf([f] { EXPECT_NE(kwDateiname_bestimmen(0, pfad, 0, f.endung, "Titel"), 0); });
    eingabe_dialog_text(f.getippt);
    eingabe_dialog_taste(TASTE_RETURN);
    ablaufen();
    EXPECT_EQ(std::filesystem::path(pfad).filename(), f.soll);
  }
  // pfad still holds the name from the last row, so the empty text at the end shows that Escape
  // clears it.
  eingabe_aufruf([] { EXPECT_EQ(kwDateiname_bestimmen(1, pfad, 0, ".inp", "Titel"), 0); });
  eingabe_dialog_taste(TASTE_ESC);
  ablaufen();
  EXPECT_EQ(pfad[0], 0);
}

TEST_F(Buehne, LetzteAntwort) {
  eingabe_aufruf([] { EXPECT_EQ(kwNachricht(2, "Text"), 2); });
  eingabe_dialog_taste(TASTE_ESC);
  ablaufen();
  // No input is left for this message. It returns the 2 of the one before, although it is called
  // with 3.
  EXPECT_EQ(kwNachricht(3, "Text"), 2);
}

// Two characters a pixel, one colour that is nowhere drawn and one that only the transparent colour takes away.
TEST_F(Buehne, XpmWirdPunktFuerPunktGezeichnet) {
  const char* xpm[] = {"3 2 3 2", ".. c None", "aa c #FF0000", "bb c #00FF00", "aa..bb", "bbaa.."};
  // A colour given by name instead of as # and hex digits is refused, and the whole picture with
  // it.
  const char* benannt[] = {"1 1 1 1", "a c red", "a"};
  ASSERT_NE(kwPixmap_erzeugen_mit_char("Bild", xpm), 0);
  EXPECT_EQ(kwPixmap_erzeugen_mit_char("Benannt", benannt), 0);
  eingabe_aufruf([] {
    const int n = kwElementnummer_bestimmen(KW_PIXMAP, "Bild");
    const auto zeile = [](int y) {
      return std::vector<std::uint32_t>{bild_farbe(schirm(), 10, y), bild_farbe(schirm(), 11, y), bild_farbe(schirm(), 12, y)};
    };
    kwPixmap_zeichnen(n, 10, 10);
    EXPECT_EQ(zeile(10), (std::vector<std::uint32_t>{0xFF0000, 0xBFCDDB, 0x00FF00}));
    EXPECT_EQ(zeile(11), (std::vector<std::uint32_t>{0x00FF00, 0xFF0000, 0xBFCDDB}));
    kwPixmap_Transparenzfarbe_setzen("Bild", 0, 255, 0);
    // Draws the window afresh, since the green points of the first drawing would otherwise still
    // stand where the background is expected.
    kwView_Update();
    kwPixmap_zeichnen(n, 10, 10);
    EXPECT_EQ(zeile(10), (std::vector<std::uint32_t>{0xFF0000, 0xBFCDDB, 0xBFCDDB}));
  });
  ablaufen();
}

// What painting programs write. A file that breaks off, or promises more than it has, gives no picture.
TEST_F(Buehne, XpmAusEinerDatei) {
  const std::string kopf = "/* XPM */\nstatic char *haus[] = {\n\"2 2 2 1\",\n\"a c #FF0000\",\n\"b c #00FF00\",\n";
  const struct {
    std::string inhalt;
    bool geht;
  } faelle[] = {{kopf + "\"ab\",\n\"ba\"\n};\n", true},
                {kopf + "\"ab\",\n", false},
                {kopf + "\"ab\",\n\"b\"\n};\n", false},
                {"\"90000 1 1 1\" \"a c #FF0000\" \"a\"", false},
                {"kein Bild", false}};
  const std::string pfad = std::filesystem::path(testing::TempDir()) / "haus.xpm";
  for (const auto& f : faelle) {
    // The temporary stream closes at the end of this statement, so the file is complete before it
    // is read.
    std::ofstream(pfad) << f.inhalt;
    const int n = kwPixmap_erzeugen_mit_Datei(kwWiederholt("Haus"), pfad);
    ASSERT_EQ(n != 0, f.geht) << f.inhalt;
    if (n) {
      EXPECT_EQ(element(n).daten, (std::vector<int>{0xFF0000, 0x00FF00, 0x00FF00, 0xFF0000}));
    }
  }
  std::filesystem::remove(pfad);
  // The file has just been removed: a missing one gives 0 as well.
  EXPECT_EQ(kwPixmap_erzeugen_mit_Datei("Fehlt", pfad), 0);
}

}  // namespace
}  // namespace korvex
