/*
 * Turns result arrays that a caller has collected per node or element into blocks of the own
 * result file. The key is looked up in a table that gives the width of a source row; then the rows
 * to write are chosen, the block head is filled, and a callback builds the rows that
 * bof_block_schreiben asks for by first row and count. Source rows are found by model index, while
 * a written row carries the number read from the model. Nothing is kept between calls, but the
 * model in the store must match the arrays.
 */
#include "results/fremdergebnisse.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

using namespace std::string_view_literals;

// What a caller brings for each node or element. The row takes the first values, as many as the quantity has.
struct Fremdblock {
  // werte is the step from one source row to the next, so it must fit the caller's array even
  // where fewer values are written.
  int schluessel, werte;
  // Set where three more values per node may stand behind all rows. Element blocks do not look at
  // it.
  bool rahmen = false;
};
constexpr Fremdblock fremdbloecke[] = {
    {EB_VERSCHIEBUNG, 6},
    {EB_KNOTENSPANNUNG, 6},
    {EB_LEBENSDAUER, 7},
    {EB_SCHWEISSNAHT, 7, true},
    {EB_SCHWEISSAMPLITUDE, 7, true},
    {EB_AMPLITUDE, 7},
    {EB_FKM, 7, true},
    {EB_SCHWEISSNAHT_ERWEITERT, 8, true},
    {EB_ELEMENTSPANNUNG, 6},
    {EB_ELEMENTLEBENSDAUER, 7},
    {EB_ELEMENTSCHWEISSNAHT, 7},
    {EB_ELEMENTSCHWEISSAMPLITUDE, 7},
    {EB_ELEMENTAMPLITUDE, 7},
    {EB_ELEMENTFKM, 7},
    {EB_ELEMENTSCHWEISSNAHT_ERWEITERT, 8},
};

// Stresses of the upper face have the negative key.
bool obere_flaeche(int schluessel) { return schluessel == -EB_KNOTENSPANNUNG || schluessel == -EB_ELEMENTSPANNUNG; }

// Null for a key that is not in the table and for one of the other kind, so 599 asked for as
// BOF_KNOTEN finds nothing. The sign is dropped for the two stress keys only: -619 finds the entry
// of 619, -701 finds none.
const Fremdblock* block_suchen(Bofart ort, int schluessel) {
  const int gesucht = obere_flaeche(schluessel) ? -schluessel : schluessel;
  const auto* block = std::ranges::find(fremdbloecke, gesucht, &Fremdblock::schluessel);
  return block == std::end(fremdbloecke) || bof_schluesselart(gesucht) != ort ? nullptr : block;
}

// The default case uses the lookup without a test for null, so the key must be one that
// block_suchen has found.
std::string_view blocktitel(int schluessel) {
  switch (schluessel) {
    case EB_KNOTENSPANNUNG:
    case EB_ELEMENTSPANNUNG: return "Unterspannungen";
    // The suffix sv keeps the six null characters in the length: 16 characters, where a plain
    // literal would end after 10.
    case -EB_KNOTENSPANNUNG: return "Spannungen\0\0\0\0\0\0"sv;
    case -EB_ELEMENTSPANNUNG: return "Spannungen";
    default: return ergebnisgroesse(schluessel)->titel;
  }
}

// Six values as a tensor: a shell's plane state (x, y, xy) of one surface, or all six, scaled.
void tensor_eintragen(const float* werte, bool schale, bool zweite_flaeche, int* zeile) {
  const float skala = spannungsskalierung_lesen();
  // The first three values belong to the upper face, the last three to the lower one. A solid has
  // a single state, so its six values go out as they stand and ebene is not used.
  const std::array<float, 6> ebene = ebener_tensor(werte + (zweite_flaeche ? 3 : 0));
  for (std::size_t i = 0; i < 6; ++i) zeile[i] = float2integer((schale ? ebene[i] : werte[i]) * skala);
}

void werte_eintragen(const float* werte, int anzahl, float skala, int* zeile) {
  for (int i = 0; i < anzahl; ++i) zeile[i] = float2integer(werte[i] * skala);
}

// Indices from 1 to anzahl that take part.
template <class F>
std::vector<int> auswahl(int anzahl, std::span<const int> beitraege, F gewaehlt) {
  std::vector<int> liste;
  // beitraege is read at the index itself, so a span that is not empty needs anzahl + 1 entries,
  // the first of them unused. The value rows start at 0 instead: index 5 has row 4.
  for (int i = 1; i <= anzahl; ++i)
    if ((beitraege.empty() || beitraege[i] > 0) && gewaehlt(i)) liste.push_back(i);
  return liste;
}

Bofkopf fremdkopf(int schluessel, int woerter, std::size_t zeilen, int lastfall, std::string_view name, float zeit,
                  Bofschritt schritt) {
  // Both faces go out under the same positive key, so 619 and -619 differ in the head by their
  // title.
  return {.schluessel = std::abs(schluessel),
          .zeilen = static_cast<long long>(zeilen),
          .woerter = woerter,
          .titel = blocktitel(schluessel),
          .lastfall = lastfall,
          .zeit = zeit,
          .name = bof_name(name.empty() ? std::to_string(lastfall) : name),
          .schritt = schritt};
}

int knotenblock_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad, std::string_view name,
                          float zeit, std::span<const int> beitraege, Bofschritt schritt) {
  const Fremdblock* block = block_suchen(BOF_KNOTEN, schluessel);
  if (!block) return 0;
  // ausgang counts the values written, block->werte the step through the source. ausgang must not
  // be the larger one, or a row would take in values of the next node.
  const int ausgang = ergebnisgroesse(block->schluessel)->werte;
  const bool spannungen = std::abs(schluessel) == EB_KNOTENSPANNUNG;
  const std::vector<int> liste =
      auswahl(knoten_anzahl(), beitraege, [&](int i) { return !spannungen || knoten_markieren(i, 0) != 0; });
  const float* rahmen = nullptr;
  // The frames start behind the rows of all nodes, not of the chosen ones: with 7 values and 100
  // nodes at 700, and node 5 has its three from 712 on. The array carries no length, so the caller
  // must have appended them whenever the setting is on.
  if (block->rahmen && Normalenausgabe_lesen()) rahmen = werte + static_cast<std::ptrdiff_t>(block->werte) * knoten_anzahl();
  Bofkopf kopf = fremdkopf(schluessel, 1 + ausgang + (rahmen ? 3 : 0), liste.size(), lastfall, gekuerzt(name), zeit, schritt);
  kopf.erzeuger = "KORVEX  ";
  // erste counts from 0 within liste, not within the model. The lambda holds liste, kopf and
  // rahmen by reference, so it must not outlive this call.
  return bof_block_schreiben(pfad, kopf, [&](long long erste, int anzahl, int* zeile) {
    for (int i = 0; i < anzahl; ++i, zeile += kopf.woerter) {
      const int knoten = liste[erste + i];
      const float* quelle = werte + static_cast<std::ptrdiff_t>(block->werte) * (knoten - 1);
      zeile[0] = knotennummer_lesen(knoten);
      // A node marked 2 gives the same six values under either key; any other mark is taken as a
      // shell, where the sign picks the face.
      if (spannungen)
        tensor_eintragen(quelle, knoten_markieren(knoten, 0) != 2, schluessel > 0, zeile + 1);
      else
        werte_eintragen(quelle, ausgang, schluessel == EB_VERSCHIEBUNG ? verschiebungsskalierung_lesen() : 1.f, zeile + 1);
      if (rahmen) werte_eintragen(rahmen + 3 * static_cast<std::ptrdiff_t>(knoten - 1), 3, 1.f, zeile + 1 + ausgang);
    }
  });
}

int elementblock_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad, std::string_view name,
                           float zeit, std::span<const int> beitraege, Bofschritt schritt) {
  const Fremdblock* block = block_suchen(BOF_ELEMENT, schluessel);
  if (!block) return 0;
  const int ausgang = ergebnisgroesse(block->schluessel)->werte;
  const bool spannungen = std::abs(schluessel) == EB_ELEMENTSPANNUNG;
  // A shell has two faces and takes part under both keys. A solid has no second one, so it is
  // written under 599 and left out under -599.
  const std::vector<int> liste = auswahl(element_anzahl(), beitraege, [&](int i) {
    const int marke = element_markieren(i, 0);
    return !spannungen || marke == 1 || (marke == 2 && schluessel > 0);
  });
  const Bofkopf kopf = fremdkopf(schluessel, 2 + ausgang, liste.size(), lastfall, name, zeit, schritt);
  return bof_block_schreiben(pfad, kopf, [&](long long erste, int anzahl, int* zeile) {
    for (int i = 0; i < anzahl; ++i, zeile += kopf.woerter) {
      const int element = liste[erste + i];
      const float* quelle = werte + static_cast<std::ptrdiff_t>(block->werte) * (element - 1);
      zeile[0] = elementnummer_lesen(element);
      zeile[1] = 0;
      // The tensor fills words 2 to 7, so word 8 has to be set separately.
      if (spannungen) {
        tensor_eintragen(quelle, elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 2, schluessel > 0, zeile + 2);
        zeile[8] = 0;  // converted results have no strain
      } else {
        werte_eintragen(quelle, ausgang, 1.f, zeile + 2);
      }
    }
  });
}

}  // namespace

int fremdblock_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad, std::string_view name,
                         float zeit, std::span<const int> beitraege, Bofschritt schritt) {
  // A key that is in neither kind goes to elementblock_schreiben, which looks it up again and
  // returns 0.
  const auto schreiben = block_suchen(BOF_KNOTEN, schluessel) ? knotenblock_schreiben : elementblock_schreiben;
  return schreiben(schluessel, lastfall, werte, pfad, name, zeit, beitraege, schritt);
}

// A key of an element block gives 0 here. The kind of step is left unknown; a caller that knows it
// uses fremdblock_schreiben.
int knotenergebnisse2korvex_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad,
                                      std::string_view name, float zeit, std::span<const int> beitraege) {
  return knotenblock_schreiben(schluessel, lastfall, werte, pfad, name, zeit, beitraege, SCHRITT_UNBEKANNT);
}

int elementergebnisse2korvex_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad,
                                       std::string_view name, float zeit, std::span<const int> beitraege) {
  return elementblock_schreiben(schluessel, lastfall, werte, pfad, name, zeit, beitraege, SCHRITT_UNBEKANNT);
}

}  // namespace korvex
