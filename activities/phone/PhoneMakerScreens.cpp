/*
 * Runs the reward screens of two phone makers, which share the cells for a week of daily rewards.
 * The first has three tabs: information, packs by tier and daily rewards; the second has only the
 * days and a button that opens the maker's game centre. Claims are sent to the server without
 * changing local state, and both screens are drawn again when PhoneMakerDatas raises its changed
 * event. Each also remembers the day it has drawn, so that its timer can notice a new one.
 */
#include "activities/phone/PhoneMakerScreens.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/ServerCalendar.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/LaunchValues.h"
#include "rules/activities/PhoneMakers.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/ServerHours.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;
using namespace PhoneMakers;

namespace {

constexpr int kDays = 7;

struct DayReward {
  int day;
  ItemCount reward;
};
// Without days that the table doesn't have.
template <class Row> std::vector<DayReward> Week() {
  std::vector<DayReward> rewards;
  for (int day = 1; day <= kDays; ++day)
    if (const auto* row = GetMetaData<Row>(day)) rewards.push_back({day, {row->Item, row->Number}});
  return rewards;
}

// Further tiers have neither a sign nor a name.
bool IsNamed(int tier) { return tier >= 1 && tier <= 11; }
// Three tiers share a colour; the two highest have their own.
std::string SignOfTier(int tier) {
  // Integer division makes the groups: tiers 1 to 3 give icon 2, 4 to 6 give 3, and 7 to 9 give 4.
  // Tiers 10 and 11 give 5 and 6.
  return IsNamed(tier) ? Format("oppo_icon_{0}", tier < 10 ? (tier + 5) / 3 : tier - 5) : "";
}
std::string NameOfTier(int tier) { return IsNamed(tier) ? L(Format("ID_Oppo_Tier{0}", tier)) : ""; }

// The status belongs to today alone, but each cell gets it and decides by its own day whether it
// applies.
void ShowWeek(CellList<OppoSignItem>& days, const std::vector<DayReward>& rewards, std::uint32_t status) {
  days.Show(rewards, [status](OppoSignItem& cell, const DayReward& one) { cell.ShowDay(one.day, one.reward, status); });
}

}  // namespace

// ---- OppoSignItem: one day

int OppoSignItem::Today() { return DayOfWeek(ServerCalendar::Now().tm_wday); }

void OppoSignItem::ShowDay(int day, const ::ItemCount& reward, std::uint32_t status) {
  mDay = day;
  ShowReward(reward);
  const int today = Today();
  // There is no record of earlier days here, so only today's cell can show the sign for a claimed
  // reward.
  const bool taken = day == today && status == kTaken;
  // Day 7 becomes 0 and days 1 to 6 stay as they are, which is the range of tm_wday.
  UpdateLabel(RootObj, "DayNum", ServerHours::Weekday(day % kDays));
  UpdateActive(GetUIGameObject(RootObj, "Xuanzhong"), day == today);
  // If today is day 3, days 1 and 2 are over whether they were claimed or not, day 3 is over once
  // it is claimed, and days 4 to 7 stay open.
  UpdateActive(GetUIGameObject(RootObj, "Over"), day < today || taken);
  UpdateActive(GetUIGameObject(RootObj, "OverSign"), taken);
}

// ---- OppoRewardUILogic

class OppoRewardUILogic::TabCell : public ChoiceCell<int> {
public:
  using ChoiceCell::ChoiceCell;
  // The tab is used as an index without a check, so it must be 0, 1 or 2.
  static std::string NameOf(int tab) {
    constexpr const char* kNames[] = {"ID_Oppo_About", "ID_Oppo_Packs", "ID_Oppo_Days"};
    return L(kNames[tab]);
  }
  void Show(int tab, bool chosen) {
    mTData = tab;
    UpdateLabel("Name", NameOf(tab));
    ShowChosen(chosen);
    const PhoneMakerDatas& datas = PhoneMakerDatas::Ins();
    // Tab 1 follows the packs and tab 2 the daily reward; tab 0 has nothing to claim and never
    // gets a point.
    UpdateActive("RedPoint", tab == 1 ? datas.CanRewardoppoTask() : tab == 2 && datas.CanSignOppoDay());
  }
};

class OppoRewardUILogic::OppoTaskItem : public Cell<const StdOppoVip*> {
public:
  using Cell<const StdOppoVip*>::Cell;
  void LoadUI() override {
    need("AwardView", mRewards);
    need("GetButton", mClaim);
    // The tier is read from mTData when the player claims, so a cell that has been filled again
    // sends its current pack.
    mClaim->OnClaim = {
        *this, [this] { mClaim->Send(TCM_ACTIVITY_OPPO_VIP_REWARD{.vip_level = std::uint32_t(mTData->VipLevel)}); }};
  }
  void ReloadDatas(const StdOppoVip* pack) override {
    mTData = pack;
    UpdateSprite("Oppolevicon", SignOfTier(pack->VipLevel));
    UpdateLabel("Condition", Format(L("ID_Oppo_For"), NameOfTier(pack->VipLevel)));
    const std::uint32_t status = PhoneMakerDatas::Ins().GetOppoVipRewardState(std::uint32_t(pack->VipLevel));
    // A status that is neither claimable nor taken shows as not yet; only kNothing adds the
    // explaining text.
    mClaim->Show(status == kClaimable ? Claim::Now
                 : status == kTaken   ? Claim::Taken
                                      : Claim::NotYet,
                 status == kNothing ? L("ID_Event_NotYet") : "");
    // Reading ends at the first empty ID: with Item1 and Item2 filled and Item3 empty, a later
    // item would not be shown.
    mRewards.Show(ReadPairs(*pack, "Item{}", "Number{}", PairRule::StopAtEmptyId), &PublicRewardItem::ShowReward);
  }

private:
  CellList<PublicRewardItem> mRewards;
  std::shared_ptr<ClaimButton> mClaim;
};

void OppoRewardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("TabGrid", mTabs);
  // Handlers are attached once to each new cell, and later reloads only change its contents.
  mTabs.OnNew([this](TabCell& cell) {
    cell.OnSelect = {*this, [this](int tab) {
                       mTab = tab;
                       ReloadDatas();
                     }};
  });
  need("TaskGrid", mPacks);
  need("SignGrid", mDays);
  mDays.OnNew([](OppoSignItem& cell) {
    // The cell isn't marked as taken here; that waits for the changed event and the status it
    // brings.
    cell.OnTake = [](int day) { NetSubsystem::Send(TCM_ACTIVITY_OPPO_DAY_REWARD{.week_day = std::uint32_t(day)}); };
  });
}

void OppoRewardUILogic::ShowUI(const Param& param) {
  Listen(PhoneMakerDatas::Ins().changed, &OppoRewardUILogic::ReloadDatas);
  // The first tab is chosen on a fresh opening, while a return from a covering screen keeps the
  // player's tab.
  if (!IsCovered()) mTab = 0;
  Screen::ShowUI(param);
}

void OppoRewardUILogic::ReloadDatas() {
  mTabs.Show(std::vector<int>{0, 1, 2}, [this](TabCell& cell, int tab) { cell.Show(tab, tab == mTab); });
  UpdateLabel("Title", TabCell::NameOf(mTab));
  // Only visibility depends on the tab. The packs and days below are filled in any case, so a
  // newly chosen tab is up to date.
  UpdateActive("LevInfo", mTab == 0);
  UpdateActive("TaskView", mTab == 1);
  UpdateActive("DaySign", mTab == 2);
  std::vector<const StdOppoVip*> packs;
  for (const StdOppoVip& row : GetMetaDataMap<StdOppoVip>()) packs.push_back(&row);
  // First the packs that can be claimed, then claimed ones, then the others; each with the highest level first.
  std::ranges::sort(packs, std::ranges::greater(), [](const StdOppoVip* pack) {
    const std::uint32_t status = PhoneMakerDatas::Ins().GetOppoVipRewardState(std::uint32_t(pack->VipLevel));
    // The level only decides between equal states: a claimable level 4 gives (3, 4) and comes
    // before (3, 2).
    return std::pair(status == kClaimable ? 3u : status, pack->VipLevel);
  });
  mPacks.Show(packs, &OppoTaskItem::ReloadDatas, kKeepPlace);
  // Must be stored on each reload, or EverySecond would find a difference and reload every second.
  mToday = OppoSignItem::Today();
  ShowWeek(mDays, Week<StdOppoVipSign>(), PhoneMakerDatas::Ins().OppoSignDay);
}

// The server can begin the new day a moment before midnight by the game's clock.
void OppoRewardUILogic::EverySecond() {
  if (mToday != OppoSignItem::Today()) ReloadDatas();
}

// ---- VivoRewardUILogic

void VivoRewardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("StarVivoCenterButton").click(this, &VivoRewardUILogic::StartFromCentre);
  need("SignGrid", mDays);
  mDays.OnNew([](OppoSignItem& cell) {
    cell.OnTake = [](int day) { NetSubsystem::Send(TCM_ACTIVITY_VIVO_DAY_REWARD{.day = std::uint32_t(day)}); };
  });
}

void VivoRewardUILogic::ShowUI(const Param& param) {
  Listen(PhoneMakerDatas::Ins().changed, &VivoRewardUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void VivoRewardUILogic::ReloadDatas() {
  // The launch value only changes the button and the tip; the days are shown for either way of
  // starting.
  const bool fromCentre = LaunchValues::Of("STARTED_BY") == kVivoCentre;
  UpdateActive("StarVivoCenterButton", !fromCentre);
  UpdateLabel("vivoTipLabel", L(fromCentre ? "ID_Vivo_FromCentre" : "ID_Vivo_NotFromCentre"));
  mToday = OppoSignItem::Today();
  ShowWeek(mDays, Week<StdVivoVipSign>(), PhoneMakerDatas::Ins().VivoSingDay);
}

void VivoRewardUILogic::EverySecond() {
  if (mToday != OppoSignItem::Today()) ReloadDatas();
}

// The launcher of this edition names the centre's host.
void VivoRewardUILogic::StartFromCentre() {
  // The package name fills both places marked {1}, while the host comes from the launcher's
  // values.
  engine::Module<engine::Desktop>().openAddress(
      Format("vivogame://{0}/openjump?j_type=1&pkgName={1}&t_from=Privilege_{1}", LaunchValues::Of("GAME_CENTRE"),
             kVivoBuild));
  UISubsystem::CloseUI(this);
}
