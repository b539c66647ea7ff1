/*
 * Three windows that open over the capsule machine: one sells tickets, one lets the player pick a
 * reward, one explains the rules. They take the state of the event from CapsuleToyUIManager and
 * keep little of their own. The choice window sends nothing itself: it closes and passes the
 * number of the reward to OnChosen, whose owner makes the claim. The rules window reports its
 * closing to the server and stores the begin time of the event, by which WasRead tells this event
 * from another.
 */
#include "economy/draws/capsules/CapsulePanels.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "rules/economy/CapsuleRules.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/PriceButton.h"

#include <algorithm>

// ---- CapsuleToyUIPay: buying tickets

class CapsuleToyUIPay::PayItem : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    need("Tickets", mTickets);
    need("BuyButton", mBuy);
  }
  void Show(const StdCapsuletoysTopup& pack) {
    const auto offer = ChargeDatas::Ins().GetCardChargeItem(pack.Product);
    UpdateLabel("PackName", offer ? L(offer.item->ItemName) : "");
    UpdateActive("PackAbout", !pack.describe.empty());
    if (!pack.describe.empty()) UpdateLabel("PackAbout", L(pack.describe));
    const bool pictured = !pack.picture.empty();
    // A pack with a picture of its own shows that instead of the ticket item, so the item is
    // emptied with nullptr in that case.
    mTickets->Init(pictured ? nullptr : ItemData::CreatItemData(CapsuleRules::TicketItem(), 1), PublicItemUI::kNoCount);
    UpdateActive("Picture", pictured);
    if (pictured) UpdateTexture("Picture", GamePathHelper::GetVehicleTexturePath(pack.picture));
    mBuy->Show({.tag = std::string(pack.Product),
                .blocked = CapsuleToyUIManager::Ins().IsTimeToClose() ? L("ID_StdCapsuletoys_finish") : ""});
  }

private:
  std::shared_ptr<PublicItemUI> mTickets;
  std::shared_ptr<PriceButton> mBuy;
};

void CapsuleToyUIPay::LoadResource() {
  ClosesWith("CloseButton");
  need("Grid", mPayItems);
  need("Wallet", mWallet);
}

void CapsuleToyUIPay::ReloadDatas() {
  // Remembers the state that the buttons are built with, so that EverySecond rebuilds the list
  // when the machine closes or opens and not at each tick.
  mClosed = CapsuleToyUIManager::Ins().IsTimeToClose();
  std::vector<StdCapsuletoysTopup> packs;
  for (const StdCapsuletoysTopup& pack : GetMetaDataMap<StdCapsuletoysTopup>()) packs.push_back(pack);
  std::ranges::sort(packs, {}, &StdCapsuletoysTopup::ID);
  mPayItems.Show(std::move(packs), &PayItem::Show);
}

void CapsuleToyUIPay::EverySecond() {
  if (mClosed != CapsuleToyUIManager::Ins().IsTimeToClose()) ReloadDatas();
}

// ---- CapsuleToyUIChoiceItem: choosing a reward

class CapsuleToyUIChoiceItem::AwardItem : public Cell<> {
public:
  using Cell<>::Cell;
  VoidFunctionCallback OnChoose;
  void LoadUI() override {
    need("Item", mItem);
    // The callback is set once and looks up OnChoose at the time of the tap, so it follows
    // whatever number ReloadDatas last gave this cell.
    mItem->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) { OnChoose(); }});
  }
  void Show(const ItemCount& award, bool chosen) {
    mItem->Init(ItemData::CreatItemData(award.id, std::uint32_t(award.count)));
    UpdateActive("Choiced", chosen);
  }

private:
  std::shared_ptr<PublicItemUI> mItem;
};

void CapsuleToyUIChoiceItem::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mAwards);
  need("ConfirmButton").click(this, &CapsuleToyUIChoiceItem::OnConfirm);
}

void CapsuleToyUIChoiceItem::ShowUI(const Param& param) {
  mPitchOnIndex = 0;
  Screen::ShowUI(param);
}

void CapsuleToyUIChoiceItem::ReloadDatas() {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  const auto* award = CapsuleRules::AwardAt(datas.ActivityGroupId, datas.StarNum);
  Items awards = award ? CapsuleRules::ChoicesOf(*award) : Items();
  // Numbers count from 1: with three rewards, 3 names awards[2], while 0 or 4 leaves the name
  // empty. The name must be read before the list is moved into mAwards below.
  const bool chosen = mPitchOnIndex > 0 && mPitchOnIndex <= awards.size();
  UpdateLabel("Name", chosen ? UICommonUtil::GetItemName(awards[mPitchOnIndex - 1].id) : "");
  mAwards.Show(std::move(awards), [this](AwardItem& cell, const ItemCount& one, int index) {
    const std::uint32_t number = std::uint32_t(index) + 1;
    cell.OnChoose = {*this, [this, number] {
                       mPitchOnIndex = number;
                       ReloadDatas();
                     }};
    cell.Show(one, number == mPitchOnIndex);
  });
}

void CapsuleToyUIChoiceItem::OnConfirm() {
  if (!mPitchOnIndex) return UIHelper::ShowToast({L("ID_StdCapsuletoys_giftTip2")});
  // Copied before the window closes, so that nothing done on closing can alter the number that is
  // passed on.
  const std::uint32_t chosen = mPitchOnIndex;
  GetOwner()->PopUIBase();
  OnChosen(chosen);
}

// ---- CapsuleToyUIHelp: the rules

static std::string ReadKey() { return Format("{0}Ct_FirstActivity_Key", GlobalDatas::Datas().Uid); }

bool CapsuleToyUIHelp::WasRead() {
  // The key has the player's Uid, so accounts on one device are kept apart. An event with another
  // begin time counts as unread again.
  return GamePrefs::GetIntValue(ReadKey()) == int(CapsuleToyUIManager::Ins().ActivityBeginTime);
}

void CapsuleToyUIHelp::LoadResource() {
  ClosesWith("CloseButton", &CapsuleToyUIHelp::OnClose);
  need("Window", mPages);
  mPages->isRing = true;
  mPages->OnPage = {*this, [this](int page) {
                      UpdateActive("BGPanel", page == 0);
                      UpdateActive("TxtPanel", page == 1);
                      if (page == 1) UpdateScrollViewReposition("TxtPanel");  // the text begins at its first line
                    }};
}

void CapsuleToyUIHelp::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mPages->Show(2, 0);
}

void CapsuleToyUIHelp::OnClose() {
  // Stored and reported at each closing, also when the player opens the rules again later. Nothing
  // here checks WasRead first.
  GamePrefs::SetIntValue(ReadKey(), int(CapsuleToyUIManager::Ins().ActivityBeginTime));
  GetOwner()->PopUIBase();
  NetSubsystem::Send(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_GASHAPON, PROTO_GASHAPON::CM_GASHAPON_CLOSE_TIPS));
}
