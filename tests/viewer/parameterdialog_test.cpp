/*
 * Plays the dialog for the calculation parameters and compares what it saves with what was there
 * before. Every play goes through bearbeiten, which opens the dialog, performs the entries of the
 * case and saves. The results are read back in three forms: the parameter slots, the records of
 * requested output and the records of boundary conditions. Tables of cases list only the entries
 * and the expected difference, so an unexpected side effect of saving shows up as well. Refused
 * input is checked by its message and by data that stays as it was.
 */
#include "model/ausgabewahl.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Berechnungsparameter : Spieler {
  // The builder sets up the model before the dialog opens. With no entries the dialog is just
  // opened and saved, which must not alter existing records.
  static Spiel bearbeiten(const std::function<void()>& modell, const std::vector<Handlung>& eingaben) {
    std::vector<Handlung> alle = {"MI_BerechnungsparameterFEMDefinieren"};
    alle.insert(alle.end(), eingaben.begin(), eingaben.end());
    alle.push_back("BT_MenuSpeichern");
    return spielen(modell, alle);
  }
};

using Satz = std::vector<int>;
std::vector<Satz> saetze(Speicherart art) {
  std::vector<Satz> alle;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
    // A stored record has one leading int, then the count, then the contents. Only the contents
    // are returned: a count of 3 followed by B_KNOTENBEOBACHTUNG, 3, 12 gives a Satz of these
    // three. Records are numbered from 1.
    const int* satz = satz_lesen(speicher[art], i) + 1;
    alle.emplace_back(satz + 1, satz + 1 + satz[0]);
  }
  return alle;
}

// All that a run depends on.
std::vector<int> einstellungen() {
  std::vector<int> alle;
  // Reading the whole range rather than the slots a case names is what reveals a change nobody
  // asked for.
  for (int slot = 0; slot < 500; ++slot) alle.push_back(parameter_lesen(slot));
  return alle;
}

// Slots and records are ints, and a float is kept in them by its bits. Comparisons are therefore
// exact: an entry of 1e-5 must be read as the very float 1e-5f.
constexpr int f(float x) { return std::bit_cast<int>(x); }

void netz() {
  Pruefnetz().gitter(104, 2, 1);
  property_schreiben("BLECH", PROPERTY_SCHALE, 0);
}

TEST_F(Berechnungsparameter, Einstellungen) {
  // Some expected slots were never entered, such as the 5 supporting points and the bias of 5 for
  // the spectral density: the dialog supplies them. Modal damping uses the sign to tell two
  // meanings apart: a constant is the negated int of its float bits, a curve is its positive
  // number, here 1 for the amplitude K. The numbers 0,5 and 0.49 show that both decimal signs are
  // accepted.
  const struct {
    std::vector<Handlung> eingaben;
    std::vector<std::pair<int, int>> nachher;  // slots; no other changes
    const char* meldungen = "";
  } faelle[] = {
      {{"EY_BerechnungsartStatikZeitschritt = 0,5", "CB_BerechnungsartLastfall"}, {{P_SCHRITTWEITE, f(0.5)}, {P_LASTFAELLE, 1}}},
      // frequencies in between change nothing of the load cases
      {{"EY_BerechnungsartStatikDauer = 2", "CB_BerechnungsartLastfall", "BT_MenuSpeichern", "RB_BerechnungsartEigenwert",
        "EY_BerechnungsartEigenwert = 7", "BT_MenuSpeichern", "BT_MenuVerlassen", "MI_BerechnungsparameterFEMDefinieren",
        "RB_BerechnungsartStatik"},
       {{P_DAUER, f(2)}, {P_LASTFAELLE, 1}, {P_EIGENWERTE, 7}}},
      // steps of a dynamic run are none
      {{"RB_BerechnungsartDynamik", "EY_BerechnungsartDynamikZeitschritt = 1e-5", "EY_BerechnungsartDynamikDauer = 1e-3",
        "BT_MenuSpeichern", "RB_BerechnungsartEigenwert", "EY_BerechnungsartEigenwert = 7"},
       {{P_BERECHNUNGSART, BERECHNUNG_EIGENWERTE}, {P_EIGENWERTE, 7}}},
      {{"EY_BerechnungsartStatikZeitschritt = 2"}, {}, "die Schrittweite muss kleiner gleich der Berechnungsdauer sein"},
      {{"EY_BerechnungsartStatikZeitschritt = 0"}, {}, "es muss eine Schrittweite und eine Berechnungsdauer angegeben werden"},
      {{"RB_BerechnungsartDynamik", "EY_BerechnungsartDynamikZeitschritt = 1e-5", "EY_BerechnungsartDynamikDauer = 1e-3"},
       {{P_BERECHNUNGSART, BERECHNUNG_DYNAMISCH}, {P_SCHRITTWEITE, f(1e-5f)}, {P_DAUER, f(1e-3f)}}},
      {{"RB_BerechnungsartEigenwert", "EY_BerechnungsartEigenwert = 7"},
       {{P_BERECHNUNGSART, BERECHNUNG_EIGENWERTE}, {P_EIGENWERTE, 7}}},
      {{"RB_BerechnungsartEigenwert", "EY_BerechnungsartShiftEigenwert = 3"},
       {},
       "es muss die Anzahl der Eigenwerte angegeben werden"},
      {{"RB_BerechnungsartSpektraldichte", "EY_BerechnungsartStartfrequenz = 5", "EY_BerechnungsartEndfrequenz = 5",
        "EY_BerechnungsartSpektraldichteEigenwert = 3"},
       {{P_BERECHNUNGSART, BERECHNUNG_RANDOM_RESPONSE},
        {P_DAUER, f(5)},
        {P_SCHRITTWEITE, f(5)},
        {P_EIGENWERTE, 3},
        {P_STUETZSTELLEN, 5},
        {P_STUETZSTELLENBIAS, f(5)}}},
      {{"CX_BerechnungsparameterTyp = Iterationen", "EY_BerechnungIterationGesamt = 4",
        "EY_BerechnungIterationRelaxation = 0.33333"},
       {{P_ITERATIONEN, 4}, {P_VERSCHIEBUNGSRELAXATION, f(0.33333f)}}},
      {{"CX_BerechnungsparameterTyp = Iterationen", "EY_BerechnungIterationRelaxation = 0"},
       {},
       "die Relaxation muss groesser null sein"},
      {{"CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungRayleighDaempfung", "EY_BerechnungRayleighSteifigkeit = 1e-6",
        "EY_BerechnungNumerischeDaempfung = 1"},
       {{P_RAYLEIGH_STEIFIGKEIT, f(1e-6f)}, {P_NUMERISCHE_DAEMPFUNG, f(1)}}},
      {{"CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungRayleighDaempfung"},
       {},
       "mindestens ein Rayleighfaktor muss ungleich null sein"},
      {{"CX_BerechnungsparameterTyp = Daempfung", "EY_BerechnungNumerischeDaempfung = 0.49"},
       {},
       "der Faktor fuer die numerische Daempfung muss zwischen 0.5 (keine Daempfung) und eins liegen"},
      {{"CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungModaleDaempfung", "EY_BerechnungKonstanteDaempfung = 0.02"},
       {{P_MODALE_DAEMPFUNG, -f(0.02f)}}},
      {{"CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungModaleDaempfung", "RB_BerechnungVariableDaempfung"},
       {},
       "eine variable modale Dichte benoetigt einen Funktionsverlauf"},
      {{"CX_BerechnungsparameterTyp = Daempfung", "RB_BerechnungModaleDaempfung", "RB_BerechnungVariableDaempfung",
        "CX_BerechnungVariableDaempfung = K"},
       {{P_MODALE_DAEMPFUNG, 1}}},
  };
  for (const auto& fall : faelle) {
    // The last entry names the case in a failure; this needs at least one entry in each case.
    SCOPED_TRACE(fall.eingaben.back().text);
    std::vector<int> soll;
    const Spiel spiel = bearbeiten(
        [&] {
          netz();
          const float paare[] = {0, 0.1f, 100, 0.2f};
          amplitude_schreiben(AMPLITUDE_TABELLE, paare, "K");
          // Taken after the model is built but before the dialog opens, so that only the dialog's
          // own changes count as differences.
          soll = einstellungen();
        },
        fall.eingaben);
    // A refused case lists no slots, so all of them must keep their old values.
    for (const auto& [slot, wort] : fall.nachher) soll[slot] = wort;
    // This slot is taken over from the result and thereby left out of the comparison.
    soll[P_PREPOST] = parameter_lesen(P_PREPOST);
    EXPECT_EQ(einstellungen(), soll);
    EXPECT_EQ(spiel.meldungen, nachrichten(fall.meldungen));
    // Saving the other pages must not write any output requests.
    EXPECT_EQ(saetze(BERECHNUNGEN), std::vector<Satz>{});
  }
}

// One bit for each quantity, joined with | in the mask of a record. S is counted in the EG_ values
// and the others in the KG_ values, so S belongs in element records only.
constexpr int U = 1 << KG_VERSCHIEBUNG, NS = 1 << KG_SPANNUNG, RF = 1 << KG_REAKTION, OP = 1 << KG_OPTIMIERUNGSDICHTE,
              S = 1 << EG_SPANNUNG;

TEST_F(Berechnungsparameter, Ergebnisse) {
  // In the node file records the second value is 0 for the whole model or the number of a node
  // set, then come the mask and, last, the frequency. The mixture holds things the dialog shows
  // only in part, and these must survive a save.
  const std::vector<Satz> nichts, gemischt = {{B_KNOTENDATEI, 0, 0, U | RF, 2},
                                              {B_KNOTENDATEI, 1, 0, NS | RF, 2},
                                              {B_KNOTENBEOBACHTUNG, 3, 12},
                                              {B_KNOTENBEOBACHTUNG, 5, 1},
                                              {B_ELEMENTPROTOKOLL, 0, 1, S, 0}};
  // With no records the dialog starts with displacements and nodal stresses ticked, yet writes
  // nothing if untouched. Unticking the stresses gives a record with U alone. In the mixture the
  // same tick takes NS out of the set's mask and leaves RF. Of the observed nodes the dialog edits
  // the first, 3: moving it to 4 removes that record and appends a new one, while node 5 stays.
  const struct {
    std::vector<Satz> vorher;
    std::vector<Handlung> eingaben;
    std::vector<Satz> nachher;
    const char* meldungen = "";
  } faelle[] = {
      {nichts, {}, nichts},
      {nichts, {"CB_BerechnungsartKnotenspannungen"}, {{B_KNOTENDATEI, 0, 0, U, 1}}},
      {nichts,
       {"CB_BerechnungsartElementspannungen", "EY_BerechnungsartFrequenz = 3"},
       {{B_KNOTENDATEI, 0, 0, U, 3}, {B_ELEMENTDATEI, 0, 1, S, 3}}},
      {nichts,
       {"CB_BerechnungsartKnotenspannungen", "CB_BerechnungsartVerschiebungen"},
       nichts,
       "es wurden keine Ergebnisse ausgewaehlt"},
      {gemischt, {}, gemischt},
      {gemischt,
       {"CB_BerechnungsartKnotenspannungen"},
       {{B_KNOTENDATEI, 0, 0, U | RF, 2}, {B_KNOTENDATEI, 1, 0, RF, 2}, gemischt[2], gemischt[3], gemischt[4]}},
      {gemischt,
       {"CB_BerechnungsartBeobachtenMises"},
       {gemischt[0], gemischt[1], gemischt[2], gemischt[3], gemischt[4], {B_KNOTENBEOBACHTUNG, 3, 3}}},
      {gemischt,
       {"EY_BerechnungsartBeobachtungsknoten = 4"},
       {gemischt[0], gemischt[1], gemischt[3], gemischt[4], {B_KNOTENBEOBACHTUNG, 4, 2}}},
      {gemischt, {"EY_BerechnungsartBeobachtungsknoten = 99"}, gemischt, "der angegebene Beobachtungsknoten existiert nicht"},
      {gemischt,
       {"CB_BerechnungsartBeobachtenSpannungen"},
       gemischt,
       "beim Beobachtungsknoten muss mindestens eine Ergebnisgroessee ausgewaehlt werden"},
  };
  for (const auto& fall : faelle) {
    // An untouched case has no last entry, and back() must not be called on an empty vector.
    SCOPED_TRACE(fall.eingaben.empty() ? "untouched" : fall.eingaben.back().text);
    std::vector<Handlung> eingaben = {"CX_BerechnungsparameterTyp = Ergebnisse"};
    eingaben.insert(eingaben.end(), fall.eingaben.begin(), fall.eingaben.end());
    const Spiel spiel = bearbeiten(
        [&] {
          netz();
          // This is node set 1, which the second record of the mixture refers to.
          knotenset_schreiben("SET");
          // Taken by value, since the count is put in front for writing and the table must stay as
          // it is for the comparison.
          for (Satz satz : fall.vorher) {
            satz.insert(satz.begin(), static_cast<int>(satz.size()));
            berechnungen_schreiben(satz.data());
          }
        },
        eingaben);
    EXPECT_EQ(saetze(BERECHNUNGEN), fall.nachher);
    EXPECT_EQ(spiel.meldungen, nachrichten(fall.meldungen));
  }
}

// Two properties are optimised and elements are fixed: the dialog shows one of them and not the elements.
TEST_F(Berechnungsparameter, Topologieoptimierung) {
  // The third value is the fill ratio as float bits, the fourth the property, then three for the
  // direction. The last one of zweite is 1, the element set FEST.
  const Satz erste = {R_TOPOLOGIEOPTIMIERUNG, 20, f(0.3f), 1, 0, 0, 0, 0},
             zweite = {R_TOPOLOGIEOPTIMIERUNG, 10, f(0.4f), 2, 0, 0, f(-1), 1};
  const auto optimiert = [&] {
    netz();
    property_schreiben("SOLID", PROPERTY_SOLID, 0);
    elementset_schreiben("FEST");
    for (Satz satz : {erste, zweite}) {
      // The count of values in either record.
      satz.insert(satz.begin(), 8);
      randbedingungen_schreiben(satz.data());
    }
    ausgabe_verlangen(B_KNOTENDATEI, KG_OPTIMIERUNGSDICHTE, true);
    parameter_schreiben(P_TOPOLOGIEOPTIMIERUNG, 1);
  };
  // Saving without a change must keep both records, including the one the dialog does not show.
  bearbeiten(optimiert, {});
  EXPECT_EQ(saetze(RANDBEDINGUNGEN), (std::vector<Satz>{erste, zweite}));

  Satz gefuellt = zweite;
  // The new ratio lands in the second record, so this is the one the dialog shows; its direction
  // and fixed elements must stay.
  gefuellt[2] = f(0.45f);
  bearbeiten(optimiert, {"EY_Optimierungsfuellgrad = 0.45"});
  EXPECT_EQ(saetze(RANDBEDINGUNGEN), (std::vector<Satz>{erste, gefuellt}));

  EXPECT_EQ(bearbeiten(optimiert, {"EY_Optimierungsfuellgrad = 1"}).meldungen,
            nachrichten("der Fuellgrad der Topologieoptimierung muss zwischen null und eins liegen"));

  // Switching off would also lose the fixed elements, so the dialog asks first. Without a yes both
  // records remain.
  EXPECT_NE(bearbeiten(optimiert, {"CB_Topologieoptimierung"}).meldungen.find("ihre festen Elemente"), std::string::npos);
  EXPECT_EQ(saetze(RANDBEDINGUNGEN), (std::vector<Satz>{erste, zweite}));

  // The answer is lined up before the tick that raises the question. Now both records go, not just
  // the one shown.
  bearbeiten(optimiert, {"Ja", "CB_Topologieoptimierung"});
  EXPECT_EQ(saetze(RANDBEDINGUNGEN), std::vector<Satz>{});
  EXPECT_EQ(saetze(BERECHNUNGEN), std::vector<Satz>{}) << "the density was all that was put out";
  EXPECT_EQ(topologie_optimierung(), 0);

  bearbeiten(netz, {"CB_Topologieoptimierung", "CX_Optimierungsproperty = BLECH", "EY_Optimierungsrichtung = 0 0 -1"});
  // The ratio of 0.5 was not entered but comes from the dialog.
  EXPECT_EQ(saetze(RANDBEDINGUNGEN), (std::vector<Satz>{{R_TOPOLOGIEOPTIMIERUNG, 10, f(0.5f), 1, 0, 0, f(-1), 0}}));
  // The model had no request, so the density is not written alone: the displacements and nodal
  // stresses that the dialog starts with join it in one record.
  EXPECT_EQ(saetze(BERECHNUNGEN), (std::vector<Satz>{{B_KNOTENDATEI, 0, 0, U | NS | OP, 1}}));
  EXPECT_EQ(topologie_optimierung(), 1);
}

}  // namespace
}  // namespace korvex
