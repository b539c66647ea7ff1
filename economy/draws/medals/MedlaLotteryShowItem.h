#pragma once

#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

#include <memory>
#include <vector>

// A box on the board. At first it shows a prize that may be in any closed box. Then the prize flies to the centre as a
// medal and returns as a ball (MedalBallTurn).
class MedlaLotteryShowItem : public LooseCell<MedalLotteryBoxInfo> {
public:
  using LooseCell<MedalLotteryBoxInfo>::LooseCell;
  void LoadUI() override;
  void Show(const MedalLotteryBoxInfo& box, engine::Vec3 place, bool chosen);

  void ShowLotteryAni(const VoidFunctionCallback& done);  // shows the prize in front of the closed box for some seconds
  void MedalPosAni(engine::Vec3 centre, const VoidFunctionCallback& done);
  void OpenBox();  // the player has just bought it
  void ShowChosen(bool chosen) { UpdateActive("Chosen", chosen); }

  Callback<void(const MedalLotteryBoxInfo& box)> OnClick;  // for closed boxes only

private:
  void ShowParts(bool prize, bool medal);
  std::shared_ptr<PublicItemUI> mPublicItem;
  engine::Vec3 mPlace;
};

// Balls that fly from the middle to the closed boxes.
class MedalBallTurn : public CellHolder {
public:
  void StartBallAni(std::vector<engine::Vec3> targets, engine::Vec3 centre, VoidFunctionCallback done);
  void RevertAni();

private:
  class Ball;
};
