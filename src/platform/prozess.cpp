#include "platform/prozess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <initializer_list>
#include <sstream>
#include <utility>

#include "platform/datei.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

// The child neither reads nor writes what belongs to its parent.
void anschluesse_abtrennen(std::initializer_list<int> anschluesse) {
  const int nichts = open("/dev/null", O_RDWR);
  for (const int anschluss : anschluesse)
    if (nichts >= 0) dup2(nichts, anschluss);
  if (nichts > STDERR_FILENO) close(nichts);
}

std::vector<char*> argumentvektor(const std::vector<std::string>& argumente) {
  std::vector<char*> argv;
  for (const std::string& a : argumente) argv.push_back(const_cast<char*>(a.c_str()));
  argv.push_back(nullptr);
  return argv;
}

int status_abwarten(pid_t kind) {
  int status = 0;
  while (waitpid(kind, &status, 0) < 0)
    if (errno != EINTR) return -1;
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void (*letztes)() = nullptr;

void abbrechen(int signal) {
  static std::atomic_flag begonnen;
  if (begonnen.test_and_set()) return;  // a terminal that closes says it twice
  if (letztes) letztes();
  std::signal(signal, SIG_DFL);
  raise(signal);  // comes when this function is over
}

// Moves at most what fits into a pipe at a time.
template <class Zeiger, class Aufruf>
bool uebertragen(Aufruf aufruf, int ende, Zeiger daten, long long bytes) {
  while (bytes > 0) {
    const ssize_t n = aufruf(ende, daten, static_cast<std::size_t>(bytes));
    if (n < 0 && errno == EINTR) continue;
    if (n <= 0) return false;
    daten += n;
    bytes -= n;
  }
  return true;
}

}  // namespace

// The grandchild belongs to nobody, so it leaves no zombie. The pipe brings its number, and a 0 when its exec failed; it
// closes when both have gone their way.
int prozess_starten(const std::vector<std::string>& argumente, int* prozess) {
  if (prozess) *prozess = -1;
  if (argumente.empty()) return -1;
  std::vector<char*> argv = argumentvektor(argumente);
  int rohr[2];
  if (pipe2(rohr, O_CLOEXEC) != 0) return -1;
  const auto melden = [&rohr](pid_t nummer) { return write(rohr[1], &nummer, sizeof nummer) == sizeof nummer; };
  const pid_t kind = fork();
  if (kind == 0) {
    setsid();
    const pid_t enkel = fork();
    if (enkel > 0) _exit(melden(enkel) ? 0 : 127);
    if (enkel == 0) {
      anschluesse_abtrennen({STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO});
      execvp(argv[0], argv.data());
    }
    melden(0);
    _exit(127);
  }
  close(rohr[1]);
  bool gestartet = kind > 0;
  pid_t enkel = -1;
  for (pid_t nummer; kind > 0 && read(rohr[0], &nummer, sizeof nummer) == sizeof nummer;)
    nummer ? enkel = nummer : gestartet = false;
  close(rohr[0]);
  if (kind > 0) status_abwarten(kind);
  if (!gestartet || enkel < 0) return -1;
  if (prozess) *prozess = static_cast<int>(syscall(SYS_pidfd_open, enkel, 0));  // unlike the number it is never used again
  return 0;
}

bool prozess_laeuft(int& prozess) {
  if (prozess < 0) return false;
  pollfd ende{prozess, POLLIN, 0};
  if (poll(&ende, 1, 0) != 1) return true;
  close(std::exchange(prozess, -1));
  return false;
}

int prozess_ausfuehren(const std::vector<std::string>& argumente, const Prozessgrenzen& grenzen) {
  if (argumente.empty()) return -1;
  std::vector<char*> argv = argumentvektor(argumente);
  const pid_t kind = fork();
  if (kind < 0) return -1;
  if (kind == 0) {
    if (grenzen.stumm) anschluesse_abtrennen({STDOUT_FILENO, STDERR_FILENO});
    const rlimit zeit = {static_cast<rlim_t>(grenzen.rechenzeit), static_cast<rlim_t>(grenzen.rechenzeit)};
    if (grenzen.rechenzeit > 0) setrlimit(RLIMIT_CPU, &zeit);
    execvp(argv[0], argv.data());
    _exit(127);
  }
  const int status = status_abwarten(kind);
  return status == 127 ? -1 : status;
}

int prozess_befragen(const std::vector<std::string>& argumente, std::string& antwort) {
  antwort.clear();
  Rohr rohr;
  if (argumente.empty() || !rohr_anlegen(rohr)) return -1;
  std::vector<char*> argv = argumentvektor(argumente);
  const pid_t kind = fork();
  if (kind == 0) {
    anschluesse_abtrennen({STDIN_FILENO, STDERR_FILENO});
    dup2(rohr.schreiben, STDOUT_FILENO);
    execvp(argv[0], argv.data());
    _exit(127);
  }
  rohr_schliessen(rohr.schreiben);
  for (char c; kind > 0 && rohr_lesen(rohr.lesen, &c, 1);) antwort += c;
  rohr_schliessen(rohr.lesen);
  const int status = kind > 0 ? status_abwarten(kind) : -1;
  return status == 127 ? -1 : status;
}

void signal_abfangen(int signal, void (*tun)(int)) {
  struct sigaction vorher, neu{};
  if (sigaction(signal, nullptr, &vorher) == 0 && vorher.sa_handler == SIG_IGN) return;
  neu.sa_handler = tun;
  neu.sa_flags = SA_RESTART;
  sigaction(signal, &neu, nullptr);
}

void bei_abbruch(void (*tun)()) {
  letztes = tun;
  for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGXCPU}) signal_abfangen(signal, abbrechen);
}

void mit_elternprozess_enden(int elternprozess) {
  letztes = nullptr;  // its parent says it
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  if (getppid() != elternprozess) _exit(1);  // it was quicker
}

// Its log and its console are those of the parent: only errors of the system itself may still be seen.
int kindprozess_starten(const std::vector<std::string>& argumente, const std::vector<int>& offene) {
  std::vector<char*> argv = argumentvektor(argumente);
  Rohr misslungen;
  if (argumente.empty() || !rohr_anlegen(misslungen)) return -1;
  const int eltern = getpid();
  const pid_t kind = fork();
  if (kind == 0) {
    mit_elternprozess_enden(eltern);
    anschluesse_abtrennen({STDIN_FILENO, STDOUT_FILENO});
    close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
    for (const int ende : offene) fcntl(ende, F_SETFD, 0);
    execv(argv[0], argv.data());
    rohr_schreiben(misslungen.schreiben, "", 1);
    _exit(127);
  }
  rohr_schliessen(misslungen.schreiben);
  char antwort;
  const bool gestartet = kind > 0 && !rohr_lesen(misslungen.lesen, &antwort, 1);
  rohr_schliessen(misslungen.lesen);
  if (kind > 0 && !gestartet) status_abwarten(kind);
  return gestartet ? kind : -1;
}

int kindprozess_abwarten(int kind, double sekunden) {
  const double ende = uhr_sekunden() + sekunden;
  for (int status = 0;; warten(0.002)) {
    const pid_t n = waitpid(kind, &status, WNOHANG);
    if (n == kind) return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
    if (n < 0 && errno != EINTR) return 0;  // no child of this process any more
    if (uhr_sekunden() > ende) return laeuft_noch;
  }
}

void kindprozess_toeten(int kind) {
  kill(kind, SIGKILL);
  status_abwarten(kind);
}

bool rohr_anlegen(Rohr& rohr) {
  int enden[2];
  if (pipe2(enden, O_CLOEXEC) != 0) return false;
  rohr = {enden[0], enden[1]};
  return true;
}

// Twice as fast, where the system grants it. Every user has only some dozens of these.
void rohr_weiten(const Rohr& rohr) { fcntl(rohr.schreiben, F_SETPIPE_SZ, 1 << 20); }

void rohr_schliessen(int& ende) {
  if (ende >= 0) close(std::exchange(ende, -1));
}

bool ist_rohr(int ende) {
  struct stat art;
  return fstat(ende, &art) == 0 && S_ISFIFO(art.st_mode);
}

void rohrbruch_ueberleben() { std::signal(SIGPIPE, SIG_IGN); }

bool rohr_lesen(int ende, void* daten, long long bytes) { return uebertragen(read, ende, static_cast<char*>(daten), bytes); }
bool rohr_schreiben(int ende, const void* daten, long long bytes) {
  return uebertragen(write, ende, static_cast<const char*>(daten), bytes);
}

std::string programm_suchen(const std::string& name) {
  const std::string eigenes = programmdatei(), mitgeliefertes = eigenes.substr(0, eigenes.rfind('/')) + "/EXTERN/" + name;
  if (datei_vorhanden(mitgeliefertes)) return mitgeliefertes;
  const char* suchpfad = std::getenv("PATH");
  std::istringstream ordner(suchpfad ? suchpfad : "");
  for (std::string pfad; std::getline(ordner, pfad, ':');)
    if (const std::string programm = pfad + "/" + name; !pfad.empty() && access(programm.c_str(), X_OK) == 0) return programm;
  return "";
}

}  // namespace korvex
