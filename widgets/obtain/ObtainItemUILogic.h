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

  // Runs once, at the end of the next hide.
  void SetOnHideHandler(VoidFunctionCallback handler) { onHideHandler_ = std::move(handler); }

  void OnClickCloseButton(Ref<engine::Node>);
  bool IsCanClose() const { return isCanClose_; }

  // ---- Nothing in the game calls what follows.
  // Runs once, at the end of the next show.
  void SetOnShowHandler(VoidFunctionCallback handler) { onShowHandler_ = std::move(handler); }

protected:
  void OnUpdate(float deltaTime) override;
  virtual int ShowItemCount() const { return 10; }       // this many pop in, the others appear after them
  virtual float GetDelayColseTime() const { return 0; }  // seconds before which nothing closes it
  virtual bool PlaysAtOnce() const { return true; }      // otherwise when the screen's own animation has ended
  virtual std::shared_ptr<PublicBigItemUI> NewItem(Ref<engine::Node> cell) { return MakeCell<PublicBigItemUI>(cell); }
  void PlayItemAnimation() { playIn_ = true; }

private:
  std::shared_ptr<IUIWrapItem> OnNewItem(Ref<engine::Node> cell);
  void OnInitializeItem(Ref<engine::Node>, IUIWrapItem& cell, int wrapIndex, int realIndex);
  int Count() const { return int(obtainItemData_->ItemList.size()); }
  void PlayNext();
  void EndAnimation();
  void ShowItems(int count, float seconds);

  Ref<UIWrapContentEx> itemWrapContent_;
  Ref<engine::Node> itemObject_, itemPlace_, scrollBar_, closeHint_;
  Ref<engine::ScrollView> scrollView_;
  Ref<engine::Widget> mainBG_;
  float lineHeight_ = 0, itemsAt_ = 0;  // height of the background with one line of items; position of the items in it

  std::shared_ptr<ObtainItemData> obtainItemData_;
  int playIndex_ = 0;  // the next one to pop in
  bool playIn_ = false, isCanClose_ = false;
  float nextIn_ = 0, shownFor_ = 0;  // seconds
  VoidFunctionCallback onShowHandler_, onHideHandler_;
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
