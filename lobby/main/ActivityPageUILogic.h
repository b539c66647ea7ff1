#pragma once

#include "lobby/main/MainEntrances.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "ui/motion/Effects.h"

#include <cstdint>
#include <memory>

struct StdActivityPage;

// The main screen's carousel: events, one page after the other, each with its picture, its name and the time that is
// left. A page is a `MainEntrance` whose `page` has a row in StdActivityPage; it has no other button then.
class ActivityPageUILogic : public Screen {
public:
  static bool Has(const MainEntrance& entrance);
  static bool Has(int page);  // for entrances that are only shown as a page, never as a button

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override { Refresh(); }
  void Refresh();  // as often as the main screen's buttons

  // Turns to the first page that matches, and returns it; null if there is none.
  Ref<engine::Node> TurnTo(const std::function<bool(const MainEntrance& entrance)>& fits);

  // For `MainEntrance::tick`: whether the player sees this page, and not another one or a window.
  static bool IsInFront(const Ref<engine::Node>& page);

  struct Page {
    const MainEntrance* entrance;
    const StdActivityPage* row;
    bool operator==(const Page&) const = default;
  };
  static std::vector<Page> Open();  // those that are shown now, in their order

protected:
  void OnUpdate(float delta) override;

private:
  class PageCell;
  void Turn(int page);
  void OnDragged();
  float Width() const;

  Ref<engine::ScrollView> mView;
  CellList<PageCell> mCells;
  CellList<CellBase> mDots;
  std::vector<Page> mPages;
  int mPage = 0;
  std::unique_ptr<UIParticleAnimator> mTurns, mWaits;  // a page turns; something waits on the one in front
  bool mGlows = false;
  float mSinceTurn = 0;  // seconds
  float mDragFrom = 0;   // the view's offset
};
