// Limits of the control groups that this process belongs to. A container is one, and the job of a queue is another inside it:
//
//   /sys/fs/cgroup/slurm/job_17     memory.max 4 GB
//   /sys/fs/cgroup/slurm            memory.max max, cpu.max 800000 100000
//   /sys/fs/cgroup
//
// The lowest limit on the way up counts.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// The folders of the groups, the innermost first. `zugehoerigkeit` is what /proc/self/cgroup says: "0::/slurm/job_17".
std::vector<std::string> kontrollgruppen(std::string_view zugehoerigkeit, const std::string& wurzel = "/sys/fs/cgroup");
std::vector<std::string> eigene_kontrollgruppen();

long long gruppenspeicher(const std::vector<std::string>& gruppen);  // bytes that they still grant, -1 = any number
int gruppenkerne(const std::vector<std::string>& gruppen);           // cores, 0 = any number

// A number from a file of the system, -1 when it holds none ("max") or does not exist.
long long zahl_aus_datei(const std::string& pfad, const char* muster);

}  // namespace korvex
