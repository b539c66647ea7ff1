#pragma once

#include "social/share/ShareScreen.h"
#include "ui/lists/CellList.h"

#include <string>

// The player's statistics with a vehicle, for its picture.
struct ShareFigure {
  std::string name, icon, value;
  int grade = 0;   // 0: nothing special, 1: good, 2: excellent
  float rate = 0;  // of what is excellent
};

// A picture of one of the player's vehicles, and what they have done with it.
class ShareUILogic final : public ShareScreen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

  static std::vector<ShareFigure> FiguresOf(const PROTO_SHARE::TSM_VEHICLE_MOMENT& done);
  // The best of them in a word; empty: none is good.
  static std::string MarkOf(const std::vector<ShareFigure>& figures);

private:
  CellList<Cell<ShareFigure>> mItems;
};
