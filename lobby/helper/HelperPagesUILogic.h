#pragma once

#include "ui/Screen.h"

// The pages that its server offers beside the game, a button each. They open in the player's browser.
class HelperPagesUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;
};
