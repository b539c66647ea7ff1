/*
 * Lets the player pick medals of each kind and sends the choice as a gift or an acceptance.
 * mChosen holds the choice: a cell reports its picker through OnCount, then Bound fits all numbers
 * to the daily limit and gives the cells their new ranges. ReloadDatas goes the same way when
 * stocks or limits change. MedalNumber and SurplusCount read mData unchecked, so their callers
 * need it to be set.
 */
#include "activities/medals/MedalExchangeSelectUI.h"

#include "base/Format.h"
#include "resources/looks/Items.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/count/CountControler.h"

#include <algorithm>
#include <numeric>

class MedalExchangeSelectUI::MedalExchangeSelectItem : public Cell<std::uint32_t> {
public:
  using Cell<std::uint32_t>::Cell;
  Callback<void(std::uint32_t kind, std::uint32_t count)> OnCount;
  SelectInputControler count;

  void LoadUI() override {
    need("SelectControler", count,
         CountPicker::CountChanged{*this, [this](std::uint32_t picked) { OnCount(mTData, picked); }});
  }
  void Show(std::uint32_t kind, std::uint32_t most) {
    mTData = kind;
    mMost = most;
    const int id = int(kFirstMedal + kind);
    UpdateSprite("ItemIcon", UICommonUtil::MedalIcon(id));
    UpdateLabel("ItemName", Format(L("ID_NameAndNote"), UICommonUtil::GetItemName(id), most));
  }
  void Bound(const MedalExchangeDataManager::Medals& chosen, std::uint32_t left) {
    const std::uint32_t own = chosen[mTData];
    // The range is what this kind already has plus what the limit still leaves, up to the
    // available number. With 5 available, 2 chosen and 1 left, the picker goes up to 3. The sum
    // can't overflow, because left is what remained after the chosen numbers were subtracted.
    count.ReloadDatas(int(std::min(mMost, own + left)), int(own));
  }

private:
  std::uint32_t mMost = 0;
};

void MedalExchangeSelectUI::LoadResource() {
  ClosesWith("CloseButton", "CancelButton");
  need("SelectItemTable", mItems);
  mItems.OnNew([this](MedalExchangeSelectItem& cell) { cell.OnCount = {this, &MedalExchangeSelectUI::OnCount}; });
  need("ConfirmButton").click(this, &MedalExchangeSelectUI::OnClickSendButton);
  mAnswer.Holds(Find<engine::Node>("ConfirmButton"));
}

// The numbers change at midnight, with new gifts, and with a late answer to the last one.
void MedalExchangeSelectUI::ShowUI(const Param& param) {
  Listen(MedalExchangeDataManager::Ins().OnReceiveGiveCallBack, &MedalExchangeSelectUI::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &MedalExchangeSelectUI::ReloadDatas);
  Dialog<SelectSubUIParam>::ShowUI(param);
  if (!mData) return;
  OtherRoles::Ins().GetOtherRoleInfo(
      mData->RoleId, {*this, [this](const OtherRoleInfo& who) {
                        UpdateLabel("Title", Format(L("ID_Tip_Value"),
                                                    L(mData->gives ? "ID_MedalExchangeGive" : "ID_MedalExchangeTake"),
                                                    who.about.RoleName));
                      }});
}

MedalExchangeDataManager::Medals MedalExchangeSelectUI::MedalNumber() const {
  return mData->gives ? MedalExchangeDataManager::Own() : MedalExchangeDataManager::Ins().WaitingFrom(mData->RoleId);
}
std::uint32_t MedalExchangeSelectUI::SurplusCount() const {
  const auto& medals = MedalExchangeDataManager::Ins();
  return mData->gives ? medals.GiveSurplusCount() : medals.ReceiveSurplusCount();
}

void MedalExchangeSelectUI::ReloadDatas() {
  if (!mData) return;
  UpdateLabel("ConfirmButton", L(mData->gives ? "ID_Give" : "ID_Receive"));
  const MedalExchangeDataManager::Medals most = MedalNumber();
  std::vector<std::uint32_t> kinds;
  for (std::uint32_t i = 0; i < kMedalKinds; ++i) {
    // A kind that has run out gets no row below, so its number must drop to 0 here; otherwise it
    // would be sent without being visible.
    mChosen[i] = std::min(mChosen[i], most[i]);
    if (most[i]) kinds.push_back(i);
  }
  // Rows skip empty kinds, so a cell is told its kind and can't use its row index. The copy of
  // most stays valid if a cell is filled after this method returns.
  mItems.Show(std::move(kinds),
              [most](MedalExchangeSelectItem& cell, std::uint32_t kind) { cell.Show(kind, most[kind]); });
  Bound();
}

void MedalExchangeSelectUI::OnCount(std::uint32_t kind, std::uint32_t count) {
  if (!mData) return;
  mChosen[kind] = count;
  Bound();
}

// The daily limit applies to the sum of all kinds.
void MedalExchangeSelectUI::Bound() {
  std::uint32_t left = SurplusCount();
  UpdateLabel("Surplus", left == MedalExchangeDataManager::kNoLimit ? "" : Format(L("ID_MedalExchangeSurplus"), left));
  // Lower kinds come first when the limit is short: with 5 left and 3 and 4 chosen, they become 3
  // and 2, and nothing is left for later kinds.
  for (std::uint32_t& chosen : mChosen) {
    chosen = std::min(chosen, left);
    left -= chosen;
  }
  mItems.Each([&](MedalExchangeSelectItem& cell, int) { cell.Bound(mChosen, left); });
}

void MedalExchangeSelectUI::OnClickSendButton() {
  if (!mData) return;
  if (std::accumulate(mChosen.begin(), mChosen.end(), 0u) == 0)
    return UIHelper::ShowToast({.mDesc = L("ID_MedalExchangeUnSelectTips")});
  // From here on the parameters come from Close and no longer from mData. mChosen is still needed
  // after closing; OnNewData resets it for the next friend.
  const auto asked = Close();
  if (asked->gives) {
    mAnswer.Around([&] { MedalExchangeDataManager::GiveMedal(asked->RoleId, mChosen); });
  } else {
    mAnswer.Around([&] { MedalExchangeDataManager::Ins().ReceiveMedal(asked->RoleId, mChosen); });
  }
}
