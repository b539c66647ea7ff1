/*
 * Runs the start screen of a race and lets the player leaf through its courses. ReloadDatas fills
 * the texts and rewards, has TotalRaceMapData rebuild the course list from the mode's row, then
 * calls CurSelectMapInfo to show the selected one. The arrows reach the same method through Turn.
 * The selection is an index into that list and is brought back into range there, so the list must
 * be rebuilt first.
 */
#include "match/pve/PveModeBattleRaceUILogic.h"

#include "resources/GamePathHelper.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/PveDrops.h"

#include <algorithm>

class ShopMainUILogic;

namespace {
constexpr engine::Color kWhite{1, 1, 1, 1}, kGray{0.6f, 0.6f, 0.6f, 1};
}

void PveModeBattleRaceUILogic::LoadResource() {
  ClosesWith("BackButton", &PveModeBattleRaceUILogic::Close);
  need("HelpButton").click({*this, [](const Ref<engine::Node>&) {
                              UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L("ID_RaceModeHelp")});
                            }});
  need("ShopButton").click({*this, [](const Ref<engine::Node>&) {
                              UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, EShopShowType::RaceUI);
                            }});
  need("leftSprite").click({*this, [this](const Ref<engine::Node>&) { Turn(-1); }});
  need("rightSprite").click({*this, [this](const Ref<engine::Node>&) { Turn(1); }});
  need("VehicleLimitGrid", limitVehicleItems_);
  need("MustItemGrid", must_);
  need("MaybeItemGrid", maybe_);
  fight_ = AddSubUI<FightBar>("Bottom");
}

void PveModeBattleRaceUILogic::ShowUI(const Param& param) {
  // A parameter starts again at the first course; without one, the mode and the selected course
  // are kept.
  if (param) {
    pveModeid_ = DataAs<std::uint32_t>(param);
    selectIndex_ = 0;
  }
  Listen(PVEDataManager::Ins().OnChange, &PveModeBattleRaceUILogic::ReloadDatas);
  Screen::ShowUI(param);
  fight_->ShowUI({});
}
void PveModeBattleRaceUILogic::HideUI() {
  fight_->HideUI();
  Screen::HideUI();
}

void PveModeBattleRaceUILogic::ReloadDatas() {
  const std::uint32_t left = PVEDataManager::Ins().GetPveSurplusTimes(pveModeid_);
  // The number turns gray when no times are left.
  UpdateLabel(Find<engine::Label>("UI_TimesLabel"), std::to_string(left), left ? kWhite : kGray);
  if (const auto* mode = GetMetaData<StdPveMode>(pveModeid_)) {
    UpdateLabel("UI_TitleLabel", L(mode->name));
    UpdateLabel("UI_DescLabel", L(mode->desc));
    must_->RefreshRewardItemInfo(PveDrops(mode->fixedDrop));
    maybe_->RefreshRewardItemInfo(PveDrops(mode->probabilityDrop));
    TotalRaceMapData(*mode);
  }
  // Asked for outside the block above, since the permitted vehicles depend on the mode's number,
  // not on its row.
  std::vector<std::uint32_t> types = FightBar::Admitted(pveModeid_);
  UpdateActive("Limits", !types.empty());
  limitVehicleItems_.Show(std::move(types), &LimitVehicleItem::ReloadDatas);
  // Follows the rebuilding of the list, which may have become shorter than the old index.
  CurSelectMapInfo();
  fight_->Offer(pveModeid_);
}

void PveModeBattleRaceUILogic::Close() {
  // HideUI doesn't do this, so the bar is told to forget only when the player closes the screen.
  fight_->Forget();
  UISubsystem::CloseUI(this);
}

// ---- race courses

void PveModeBattleRaceUILogic::TotalRaceMapData(const StdPveMode& mode) {
  listRaceMapdata_ = {
      {mode.RaceMap1, mode.RaceMapName1}, {mode.RaceMap2, mode.RaceMapName2}, {mode.RaceMap3, mode.RaceMapName3}};
  // A course needs both its picture and its name. If only the second lacks one, the list holds the
  // first and third at indexes 0 and 1, so leafing meets no gap.
  std::erase_if(listRaceMapdata_,
                [](const RaceMapdata& map) { return map.RaceMapView.empty() || map.RaceMapName.empty(); });
}

void PveModeBattleRaceUILogic::Turn(int maps) {
  // May step outside the list for a moment; CurSelectMapInfo corrects it before the index is used.
  selectIndex_ += maps;
  CurSelectMapInfo();
}

void PveModeBattleRaceUILogic::CurSelectMapInfo() {
  const int last = int(listRaceMapdata_.size()) - 1;
  // For an empty list last is -1, and std::clamp must not get an upper bound below the lower one,
  // hence the max. With three courses, an index of 3 becomes 2.
  selectIndex_ = std::clamp(selectIndex_, 0, std::max(0, last));
  UpdateActive("leftSprite", selectIndex_ > 0);
  // With a single course last is 0 and both arrows disappear.
  UpdateActive("rightSprite", selectIndex_ < last);
  // Without courses there is nothing to index; the arrows are already hidden by now.
  if (last < 0) return;
  const RaceMapdata& map = listRaceMapdata_[std::size_t(selectIndex_)];
  UpdateLabel("UI_MapNameLabel", L(map.RaceMapName));
  UpdateTexture("MapTexture", GamePathHelper::GetSceneScaleMapByName(map.RaceMapView));
}
