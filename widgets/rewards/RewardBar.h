#pragma once

#include "ui/AnswerWait.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/rewards/RewardData.h"

#include <cstdint>
#include <string>
#include <vector>

// A box of rewards that a bar's progress opens.
struct RewardBox {
  std::uint32_t id = 0;
  std::int64_t needs = 0;  // of the progress
  std::vector<ItemCount> rewards = {};
  bool claimed = false;
  std::string name = {};          // title over the list of rewards; empty: "Rewards"
  std::string icon = "baoxiang";  // a sprite
  std::string picture = {};       // shown instead of the box, such as a vehicle: a StdItem::item_icon
  std::string ground = "tp_7r_baoxiangdi1", openGround = "tp_7r_baoxiangdi2";
};

enum class CarnivalActiveBoxState : std::int32_t {
  E_Normal,
  E_Close,
  E_Open,   // can be claimed
  E_Opend,  // was claimed
};

// It shakes and glows while it can be claimed. RewardBox.ui is its usual layout.
class BoxItemBase : public LooseCell<RewardBox> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void Show(RewardBox box, std::int64_t progress);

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
//   mBar.OnClaim = {*this, [this](std::uint32_t id) { mBar.wait.Send<TSM_BOXES>(TCM_BOX{.id = id}); }};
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
  static CarnivalActiveBoxState StateOf(const RewardBox& box, std::int64_t progress);
  static bool Waits(const std::vector<RewardBox>& boxes, std::int64_t progress);  // one can be claimed: for red dots

private:
  class Cell;
  Ref<engine::Node> mRoot;
  CellList<Cell> mBoxes;
};
