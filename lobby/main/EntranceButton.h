#pragma once

#include "lobby/main/Finger.h"
#include "lobby/main/MainEntrances.h"
#include "ui/Screen.h"

// A button of the main screen, as its record describes it.
class EntranceButton : public Named<CellBase> {
public:
  EntranceButton(Ref<engine::Node> object, const MainEntrance& entrance)
      : Named<CellBase>(std::move(object)), mEntrance(entrance) {}
  ~EntranceButton() override { engine::Destroy(mHint); }  // it isn't a part of the screen
  // A new one in the box of its place.
  static std::shared_ptr<EntranceButton> New(const MainEntrance& entrance, const Ref<engine::Node>& box);

  void LoadUI() override;
  bool Refresh(bool hasRoom = true);  // whether it came or went
  const MainEntrance& Entrance() const { return mEntrance; }
  bool IsRed() const { return RootObj && RootObj->ActiveSelf() && mRed && mRed->ActiveSelf(); }

private:
  void OnClick(Ref<engine::Node>);
  void OnHover(Ref<engine::Node>, bool over);

  const MainEntrance& mEntrance;
  Ref<engine::Node> mRed, mLock, mHint;
  Ref<engine::Widget> mIcon, mLabel;
  Finger mFinger;
};
