// Is anybody thrown back, stopped, or seen elsewhere for how they press their keys? Whole games play by themselves, as
// people do and no computer driver does (tests/rig/KeyPlayer.h), on a good line and on one of 150 ms.
//
//   bench_keys [battles] [processes]    104 battles in about a minute, three at a time: four of each kind, on each line
//   bench_keys only NUMBER [VEHICLE]    one of these battles, which is the same each time; it prints where the server
//                                       and the games have this vehicle, counted from 1, in every step
//
// For each kind and line it prints how far from their places others saw the vehicles, what was refused, and how often
// somebody was thrown back or seen to jerk. It fails if anything is worse than what slow lines explain
// (KeyBattle::Faults).
#include "tests/rig/KeyBattle.h"
#include "tests/rig/Processes.h"

#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <string_view>

namespace {

constexpr double kSeconds = 60;  // of each battle
constexpr int kKinds = std::size(kKeyKinds);

bool Play(int number, int trace) {
  UseTables();
  KeyBattle battle(number % kKinds, number / kKinds);
  battle.trace = trace;
  battle.Run(kSeconds);
  const Distances& others = battle.others;
  std::printf("%d\t%f\t%f\t%f\t%f\t%f\t%f\t%d\t%d\t%d\t%d\t%f\t%d\t%d\n", others.count, others.sum, others.worst,
              others.lasting, battle.server, battle.late, battle.jump, battle.thrown, battle.stopped, battle.shots,
              battle.Lost(), battle.driven, others.hops, others.jerks);
  const std::string faults = battle.Faults();
  if (!faults.empty()) std::printf("%s\n", faults.c_str());
  return faults.empty();
}

struct Sum {
  double count = 0, sum = 0, worst = 0, lasting = 0, server = 0, late = 0, jump = 0, thrown = 0, stopped = 0, shots = 0,
         lost = 0, driven = 0, hops = 0, jerks = 0;
  void Add(const std::string& line) {
    std::istringstream words(line);
    for (double* one : {&count, &sum, &worst, &lasting, &server, &late, &jump, &thrown, &stopped, &shots, &lost,
                        &driven, &hops, &jerks}) {
      double more = 0;
      words >> more;
      const bool highest = one == &worst || one == &lasting || one == &server || one == &late || one == &jump;
      *one = highest ? std::max(*one, more) : *one + more;
    }
  }
};

bool PlayAll(int battles, int processes) {
  Sum sums[kKinds][2];
  std::map<int, std::string> faults;
  RunEach(battles, processes, [&](int number, const std::vector<std::string>& lines, bool good) {
    if (!lines.empty()) sums[number % kKinds][number / kKinds % 2].Add(lines[0]);
    if (!good) faults[number] = lines.size() > 1 ? lines[1] : "it broke off";
  });
  std::printf("%-16s %-7s %8s %8s %8s %8s %8s %7s %8s %7s %7s %7s %6s %6s %6s\n", "", "line", "driven", "mean", "worst",
              "lasting", "server", "late", "jump", "thrown", "stopped", "shots", "lost", "hops", "jerks");
  for (int kind = 0; kind < kKinds; ++kind)
    for (const int slow : {0, 1}) {
      const Sum& of = sums[kind][slow];
      std::printf("%-16s %-7s %6.1fkm %7.2fm %7.1fm %7.1fm %7.1fm %6.1fs %7.1fm %7.0f %7.0f %7.0f %6.0f %6.0f %6.0f\n",
                  kKeyKinds[kind].name, slow ? "150 ms" : "good", of.driven / 1000, of.sum / std::max(1., of.count),
                  of.worst, of.lasting, of.server, of.late, of.jump, of.thrown, of.stopped, of.shots, of.lost, of.hops,
                  of.jerks);
    }
  for (const auto& [number, text] : faults)
    std::printf("battle %d, %s: %s\n", number, kKeyKinds[number % kKinds].name, text.c_str());
  std::printf("%zu of %d battles have faults\n", faults.size(), battles);
  return faults.empty() && battles > 0;
}

}  // namespace

int main(int count, char** words) {
  const auto number = [&](int i, int fallback) { return count > i ? std::atoi(words[i]) : fallback; };
  const bool good = count > 1 && std::string_view(words[1]) == "only" ? Play(number(2, 0), number(3, 0))
                                                                      : PlayAll(number(1, 8 * kKinds), number(2, 3));
  std::fflush(stdout);
  std::_Exit(!good);
}
