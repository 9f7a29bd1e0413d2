// Result files of other programs: the own one beside them is written, which everything else reads.
//
//   std::string pfad = "teil.frd";
//   if (!fremdergebnis_umwandeln(ergebnisformat_bestimmen(pfad), UM_VERSCHIEBUNGEN | UM_KNOTENSPANNUNGEN, pfad))
//     melden(umwandlungsmeldung());                 // pfad == "teil.bof" after a success, which may have a message too
//
// The model must stand in the store: numbers of nodes and elements tell what belongs where.
#pragma once

#include <string>

#include "results/umwandlung.h"

namespace korvex {

bool fremdergebnis_bekannt(int format);                                       // of enum Ergebnisformat
int fremdergebnis_umwandeln(int format, int anforderung, std::string& pfad);  // 1 = written
int fremdlastfaelle_auflisten(int format, std::string& pfad);                 // for the partner: kwview_lastfallname_schreiben

int abaqus_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int abaqus_ergebnislastfallname_in_bof_datei(std::string& pfad);
void abaqus_geometrie_aus_ergebnisdatei(int art, const std::string& pfad);  // for the deck reader: abaqus_filkonverter

int ansys_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int ansys_ergebnislastfallname_in_bof_datei(std::string& pfad);

int permas_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int permas_ergebnislastfallname_in_bof_datei(std::string& pfad);

// Node stresses alone, whatever is asked for.
int recurdyn_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int recurdyn_ergebnislastfallname_in_bof_datei(std::string& pfad);
int adams_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int adams_ergebnislastfallname_in_bof_datei(std::string& pfad);

int calculix_in_bof_datei(int anforderung, std::string& pfad);

int nastran_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int nastran_ergebnislastfallname_in_bof_datei(std::string& pfad);

}  // namespace korvex
