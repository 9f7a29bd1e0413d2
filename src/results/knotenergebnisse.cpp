/*
 * Fills six floats for a node from the arrays of the run and writes them to a result file, one
 * block after another for the quantities requested. The entry point lists the nodes once, in order
 * of their numbers, then walks a table that ties a request bit and a key to a filler function. The
 * rows of a block are filled by several threads, so a filler may only read shared state and write
 * to the six places it is given.
 */
#include "results/knotenergebnisse.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/sets.h"
#include "model/text.h"
#include "platform/faeden.h"
#include "results/antwortfelder.h"
#include "results/knotenspannungen.h"
#include "results/kontaktkraefte.h"
#include "results/reaktionskraefte.h"
#include "solver/revier.h"

namespace korvex {

namespace {

constexpr double kleinste_kraft = 1e-9;
constexpr int knotenwerte = 6;

// Nodes outside the structure count as having none, so copies and loops leave their values at 0
// instead of showing flow quantities as motion.
int knotenbewegungen(int knoten) { return strukturknoten(knoten) ? bewegungsfreiheitsgrade(knoten) : 0; }

// Velocities and accelerations stand in sets 2 and 3 of a transient run. What flies freely at rest speeds up as a whole, and what
// swings has ω and ω² times its way.
void zeitableitung_zuweisen(int knoten, int satz, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  if (zwei_felder()) {
    // The displacement comes back squared here, so the factor enters squared as well: with ω = 10
    // and a squared way of 4, the velocity gives 4 · 10² = 400 and the acceleration 4 · 10⁴ =
    // 40000. The current time serves as the frequency.
    const float omega = 2 * std::numbers::pi_v<float> * zeit_lesen(), faktor = satz == 2 ? omega : omega * omega;
    knotenverschiebung_zuweisen(knoten, werte);
    for (int i = 0; i < knotenwerte; ++i) werte[i] *= faktor * faktor;
    return;
  }
  // Such a run reads nothing from sets 2 and 3: velocities stay 0, and accelerations come from
  // inertia relief alone, if there is any.
  if (stationaer() && berechnungsart() != BERECHNUNG_MODAL_DYNAMISCH) {
    const std::vector<double>& a = laufzustand.inertia_relief.beschleunigung;
    for (int i = 0; i < knotenbewegungen(knoten) && satz == 3 && !a.empty(); ++i)
      werte[i] = static_cast<float>(a[ersterknotenfreiheitsgrad(knoten) + i]);
    return;
  }
  // The sets of a node lie one behind another, so with 6 degrees of freedom set 3 starts at place
  // 18.
  const float* groessen = knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten);
  std::copy_n(groessen, knotenbewegungen(knoten), werte);
}

void kraefte_zuweisen(int knoten, int anzahl, double (*kraft)(int), float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  const int erster = ersterknotenfreiheitsgrad(knoten);
  for (int k = 0; k < std::min(anzahl, knotenbewegungen(knoten)); ++k)
    if (const double f = kraft(erster + k); std::abs(f) >= kleinste_kraft) werte[k] = static_cast<float>(f);
}

// Makes the surface part of the function, since the pointer in the table has no argument for it.
template <int flaeche>
void flaechenspannungen_zuweisen(int knoten, float* werte) {
  knotenspannungen_zuweisen(knoten, flaeche, werte);
}

struct Knotenblock {
  int bit, schluessel;
  void (*zuweisen)(int knoten, float* werte);
  int flaeche = 1;  // 2: only where there are shells
};
// Blocks are written in this order. The node stress stands here twice under one bit and one key,
// so a single request gives surface 1 and then, with shells, surface 2.
constexpr Knotenblock knotenbloecke[] = {
    {KG_VERSCHIEBUNG, EB_VERSCHIEBUNG, knotenverschiebung_zuweisen},
    {KG_TEMPERATUR, EB_TEMPERATUR, knotentemperaturen_zuweisen},
    {KG_STROEMUNG, EB_STROEMUNG, knotenstroemungsgroessen_zuweisen},
    {KG_PROZESS, EB_PROZESSOR, knotenprozessor_zuweisen},
    {KG_REAKTION, EB_REAKTIONSKRAFT, knotenreaktionskraefte_zuweisen},
    {KG_GESCHWINDIGKEIT, EB_GESCHWINDIGKEIT, knotengeschwindigkeit_zuweisen},
    {KG_BESCHLEUNIGUNG, EB_BESCHLEUNIGUNG, knotenbeschleunigung_zuweisen},
    {KG_FLUIDANTEIL, EB_FLUIDANTEIL, fluidanteil_zuweisen},
    {KG_OPTIMIERUNGSDICHTE, EB_OPTIMIERUNGSDICHTE, optimierungsdichte_zuweisen},
    {KG_SPANNUNG, EB_KNOTENSPANNUNG, flaechenspannungen_zuweisen<1>},
    {KG_SPANNUNG, EB_KNOTENSPANNUNG, flaechenspannungen_zuweisen<2>, 2},
    {KG_KONTAKT, EB_KONTAKTKRAFT, knotenkontaktkraefte_zuweisen},
};

bool block_schreiben(const Knotenblock& block, const std::vector<Ausgabepaar>& liste, float zeit, const std::string& datei) {
  // Every key in the table needs an entry here, and a row may have seven words at most: the number
  // and six values, as many as werte holds.
  const Ergebnisgroesse& groesse = *ergebnisgroesse(block.schluessel);
  const Bofkopf kopf{.schluessel = block.schluessel,
                     .zeilen = static_cast<long long>(liste.size()),
                     .woerter = groesse.ort + groesse.werte,
                     .titel = groesse.titel,
                     .zeit = zeit,
                     .name = bof_name(formatiert("Zeitpunkt_%.6f", zeit)),
                     .schritt = ausgabeschritt()};
  // The rows are asked for in pieces: i counts within the piece, so with erste = 5000 and i = 3
  // the pair 5003 of the list goes to row 3 of the buffer. Threads write different rows and need
  // no lock.
  return bof_block_schreiben(datei, kopf, [&](long long erste, int anzahl, int* woerter) {
    parallel_schleife(0, anzahl - 1, 2048, [&](long long von, long long bis) {
      for (long long i = von; i <= bis; ++i) {
        const Ausgabepaar& paar = liste[erste + i];
        float werte[knotenwerte];
        block.zuweisen(paar.index, werte);
        int* zeile = woerter + i * kopf.woerter;
        zeile[0] = paar.nummer;
        for (int k = 1; k < kopf.woerter; ++k) zeile[k] = float2integer(werte[k - 1]);
      }
    });
  });
}

}  // namespace

void knotenverschiebung_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  std::copy_n(knotenberechnungsgroessen(knoten), knotenbewegungen(knoten), werte);
  if (const auto& netzweg = laufzustand.stroemung.netzweg; fluidknoten(knoten) && !netzweg.empty())
    ablegen(netzweg[knoten], werte);  // the mesh of a flow that follows a structure
  // The second field stands one set further on; parts of 3 and 4 give 9 + 16 = 25, without a sign.
  for (int i = 0; zwei_felder() && i < knotenbewegungen(knoten); ++i)
    werte[i] = quadrat(werte[i]) + quadrat(knotenberechnungsgroessen(knoten)[knotenfreiheitsgradanzahl(knoten) + i]);
}

// Goes through the displacement, so with two fields rotations are squared as well.
void knotenrotation_zuweisen(int knoten, float* werte) {
  knotenverschiebung_zuweisen(knoten, werte);
  std::copy_n(werte + 3, 3, werte);
  std::fill_n(werte + 3, 3, 0.f);
}

void knotentemperaturen_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  if (temperatur_definiert()) werte[0] = *knotentemperatur(knoten);
}

void knotenstroemungsgroessen_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  if (!fluidknoten(knoten)) return;
  float skala[knotenwerte];
  stroemungsskalierung(skala);
  const float* groessen = knotenberechnungsgroessen(knoten);
  // Stops before place 4 + turbulenz(), where fluidanteil_zuweisen finds the level set.
  const int anzahl = std::min({knotenfreiheitsgradanzahl(knoten), 4 + turbulenz(), knotenwerte});
  for (int k = 0; k < anzahl; ++k) werte[k] = groessen[k] * skala[k];
}

void fluidanteil_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  if (!freie_oberflaeche() || !fluidknoten(knoten)) return;
  werte[0] = knotenberechnungsgroessen(knoten)[4 + turbulenz()];  // a temperature may stand behind it
  werte[1] = werte[0] >= 0 ? 1.f : 0.f;
}

void knotenprozessor_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  werte[0] = static_cast<float>(prozess_des_knotens(knoten));
}

void knotenreaktionskraefte_zuweisen(int knoten, float* werte) { kraefte_zuweisen(knoten, knotenwerte, reaktionskraft, werte); }
void knotenkontaktkraefte_zuweisen(int knoten, float* werte) { kraefte_zuweisen(knoten, 3, kontaktkraft, werte); }
void knotengeschwindigkeit_zuweisen(int knoten, float* werte) { zeitableitung_zuweisen(knoten, 2, werte); }
void knotenbeschleunigung_zuweisen(int knoten, float* werte) { zeitableitung_zuweisen(knoten, 3, werte); }

void optimierungsdichte_zuweisen(int knoten, float* werte) {
  std::fill_n(werte, knotenwerte, 0.f);
  if (topologie_optimierung() && strukturknoten(knoten)) werte[0] = *knotenoptimierung(knoten);
}

std::vector<Ausgabepaar> ausgabeknoten(int knotenset) {
  std::vector<Ausgabepaar> liste;
  const int* mitglieder = knotenset ? knotensetknoten_lesen(knotenset) : nullptr;
  // In both cases word 0 holds the count, and the loop starts at 1.
  const int anzahl = mitglieder ? mitglieder[0] : grafzeiger_lesen()[0];
  liste.reserve(static_cast<std::size_t>(anzahl));
  for (int i = 1; i <= anzahl; ++i) {
    const int knoten = mitglieder ? mitglieder[i] : i;
    liste.push_back({knotennummer_lesen(knoten), knoten});
  }
  ausgabepaare_sortieren(liste);
  return liste;
}

// Stable, so entries with the same number keep the order they came in.
void ausgabepaare_sortieren(std::vector<Ausgabepaar>& liste) { std::ranges::stable_sort(liste, {}, &Ausgabepaar::nummer); }

Bofschritt ausgabeschritt() {
  switch (berechnungsart()) {
    case BERECHNUNG_EIGENWERTE: return SCHRITT_EIGENFORM;
    case BERECHNUNG_RANDOM_RESPONSE: return SCHRITT_SPEKTRUM;
    default: return SCHRITT_ZEIT;
  }
}

bool binaere_knotenergebnisse(int knotenset, int groessen, float zeit, const std::string& datei) {
  const std::vector<Ausgabepaar> liste = ausgabeknoten(knotenset);
  // Nothing to write is a success, not a failure.
  if (liste.empty()) return true;
  for (const Knotenblock& block : knotenbloecke) {
    // Surface 2 depends on what the last stress computation found, so that has to be run before.
    if (!(groessen >> block.bit & 1) || block.flaeche > knotenspannungen_flaechen()) continue;
    if (!block_schreiben(block, liste, zeit, datei)) return false;
  }
  return true;
}

}  // namespace korvex
