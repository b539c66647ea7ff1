#pragma once

#include "net/wait/AnswerWait.h"
#include "state/economy/RewardBox.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/rewards/RewardData.h"

#include <cstdint>
#include <string>
#include <vector>

// It shakes and glows while it can be claimed. RewardBox.ui is its usual layout.
class BoxItemBase : public LooseCell<RewardBox> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void Show(RewardBox box, std::int64_t progress, bool alone = false);  // alone: "2/4" below it instead of "4"

  CarnivalActiveBoxState State() const { return mState; }
  Callback<void(std::uint32_t box)> OnClaim;  // a tap on any other shows what is in it

private:
  void Click();
  void ShowGlow(bool on);
  CarnivalActiveBoxState mState = CarnivalActiveBoxState::E_Normal;
};

// Boxes of rewards beside a line that fills, across (RewardBar.ui) or upright (RewardTower.ui):
//
//   RewardBar mBar;
//
//   need("Progress", mBar);                                      // in the layout: "Progress RewardBar"
//   mBar.OnClaim = {*this, [this](std::uint32_t id) { mBar.wait.Send(TCM_BOX{.id = id}); }};
//   mBar.Show({{.id = 1, .needs = 20, .rewards = …, .claimed = true}, {.id = 2, .needs = 50, …}}, progress);
class RewardBar : public Tracked {
public:
  void Take(const Ref<engine::Node>& object);

  void Show(std::vector<RewardBox> boxes, std::int64_t progress);
  Callback<void(std::uint32_t box)> OnClaim;
  AnswerWait wait;       // until the answer no other claim is sent
  bool toScale = false;  // boxes are at their exact place on the line, instead of at equal distances

  Ref<engine::Node> ValueIcon() const;  // where points fly to

  // How much of the line is full, from 0 to 1. The boxes begin with the nearest one.
  static float Filled(const std::vector<RewardBox>& boxes, std::int64_t progress, bool toScale);

private:
  class Cell;
  Ref<engine::Node> mRoot;
  CellList<Cell> mBoxes;
};
