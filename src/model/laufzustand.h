// What a run remembers from one iteration or time step to the next, in one object.
//
//   lauf_beginnen();                                     // first of all: nothing of an earlier run is left
//   laufzustand.reaktionen.loesung.assign(x, x + n);     // ... whoever has to remember something
//
// A run may follow another in the same process, and must give what it gives alone, bit for bit. So nothing that outlives an
// iteration stands in a static: who needs to remember something new adds a member. What only one file understands stands here
// by its name alone, and the file fills it:
//
//   laufzustand.gleichungsloeser = std::make_shared<Gleichungsloeser>();
#pragma once

#include <cstdlib>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "model/vektor.h"

namespace korvex {

// An array that counts from 1; entry 0 is free or holds a count. See model/arbeitsfelder.h.
template <class T>
struct Arbeitsfeld {
  T* werte = nullptr;
  long long anzahl = 0;

  Arbeitsfeld() = default;
  Arbeitsfeld(Arbeitsfeld&& f) noexcept : werte(std::exchange(f.werte, nullptr)), anzahl(std::exchange(f.anzahl, 0)) {}
  Arbeitsfeld& operator=(Arbeitsfeld f) noexcept {
    std::swap(werte, f.werte);
    std::swap(anzahl, f.anzahl);
    return *this;
  }
  ~Arbeitsfeld() { std::free(werte); }
};

struct Arbeitsfelder {
  Arbeitsfeld<int> grafzeiger, graffeld, teilgebietzeiger;
  Arbeitsfeld<long long> grafadresse;
  Arbeitsfeld<double> Amat, Mmat, Smat, Dmat, bvek, rvek;
  Arbeitsfeld<float> berechnungsgroessen, optimierung, temperatur;
  std::vector<float> plastizitaet;
  Arbeitsfeld<int> fsiknotenkopplungen, hintergrundknoten, hintergrundelement;
};

// Displacements are floats. In a transient analysis that is not enough: a node may move by less than their last digit in a
// step, and its acceleration is what is left of two such moves, divided by the square of the step.
struct Bewegung {
  double schritt = 0;  // the way since the last step
  double rest = 0;     // what the float of the last step lacks
};

// Normals of shells that belong together at a node; the groups of a node are linked.
struct Normalengruppe {
  Vektor summe;
  int naechste;  // 0 = none
};

// Who but its shells has a say in the rotations of a node. Of supports only those count that lean against its normal.
enum Drehungsteilnahme : char { DREHT_FREI, DREHT_GEKOPPELT, WIRD_GEDREHT, WIRD_GEHALTEN };

// A degree of freedom in the distance of two bodies, and how much of it counts there.
struct Kontaktanteil {
  int freiheitsgrad;
  double wert;
};

struct Drehlagerliste;  // contactforces/drehlager.cpp

// A node over a face of another body.
struct Kontaktstelle {
  int satz, paar;  // condition, and which of its kontaktpaare
  int flaeche;     // place of the face in the condition, negative where the node is behind it
  double abstand = 0, kraft = 0;
  double gefuehrt = 0;  // the share of `abstand` by which supports have moved both parts since the step began
  double rundung = 0;   // how far both parts stand out over flat triangles, whose unevenness makes that wrong
  std::vector<Kontaktanteil> richtung = {};
  Vektor geglitten{0, 0, 0};  // how far the node has moved over the face since the model, as a part of the smaller of both faces
};

// Bodies that go on together from iteration to iteration: contactforces/iterationsgruppen.h.
struct Iterationsgruppe {
  std::vector<int> knoten = {}, freiheitsgrade = {};
  double anteil = 1;      // of its last way that it has gone, 0: back to where the first one had been
  bool schwingt = false;  // one has taken back another
  double vorletzter = 0;  // the length of the way before the last one, 0: there is none
};

// What open contact remembers until the load case ends. Forces, springs and accelerations by degree of freedom from 1.
struct Kontaktzustand {
  std::vector<Kontaktstelle> stellen;
  std::vector<double> kraefte, federn;
  std::vector<double> steifigkeit;     // by degree of freedom, as if none followed others
  double federanteil = 0;              // of the springs at the body's own stiffness
  std::vector<char> umfallende;        // by node: bodies that alone have springs, for one solve over time. Else empty
  std::vector<double> beschleunigung;  // what the forces of the last time step have added to that of the bodies
  std::vector<double> halt;            // forces that springs had to add in this time step
  std::string hinweis;                 // which the user has to know
  bool gemeldet = false;               // and does
  struct {
    int schritt = 0;
    std::vector<double> weg;  // on which supports have led their nodes as this step began
  } lagersprung;
  std::vector<char> neigung_ruht;         // by node: where its faces lean a little, they no longer push aside
  std::vector<Iterationsgruppe> gruppen;  // of this step
  struct {
    std::vector<double> kraefte, halt, seither;  // its forces, and the ways that others have gone since
  } erste_iteration;                             // of this step
  struct {
    std::vector<double> weg;                  // of the last iteration, whole
    double anteil = 1;                        // the smallest of all groups
  } schwung;                                  // of this step
  std::shared_ptr<Drehlagerliste> drehlager;  // nullptr: nobody has looked for them yet
  std::set<int> gleitende;                    // contacts of a linear run that slide on: contactforces/gleiten.h
};

// What a node of a flow sees around it: a grad u, and the pressure's gradient over the density.
struct Stroemungsmittel {
  Vektor konvektion{}, druck{};
  double schritt = 0;  // of the iteration
};

// What the log tells of the elements of a flow.
struct Stroemungskennwerte {
  float volumenfehler = 0, tau = 0, gamma = 0;
};

// A node of a flow that follows an element of another mesh.
struct Strombezug {
  int knoten, element, groessen;
  float gewichte[8];
};

// What one assembly does otherwise than the settings of the run say. Elements ask by elements/aufbauart.h.
struct Aufbauart {
  float schrittweite = 0;        // 0 = that of the run
  bool kalt = false;             // as if no node had a temperature
  bool ausgangszustand = false;  // the loaded one that modes swing about, not what they add to it
  bool ruhend = false;           // stiffness alone, of the part at rest: without what a time step, large ways or yielding add
  const double* wege = nullptr;  // only forces, as under NONLINEAR STRAIN, when the nodes have moved so, by degree of freedom
  bool nur_drehungen = false;    // and as if no strain were large: what stretches a body has the stress of a linear run
};

struct Ausgabedatei;      // platform/datei.h
struct Laufprotokoll;     // model/protokoll.cpp
struct Verbund;           // solver/prozesse.cpp
struct Gleichungsloeser;  // solver/ldlt.cpp
struct Kontaktwege;       // contactforces/kontaktwege.h
struct Teile;             // solver/teile.h
struct Revier;            // solver/revier.h
struct Ilufaktor;         // solver/ilu.h
struct Grobraum;          // solver/grobraum.h
struct Ersetzung;         // couplings/ersetzung.h
struct Mittelbewegungen;  // couplings/mittelbewegung.cpp
struct Drehfuesse;        // couplings/balkenreihen.cpp
struct Zylinderlager;     // couplings/zylinderlager.cpp
struct Beobachtungen;     // results/beobachtung.cpp
struct Gleichungslager;   // results/gleichungslager.cpp
struct Loseteile;         // analysis/loesung.cpp

// Where an element with one point is stressed beyond its yield stress, and the point isn't.
struct Ungeflossenes {
  double anteil = 0;          // of the yield stress
  bool in_der_mitte = false;  // of what bends: its point never yields, though others beside it do
  auto operator<=>(const Ungeflossenes&) const = default;
};

// A beam along an edge of a shell: elements/schale_randbalken.h.
struct Randbalken {
  int balken;
  int stellen[3];  // of the node in the middle of the edge and of its ends, in the node list of the shell
};

// Joints that give way a little: couplings/klebschicht.h.
struct Klebschicht {
  std::vector<std::vector<int>> saetze;            // equations, like the records of couplings
  std::vector<double> kraefte;                     // by equation: as a part of the usual one
  std::vector<std::size_t> ende;                   // of those that belong together: all ways of a node, or all rotations
  std::vector<std::vector<double>> steifigkeiten;  // of these, a matrix each; empty until the elements are there
};

struct Laufzustand {
  std::shared_ptr<Laufprotokoll> protokoll;
  std::shared_ptr<Ausgabedatei> ergebnisdatei;  // held as long as the log
  Arbeitsfelder felder;

  // elements
  Aufbauart aufbauart;
  std::vector<int> optimierung_je_property;  // type of the condition, 0 = none
  struct {
    std::vector<float> zustand;  // of all elements
    int schritt = 0;
  } plastischer_schrittbeginn;
  std::map<int, Ungeflossenes> biegung_ohne_fliessen;  // by element the worst of all steps
  struct {
    std::vector<float> knotenwerte;  // empty without rubber
    int schritt = -1;
  } gummi_schrittbeginn;
  struct {
    std::vector<int> erste_gruppe;           // by node
    std::vector<Normalengruppe> gruppen;     // from 1
    std::vector<Drehungsteilnahme> drehung;  // by node
  } schalennormalen;
  std::map<int, std::vector<Randbalken>> randbalken;  // by shell
  struct {
    int element = 0;  // 0 = none so far
    std::string grund;
  } elementfehler;
  std::vector<Vektor> ausgangsdrehungen;  // by node: rotation vectors of the loaded shape that modes swing about; else empty
  std::vector<char> erwaermt;             // by node: its part has a given temperature somewhere. Empty: nobody has looked
  std::vector<Vektor> balkenschwerkraft;  // by element, with its amplitude; empty where no beam has any
  std::set<std::pair<int, int>> gelagerte_dicken;  // of solids computed as shells: lower and upper node

  // solver
  std::shared_ptr<Verbund> verbund;
  std::shared_ptr<Gleichungsloeser> gleichungsloeser;
  std::shared_ptr<Kontaktwege> kontaktwege;         // belong to its factor, and go with it
  std::vector<std::vector<double>> traegheitswege;  // likewise: how a free body gives way to its inertia
  long long faktorbudget = 0;                       // bytes that its factor may take in memory, of all processes together
  struct {
    bool frei = false;                   // the deck leaves it to the program
    bool iteriert = false;               // the program chose to
    std::vector<int> eliminationsfolge;  // then: the nodes as the direct solver wants them, once that is known
    int loesungen = 0;                   // that a factor would serve, 1 when the first is done
  } loeserwahl;
  std::shared_ptr<Teile> teile;
  std::shared_ptr<Revier> revier;
  std::shared_ptr<Ilufaktor> ilufaktor;
  std::shared_ptr<Grobraum> grobraum;
  struct {
    std::shared_ptr<Revier> revier;
    std::shared_ptr<Ilufaktor> ilufaktor;
    std::shared_ptr<Grobraum> grobraum;
  } druckloeser;  // those of a flow's pressure
  struct {
    int iterationen = 0;
    double letzte = 0, schlechteste = 0;  // accuracy missed: by the last solve, and by the last one of any step
    std::vector<double> groesste_last;    // by kind of physics, forces first: length of the largest right-hand side so far
    bool lagerung_gemeldet = false;
  } gleichungsloesung;
  Klebschicht klebschicht;
  std::shared_ptr<Ersetzung> ersetzung;
  std::shared_ptr<Mittelbewegungen> mittelbewegungen;
  std::shared_ptr<Drehfuesse> drehfuesse;
  std::shared_ptr<Zylinderlager> zylinderlager;
  struct {
    int knoten = 0;
    double anteil = 1;  // of its moment that arrives
  } momentverlust;      // the worst of all distributing couplings

  // results, all by degree of freedom from 1
  struct {
    std::vector<double> rechte_seite, loesung, kraefte;
    std::vector<double> an_gleichungen;  // of supports that are equations; empty where there are none
  } reaktionen;
  std::vector<double> spaete_reaktionen;  // the second field of a random response
  std::shared_ptr<Gleichungslager> gleichungslager;
  std::vector<double> kontaktkraefte;
  std::shared_ptr<Beobachtungen> beobachtungen;

  // analysis, by degree of freedom from 1
  struct {
    std::vector<double> K;    // in the layout of Amat; empty where the matrix doesn't stay. M is in Mmat
    double schrittweite = 0;  // that Amat was formed for; 0 = K and M are yet to come
  } bleibende_matrix;
  std::shared_ptr<Loseteile> lose_teile;
  float hoechste_temperatur = 0;  // by amount, of all steps
  double weitester_weg = 0;       // of a node, in all steps
  double letzte_aenderung = 0;    // of the displacements, by the last iteration
  std::vector<Bewegung> bewegungen;
  struct {
    std::vector<double> wege;  // of the last step
    int schritte = 0;          // so many in a row, each of which has undone the one before
  } pendeln;
  struct {
    std::vector<double> beschleunigung;  // of the last step
    double geschwindigkeit = 0;          // the largest so far, of all nodes together
    int schritte = 0;                    // so many in a row that have turned the accelerations round
  } aufschaukeln;
  std::map<int, std::vector<double>> kontaktstoesse;  // by contact: its impulse in each time step
  double gleichmaessige_energie = 0;                  // of regions that are optimised, while their material is spread evenly
  struct {
    std::vector<std::vector<double>> formen, kraefte;  // rigid motions, and the forces of inertia against each
    std::vector<double> beschleunigung;                // of the body under its loads
  } inertia_relief;
  Kontaktzustand kontakt;
  std::vector<char> gefundene_kontakte;  // by condition: what contactforces/kontaktstellen has found. Empty: it hasn't looked
  struct {
    std::vector<double> rechte_seite, zuwachs;
    double anfangsarbeit = 0;
  } liniensuche;
  struct {
    std::vector<Stroemungsmittel> mittel;  // by node
    std::vector<Stroemungskennwerte> elemente;
    std::vector<double> druckrest;                     // by node: what its pressure has beyond the digits of a float
    std::vector<Vektor> normalen;                      // by node, of a mesh of faces in space: nothing flows across it
    double geschwindigkeit = 0, groesse = 0;           // their order, in units of the run
    float schnellste = 0, hoechste = 0;                // speed of the last iteration; of all steps that came to rest
    std::vector<double> unruhe;                        // by iteration of the step: its change, 1 = as good as none
    double rauschen = 0;                               // what moves no faster rests
    std::vector<Vektor> schwerkraft;                   // by element, in units of the run; empty where there is none
    std::vector<Vektor> netzweg, netzgeschwindigkeit;  // by node: how a mesh that follows a structure has moved
    std::vector<Strombezug> bezuege;
    bool bezuege_bekannt = false;
    std::vector<Vektor> zur_oberflaeche;  // by node: the way to a free surface, of length 1
    std::vector<Vektor> rand;             // by node: its share of the outer faces, where there is a free surface
    double fuellung = 0;                  // the volume that a free surface has to leave below it, in units of the run
    Vektor drehung{};                     // of the regions that turn, in units of the run
  } stroemung;
};
extern Laufzustand laufzustand;

void lauf_beginnen();

}  // namespace korvex
