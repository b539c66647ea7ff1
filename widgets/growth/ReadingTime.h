#pragma once

#include "base/Callback.h"
#include "engine/node.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/label.h"

#include <string>
#include <utility>

// Blocks a button for some seconds whose effect can't be undone, so that players read what it does.
//
//   Listen(mReadingTime.changed, &MineUILogic::ShowPrice);
//   mReadingTime.Fills(GetUIGameObject(mCost->PayButton(), "WaitSprite"));  // in LoadResource
//   mReadingTime.Begin(10);
//
//   mCost->Show(price, caption, mReadingTime.Text());  // in ShowPrice
//
// Or for a button without a price, whose click must ask IsOver():
//
//   mReadingTime.Blocks(Find<engine::Button>("BreakButton"), Find<engine::Label>("WaitLabel"));  // in LoadResource
class ReadingTime : public Tracked {
public:
  VoidFunctionCallback changed;                                          // each second until it is over
  void Fills(Ref<engine::Node> sprite) { mSprite = std::move(sprite); }  // of the button, until the time is over
  // The button is grey until then, and the label says how long it takes.
  void Blocks(const Ref<engine::Button>& button, const Ref<engine::Label>& label);
  void Begin(int seconds);
  bool IsOver() const { return Left() == 0; }
  std::string Text() const;  // says how long it takes; empty once it is over

private:
  int Left() const;  // seconds
  void CountDown();

  double mEnd = 0;  // on GameManager::RealtimeSinceStartup
  int mSeconds = 0;
  Ref<engine::Node> mSprite;
  Ref<engine::Button> mButton;
  Ref<engine::Label> mLabel;
};
