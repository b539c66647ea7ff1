/*
 * Shows the rewards of endless mode in tabs, one for each category, with the third only on a day
 * that has bonus hours. ClickTab stores the tab's index in mCategory, and InitData fetches the
 * list for it. The rows look at the same mCategory to decide on their mark.
 */
#include "match/endless/PVEInterminableRewardUILogic.h"

#include "base/Format.h"
#include "core/util/ServerCalendar.h"
#include "match/endless/PVEInterminableManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "ui/language/ServerHours.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

namespace {

// The next ones of today, or those that run now. Nothing if there are none.
std::optional<PROTO_TEAM::TDayOpenTime> BonusHours() {
  const auto* today = PVEDataManager::Ins().GetDayModeByBattleMode(PVEInterminableManager::kMode);
  if (!today || today->HotTime.empty()) return {};
  const auto hour = std::uint32_t(ServerCalendar::Now().tm_hour);
  // Takes the first one in list order that hasn't ended. With 12 to 14 and 20 to 22, hour 13 gives
  // the first and hour 14 the second. From 22 on none is left, and the first is shown again.
  const auto next =
      std::ranges::find_if(today->HotTime, [hour](const PROTO_TEAM::TDayOpenTime& one) { return hour < one.EndTime; });
  return next == today->HotTime.end() ? today->HotTime.front() : *next;
}

std::string AboutRewards(int category) {
  // Without bonus hours, a default value supplies the two times. The category picks the text: 1
  // gives ID_PVEInterminable_Des1.
  const auto hot = BonusHours().value_or(PROTO_TEAM::TDayOpenTime());
  return Format(L(Format("ID_PVEInterminable_Des{0}", category)), ServerHours::OfToday(hot.BeginTime),
                ServerHours::OfToday(hot.EndTime));
}

}  // namespace

void PVEInterminableRewardItem::SetRankRewardItem(const CommonRankData& data, int index) {
  CommonRankRewardItem::SetRankRewardItem(data, index);
  // With a MaxBound of 20, first-time rewards are marked up to wave 20, and wave 21 isn't.
  UpdateActive("Taken", *Category == PVEInterminableManager::kFirstTime &&
                            data.CustomID <= int(PVEInterminableManager::Ins().MaxBound));
}

void PVEInterminableRewardUILogic::LoadResource() {
  CommonRankRewardUILogic::LoadResource();
  mTabUILogic.Init(Find<engine::Node>("TabObj"));
  mTabUILogic.OnClickTabCallBack = {this, &PVEInterminableRewardUILogic::ClickTab};
}

void PVEInterminableRewardUILogic::ShowUI(const Param& param) {
  Listen(PVEInterminableManager::Ins().OnChange, &PVEInterminableRewardUILogic::OnWaves);
  CommonRankRewardUILogic::ShowUI(param);
  std::vector<CommonTabUILogic::Name> tabs{{"ID_PVEInterminableReward_0"}, {"ID_PVEInterminableReward_1"}};
  // The tab's position is the category, so the optional tab has to be the last.
  if (BonusHours()) tabs.push_back({"ID_PVEInterminableReward_2"});
  // If category 2 was open and its tab is gone, 2 < 2 fails and the first tab opens.
  const bool returns = GetRootOwner()->IsCovered() && mCategory < int(tabs.size());
  mTabUILogic.LoadNames(tabs);
  mTabUILogic.OnClickTabByIndex(returns ? mCategory : 0);
}

void PVEInterminableRewardUILogic::ClickTab(std::shared_ptr<CommonTabData> tab) {
  mCategory = tab->TabIndex;
  UpdateLabel("RewardDes", AboutRewards(mCategory));
  MyReloadData();
}

void PVEInterminableRewardUILogic::InitData() { mRewardDatas = PVEInterminableManager::GetRewardList(mCategory); }

std::shared_ptr<CommonRankRewardItem> PVEInterminableRewardUILogic::NewItem(Ref<engine::Node> object) {
  auto item = MakeCell<PVEInterminableRewardItem>(std::move(object));
  // A pointer, not a copy, so the row follows later changes of tab. The panel must outlive its
  // rows.
  item->Category = &mCategory;
  return item;
}
