/*
 * Fills the waiting screens for missions and for races. Both take the TeamModeID from the server's
 * answer, find the StdTeamMode row and through its battle_mode the StdPveMode row, fill the labels
 * from them and then begin the wait that MatchWait runs. The mission screen adds difficulty, cost
 * and rewards; the race screen collects its maps in a list and leafs through it with selectIndex_.
 * Shown again without an answer, both leave their contents and the wait as they are.
 */
#include "match/queue/MatchPveUILogic.h"

#include "resources/GamePathHelper.h"
#include "rules/battle/ModeFuel.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>

using PROTO_TEAM::TSM_TEAM_MATCH_ENTER;

// ---- MatchPveUILogic: missions

void MatchPveUILogic::LoadResource() {
  MatchWait::LoadResource();
  need("Drops", rewards_);
}

void MatchPveUILogic::ShowUI(const Param& param) {
  MatchWait::ShowUI(param);
  const auto answer = param.As<TSM_TEAM_MATCH_ENTER>();
  if (!answer) return;  // the screen is only uncovered again
  // If the mode is unknown its texts are skipped, but the wait still begins.
  if (const auto* team = GetMetaData<StdTeamMode>(answer->TeamModeID)) ShowMode(*team);
  BeginWait(answer->CanCancel);
}

void MatchPveUILogic::ShowMode(const StdTeamMode& team) {
  constexpr std::array<const char*, 3> kNames{"ID_Diff_Easy", "ID_Diff_Normal", "ID_Diff_Difficult"};
  const auto mode = std::uint32_t(team.battle_mode);
  const int difficulty = int(team.difficulty);
  // Difficulties count from 1 and the array from 0, so 2 gives "ID_Diff_Normal". Anything outside
  // 1 to 3 hides the icon and must not reach the array: 0 would turn into a huge index.
  const bool known = difficulty >= 1 && difficulty <= int(kNames.size());
  UpdateActive("DiffIconSprite", known);
  if (known) {
    UpdateSprite("DiffIconSprite", PVEDataManager::DifficultySign(difficulty));
    UpdateLabel("DifficultLabel", L(kNames[std::size_t(difficulty - 1)]));
  }
  // Counted by battle mode, not by the id of the team mode.
  UpdateLabel("UI_HaveTimesLabel", std::to_string(PVEDataManager::Ins().GetPveSurplusTimes(mode)));
  const std::int64_t fuel = ModeFuel::CostOf(team);
  UpdateActive("Cost", fuel > 0);
  UpdateLabel("UI_CostNumLabel", std::to_string(fuel));
  const auto* row = GetMetaData<StdPveMode>(mode);
  // Difficulty, battles left and cost come from the team mode and are shown even without this row.
  if (!row) return;
  UpdateLabel("UI_BattleTitleLabel", L(row->name));
  UpdateLabel("UI_BaLaLabel", L(row->desc));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(row->sbg));
  rewards_->Show(*row, difficulty);
}

// ---- MatchPveRaceUILogic: races

void MatchPveRaceUILogic::LoadResource() {
  MatchWait::LoadResource();
  need("LeftSprite").click(this, &MatchPveRaceUILogic::OnLeftClick);
  need("RightSprite").click(this, &MatchPveRaceUILogic::OnRightClick);
}

void MatchPveRaceUILogic::ShowUI(const Param& param) {
  MatchWait::ShowUI(param);
  const auto answer = param.As<TSM_TEAM_MATCH_ENTER>();
  // On being uncovered the screen stays at the map to which the player had leafed.
  if (!answer) return;
  const auto* team = GetMetaData<StdTeamMode>(answer->TeamModeID);
  if (const auto* mode = team ? GetMetaData<StdPveMode>(team->battle_mode) : nullptr) TotalRaceMapData(*mode);
  // Must be reset before the map is shown, as the index from the last race could lie beyond a
  // shorter list.
  selectIndex_ = 0;
  CurSelectMapInfo();
  BeginWait(answer->CanCancel);
}

void MatchPveRaceUILogic::TotalRaceMapData(const StdPveMode& mode) {
  UpdateLabel("UI_BattleTitleLabel", L(mode.name));
  listRaceMapdata_ = {{mode.MatchPic1, mode.MatchPicTitle1, mode.MatchPicDes1},
                      {mode.MatchPic2, mode.MatchPicTitle2, mode.MatchPicDes2},
                      {mode.MatchPic3, mode.MatchPicTitle3, mode.MatchPicDes3},
                      {mode.MatchPic4, mode.MatchPicTitle4, mode.MatchPicDes4}};
  // The table has four fixed places for maps, and unused ones lack a title or a description. The
  // rest move up: if places 1 and 3 are filled, they get the indices 0 and 1. A missing picture
  // doesn't remove a map.
  std::erase_if(listRaceMapdata_,
                [](const MatchRaceMapdata& map) { return map.RaceMatchTitle.empty() || map.RaceMatchDes.empty(); });
}

void MatchPveRaceUILogic::Turn(int pages) {
  // Stops at both ends instead of going round: with three maps, a turn forward from 2 stays at 2.
  // The inner max keeps the upper bound at 0 for an empty list, since std::clamp requires that it
  // isn't below the lower one.
  selectIndex_ = std::clamp(selectIndex_ + pages, 0, std::max(0, int(listRaceMapdata_.size()) - 1));
  CurSelectMapInfo();
}

void MatchPveRaceUILogic::CurSelectMapInfo() {
  const bool any = !listRaceMapdata_.empty();
  UpdateActive("RaceMap", any);
  UpdateActive("LeftSprite", selectIndex_ > 0);
  // With three maps the right arrow shows at index 1 (2 < 3) and goes at index 2 (3 < 3 is false).
  UpdateActive("RightSprite", selectIndex_ + 1 < int(listRaceMapdata_.size()));
  // Without maps the arrows are hidden by now, and index 0 would be out of range below.
  if (!any) return;
  const MatchRaceMapdata& map = listRaceMapdata_[std::size_t(selectIndex_)];
  UpdateLabel("UI_RaceTiptitle", L(map.RaceMatchTitle));
  UpdateLabel("UI_RaceTipsLabel", L(map.RaceMatchDes));
  UpdateTexture("RaceTexture", GamePathHelper::GetVehicleTexturePath(map.RaceMatchPicture));
}
