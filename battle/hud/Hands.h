#pragma once

#include "core/state/RunDatas.h"

#include <cstdint>
#include <map>

enum class BattleAction : std::uint8_t;

namespace engine {
struct Touch;
}

// What the player's hands hold now: keys, mouse buttons, and fingers on the buttons over a battle. Weapons and driving
// controls ask in each frame, and do what is held:
//
//   const int turn = Hands::Side(BattleAction::Left, BattleAction::Right);
//
// Screens, the chat, the tutorial and the loss of the vehicle only cover that: what is still held afterwards works
// again, and nobody has to restore anything. What happens once, such as the choice of a weapon, stays an event
// (BattleActions::Bind).
class Hands : public RunDatas<Hands> {
public:
  // The newest press that holds an action, or 0. The highest number is the newest. A quick tap counts for one frame.
  static std::uint32_t PressOf(BattleAction action);
  static std::uint32_t KeyOn(BattleAction action);
  static const engine::Touch* FingerOn(BattleAction action);  // the newest one, in this frame; null: none
  static bool Hold(BattleAction action) { return PressOf(action) > 0; }
  // Of two opposite actions the one that was pressed last: -1 the first, 1 the second, 0 none.
  static int Side(BattleAction first, BattleAction second);

  // A finger came down on the action's button, or slid onto it: it holds the action until it is lifted.
  static void Touch(BattleAction action, int finger);
  static bool Drives(const engine::Touch& finger);  // it is on a driving control
  // The newest press of an action has already done something else, such as choosing a weapon.
  static void Spend(BattleAction action);

private:
  std::map<std::uint32_t, BattleAction> touched_;  // by press
  std::map<int, std::uint32_t> spent_;             // the press of each key that doesn't count any more
};
