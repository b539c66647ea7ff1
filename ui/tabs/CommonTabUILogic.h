#pragma once

#include "ui/cells.h"
#include "ui/lists/UIWrapContentEx.h"

#include <memory>
#include <string>
#include <vector>

// The content of one tab. Captions are shown unchanged; empty sprite names keep the layout's sprite.
struct CommonTabData {
  int TabIndex = 0;  // identifies the selected tab
  std::uint32_t CustomID = 0;
  std::string TabName, IconName;
  bool IsSetIconColor = false;  // the icon takes the colours below
  std::string BgNamePath;       // of a texture
  bool IsShowRedPoint = false;
  engine::Color DefaultColor{0, 0, 0, 0}, SelectColor{0, 0, 0, 0};
  std::string DefaultBgName, SelectBgName;
};

class CommonTab : public CellBase {
public:
  using Click = Callback<void(std::shared_ptr<CommonTabData>)>;
  CommonTab(Ref<engine::Node> object, Click clickTabCallBack)
      : CellBase(std::move(object)), clickTabCallBack_(std::move(clickTabCallBack)) {}
  void LoadUI() override;

  void SetTabItem(std::shared_ptr<CommonTabData> entry);
  void SetSelectStatus(bool selected, bool setColor);
  void RefrshRedPoint(bool show) { UpdateAlpha(redPoint_, show ? 1.0f : 0.0f); }
  void SetTabIconColor(engine::Color colour) { UpdateColor(tabIcon_, colour); }
  int TabIndex() const { return tabData_ ? tabData_->TabIndex : 0; }

private:
  void OnClick(Ref<engine::Node>);

  Ref<engine::Node> activeObject_, inactiveObject_;
  Ref<engine::Sprite> redPoint_, tabItemBg_, tabIcon_;
  Ref<engine::Label> name_, defaultName_;
  Ref<engine::Picture> tabActivityBg_;
  std::string ownBg_;  // the layout's
  Click clickTabCallBack_;
  bool isSelect_ = false;
  std::shared_ptr<CommonTabData> tabData_;
};

// The tabs of a screen in a list that scrolls; CommonTabs.ui is their usual layout. It stores the selected one, and
// notifies the screen:
//
//   mTabs.Init(object);
//   mTabs.OnClickTabCallBack = {this, &MyUILogic::ClickTab};
//   mTabs.LoadNames({{"ID_Week"}, {"ID_Month"}});  // or LoadGrid, for tabs with signs
//   mTabs.OnClickTabByIndex(0);
//
// The screen may change its entries later and call RefreshItem.
class CommonTabUILogic : public Tracked, public UIBinding {
public:
  using Entry = std::shared_ptr<CommonTabData>;

  // `setColor`: captions take their entries' colours; `useClickTime`: half a second between two clicks.
  void Init(Ref<engine::Node> root, bool setColor = false, bool useClickTime = false);
  // `align`: the position of the tabs when there is room left, 0 at the start, 1 at the end.
  void LoadGrid(std::vector<Entry> entries, float align = 0, EWrapDirection direction = EWrapDirection::LeftToR);
  struct Name {
    std::string text;  // its id
    std::uint32_t custom = 0;
    std::string picture{};  // behind it; a texture's path
    bool waits = false;     // a red dot
  };
  void LoadNames(const std::vector<Name>& names);  // numbered from 0 on
  // For what there is usually only one of, such as events: a single one needs no tab. Chooses the one with this
  // `custom`.
  void LoadSeveral(const std::vector<Name>& names, std::uint32_t chosen);
  void RefreshItem(bool resetPosition = false);

  void OnClickTab(Entry entry);
  void OnClickTabByIndex(int index);                             // without asking
  void ResetTabIndex(int index = 0) { clickTabIndex_ = index; }  // counts from the next refresh on
  bool IsCanClick() const;

  Callback<void(Entry)> OnClickTabCallBack;
  Callback<bool(Entry)> OnIsClickCallBack;  // may refuse a click

protected:
  Ref<engine::Node> BindingRoot() const override { return rootObj_; }

private:
  void OnInitializeItem(Ref<engine::Node>, IUIWrapItem& uiItem, int wrapIndex, int realIndex);
  void SeeChosen() const;

  Ref<engine::Node> rootObj_, template_;
  Ref<engine::ScrollView> scrollView_;
  Ref<UIWrapContentEx> tabGrid_;
  std::vector<Entry> tabDataList_;
  int clickTabIndex_ = 0;
  bool isSetColor_ = false, useClickTime_ = false;
  double lastClickTime_ = -1;
};
