/*
 * Forks the process so that one function runs in the child while the other runs here, then waits;
 * the child's exit status decides whether its work is repeated here.
 */
#include "platform/zugleich.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "platform/faeden.h"
#include "platform/prozess.h"

namespace korvex {

GemeinsamerSpeicher::GemeinsamerSpeicher(long long bytes_) : bytes(bytes_) {
  void* p = mmap(nullptr, static_cast<std::size_t>(bytes), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  anfang = p == MAP_FAILED ? nullptr : static_cast<char*>(p);
}

GemeinsamerSpeicher::~GemeinsamerSpeicher() {
  if (anfang) munmap(anfang, static_cast<std::size_t>(bytes));
}

void zugleich(const std::function<void()>& in_der_kopie, const std::function<void()>& hier) {
  const pid_t hier_laeuft = getpid(), kopie = faeden_anzahl() > 1 ? fork() : -1;
  if (kopie == 0) {
    mit_elternprozess_enden(hier_laeuft);
    in_der_kopie();
    _exit(0);
  }
  hier();
  // Stays 1 when there is no copy to wait for, so that in_der_kopie then runs here.
  int status = 1;
  while (kopie > 0 && waitpid(kopie, &status, 0) < 0 && errno == EINTR) continue;
  // Also after a copy that crashed: in_der_kopie must bear starting again over shared memory that
  // is half written.
  if (status != 0) in_der_kopie();
}

}  // namespace korvex
