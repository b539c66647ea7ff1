#include "economy/shop/GoodsSourceUILogic.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"
#include "garage/items/ItemManager.h"
#include "garage/items/ItemPackMessages.h"
#include "tables/store.h"
#include "ui/items/PublicItemUI.h"
#include "ui/jumps/UICommon.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Quality.h"

#include <limits>

namespace {

struct ItemSourceData {
  std::int32_t SourceId = 0;  // QuickUIType
  std::string SourceName, SourceIcon, SourceDes;
  std::int32_t SourceParm = 0;  // for the screen that the jump opens; below 1: none
};

std::vector<ItemSourceData> SourcesIn(const StdItemSource* row) {
  std::vector<ItemSourceData> sources;
  for (int n = 1; row && n <= 10; ++n) {
    const auto number = [&](std::string_view column) { return row->GetIntProperty(Format("{0}{1}", column, n)); };
    const auto text = [&](std::string_view column) {
      return std::string(row->GetStringProperty(Format("{0}{1}", column, n)));
    };
    if (const std::int32_t id = number("Source"))
      sources.push_back({id, text("SourceName"), text("SourceIcon"), text("SourceDesc"), number("SourceParm")});
  }
  return sources;
}

bool IsMissing(const std::shared_ptr<ItemData>& item) {
  return ItemManager::GetItemCount(item->ItemStdID()) < item->mItem.Num;
}

// As many copies of the template as there are things to show; those that are left over are hidden.
template <class Cell, class Data, class Make, class Fill>
void ShowAll(std::vector<std::shared_ptr<Cell>>& cells, const std::vector<Data>& all, Make make, Fill fill) {
  while (cells.size() < all.size()) cells.push_back(make(cells.size()));
  for (std::size_t i = 0; i < cells.size(); ++i) {
    cells[i]->SetActive(i < all.size());
    if (i < all.size()) fill(*cells[i], all[i]);
  }
}

Ref<engine::Node> Copy(const Ref<engine::Node>& original, std::string_view name, std::size_t index) {
  const Ref<engine::Node> copy = UIBinding::NewUIObjectInstance(original);
  if (copy) copy->name = Format(name, index);
  return copy;
}

}  // namespace

// ---- cells

class GoodsSourceUILogic::GoodsSourceItemUI : public PublicItemUI {
public:
  using PublicItemUI::PublicItemUI;
  void LoadUI() override {
    PublicItemUI::LoadUI();
    need("SelectState", mSelectState);
    SetSelectHighlight(false);
  }
  void SetSelectHighlight(bool on) { UpdateActive(mSelectState, on); }

private:
  Ref<engine::Node> mSelectState;
};

class GoodsSourceUILogic::SourceItemProfile : public UIItemBase<ItemSourceData> {
public:
  explicit SourceItemProfile(Ref<engine::Node> row) : UIItemBase(std::move(row), true) {}
  void LoadUI() override {
    need("IconTexture", mIconTexture);
    need("DesLabel", mDesLabel);
    need("SourceLabel", mSourceLabel);
  }
  void ReloadDatas(ItemSourceData source) override {
    UpdateSprite(mIconTexture, source.SourceIcon);
    UpdateLabel(mDesLabel, LParsed(source.SourceDes));
    UpdateLabel(mSourceLabel, LParsed(source.SourceName));
    UIItemBase::ReloadDatas(std::move(source));
  }
  void OnClickItem(Ref<engine::Node>) override {
    UICommon::ShowQuickUI({mTData.SourceId, mTData.SourceParm > 0 ? Param(mTData.SourceParm) : Param()});
  }

private:
  Ref<engine::Sprite> mIconTexture;
  Ref<engine::Label> mDesLabel, mSourceLabel;
};

// ---- the screen

void GoodsSourceUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  RecordDialog::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  OnCloseUI = {this, &GoodsSourceUILogic::OnQuitUI};
  Listen(ItemPackEvents::Ins().OnReceiveAddItem, &GoodsSourceUILogic::ReceiveItems);
  Listen(ItemPackEvents::Ins().OnReceiveUpdateItem, &GoodsSourceUILogic::ReceiveItems);
}

void GoodsSourceUILogic::LoadResource() {
  need("titleLabel").text("ID_GoodSourceInfo");
  need("DesLabeltips").text("ID_GetResouceTip2");
  need("CloseButton").click(this, &GoodsSourceUILogic::OnQuitUI);
  need("ItemProfile", mItemProfile);
  need("SourceItem", mSourceItem);
  need("ItemGrid", mItemGrid);
  need("SourceGrid", mSourceGrid);
  need("ItemScrollView", mItemScrollView);
  need("SourceScrollView", mSourceScrollView);
  UpdateActive(mItemProfile, false);
  UpdateActive(mSourceItem, false);
  Ref<engine::Node> offer, question;
  need("CashBuyObj", offer);
  need("BuyAlert", question);
  mCashBuy =
      MakeCell<CashBuyAleart>(offer, CashBuyAleart::DelegateClickCashbuy(this, &GoodsSourceUILogic::OnClickCashBuy));
  mBuyAlert = MakeCell<TwiceBuyAlert>(question);
}

void GoodsSourceUILogic::ShowUI(const Param& param) {
  if (!param) ForgetObtained();  // the player comes back from where he may have got some
  RecordDialog::ShowUI(param);
  mBuyAlert->SetActive(false);
}

void GoodsSourceUILogic::ReloadDatas() {
  if (!mData) return;
  if (mData->Items.empty()) return OnQuitUI({});
  ShowAll(
      mListGoodsSourceItem, mData->Items,
      [this](std::size_t i) {
        const auto cell = MakeCell<GoodsSourceItemUI>(Copy(mItemProfile, "goodsourceItem_{0}", i));
        cell->SetItemClickCallBack({this, &GoodsSourceUILogic::OnSelectGoodsSourceItem});
        return cell;
      },
      [](GoodsSourceItemUI& cell, const std::shared_ptr<ItemData>& item) {
        constexpr std::uint32_t kMost = std::numeric_limits<int>::max();
        cell.Init(item, int(std::min(ItemManager::GetItemCount(item->ItemStdID()), kMost)),
                  IsMissing(item) ? UICommonUtil::Rgb(0xFF5A4A) : UICommonUtil::ColorDefault);
      });
  UpdateGridReposition(mItemGrid);
  UpdateScrollViewReposition(mItemScrollView);
  OnSelectGoodsSourceItem(mData->Items.front());
}

void GoodsSourceUILogic::OnSelectGoodsSourceItem(const std::shared_ptr<ItemData>& item) {
  for (const auto& cell : mListGoodsSourceItem) cell->SetSelectHighlight(cell->ItemUIdata() == item);
  const StdItemSource* row = GetMetaData<StdItemSource>(item->ItemStdID());
  ShowAll(
      mListSourceItem, SourcesIn(row),
      [this](std::size_t i) { return MakeCell<SourceItemProfile>(Copy(mSourceItem, "sourceItem_{0}", i)); },
      [](SourceItemProfile& row, const ItemSourceData& source) { row.ReloadDatas(source); });
  UpdateGridReposition(mSourceGrid);
  UpdateScrollViewReposition(mSourceScrollView);
  if (row && IsMissing(item) && item->mItemData->can_quick_buy == 1)
    mCashBuy->Init(item);
  else
    mCashBuy->SetActive(false);
}

void GoodsSourceUILogic::ReceiveItems() {
  if (!IsVisible()) return;
  ForgetObtained();
  ReloadDatas();
}
void GoodsSourceUILogic::ForgetObtained() {
  if (mData) std::erase_if(mData->Items, std::not_fn(IsMissing));
}

void GoodsSourceUILogic::OnQuitUI(Ref<engine::Node>) {
  if (const auto data = Close()) data->OnCloseUICallback();
}
