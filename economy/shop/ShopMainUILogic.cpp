#include "economy/shop/ShopMainUILogic.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "economy/shop/screens/ShopPreviewUI.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/obtain/ObtainItemData.h"

#include <algorithm>

class ShopMainUILogic::ShopTabItem : public Cell<std::uint32_t> {
public:
  explicit ShopTabItem(Ref<engine::Node> object) : Cell<std::uint32_t>(std::move(object), true) {}
  TFunctionCallback<std::uint32_t> OnSelect;
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData); }
  void Show(const ShopTab& tab, bool chosen) {
    mTData = tab.shop;
    RootObj->name = Format("Shop{0}", tab.shop);  // for who looks for it by name: scripts, the guide
    UpdateLabel("TabLabel", L(tab.name));
    UpdateEnabled(RootObj->Get<engine::Button>(), !chosen);
    UpdateActive("RedPoint", ShopLotteries::Ins().HasFree(tab.shop));
  }
};

void ShopMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &ShopMainUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("TabGrid", mShopTabItems);
  mShopTabItems.OnNew([this](ShopTabItem& cell) { cell.OnSelect = {this, &ShopMainUILogic::OnClickTab}; });
}

void ShopMainUILogic::Read(const Param& param) {
  std::vector<std::int64_t> numbers;
  if (const auto place = param.Int())
    numbers = {*place};
  else
    ForEachPart(param.Text(), "|",
                [&](std::string_view part) { numbers.push_back(ReadNumber<std::int64_t>(part).value_or(0)); });
  mEShopShowType = numbers.empty() || !numbers[0] ? EShopShowType::ShopUI : EShopShowType(numbers[0]);
  if (numbers.size() > 1) mShopID = std::uint32_t(numbers[1]);
}

void ShopMainUILogic::ShowUI(const Param& param) {
  const bool returns = CurHideUIType == HideUIType::Forward;  // another screen lay over it: he goes on where he was
  if (!returns) {
    SoundReplace::PlayUISound("打开商城");
    Read(param);
  }
  mTabs = OpenShopTabs(mEShopShowType);
  Screen::ShowUI(param);
  UpdateLabel("Title", L(mEShopShowType == EShopShowType::SupplyShopUI ? "ID_Welfare" : "ID_Shop"));
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopMainUILogic::ReloadDatas);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryResult, &ShopMainUILogic::OnReceiveShopLotteryResult);
  if (!mTabs.empty()) Select(Current() ? *Current() : mTabs.front());
}

void ShopMainUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

void ShopMainUILogic::ReloadDatas() {
  mShopTabItems.Show(mTabs, [this](ShopTabItem& cell, const ShopTab& tab) { cell.Show(tab, tab.shop == mShopID); });
}

const ShopTab* ShopMainUILogic::Current() const {
  const auto tab = std::ranges::find(mTabs, mShopID, &ShopTab::shop);
  return tab == mTabs.end() ? nullptr : &*tab;
}

void ShopMainUILogic::OnClickTab(std::uint32_t shop) {
  const auto tab = std::ranges::find(mTabs, shop, &ShopTab::shop);
  if (tab == mTabs.end() || shop == mShopID || !IsCanClose()) return;
  SoundReplace::PlayUISound("切换商店");
  Select(*tab);
}

void ShopMainUILogic::Select(const ShopTab& tab) {
  mShopID = tab.shop;
  ReloadDatas();
  mPlayerCurrencyUI->ReloadDatas(tab.currencies);
  const std::string tip = Format("ID_Shop_Tip{0}", tab.shop);
  UpdateLabel("ShopTip", StringMessageLoc::Exists(tip) ? L(tip) : "");
  LoadProbabilityPrompt(tab.help.empty() ? "" : L(tab.help), "ID_ProbabilityPrompt");
  UpdateActive("ProbabilityPromptBtn", !tab.help.empty());
  PopAllUI();
  PushUIBase(PanelOf(tab), std::int32_t(tab.shop));
}

Ref<UIBase> ShopMainUILogic::PanelOf(const ShopTab& tab) {
  Ref<UIBase>& panel = mPanels[tab.shop];
  if (!panel) {
    panel = AddSubUI(tab.panel.create());
    NamedUI::BindPanel(this, *panel,
                       engine::Module<engine::Layouts>().Make(tab.panel.layout, Find<engine::Node>("ShopPlace")));
  }
  return panel;
}

void ShopMainUILogic::OpenPreviewUI(int preview) {
  if (!mPreview) {
    const auto panel = Ref<UIBase>(AddSubUI(std::make_unique<ShopUI::ShopPreviewUI>()));
    NamedUI::BindPanel(this, *panel,
                       engine::Module<engine::Layouts>().Make("ShopPreviewUI", Find<engine::Node>("ShopPlace")));
    mPreview = panel;
  }
  PushUIBase(mPreview, preview);
}

void ShopMainUILogic::OnReceiveShopLotteryResult(const PROTO_SHOP::TSM_LOTTERY_RESULT& result) {
  const ShopTab* tab = Current();
  if (!tab || tab->shop != result.shop_id || tab->showsResults) return;
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const auto& one : result.item_list)
    if (auto item = ItemData::CreatItemData(one.std_id, one.count)) come->AddRepeat(std::move(item));
  if (!come->ItemList.empty()) UIHelper::ShowObtainItem(come);
}

void ShopMainUILogic::OnClickCloseButton() {
  if (!IsCanClose()) return;
  SoundReplace::PlayUISound("关闭商城");
  mShopID = 0;
  UISubsystem::CloseUI(this);
}
