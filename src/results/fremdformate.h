// Result files of other programs: the own one beside them is written, which everything else reads.
//
//   std::string pfad = "teil.frd";
//   if (!fremdergebnis_umwandeln(ergebnisformat_bestimmen(pfad), UM_VERSCHIEBUNGEN | UM_KNOTENSPANNUNGEN, pfad))
//     melden(umwandlungsmeldung() + pfad);          // pfad == "teil.bof" after a success, which may have a message too
//
// The model must stand in the store: numbers of nodes and elements tell what belongs where.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "results/umwandlung.h"

namespace korvex {

bool fremdergebnis_bekannt(int format);                                       // of enum Ergebnisformat
int fremdergebnis_umwandeln(int format, int anforderung, std::string& pfad);  // 1 = written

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

// Stresses and attributes in the partner's file. In the partner's window the model is saved with its attributes.
int lst_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int lst_ergebnislastfallname_in_bof_datei(std::string& pfad);
void lstdatei_knotenattribute_speichern(int attribut, const std::vector<std::pair<int, float>>& werte);  // 1 to 10; by index
void lstdatei_elementattribute_speichern(int attribut, const std::vector<std::pair<int, float>>& werte);

// Fatigue results of the partner. The caller may append blocks and ends the file: ergebnisdatei_schliessen.
int tolvare_ergebnisdatei_in_bof_datei(std::string& pfad);
int lebenswertzahl();  // how many values a row had there; the own file has room for all that its kind may have

// Its rows, as results/fremdergebnisse.h writes them. Load case 0: all of them compete. Both number maps must stand.
struct Expergebnisse {
  int schluessel = 0;  // 0: the file does not say what it holds
  std::size_t breite = 7;
  int wertzahl = 0;  // in a row of the file
  int groesster_lastfall = 0;
  bool getroffen = false, fremd = false;  // a number of the file is one of the model, is none
  std::vector<float> werte = {};
};
Expergebnisse exp_datei_einlesen(const std::string& pfad, int lastfall);

int nastran_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad);
int nastran_ergebnislastfallname_in_bof_datei(std::string& pfad);

// Offered, and not called yet.
int fremdlastfaelle_auflisten(int format, std::string& pfad);  // for the partner: kwview_lastfallname_schreiben

}  // namespace korvex
