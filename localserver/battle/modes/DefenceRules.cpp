// A building must survive all waves of enemies. A wave begins when the previous one is destroyed, or has lasted too
// long.
#include "localserver/battle/modes/Mission.h"

#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kLongest = 75 * Battle::kFramesPerSecond, kPause = 5 * Battle::kFramesPerSecond;

class Defence {
public:
  explicit Defence(Battle& battle)
      : battle_(battle),
        mission_(battle,
                 [&](auto& rule, const auto& purposes) {
                   rule.athena.push_back({.targetGUID = battle.plan.target, .purpose = purposes});
                 }),
        waves_(battle),
        count_(battle.plan.level.waves) {}

  TSM_PVE_PROGRESS Progress() const {
    TSM_PVE_PROGRESS message;
    message.anthena.push_back({.cur = std::uint32_t(waves_.Count()), .total = std::uint32_t(count_)});
    return message;
  }

  void Step() {
    if (!battle_.Fighting()) return;
    const int now = battle_.Frame();
    if (!began_) began_ = now;
    if (!over_ && waves_.Over()) over_ = now;
    const bool last = waves_.Count() >= count_;
    const bool next = (over_ && now - over_ >= kPause) || now - began_ >= kLongest;
    if (next && !last) {
      waves_.Next(100 + battle_.plan.level.growth * waves_.Count());
      began_ = now;
      over_ = 0;
      battle_.ToAll(Progress());
      battle_.ToAll(TSM_NOTICE{.notice = "ID_Pve_WaveComes", .type = 1});
    }
    const bool held = battle_.FramesLeft() == 0 && !mission_.Target().dead;  // until the time was over
    mission_.Judge(
        held || (last && over_) ? 100 : std::uint32_t(waves_.Count() - (over_ ? 0 : 1)) * 100 / std::uint32_t(count_));
  }

private:
  Battle& battle_;
  Mission mission_;
  Waves waves_;
  const int count_;
  int began_ = 0, over_ = 0;  // frames in which the current wave came, and in which it was destroyed
};

}  // namespace

void DefenceRules(Battle& battle) {
  if (battle.plan.mode != EBattleMode::EBattleModePVEDefendAthena || !battle.plan.target) return;
  const auto defence = std::make_shared<Defence>(battle);
  battle.OnJoin([&battle, defence](Seat& newcomer) { battle.To(newcomer, defence->Progress()); });
  battle.EachFrame([defence] { defence->Step(); });
}
