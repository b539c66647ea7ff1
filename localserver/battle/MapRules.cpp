// Fallen trees, and vehicles that are stuck.
#include "base/RateLimit.h"
#include "localserver/battle/Battle.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

void Battle::PutBack(Seat& stuck) {
  const auto& born = plan.BornOf(stuck.camp);
  if (home)
    MoveTo(stuck, home(stuck));
  else if (!born.empty())
    MoveTo(stuck,
           *std::ranges::min_element(born, {}, [&](const Place& place) { return Distance(place, stuck.place); }));
}

void MapRules(Battle& battle) {
  // The first report decides how a tree fell. Modified games fell whole forests, which hide vehicles. Honest drivers
  // fell 10 trees in 10 s at most, and 16 in 30 s; a row of bombs some more.
  const auto fallen = std::make_shared<std::map<std::uint32_t, TMapObj>>();
  const auto felled = std::make_shared<RateLimits<std::uint32_t>>(24, 0.5);  // by vehicle
  battle.On([&battle, fallen, felled](Seat& from, const TCM_MAPOBJ_UPDATE& report) {
    const double now = double(battle.Frame()) / Battle::kFramesPerSecond;
    if (fallen->contains(report.obj->id) || !felled->Take(from.id, now)) return;
    fallen->emplace(report.obj->id, *report.obj);
    if (report.obj->type == EMapObj_Tree && battle.Fighting()) battle.Count(from, BATTLEPROP::EBattleStatTree);
    TSM_MAPOBJ_UPDATE message;
    message.obj.Make() = *report.obj;
    battle.ToOthers(from, message);
  });
  // They vanish some seconds after their fall.
  battle.OnClock([&battle, fallen](Seat& newcomer) {
    constexpr std::size_t kMost = 1000;  // in one package
    TSM_MAPOBJ_INIT all;
    for (const auto& [id, tree] : *fallen) {
      all.objs.push_back(tree);
      if (all.objs.size() < kMost) continue;
      battle.To(newcomer, all);
      all.objs.clear();
    }
    if (!all.objs.empty()) battle.To(newcomer, all);
  });

  // Clients ask whether their position is valid. 0: yes; 1: no, and the vehicle is put back to a valid one. They let
  // players ask as often as this, but their clock may be a little ahead. Nobody gains by it in a race.
  const double pause = battle.plan.IsRace() ? 3 : 30;  // s
  const auto helped = std::make_shared<RateLimits<std::uint32_t>>(1, 1.1 / pause);
  battle.On(CM_CHECK_VEHICLE_POS_VALID, [&battle, helped](Seat& from) {
    const bool stuck = battle.CanAct(from) && battle.IsStuck(from) &&
                       helped->Take(from.id, double(battle.Frame()) / Battle::kFramesPerSecond);
    if (stuck) battle.PutBack(from);
    battle.To(from, TSM_CHECK_VEHICLE_POS_VALID{.status = stuck});
  });
}
