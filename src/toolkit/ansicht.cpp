#include "toolkit/ansicht.h"
#include "toolkit/tooltip.h"

#include <cstdio>
#include <utility>

#include "platform/dialoge.h"
#include "platform/fenster.h"
#include "toolkit/eingabe.h"
#include "toolkit/opengl.h"
#include "toolkit/pixmap.h"
#include "toolkit/routing.h"
#include "toolkit/tastatur.h"
#include "toolkit/zeichnen.h"

namespace korvex {

Rueckrufe kwRueckrufe;

namespace {

// Sizes that the application gives are those of a window with its frame.
constexpr int rahmenbreite = 20, rahmenhoehe = 50;
constexpr Elementart viewart = {.typ = KW_VIEW};

std::string fenstertitel = "KORVEX";
long long partner = 0;
int taktend = 0;  // the application's first clock runs

void groesse_uebernehmen(int breite, int hoehe) {
  Element& wurzel = element(kw.startelement);
  wurzel.breite = breite;
  wurzel.hoehe = hoehe;
}

void anordnen(int typ) {
  for (int n = 1; n <= kwElementanzahl_lesen(); ++n)
    if (element(n).typ == typ && element(n).art->anordnen) element(n).art->anordnen(n);
}

void erzeugt() {
  groesse_uebernehmen(schirm().breite, schirm().hoehe);
  for (const int typ : {KW_TREEVIEW, KW_CONTAINER, KW_MENUBAR}) anordnen(typ);  // what stands in others comes first
  kwOpenGL_initialisieren();
}

// An event for the widgets. Others may come while it waits for the answer to a message: they find the numbers unchanged.
int laufende = 0;
struct Ereignisrahmen {
  Ereignisrahmen() {
    if (laufende++ == 0) kwElementfeld_aufraeumen();
  }
  ~Ereignisrahmen() {
    kwDecke_zeichnen();
    --laufende;
  }
};

void groesse(int breite, int hoehe) {
  const Ereignisrahmen r;
  groesse_uebernehmen(breite, hoehe);
  kwFenstergroesse_anpassen();
  kwView_Update();
}

void maus(int x, int y, int code, int unten) {
  const Ereignisrahmen r;
  kwWindowsMausevent(x, y, code, unten);
}

void taste(int taste, int unten) {
  const Ereignisrahmen r;
  kwWindowsKeyevent(taste, unten);
}

// An entry knows keys and its own layout. It is given the key and the modifier that mean this letter there; a letter that no
// key of it gives is typed as it is.
void zeichen(unsigned zeichen, int unten) {
  const Ereignisrahmen r;
  int ersatz, umschaltung;
  const bool entry = kwElementtyp_lesen(kw.fokus) == KW_ENTRY;
  if (zeichen > '~' || !taste_zuordnen(static_cast<char>(zeichen), &ersatz, &umschaltung)) {
    if (entry && unten) kwEntry_Buchstabe_einfuegen(kw.fokus, zeichen);
    return;
  }
  if (!entry) return kwWindowsKeyevent(ersatz, unten);
  const int gehalten = std::exchange(kw.shifttaste, umschaltung);
  kwWindowsKeyevent(ersatz, unten);
  kw.shifttaste = gehalten;
}

void uhr(int id) {
  const Ereignisrahmen r;
  if (id == tooltipuhr) return kwTooltip_anzeigen();
  if (id == blinkuhr) return kwEntry_blinken(0);
  if (id == bilduhr) {  // the 3D view has shown a hasty frame and wants to follow it up
    zeitgeber_stoppen(bilduhr);
    return kwOpenGL_zeichnen(kw.openglfenster);
  }
  kwRueckrufe.kwUserTimer(id);
}

void ansicht_erneuern() {
  if (!kw.openglfenster) return;
  const Ereignisrahmen r;
  kwRueckrufe.kwUserOpenGL_zeichnen(0);
}

void fragen_oder_enden(void (*fragen)()) {
  const Ereignisrahmen r;
  fragen ? fragen() : kwView_beenden();
}
void schliessen() { fragen_oder_enden(kwRueckrufe.kwUserSchliessen); }
void unterbrochen() { fragen_oder_enden(kwRueckrufe.kwUserUnterbrochen); }

void verloren() {
  kw.openglfenster = 0;  // nothing can be drawn
  kwRueckrufe.kwUserAnzeige_verloren();
}

}  // namespace

int kwView_initialisieren(std::string_view name, int breite, int hoehe) {
  if (kw.startelement == 0) {
    kwElemente_zuruecksetzen();
    kwView_StandardPixmap_erzeugen();
  }
  const int n = kwElement_einfuegen(viewart, name, 0);
  kwElementposition_schreiben(n, 0, 0, breite, hoehe);
  return kw.startelement = n;
}

void kwView_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_VIEW, name, rot, gruen, blau);
}

void kwView_Randabstand_setzen(std::string_view name, int abstand) {
  if (Element* e = kwElement_suchen(KW_VIEW, name)) e->wort[RANDABSTAND] = abstand;
}

void kwView_lesen(int n, char* name, int* x, int* y, int* breite, int* hoehe) {
  kwElementposition_lesen(n, x, y, breite, hoehe);
  kwText_ausgeben(element(n).name, name);
}

int kwView_starten(long long elternfenster) {
  if (kw.startelement == 0) return -1;
  const Element& wurzel = element(kw.startelement);
  const Fensterrufe rufe = {erzeugt, groesse, maus, taste, zeichen, uhr, ansicht_erneuern, schliessen, verloren, unterbrochen};
  partner = elternfenster;
  if (!fenster_oeffnen(fenstertitel, wurzel.breite - rahmenbreite, wurzel.hoehe - rahmenhoehe, partner, "KORVEX_30.ico", rufe)) {
    const std::string mit = partner ? " mit Parentfenster " + std::to_string(partner) : "";
    const std::string text = "CreateWindowEx" + mit + " fehlgeschlagen: " + fensterfehler();
    std::fprintf(stderr, "%s\n", text.c_str());
    if (partner) meldung_ohne_fenster("KORVEX", text);  // nobody reads the error output of a program that a partner starts
    return -1;
  }
  return fenster_schleife();
}

void kwView_beenden() { fenster_beenden(0); }

void kwView_anzeigen() {
  kwDecke_zeichnen();
  schirm_auffrischen();
}

void kwView_Fenstertitel_setzen(std::string_view titel) {
  fenstertitel = titel;
  fenster_titel(fenstertitel);
}

int kwKindfenster() { return partner != 0; }

void kwFenstergroesse_anpassen() {
  kwPopup_schliessen();
  anordnen(KW_MENUBAR);
  kwOpenGL_anpassen();
}

void kwView_zuruecksetzen() {
  fenster_beenden(0);
  kwElemente_zuruecksetzen();
  kwRueckrufe = {};
  fenstertitel = "KORVEX";
  partner = taktend = 0;
}

int kwTimer(int millisekunden) {
  taktend ? kwTimer_stoppen(KW_ANIMATION) : kwTimer_starten(KW_ANIMATION, millisekunden);
  return 0;
}

void kwTimer_starten(int id, int millisekunden) {
  if (id == KW_ANIMATION) taktend = 1;
  zeitgeber_starten(id, millisekunden);
}

void kwTimer_stoppen(int id) {
  if (id == KW_ANIMATION) taktend = 0;
  zeitgeber_stoppen(id);
}

}  // namespace korvex
