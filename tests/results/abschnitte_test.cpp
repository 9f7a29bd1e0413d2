#include "results/abschnitte.h"

#include "results/fremdlauf.h"

using namespace korvex;

namespace {

using Elementwerte = std::vector<std::array<float, 6>>;
Elementwerte elementwerte;  // what the file says of each element, the same at all of its corners

void lesen(Umwandlung& u) {
  werte_leeren(u);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int i = 1; i <= elementgestalt(elementtyp_lesen(e)).ecken; ++i) {
      std::array<float, 6> werte = elementwerte[static_cast<std::size_t>(e) - 1];
      const int zeile = abschnittszeile(u, e, elementknoten_lesen(e)[i], werte.data());
      ASSERT_GT(zeile, 0);
      for (std::size_t j = 0; j < 6; ++j) wertezeile(u, zeile)[j] += werte[j];
      ++beitragszahl(u, zeile);
    }
  werte_mitteln(u);
  knotenspannungen_zwischenknoten(u);
  spannungen_ablegen(u, 1, "1");
}
constexpr Fremdformat format{.nummer = ERGEBNIS_OP2, .wort = "", .fortschritt = OHNE_ZEILEN, .lesen = lesen, .abschnitte = true};

void umwandeln(Fremdlauf& lauf, const Elementwerte& werte) {
  elementwerte = werte;
  lauf.schreiben("datei.op2", "");
  lauf.bof = lauf.ordner / "datei.op2";
  ASSERT_TRUE(ergebnisdatei_umwandeln(format, UM_SPANNUNGEN, lauf.bof));
}

}  // namespace

// One is numbered the other way round: its upper face is the lower one of the sheet, and stays it when a rib stands between the
// two. Elements are shown as they are numbered.
TEST(Abschnitte, FremdeSchalenGegeneinander) {
  Fremdlauf lauf("gewendet.inp");
  for (const bool rippe : {false, true}) {
    Elementwerte werte = {{75, 0, -30, -75, 0, 30}, {-75, 0, -30, 75, 0, 30}};
    if (rippe) {
      const float ecken[2][3] = {{10, 10, 5}, {10, 0, 5}};
      const int oben[] = {knoten_schreiben(7, ecken[0]), knoten_schreiben(8, ecken[1])};
      const int satz[] = {E_VIERECK4, 3, 1, 4, 2, 5, oben[0], oben[1]};
      element_schreiben(satz);
      werte.push_back({});
    }
    umwandeln(lauf, werte);
    const auto unten = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen"),
               oben = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen");
    for (int k = 1; k <= 6; ++k) {
      nahe(unten.at(k), {-75, 0, 0, 30}, 1e-4f, std::to_string(k));
      nahe(oben.at(k), {75, 0, 0, -30}, 1e-4f, std::to_string(k));
    }
  }
  auto elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG, "Unterspannungen");
  nahe(elemente[1], {-75, 0, 0, 30}, 1e-4f);
  nahe(elemente[2], {75, 0, 0, 30}, 1e-4f);
}

// Steel and aluminium: the larger one where they meet. Elements and the middles of edges have what is theirs.
TEST(Abschnitte, FremdeNahtZweierMaterialien) {
  Fremdlauf lauf("zwei.inp");
  umwandeln(lauf, {{100}, {-50}});
  const auto knoten = lauf.zeilen(1, EB_KNOTENSPANNUNG);
  for (const auto& [k, s] : knoten) EXPECT_EQ(s[0], knotenkoordinaten(k)[0] <= 10 ? 100 : -50) << k;
  EXPECT_EQ(knoten.size(), 32u);
  auto elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG);
  EXPECT_EQ(elemente[1][0], 100);
  EXPECT_EQ(elemente[2][0], -50);
}
