#include "platform/datei.h"

#include <dirent.h>
#include <fcntl.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>

#include "platform/arbeitsspeicher.h"

namespace korvex {

namespace {

constexpr std::size_t puffergroesse = 1 << 20;

bool alles_schreiben(int nummer, const char* daten, std::size_t laenge) {
  while (laenge > 0) {
    const ssize_t n = write(nummer, daten, laenge);
    if (n < 0 && errno == EINTR) continue;
    if (n <= 0) return false;
    daten += n;
    laenge -= static_cast<std::size_t>(n);
  }
  return true;
}

void puffer_leeren(Ausgabedatei& datei) {
  if (!datei.fehler && !alles_schreiben(datei.nummer, datei.puffer.data(), datei.puffer.size())) datei.fehler = true;
  datei.puffer.clear();
}

void verwerfen(Ausgabedatei& datei) {
  if (datei.nummer < 0) return;
  close(datei.nummer);
  datei.nummer = -1;
  if (datei.neu != datei.pfad) unlink(datei.neu.c_str());
}

}  // namespace

bool datei_vorhanden(const std::string& pfad) {
  struct stat s;
  return stat(pfad.c_str(), &s) == 0;
}

long long dateigroesse(const std::string& pfad) {
  struct stat s;
  return stat(pfad.c_str(), &s) == 0 ? s.st_size : -1;
}

long long datei_aenderungszeit(const std::string& pfad) {
  struct stat s;
  return stat(pfad.c_str(), &s) == 0 ? s.st_mtime : 0;
}

bool datei_loeschen(const std::string& pfad) { return unlink(pfad.c_str()) == 0; }

bool datei_einlesen(const std::string& pfad, std::string& inhalt) {
  const int nummer = open(pfad.c_str(), O_RDONLY | O_CLOEXEC);
  if (nummer < 0) return false;
  struct stat s;
  inhalt.clear();
  if (fstat(nummer, &s) == 0 && S_ISREG(s.st_mode)) {
    inhalt.reserve(static_cast<std::size_t>(s.st_size) + 4097);  // with room for the last call, which finds the end
    grosse_seiten_wuenschen(inhalt.data(), static_cast<long long>(inhalt.capacity()));
  }
  ssize_t n;
  do {
    const std::size_t alt = inhalt.size();
    const std::size_t platz = std::max(inhalt.capacity() - alt, std::size_t{4096});
    inhalt.resize(alt + platz);
    n = read(nummer, inhalt.data() + alt, platz);
    inhalt.resize(alt + static_cast<std::size_t>(std::max<ssize_t>(n, 0)));
  } while (n > 0 || (n < 0 && errno == EINTR));
  close(nummer);
  return n == 0;
}

std::string arbeitsverzeichnis() {
  char text[PATH_MAX];
  return getcwd(text, sizeof text) ? text : ".";
}

std::string programmdatei() {
  char text[PATH_MAX];
  const ssize_t n = readlink("/proc/self/exe", text, sizeof text);
  return n > 0 ? std::string(text, static_cast<std::size_t>(n)) : std::string();
}

std::size_t endungspunkt(std::string_view pfad) {
  const std::size_t punkt = pfad.rfind('.');
  const std::size_t trenner = pfad.find_last_of("/\\");
  if (punkt == std::string_view::npos || (trenner != std::string_view::npos && punkt < trenner)) return std::string_view::npos;
  return punkt;
}

std::string datei_ohne_schreibweise(const std::string& pfad) {
  if (datei_vorhanden(pfad)) return pfad;
  const std::size_t trenner = pfad.rfind('/');
  const std::string ordner = trenner == std::string::npos ? "" : pfad.substr(0, trenner + 1);
  const std::string name = pfad.substr(ordner.size());
  std::string gefunden = pfad;
  if (DIR* d = opendir(ordner.empty() ? "." : ordner.c_str())) {
    while (const dirent* eintrag = readdir(d))
      if (strcasecmp(eintrag->d_name, name.c_str()) == 0) gefunden = ordner + eintrag->d_name;
    closedir(d);
  }
  return gefunden;
}

std::string pfad_neben_datei(const std::string& datei, std::string_view name) {
  std::string eigen(name);
  std::replace(eigen.begin(), eigen.end(), '\\', '/');
  const std::string pfad = datei_ohne_schreibweise(datei.substr(0, datei.find_last_of("/\\") + 1) + eigen);
  return !datei_vorhanden(pfad) && datei_vorhanden(eigen) ? eigen : pfad;
}

Ausgabedatei::~Ausgabedatei() { verwerfen(*this); }

bool datei_oeffnen(Ausgabedatei& datei, const std::string& pfad) {
  verwerfen(datei);
  datei.pfad = datei.neu = pfad;
  datei.fehler = false;
  datei.laenge = 0;
  datei.puffer.clear();
  struct stat s;
  const bool besteht = stat(pfad.c_str(), &s) == 0;
  if (!besteht || S_ISREG(s.st_mode)) {
    if (besteht)  // behind a link the file itself is replaced, not the link
      if (char* echt = realpath(pfad.c_str(), nullptr)) {
        datei.pfad = echt;
        std::free(echt);
      }
    datei.neu = datei.pfad + ".neu";
  }
  if (besteht && access(pfad.c_str(), W_OK) != 0) return false;
  datei.nummer = open(datei.neu.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, 0666);
  if (datei.nummer < 0) return false;
  if (besteht && datei.neu != datei.pfad && fchmod(datei.nummer, s.st_mode & 07777) != 0) datei.fehler = true;
  datei.puffer.reserve(puffergroesse);
  return true;
}

void datei_schreiben(Ausgabedatei& datei, const void* daten, std::size_t laenge) {
  if (datei.nummer < 0) {
    datei.fehler = true;
    return;
  }
  datei.laenge += static_cast<long long>(laenge);
  const char* von = static_cast<const char*>(daten);
  if (datei.puffer.size() + laenge > puffergroesse) puffer_leeren(datei);
  if (laenge >= puffergroesse) {
    if (!datei.fehler && !alles_schreiben(datei.nummer, von, laenge)) datei.fehler = true;
  } else {
    datei.puffer.insert(datei.puffer.end(), von, von + laenge);
  }
}

bool datei_schliessen(Ausgabedatei& datei) {
  if (datei.nummer < 0) return false;
  puffer_leeren(datei);
  const int nummer = datei.nummer;
  datei.nummer = -1;
  if (close(nummer) != 0) datei.fehler = true;
  if (datei.neu == datei.pfad) return !datei.fehler;
  if (!datei.fehler && std::rename(datei.neu.c_str(), datei.pfad.c_str()) == 0) return true;
  unlink(datei.neu.c_str());
  return false;
}

}  // namespace korvex
