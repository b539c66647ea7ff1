#pragma once

#include "ui/Screen.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <memory>

struct StdPveMode;

// What a mission brings at a difficulty: for the first victory, if that is still open, and for each victory, the best
// reward first (data/ui/common/PveRewards.ui).
class PveRewards : public Named<CellBase> {
public:
  using Named<CellBase>::Named;
  void LoadUI() override;
  void Show(const StdPveMode& mode, int difficulty);

private:
  std::shared_ptr<PublicItemUI> mBest;
  std::unique_ptr<PublicItemScrollViewControl> mFirst, mEach;
};
