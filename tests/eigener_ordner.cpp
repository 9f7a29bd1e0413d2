// Belongs to every test program: its temporary files have a folder of their own, so that several may run at once.
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

char muster[4096];  // a test may change the variable

// Before the first static of a test asks for a path.
[[gnu::constructor(200)]] void ordner_anlegen() {
  const char* darueber = std::getenv("TMPDIR");
  std::snprintf(muster, sizeof muster, "%s/korvex_test_XXXXXX", darueber ? darueber : "/tmp");
  if (!mkdtemp(muster)) std::perror(muster), std::_Exit(1);
  setenv("TMPDIR", muster, 1);
}

struct Aufraeumen {
  ~Aufraeumen() {
    std::error_code fehler;
    std::filesystem::remove_all(muster, fehler);
  }
} aufraeumen;

}  // namespace
