/*
 * Runs a scrolling list of tabs in which one index, clickTabIndex_, decides what is drawn as
 * selected. Loading hands the number of entries to the grid, which creates cells and asks
 * OnInitializeItem to fill each from its entry. A click goes from the cell to OnClickTab, which
 * may drop it, or else stores the index, refreshes the cells and notifies the screen. Init has to
 * come first, since it finds the template, scroll view and grid that the rest works with.
 */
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
  find("ActiveObject", activeObject_);
  find("DeActiveObject", inactiveObject_);
  find("RedPoint", redPoint_);
  find("TabItemBg", tabItemBg_);
  find("TabIcon", tabIcon_);
  find("Name", name_);
  find("DefaultName", defaultName_);
  find("TabActivityBg", tabActivityBg_);
  // Remembered here because SetSelectStatus replaces the sprite later and needs the layout's name
  // to return to it.
  if (tabItemBg_) ownBg_ = tabItemBg_->sprite;
  AddWidgetClickCallback(RootObj, {this, &CommonTab::OnClick});
}

void CommonTab::OnClick(Ref<engine::Node>) {
  // A click on the selected tab, or on a cell that has no entry yet, does nothing.
  if (!isSelect_ && tabData_) clickTabCallBack_(tabData_);
}

void CommonTab::SetTabItem(std::shared_ptr<CommonTabData> entry) {
  tabData_ = std::move(entry);
  UpdateActive(RootObj, true);
  RefrshRedPoint(tabData_->IsShowRedPoint);
  UpdateLabel(name_, tabData_->TabName);
  UpdateLabel(defaultName_, tabData_->TabName);
  UIHelper::SetSpriteInfo(tabIcon_, tabData_->IconName);
  UIHelper::UpdateTexture(tabActivityBg_, tabData_->BgNamePath);
}

// Reads the entry, so SetTabItem must have run before. It must also follow each SetTabItem, which
// leaves the selected look of the previous entry in place.
void CommonTab::SetSelectStatus(bool selected, bool setColor) {
  isSelect_ = selected;
  UpdateActive(activeObject_, selected);
  UpdateActive(inactiveObject_, !selected);
  const engine::Color colour = selected ? tabData_->SelectColor : tabData_->DefaultColor;
  if (setColor) UpdateColor(name_, colour);
  if (tabData_->IsSetIconColor) SetTabIconColor(colour);
  UpdateLabelGradient(name_, selected);
  const std::string& ground = selected ? tabData_->SelectBgName : tabData_->DefaultBgName;
  // The entry's sprite wins. With none, a layout sprite "tab" becomes "tab.on" when selected and
  // "tab" otherwise.
  UpdateSprite(tabItemBg_, !ground.empty() ? ground : selected ? ownBg_ + ".on" : ownBg_);
}

// ---- CommonTabUILogic: the list of tabs

void CommonTabUILogic::Init(Ref<engine::Node> root, bool setColor, bool useClickTime) {
  rootObj_ = std::move(root);
  isSetColor_ = setColor;
  useClickTime_ = useClickTime;
  need("CommonTabItem", template_);
  need("CommonTabScrollView", scrollView_);
  need("CommonTabGrid", tabGrid_);
  UpdateActive(template_, false);
}

void CommonTabUILogic::LoadGrid(std::vector<Entry> entries, float align, EWrapDirection direction) {
  tabDataList_ = std::move(entries);
  if (scrollView_) scrollView_->align = align;
  if (!tabGrid_) return;
  tabGrid_->ReloadDatas(template_, int(tabDataList_.size()), direction, {this, &CommonTabUILogic::OnInitializeItem},
                        {*this, [this](Ref<engine::Node> object) -> std::shared_ptr<IUIWrapItem> {
                           return MakeCell<CommonTab>(object, CommonTab::Click(this, &CommonTabUILogic::OnClickTab));
                         }});
  SeeChosen();
}

void CommonTabUILogic::SeeChosen() const {
  if (Refreshing::Ins().Stays()) return;
  // If no entry has the chosen index, the position passed is the number of entries.
  BringIntoSight(tabGrid_,
                 std::ranges::find(tabDataList_, clickTabIndex_, &CommonTabData::TabIndex) - tabDataList_.begin());
}

void CommonTabUILogic::LoadNames(const std::vector<Name>& names) {
  std::vector<Entry> entries;
  // The index is the list's size before the entry is added, so three names get 0, 1 and 2.
  for (const Name& name : names)
    entries.push_back(std::make_shared<CommonTabData>(CommonTabData{.TabIndex = int(entries.size()),
                                                                    .CustomID = name.custom,
                                                                    .TabName = L(name.text),
                                                                    .BgNamePath = name.picture,
                                                                    .IsShowRedPoint = name.waits}));
  LoadGrid(std::move(entries));
}

void CommonTabUILogic::LoadSeveral(const std::vector<Name>& names, std::uint32_t chosen) {
  rootObj_->SetActive(names.size() > 1);
  engine::ArrangeSoon(*rootObj_->Parent());
  const auto found = std::ranges::find(names, chosen, &Name::custom);
  // Set before LoadNames, whose cells compare themselves with this index. With the customs 7, 9
  // and 12, a chosen 9 gives index 1; one that isn't in the list gives 0.
  ResetTabIndex(found == names.end() ? 0 : int(found - names.begin()));
  LoadNames(names);
}

void CommonTabUILogic::OnInitializeItem(Ref<engine::Node>, IUIWrapItem& uiItem, int, int realIndex) {
  // The cast turns a negative index into a huge one, so this refuses both ends.
  if (std::size_t(realIndex) >= tabDataList_.size()) return;
  auto& tab = static_cast<CommonTab&>(uiItem);
  tab.SetTabItem(tabDataList_[std::size_t(realIndex)]);
  tab.SetSelectStatus(tab.TabIndex() == clickTabIndex_, isSetColor_);
}

void CommonTabUILogic::RefreshItem(bool resetPosition) {
  if (tabGrid_) tabGrid_->RefreshChildPositions(int(tabDataList_.size()), resetPosition);
}

bool CommonTabUILogic::IsCanClick() const {
  constexpr double kBetween = 0.5;  // seconds
  // The last click time starts at -1, so a first click at time 0 passes: 0 + 1 is more than 0.5.
  return GameManager::RealtimeSinceStartup() - lastClickTime_ >= kBetween;
}

void CommonTabUILogic::OnClickTab(Entry entry) {
  if (!entry || (useClickTime_ && !IsCanClick())) return;
  // A refused click changes neither the time nor the index, so the next one needn't wait.
  if (OnIsClickCallBack && !OnIsClickCallBack(entry)) return;
  lastClickTime_ = GameManager::RealtimeSinceStartup();
  clickTabIndex_ = entry->TabIndex;
  RefreshItem();
  OnClickTabCallBack(entry);
}

// Skips the time limit and OnIsClickCallBack. The index is stored even if no entry has it; then no
// tab is drawn as selected and the screen isn't notified.
void CommonTabUILogic::OnClickTabByIndex(int index) {
  clickTabIndex_ = index;
  RefreshItem();
  SeeChosen();
  const auto chosen = std::ranges::find(tabDataList_, index, &CommonTabData::TabIndex);
  if (chosen != tabDataList_.end()) OnClickTabCallBack(*chosen);
}
