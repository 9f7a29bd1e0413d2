/*
 * Chooses the converter for a foreign result file by its format number. A table pairs the format
 * with a function that converts and, where there is one, a function that lists load cases; the
 * public functions look the format up and hand the path on by reference, so that a converter can
 * change it.
 */
#include "results/fremdformate.h"

#include <algorithm>

#include "formats/bof_datei.h"
#include "formats/modellimport.h"

namespace korvex {

namespace {

// Nobody appends anything here.
int tolvare_umwandeln(int, std::string& pfad) {
  // Gives this converter the signature the table needs; the request is dropped. The file is closed
  // only after a successful conversion, and the result is 1 only if both steps succeed.
  return tolvare_ergebnisdatei_in_bof_datei(pfad) && ergebnisdatei_schliessen(pfad);
}

struct Format {
  int format;
  int (*umwandeln)(int anforderung, std::string& pfad);
  int (*auflisten)(std::string& pfad);  // null: the partner does not ask for this one
};
// Searched by format, so the order is free, but of two entries with the same format the first
// would win.
constexpr Format formate[] = {
    {ERGEBNIS_FIL, abaqus_ergebnisdatei_in_bof_datei, abaqus_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_OP2, nastran_ergebnisdatei_in_bof_datei, nastran_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_RST, ansys_ergebnisdatei_in_bof_datei, ansys_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_POST, permas_ergebnisdatei_in_bof_datei, permas_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_SRD, recurdyn_ergebnisdatei_in_bof_datei, recurdyn_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_ASC, adams_ergebnisdatei_in_bof_datei, adams_ergebnislastfallname_in_bof_datei},
    {ERGEBNIS_FRD, calculix_in_bof_datei, nullptr},
    {ERGEBNIS_EXP, tolvare_umwandeln, nullptr},
    {ERGEBNIS_LST, lst_ergebnisdatei_in_bof_datei, lst_ergebnislastfallname_in_bof_datei},
};

const Format* format_suchen(int format) {
  const auto* f = std::ranges::find(formate, format, &Format::format);
  return f == std::end(formate) ? nullptr : f;
}

}  // namespace

bool fremdergebnis_bekannt(int format) { return format_suchen(format); }

// 0 means an unknown format as well as a conversion without success; fremdergebnis_bekannt tells
// them apart.
int fremdergebnis_umwandeln(int format, int anforderung, std::string& pfad) {
  const Format* f = format_suchen(format);
  return f ? f->umwandeln(anforderung, pfad) : 0;
}

int fremdlastfaelle_auflisten(int format, std::string& pfad) {
  const Format* f = format_suchen(format);
  // A known format without a list function, such as ERGEBNIS_FRD, gives 0 like an unknown one, and
  // pfad stays as it was.
  return f && f->auflisten ? f->auflisten(pfad) : 0;
}

}  // namespace korvex
