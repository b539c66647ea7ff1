/*
 * Turns the words of a command into a battle plan with the player as its first seat, and passes it
 * to Fights. The command checks everything that could fail before it calls Start, which relies on
 * that. Missions and tower floors share the plan's beginning and differ in who fills in the rest.
 */
#include "localserver/World.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/battle/modes/Tower.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr std::pair<const char*, EMatchMode> kKinds[] = {{"convoy", EMatchMode::EMatchModePVEEscort},
                                                         {"defence", EMatchMode::EMatchModePVEDefend},
                                                         {"endless", EMatchMode::EMatchModeInfinite},
                                                         {"tower", EMatchMode::EMatchModeClimbingTower}};

void Start(Lobby& lobby, const Player& player, EMatchMode mode, int level, std::uint32_t map) {
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModePVEEscort, map, lobby.world.options.data),
                  .matchMode = mode,
                  .difficulty = std::clamp(level, 1, 3)};
  plan.seats.push_back(SeatOf(player, Garage::Chosen(player, 0), 0));
  if (IsMission(mode))
    MakeMission(lobby, plan, int(player.Level()));
  else
    MakeFloor(lobby, plan, *GetMetaData<StdClimbingTower>(level));
  lobby.Part<Fights>().Start(std::move(plan));
}

}  // namespace

// "@mission convoy 2" starts a battle of this player against the computer, with difficulty 2, "@mission tower 5" on
// floor 5. A further number selects one of the maps: "@mission convoy 2 3".
void MissionFeature(Lobby& lobby) {
  lobby.Cheat("mission", [&lobby](Player& player, const Lobby::Words& words) -> std::string {
    const auto* kind = std::ranges::find(kKinds, words.Text(0), [](const auto& one) { return std::string(one.first); });
    if (kind == std::end(kKinds)) return "convoy, defence, tower or endless";
    if (lobby.Part<Fights>().IsFighting(player)) return "in a battle already";
    // Without a second word the level is 1.
    const int level = words.Number(1, 1);
    if (kind->second == EMatchMode::EMatchModeClimbingTower && !GetMetaData<StdClimbingTower>(level))
      return "there is no such floor";
    Start(lobby, player, kind->second, level, words.Number<std::uint32_t>(2));
    return "The battle begins";
  });
}
