#pragma once

#include "state/match/RankBoard.h"
#include "tables/enums.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <string>
#include <vector>

struct OtherRoleInfo;
struct StdRank;

struct RankColumn {
  ERankDataType data{};  // what it shows
  float width = 0;       // units; 0: as in the layout
  bool ranked = false;   // it shows the value by which the board ranks
  std::string title;     // localised; empty: that of its data
};

// The columns of a board, together as wide as the table.
std::vector<RankColumn> CreateRankColumn(const StdRank& board, float width);
// What its cards show beside name and value: up to three columns.
std::vector<RankColumn> RankFacts(const StdRank& board);

namespace RankUIHelper {

std::string GetTitle(ERankDataType data);  // localised
// One column of a player in a board, or of a guild and its leader.
std::string GetData(std::uint32_t board, ERankDataType data, const OtherRoleInfo& who,
                    const PROTO_ARMY_FRAME::TArmyInfo* guild = nullptr);
std::string GetValue(std::uint32_t board, std::uint32_t value);  // what the board ranks by
// Of the player's tier in the board's ladder; in other boards that of the better one.
std::string TierPicture(std::uint32_t board, const OtherRoleInfo& who);

}  // namespace RankUIHelper

// One column of one row, in a `Columns` row of the layout (data/ui/match/RankColumn.ui).
class RankColumnCell : public LooseCell<RankColumn> {
public:
  using LooseCell<RankColumn>::LooseCell;
  void LoadUI() override;
  void Show(const RankColumn& column, std::uint32_t board, const RankBoard::Entry& entry, const OtherRoleInfo& who,
            const PROTO_ARMY_FRAME::TArmyInfo* guild);
  void ShowTitle(const RankColumn& column);  // a table's heading

private:
  class Amount;
  void SetWidth(float width);
  void ShowPicture(std::uint32_t board, const OtherRoleInfo& who);
  void ShowReward(std::uint32_t board, std::uint32_t place);
  CellList<Amount> mRewards;
};
