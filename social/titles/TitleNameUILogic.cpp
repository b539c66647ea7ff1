#include "social/titles/TitleNameUILogic.h"

#include "resources/GamePathHelper.h"
#include "social/titles/TitleNameManager.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr auto kTheme = PROTO_TITLE::eTitleType_Theme;

bool IsUsed(const StdTitle* title) { return title && std::uint32_t(title->ID) == TitleNameManager::Ins().Worn(kTheme); }

}  // namespace

void TitleSelectItem::ReloadDatas(const StdTitle* title) {
  mTData = title;
  UpdateLabel("TitleNameLabel", L(title->Titlename));
  UpdateTexture("ItemIcon", GamePathHelper::GetMemberPath(title->Stunt));
  UpdateActive("Useidentification", IsUsed(title));
}
void TitleSelectItem::RefreshSelectInfo(const StdTitle* picked) { UpdateActive("SelectFrame", mTData == picked); }

void TitleNameUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("SelectGrid", mItems);
  mItems.OnNew([this](TitleSelectItem& item) { item.OnClickCallBack = {this, &TitleNameUILogic::SelectItemCallBack}; });
  need("OpButton").click(this, &TitleNameUILogic::OnClickOpCallBack);
}

void TitleNameUILogic::ShowUI(const Param& param) {
  mPicked = nullptr;
  Listen(TitleNameManager::Ins().OnReceiveTitleInfoCallBack, &TitleNameUILogic::ReloadDatas);
  TitleNameManager::RequestTitle();
  Screen::ShowUI(param);
}
void TitleNameUILogic::HideUI() {
  Unlisten(TitleNameManager::Ins().OnReceiveTitleInfoCallBack, &TitleNameUILogic::ReloadDatas);
  Screen::HideUI();
}

void TitleNameUILogic::ReloadDatas() {
  mItems.Show(TitleNameManager::Ins().TitleIDList(kTheme), &TitleSelectItem::ReloadDatas, kKeepPlace);
  SelectItemCallBack(mPicked ? mPicked : GetMetaData<StdTitle>(TitleNameManager::Ins().Worn(kTheme)));
}

void TitleNameUILogic::SelectItemCallBack(const StdTitle* title) {
  mPicked = title;
  mItems.Each([title](TitleSelectItem& item, int) { item.RefreshSelectInfo(title); });
  UIHelper::SetButtonEnabled(Find<engine::Button>("OpButton"), title && !IsUsed(title));
}

void TitleNameUILogic::OnClickOpCallBack() {
  if (mPicked) TitleNameManager::Ins().Use(*mPicked);
}
