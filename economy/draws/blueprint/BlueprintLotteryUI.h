#pragma once

#include "economy/draws/DrawPairUI.h"
#include "tables/row_names.h"

// The shop's draws of points for blueprints.
class BlueprintLotteryUI : public DrawPairUI {
public:
  BlueprintLotteryUI() : DrawPairUI(DrawShopId::Blueprints, "ID_BluePrint_Smoke_ten") {}

private:
  int NumberOf(bool ten) const override;
};
