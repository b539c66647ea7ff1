/*
 * Holds the medal boards and their logs, and arranges the boxes of a board for display. Full
 * messages replace `all` and `logs`; Update, AddLog and Remove then change single boards. The list
 * getters return copies that don't follow later changes. Find points into `all`, so its result
 * must not be kept once boards are replaced or removed.
 */
#include "state/economy/draws/medals/MedalLotteryManager.h"

#include "engine/log.h"

#include <algorithm>
#include <span>

namespace {

// A box's number and its position on the board. The number is compared with the client_pos of
// opened boxes, so renumbering would move opened prizes to other places.
struct Place {
  std::uint32_t number;
  float x, y;
};
constexpr Place kFive[] = {{1, -206, 64}, {2, -21, 64}, {3, 164, 64}, {4, 349, 64}, {5, 534, 64}};
// Numbers don't run along a row: box 3 is in the row at 190, box 4 in the one at -41.
constexpr Place kSix[] = {{1, -41, -41}, {2, 144, -41}, {3, -42, 190}, {4, 329, -41}, {5, 143, 190}, {6, 328, 190}};
constexpr Place kSeven[] = {{1, -129, -41}, {2, 55, -41},  {3, -42, 190}, {4, 240, -41},
                            {5, 143, 190},  {6, 425, -41}, {7, 328, 190}};
constexpr Place kEight[] = {{1, -129, -41}, {2, -130, 190}, {3, 55, -41},  {4, 55, 190},
                            {5, 240, -41},  {6, 240, 190},  {7, 425, -41}, {8, 425, 190}};
constexpr Place kNine[] = {{1, -214, -41}, {2, -130, 190}, {3, -29, -41}, {4, 55, 190}, {5, 156, -41},
                           {6, 240, 190},  {7, 341, -41},  {8, 425, 190}, {9, 526, -41}};
constexpr Place kTen[] = {{1, -214, 190}, {2, -214, -41}, {3, -29, 190}, {4, -29, -41}, {5, 156, 190},
                          {6, 156, -41},  {7, 341, 190},  {8, 341, -41}, {9, 526, 190}, {10, 526, -41}};
constexpr std::span<const Place> kPlaces[] = {kFive, kSix, kSeven, kEight, kNine, kTen};

std::span<const Place> PlacesFor(std::size_t prizes) {
  // The arrangement is found by its size: 7 prizes give kSeven, while 4 or 11 give an empty span.
  const auto places = std::ranges::find(kPlaces, prizes, &std::span<const Place>::size);
  return places == std::end(kPlaces) ? std::span<const Place>() : *places;
}

}  // namespace

std::vector<MedalLotteryManager::Board> MedalLotteryManager::GetMedalLotteryList() const {
  auto open = all;
  // Works on a copy, so locked boards stay in `all` and appear as soon as the rank reaches their
  // open_level, without a new message.
  std::erase_if(open, [rank = GlobalDatas::Datas().Militaryrank()](const Board& one) { return one.open_level > rank; });
  return open;
}

const MedalLotteryManager::Board* MedalLotteryManager::Find(std::uint32_t id) const {
  const auto board = std::ranges::find(all, id, &Board::medal_id);
  return board == all.end() ? nullptr : &*board;
}

int MedalLotteryManager::ClosedBoxes() const {
  int closed = 0;
  // Counts only unlocked boards. One with 8 prizes and 3 opened boxes adds 5.
  for (const Board& board : GetMedalLotteryList()) closed += int(board.item_list.size()) - int(board.box_list.size());
  return closed;
}

std::vector<PROTO_ACTIVITY::TLOG> MedalLotteryManager::GetMedalLotteryLogList(std::uint32_t medal) const {
  const auto log = std::ranges::find(logs, medal, &PROTO_ACTIVITY::TMEDALLOG::medal_id);
  return log == logs.end() ? std::vector<PROTO_ACTIVITY::TLOG>() : log->log_list;
}

void MedalLotteryManager::Update(const PROTO_ACTIVITY::TSM_ACTIVITY_MEDAL_UPDATE& now) {
  for (Board& board : all)
    if (board.medal_id == now.medal_id) {
      board.lottery_count = now.lottery_count;
      // Replaces the whole list of opened boxes. ShowOpened compares the message with the old
      // list, so it has to run before this.
      board.box_list = now.box;
      board.currency_type = now.currency_type;
      board.price = now.price;
      board.chargeitem_id = now.chargeitem_id;
      board.charge_limit = now.charge_limit;
    }
}

void MedalLotteryManager::AddLog(const PROTO_ACTIVITY::TMEDALLOG& lines) {
  const auto log = std::ranges::find(logs, lines.medal_id, &PROTO_ACTIVITY::TMEDALLOG::medal_id);
  if (log == logs.end())
    logs.push_back(lines);  // nobody had won anything there
  else
    log->log_list.insert(log->log_list.end(), lines.log_list.begin(), lines.log_list.end());
}

void MedalLotteryManager::Remove(const std::vector<std::uint32_t>& medals) {
  std::erase_if(all, [&medals](const Board& board) { return std::ranges::count(medals, board.medal_id) > 0; });
}

// Opened boxes go to the places with their numbers, and the other places take the remaining prizes
// in list order. With 5 prizes and boxes 2 and 4 opened, places 1, 3 and 5 show the three that are
// left.
std::vector<MedalLotteryBoxInfo> MedalLotteryManager::GetShowItemDataList(const Board& board) {
  std::vector<MedalLotteryBoxInfo> boxes;
  auto left = board.item_list;
  std::erase_if(left, [&board](const auto& prize) {
    // Compares the prize's id, not its item, so that another prize with the same item stays in the
    // list.
    return std::ranges::count(board.box_list, prize.id, &PROTO_ACTIVITY::TMEDALBOX::id) > 0;
  });
  // Uses the number of all prizes, not of those left, so that boxes don't move when one is opened.
  const auto places = PlacesFor(board.item_list.size());
  if (places.empty() && !board.item_list.empty())
    engine::LogError("medal board {0} has {1} prizes, but only 5 to 10 can be arranged", board.medal_id,
                     board.item_list.size());
  for (const Place& place : places) {
    MedalLotteryBoxInfo& box = boxes.emplace_back();
    box.mPosVec = {place.x, place.y, 0};
    box.mClientPos = place.number;
    for (const auto& open : board.box_list)
      if (open.client_pos == place.number) {
        box.mItemID = open.item_id;
        box.mItemCount = open.item_count;
        box.mIsOpen = true;
      }
    // If no prize is left for a closed box, it keeps item 0 and count 0.
    if (!box.mIsOpen && !left.empty()) {
      box.mItemID = left.front().item_id;
      box.mItemCount = left.front().item_count;
      left.erase(left.begin());
    }
  }
  return boxes;
}
