/*
 * Puts nodes into beams where they pass through faces of the other part of a joint. balken_teilen
 * goes both ways, the beams of each partner against the faces of the other: it takes in the nodes
 * of beams divided earlier, finds the places as fractions of a beam's length, leaves out screws
 * and cuts the rest. Cutting keeps the partner's node list, the table `netz`, the element sets and
 * the element loads in step. sind_zu_teilen, balkenzuwachs and kann_geteilt_werden use the same
 * search without dividing anything. Pieces of one beam share its element number, and by that they
 * are found again.
 */
#include "contact/durchgang.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <map>
#include <span>
#include <string>

#include "contact/nahtteil.h"
#include "contact/rundflaeche.h"
#include "mesh/mpcgewichte.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// A binary search: p.knoten has to be in ascending order. Whoever adds nodes sorts again, or
// appends one that is higher than all others.
bool ist_dabei(const Nahtpartner& p, int knoten) { return std::ranges::binary_search(p.knoten, knoten); }

// ---- The beams of a part

int anderes_ende(int balken, int knoten) {
  // Entry 0 is the count, so the ends are 1 and 2. The node has to be one of them: for any other
  // the first end would come back.
  const int* enden = elementknoten_lesen(balken);
  return enden[1] == knoten ? enden[2] : enden[1];
}

// The next piece of a divided beam beyond this node: it has the same number. 0 behind the last one.
int naechstes_stueck(int balken, int knoten, const Knotenelemente& netz) {
  const std::span<const int> weitere = netz.am_knoten(knoten);
  const auto stueck = std::ranges::find_if(weitere, [=](int w) {
    return w != balken && elementtyp_lesen(w) == E_BALKEN && elementnummer_lesen(w) == elementnummer_lesen(balken);
  });
  return stueck == weitere.end() ? 0 : *stueck;
}

// Who has the ends of a divided beam has the nodes between its pieces.
void zwischenknoten_aufnehmen(Nahtpartner& p, const Knotenelemente& netz) {
  // Collected aside, since growing p.knoten inside the loop over it would invalidate the
  // iteration.
  std::vector<int> neue;
  for (const int anfang : p.knoten)
    for (int e : netz.am_knoten(anfang)) {
      std::vector<int> zwischen;
      // Goes from piece to piece until it meets a node of the part. With pieces 1-11, 11-12, 12-2
      // and a part that has 1 and 2, it notes 11 and 12 and takes both at node 2. A row that ends
      // outside the part, where the next piece is 0, leaves nothing.
      for (int k = anfang; e && elementtyp_lesen(e) == E_BALKEN;) {
        k = anderes_ende(e, k);
        if (ist_dabei(p, k)) {
          neue.insert(neue.end(), zwischen.begin(), zwischen.end());
          break;
        }
        zwischen.push_back(k);
        e = naechstes_stueck(e, k, netz);
      }
    }
  if (neue.empty()) return;
  p.knoten.insert(p.knoten.end(), neue.begin(), neue.end());
  // The same row is also walked from its other end, so nodes come twice. Sorting brings them
  // together for unique and restores the order that ist_dabei needs.
  std::ranges::sort(p.knoten);
  p.knoten.erase(std::ranges::unique(p.knoten).begin(), p.knoten.end());
}

// Those on nodes of their own. A stiffener along the edge of a sheet or solid goes where that goes.
std::vector<int> freie_balken(const Nahtpartner& p, const Knotenelemente& netz) {
  std::vector<int> balken;
  for (const int k : p.knoten)
    for (const int e : netz.am_knoten(k)) {
      // Taken from its first node alone, so that each beam comes once, and with its other end in
      // the part as well.
      if (elementtyp_lesen(e) != E_BALKEN || elementknoten_lesen(e)[1] != k || !ist_dabei(p, elementknoten_lesen(e)[2])) continue;
      // The elements that use both ends of the beam. One sheet or solid among them means that the
      // beam runs along its edge.
      const std::vector<int> gemeinsame = gemeinsame_verwender(netz, zaehlinhalt(elementknoten_lesen(e)));
      if (std::ranges::none_of(gemeinsame, [](int g) { return dimension(g) > 1; })) balken.push_back(e);
    }
  return balken;
}

// ---- Where they pass through

struct Strecke {
  // The points of the beam are anfang + t * weg, with t from 0 at its first node to 1 at its
  // second. It holds copies, so it stays as it was when the beam is cut.
  Vektor anfang, weg;
  Vektor punkt(double t) const { return anfang + t * weg; }
};

Strecke strecke_lesen(int balken) {
  const int* enden = elementknoten_lesen(balken);
  return {knotenort(enden[1]), knotenort(enden[2]) - knotenort(enden[1])};
}

// As a part of the length, below 0 where it doesn't. Faces may be bent, or stand for a round surface: from the plane through the
// middle it goes on to where the beam meets that. An end that lies there serves it: a ring of beams around a pipe stays whole.
double stelle_bestimmen(const Strecke& s, const Nahtflaeche& f, const Knotennormalen* normalen) {
  constexpr int schritte = 8;
  constexpr double genau = 1e-6;
  const Vektor n = seitennormale(f.form, false);
  // `steigung` is how far the whole beam rises along the face's normal. One that rises by no more
  // than the tolerance runs along the face and has no place; this also keeps the divisions by it
  // below from 0.
  const double nah = liegt_darin * f.diagonale, steigung = punktprodukt(s.weg, n);
  if (std::abs(steigung) <= nah) return -1;
  Formpunkte form = f.form;
  float lokal[3] = {}, gewichte[groesste_seite] = {};
  // Signed height of the beam's point over its foot on the face, along the normal. Slot 0 of the
  // form takes the point, the slots from 1 on are the face's own nodes. With normals given, the
  // bulge of the round surface over the flat face is taken off.
  const auto hoehe = [&](double t) {
    const Vektor p = s.punkt(t);
    form.x[0] = static_cast<float>(p.x), form.y[0] = static_cast<float>(p.y), form.z[0] = static_cast<float>(p.z);
    if (formkoordinaten_bestimmen(form, lokal) >= kein_abstand) return HUGE_VAL;
    formgewichte_berechnen(form, lokal, gewichte);
    Vektor fuss{0, 0, 0};
    for (int i = 1; i <= form.anzahl(); ++i) fuss = fuss + static_cast<double>(gewichte[i - 1]) * form.punkt(i);
    return punktprodukt(p - fuss, n) - (normalen ? rundung_bestimmen(form, *normalen, gewichte) : 0);
  };
  // The first guess is where the beam meets the plane through the middle. For a flat face its
  // height is about 0 there, and the loop has nothing to do.
  double t = punktprodukt(f.mitte - s.anfang, n) / steigung, h = hoehe(t), gefaelle = steigung;
  for (int i = 0; i < schritte && std::abs(h) > genau * f.diagonale; ++i) {
    const double vorher = t, h_vorher = h;
    t -= h / gefaelle, h = hoehe(t);
    // A secant step: the slope comes from the last two heights. Where the height hasn't changed
    // the old slope stays, since the new one would be 0 and the next step would divide by it.
    if (h != h_vorher) gefaelle = (h - h_vorher) / (t - vorher);
  }
  // How far the nearer end lies from the face, measured along the normal: with t = 0.25 and a rise
  // of 10 it is 2.5. A t outside 0 to 1 makes it negative, so places beyond the ends drop out
  // here, too.
  const double hinein = std::min(t, 1 - t) * std::abs(steigung);
  return std::abs(h) <= nah && hinein > nah && ueber_der_seite(form.ecken, lokal) ? t : -1;
}

std::vector<double> stellen_bestimmen(int balken, const Nahtteil& wand) {
  constexpr double rundung = 0.1;  // of a face: what is round stands out by less
  const Strecke s = strecke_lesen(balken);
  float mitte[3];
  ablegen(s.punkt(0.5), mitte);
  std::vector<std::pair<double, double>> alle;  // with what is the same place there
  // A ball around the middle of the beam that reaches its ends and a bit more. A beam of length
  // 100 and a largest face of 20 give 50 + 2 = 52.
  for (const Flaechentreffer& t :
       nahe_flaechen(wand.suche, mitte, static_cast<float>(laenge(s.weg) / 2 + rundung * wand.groesste))) {
    const Nahtflaeche& f = wand.flaechen[static_cast<std::size_t>(t.flaeche) - 1];
    if (const double stelle = stelle_bestimmen(s, f, wand.normalen.get()); stelle > 0)
      alle.emplace_back(stelle, liegt_darin * f.diagonale / laenge(s.weg));
  }
  std::ranges::sort(alle);
  std::vector<double> stellen;
  // A beam through the edge between two faces meets both. Sorted, such places are neighbours: 0.4
  // and 0.4001 with a tolerance of 0.001 leave 0.4 alone.
  for (const auto& [stelle, nah] : alle)
    if (stellen.empty() || stelle - stellen.back() > nah) stellen.push_back(stelle);
  return stellen;
}

// A beam that passes through faces of the other part, and where.
struct Durchgang {
  int balken;
  std::vector<double> stellen;
};

std::vector<Durchgang> durchgaenge_bestimmen(const Nahtpartner& reihe, const Nahtpartner& wand, const Knotenelemente& netz,
                                             Nahtteile& teile) {
  std::vector<Durchgang> durchgaenge;
  const std::vector<int> balken = freie_balken(reihe, netz);
  // Asked before the other part is prepared, so that partners without free beams or without faces
  // cost little.
  if (balken.empty() || wand.seiten.empty()) return {};
  const std::shared_ptr<Nahtteil> teil = nahtteil_merken(wand, netz, teile);
  for (const int e : balken)
    if (std::vector<double> stellen = stellen_bestimmen(e, *teil); !stellen.empty())
      durchgaenge.push_back({e, std::move(stellen)});
  return durchgaenge;
}

// ---- What a run makes of the model in the window

bool verbindet_teile(int mpc) { return ist_naht(mpc) && !ist_netzrand(mpc); }

// The outer faces that these beams may meet, glued or not.
Nahtteil umgebung_bilden(std::span<const int> balken) {
  // One box around all the beams together. Elements whose own box doesn't overlap it can't be met,
  // and their faces stay out of the search.
  Kasten kasten;
  for (const int b : balken)
    for (const int k : ecken_lesen(b)) kasten.aufnehmen(knotenort(k));
  const auto reicht_heran = [&](int element) {
    Kasten k;
    for (const int ecke : ecken_lesen(element)) k.aufnehmen(knotenort(ecke));
    const auto beginnt_davor = [](const Vektor& a, const Vektor& b) { return a.x <= b.x && a.y <= b.y && a.z <= b.z; };
    return beginnt_davor(k.unten, kasten.oben) && beginnt_davor(kasten.unten, k.oben);
  };
  std::vector<int> seiten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    // A face is coded as element x 10 + side: side 2 of element 37 is 372.
    if (dimension(e) > 1 && reicht_heran(e))
      for (int s = 1; s <= seitenanzahl(e); ++s) seiten.push_back(10 * e + s);
  }
  Nahtteil umgebung;
  flaechen_auflisten(umgebung, seiten);
  flaechen_zuordnen(umgebung);
  return umgebung;
}

// ---- Which stay whole

void haut_bilden(Koerperhaut& haut) {
  std::vector<int> seiten;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (dimension(e) == 3)
      for (int s = 1; s <= seitenanzahl(e); ++s) seiten.push_back(10 * e + s);
  // The search gives positions in this list, counted from 1, with 0 for none. The list has to keep
  // its order as long as the search is used.
  haut.seiten = aussenseiten(std::move(seiten));
  haut.suche = seitensuche_bilden(haut.seiten);
}

// It starts in a face of a solid, and into it.
bool steckt_im_koerper(const Vektor& ende, const Vektor& weg, const Koerperhaut& haut) {
  float ort[3];
  ablegen(ende, ort);
  const Flaechentreffer naechste = naechste_flaeche(haut.suche, ort);
  if (!naechste.flaeche) return false;
  // The nearest face sets the tolerance. Then all faces within it are asked, since an end on an
  // edge touches several, and one that the beam enters is enough. The normals of solid faces point
  // inwards here, so a positive product means into the body.
  const double nah = liegt_darin * seitengroesse(seite_lesen(haut.seiten[static_cast<std::size_t>(naechste.flaeche) - 1]));
  return static_cast<double>(naechste.abstand) <= nah &&
         std::ranges::any_of(nahe_flaechen(haut.suche, ort, static_cast<float>(nah)), [&](const Flaechentreffer& t) {
           const Formpunkte f = seite_lesen(haut.seiten[static_cast<std::size_t>(t.flaeche) - 1]);
           return punktprodukt(seitennormale(f, false), weg) > 0;
         });
}

// A screw with a free shank: its head lies on one face, and its nut on another one. A row that goes on beyond both is a shaft.
bool ist_schraube(int balken, const Knotenelemente& netz, std::optional<Koerperhaut>& haut) {
  // One end has to belong to no other element. This comes first because it is cheap: the skin of
  // all solids is built at the first beam that passes, and then kept by the caller for the next
  // ones.
  if (std::ranges::none_of(ecken_lesen(balken), [&](int k) { return netz.am_knoten(k).size() == 1; })) return false;
  if (!haut) haut_bilden(haut.emplace());
  const Strecke s = strecke_lesen(balken);
  // Each end looks along the beam towards the other one, hence the turned direction at the second.
  return steckt_im_koerper(s.anfang, s.weg, *haut) && steckt_im_koerper(s.punkt(1), -1 * s.weg, *haut);
}

// ---- The pieces

// The new piece has the end that the old one had.
void anschliessen(Knotenelemente& netz, int altes, int neues) {
  const auto [mitte, ende] = std::pair(elementknoten_lesen(neues)[1], elementknoten_lesen(neues)[2]);
  // A group in the list is its count, then its elements in ascending order. The pointer is good
  // until the list grows, so the end node has to be done before the insert.
  int* am_ende = &netz.liste[netz.start[ende]];
  std::ranges::replace(am_ende + 1, am_ende + 1 + am_ende[0], altes, neues);
  std::sort(am_ende + 1, am_ende + 1 + am_ende[0]);
  netz.liste.insert(netz.liste.end(), {2, altes, neues});
  // The entry behind the last node marked the end of the list, and so is already the start of the
  // new group. The one added here is the new end. This holds as long as new nodes come one by one,
  // each directly after the last.
  netz.start.resize(static_cast<std::size_t>(mitte) + 2, static_cast<int>(netz.liste.size()));
}

void temperatur_binden(int nummer, int knoten, int a, int b, double stelle) {
  constexpr int nur_die_temperatur = 0;
  const float anteil = static_cast<float>(stelle);
  // The 6 values are three pairs of node and weight, the weights stored as the bits of a float.
  // They say that the new node has the temperature between the ends: at 0.25 it is 0.75 of that at
  // `a` and 0.25 of that at `b`.
  const int satz[] = {MPC_RBE3, nur_die_temperatur,   0, nummer, 6, knoten, float2integer(-1), a, float2integer(1 - anteil),
                      b,        float2integer(anteil)};
  mpc_schreiben(satz);
  const std::string name = std::string(netzrandname) + "BALKEN_" + std::to_string(nummer);
  mpcnamen_schreiben(name, name);
}

using Stuecke = std::map<int, std::vector<int>>;  // the new ones by beam

void teilen(const std::vector<Durchgang>& durchgaenge, Nahtpartner& reihe, Knotenelemente& netz, Stuecke& stuecke) {
  int nummer = maximale_knotennummer_bestimmen(), bindung = maximale_elementnummer_bestimmen();
  for (const auto& [balken, stellen] : durchgaenge) {
    // Line and ends are read before the first cut. The places are fractions of the whole beam, and
    // measured on a shortened one they would be wrong.
    const Strecke s = strecke_lesen(balken);
    const int a = elementknoten_lesen(balken)[1], b = elementknoten_lesen(balken)[2];
    int letztes = balken;
    for (const double stelle : stellen) {
      float xyz[3];
      ablegen(s.punkt(stelle), xyz);
      // The number goes up by one and stops at INT_MAX, as going on would overflow.
      const int neuer = knoten_schreiben(nummer += nummer < INT_MAX, xyz);
      // The piece before ends at the new node, and the next one goes from there to the old end.
      // Places 0.25 and 0.75 on a beam 1-2 give 1-11, 11-12 and 12-2, where the old element
      // remains as 1-11.
      elementknoten_lesen(letztes)[2] = neuer;
      const int satz[] = {E_BALKEN, elementnummer_lesen(balken), elementproperty_lesen(balken), 2, neuer, b};
      const int stueck = element_schreiben(satz);
      anschliessen(netz, letztes, stueck);
      stuecke[balken].push_back(letztes = stueck);
      // Appending it keeps the list in order for ist_dabei.
      reihe.knoten.push_back(neuer);  // the highest of all
      if (temperatur_definiert()) temperatur_binden(bindung += bindung < INT_MAX, neuer, a, b, stelle);
    }
  }
}

// Whatever names the beam names its pieces, too.
void stuecke_eintragen(const Stuecke& stuecke) {
  for (int set = 1; set <= elementset_anzahl(); ++set) {
    // A view into the stored set: it is copied into `neue` before the set is replaced.
    const std::span<const int> bisherige = zaehlinhalt(elementsetelement_lesen(set));
    std::vector<int> neue;
    for (const int e : bisherige)
      if (const auto s = stuecke.find(e); s != stuecke.end()) neue.insert(neue.end(), s->second.begin(), s->second.end());
    if (neue.empty()) continue;
    neue.insert(neue.begin(), bisherige.begin(), bisherige.end());
    setmitglieder_ersetzen(speicher[ELEMENTSETS], set, neue);
  }
  // The count is taken beforehand, as the loop itself appends records. Those already name the
  // pieces and need no second visit.
  for (int i = 1, anzahl = randbedingungen_anzahl(); i <= anzahl; ++i) {
    const std::span<const int> satz(randbedingungen_lesen(i), static_cast<std::size_t>(randbedingungen_lesen(i)[0]) + 1);
    if (randbedingungsart(satz[RW_TYP]).ziel != ZIEL_ELEMENT) continue;
    const auto s = stuecke.find(satz[RW_ZIEL]);
    if (s == stuecke.end()) continue;
    // Each piece gets a copy of the whole record in which the target alone differs. The beam's own
    // record stays for its first piece.
    std::vector<int> last(satz.begin(), satz.end());
    for (const int stueck : s->second) last[RW_ZIEL] = stueck, randbedingungen_schreiben(last.data());
  }
}

}  // namespace

// False if a screw passed through and was left whole. The second round works with the nodes and
// pieces that the first one has made.
bool balken_teilen(Nahtpartner& erste, Nahtpartner& zweite, Knotenelemente& netz, Nahtteile& teile,
                   std::optional<Koerperhaut>& haut) {
  bool alle_gehalten = true;
  Stuecke stuecke;
  for (const auto& [reihe, wand] : {std::pair(&erste, &zweite), std::pair(&zweite, &erste)}) {
    zwischenknoten_aufnehmen(*reihe, netz);
    std::vector<Durchgang> durchgaenge = durchgaenge_bestimmen(*reihe, *wand, netz, teile);
    const auto schrauben = std::erase_if(durchgaenge, [&](const Durchgang& d) { return ist_schraube(d.balken, netz, haut); });
    alle_gehalten &= schrauben == 0;
    if (!durchgaenge.empty()) teilen(durchgaenge, *reihe, netz, stuecke);
  }
  if (!stuecke.empty()) stuecke_eintragen(stuecke);
  return alle_gehalten;
}

// Changes neither partner. Screws count here as well, and nodes between earlier pieces are not
// taken in first, so a yes doesn't promise that balken_teilen cuts.
bool sind_zu_teilen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, Nahtteile& teile) {
  return !durchgaenge_bestimmen(erste, zweite, netz, teile).empty() || !durchgaenge_bestimmen(zweite, erste, netz, teile).empty();
}

// How many nodes dividing may add. Every place on the outer faces near the beams counts, glued or
// not and with those of screws, so it may be more than balken_teilen makes. 0 without beams, or
// where nothing glues parts together.
int balkenzuwachs() {
  std::vector<int> balken;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN) balken.push_back(e);
  const auto klebt = [](int i) { return randbedingungstyp_lesen(i) == R_KONTAKT_FEST; };
  if (balken.empty() || !(ersten_suchen(randbedingungen_anzahl(), klebt) || ersten_suchen(mpc_anzahl(), verbindet_teile)))
    return 0;
  const Nahtteil umgebung = umgebung_bilden(balken);
  std::size_t knoten = 0;
  for (const int e : balken) knoten += stellen_bestimmen(e, umgebung).size();
  return static_cast<int>(knoten);
}

// For a single beam: a glued contact has all its ends in one of its two sets, or some seam joins
// parts, whichever these are. The cheap questions come first, the search through all elements
// after them.
bool kann_geteilt_werden(int balken) {
  const auto klebt_ihn = [enden = ecken_lesen(balken)](int i) {
    const int* b = randbedingungen_lesen(i);
    return b[RW_TYP] == R_KONTAKT_FEST && std::ranges::any_of(std::array{b[KONTAKT_SLAVE], b[KONTAKT_MASTER]}, [&](int set) {
             const std::span<const int> knoten = zaehlinhalt(knotensetknoten_lesen(set));
             return std::ranges::all_of(enden, [&](int k) { return std::ranges::find(knoten, k) != knoten.end(); });
           });
  };
  std::optional<Koerperhaut> haut;
  return elementtyp_lesen(balken) == E_BALKEN &&
         (ersten_suchen(randbedingungen_anzahl(), klebt_ihn) || ersten_suchen(mpc_anzahl(), verbindet_teile)) &&
         !stellen_bestimmen(balken, umgebung_bilden({&balken, 1})).empty() &&
         !ist_schraube(balken, knotenelemente_bestimmen(), haut);
}

std::vector<Zwischenknoten> zwischenknoten_auflisten(const Knotenelemente& netz) {
  // Walks over the pieces to the last one and gives the distance first, so that std::min picks the
  // nearer end, and at equal distance the lower node.
  const auto ende_suchen = [&](int balken, int knoten) {  // and how far it is from there
    const Vektor anfang = knotenort(knoten);
    for (int e = balken; e; e = naechstes_stueck(e, knoten, netz)) knoten = anderes_ende(e, knoten);
    return std::pair(laenge(knotenort(knoten) - anfang), knoten);
  };
  std::vector<Zwischenknoten> liste;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementtyp_lesen(e) != E_BALKEN) continue;
    // Seen from the second end of a piece. The last piece has no next one there, so a real end
    // isn't listed. For 1-11-12-2 with nodes at 0, 25, 75 and 100, node 11 goes to end 1 and node
    // 12 to end 2.
    const int knoten = elementknoten_lesen(e)[2];
    if (const int naechstes = naechstes_stueck(e, knoten, netz))
      liste.push_back({std::min(ende_suchen(e, knoten), ende_suchen(naechstes, knoten)).second, knoten});
  }
  std::ranges::sort(liste, {}, &Zwischenknoten::ende);
  return liste;
}

}  // namespace korvex
