// What does a modified game gain in battles? Each cheat is tried by a whole game against honest ones, and compared with
// the same battle without it:
//
//   attack_cheats                 everything that follows
//   attack_cheats TEXT            the cheats with this text in their name
//   attack_cheats fields [ONLY]   each field of each message, changed by the program itself: see cheats/fields.h
//   attack_cheats moments         each message at the wrong moment, and about the wrong vehicle: see cheats/moments.h
//
// The cheats are in tools/attacks/cheats, a file for each subject.
#include "tools/attacks/RealTime.h"
#include "tools/attacks/cheats/Cheat.h"
#include "tools/attacks/cheats/fields.h"
#include "tools/attacks/cheats/moments.h"

#include <algorithm>
#include <cstdio>

namespace {

double Try(const Cheat& cheat, bool lies) {
  Fight fight(cheat.battle, lies ? cheat.lie : Fight::Lie());
  if (cheat.begin) cheat.begin(fight);
  fight.begun = true;
  for (const double end = Clock::Now() + cheat.seconds; Clock::Now() < end;) {
    if (lies && cheat.step) cheat.step(fight);
    fight.rig.Step();
  }
  return cheat.measure(fight);
}

}  // namespace

int main(int count, char** texts) {
  const std::string_view only = count > 1 ? texts[1] : "";
  if (only == "fields") std::_Exit(TryFields(count > 2 ? texts[2] : "") > 0);
  if (only == "moments") std::_Exit(TryMoments() > 0);
  int tried = 0, worth = 0;
  for (const auto all : {ComputerCheats, ContactCheats, ModeCheats, MovementCheats, WeaponCheats})
    for (const Cheat& cheat : all()) {
      if (cheat.name.find(only) == cheat.name.npos) continue;
      const double start = RealTime(), honest = cheat.honest ? *cheat.honest : Try(cheat, false),
                   lying = Try(cheat, true);
      const bool gains = lying > honest + cheat.most;
      std::printf("%-8s %8.1f instead of %8.1f %s: %s (%.1f s)\n", gains ? "GAINS" : "nothing", lying, honest,
                  std::string(cheat.gain).c_str(), std::string(cheat.name).c_str(), RealTime() - start);
      std::fflush(stdout);
      ++tried;
      worth += gains;
    }
  const int fields = count == 1 ? TryFields("") + TryMoments() : 0;
  std::printf("%d of %d cheats and %d changed messages bring more than an honest player has\n", worth, tried, fields);
  std::fflush(stdout);
  std::_Exit(worth + fields > 0);
}
