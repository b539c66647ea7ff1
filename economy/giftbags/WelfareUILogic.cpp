/*
 * Lists the permanent offers of the StdWelfare table, with a cell for each. ReloadDatas picks and
 * sorts the rows, and each cell asks Welfare and ChargeDatas about the state of its offer. The
 * five events that ShowUI listens to cover the sources of that state: cards, subscription, funds,
 * their tasks and the shop's list. Claiming goes through Welfare::Take, which sends the requests;
 * the cells change when the data reports back.
 */
#include "economy/giftbags/WelfareUILogic.h"

#include "base/Format.h"
#include "economy/giftbags/Welfare.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/giftbags/SubscriptionDatas.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/PriceButton.h"

#include <algorithm>

// An offer in the list. Tapping the cell or its details button opens the offer's screen. Of the
// claim, buy and details buttons an unlocked offer shows exactly one, in this order of preference,
// and a locked offer shows none.
class WelfareUILogic::WelfareItemUI : public Cell<const StdWelfare*> {
public:
  using Cell<const StdWelfare*>::Cell;

  void LoadUI() override {
    const auto open = [this](const Ref<engine::Node>&) { Open(); };
    AddWidgetClickCallback(RootObj, {*this, open});
    need("DetailsButton").click({*this, open});
    need("BuyButton", mBuy);
    need("GetButton", mGet);
    // Take returns false when it had nothing to send, for example because the player has to choose
    // a reward first. The offer's own screen then takes over.
    mGet->OnClaim = {*this, [this] {
                       if (!Welfare::Take(Function())) Open();
                     }};
  }

  void Show(const StdWelfare* row) {
    // Function() reads mTData, so the row must be stored before the questions about it below.
    mTData = row;
    const auto icon = Find<engine::Picture>("Icon");
    UIHelper::UpdateIcon(icon, row->background, GamePathHelper::GetWelfareTexPath(row->background));
    UpdateLabel("TitleLab", L(row->title));
    const bool open = FunctionUnlockManager::QueryFunctionUnlockState(row->functionopenID);
    UpdateAlpha(icon, open ? 1 : 0.4f);
    UpdateLabel("Content1Lab", TextOf(*row));
    UpdateActive("Lock", !open);
    // Opens is null for an unlocked function and also when the table has no row for it; the rank's
    // icon and text then stay as they are.
    if (const auto* opens = open ? nullptr : GetMetaData<StdFunctionOpen>(row->functionopenID)) {
      UpdateTexture("UnlockMilitaryIcon", UICommonUtil::MilitaryRankPicture(opens->level));
      UpdateLabel("UnlockTipLabel", UICommonUtil::UnlocksAtRank(opens->level));
    }
    const int waits = Welfare::Waits(Function());
    const bool owned = Welfare::Owns(Function());
    UpdateActive("State", owned);
    UpdateLabel("State", L("ID_Shop_Owned"));
    const std::string tag(Welfare::TagOf(Function()));
    // Claiming goes before buying, and an owned offer isn't sold again here. The shop must also
    // have an item under the tag. An unlocked card that is owned and has nothing to claim thus
    // ends up with the details button.
    const bool sells = open && !waits && !owned && ChargeDatas::Ins().GetCardChargeItem(tag);
    // The red point stands for the free vehicle only; waiting gifts show by their claim button.
    UpdateActive("RedPoint", Welfare::CanTry(Function()));
    UpdateActive("GetButton", waits > 0);
    UpdateActive("BuyButton", sells);
    UpdateActive("DetailsButton", open && !waits && !sells);
    if (waits) mGet->Show(Claim::Now);
    if (sells) mBuy->Show({.tag = tag});
  }

private:
  // A card says something else to players who have its vehicle already.
  std::string TextOf(const StdWelfare& row) const {
    // The card is null for offers that aren't cards, which use the texts of the table row.
    const auto* card = CardDatas::Ins().GetCardByName(Welfare::TagOf(Function()));
    if (card && CardDatas::IsReplaced(*card)) return L(card->describe);
    return row.content2.empty() ? L(row.content1) : L(row.content1) + "\n" + L(row.content2);
  }
  FunctionType Function() const { return FunctionType(mTData->functionopenID); }
  void Open() { UICommon::ShowQuickUI({mTData->functionopenID}); }
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<ClaimButton> mGet;
};

void WelfareUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mItemUIList);
  need("Wallet", mWallet);
}

void WelfareUILogic::ShowUI(const Param& param) {
  // Several sources can change a row, and each of them leads to the same full reload.
  Listen(CardDatas::Ins().changed, &WelfareUILogic::ReloadDatas);
  Listen(SubscriptionDatas::Ins().changed, &WelfareUILogic::ReloadDatas);
  Listen(GrowFundDataManager::Ins().changed, &WelfareUILogic::ReloadDatas);
  Listen(GrowFundDataManager::Ins().tasks.changed, &WelfareUILogic::ReloadDatas);
  Listen(ChargeEvents::Ins().onChargeListUpdate, &WelfareUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void WelfareUILogic::ReloadDatas() {
  constexpr std::int32_t kElsewhere[] = {1, 6};  // rows that other screens show
  std::vector<const StdWelfare*> rows;
  // The cells get pointers into the table, not copies of its rows.
  for (const StdWelfare& row : GetMetaDataMap<StdWelfare>())
    if (row.isShow == 1 && !std::ranges::count(kElsewhere, row.ID)) rows.push_back(&row);
  // Rows with the same sort value come in no guaranteed order.
  std::ranges::sort(rows, {}, &StdWelfare::sort);
  mItemUIList.Show(std::move(rows), &WelfareItemUI::Show, kKeepPlace);
}
