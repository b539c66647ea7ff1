#pragma once

#include "ui/cells.h"
#include "ui/language/StringMessageLoc.h"

// A tab of the task, shop and ranking screens, whose own tabs derive from it. Its data is a number, which is passed on
// a click. Derived classes show its background and caption, which are invisible at first; `OnSelected` shows the
// caption too.
class CommonTabItem : public UIItemBase<> {
public:
  using Click = Callback<void(std::uint32_t id)>;
  CommonTabItem(Ref<engine::Node> object, Click clickCallback)
      : UIItemBase(std::move(object), true), OnClickCallback(std::move(clickCallback)) {}
  void LoadUI() override;

  void OnClickItem(Ref<engine::Node> object) override;
  virtual void OnSelected(bool active);

  // ---- Nothing in the game calls what follows.
  void SetRedPoint(bool show);
  bool GetShowRedPoint() const { return mIsShowRedPoint; }
  void SetTabName(std::string_view id) { UpdateLabel(mLabel, L(id)); }
  void SetTabBG(bool isFirst);  // the first one has round corners

protected:
  Ref<engine::Sprite> mRedPoint, mHighlight, mBG;
  Ref<engine::Label> mLabel;
  bool mIsShowRedPoint = false;
  Click OnClickCallback;
};
