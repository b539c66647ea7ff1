#pragma once

#include "ui/Screen.h"
#include "widgets/count/CountControler.h"

#include <cstdint>

// The military rank and VIP level that a guild requires. A condition without a choice isn't shown.
class JoinConditions : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  void Show(std::uint32_t rank, std::uint32_t vip);
  static int HighestVip();  // that a guild can require
  std::uint32_t Rank() const { return mJoinLevel.GetItemCount(); }
  std::uint32_t Vip() const { return mJoinVip.GetItemCount(); }

private:
  void ShowRank(std::uint32_t rank);
  CountControler mJoinLevel;
  SelectInputControler mJoinVip;
};
