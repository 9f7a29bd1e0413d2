#include "results/innere_kraefte.h"

#include <gtest/gtest.h>

#include "ausgabe.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/randbedingung.h"

using namespace korvex;

// The interface knows the displacements of a result file and the temperatures of the deck, the solver its own values.
TEST(InnereKraefte, AusErgebnisdateiUndLoeser) {
  const Ausgabe a;
  const int m = material({{MATERIAL_ELASTIZITAET, {1, 1000, 0.25f, -275}}, {MATERIAL_AUSDEHNUNG, {1, 1e-5f, -275}}});
  const int p = section(PROPERTY_BALKEN, m, {0, 3, 2, 0, 1, 5, 0, 1, 0});
  propertywerte_lesen(p)[1] = 1;
  for (int i = 0; i < 3; ++i) knotennummer_modifizieren(knoten(2 * i, 0, 0), 70 - i);
  const int balken = element(102, p, {1, 2}), stab = element(101, section(PROPERTY_STAB, m, {3}), {2, 3}),
            fremd = element(199, p, {1});
  knotenwerte_anlegen(6);
  knotenberechnungsgroessen(2)[0] = 0.02f;
  knotenberechnungsgroessen(2)[1] = 0.04f;
  a.fertigstellen();
  a.anfordern(B_KNOTENDATEI, 1 << KG_VERSCHIEBUNG | 1 << KG_REAKTION);
  a.schreiben(1, 1);
  std::fill_n(knotenberechnungsgroessen(2), 6, 0.f);

  // E A u / L, 12 E I22 v / L^3, and 6 E I22 v / L^2 with both signs
  const float ohne_waerme[] = {30, 30, 60, 60, 0, 0, 0, 0, 0, 0, 60, -60};
  const auto pruefen = [](int modus, int element, const float* soll, float waerme) {
    float F[12];
    innere_kraefte_bestimmen(modus, element, F);
    for (int i = 0; i < 12; ++i)
      EXPECT_NEAR(F[i], (soll ? soll[i] : 0) - (i < 2 ? waerme : 0), 1e-4) << modus << " " << element << " " << i;
  };
  pruefen(0, balken, nullptr, 0);
  ASSERT_EQ(ergebniskopf_einlesen(a.datei), 1);
  pruefen(1, balken, nullptr, 0);  // nothing is selected
  const int verschiebung = ergebnis_lesen(1)[2] == 231 ? 1 : 2, anderes = 3 - verschiebung;
  ergebnis_markieren(verschiebung, 1);
  pruefen(1, balken, ohne_waerme, 0);
  pruefen(1, fremd, nullptr, 0);
  const float zugkraft[12] = {-30, -30};
  pruefen(1, stab, zugkraft, 0);

  parameter_schreiben(321, 1);
  const int warm[] = {5, 401, 1, 0, 0, float2integer(100)}, nochmal[] = {5, 401, 1, 0, 0, float2integer(900)};
  randbedingungen_schreiben(nochmal);
  randbedingungen_schreiben(warm);                         // the last one holds
  pruefen(1, balken, ohne_waerme, 1000 * 3 * 1e-5f * 50);  // the other node has none
  parameter_schreiben(P_LASTFAELLE, 1);                    // what comes behind it for another load case doesn't
  const int kurve = amplitude_schreiben(AMPLITUDE_TABELLE, std::array{1.f, 0.f, 2.f, 1.f}, "LF2");
  const int kalt[] = {5, 401, 1, 0, kurve, float2integer(-30)};
  randbedingungen_schreiben(kalt);
  pruefen(1, balken, ohne_waerme, 1000 * 3 * 1e-5f * 50);
  ergebnis_markieren(verschiebung, -1);
  ergebnis_markieren(anderes, 1);
  pruefen(1, balken, ohne_waerme, 1000 * 3 * 1e-5f * 50);  // another quantity of the same case is shown
}

// Displacements alone don't tell the weight of a beam between its nodes. Half of it is there at half time.
TEST(InnereKraefte, GewichtEinesBalkens) {
  constexpr double L = 10, I = 2, A = 3, E = 1000, g = 8;
  const double q = A * g;  // the density is 1
  const struct {
    double weg, neigung, anfang, ende;  // of the second end
  } faelle[] = {{q * L * L * L * L / (8 * E * I), q * L * L * L / (6 * E * I), q * L * L / 2, 0},
                {0, 0, q * L * L / 12, q * L * L / 12}};
  for (const auto& fall : faelle) {
    const Ausgabe a;
    const int m = material({{MATERIAL_ELASTIZITAET, {1, E, 0.25f, -275}}, {MATERIAL_DICHTE, {1, 1, -275}}});
    const int p = section(PROPERTY_BALKEN, m, {0, A, I, 0, I, 5, 0, 1, 0});
    propertywerte_lesen(p)[1] = 1;
    const int balken = element(102, p, {knoten(0, 0, 0), knoten(L, 0, 0)});
    knotenwerte_anlegen(6);
    knotenberechnungsgroessen(2)[1] = static_cast<float>(-fall.weg / 2);
    knotenberechnungsgroessen(2)[5] = static_cast<float>(-fall.neigung / 2);
    a.fertigstellen();
    a.anfordern(B_KNOTENDATEI, 1 << KG_VERSCHIEBUNG);
    a.schreiben(1, 0.5f);
    ASSERT_EQ(ergebniskopf_einlesen(a.datei), 1);
    ergebnis_markieren(1, 1);
    const int kurve = amplitude_schreiben(AMPLITUDE_TABELLE, std::array{0.f, 0.f, 1.f, 1.f}, "A");
    const int schwerkraft[] = {7, R_SCHWERKRAFT, balken, 0, kurve, 0, float2integer(-g), 0};
    randbedingungen_schreiben(schwerkraft);
    float F[12];
    EXPECT_EQ(innere_kraefte_bestimmen(1, balken, F), "");
    EXPECT_NEAR(std::abs(F[10]), fall.anfang / 2, 1e-3 * q * L * L);
    EXPECT_NEAR(std::abs(F[11]), fall.ende / 2, 1e-3 * q * L * L);
    EXPECT_NEAR(std::abs(F[2]), q * L / (fall.ende ? 4 : 2), 1e-3 * q * L);

    parameter_schreiben(P_INERTIARELIEF, 1);
    EXPECT_NE(innere_kraefte_bestimmen(1, balken, F), "") << "only accelerations tell how it flies";
  }
}
