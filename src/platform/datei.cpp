#include "platform/datei.h"

#include <dirent.h>
#include <fcntl.h>
#include <strings.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <filesystem>
#include <utility>

#include "platform/uhr.h"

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

// Some quotas show only here, and after a power cut the name would stand for an empty file. Devices have nothing to do.
bool auf_den_datentraeger(int nummer) { return fsync(nummer) == 0 || errno == EINVAL; }

void puffer_leeren(Ausgabedatei& datei) {
  if (!datei.fehler && !alles_schreiben(datei.nummer, datei.puffer.data(), datei.puffer.size())) datei.fehler = true;
  datei.puffer.clear();
}

// While it is still locked: afterwards the name may be that of another writer.
void verwerfen(Ausgabedatei& datei) {
  if (datei.nummer < 0) return;
  if (datei.neu != datei.pfad) unlink(datei.neu.c_str());
  close(std::exchange(datei.nummer, -1));
}

// Opened and locked, the name may mean another file by then: the writer before has just given his the final one.
bool noch_unter_diesem_namen(int nummer, const std::string& name) {
  struct stat offen, benannt;
  return fstat(nummer, &offen) == 0 && stat(name.c_str(), &benannt) == 0 && offen.st_dev == benannt.st_dev &&
         offen.st_ino == benannt.st_ino;
}

// A lock of the open file and not of the process: the log is opened and closed again for each of its lines. It ends with the
// process, however that ends. Where the file system has none, everybody may write. Who only asks holds it for a moment.
bool sperren(int nummer) {
  for (int versuch = 0; versuch < 3; ++versuch) {
    if (versuch > 0) warten(0.001);
    if (flock(nummer, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
  }
  return false;
}

bool sperren_und_leeren(Ausgabedatei& datei, int schalter) {
  datei.vergeben = false;
  do {
    if (datei.nummer >= 0) close(datei.nummer);
    datei.nummer = open(datei.neu.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | schalter, 0666);
    struct stat s;
    if (datei.nummer < 0 || fstat(datei.nummer, &s) != 0) return false;
    if (!S_ISREG(s.st_mode)) return true;
    datei.vergeben = !sperren(datei.nummer);
    if (datei.vergeben) {
      close(std::exchange(datei.nummer, -1));
      return false;
    }
  } while (!noch_unter_diesem_namen(datei.nummer, datei.neu));
  datei.fehler = ftruncate(datei.nummer, 0) != 0;
  return true;
}

std::string zwischenname(const std::string& pfad, int nummer) {
  const std::size_t name = pfad.rfind('/') + 1;  // 0 without a folder
  return pfad.substr(0, name) + "." + pfad.substr(name) + ".korvex" + std::to_string(nummer);
}

void vorbereiten(Ausgabedatei& datei, const std::string& pfad) {
  verwerfen(datei);
  datei.pfad = datei.neu = pfad;
  datei.fehler = false;
  datei.laenge = 0;
  datei.puffer.clear();
  datei.puffer.reserve(puffergroesse);
}

// Who may read and write the old file may do so with the new one, also where it belongs to a team. On a network drive all files
// may be somebody else's, whose rights nobody can change and nobody has to.
bool wie_bisher_zugaenglich(int nummer, const struct stat& alt) {
  [[maybe_unused]] const int egal =
      fchown(nummer, static_cast<uid_t>(-1), alt.st_gid);  // before the rights, which it may take away
  if (fchmod(nummer, alt.st_mode & 07777) == 0) return true;
  struct stat neu;
  return fstat(nummer, &neu) == 0 && neu.st_mode == alt.st_mode && neu.st_uid == alt.st_uid;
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

Dateistand datei_stand(const std::string& pfad) {
  struct stat s;
  if (stat(pfad.c_str(), &s) != 0) return {};
  return {s.st_ino, s.st_size, s.st_mtim.tv_sec * 1'000'000'000ll + s.st_mtim.tv_nsec};
}

bool datei_loeschen(const std::string& pfad) { return unlink(pfad.c_str()) == 0; }

bool datei_einlesen(const std::string& pfad, std::string& inhalt) {
  const int nummer = open(pfad.c_str(), O_RDONLY | O_CLOEXEC);
  if (nummer < 0) return false;
  struct stat s;
  inhalt.clear();
  if (fstat(nummer, &s) != 0 || S_ISCHR(s.st_mode)) {  // "/dev/zero" never ends
    close(nummer);
    return false;
  }
  if (S_ISREG(s.st_mode))
    inhalt.reserve(static_cast<std::size_t>(s.st_size) + 4097);  // with room for the last call, which finds the end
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

std::string datei_hinter_link(const std::string& pfad) {
  constexpr int meiste_links = 40;  // the system follows no more
  std::string name = pfad;
  char ziel[PATH_MAX];
  for (int i = 0; i < meiste_links; ++i) {
    const ssize_t n = readlink(name.c_str(), ziel, sizeof ziel);
    if (n <= 0) return name;
    const std::string ordner = *ziel == '/' ? "" : name.substr(0, name.rfind('/') + 1);
    name = ordner + std::string(ziel, static_cast<std::size_t>(n));
  }
  return pfad;
}

bool gleiche_datei(const std::string& a, const std::string& b) {
  std::error_code fehlt;
  return a == b || std::filesystem::equivalent(a, b, fehlt);
}

Ausgabedatei::~Ausgabedatei() { verwerfen(*this); }

bool datei_oeffnen(Ausgabedatei& datei, const std::string& pfad) {
  constexpr int namen = 100;
  vorbereiten(datei, pfad);
  struct stat s;
  const bool besteht = stat(pfad.c_str(), &s) == 0;
  if (besteht && access(pfad.c_str(), W_OK) != 0) return false;
  const bool geraet = besteht && !S_ISREG(s.st_mode);
  if (geraet) return sperren_und_leeren(datei, O_NOFOLLOW);

  datei.pfad = datei_hinter_link(pfad);  // the file itself is replaced, not the link
  for (int nummer = 1; nummer <= namen; ++nummer) {
    datei.neu = zwischenname(datei.pfad, nummer);
    if (sperren_und_leeren(datei, O_NOFOLLOW)) {  // also what a killed program has left
      if (!besteht || wie_bisher_zugaenglich(datei.nummer, s)) return true;
      verwerfen(datei);  // left by somebody else
      continue;
    }
    struct stat rest;
    if (!datei.vergeben && lstat(datei.neu.c_str(), &rest) != 0) return false;  // the folder takes no file
  }
  return false;
}

bool datei_an_ort_oeffnen(Ausgabedatei& datei, const std::string& pfad) {
  vorbereiten(datei, pfad);
  return sperren_und_leeren(datei, O_APPEND);
}

bool datei_noch_da(const Ausgabedatei& datei) { return datei.nummer >= 0 && noch_unter_diesem_namen(datei.nummer, datei.neu); }

bool datei_wird_geschrieben(const std::string& pfad) {
  const int nummer = open(pfad.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
  if (nummer < 0) return false;
  const bool gesperrt = flock(nummer, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK;
  close(nummer);
  return gesperrt;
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
  if (!auf_den_datentraeger(datei.nummer)) datei.fehler = true;
  if (datei.neu != datei.pfad && !datei.fehler) datei.fehler = std::rename(datei.neu.c_str(), datei.pfad.c_str()) != 0;
  if (datei.fehler) {
    verwerfen(datei);
    return false;
  }
  return close(std::exchange(datei.nummer, -1)) == 0;
}

bool datei_sichern(const std::string& pfad) {
  const int nummer = open(pfad.c_str(), O_RDONLY | O_CLOEXEC);
  if (nummer < 0) return false;
  const bool gesichert = auf_den_datentraeger(nummer);
  close(nummer);
  return gesichert;
}

}  // namespace korvex
