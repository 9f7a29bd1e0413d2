/*
 * Evaluates a typed formula by recursive descent, computing while it reads and building no tree.
 * kwFunktion strips the text and passes one Formel down through summe, produkt, faktor and glied,
 * where each takes the tighter binding parts from the next; glied goes back to summe for brackets
 * and arguments. They share the reading position, and a failure moves it to the end, so that the
 * loops above find nothing more to take. kwFormelirrtum computes nothing: it searches the text for
 * two notations that are refused.
 */
#include "toolkit/formel.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <numbers>
#include <string>

#include "platform/buchstaben.h"
#include "toolkit/element.h"

namespace korvex {

namespace {

constexpr double kleinster_teiler = 1e-9;  // a smaller one counts as 0

// Blanks go even inside numbers and names: "1 000" is read as 1000.
std::string vereinfacht(std::string_view text) {
  std::string formel;
  for (const char c : text)
    if (c != ' ') formel += grossbuchstabe(c);
  return formel;
}

// MAX(0,5-X) is 5 - X to whoever parts arguments so, and 0.5 - X to whoever types numbers so. What stands in brackets of its
// own is no argument.
bool komma_statt_semikolon(std::string_view formel, std::size_t argumente) {
  bool komma = false;
  // The depth starts at 1 because `argumente` is the place behind the opening bracket. MAX(0,5;X)
  // ends at the semicolon with false, MAX(0,5-X) at its closing bracket with true; in MAX((0,5)-X)
  // the comma lies at depth 2 and does not count.
  for (int tiefe = 1; argumente < formel.size(); ++argumente) {
    const char c = formel[argumente];
    tiefe += (c == '(') - (c == ')');
    if (tiefe == 0 || (tiefe == 1 && c == ';')) return komma && c == ')';
    komma |= tiefe == 1 && c == ',';
  }
  return false;
}

// The text without blanks, in upper case, and how far it is read. Intermediate values are doubles: only the result is
// rounded, so that a difference of close values keeps its digits.
struct Formel {
  std::string text;
  std::span<const Variable> variablen;
  std::size_t stelle = 0;
  bool fehler = false;

  char zeichen() const { return stelle < text.size() ? text[stelle] : '\0'; }
  bool nehmen(std::string_view was) {
    if (std::string_view(text).substr(stelle, was.size()) != was) return false;
    stelle += was.size();
    return true;
  }
  // At the end of the text zeichen() gives 0 and nehmen() fails, so the callers unwind without
  // checks of their own. kwFunktion would take the end alone for success, hence the flag.
  double abbrechen() {
    fehler = true;
    stelle = text.size();
    return 0;
  }
};

struct Funktion {
  std::string_view name;
  double (*wert)(double);
  double ab = -std::numeric_limits<double>::infinity();  // the least argument
};
// The names include the bracket, so "SIN" without one is refused and no name is the beginning of
// another. The last entry treats plain brackets as a function that changes nothing.
constexpr Funktion funktionen[] = {
    {"SIN(", [](double x) { return std::sin(x); }},
    {"COS(", [](double x) { return std::cos(x); }},
    {"TAN(", [](double x) { return std::tan(x); }},
    {"EXP(", [](double x) { return std::exp(x); }},
    {"LOG(", [](double x) { return std::log(x); }},
    {"SQRT(", [](double x) { return std::sqrt(x); }, 0},
    {"QUAD(", [](double x) { return x * x; }},
    {"ABS(", [](double x) { return std::abs(x); }},
    {"SIGN(", [](double x) { return x > kleinster_teiler    ? 1.
                                    : x < -kleinster_teiler ? -1.
                                                            : 0.; }},
    {"(", [](double x) { return x; }},
};

double summe(Formel& f);

// A point without a digit is 0.
double zahl(Formel& f) {
  const std::size_t ende = std::min(f.text.find_first_not_of("0123456789.,", f.stelle), f.text.size());
  std::string ziffern = f.text.substr(f.stelle, ende - f.stelle);
  std::ranges::replace(ziffern, ',', '.');
  if (std::ranges::count(ziffern, '.') > 1) return f.abbrechen();
  double wert = 0;
  // For a lone "." nothing is converted and the 0 from above stays.
  std::from_chars(ziffern.data(), ziffern.data() + ziffern.size(), wert, std::chars_format::fixed);
  f.stelle = ende;
  return wert;
}

// The name reaches as far as it can: "$X1" is never "$X" with a 1 behind it.
double variable(Formel& f) {
  const auto gehoert_dazu = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; };
  const auto von = f.text.begin() + static_cast<std::ptrdiff_t>(f.stelle),
             bis = std::find_if_not(von, f.text.end(), gehoert_dazu);
  const auto gleich = [](char a, char b) { return a == grossbuchstabe(b); };
  for (const Variable& v : f.variablen) {
    // Both names must match in full length; of two variables with the same name the first counts.
    if (!std::equal(von, bis, v.name.begin(), v.name.end(), gleich)) continue;
    f.stelle += v.name.size();
    return v.wert;
  }
  return f.abbrechen();
}

double grenzwert(Formel& f, bool groesster) {
  // Asked before anything is read: otherwise MAX(0,5-X) would pass as the greater of 0.5 - X and
  // 0.
  if (komma_statt_semikolon(f.text, f.stelle)) return f.abbrechen();
  const double a = summe(f), b = f.nehmen(";") ? summe(f) : 0;
  if (!f.nehmen(")")) return f.abbrechen();
  return groesster ? std::max(a, b) : std::min(a, b);
}

double glied(Formel& f) {
  const char c = f.zeichen();
  if ((c >= '0' && c <= '9') || c == '.' || c == ',') return zahl(f);
  if (f.nehmen("$")) return variable(f);
  if (f.nehmen("PI")) return std::numbers::pi;
  if (f.nehmen("MAX(")) return grenzwert(f, true);
  if (f.nehmen("MIN(")) return grenzwert(f, false);
  for (const Funktion& funktion : funktionen) {
    if (!f.nehmen(funktion.name)) continue;
    const double x = summe(f);
    return f.nehmen(")") && !(x < funktion.ab) ? funktion.wert(x) : f.abbrechen();
  }
  return f.abbrechen();
}

double faktor(Formel& f) {
  bool negativ = false;
  // Signs may pile up, "--3" is 3, and each factor takes its own, which allows "2*-3".
  for (; f.zeichen() == '+' || f.zeichen() == '-'; ++f.stelle) negativ ^= f.zeichen() == '-';
  const double wert = glied(f);
  return negativ ? -wert : wert;
}

double produkt(Formel& f) {
  double wert = faktor(f);
  for (;;) {
    if (f.nehmen("*")) {
      wert *= faktor(f);
    } else if (f.nehmen("/")) {
      const double teiler = faktor(f);
      if (std::abs(teiler) <= kleinster_teiler) return f.abbrechen();
      wert /= teiler;
    } else {
      return wert;
    }
  }
}

double summe(Formel& f) {
  double wert = produkt(f);
  for (;;) {
    if (f.nehmen("+"))
      wert += produkt(f);
    else if (f.nehmen("-"))
      wert -= produkt(f);
    else
      return wert;
  }
}

}  // namespace

int kwFunktion(std::string_view text, float* wert, std::span<const Variable> variablen) {
  // The limit also bounds how deep nested brackets can drive the recursion.
  if (text.size() >= kwtextlaenge) return 1;
  Formel f{.text = vereinfacht(text), .variablen = variablen};
  const double ergebnis = f.text.empty() ? 0 : summe(f);
  // A rest that nothing took, like the bracket in "2+3)", makes the text no formula.
  const bool gelesen = !f.fehler && f.stelle == f.text.size();
  *wert = gelesen ? static_cast<float>(ergebnis) : 0;
  return gelesen ? 0 : 1;
}

Formelirrtum kwFormelirrtum(std::string_view text) {
  const std::string formel = vereinfacht(text);
  for (const std::string_view name : {"MAX(", "MIN("})
    for (std::size_t i = formel.find(name); i != formel.npos; i = formel.find(name, i + 1))
      if (komma_statt_semikolon(formel, i + name.size())) return KOMMA_STATT_SEMIKOLON;
  const auto einer_von = [](std::string_view zeichen, char c) { return zeichen.find(c) != zeichen.npos; };
  // Starting at 1 keeps i - 1 valid. In 9.81E-6 the digits before the E reach back to the
  // beginning (npos) and a sign follows: an exponent. In 2*EXP(1) no digit stands directly before
  // the E.
  for (std::size_t i = formel.find('E', 1); i != formel.npos; i = formel.find('E', i + 1)) {
    const std::size_t davor = formel.find_last_not_of("0123456789.,", i - 1);  // "$X1E2" has a name there
    const bool zahl = davor != i - 1 && (davor == formel.npos || einer_von("+-*/(;", formel[davor]));
    if (zahl && i + 1 < formel.size() && einer_von("+-0123456789", formel[i + 1])) return MIT_EXPONENT;
  }
  return KEIN_IRRTUM;
}

}  // namespace korvex
