#pragma once

#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>

// How a battle is won, when it begins and the player doesn't know its rules yet. It goes by itself after a while.
class ArenaBattleGifDes : public Screen {
public:
  static void ShowBattleGifUI();  // the battle begins; opens it if it is wanted

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

protected:
  void OnUpdate(float DeltaTime) override;

private:
  float AccCloseTime = 0;  // s that it has been shown
  std::optional<BattleCover> mCover;
};
