#pragma once

#include "battle/results/PlayerFacts.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// The names of widgets for a player. A layout contains any of them.
struct PlayerNames {
  // texts
  const char *place = "RankLabel", *name = "PlayerName", *guild = "TeamName", *vehicle = "Vehiclename";
  const char *kills = "JihuiValue", *damage = "ShanghaiValue", *deaths = "BeihuiValue", *assists = "ZhugongValue";
  const char *score = "ScoreCount", *ladderScore = "rankScore", *level = "Level", *teamNumber = "TeamLabel";
  // sprites and pictures
  const char *vehicleIcon = "VehicleTexture", *flag = "Flag", *rankIcon = "MilitaryRank", *vip = "VipSprite";
  const char *mvp = "Mvp", *ready = "LoadState", *grade = "JunXian";
  // objects that are seen for some players only
  const char *own = "Self", *team = "Team", *friends = "OwnCamp", *enemies = "OtherCamp";
};

// A player in any layout: a line of a list, a card, or a part of a screen. The vehicle's class, nation and rank are
// those of `VehicleSigns`.
class PlayerRow : public LooseCell<PlayerFacts> {
public:
  explicit PlayerRow(Ref<engine::Node> object, const PlayerNames& names = {})
      : LooseCell<PlayerFacts>(std::move(object)), mNames(names) {}
  void ReloadDatas(PlayerFacts facts) override;

protected:
  const PlayerNames mNames;
};

// The player's own vehicle beside the rewards of the battle.
inline constexpr PlayerNames kOwnVehicle{.name = "NameLabel", .vehicle = "VehicleName"};

// A line in the list of players before or during a battle.
inline constexpr PlayerNames kRosterNames{.vehicle = "VehicleName",
                                          .kills = "KillCount",
                                          .damage = "DamageCount",
                                          .level = "LevelNum",
                                          .vehicleIcon = "VehicleIcon",
                                          .flag = "Country",
                                          .rankIcon = "Level",
                                          .vip = "VIP",
                                          .own = "self"};
struct RosterRow : PlayerRow {
  explicit RosterRow(Ref<engine::Node> object) : PlayerRow(std::move(object), kRosterNames) {}
  void ReloadDatas(PlayerFacts facts) override;
};
struct RosterList : CellList<RosterRow> {
  void Show(std::vector<PlayerFacts> players) {
    CellList<RosterRow>::Show(std::move(players), &RosterRow::ReloadDatas);
  }
};
