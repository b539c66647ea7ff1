#pragma once

#include "engine/node.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

// What a player does in a battle. Neighbours belong together: Drive to SlideRight drive, Weapon1 to Cancel are buttons
// of SkillButtonsUI, and LargeMap to NightVision open or change something that nobody sees behind the loading screen.
enum class BattleAction : std::uint8_t {
  Aim,
  Fire,
  Scope,
  Drive,  // with the joystick
  Forward,
  Back,
  Left,
  Right,
  SlideLeft,
  SlideRight,
  Weapon1,
  Weapon2,
  Weapon3,
  Ability1,
  Ability2,
  Ability3,
  Ability4,
  Command,  // in the order of their skills
  Reload,
  Cancel,
  LargeMap,
  Players,
  Chat,
  Cursor,
  Options,
  CameraDistance,
  FreeVehicle,
  NightVision,
  WatchPrevious,
  WatchNext,
  TopView,
  Talk,
  Listen,
  NumberOfActions,
};

// A row of the table of actions (BattleActions.cpp): the keys, the button and the touch control for it. The code that
// performs an action binds it once, which connects both:
//
//   BattleActions::Bind(*this, BattleAction::LargeMap, [this] { Enlarge(); });
//
// The list of keys, the tutorial's tasks, the caps on buttons and the screen on which players arrange their buttons are
// written from it.
struct BattleActionRow {
  BattleAction action;
  std::array<int, 2> keys;      // 0: none
  const char* button = "";      // the object that fingers touch
  const char* place = nullptr;  // the setting with the player's position for the button (ui/controls/CustomPosition.h)
  const char* text = nullptr;   // in the list of keys; neighbours with the same text share a line
};

namespace BattleActions {

std::span<const BattleActionRow> All();  // as the list of keys shows them
const BattleActionRow& Of(BattleAction action);
int Key(BattleAction action);
std::string Cap(BattleAction action);  // the label of its key: "W", "Tab", "Mouse"

// `down` when a key or the button is pressed, `up` when it is let go. Ends with the owner.
using Handler = std::function<void()>;
void BindKeys(const Tracked& owner, BattleAction action, Handler down, Handler up = {});
// The button is searched below `root`, else anywhere over the battle. If it contains a "Key", that shows the key's
// label to players with a keyboard. Returns the button, or null.
Ref<engine::Node> BindButton(const Tracked& owner, BattleAction action, Handler down, Handler up = {},
                             Ref<engine::Node> root = {});
Ref<engine::Node> Bind(const Tracked& owner, BattleAction action, Handler down, Handler up = {},
                       Ref<engine::Node> root = {});              // both
void ShowCap(const Ref<engine::Node>& key, BattleAction action);  // on an object with a label "Cap"

}  // namespace BattleActions
