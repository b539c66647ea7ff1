#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// Turns the pages of a screen that shows one entry at a time. Its object contains any of these: "LeftPageButton" and
// "RightPageButton", "Dots" with a `PageDot`, and the animated "TweenPage", which the player can also drag: the old
// page leaves by tween group 1 to the left (or 2, backwards, to the right), the new one enters by 2 (or 3). They slide
// by themselves; the layout adds what else these groups do, such as fading.
//
//   std::shared_ptr<PageTurner> mPages;                 need("Window", mPages);
//   mPages->OnPage = {this, &MineUILogic::ShowBag};     // void ShowBag(int page), while it can't be seen
//
//   mPages->Show(int(bags.size()));                     // after every change: the same page, or the last one
//   mPages->Show(int(bags.size()), 2);                  // page 2, without a movement
class PageTurner : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  void Show(int count, int page = -1);
  void Turn(int by);
  int Page() const { return mPage; }
  int Count() const { return mCount; }

  TFunctionCallback<int> OnPage;  // not for a count of 0
  bool isRing = false;            // after the last page comes the first

private:
  void Mark();
  int mCount = 0, mPage = 0;
  double mTurned = 0;  // when the last turn began
  float mDragged = 0;  // units to the right, since the finger came down
  Ref<engine::Node> mMoves;
  CellList<Cell<>> mDots;
};
