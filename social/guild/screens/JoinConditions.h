#pragma once

#include "ui/Screen.h"
#include "widgets/count/CountControler.h"

#include <cstdint>

// Who may come into a guild: from which rank and VIP level on. A condition that leaves no choice isn't shown.
class JoinConditions : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  void Show(std::uint32_t highestRank, std::uint32_t rank, std::uint32_t vip);
  std::uint32_t Rank() const { return mJoinLevel.GetItemCount(); }
  std::uint32_t Vip() const { return mJoinVip.GetItemCount(); }

private:
  CountControler mJoinLevel;
  SelectInputControler mJoinVip;
};
