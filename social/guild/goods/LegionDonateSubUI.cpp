/*
 * Shows up to two kinds of donation with a slider for the amount, and the log of past ones. Guild
 * data flows through ReloadDatas into the cells, which work out how many multiples of an offer the
 * player can give. A tap sends that number to the server. The answer comes back through
 * OnReceiveLegionDonateCount, which compares the new daily count with the one the cell still holds
 * to tell how much was given. Changes of items or currency also reload the page, since they alter
 * what the player can afford.
 */
#include "social/guild/goods/LegionDonateSubUI.h"

#include "base/Format.h"
#include "engine/ui/controls/slider.h"
#include "net/wait/AnswerWait.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/guild/GuildRequests.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <cmath>

using namespace PROTO_ARMY_FRAME;

namespace {
// What a donation brings, as text for both the payment and the toast after it. An offer of 10
// contribution and 2 medals, given 3 times, yields 30 and 6.
std::string Gains(const TDonate& offer, std::int64_t times) {
  return Format(L("ID_Legion_Toast_Donate_Succeed_Des"), offer.ContributionCount * times, offer.MedalCount * times);
}
}  // namespace

// One kind of donation. The slider chooses the amount, up to what the player has and may still give today.
class LegionDonateItem : public Cell<TDonate> {
public:
  using Cell<TDonate>::Cell;
  void LoadUI() override {
    need("ConsumeItem", mConsumeItem, ItemInput{.click = false});
    need("DonateButton").click(this, &LegionDonateItem::OnClickDonate);
    mGiving.Holds(Find<engine::Node>("DonateButton"));
    if (const auto slider = Find<engine::Slider>("ConsumeItemNumPB"))
      slider->onChange += {*this, [this](float) { OnCounsumeItemNumChanged(); }};
  }

  void ReloadDatas(TDonate offer) override {
    // Stores the new offer and compares it with the old one in a single step. This has to come
    // first, because Owned() below reads mTData.
    const bool isSame = std::exchange(mTData, offer).ItemID == offer.ItemID;
    const std::string item = UICommonUtil::GetItemName(offer.ItemID);
    // The inner minimum keeps the unsigned subtraction from wrapping: 12 given of 10 leaves 0.
    const std::uint32_t left = offer.MaxDonateCount - std::min(offer.DonateCount, offer.MaxDonateCount),
                        owned = Owned();
    // The smaller of what the day still allows and what the player can pay for. With 5 left, 70
    // owned and a Count of 20 this is 3. An offer with a Count of 0 gives 0 instead of a division
    // by zero.
    mMaxMulitple = std::min(left, offer.Count ? owned / offer.Count : 0);
    mConsumeItem->Init(ItemData::CreatItemData(offer.ItemID, offer.Count));
    UpdateLabel("Title", item);
    UpdateLabel("HaveNum", Format(L("ID_Legion_Donate_Item_Have_Num_Title"), owned));
    UpdateLabel("TodayNum", Format(L("ID_Legion_Donate_Today"), offer.DonateCount, offer.MaxDonateCount));
    UpdateActive("ConsumeItemNumPB", mMaxMulitple > 1);
    // The player's choice stays when something else in the guild changes.
    const std::uint32_t most = std::max(mMaxMulitple, 1u), chosen = isSame ? std::min(mDonateTotalNum, most) : 1;
    if (const auto slider = Find<engine::Slider>("ConsumeItemNumPB")) {
      slider->numberOfSteps = int(mMaxMulitple);
      // Maps the amounts from 1 to most onto 0 to 1, so 3 of 5 stands at 0.5. With only one
      // possible amount the divisor would be 0, hence the fixed position.
      slider->SetValue(most > 1 ? float(chosen - 1) / float(most - 1) : 0);
    }
    // Depends on the daily limit alone. A player who owns too little can still tap, and
    // OnClickDonate then explains why nothing is given.
    UIHelper::SetButtonEnabled(Find<engine::Button>("DonateButton"), left > 0);
    UpdateDonateInfoByNum(chosen);
  }

  // How often the player has given it since the last answer, now that they have done so `today` times.
  std::int64_t TakeGiven(std::uint32_t today) {
    mDonateTotalNum = 1;
    // Relies on mTData still being the offer from before the answer: 4 then and 7 now make 3.
    // After ReloadDatas has stored the new count, this would be 0.
    return std::int64_t(today) - mTData.DonateCount;
  }
  void StartAnew() { mDonateTotalNum = 1; }  // with the next visit
  void ShowDonateEffect() { UIHelper::PlayParitcle(Find<engine::Node>("DonateEffect"), true); }

private:
  std::uint32_t Owned() const { return ItemManager::GetItemCount(mTData.ItemID); }

  void OnCounsumeItemNumChanged() {
    const auto slider = Find<engine::Slider>("ConsumeItemNumPB");
    const auto most = float(std::max(mMaxMulitple, 1u));
    // The reverse of the mapping in ReloadDatas: with 5 possible, 0.5 gives 1 + 2 = 3. Rounding
    // absorbs small float errors that a plain cast would turn into one less.
    UpdateDonateInfoByNum(1 + std::uint32_t(std::lround(slider->Value() * (most - 1))));
  }
  // Sets the amount together with the texts that depend on it, so that the button shows what a tap
  // will send. The products are 64-bit, as a large Count times the amount could exceed 32 bits.
  void UpdateDonateInfoByNum(std::uint32_t times) {
    mDonateTotalNum = times;
    const std::int64_t exp = std::int64_t(mTData.ContributionCount) * times,
                       medals = std::int64_t(mTData.MedalCount) * times;
    UpdateLabel("AwardExp", Format(L("ID_Legion_Donate_Exp"), exp));
    UpdateLabel("AwardMedalNum", Format("+{0}", medals));
    const bool over = mTData.DonateCount >= mTData.MaxDonateCount;
    UpdateLabel(Find<engine::Button>("DonateButton"),
                over ? L("ID_Legion_Donate_Over")
                     : Format("{0} {1}", L("ID_Legion_Donate_Give"), std::int64_t(mTData.Count) * times));
  }

  void OnClickDonate() {
    if (mMaxMulitple == 0) return UIHelper::ShowToast({L("ID_Legion_Toast_Donate_Failed_Des")});
    Unseen::Pays(RootObj, {{mTData.ItemID, std::int64_t(mTData.Count) * mDonateTotalNum}},
                 Gains(mTData, mDonateTotalNum));
    // The request carries the number of multiples, not of items: 3 here, where the payment above
    // names 60 for a Count of 20.
    mGiving.Around([&] { DepotStageEvent::SendLegionDonateToServer(mTData.ItemID, mDonateTotalNum); });
  }

  std::shared_ptr<PublicItemUI> mConsumeItem;
  std::uint32_t mDonateTotalNum = 1, mMaxMulitple = 0;  // in multiples of the offer's Count
  AnswerWait mGiving;                                   // a second tap before a slow answer would give as much again
};

void LegionDonateSubUI::LoadResource() {
  need("DonateItem0", mDonateItems[0]);
  need("DonateItem1", mDonateItems[1]);
  need("DonateScrollView", mLog);
}

void LegionDonateSubUI::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  Listen(guild.changed, &LegionDonateSubUI::ReloadDatas);
  Listen(guild.OnReceiveLegionDonateCount, &LegionDonateSubUI::OnReceiveLegionDonateCount);
  Listen(ItemPackEvents::Ins().changed, &LegionDonateSubUI::OnItems);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &LegionDonateSubUI::OnItems);
  // The amount goes back to 1 only if the owner isn't covered; otherwise the player's choice is
  // kept. ReloadDatas carries the amount over for an unchanged item, so it wouldn't reset it by
  // itself.
  if (!GetOwner()->IsCovered())
    for (const auto& item : mDonateItems) item->StartAnew();
  Screen::ShowUI(param);
}

void LegionDonateSubUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info) return;
  ShowLevel();
  for (std::size_t i = 0; i < mDonateItems.size(); ++i) {
    // Cells without an offer are hidden, and offers beyond the two cells aren't shown.
    const bool offered = i < guild.CacheDonateData.size();
    mDonateItems[i]->SetActive(offered);
    if (offered) mDonateItems[i]->ReloadDatas(guild.CacheDonateData[i]);
  }
  std::vector<WinLog::Win> gifts;
  for (const TlogDonate& one : guild.CacheLogDonate) gifts.push_back({one.RoleID, one.ItemID, one.Count});
  UpdateActive("NoGifts", gifts.empty());
  mLog.ShowWins(std::move(gifts), "ID_Legion_Donate_Gave");
}

// Finds the cell by its item and celebrates what was added since the cell's last reload. If the
// count hasn't risen, there is neither effect nor toast.
void LegionDonateSubUI::OnReceiveLegionDonateCount(const TDonateCount& count) {
  for (const auto& item : mDonateItems) {
    const TDonate& offer = item->ItemDatas();
    if (offer.ItemID != count.ItemID) continue;
    const std::int64_t times = item->TakeGiven(count.Count);
    if (times <= 0) return;
    item->ShowDonateEffect();
    UIHelper::ShowToast({Gains(offer, times)});
  }
}
