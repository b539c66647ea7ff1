#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

#include <array>
#include <optional>
#include <vector>

// A prize on the board, which covers one, two or four of its cells.
struct JackpotPrize {
  std::uint32_t item = 0, count = 0;
  int cells = 1;
  friend bool operator==(const JackpotPrize&, const JackpotPrize&) = default;
};

// The board of the treasure hunt, with four by four cells. A light runs over its prizes and stops at each one that was
// drawn.
class JackpotBoard : public Tracked {
public:
  static constexpr int kColumns = 4, kRows = 4;
  void Take(const Ref<engine::Node>& object);
  void Show(std::vector<JackpotPrize> prizes);  // prizes that don't fit on the board are left out

  void StartPlayJackpotAni(std::vector<JackpotPrize> drawn);  // an unknown prize ends the animation
  void SkipAni();                                             // jumps to the end of the animation and runs OnEnd
  void RestAniData();                                         // stops the animation without OnEnd
  void Step(float seconds);                                   // each frame
  bool IsPlaying() const { return mPlaying; }

  VoidFunctionCallback OnEnd;
  Callback<void(const JackpotPrize& prize)> OnSelect;

  // The first cell of each prize, from the top left; nullopt if the prize doesn't fit.
  static std::vector<std::optional<int>> PlacesFor(const std::vector<JackpotPrize>& prizes);

private:
  class JackpotItem;
  void PlayAni();
  void Light(int prize);
  void Blink(float seconds);  // idle animation: even and odd prizes blink in turn

  std::vector<JackpotPrize> mPrizes;
  CellList<JackpotItem> mItems;

  std::vector<JackpotPrize> mDrawn;
  std::size_t mCurrent = 0;       // index in mDrawn
  int mLit = -1, mStepsLeft = 0;  // index of the lit prize, or -1; steps until the light stops
  float mWait = 0;
  bool mPlaying = false;
  float mBlink = 0;  // s since the current group of prizes started to blink
};
