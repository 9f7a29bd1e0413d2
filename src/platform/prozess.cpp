#include "platform/prozess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <sstream>
#include <utility>

#include "platform/datei.h"

namespace korvex {

namespace {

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
    if (enkel == 0) execvp(argv[0], argv.data());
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
    const int nichts = grenzen.stumm ? open("/dev/null", O_WRONLY) : -1;
    if (nichts >= 0) dup2(nichts, STDOUT_FILENO), dup2(nichts, STDERR_FILENO);
    const rlimit zeit = {static_cast<rlim_t>(grenzen.rechenzeit), static_cast<rlim_t>(grenzen.rechenzeit)};
    if (grenzen.rechenzeit > 0) setrlimit(RLIMIT_CPU, &zeit);
    execvp(argv[0], argv.data());
    _exit(127);
  }
  const int status = status_abwarten(kind);
  return status == 127 ? -1 : status;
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
