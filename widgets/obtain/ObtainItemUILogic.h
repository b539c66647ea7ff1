#pragma once

#include "ui/lists/UIWrapContentEx.h"
#include "ui/uibase.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <memory>

// Items that the player has received. They pop in one after the other while the background grows; then a tap closes it.
// Its parameter is an ObtainItemData. To continue afterwards, register a callback before:
//
//   UISubsystem::GetUIPlugin<ObtainItemUILogic>(
//       {*this, [this](const Ref<ObtainItemUILogic>& ui) { ui->SetOnHideHandler({this, &Mine::GoOn}); }});
class ObtainItemUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) override;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool IsHidePreUI() const override { return false; }
  bool IsBaseUI() const override { return true; }

  // They run once, at the end of the next show or hide.
  void SetOnShowHandler(VoidFunctionCallback handler) { OnShowHandler = std::move(handler); }
  void SetOnHideHandler(VoidFunctionCallback handler) { OnHideHandler = std::move(handler); }

  void OnClickCloseButton(Ref<engine::Node>);
  bool IsCanClose() const { return mIsCanClose; }

protected:
  void OnUpdate(float deltaTime) override;
  virtual int ShowItemCount() const { return 10; }       // this many pop in, the others appear after them
  virtual float GetDelayColseTime() const { return 0; }  // seconds before which nothing closes it
  virtual bool PlaysAtOnce() const { return true; }      // otherwise when the screen's own animation has ended
  virtual std::shared_ptr<PublicBigItemUI> NewItem(Ref<engine::Node> cell) { return MakeCell<PublicBigItemUI>(cell); }
  void PlayItemAnimation() { mPlayin = true; }

private:
  std::shared_ptr<IUIWrapItem> OnNewItem(Ref<engine::Node> cell);
  void OnInitializeItem(Ref<engine::Node>, IUIWrapItem& cell, int wrapIndex, int realIndex);
  int Count() const { return int(mObtainItemData->ItemList.size()); }
  void PlayNext();
  void EndAnimation();
  void ShowItems(int count, float seconds);

  Ref<UIWrapContentEx> mItemWrapContent;
  Ref<engine::Node> mItemObject, mItemPlace, mScrollBar, mCloseHint;
  Ref<engine::ScrollView> mScrollView;
  Ref<engine::Widget> mMainBG;
  float mLineHeight = 0, mItemsAt = 0;  // height of the background with one line of items; position of the items in it

  std::shared_ptr<ObtainItemData> mObtainItemData;
  int mPlayIndex = 0;  // the next one to pop in
  bool mPlayin = false, mIsCanClose = false;
  float mNextIn = 0, mShownFor = 0;  // seconds
  VoidFunctionCallback OnShowHandler, OnHideHandler;
};

// For a few items, in a window with a button.
class LiteObtainItemUILogic : public ObtainItemUILogic {
public:
  void LoadResource() override;

protected:
  void AnimationPlayComplete(bool shown) override {
    if (shown) PlayItemAnimation();
  }
  int ShowItemCount() const override { return 3; }
  float GetDelayColseTime() const override { return 0.5f; }
  bool PlaysAtOnce() const override { return false; }
  std::shared_ptr<PublicBigItemUI> NewItem(Ref<engine::Node> cell) override {
    return MakeCell<LitePublicBigItemUI>(cell);
  }
};
