/*
 * Lays out text, tables and pictures on A4 sheets with libHaru. Papier carries the state between
 * calls: the current sheet and y, which is measured from the foot of the sheet and falls as
 * content is added. What adds content first reserves its height with platz_schaffen, then draws
 * and lowers y. papier_beginnen must come first; papier_speichern ends the document and empties
 * the Papier. Errors of the library end in abbrechen, which is why the results of its calls go
 * unchecked.
 */
#include "handbuch/papier.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace korvex {

namespace {

// In points of 1/72 inch; an A4 sheet is 595 x 842.
constexpr float rand_links = 56, textbreite = 483, oben = 786, unten = 60, textgrad = 10, zeilenhoehe = 13.5f, spalte = 165;
constexpr float ueberschriftgrade[] = {18, 13, 10.5f};

[[noreturn]] void abbrechen(HPDF_STATUS fehler, HPDF_STATUS einzelheit, void*) {
  std::fprintf(stderr, "PDF error %04lX, %lu\n", fehler, einzelheit);
  std::exit(1);
}

void schreiben(Papier& p, HPDF_Font schrift, float grad, float x, float y, std::string_view text) {
  HPDF_Page_BeginText(p.blatt);
  HPDF_Page_SetFontAndSize(p.blatt, schrift, grad);
  HPDF_Page_TextOut(p.blatt, x, y, std::string(text).c_str());
  HPDF_Page_EndText(p.blatt);
}

// Measures with the font set on the sheet, so a sheet must exist and its current font changes.
float laenge(const Papier& p, HPDF_Font schrift, float grad, std::string_view text) {
  HPDF_Page_SetFontAndSize(p.blatt, schrift, grad);
  return HPDF_Page_TextWidth(p.blatt, std::string(text).c_str());
}

// What parts words. In a tooltip a ";" begins a new line; in a sentence it is a letter, as in max(0;$x).
constexpr std::string_view im_satz = " ", im_tooltip = " ;";

// Fills each line greedily, measured at textgrad. The first word of a line is taken unmeasured, so
// a word wider than breite gets a line of its own and sticks out.
std::vector<std::string> umbrechen(const Papier& p, HPDF_Font schrift, std::string_view text, float breite,
                                   std::string_view trenner) {
  std::vector<std::string> zeilen(1);
  while (!text.empty()) {
    const std::size_t ende = std::min(text.find_first_of(trenner), text.size());
    const std::string wort(text.substr(0, ende)), versuch = zeilen.back().empty() ? wort : zeilen.back() + " " + wort;
    if (zeilen.back().empty() || laenge(p, schrift, textgrad, versuch) <= breite)
      zeilen.back() = versuch;
    else
      zeilen.push_back(wort);
    // The new line starts empty, so blanks after the ";" vanish: "a; b" gives "a" and "b", while
    // "a;;b" keeps an empty line between them.
    if (ende < text.size() && text[ende] == ';') zeilen.emplace_back();
    // The last word has no separator behind it; without the min, one character too many would be
    // removed.
    text.remove_prefix(std::min(ende + 1, text.size()));
  }
  if (zeilen.back().empty()) zeilen.pop_back();
  return zeilen;
}

void linie(Papier& p, float y, float grau) {
  HPDF_Page_SetGrayStroke(p.blatt, grau);
  HPDF_Page_SetLineWidth(p.blatt, 0.5f);
  HPDF_Page_MoveTo(p.blatt, rand_links, y);
  HPDF_Page_LineTo(p.blatt, rand_links + textbreite, y);
  HPDF_Page_Stroke(p.blatt);
}

// Unpacks each 0xRRGGBB value into three bytes, so 0xFF8000 becomes FF 80 00. rgb must hold breite
// * hoehe * massstab² values.
HPDF_Image bild_laden(Papier& p, const Bild& bild) {
  std::vector<HPDF_BYTE> bytes;
  bytes.reserve(3 * bild.rgb.size());
  for (const std::uint32_t farbe : bild.rgb)
    for (const int stelle : {16, 8, 0}) bytes.push_back(static_cast<HPDF_BYTE>(farbe >> stelle));
  return HPDF_LoadRawImageFromMem(p.dokument, bytes.data(), static_cast<HPDF_UINT>(bild.breite * bild.massstab),
                                  static_cast<HPDF_UINT>(bild.hoehe * bild.massstab), HPDF_CS_DEVICE_RGB, 8);
}

// In a thin frame, its upper left corner at (x, y). Returns its width.
float bild_zeichnen(Papier& p, const Bild& bild, float x, float y) {
  // massstab is left out on purpose: a higher one packs more pixels into the same area.
  const float breite = static_cast<float>(bild.breite) * punktgroesse, hoehe = static_cast<float>(bild.hoehe) * punktgroesse;
  HPDF_Page_DrawImage(p.blatt, bild_laden(p, bild), x, y - hoehe, breite, hoehe);
  HPDF_Page_SetGrayStroke(p.blatt, 0.6f);
  HPDF_Page_SetLineWidth(p.blatt, 0.5f);
  HPDF_Page_Rectangle(p.blatt, x, y - hoehe, breite, hoehe);
  HPDF_Page_Stroke(p.blatt);
  return breite;
}

}  // namespace

void papier_beginnen(Papier& p, std::string_view titel) {
  p = {};
  p.dokument = HPDF_New(abbrechen, nullptr);
  HPDF_SetCompressionMode(p.dokument, HPDF_COMP_ALL);
  HPDF_SetInfoAttr(p.dokument, HPDF_INFO_TITLE, std::string(titel).c_str());
  p.schrift = HPDF_GetFont(p.dokument, "Helvetica", "WinAnsiEncoding");
  p.fett = HPDF_GetFont(p.dokument, "Helvetica-Bold", "WinAnsiEncoding");
}

// The file is opened before anything is rendered, so on a bad path the document stays intact and
// can be saved elsewhere. After that, the document is freed and with it every sheet, font and
// outline handle, including those in a Verweis.
bool papier_speichern(Papier& p, const std::string& pfad) {
  // The library ends the program on an error of its own: what is left is a file that cannot be written.
  std::FILE* datei = std::fopen(pfad.c_str(), "wb");
  if (!datei) return false;
  HPDF_SaveToStream(p.dokument);
  std::vector<HPDF_BYTE> inhalt(HPDF_GetStreamSize(p.dokument));
  // Goes in as the room in the buffer and comes back as the bytes read. Comparing with
  // inhalt.size() below therefore catches a short read as well as a short write.
  HPDF_UINT32 bytes = static_cast<HPDF_UINT32>(inhalt.size());
  HPDF_ReadFromStream(p.dokument, inhalt.data(), &bytes);
  const bool geschrieben = std::fwrite(inhalt.data(), 1, bytes, datei) == inhalt.size();
  HPDF_Free(p.dokument);
  p = {};
  // fclose stands first so that it runs even after a failed write; it can fail itself when it
  // flushes the buffer.
  return (std::fclose(datei) == 0) && geschrieben;
}

// Also creates the first sheet. A fresh one offers 786 - 60 = 726 points; anything higher is not
// split and runs over the foot.
void platz_schaffen(Papier& p, float hoehe) {
  if (!p.blatt || p.y - hoehe < unten) neues_blatt(p);
}

// The footer goes below unten, its line at 46 and its text at 34, and leaves y at the top.
void neues_blatt(Papier& p) {
  p.blatt = HPDF_AddPage(p.dokument);
  HPDF_Page_SetSize(p.blatt, HPDF_PAGE_SIZE_A4, HPDF_PAGE_PORTRAIT);
  p.y = oben;
  const std::string zahl = std::to_string(++p.seitenzahl);
  linie(p, unten - 14, 0.7f);
  schreiben(p, p.schrift, 8, rand_links, unten - 26, "KORVEX");
  schreiben(p, p.schrift, 8, rand_links + textbreite - laenge(p, p.schrift, 8, zahl), unten - 26, zahl);
}

void ueberschrift(Papier& p, std::string_view text, int ebene) {
  const float grad = ueberschriftgrade[ebene - 1];
  // At level 1 this asks for 36 + 54 = 90 points. The heading takes at most 41.4 of them, so three
  // lines of text still fit below.
  platz_schaffen(p, 2 * grad + 4 * zeilenhoehe);  // never alone at the foot of a sheet
  if (p.y < oben) p.y -= 0.8f * grad;
  p.y -= grad;
  schreiben(p, p.fett, grad, rand_links, p.y, text);
  if (ebene < 3) {
    // Level 2 hangs below the latest level 1; before there is one, kapitel is null and the entry
    // stands at the top level.
    const HPDF_Outline zeile =
        HPDF_CreateOutline(p.dokument, ebene == 2 ? p.kapitel : nullptr, std::string(text).c_str(), nullptr);
    const HPDF_Destination ziel = HPDF_Page_CreateDestination(p.blatt);
    HPDF_Destination_SetFitH(ziel, p.y + 2 * grad);
    HPDF_Outline_SetDestination(zeile, ziel);
    if (ebene == 1) p.kapitel = zeile;
  }
  p.y -= 0.5f * grad;
}

void absatz(Papier& p, std::string_view text) {
  // umbrechen measures on the sheet, so it has to exist before the loop.
  if (!p.blatt) neues_blatt(p);
  for (const std::string& zeile : umbrechen(p, p.schrift, text, textbreite, im_satz)) {
    platz_schaffen(p, zeilenhoehe);
    p.y -= zeilenhoehe;
    schreiben(p, p.schrift, textgrad, rand_links, p.y, zeile);
  }
  p.y -= 0.5f * zeilenhoehe;
}

void eintrag(Papier& p, std::string_view beschriftung, std::string_view erklaerung, const Bild& knopf) {
  const auto links = umbrechen(p, p.fett, beschriftung, spalte - 12, im_tooltip);
  const auto rechts = umbrechen(p, p.schrift, erklaerung, textbreite - spalte, im_tooltip);
  const std::size_t zeilen = std::max(links.size(), rechts.size());
  const float knopfhoehe = static_cast<float>(knopf.hoehe) * punktgroesse;
  const float hoehe = std::max(static_cast<float>(zeilen) * zeilenhoehe, knopfhoehe + 4);
  // An entry is never split between sheets. The 6 points are the 2 above the text and the 4 below
  // it.
  platz_schaffen(p, hoehe + 6);
  linie(p, p.y - 2, 0.85f);
  p.y -= 2;
  const float ende = p.y - hoehe;
  if (knopf.hoehe) bild_zeichnen(p, knopf, rand_links, p.y - 3);
  for (std::size_t i = 0; i < zeilen; ++i) {
    p.y -= zeilenhoehe;
    if (i < links.size()) schreiben(p, p.fett, textgrad, rand_links, p.y, links[i]);
    if (i < rechts.size()) schreiben(p, p.schrift, textgrad, rand_links + spalte, p.y, rechts[i]);
  }
  // Not taken from the last line written, because the picture may reach lower than the text.
  p.y = ende - 4;
}

void bilder(Papier& p, std::span<const Bild> reihe) {
  constexpr float abstand = 14;
  while (!reihe.empty()) {
    std::size_t anzahl = 0;
    float breite = 0, hoehe = 0;
    for (const Bild& b : reihe) {
      // The first picture is taken whatever its width, or the outer loop would never end. breite
      // already includes the gap: two pictures 380 wide need 235.6 + 14 + 235.6 = 485.2 points, so
      // the second begins a new row.
      if (anzahl && breite + static_cast<float>(b.breite) * punktgroesse > textbreite) break;
      breite += static_cast<float>(b.breite) * punktgroesse + abstand;
      hoehe = std::max(hoehe, static_cast<float>(b.hoehe) * punktgroesse);
      ++anzahl;
    }
    platz_schaffen(p, hoehe + abstand);
    p.y -= 4;
    float x = rand_links;
    for (const Bild& b : reihe.first(anzahl)) x += bild_zeichnen(p, b, x, p.y) + abstand;
    p.y -= hoehe + abstand;
    reihe = reihe.subspan(anzahl);
  }
}

void bilddatei(Papier& p, const std::string& pfad) {
  const HPDF_Image bild = HPDF_LoadPngImageFromFile(p.dokument, pfad.c_str());
  // Keeps the proportions: a PNG of 966 x 400 becomes 483 x 200 points.
  const float hoehe = textbreite * static_cast<float>(HPDF_Image_GetHeight(bild)) / static_cast<float>(HPDF_Image_GetWidth(bild));
  platz_schaffen(p, hoehe + zeilenhoehe);
  HPDF_Page_DrawImage(p.blatt, bild, rand_links, p.y - hoehe, textbreite, hoehe);
  p.y -= hoehe + zeilenhoehe;
}

Verweis verweiszeile(Papier& p, std::string_view text) {
  platz_schaffen(p, zeilenhoehe);
  p.y -= zeilenhoehe;
  schreiben(p, p.schrift, textgrad, rand_links, p.y, text);
  return {p.blatt, p.y};
}

// Call it while the target is the current sheet and y is at the target, since number and
// destination are taken from there.
void verweis_setzen(Papier& p, const Verweis& v) {
  const std::string zahl = std::to_string(p.seitenzahl);
  const HPDF_Page hier = p.blatt;
  // schreiben and laenge work on p.blatt, so the sheet of the contents line is put there for a
  // moment and then the current one restored.
  p.blatt = v.blatt;
  schreiben(p, p.schrift, textgrad, rand_links + textbreite - laenge(p, p.schrift, textgrad, zahl), v.y, zahl);
  p.blatt = hier;
  const HPDF_Destination ziel = HPDF_Page_CreateDestination(hier);
  HPDF_Destination_SetFitH(ziel, p.y + 4);
  const HPDF_Annotation feld =
      HPDF_Page_CreateLinkAnnot(v.blatt, {rand_links, v.y - 3, rand_links + textbreite, v.y + textgrad}, ziel);
  HPDF_LinkAnnot_SetBorderStyle(feld, 0, 0, 0);
}

}  // namespace korvex
