/*
 * Exchanges texts and PNG pictures with other programs through the X11 selection CLIPBOARD. A copy
 * is only kept here and ownership claimed; the data moves when another program asks, which reaches
 * antworten through x11_ablage_ereignis. Contents above 2^18 bytes go by the INCR protocol, in
 * pieces that further property events call for, so the event loop has to pass these events on.
 * Reading goes the other way: holen asks the owner and waits, with a time limit, for the answer
 * and for each piece.
 */
#include <X11/Xatom.h>

#include <algorithm>

#include "platform/buchstaben.h"
#include "platform/fenster_x11.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

constexpr double geduld = 0.5;           // seconds that another program may take for its next answer
constexpr std::size_t stueck = 1 << 18;  // bytes that go at once; whatever is longer goes in pieces

// What was copied here, as long as no other program copies something.
struct Ablage {
  std::string inhalt;
  bool bild = false;
};
Ablage eigene;

// A long content on its way to another program, which asks for the next piece by deleting the last one.
struct Lieferung {
  // Has its own copy of the content, so that a delivery can finish even after something else has
  // been copied.
  Window ziel;
  Atom ort, typ;
  std::string inhalt;
  std::size_t gesendet = 0;
};
std::vector<Lieferung> lieferungen;

bool uebernehmen(Ablage neu) {
  X11* x = x11_verbinden();
  if (!x || !x->fenster[HAUPTFENSTER]) return false;
  // Stands before the claim, since requests may come as soon as this window is the owner.
  // XSetSelectionOwner doesn't report failure, so the owner is asked for afterwards.
  eigene = std::move(neu);
  XSetSelectionOwner(x->anzeige, x11_atom("CLIPBOARD"), x->fenster[HAUPTFENSTER], CurrentTime);
  return XGetSelectionOwner(x->anzeige, x11_atom("CLIPBOARD")) == x->fenster[HAUPTFENSTER];
}

std::vector<Atom> angebotene_arten() {
  if (eigene.bild) return {x11_atom("image/png")};
  return {x11_atom("UTF8_STRING"), XA_STRING, x11_atom("TEXT"), x11_atom("text/plain"), x11_atom("text/plain;charset=utf-8")};
}

void eigenschaft_setzen(Window ziel, Atom ort, Atom typ, const char* daten, std::size_t anzahl) {
  XChangeProperty(x11_verbinden()->anzeige, ziel, ort, typ, 8, PropModeReplace, reinterpret_cast<const unsigned char*>(daten),
                  static_cast<int>(anzahl));
}

// Older programs ask for Latin-1.
std::string als_latin1(std::string_view text) {
  std::string latin1;
  while (!text.empty()) {
    const unsigned b = buchstabe_lesen(text);
    // What Latin-1 lacks becomes a question mark.
    latin1 += b < 0x100 ? static_cast<char>(b) : '?';
  }
  return latin1;
}

std::string als_utf8(std::string_view latin1) {
  std::string text;
  // The values of Latin-1 are the first 256 of Unicode, so each byte is a character number
  // already.
  for (const unsigned char c : latin1) text += buchstabe_schreiben(c);
  return text;
}

void liefern(Window ziel, Atom ort, Atom typ) {
  X11& x = *x11_verbinden();
  std::string inhalt = typ == XA_STRING ? als_latin1(eigene.inhalt) : eigene.inhalt;
  if (inhalt.size() <= stueck) return eigenschaft_setzen(ziel, ort, typ, inhalt.data(), inhalt.size());
  const long groesse = static_cast<long>(inhalt.size());
  // Comes before the announcement, or the deletion that asks for the first piece could be missed.
  // 300000 bytes go as 262144, then 37856, then an empty piece.
  XSelectInput(x.anzeige, ziel, PropertyChangeMask);
  // Xlib takes data of format 32 as an array of long, whatever the size of a long is.
  XChangeProperty(x.anzeige, ziel, ort, x11_atom("INCR"), 32, PropModeReplace, reinterpret_cast<const unsigned char*>(&groesse),
                  1);
  // A new request for the same place replaces a delivery that was never finished.
  std::erase_if(lieferungen, [=](const Lieferung& l) { return l.ziel == ziel && l.ort == ort; });
  lieferungen.push_back({ziel, ort, typ, std::move(inhalt)});
}

// An empty piece ends it.
void weiter_liefern(const XPropertyEvent& e) {
  const auto l = std::find_if(lieferungen.begin(), lieferungen.end(),
                              [&e](const Lieferung& a) { return a.ziel == e.window && a.ort == e.atom; });
  // Our own writing of a piece raises an event here, too; only a deletion asks for more.
  if (l == lieferungen.end() || e.state != PropertyDelete) return;
  const std::size_t anzahl = std::min(stueck, l->inhalt.size() - l->gesendet);
  eigenschaft_setzen(l->ziel, l->ort, l->typ, l->inhalt.data() + l->gesendet, anzahl);
  l->gesendet += anzahl;
  if (anzahl == 0) lieferungen.erase(l);
}

void antworten(const XSelectionRequestEvent& frage) {
  X11& x = *x11_verbinden();
  XEvent antwort{};
  // The property None means a refusal and stays unless one of the branches below has delivered.
  antwort.xselection = {SelectionNotify, 0, True, x.anzeige, frage.requestor, frage.selection, frage.target, None, frage.time};
  // Old clients send no property; by convention the target's name then serves as one.
  const Atom ort = frage.property ? frage.property : frage.target;
  std::vector<Atom> arten = angebotene_arten();
  if (frage.target == x11_atom("TARGETS")) {
    arten.push_back(frage.target);
    XChangeProperty(x.anzeige, frage.requestor, ort, XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(arten.data()), static_cast<int>(arten.size()));
    antwort.xselection.property = ort;
  } else if (std::find(arten.begin(), arten.end(), frage.target) != arten.end()) {
    // TEXT leaves the encoding to the owner, so the answer carries the type that was really
    // chosen.
    liefern(frage.requestor, ort, frage.target == x11_atom("TEXT") ? x11_atom("UTF8_STRING") : frage.target);
    antwort.xselection.property = ort;
  }
  XSendEvent(x.anzeige, frage.requestor, False, 0, &antwort);
  XFlush(x.anzeige);
}

struct Erwartet {
  int typ;
  Window fenster;
  Atom eigenschaft;
};

// Xlib calls this while it searches the queue, so it must not call Xlib itself. Only new values
// count, as deleting a piece raises an event of its own.
Bool passt(Display*, XEvent* e, XPointer daten) {
  const Erwartet& w = *reinterpret_cast<Erwartet*>(daten);
  if (e->type != w.typ) return False;
  if (e->type == SelectionNotify) return e->xselection.requestor == w.fenster;
  return e->xproperty.window == w.fenster && e->xproperty.atom == w.eigenschaft && e->xproperty.state == PropertyNewValue;
}

// All other input stays in the queue meanwhile.
bool warten_auf(X11& x, Erwartet w, XEvent& e) {
  const double ende = uhr_sekunden() + geduld;
  // Events that don't fit wake the wait as well, so the time left is worked out anew in each
  // round.
  while (!XCheckIfEvent(x.anzeige, &e, passt, reinterpret_cast<XPointer>(&w))) {
    const double rest = ende - uhr_sekunden();
    if (rest <= 0) return false;
    x11_warten(rest);
  }
  return true;
}

// Reads the property, deletes it, which asks for the next piece, and returns its type.
Atom eigenschaft_nehmen(X11& x, Window fenster, Atom ort, std::string& text) {
  Atom typ = None;
  int format;
  unsigned long anzahl, rest;
  unsigned char* daten = nullptr;
  // Xlib counts this length in units of four bytes. The property is deleted only when it has been
  // read to its end.
  constexpr long alles = 0x1FFFFFFF;
  if (XGetWindowProperty(x.anzeige, fenster, ort, 0, alles, True, AnyPropertyType, &typ, &format, &anzahl, &rest, &daten))
    return None;
  // The announcement of an INCR transfer has format 32 and adds nothing to the text.
  if (format == 8) text.append(reinterpret_cast<const char*>(daten), anzahl);
  if (daten) XFree(daten);
  return typ;
}

enum Antwort { GEHOLT, ABGELEHNT, KEINE_ANTWORT };

Antwort holen(X11& x, Window fenster, Atom art, std::string& text) {
  const Atom ort = x11_atom("KORVEX_ABLAGE");
  XEvent e;
  XConvertSelection(x.anzeige, x11_atom("CLIPBOARD"), art, ort, fenster, CurrentTime);
  // Silence and refusal are kept apart: only after a refusal is it worth asking for another type.
  if (!warten_auf(x, {SelectionNotify, fenster, ort}, e)) return KEINE_ANTWORT;
  if (e.xselection.property == None) return ABGELEHNT;
  // The property's own arrival must not be taken for the first piece.
  while (XCheckTypedWindowEvent(x.anzeige, fenster, PropertyNotify, &e)) {
  }
  if (eigenschaft_nehmen(x, fenster, ort, text) != x11_atom("INCR")) return GEHOLT;
  text.clear();
  for (std::size_t vorher = 0;; vorher = text.size()) {  // a long text comes in pieces, an empty one ends it
    // The time limit starts anew with each piece, so a long text may take longer in all.
    if (!warten_auf(x, {PropertyNotify, fenster, ort}, e)) return KEINE_ANTWORT;
    eigenschaft_nehmen(x, fenster, ort, text);
    if (text.size() == vorher) return GEHOLT;
  }
}

}  // namespace

bool x11_text_setzen(const std::string& text) { return uebernehmen({text, false}); }
bool x11_bild_setzen(const std::string& png) { return uebernehmen({png, true}); }

bool x11_text_lesen(std::string& text) {
  X11* x = x11_verbinden();
  if (!x) return false;
  const Window besitzer = XGetSelectionOwner(x->anzeige, x11_atom("CLIPBOARD"));
  if (besitzer == None) return false;
  // Asking ourselves would fail: the request would stay in the queue while warten_auf waits for
  // its answer.
  if (besitzer == x->fenster[HAUPTFENSTER]) {
    if (!eigene.bild) text = eigene.inhalt;
    return !text.empty();
  }
  XSetWindowAttributes a{};
  // Without this mask the window gets no PropertyNotify, and the pieces of a long text would never
  // be noticed.
  a.event_mask = PropertyChangeMask;
  const Window fenster = XCreateWindow(x->anzeige, x->wurzel, -1, -1, 1, 1, 0, 0, InputOnly, nullptr, CWEventMask, &a);
  Antwort antwort = holen(*x, fenster, x11_atom("UTF8_STRING"), text);
  if (antwort == ABGELEHNT) {
    antwort = holen(*x, fenster, XA_STRING, text);
    text = als_utf8(text);
  }
  XDestroyWindow(x->anzeige, fenster);
  if (antwort != GEHOLT) text.clear();  // half of it is nothing
  return !text.empty();
}

// The manager of the desktop asks for what there is, and offers it from then on.
void x11_ablage_uebergeben() {
  X11& x = *x11_verbinden();
  const Window fenster = x.fenster[HAUPTFENSTER];
  const Atom verwalter = x11_atom("CLIPBOARD_MANAGER"), ort = x11_atom("KORVEX_ABLAGE");
  if (eigene.inhalt.empty() || XGetSelectionOwner(x.anzeige, verwalter) == None) return;
  const std::vector<Atom> arten = angebotene_arten();
  // Lists for the manager the types that it should save; it then asks for each like any other
  // program.
  XChangeProperty(x.anzeige, fenster, ort, XA_ATOM, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(arten.data()),
                  static_cast<int>(arten.size()));
  XConvertSelection(x.anzeige, verwalter, x11_atom("SAVE_TARGETS"), ort, fenster, CurrentTime);
  for (double ende = uhr_sekunden() + geduld; uhr_sekunden() < ende;) {
    // XPending also looks at events that have been read already, for which waiting on the
    // connection would be in vain.
    if (XPending(x.anzeige) == 0 && !x11_warten(ende - uhr_sekunden())) return;
    XEvent e;
    if (XPending(x.anzeige) == 0) continue;
    XNextEvent(x.anzeige, &e);
    // The manager's answer comes when it is done. Input that has nothing to do with the clipboard
    // is dropped in this loop.
    if (e.type == SelectionNotify && e.xselection.selection == verwalter) return;
    if (x11_ablage_ereignis(e)) ende = uhr_sekunden() + geduld;  // it is still at it
  }
}

bool x11_ablage_ereignis(const XEvent& e) {
  // Another program has copied something, so ours is no longer offered.
  if (e.type == SelectionClear) eigene = {};
  if (e.type == SelectionRequest) antworten(e.xselectionrequest);
  if (e.type == PropertyNotify) weiter_liefern(e.xproperty);
  return e.type == SelectionClear || e.type == SelectionRequest || e.type == SelectionNotify || e.type == PropertyNotify;
}

}  // namespace korvex
