#include "battle/hud/combat/SkillButton.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/Hands.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/Text.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

constexpr float kExplain = 0.6f;  // s until a held button explains its ability instead of using it

Ref<VehicleBase> Own() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->IsLocalVehicle() ? vehicle : nullptr;
}
bool Ready() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena && arena->IsGameReady();
}

using enum EVehicleEquipmentType;
constexpr std::pair<EVehicleEquipmentType, const char*> kIcons[] = {
    {Equipment_MainCannon, "tp_kaihuo_0"},  {Equipment_CassetteCannon, "tp_kaihuo_1"},
    {Equipment_CassetteGun, "tp_kaihuo_2"}, {Equipment_Rocket, "tp_kaihuo_3"},
    {Equipment_Missile, "tp_kaihuo_4"},     {Equipment_Mine, "tp_kaihuo_5"},
};

void Use(auto& skill) {
  skill.OnClientStartSkill();
  skill.OnClientTriggerSkill();
}

// Items that need aiming are selected by the first press and fired by the second, or by the trigger.
void Press(BattlePropSkillBase& item) {
  if (item.Used()) return;  // it is hidden, until the server removes it
  if (item.TriggerNeedActived() && !item.Actived) return Own()->Race()->Items.ActivePropSkill(&item);
  Use(item);
}

std::string IconOf(const BattleSkillBase& skill) {
  const auto group = skill.WeaponGroup();
  if (!group) return skill.SkillIcon();
  const auto* found =
      std::ranges::find(kIcons, group->WeaponType, &std::pair<EVehicleEquipmentType, const char*>::first);
  return found == std::end(kIcons) ? "tp_kaihuo_0" : found->second;
}

}  // namespace

SkillButton::SkillButton(const Ref<engine::Node>& root, BattleAction action, int slot)
    : skillIndex_(slot),
      action_(action),
      uiObj_(UIBinding::GetUIGameObject(root, BattleActions::Of(action).button)),
      broken_(UIBinding::GetUIGameObject(uiObj_, "Broken")),
      active_(UIBinding::GetUIGameObject(uiObj_, "Actived")),
      flash_(UIBinding::GetUIGameObject(uiObj_, "Flash")),
      weapons_(UIBinding::GetUIGameObject(uiObj_, "Weapons")),
      icon_(UIBinding::GetUIComponet<engine::Sprite>(uiObj_, "Icon")),
      iconBG_(UIBinding::GetUIComponet<engine::Sprite>(uiObj_, "IconBG")),
      cd_(UIBinding::GetUIComponet<engine::Sprite>(uiObj_, "CD")),
      cdText_(UIBinding::GetUIComponet<engine::Label>(uiObj_, "CDText")),
      count_(UIBinding::GetUIComponet<engine::Label>(uiObj_, "Count")),
      nextRound_(UIBinding::GetUIComponet<engine::Label>(uiObj_, "NextRound")) {
  BattleActions::ShowCap(UIBinding::GetUIGameObject(uiObj_, "Key"), action);
  UIBinding::AddCanvasPressDownCallback(uiObj_, {*this, [this](Ref<engine::Node>, int finger, engine::Vec2) {
                                                   Hands::Touch(action_, finger);
                                                   OnPress(true);
                                                 }});
  BattleActions::BindKeys(*this, action, [this] { OnPress(false); });
}

// Racers have only their first weapon. Mines, for example, are items that they pick up.
BattleSkillBase* SkillButton::Skill() const {
  const Ref<VehicleBase> vehicle = Own();
  if (!vehicle || (vehicle->RacingVehicle && skillIndex_ > 0)) return nullptr;
  return vehicle->SkillManager().GetSkillByIndex(skillIndex_).get();
}
BattleSkillBase* SkillButton::ExplainedSkill() const { return timer_ > kExplain ? Skill() : nullptr; }
bool SkillButton::IsClosed() const { return DrivingGuide::ForbidsSkill(skillIndex_); }

// ---- input

// What a press does once. The rest is up to what is held.
void SkillButton::OnPress(bool byFinger) {
  const Ref<VehicleBase> vehicle = Own();
  if (!vehicle || !Ready() || IsClosed()) return;
  if (BattlePropSkillBase* const item = Item()) return Press(*item);
  // A weapon's button or key only puts away the item that is being aimed.
  if (IsWeapon() && AimedItem(*vehicle)) {
    vehicle->Race()->Items.ActivePropSkill(nullptr);
    return Hands::Spend(action_);
  }
  const BattleSkillBase* skill = Skill();
  const auto group = skill ? skill->WeaponGroup() : nullptr;
  if (!group) return;
  // A finger on the selected weapon fires. Keys only select, except that of mines, which need no selection.
  const bool fires = byFinger && group->WeaponActived, selects = group->WeaponTriggerNeedActived && !fires;
  if (selects) Select();
  if (selects || (fires && UseAimed())) return Hands::Spend(action_);
  Fire();
}

void SkillButton::Select() {
  Own()->ActiveWeapon(Skill()->WeaponGroup());
  StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_ChangeSkill), skillIndex_);
}

bool SkillButton::UseAimed() {
  const Ref<VehicleBase> vehicle = Own();
  if (!vehicle || !Ready()) return false;
  if (BattlePropSkillBase* const item = AimedItem(*vehicle)) {
    Use(*item);
    return true;
  }
  for (const auto& skill : vehicle->SkillManager().Skills())
    if (skill->IsCanceledSkill() && skill->IsActived()) {
      Use(*skill);
      return true;
    }
  return false;
}

// While an ability is being aimed, the trigger casts it instead of firing a weapon.
bool SkillButton::IsTriggered() const {
  const Ref<VehicleBase> vehicle = Own();
  if (!Ready() || IsClosed() || vehicle->IsDie() || vehicle->ResetClientJoysticAndFireToStop ||
      vehicle->CanceledSkillTriggered)
    return false;
  const auto group = Skill()->WeaponGroup();
  if (!group) return false;
  return group->WeaponActived ? Hands::Hold(BattleAction::Fire) || Hands::FingerOn(action_)
                              : !group->WeaponTriggerNeedActived && Hands::Hold(action_);
}

// Weapons fire while they are triggered. A short press uses an ability, a long one explains it.
void SkillButton::ObeyHands(float seconds) {
  if (IsWeapon()) return Fire();
  BattleSkillBase* const skill = Skill();
  if (skill && Ready() && !IsClosed() && Hands::Hold(action_))
    timer_ += seconds;
  else if (const float held = std::exchange(timer_, 0.f); skill && held > 0 && held <= kExplain)
    Use(*skill);
}

void SkillButton::Fire() {
  BattleSkillBase* const skill = IsWeapon() ? Skill() : nullptr;
  if (!skill) return;
  const bool triggered = IsTriggered();
  if (triggered && !skill->IsClientStartSkillState()) {
    StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_ClickSkill), skillIndex_);
    skill->OnClientStartSkill();
  } else if (!triggered && skill->IsClientStartSkillState()) {
    skill->OnClientStopSkill();
  }
  if (triggered) skill->OnClientTriggerSkill();
}

// ---- race items

BattlePropSkillBase* SkillButton::Item() const {
  const Ref<VehicleBase> vehicle = Own();
  return vehicle && vehicle->Race() && !IsWeapon() ? vehicle->Race()->Items.GetSkillBySlotId(skillIndex_ - 3).get()
                                                   : nullptr;
}

void SkillButton::ShowItem(const BattlePropSkillBase& item) {
  ShowIcon(item.IconName());
  if (icon_) {
    icon_->fillAmount = 1;
    icon_->color = SkillColors::CDIconColor;
  }
  for (const auto& label : {cdText_, count_, nextRound_}) UISetters::UpdateLabel(label, "");
  UISetters::UpdateActive(weapons_, false);
  UISetters::UpdateActive(active_, item.Actived);
  UISetters::UpdateActive(broken_, !item.CanTrigger(true));
}

// ---- display

void SkillButton::UpdateSkillButton() {
  const Ref<VehicleBase> vehicle = Own();
  // Spectators have their buttons there, and whoever is destroyed has nothing to fire.
  const bool fights = vehicle && !vehicle->IsDie() && !ArenaWatch::IsWatching();
  if (const BattlePropSkillBase* item = Item(); item && !item->Used()) {
    UISetters::UpdateActive(uiObj_, fights);
    return ShowItem(*item);
  }
  BattleSkillBase* const skill = Skill();
  UISetters::UpdateActive(uiObj_, skill && fights);
  if (skill) Show(*skill);
}

void SkillButton::ShowIcon(const std::string& icon) {
  if (std::exchange(iconName_, icon) == icon) return;
  for (const auto& sprite : {icon_, iconBG_}) UISetters::UpdateSprite(sprite, icon);
}

// Flashes when the skill is ready again, a round was loaded, or its cooldown was shortened. Machine guns regain several
// rounds a second: for them only the last one counts.
void SkillButton::ShowGain(const BattleSkillBase& skill) {
  constexpr float kShorter = 0.4f,
                  kLong = 1;  // s; a frame takes less than kShorter; waits below kLong would flicker
  const int rounds = skill.Count(), before = std::exchange(rounds_, rounds);
  const float wait = skill.CoolDownCDT();
  const bool same = std::exchange(shownSkill_, skill.SkillID()) == skill.SkillID();
  const bool loaded = rounds > before && (skill.PerReloadCDT() > kLong || rounds == skill.MaxCount());
  const bool shorter = std::exchange(wait_, wait) - wait > kShorter;
  const bool ready = wait <= 0 && longest_ > kLong;
  longest_ = wait <= 0 || !same ? 0 : std::max(longest_, wait);
  if (!same || !flash_ || !(ready || loaded || shorter)) return;
  flash_->SetActive(true);
  UICommonUtil::PlayAnimation(flash_);
}

// If several weapons of one kind share this button: the reload progress of each.
void SkillButton::ShowEachWeapon(const BattleSkillBase& skill) {
  if (!weapons_) return;
  const auto weapons = skill.SubSkills();
  weapons_->SetActive(weapons.size() > 1);
  std::size_t i = 0;
  for (engine::Node* const child : weapons_->Children()) {
    const bool there = i < weapons.size();
    child->SetActive(there);
    if (!there) continue;
    const SkillProgress progress = Progress(*weapons[i++]);
    UISetters::UpdateLabel(child->Get<engine::Label>(), progress.text, progress.color);
  }
}

void SkillButton::Show(const BattleSkillBase& skill) {
  ShowGain(skill);
  ShowEachWeapon(skill);
  ShowIcon(IconOf(skill));
  const SkillProgress progress = Progress(skill);
  const auto group = skill.WeaponGroup();
  const bool active = group ? group->WeaponActived : skill.IsActived();
  const engine::Color base = active ? SkillColors::CDIconColor : SkillColors::CDIconNotChooseColor;
  if (icon_) {
    icon_->fillAmount = progress.share;
    icon_->color = progress.color == SkillColors::CDGreen ? base : progress.color;
  }
  if (cd_) cd_->fillAmount = ShotPause(skill);
  UISetters::UpdateLabel(cdText_, progress.waits ? progress.text : "");
  UISetters::UpdateLabel(count_, !progress.waits && skill.MaxCount() > 1 ? progress.text : "");
  const int tenths = progress.waits ? 0 : int(skill.AutoReloadPreCD() * 10);  // if the magazine reloads by itself
  UISetters::UpdateLabel(nextRound_, tenths > 0 ? GameUtil::GetCDStr(tenths) : "");
  UISetters::UpdateActive(active_, active);
  UISetters::UpdateActive(broken_, skill.IsBroken() || !skill.StateEnable());
}
