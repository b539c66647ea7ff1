/*
 * Builds the places from a seed, and lets a token walk over them. `BoardGameFeature.cpp` stores
 * only seed, position and used places and builds the board anew for each request, so the number
 * and order of random draws must stay the same, or boards in play would change.
 */
#include "localserver/activities/Board.h"

#include <algorithm>
#include <iterator>
#include <random>
#include <utility>

namespace localserver {

using namespace PROTO_RICHMAN;

namespace {

// How many of the 48 places between start and goal have each event; the others are empty. With six dice a day a player
// finishes two or three boards a week, and meets a battle a day.
constexpr std::pair<emEventType, int> kMix[] = {
    {emEventType_Reward, 15},  {emEventType_BattleCommon, 7}, {emEventType_BattleRank, 2}, {emEventType_GoForward, 6},
    {emEventType_FallBack, 4}, {emEventType_BackToStart, 1},  {emEventType_ThrowAgain, 4}, {emEventType_CostSilver, 2},
    {emEventType_CostGold, 1}, {emEventType_Random, 4}};
constexpr emEventType kHidden[] = {emEventType_Reward,       emEventType_GoForward,  emEventType_FallBack,
                                   emEventType_BattleCommon, emEventType_ThrowAgain, emEventType_CostSilver};
constexpr int kMostForward = 4, kMostBack = 3;

}  // namespace

Board::Board(std::uint32_t seed, int at, std::uint64_t used) : at_(std::clamp(at, 0, kGoal)), used_(used) {
  std::mt19937 random(seed);
  const auto draw = [&random](std::size_t below) { return std::size_t(random() % below); };
  // The counts add up to 46: places 1 to 46 are filled, 47 and 48 stay empty until the shuffle.
  // Start and goal take no part in it.
  std::size_t next = 1;
  for (const auto& [event, count] : kMix)
    for (int i = 0; i < count; ++i) places_[next++].shown = event;
  for (std::size_t i = kGoal - 1; i > 1; --i) std::swap(places_[i].shown, places_[1 + draw(i)].shown);
  for (int i = 0; i < kPlaces; ++i) {
    Place& place = places_[std::size_t(i)];
    place.event = place.shown == emEventType_Random ? kHidden[draw(std::size(kHidden))] : place.shown;
    // Steps are cut so that they end on the board: "forward" 4 on place 47 becomes 2, "back" 3 on
    // place 2 becomes 2.
    place.steps = place.event == emEventType_GoForward  ? std::min(1 + int(draw(kMostForward)), kGoal - i)
                  : place.event == emEventType_FallBack ? std::min(1 + int(draw(kMostBack)), i)
                                                        : 0;
    place.luck = std::uint32_t(random());
  }
}

bool Board::Holds(emEventType event) {
  return event == emEventType_BattleCommon || event == emEventType_BattleRank || event == emEventType_CostGold ||
         event == emEventType_CostSilver;
}

void Board::Walk(int steps) { at_ = std::clamp(at_ + steps, 0, kGoal); }

std::optional<Board::Move> Board::MoveOn(const std::function<int()>& dice) {
  const Place& place = At(at_);
  Move move{emMoveType_None, 0};
  switch (place.event) {
    case emEventType_GoForward: move.steps = place.steps; break;
    case emEventType_FallBack: move.steps = -place.steps; break;
    case emEventType_BackToStart: move = {emMoveType_Transfer, -at_}; break;
    case emEventType_ThrowAgain: move = {emMoveType_ThrowDice, dice()}; break;
    default: return {};
  }
  // Must come before `Walk`, because it marks the place where the token stands now.
  Use();
  Walk(move.steps);
  return move;
}

}  // namespace localserver
