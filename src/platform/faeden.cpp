#include "platform/faeden.h"

#include <pthread.h>
#include <sched.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

#include "platform/arbeitsspeicher.h"
#include "platform/kontrollgruppe.h"

namespace korvex {

namespace {

thread_local bool in_aufgabe = false;
int gewaehlt = 0;

// Threads that sleep between the calls. They live until the process ends, so that it may end from any of them.
struct Mannschaft {
  std::mutex sperre;
  std::condition_variable auftrag, fertig;
  const std::function<void(int, int)>* f = nullptr;
  int anzahl = 0, mitglieder = 0, beteiligt = 0, aktiv = 0;
  bool offen = false;  // whoever wakes up after the last task is done is not waited for
  long long runde = 0;
  std::atomic<int> naechste{0};
};

// A copy of the process has none of its threads, and gets a team of its own when it asks for one. Until then it may not take
// memory: another thread may have held the lock of the allocator as the copy was made, and nobody gives it back there.
Mannschaft* vorhandene = nullptr;
Mannschaft& mannschaft() {
  static const bool einmal = [] {
    pthread_atfork(nullptr, nullptr, [] { vorhandene = nullptr; });
    vorhandene = new Mannschaft;
    return true;
  }();
  static_cast<void>(einmal);
  if (!vorhandene) vorhandene = new Mannschaft;  // in a copy, which has one thread
  return *vorhandene;
}

void arbeiten(Mannschaft& m, int faden);

// As many as the system grants: those that there are do the work.
void verstaerken(Mannschaft& m, int mitglieder) {
  try {
    for (; m.mitglieder < mitglieder; ++m.mitglieder) std::thread(arbeiten, std::ref(m), m.mitglieder + 1).detach();
  } catch (const std::system_error&) {
  }
}

void abarbeiten(Mannschaft& m, int faden) {
  in_aufgabe = true;
  for (int i; (i = m.naechste.fetch_add(1, std::memory_order_relaxed)) < m.anzahl;) (*m.f)(i, faden);
  in_aufgabe = false;
}

void arbeiten(Mannschaft& m, int faden) {
  std::unique_lock schloss(m.sperre);
  for (long long erledigt = 0;;) {
    m.auftrag.wait(schloss, [&] { return m.runde != erledigt; });
    erledigt = m.runde;
    if (faden >= m.beteiligt || !m.offen) continue;
    ++m.aktiv;
    schloss.unlock();
    abarbeiten(m, faden);
    schloss.lock();
    if (--m.aktiv == 0) m.fertig.notify_one();
  }
}

}  // namespace

int kerne_verfuegbar() {
  static const int kerne = [] {
    cpu_set_t menge;
    const int zugeteilt = sched_getaffinity(0, sizeof menge, &menge) == 0 ? CPU_COUNT(&menge)
                                                                          : static_cast<int>(std::thread::hardware_concurrency());
    const int quote = gruppenkerne(eigene_kontrollgruppen());
    const long long adressen = freie_adressen() / 2 / adressen_je_faden;  // the other half is for the model
    return static_cast<int>(std::clamp<long long>(adressen, 1, quote > 0 ? std::min(quote, zugeteilt) : zugeteilt));
  }();
  return kerne;
}

void ohne_blas_faeden_beginnen(char** argumente) {
  constexpr const char* schalter = "OPENBLAS_NUM_THREADS";
  if (freie_adressen() == unbegrenzt || std::getenv(schalter)) return;
  setenv(schalter, "1", 1);
  execv("/proc/self/exe", argumente);  // returns only when it fails; then it has to do as it is
}

int faeden_anzahl() { return gewaehlt > 0 ? gewaehlt : kerne_verfuegbar(); }
void faeden_setzen(int n) { gewaehlt = n; }

Fadenzahl::Fadenzahl(int n) : vorher(gewaehlt) { gewaehlt = n; }
Fadenzahl::~Fadenzahl() { gewaehlt = vorher; }

void parallel_aufgaben(int anzahl, const std::function<void(int, int)>& f) {
  const int faeden = std::min(faeden_anzahl(), anzahl);
  if (faeden <= 1 || in_aufgabe) {
    for (int i = 0; i < anzahl; ++i) f(i, 0);
    return;
  }
  Mannschaft& m = mannschaft();
  {
    std::lock_guard schloss(m.sperre);
    verstaerken(m, faeden - 1);
    m.f = &f;
    m.anzahl = anzahl;
    m.naechste = 0;
    m.beteiligt = faeden;
    m.offen = true;
    ++m.runde;
  }
  m.auftrag.notify_all();
  abarbeiten(m, 0);
  std::unique_lock schloss(m.sperre);
  m.offen = false;
  m.fertig.wait(schloss, [&] { return m.aktiv == 0; });
}

void parallel_schleife(long long von, long long bis, long long stueck, const std::function<void(long long, long long)>& f) {
  if (bis < von) return;
  const long long anzahl = (bis - von) / stueck + 1;
  parallel_aufgaben(static_cast<int>(anzahl), [&](int i, int) {
    const long long anfang = von + i * stueck;
    f(anfang, std::min(anfang + stueck - 1, bis));
  });
}

}  // namespace korvex
