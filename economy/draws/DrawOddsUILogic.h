#pragma once

#include "economy/draws/DrawOdds.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// The results of a draw and their chances. OddsButton opens it.
class DrawOddsUILogic : public Dialog<DrawOddsParam> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class OddsRow;
  void OnOdds(const PROTO_SHOP::TSM_DRAW_ODDS& message);
  CellList<OddsRow> mRows;
  bool mAnswered = false;
};
