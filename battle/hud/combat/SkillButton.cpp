#include "battle/hud/combat/SkillButton.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/Text.h"
#include "io/input/BattleCover.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

constexpr float kExplain = 0.6f;  // s until a held button explains its ability instead of using it

Ref<VehicleBase> Own() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->IsLocalVehicle() ? vehicle : nullptr;
}
BattlePropSkillBase* OwnItem() {  // that is being aimed
  const Ref<VehicleBase> vehicle = Own();
  return vehicle ? AimedItem(*vehicle) : nullptr;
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
  const auto press = [this](bool down) -> CanvasEventListener::IntDelegate {
    return {*this, [this, down](Ref<engine::Node>, int, engine::Vec2) { OnPress(down); }};
  };
  UIBinding::AddCanvasPressDownCallback(uiObj_, press(true));
  UIBinding::AddCanvasPressUpCallback(uiObj_, press(false));
  BattleActions::BindKeys(*this, action, [this] { OnKey(true); }, [this] { OnKey(false); });
}

// Racers have only their first weapon. Mines, for example, are items that they pick up.
BattleSkillBase* SkillButton::Skill() const {
  const Ref<VehicleBase> vehicle = Own();
  if (!vehicle || (vehicle->RacingVehicle && skillIndex_ > 0)) return nullptr;
  return vehicle->SkillManager().GetSkillByIndex(skillIndex_).get();
}
BattleSkillBase* SkillButton::ExplainedSkill() const {
  return pressed_ && !IsWeapon() && timer_ > kExplain ? Skill() : nullptr;
}
bool SkillButton::IsClosed() const { return DrivingGuide::ForbidsSkill(skillIndex_); }
bool SkillButton::IsSelected() const {
  const BattleSkillBase* skill = Skill();
  const auto group = skill ? skill->WeaponGroup() : nullptr;
  return group && (group->WeaponActived || !group->WeaponTriggerNeedActived);
}

// ---- input

void SkillButton::OnPress(bool down) {
  if ((!Ready() || IsClosed()) && down) return;
  if (BattlePropSkillBase* const item = Item()) return PressItem(*item, down);
  if (down && PutsItemAway()) return;
  if (down && IsWeapon() && !IsSelected()) return Select();
  Hold(down, false);
}

void SkillButton::OnKey(bool down) {
  if ((!Ready() || IsClosed()) && down) return;
  if (BattlePropSkillBase* const item = Item()) return PressItem(*item, down);
  if (down && PutsItemAway()) return;
  const BattleSkillBase* skill = Skill();
  const auto group = skill ? skill->WeaponGroup() : nullptr;
  const bool selects = group && group->WeaponTriggerNeedActived;
  if (!selects) return Hold(down, true);
  if (down) Select();
}

void SkillButton::Select() {
  const BattleSkillBase* skill = Skill();
  if (!skill || !skill->WeaponGroup()) return;
  Own()->ActiveWeapon(skill->WeaponGroup());
  StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_ChangeSkill), skillIndex_);
}

// All weapons feel the trigger, since the player may select another one while they hold it. Mines have their own key.
void SkillButton::PullTrigger(bool down) {
  if (BattlePropSkillBase* const aimed = down ? OwnItem() : nullptr) {
    if (aimed == Item() && Ready()) PressItem(*aimed, true);
    return;
  }
  const BattleSkillBase* skill = Skill();
  const auto group = skill ? skill->WeaponGroup() : nullptr;
  if (!group || !(group->WeaponActived || group->WeaponTriggerNeedActived)) return;
  if (!down || !IsClosed()) Hold(down, true);
}

void SkillButton::Hold(bool down, bool byKey) {
  const Ref<VehicleBase> vehicle = Own();
  byKey_ = byKey;
  held_ = down && vehicle && !vehicle->CanceledSkillTriggered;  // a press that casts an ability doesn't fire afterwards
  if (!down || !IsWeapon() || IsSelected()) TriggerSkill(down);
}

void SkillButton::Release() {
  held_ = held_ && byKey_;
  if (pressed_) TriggerSkill(false);
}

void SkillButton::TriggerSkill(bool down) {
  if (down && !Ready()) return;  // a weapon fires as soon as the countdown is over
  BattleSkillBase* const skill = Skill();
  if (down && skill && IsWeapon() && Own()->CanceledSkillTriggered) return CastAimed();
  if (std::exchange(pressed_, down && skill) == (down && skill) || !skill) return;
  if (!IsWeapon()) {
    if (!down && timer_ <= kExplain) UseAbility(*skill);
    timer_ = 0;
  } else if (down) {
    StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_ClickSkill), skillIndex_);
    skill->OnClientStartSkill();
    skill->OnClientTriggerSkill();  // at once: a short tap may end before the next frame
  } else {
    skill->OnClientStopSkill();
  }
}

void SkillButton::UseAbility(BattleSkillBase& skill) {
  skill.OnClientStartSkill();
  skill.OnClientTriggerSkill();
}

// While an ability is being aimed, the trigger casts it instead of firing a weapon.
void SkillButton::CastAimed() {
  if (!IsSelected() || !Skill()->WeaponGroup()->WeaponActived) return;
  for (const auto& skill : Own()->SkillManager().Skills())
    if (skill->IsCanceledSkill() && skill->IsActived()) return UseAbility(*skill);
}

// ---- race items

BattlePropSkillBase* SkillButton::Item() const {
  const Ref<VehicleBase> vehicle = Own();
  return vehicle && vehicle->Race() && !IsWeapon() ? vehicle->Race()->Items.GetSkillBySlotId(skillIndex_ - 3).get()
                                                   : nullptr;
}

// A weapon's button or key only puts away the item that is being aimed.
bool SkillButton::PutsItemAway() const {
  if (!IsWeapon() || !OwnItem()) return false;
  Own()->Race()->Items.ActivePropSkill(nullptr);
  return true;
}

// Items that need aiming are selected by the first press and fired by the second, or by the trigger.
void SkillButton::PressItem(BattlePropSkillBase& item, bool down) {
  if (!down || item.Used()) return item.OnClientStopSkill();  // a used one is hidden, until the server removes it
  if (item.TriggerNeedActived() && !item.Actived) return Own()->Race()->Items.ActivePropSkill(&item);
  item.OnClientStartSkill();
  item.OnClientTriggerSkill();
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

void SkillButton::UpdateSkillButton(float seconds) {
  const Ref<VehicleBase> vehicle = Own();
  // Spectators have their buttons there, and whoever is destroyed has nothing to fire.
  const bool fights = vehicle && !vehicle->IsDie() && !ArenaWatch::IsWatching();
  if (const BattlePropSkillBase* item = Item(); item && !item->Used()) {
    UISetters::UpdateActive(uiObj_, fights);
    return ShowItem(*item);
  }
  BattleSkillBase* const skill = Skill();
  UISetters::UpdateActive(uiObj_, skill && fights);
  const bool rests = !skill || vehicle->IsDie() || vehicle->ResetClientJoysticAndFireToStop || IsClosed();
  if (rests) Release();
  if (!skill) return;
  if (IsWeapon()) {
    const bool covered = byKey_ && BattleCover::Any();
    TriggerSkill(held_ && !rests && !covered && IsSelected() && !vehicle->CanceledSkillTriggered);
    if (pressed_) skill->OnClientTriggerSkill();
  }
  if (pressed_) timer_ += seconds;
  Show(*skill);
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
