#pragma once

#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>

// Explains how to win, at the start of a battle with rules that are new to the player. It closes by itself after a
// while.
class ArenaBattleGifDes : public Screen {
public:
  static void ShowBattleGifUI();  // at the start of the battle; opens it if needed

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

protected:
  void OnUpdate(float DeltaTime) override;

private:
  float accCloseTime_ = 0;  // s that it has been shown
  std::optional<BattleCover> cover_;
};
