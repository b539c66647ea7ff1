// Fallen trees, and vehicles that are stuck.
#include "base/RateLimit.h"
#include "localserver/battle/Battle.h"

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
  // The first report decides how a tree fell. Only as many count as can be in a vehicle's way: a modified game felled
  // whole forests, which hide vehicles.
  const auto fallen = std::make_shared<std::map<std::uint32_t, TMapObj>>();
  const auto felled = std::make_shared<RateLimits<std::uint32_t>>(12, 4);  // by vehicle
  const auto reported = std::make_shared<std::map<std::uint32_t, int>>();
  battle.On([&battle, fallen, felled, reported](Seat& from, const TCM_MAPOBJ_UPDATE& report) {
    constexpr int kMostOfOne = 300;  // in a battle; busy drivers fell fifty
    const double now = double(battle.Frame()) / Battle::kFramesPerSecond;
    if ((*reported)[from.id] >= kMostOfOne || fallen->contains(report.obj->id) || !felled->Take(from.id, now)) return;
    ++(*reported)[from.id];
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

  // Clients ask whether their position is valid. 0: yes; 1: no, and the vehicle is put back to a valid one.
  battle.On(CM_CHECK_VEHICLE_POS_VALID, [&battle](Seat& from) {
    const bool stuck = battle.CanAct(from) && battle.IsStuck(from);
    if (stuck) battle.PutBack(from);
    battle.To(from, TSM_CHECK_VEHICLE_POS_VALID{.status = stuck});
  });
}
