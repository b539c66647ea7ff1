/*
 * Draws the card of a special mode and keeps it current while it is on screen. ReloadDatas takes a
 * table row and works out whether the mode is open, hot and unlocked, storing the results in the
 * card. UpdateNexttimeOpen, called once a frame by the list, compares them with the present state,
 * reloads the card when they are outdated and otherwise advances the countdown. OnStartPveBattle
 * relies on the same stored state to choose between the mode's page and its rewards.
 */
#include "match/pve/PveModeItem.h"

#include "base/Format.h"
#include "battle/results/ModePage.h"
#include "core/util/TimeText.h"
#include "engine/ui/markup.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "rules/battle/ModeFunctions.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/pve/OpeningTimes.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/enums.h"
#include "tables/rows_guide.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

namespace {
constexpr std::int32_t kSurprise = 99;  // StdPveMode::id of a mode that is only announced
}

void PveModeItem::LoadUI() {
  need("StartButton").click({*this, [this](const Ref<engine::Node>&) { OnStartPveBattle(); }});
}

void PveModeItem::ReloadDatas(const StdPveMode* row) {
  mTData = row;
  const PVEDataManager& pve = PVEDataManager::Ins();
  const auto mode = std::uint32_t(row->id);
  const auto& week = pve.S_DayModelList;
  isOpen_ = pve.IsTodayOpen(mode);
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // Only a closed mode gets a countdown; an empty value hides its label below and ends
  // UpdateNexttimeOpen early.
  nextOpen_ = isOpen_ ? std::nullopt : OpeningTimes::Next(week, mode, now);
  // No countdown value equals -1, as negative ones cause a reload first, so the label is written
  // on the next update.
  shownSecond_ = -1;

  const bool surprise = row->id == kSurprise;
  UpdateTexture("UI_ModeTexture", GamePathHelper::GetPveBgTexturePath(surprise ? "Pvebg_0" : row->bg));
  UpdateLabel("ModeNameLabel", L(surprise ? "ID_PveModeNameSpecial" : row->name));
  UpdateActive("Details", !surprise);
  const std::string days = OpeningTimes::Days(week, mode, now);
  UpdateLabel("UI_OpenTipsLabel", days.empty() ? "" : Format(L("ID_PveOpenDay"), UICommonUtil::Inked(days, "accent")));
  const auto* today = pve.GetDayModeByBattleMode(mode);
  // Remembered so that UpdateNexttimeOpen notices when the hot hours begin or end.
  hot_ = IsHot();
  UpdateActive("HotSprite", hot_);
  // Without an entry for today the hours are blank, which also clears those of a row shown here
  // before.
  UpdateLabel(Find<engine::Label>("UI_CurTime1OpenLabel"), today ? OpeningTimes::Hours(week, *today) : "",
              UICommonUtil::Ink(hot_ ? "accent" : "dim"));
  const auto* costs = GetMetaData<StdRoomMatchMode>(mode);
  UpdateActive("Cost", costs && costs->cost_energy > 0);
  if (costs) UpdateLabel("UI_CostNumLabel", std::to_string(costs->cost_energy));

  const std::uint32_t left = pve.GetPveSurplusTimes(mode);
  UpdateActive("TimesObj", isOpen_);
  UpdateLabel("UI_HaveTimesLabel", std::to_string(left));
  UpdateActive("UI_OpenCutDownTimeLabel", nextOpen_.has_value());
  // Stays null for an unlocked mode; otherwise it supplies the rank for the lock's label.
  const auto* rank =
      IsUnlocked(*row) ? nullptr : GetMetaData<StdFunctionOpen>(std::int32_t(FunctionOfMode(EMatchMode(mode))));
  isLocked_ = rank != nullptr;
  UpdateActive("Lock", isLocked_);
  if (rank) UpdateLabel("LockLabel", UICommonUtil::UnlocksAtRank(rank->level));
  UpdateActive("FunctionState", isOpen_ && left != 0 && !isLocked_ && !surprise);
  UpdateActive("ItemBgSprite", (!isOpen_ || isLocked_) && !surprise);
  // The same condition decides in OnStartPveBattle. Change both together, or the button's look and
  // label won't match what it does.
  const bool leadsIn = isOpen_ && !isLocked_;
  UpdateNormalSprite(Find<engine::Button>("StartButton"), leadsIn ? "button" : "button.quiet");
  UpdateActive("EnterLabel", leadsIn);
  UpdateActive("ViewLabel", !leadsIn);
  // A closed race leads to its shop (BattleModeSelectUILogic::ShowRewardUI).
  const bool toShop = EMatchMode(row->id) == EMatchMode::EMatchModeRace;
  UpdateLabel("ViewLabel", L(toShop ? "ID_Shop" : "ID_ClickViewReward"));
}

bool PveModeItem::IsListed(const StdPveMode& row) {
  // The announced mode needs HasSurprise() as well; for other rows IsInBattle alone decides.
  return row.IsInBattle == 1 && (row.id != kSurprise || PVEDataManager::Ins().HasSurprise());
}

bool PveModeItem::IsUnlocked(const StdPveMode& row) {
  const FunctionType function = FunctionOfMode(EMatchMode(row.id));
  // Modes that map to BattleSelectEnter count as unlocked without a query.
  return function == FunctionType::BattleSelectEnter ||
         FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(function));
}

bool PveModeItem::IsHot() const {
  const auto* today = PVEDataManager::Ins().GetDayModeByBattleMode(std::uint32_t(mTData->id));
  return today && OpeningTimes::IsHot(*today);
}

void PveModeItem::UpdateNexttimeOpen() {
  // The check for mTData comes first because IsHot reads through it, and a card may be updated
  // before it has a row.
  if (mTData && IsHot() != hot_) return ReloadDatas(mTData);
  if (!nextOpen_) return;
  const std::int64_t left = *nextOpen_ - GlobalDatas::Datas().CurServerTime();
  // Zero is still displayed; one second later the reload asks again whether the mode is open and
  // looks for the next opening if it isn't.
  if (left < 0) return ReloadDatas(mTData);
  // Frames within the same second yield the same value, so the text is formatted once: going from
  // 61 to 60 rewrites it, a second 60 doesn't.
  if (std::exchange(shownSecond_, left) != left)
    UpdateLabel("UI_OpenCutDownTimeLabel", Format("{0} {1}", L("ID_NextTimesOpenTime"),
                                                  engine::InColor(GameUtil::FormatTimerToStringClock(left, "hhmmss"),
                                                                  UICommonUtil::Ink("accent"))));
}

void PveModeItem::OnStartPveBattle() {
  // Uses the state from the last ReloadDatas, so a click does what the button currently shows.
  if (!isOpen_ || isLocked_) return OnViewReward(mTData);
  OpenModePage(std::uint32_t(mTData->id));
}
