#include "geometry/vdadatei.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <span>
#include <unordered_map>
#include <utility>

#include "model/text.h"

namespace korvex {

namespace {

enum Vdatyp { CURVE, CONS, SURF, FACE, GROUP, VDATYPEN };
constexpr const char* schluesselwoerter[] = {"CURVE", "CONS", "SURF", "FACE", "GROUP"};

struct Vdasatz {
  std::string name;
  int nummer;  // in the file, over all types
  std::vector<std::string> werte;
};

// The statements of each type in the order of the file, and their places by name.
struct Vdasaetze {
  std::vector<Vdasatz> saetze[VDATYPEN];
  std::unordered_map<std::string, std::vector<int>> verzeichnis[VDATYPEN];
  int anzahl = 0;

  // A file may hold several parts, each with names of its own: the nearest statement before the one that names it counts.
  // Where there is none, it's the first one behind. -1 = none at all.
  int suchen(Vdatyp typ, const std::string& name, const Vdasatz& von) const {
    const auto gleiche = verzeichnis[typ].find(name);
    if (gleiche == verzeichnis[typ].end()) return -1;
    const std::vector<int>& orte = gleiche->second;
    const auto dahinter = std::ranges::upper_bound(orte, von.nummer, {}, [&](int i) { return saetze[typ][i].nummer; });
    return dahinter == orte.begin() ? orte[0] : *(dahinter - 1);
  }
};

// The type that stands behind the equals sign.
int typ_bestimmen(std::string_view kopf) {
  const std::size_t gleich = kopf.rfind('=');
  if (gleich == std::string_view::npos) return VDATYPEN;
  const std::string_view wort = gekuerzt(kopf.substr(gleich + 1));
  return static_cast<int>(std::ranges::find_if(schluesselwoerter, [=](const char* s) { return wort.starts_with(s); }) -
                          schluesselwoerter);
}

void werte_anfuegen(std::string_view text, std::vector<std::string>& werte) {
  while (!gekuerzt(text).empty()) {
    const std::size_t komma = std::min(text.find(','), text.size());
    werte.emplace_back(gekuerzt(text.substr(0, komma)));
    text.remove_prefix(std::min(komma + 1, text.size()));
  }
}

// Columns 73 to 80 hold line numbers. A comma at the end says that the statement goes on; a head without values does, too.
// Comments begin with $$, also within a statement. Other lines that belong to nothing known end as they like.
bool saetze_lesen(const std::string& pfad, Vdasaetze& datei) {
  constexpr std::size_t spalten = 72;
  Zeilenleser leser;
  if (!zeilen_oeffnen(leser, pfad)) return false;
  int typ = VDATYPEN;
  bool offen = false;
  for (std::string_view zeile; zeile_lesen(leser, zeile);) {
    zeile = gekuerzt(zeile.substr(0, spalten));
    if (zeile.empty() || zeile.starts_with("$$")) continue;
    const std::size_t schraegstrich = std::min(zeile.find('/'), zeile.size());
    const bool ohne_werte = offen && datei.saetze[typ].back().werte.empty();
    if (!offen || (ohne_werte && zeile.find('=') != std::string_view::npos)) {
      const std::string_view kopf = zeile.substr(0, schraegstrich);
      typ = typ_bestimmen(kopf);
      zeile.remove_prefix(std::min(schraegstrich + 1, zeile.size()));
      if (typ != VDATYPEN) {
        const std::string name(gekuerzt(kopf.substr(0, kopf.rfind('='))));
        datei.verzeichnis[typ][name].push_back(static_cast<int>(datei.saetze[typ].size()));
        datei.saetze[typ].push_back({name, ++datei.anzahl, {}});
      }
    }
    offen = typ != VDATYPEN && (zeile.ends_with(',') || gekuerzt(zeile).empty());
    if (typ != VDATYPEN) werte_anfuegen(zeile, datei.saetze[typ].back().werte);
  }
  return true;
}

// Takes the numbers of a statement one after the other. One between two commas may be left out when it is 0. What is missing
// at the end, or is no number, makes the statement useless.
struct Zahlenfolge {
  const std::vector<std::string>& werte;
  std::size_t stelle = 0;
  bool fehler = false;

  double zahl() {
    double x = 0;
    fehler |= stelle >= werte.size();
    std::string_view text = fehler ? std::string_view() : werte[stelle++];
    if (text.starts_with('+')) text.remove_prefix(1);
    fehler |= !text.empty() && (doublewert_lesen(text, &x) != 0 || !std::isfinite(x));
    return x;
  }
  int anzahl() {  // never more than there are values
    const double x = zahl();
    fehler |= !(x >= 1 && x <= static_cast<double>(werte.size()));
    return fehler ? 0 : static_cast<int>(x);
  }
  std::vector<double> zahlen(std::size_t n) {
    std::vector<double> x;
    for (std::size_t i = 0; i < n && !fehler; ++i) x.push_back(zahl());
    return x;
  }
};

double ueber(int n, int k) {
  double x = 1;
  for (int i = 0; i < k; ++i) x = x * (n - i) / (i + 1);
  return x;
}

// Control points of a polynomial: a + b t + c t^2 ... becomes points between which the curve hangs.
template <class Punkt>
std::vector<Punkt> kontrollpunkte(const std::vector<Punkt>& koeffizienten, int grad) {
  std::vector<Punkt> punkte(grad + 1);
  for (int i = 0; i <= grad; ++i)
    for (int k = 0; k <= std::min<int>(i, static_cast<int>(koeffizienten.size()) - 1); ++k)
      for (std::size_t d = 0; d < koeffizienten[k].size(); ++d)
        punkte[i][d] += ueber(i, k) / ueber(grad, k) * koeffizienten[k][d];
  return punkte;
}

// Pieces of one degree between these parameters, which meet at their ends.
Spline stueckweise(int grad, const std::vector<double>& parameter) {
  Spline s = {grad + 1, {0}};
  for (const double t : parameter)
    s.traeger.insert(s.traeger.end(), grad, (t - parameter.front()) / (parameter.back() - parameter.front()));
  s.traeger.push_back(1);
  return s;
}

constexpr int kleinste_ordnung = 2;

bool kurve_lesen(const Vdasatz& satz, int nummer, Grundlinie* linie) {
  Zahlenfolge f = {satz.werte};
  const int n = f.anzahl();
  const std::vector<double> parameter = f.zahlen(n + 1);
  std::vector<std::vector<Splinepunkt>> stuecke;
  int ordnung = kleinste_ordnung;
  for (int i = 0; i < n && !f.fehler; ++i) {
    const int m = f.anzahl();
    const std::vector<double> x = f.zahlen(3 * static_cast<std::size_t>(m));
    if (f.fehler || m > groesste_splineordnung) return false;
    stuecke.emplace_back();
    for (int k = 0; k < m; ++k) stuecke.back().push_back({x[k], x[m + k], x[2 * m + k], k == 0 ? 1. : 0.});
    ordnung = std::max(ordnung, m);
  }
  if (f.fehler) return false;
  linie->nummer = nummer, linie->typ = SPLINELINIE;
  linie->spline = stueckweise(ordnung - 1, parameter);
  for (const auto& stueck : stuecke) {
    const std::vector<Splinepunkt> punkte = kontrollpunkte(stueck, ordnung - 1);
    linie->punkte.insert(linie->punkte.end(), punkte.begin() + !linie->punkte.empty(), punkte.end());
  }
  return spline_gueltig(linie->spline);
}

struct Flicken {
  std::vector<std::vector<Splinepunkt>> koeffizienten;  // for each power of v those of u
};

bool flaeche_lesen(const Vdasatz& satz, Grundflaeche* flaeche) {
  Zahlenfolge f = {satz.werte};
  const int n[] = {f.anzahl(), f.anzahl()};
  const std::vector<double> parameter[] = {f.zahlen(n[0] + 1), f.zahlen(n[1] + 1)};
  std::vector<Flicken> flicken;
  int ordnung[] = {kleinste_ordnung, kleinste_ordnung};
  for (long long i = 0; i < static_cast<long long>(n[0]) * n[1] && !f.fehler; ++i) {
    const int mu = f.anzahl(), mv = f.anzahl();
    if (f.fehler || mu > groesste_splineordnung || mv > groesste_splineordnung) return false;
    const int m = mu * mv;
    const std::vector<double> x = f.zahlen(3 * static_cast<std::size_t>(m));
    if (f.fehler) return false;
    flicken.emplace_back().koeffizienten.resize(mv);
    for (int k = 0; k < m; ++k) flicken.back().koeffizienten[k / mu].push_back({x[k], x[m + k], x[2 * m + k], k == 0 ? 1. : 0.});
    ordnung[0] = std::max(ordnung[0], mu), ordnung[1] = std::max(ordnung[1], mv);
  }
  if (f.fehler) return false;
  flaeche->typ = SPLINEFLAECHE;
  for (int c = 0; c < 2; ++c) {
    flaeche->spline[c] = stueckweise(ordnung[c] - 1, parameter[c]);
    if (!spline_gueltig(flaeche->spline[c])) return false;
  }
  const int gu = ordnung[0] - 1, gv = ordnung[1] - 1, nv = flaeche->spline[1].punktanzahl();
  flaeche->punkte.resize(static_cast<std::size_t>(flaeche->spline[0].punktanzahl()) * nv);
  for (std::size_t k = 0; k < flicken.size(); ++k) {
    const int u = static_cast<int>(k) % n[0] * gu, v = static_cast<int>(k) / n[0] * gv;
    std::vector<std::vector<Splinepunkt>> zeilen;
    for (const auto& potenz : flicken[k].koeffizienten) zeilen.push_back(kontrollpunkte(potenz, gu));
    for (int i = 0; i <= gu; ++i) {
      std::vector<Splinepunkt> spalte;
      for (const auto& zeile : zeilen) spalte.push_back(zeile[i]);
      const std::vector<Splinepunkt> punkte = kontrollpunkte(spalte, gv);
      std::ranges::copy(punkte, flaeche->punkte.begin() + static_cast<std::ptrdiff_t>(u + i) * nv + v);
    }
  }
  flaeche_vorbereiten(*flaeche);
  return true;
}

// Numbers the ends of all curves; those that lie close together get one number.
void enden_verbinden(std::vector<Grundlinie>& linien, double naehe) {
  struct Ende {
    Vektor ort;
    int* ecke;
  };
  std::vector<Ende> enden;
  for (Grundlinie& l : linien)
    if (l.typ) {
      enden.push_back({linienpunkt_bestimmen(l, 0), &l.anfang});
      enden.push_back({linienpunkt_bestimmen(l, 1), &l.ende});
    }
  std::ranges::stable_sort(enden, {}, [](const Ende& e) { return e.ort.x; });
  int ecken = 0;
  for (std::size_t i = 0; i < enden.size(); ++i) {
    if (*enden[i].ecke) continue;
    *enden[i].ecke = ++ecken;
    for (std::size_t k = i + 1; k < enden.size() && enden[k].ort.x - enden[i].ort.x < naehe; ++k)
      if (!*enden[k].ecke && laenge(enden[k].ort - enden[i].ort) < naehe) *enden[k].ecke = ecken;
  }
}

bool laufen_nebeneinander(const Grundlinie& a, const Grundlinie& b, double naehe) {
  return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double t) {
    const Vektor p = linienpunkt_bestimmen(a, t);
    return laenge(linienpunkt_bestimmen(b, naechster_linienparameter(b, p)) - p) < naehe;
  });
}

// Curves between the same corners that are one: each is replaced by the first of them.
void doppelte_ersetzen(std::vector<Grundlinie>& linien, double naehe) {
  std::map<std::pair<int, int>, std::vector<int>> verschiedene;
  for (std::size_t i = 0; i < linien.size(); ++i) {
    if (!linien[i].typ) continue;
    std::vector<int>& gleiche_enden = verschiedene[std::minmax(linien[i].anfang, linien[i].ende)];
    const auto erste =
        std::ranges::find_if(gleiche_enden, [&](int k) { return laufen_nebeneinander(linien[i], linien[k], naehe); });
    if (erste == gleiche_enden.end())
      gleiche_enden.push_back(static_cast<int>(i));
    else
      linien[i] = linien[*erste];
  }
}

// Curves stand in a loop in any order and direction. False when they don't close.
bool schleife_schliessen(std::vector<Grundlinie> kurven, std::vector<Grundlinie>& ziel) {
  if (kurven.empty()) return false;
  const int anfang = kurven[0].anfang;
  int ecke = anfang;
  do {
    const auto naechste = std::ranges::find_if(kurven, [=](const Grundlinie& l) { return l.anfang == ecke || l.ende == ecke; });
    if (naechste == kurven.end()) return false;
    naechste->rueckwaerts = naechste->anfang != ecke;
    ecke = letzte_ecke(*naechste);
    ziel.push_back(*naechste);
    kurven.erase(naechste);
  } while (ecke != anfang || !kurven.empty());
  return true;
}

// How far a curve runs around a closed surface: 1 is a whole turn.
double umlauf(const Grundflaeche& f, int c, const Grundlinie& linie) {
  constexpr int teile = 8;
  double weg = 0, vorher = 0;
  for (int i = 0; i <= teile; ++i) {
    const double ort = flaechenort_bestimmen(f, linienpunkt_bestimmen(linie, static_cast<double>(i) / teile))[c] / f.periode[c];
    if (i) weg += ort - vorher - std::round(ort - vorher);
    vorher = ort;
  }
  return weg;
}

// The ends of a closed curve don't tell its direction. But a loop that runs around a cylinder, along its seam and around once
// more comes back on the second round.
void umlaeufe_ausgleichen(const Grundflaeche& f, std::span<Grundlinie> schleife) {
  for (const int c : {0, 1}) {
    if (f.periode[c] <= 0 || schleife.size() < 2) continue;
    double summe = 0;
    for (const Grundlinie& l : schleife) summe += umlauf(f, c, l);
    for (Grundlinie& l : schleife) {
      const double weg = l.anfang == l.ende ? umlauf(f, c, l) : 0;
      if (weg * summe < 0.5) continue;
      l.rueckwaerts = !l.rueckwaerts;
      summe -= 2 * weg;
    }
  }
}

struct Formen {
  std::vector<Grundlinie> linien;  // those that can't be read have no type
  std::vector<Grundflaeche> flaechen;
};

// {surface, loops, then for each loop the number of its curves, and for each of them its name and two parameters}
bool face_lesen(const Vdasaetze& datei, const Formen& formen, const Vdasatz& satz, Freiformflaeche& f) {
  constexpr std::size_t kopf = 2, je_kurve = 3;
  constexpr double punktgroesse = 1e-4;  // of the surface's size
  const int flaeche = satz.werte.size() > kopf ? datei.suchen(SURF, satz.werte[0], satz) : -1;
  if (flaeche < 0 || !formen.flaechen[flaeche].typ) return false;
  f.form = formen.flaechen[flaeche], f.sinn = 0;
  Zahlenfolge folge = {satz.werte, 1};
  for (int schleifen = folge.anzahl(); schleifen > 0; --schleifen) {
    std::vector<Grundlinie> kurven;
    for (int n = folge.anzahl(); n > 0; --n, folge.stelle += je_kurve) {
      if (folge.stelle >= satz.werte.size()) return false;
      const int cons = datei.suchen(CONS, satz.werte[folge.stelle], satz);
      const Vdasatz* verweise = cons < 0 ? nullptr : &datei.saetze[CONS][cons];
      const int kurve = verweise && verweise->werte.size() > 1 ? datei.suchen(CURVE, verweise->werte[1], *verweise) : -1;
      if (kurve < 0 || !formen.linien[kurve].typ) return false;
      const Grundlinie& linie = formen.linien[kurve];
      // A side of a patch may have shrunk to a point.
      if (linie.anfang != linie.ende || linienlaenge(linie, 10) > punktgroesse * f.form.groesse) kurven.push_back(linie);
    }
    const std::size_t anfang = f.linien.size();
    if (folge.fehler || !schleife_schliessen(std::move(kurven), f.linien)) return false;
    umlaeufe_ausgleichen(f.form, std::span(f.linien).subspan(anfang));
  }
  return !folge.fehler;
}

// The group of each face, 0 = none.
std::vector<int> gruppen_lesen(const Vdasaetze& saetze, Vdadatei& datei) {
  std::vector<int> gruppe_von(saetze.saetze[FACE].size());
  for (const Vdasatz& satz : saetze.saetze[GROUP]) {
    datei.gruppennamen.push_back(satz.name);
    for (const std::string& name : satz.werte)
      if (const int face = saetze.suchen(FACE, name, satz); face >= 0 && !gruppe_von[face])
        gruppe_von[face] = static_cast<int>(datei.gruppennamen.size()) - 1;
  }
  return gruppe_von;
}

}  // namespace

bool viewer_vdadatei_einlesen(const std::string& pfad, double naehe, Vdadatei* datei) {
  *datei = {};
  Vdasaetze saetze;
  if (!saetze_lesen(pfad, saetze)) return false;
  Formen formen;
  for (const Vdasatz& satz : saetze.saetze[CURVE]) {
    Grundlinie linie;
    if (!kurve_lesen(satz, static_cast<int>(formen.linien.size()) + 1, &linie)) linie = {};
    formen.linien.push_back(std::move(linie));
  }
  for (const Vdasatz& satz : saetze.saetze[SURF]) {
    Grundflaeche flaeche;
    if (!flaeche_lesen(satz, &flaeche)) flaeche = {};
    formen.flaechen.push_back(std::move(flaeche));
  }
  enden_verbinden(formen.linien, naehe);
  doppelte_ersetzen(formen.linien, naehe);
  const std::vector<int> gruppe_von = gruppen_lesen(saetze, *datei);
  for (std::size_t i = 0; i < saetze.saetze[FACE].size(); ++i) {
    const Vdasatz& satz = saetze.saetze[FACE][i];
    Freiformflaeche f;
    if (!face_lesen(saetze, formen, satz, f)) {
      datei->unlesbare.push_back(satz.name);
      continue;
    }
    datei->flaechennamen.push_back(satz.name);
    f.form.nummer = static_cast<int>(datei->flaechennamen.size()) - 1;
    f.gruppe = gruppe_von[i];
    datei->flaechen.push_back(std::move(f));
  }
  return !saetze.saetze[FACE].empty();
}

}  // namespace korvex
