/*
 * Fills the card of the last battle from the battle report and the arena roster. ReloadDatas
 * writes the map line; ShowBattle then takes the player's own entry, sums kills and damage over
 * all entries, and gives both to ShowShares, which turns them into percentages and bars.
 */
#include "social/share/ShareMVPUILogic.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "core/state/ArenaMatch.h"
#include "engine/ui/arrange.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace BATTLEPROP;

void ShareMVPUILogic::ReloadDatas() {
  // After a restart, or after watching a friend's battle, only the report of the last own battle is known.
  const bool known = BattleReportDataManager::Ins().IsOfLastBattle();
  // Half the roster is one side, so 14 players read as 7v7. If the report isn't of the last
  // battle, side is 0 and the map label stays empty.
  const std::size_t side = known ? ArenaRoster::Ins().ArenaLoadingPlayers.size() / 2 : 0;
  const auto& report = BattleReportDataManager::Ins().ArenaReportData;
  const bool melee = report && EMatchMode(report->matchMode) == EMatchMode::EMatchModeNormalScuffle;  // has no sides
  const std::string map = L(ArenaMatch::Ins().ArenaMapName);
  UpdateLabel("MapName", !side ? "" : melee ? map : Format("{0} {1}v{1}", map, side));
  ShowBattle();
}

void ShareMVPUILogic::ShowBattle() {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  const auto* own = reports.MySelfReprot();
  // Without an own entry both shares are set to 0, and the other labels keep their texts.
  if (!own) return ShowShares(0, 0, 0, 0);
  std::uint64_t allKills = 0, allDamage = 0;
  for (const auto& one : reports.ArenaReportData->reports) {
    allKills += StatOf(one, EBattleStatAtkKill);
    allDamage += StatOf(one, EBattleStatAtkOut);
  }
  const std::uint64_t kills = StatOf(*own, EBattleStatAtkKill), assists = StatOf(*own, EBattleStatAssistAtk),
                      damage = StatOf(*own, EBattleStatAtkOut);
  UpdateLabel("PlayerName", own->roleName);
  UpdateLabel("KillValue", std::to_string(kills));
  UpdateLabel("SetupPassValue", std::to_string(assists));
  UpdateLabel("DamageValue", std::to_string(damage));
  if (UpdateActive("MVPSprite", own->mvp == 1 || !reports.IsEven())) engine::ArrangeSoon(*mRoot);
  // MVP goes before the result. A draw has no picture of its own, so the line above hides the
  // sprite for it unless the player was MVP.
  UpdateSprite("MVPSprite", own->mvp == 1 ? "tp_fx_mvp" : reports.VictoryorLoser() ? "tp_fx_sl" : "tp_fx_sb");
  // Assists count towards the player's part: 3 kills and 5 assists in a battle with 20 kills give
  // 40%.
  ShowShares(damage, allDamage, kills + assists, allKills);

  const StdVehicle* vehicle = GetMetaData<StdVehicle>(own->stdVehicleID);
  UpdateLabel("VehcileName", vehicle ? LParsed(vehicle->name) : "");
  ShowVehicle(own->stdVehicleID);
}

// Of the battle's damage, and of its kills.
void ShareMVPUILogic::ShowShares(std::uint64_t damage, std::uint64_t allDamage, std::uint64_t kills,
                                 std::uint64_t allKills) {
  const auto share = [this](const char* bar, const char* label, std::uint64_t part, std::uint64_t all) {
    // Rounded down, so 1 of 3 gives 33; a total of 0 gives 0 and avoids a division by zero. The
    // bar is capped at full, the label isn't.
    const std::uint64_t percent = all ? part * 100 / all : 0;
    UpdateLabel(label, Format("{0}%", percent));
    if (const auto sprite = Find<engine::Sprite>(bar)) sprite->fillAmount = std::min(1.f, float(percent) / 100);
  };
  share("DamageRate", "DamageRateValue", damage, allDamage);
  share("JoinBattleRate", "JoinBattleRateValue", kills, allKills);
}
