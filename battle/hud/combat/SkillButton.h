#pragma once

#include "engine/ui/label.h"
#include "ui/uibase.h"

class BattlePropSkillBase;
class BattleSkillBase;
class VehicleBase;

enum class BattleAction : std::uint8_t;

// The button of one of the player's weapons (slots 0 to 2) or abilities (3 to 6, and 7 for the commander's). It shows
// the state, and handles touches and keys.
//
// A weapon's key selects it, and the trigger fires the selected one, as long as it is held. An ability is used with a
// short press; a longer one explains it. Some aim first: a second press or the trigger casts them.
class SkillButton : public Tracked {
public:
  SkillButton(const Ref<engine::Node>& root, BattleAction action, int slot);
  void UpdateSkillButton();       // what it shows
  void ObeyHands(float seconds);  // does what the player holds now
  void Fire();                    // the same for weapons, at once
  static bool UseAimed();         // casts the ability or uses the item that is being aimed; false: there is none

  BattleAction Action() const { return action_; }
  BattleSkillBase* ExplainedSkill() const;  // while the player holds it for an explanation
  BattleSkillBase* Skill() const;           // null without a vehicle of their own

private:
  bool IsWeapon() const { return skillIndex_ < 3; }
  bool IsClosed() const;  // the tutorial hasn't enabled it yet
  bool IsTriggered() const;
  void OnPress(bool byFinger);
  void Select();
  void Show(const BattleSkillBase& skill);
  BattlePropSkillBase* Item() const;  // a racer has those instead of abilities; null: none
  void ShowItem(const BattlePropSkillBase& item);
  void ShowIcon(const std::string& icon);
  void ShowGain(const BattleSkillBase& skill);
  void ShowEachWeapon(const BattleSkillBase& skill);

  const int skillIndex_;
  const BattleAction action_;
  float timer_ = 0;  // s, for how long an ability has been held
  std::string iconName_;
  int shownSkill_ = -1, rounds_ = 0;  // in the last frame
  float wait_ = 0, longest_ = 0;      // s; the current wait and its full length
  Ref<engine::Node> uiObj_, broken_, active_, flash_, weapons_;
  Ref<engine::Sprite> icon_, iconBG_, cd_;
  Ref<engine::Label> cdText_, count_, nextRound_;
};
