#include "ui/tabs/CommonTabUILogic.h"

#include "core/app/GameManager.h"
#include "engine/ui/arrange.h"
#include "ui/Refreshing.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"

#include <algorithm>

// ---- CommonTab: one tab

void CommonTab::LoadUI() {
  find("ActiveObject", mActiveObject);
  find("DeActiveObject", mDeActiveObject);
  find("RedPoint", mRedPoint);
  find("TabItemBg", mTabItemBg);
  find("TabIcon", mTabIcon);
  find("Name", mName);
  find("DefaultName", mDefaultName);
  find("TabActivityBg", mTabActivityBg);
  if (mTabItemBg) mOwnBg = mTabItemBg->sprite;
  AddWidgetClickCallback(RootObj, {this, &CommonTab::OnClick});
}

void CommonTab::OnClick(Ref<engine::Node>) {
  if (!mIsSelect && mTabData) ClickTabCallBack(mTabData);
}

void CommonTab::SetTabItem(std::shared_ptr<CommonTabData> entry) {
  mTabData = std::move(entry);
  UpdateActive(RootObj, true);
  RefrshRedPoint(mTabData->IsShowRedPoint);
  UpdateLabel(mName, mTabData->TabName);
  UpdateLabel(mDefaultName, mTabData->TabName);
  UIHelper::SetSpriteInfo(mTabIcon, mTabData->IconName);
  UIHelper::UpdateTexture(mTabActivityBg, mTabData->BgNamePath);
}

void CommonTab::SetSelectStatus(bool selected, bool setColor) {
  mIsSelect = selected;
  UpdateActive(mActiveObject, selected);
  UpdateActive(mDeActiveObject, !selected);
  const engine::Color colour = selected ? mTabData->SelectColor : mTabData->DefaultColor;
  if (setColor) UpdateColor(mName, colour);
  if (mTabData->IsSetIconColor) SetTabIconColor(colour);
  UpdateLabelGradient(mName, selected);
  const std::string& ground = selected ? mTabData->SelectBgName : mTabData->DefaultBgName;
  UpdateSprite(mTabItemBg, !ground.empty() ? ground : selected ? mOwnBg + ".on" : mOwnBg);
}

// ---- CommonTabUILogic: the list of tabs

void CommonTabUILogic::Init(Ref<engine::Node> root, bool setColor, bool useClickTime) {
  RootObj = std::move(root);
  mIsSetColor = setColor;
  mUseClickTime = useClickTime;
  need("CommonTabItem", mTemplate);
  need("CommonTabScrollView", mScrollView);
  need("CommonTabGrid", mTabGrid);
  UpdateActive(mTemplate, false);
}

void CommonTabUILogic::LoadGrid(std::vector<Entry> entries, float align, EWrapDirection direction) {
  mTabDataList = std::move(entries);
  if (mScrollView) mScrollView->align = align;
  if (!mTabGrid) return;
  mTabGrid->ReloadDatas(mTemplate, int(mTabDataList.size()), direction, {this, &CommonTabUILogic::OnInitializeItem},
                        {*this, [this](Ref<engine::Node> object) -> std::shared_ptr<IUIWrapItem> {
                           return MakeCell<CommonTab>(object, CommonTab::Click(this, &CommonTabUILogic::OnClickTab));
                         }});
  SeeChosen();
}

void CommonTabUILogic::SeeChosen() const {
  if (Refreshing::Ins().Stays()) return;
  BringIntoSight(mTabGrid,
                 std::ranges::find(mTabDataList, mClickTabIndex, &CommonTabData::TabIndex) - mTabDataList.begin());
}

void CommonTabUILogic::LoadNames(const std::vector<Name>& names) {
  std::vector<Entry> entries;
  for (const Name& name : names)
    entries.push_back(std::make_shared<CommonTabData>(CommonTabData{.TabIndex = int(entries.size()),
                                                                    .CustomID = name.custom,
                                                                    .TabName = L(name.text),
                                                                    .BgNamePath = name.picture}));
  LoadGrid(std::move(entries));
}

void CommonTabUILogic::LoadSeveral(const std::vector<Name>& names, std::uint32_t chosen) {
  RootObj->SetActive(names.size() > 1);
  engine::ArrangeSoon(*RootObj->Parent());
  const auto found = std::ranges::find(names, chosen, &Name::custom);
  ResetTabIndex(found == names.end() ? 0 : int(found - names.begin()));
  LoadNames(names);
}

void CommonTabUILogic::OnInitializeItem(Ref<engine::Node>, IUIWrapItem& uiItem, int, int realIndex) {
  if (std::size_t(realIndex) >= mTabDataList.size()) return;
  auto& tab = static_cast<CommonTab&>(uiItem);
  tab.SetTabItem(mTabDataList[std::size_t(realIndex)]);
  tab.SetSelectStatus(tab.TabIndex() == mClickTabIndex, mIsSetColor);
}

void CommonTabUILogic::RefreshItem(bool resetPosition) {
  if (mTabGrid) mTabGrid->RefreshChildPositions(int(mTabDataList.size()), resetPosition);
}

bool CommonTabUILogic::IsCanClick() const {
  constexpr double kBetween = 0.5;  // seconds
  return GameManager::RealtimeSinceStartup() - mLastClickTime >= kBetween;
}

void CommonTabUILogic::OnClickTab(Entry entry) {
  if (!entry || (mUseClickTime && !IsCanClick())) return;
  if (OnIsClickCallBack && !OnIsClickCallBack(entry)) return;
  mLastClickTime = GameManager::RealtimeSinceStartup();
  mClickTabIndex = entry->TabIndex;
  RefreshItem();
  OnClickTabCallBack(entry);
}

void CommonTabUILogic::OnClickTabByIndex(int index) {
  mClickTabIndex = index;
  RefreshItem();
  SeeChosen();
  const auto chosen = std::ranges::find(mTabDataList, index, &CommonTabData::TabIndex);
  if (chosen != mTabDataList.end()) OnClickTabCallBack(*chosen);
}
