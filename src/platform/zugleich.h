// Two pieces of work at once for libraries that cannot stand two threads: one of them runs in a copy of the process.
//
//   GemeinsamerSpeicher folge(8000);
//   zugleich([&] { ordnen(links, folge.anfang); }, [&] { ordnen(rechts, folge.anfang + 4000); });
//
// Of what the copy does, only what it writes into shared memory remains. On a single core, or when the system grants no
// copy, the one follows the other.
#pragma once

#include <functional>

namespace korvex {

struct GemeinsamerSpeicher {
  char* anfang;  // null when there is none
  long long bytes;

  explicit GemeinsamerSpeicher(long long bytes);
  ~GemeinsamerSpeicher();
  GemeinsamerSpeicher(const GemeinsamerSpeicher&) = delete;
  GemeinsamerSpeicher& operator=(const GemeinsamerSpeicher&) = delete;
};

void zugleich(const std::function<void()>& in_der_kopie, const std::function<void()>& hier);

}  // namespace korvex
