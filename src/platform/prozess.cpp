#include "platform/prozess.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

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

// The grandchild belongs to nobody, so it leaves no zombie. A pipe that closes at its exec tells whether that worked.
int prozess_starten(const std::vector<std::string>& argumente) {
  if (argumente.empty()) return -1;
  std::vector<char*> argv = argumentvektor(argumente);
  int rohr[2];
  if (pipe2(rohr, O_CLOEXEC) != 0) return -1;
  const pid_t kind = fork();
  if (kind == 0) {
    setsid();
    const pid_t enkel = fork();
    if (enkel > 0) _exit(0);
    if (enkel == 0) execvp(argv[0], argv.data());
    const char fehler = 1;
    [[maybe_unused]] ssize_t n = write(rohr[1], &fehler, 1);
    _exit(127);
  }
  close(rohr[1]);
  char fehler = 0;
  const ssize_t n = kind > 0 ? read(rohr[0], &fehler, 1) : 1;
  close(rohr[0]);
  if (kind > 0) status_abwarten(kind);
  return n == 0 ? 0 : -1;
}

int prozess_ausfuehren(const std::vector<std::string>& argumente) {
  if (argumente.empty()) return -1;
  std::vector<char*> argv = argumentvektor(argumente);
  const pid_t kind = fork();
  if (kind < 0) return -1;
  if (kind == 0) {
    execvp(argv[0], argv.data());
    _exit(127);
  }
  const int status = status_abwarten(kind);
  return status == 127 ? -1 : status;
}

}  // namespace korvex
