/*
 * Lists the items that the player lacks in one grid and the sources of the chosen one in another,
 * with an offer to buy it. ReloadDatas shows the list and hands one item to
 * OnSelectGoodsSourceItem, which fills the second grid and starts or hides the offer. A purchase
 * goes from mCashBuy through OnClickCashBuy to mBuyAlert, which asks once more. When the bag
 * changes, ReceiveItems removes what is no longer missing and reloads, and an empty list closes
 * the dialog.
 */
#include "economy/shop/GoodsSourceUILogic.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/items/AboutItem.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <limits>

namespace {

// One of the numbered sources in a row of StdItemSource; without a row, the shop that sells the item (a StdQuickJump).
struct ItemSource {
  const StdItemSource* row = nullptr;
  int number = 0;
  std::string Text(std::string_view column) const {
    return LParsed(row->GetStringProperty(Format("{0}{1}", column, number)));
  }
  int Number(std::string_view column) const { return row->GetIntProperty(Format("{0}{1}", column, number)); }
};

// An id other than 0 picks the table row in place of the item's own. Empty columns are skipped but
// the numbers stay those of the columns: with only Source1 and Source3 set, the result holds 1 and
// 3. The item's jumpshop counts only if there is no row at all, so a row without sources gives an
// empty list.
std::vector<ItemSource> SourcesOf(const ItemData& item, std::int64_t id) {
  constexpr int kMost = 10;
  std::vector<ItemSource> sources;
  const StdItemSource* row = GetMetaData<StdItemSource>(id ? id : item.ItemStdID());
  for (int i = 1; row && i <= kMost; ++i)
    if (ItemSource{row, i}.Number("Source")) sources.push_back({row, i});
  if (!row && item.mItemData && item.mItemData->jumpshop > 0) sources.push_back({nullptr, item.mItemData->jumpshop});
  return sources;
}

// Owning 3 of 5 is missing, 5 of 5 isn't. Items for which ShowOwnTip holds don't count as missing,
// even if the player has none.
bool IsMissing(const std::shared_ptr<ItemData>& item) {
  return ItemManager::HowMany(item->ItemStdID()) < item->mItem.Num && !ItemData::ShowOwnTip(item->mItemData);
}
bool IsCommander(const std::shared_ptr<ItemData>& item) {
  return TurnsInto(item->mItemData, PROTO_ITEMPACK::ItemType_Commander);
}

}  // namespace

void UISubsystem::ShowGoodsSource(GoodsSourceParam param) {
  if (UISubsystem* const all = Ins()) all->OnShowGoodsSource();
  PushUIPlugin<GoodsSourceUILogic>(nullptr, std::move(param));
}

// ---- cells

class GoodsSourceUILogic::GoodsSourceItemUI : public Named<PublicItemUI> {
public:
  using Named<PublicItemUI>::Named;
  void Show(const std::shared_ptr<ItemData>& item) {
    // HowMany is unsigned but Init takes an int: 3,000,000,000 is shown as 2,147,483,647 instead
    // of turning negative.
    constexpr std::uint32_t kMost = std::numeric_limits<int>::max();
    Init(item, int(std::min(ItemManager::HowMany(item->ItemStdID()), kMost)),
         IsMissing(item) ? UICommonUtil::Ink("bad") : UICommonUtil::ColorDefault);
  }
  void SetSelectHighlight(bool on) { UpdateActive("SelectState", on); }
};

class GoodsSourceUILogic::SourceItemProfile : public Cell<ItemSource> {
public:
  explicit SourceItemProfile(Ref<engine::Node> row) : Cell<ItemSource>(std::move(row), true) {}
  void ReloadDatas(ItemSource source) override {
    mTData = source;
    UpdateActive("DesLabel", source.row != nullptr);
    // Text and Number read the row, so a source without one has to return before they are called.
    if (!source.row) {
      UpdateSprite("IconTexture", "source.shop");
      return UpdateLabel("SourceLabel", L(Format("ID_SourceName_{0}", source.number)));
    }
    UpdateSprite("IconTexture", std::string(source.row->GetStringProperty(Format("SourceIcon{0}", source.number))));
    UpdateLabel("DesLabel", source.Text("SourceDesc"));
    UpdateLabel("SourceLabel", source.Text("SourceName"));
  }
  void OnClickItem(Ref<engine::Node>) override {
    // Without a row the number itself is the jump's ID. With one it is only the column's number,
    // and the ID stands in that column.
    if (!mTData.row) return UICommon::ShowQuickUI({mTData.number});
    const int about = mTData.Number("SourceParm");  // parameter for the screen that the jump opens
    UICommon::ShowQuickUI({mTData.Number("Source"), about > 0 ? Param(about) : Param()});
  }
};

// ---- GoodsSourceUILogic

void GoodsSourceUILogic::LoadResource() {
  ClosesWith("CloseButton", &GoodsSourceUILogic::OnQuitUI);
  ItemPackEvents::Ins().changed += {this, &GoodsSourceUILogic::ReceiveItems};
  need("ItemGrid", mItems, "goodsourceItem_{0}");
  need("SourceGrid", mSources, "sourceItem_{0}");
  need("BuyAlert", mBuyAlert);
  mBuyAlert->answer.Holds(Find<engine::Node>("BuyButton"));
  need("CashBuyObj", mCashBuy, CashBuyAleart::DelegateClickCashbuy(this, &GoodsSourceUILogic::OnClickCashBuy));
  mItems.OnNew([this](GoodsSourceItemUI& cell) {
    cell.SetItemClickCallBack({this, &GoodsSourceUILogic::OnSelectGoodsSourceItem});
  });
}

void GoodsSourceUILogic::ShowUI(const Param& param) {
  // CashBuyAleart::Init keeps the chosen number only while its cell is shown, so hiding it here
  // makes the next offer start from the missing number.
  if (param)
    mCashBuy->SetActive(false);  // its number begins again
  else
    ForgetObtained();  // the player returns from a screen where they may have got some
  RecordDialog::ShowUI(param);
  mBuyAlert->SetActive(false);
}

void GoodsSourceUILogic::ReloadDatas() {
  if (!mData) return;
  // At first mChosen is null and so not in the list, which makes the first item the chosen one.
  const bool gone = std::ranges::find(mData->Items, mChosen) == mData->Items.end();
  // This must come before the check for an empty list: OnQuitUI would otherwise only take back the
  // open confirmation and leave the dialog standing without items.
  if (gone) mBuyAlert->SetActive(false);
  if (mData->Items.empty()) return OnQuitUI();
  // Missing commanders stay in the list, but if nothing else is missing the title changes to the
  // other text.
  const bool missing =
      std::ranges::any_of(mData->Items, [](const auto& item) { return IsMissing(item) && !IsCommander(item); });
  UpdateLabel("titleLabel", L(missing ? "ID_GoodSourceInfo" : "ID_GetResouceTip2"));
  // Selecting an item reads this flag and highlights one of the cells, so both the flag and the
  // cells have to be ready before the call below.
  mTitleAsks = !missing;
  mItems.Show(mData->Items, &GoodsSourceItemUI::Show, kKeepPlace);
  // Who comes back from a source, or gets something else meanwhile, goes on with the item that they have chosen.
  OnSelectGoodsSourceItem(gone ? mData->Items.front() : mChosen);
}

void GoodsSourceUILogic::OnSelectGoodsSourceItem(const std::shared_ptr<ItemData>& item) {
  mChosen = item;
  // Compares the pointers, not the item IDs, so two entries of the same item aren't highlighted
  // together.
  mItems.Each([&item](GoodsSourceItemUI& cell, int) { cell.SetSelectHighlight(cell.ItemUIdata() == item); });
  auto sources = SourcesOf(*item, mData->Sources);
  UpdateActive("DesLabeltips", !mTitleAsks && !sources.empty());
  const bool explains = sources.empty() && item->mItemData;  // its description says where it comes from
  if (explains) UpdateLabel("ItemAbout", AboutItem(*item->mItemData));
  UpdateActive("ItemAbout", explains);
  mSources.Show(std::move(sources), &SourceItemProfile::ReloadDatas);
  engine::ArrangeSoon(*Find<engine::Node>("SourceGrid"));
  // The offer needs a row under the item's own ID, even if the sources shown come from another
  // one.
  if (GetMetaData<StdItemSource>(item->ItemStdID()) && IsMissing(item) && item->mItemData->can_quick_buy == 1)
    mCashBuy->Init(item);
  else
    mCashBuy->SetActive(false);
}

void GoodsSourceUILogic::ReceiveItems() {
  // A hidden dialog ignores the change: ShowUI without a parameter removes the obtained items when
  // the player returns.
  if (!IsVisible()) return;
  ForgetObtained();
  ReloadDatas();
}
void GoodsSourceUILogic::ForgetObtained() {
  if (mData) std::erase_if(mData->Items, std::not_fn(IsMissing));
}

void GoodsSourceUILogic::OnQuitUI() {
  if (mBuyAlert->IsShown()) return mBuyAlert->SetActive(false);  // the Back key first takes back the purchase
  // The callback runs after Close, so a screen that it opens doesn't find this dialog still open.
  if (const auto data = Close()) data->OnCloseUICallback();
}
