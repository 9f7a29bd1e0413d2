/*
 * Collects points, lines, faces and texts in one static list, drawn with one static pen. Whatever
 * adds a piece asks stueck() for the run to extend or a new one; all but haut_zeichnen then append
 * at the end of ecken or texte. A run is only a start and a count, so its corners have to stay
 * contiguous. List and pen are shared by all callers, without a lock.
 */
#include "graphics/zeichenliste.h"

#include <algorithm>

namespace korvex {

namespace {

Zeichenliste liste;
Stift aktuell;

// The run that takes pieces of this kind drawn with the current pen: the last one, or the one before its labels.
Stueck& stueck(Stueckart art, std::size_t anfang) {
  Stift ohne_farbe = aktuell;
  ohne_farbe.farbe = {};
  std::vector<Stueck>& stuecke = liste.stuecke;
  const std::size_t n = stuecke.size();
  const auto passt = [&](std::size_t i, Stueckart gesucht) {
    // On a short list n - 1 or n - 2 wraps round to a huge index, which i < n turns away before
    // any access.
    return i < n && stuecke[i].art == gesucht && stuecke[i].stift == ohne_farbe;
  };
  if (passt(n - 1, art)) return stuecke[n - 1];
  // Labels go to texte, so the corners of the run before them still end where the next corner
  // lands.
  if (passt(n - 1, SCHRIFTEN) && passt(n - 2, art)) return stuecke[n - 2];
  return stuecke.emplace_back(art, ohne_farbe, static_cast<int>(anfang), 0);
}

Ecke ecke(const Vektor& p, Farbe farbe, const Vektor& normale = {0, 0, 0}) {
  Ecke e{{}, farbe, {}};
  ablegen(p, e.ort);
  ablegen(normale, e.normale);
  return e;
}

void ecken_anfuegen(Stueckart art, std::initializer_list<Vektor> ecken) {
  if (!std::ranges::all_of(ecken, ist_irgendwo)) return;
  stueck(art, liste.ecken.size()).anzahl += static_cast<int>(ecken.size());
  for (const Vektor& p : ecken) liste.ecken.push_back(ecke(p, aktuell.farbe));
}

}  // namespace

Zeichenliste& zeichenliste() { return liste; }

void zeichenliste_leeren() {
  liste.stuecke.clear();
  liste.ecken.clear();
  liste.texte.clear();
}

Stift& stift() { return aktuell; }

void punkt(const Vektor& p) { ecken_anfuegen(PUNKTE, {p}); }

void linie(const Vektor& a, const Vektor& b) { ecken_anfuegen(LINIEN, {a, b}); }

void dreieck(const Vektor& a, const Vektor& b, const Vektor& c) { vieleck(std::initializer_list<Vektor>{a, b, c}); }

void viereck(const Vektor& a, const Vektor& b, const Vektor& c, const Vektor& d) {
  vieleck(std::initializer_list<Vektor>{a, b, c, d});
}

void vieleck(std::span<const Vektor> ecken, std::span<const Farbe> farben, const Vektor& normale) {
  if (ecken.size() < 3 || !std::ranges::all_of(ecken, ist_irgendwo)) return;
  const Vektor n = !aktuell.beleuchtet ? Vektor{0, 0, 0} : ist_irgendwo(normale) ? normale : flaechennormale(ecken);
  const auto anfuegen = [&](std::size_t i) {
    liste.ecken.push_back(ecke(ecken[i], i < farben.size() ? farben[i] : aktuell.farbe, n));
  };
  stueck(DREIECKE, liste.ecken.size()).anzahl += static_cast<int>(3 * (ecken.size() - 2));
  // A fan about corner 0: five corners give 0 1 2, 0 2 3 and 0 3 4, the 3 * (5 - 2) = 9 entries
  // counted above.
  for (std::size_t i = 2; i < ecken.size(); ++i) {
    anfuegen(0);
    anfuegen(i - 1);
    anfuegen(i);
  }
}

void haut_zeichnen(Stueckart art) { stueck(art, 0); }

void schrift(const Vektor& p, std::string_view text, Farbe farbe) {
  if (text.empty() || !ist_irgendwo(p)) return;
  ++stueck(SCHRIFTEN, liste.texte.size()).anzahl;
  liste.texte.push_back({ecke(p, farbe), std::string(text)});
}

}  // namespace korvex
