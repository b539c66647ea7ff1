#include "battle/hud/combat/SkillButtonsUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/util/Text.h"
#include "engine/input.h"
#include "engine/ui/arrange.h"
#include "io/input/InputSubsystem.h"
#include "tables/rows_science.h"
#include "ui/CustomPosition.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void SkillButtonsUI::Bind() {
  struct Slot {
    const char* object;
    int key;
    const char* cap;
  };
  constexpr Slot kSlots[] = {{"FireButton", '1', "1"},   {"SkillButton1", '2', "2"}, {"SkillButton2", '3', "3"},
                             {"SkillButton3", 'f', "F"}, {"SkillButton4", 'g', "G"}, {"SkillButton5", 'h', "H"},
                             {"SkillButton6", 't', "T"}};
  for (std::size_t i = 0; i < mSkillButtons.size(); ++i)
    mSkillButtons[i] =
        std::make_unique<SkillButton>(GetUIGameObject(mRoot, kSlots[i].object), int(i), kSlots[i].key, kSlots[i].cap);
  need("ReGainBulletButton", mRegainBulletButton);
  mReloadIcon = GetUIComponet<engine::Sprite>(mRegainBulletButton, "BG");
  AddCanvasPressDownCallback(mRegainBulletButton,
                             {*this, [this](Ref<engine::Node>, int, engine::Vec2) { OnCkickRegainBullets({}); }});
  InputSubsystem::RegisteKeycodeFunc('r', {}, {this, &SkillButtonsUI::OnCkickRegainBullets});
  need("CancelButton", mCancelButton).click(this, &SkillButtonsUI::OnPressCancelButton);
  InputSubsystem::RegisteKeycodeFunc('x', {this, &SkillButtonsUI::OnPressCancelButton});
  find("Slots", mSlots);
  need("SkillTip", mSkillTip);
  need("SkillName", mSkillName);
  need("SkillCD", mSkillCD);
  need("SkillDes", mSkillDes);
  BindTrigger();
}

// Fingers find them where the player wants them.
void SkillButtonsUI::PlaceSlots() {
  if (!PlayedByFingers::Now()) return;
  constexpr std::pair<const char*, const char*> kPlaces[] = {
      {"FireButton", "C_Fire"},     {"SkillButton1", "C_Skill1"}, {"SkillButton2", "C_Skill2"},
      {"SkillButton3", "C_Skill3"}, {"SkillButton4", "C_Skill4"}, {"SkillButton5", "C_Skill5"},
      {"SkillButton6", "C_Skill6"}, {"ReGainBulletButton", "C_ReGainBullet"}};
  for (const auto& [object, type] : kPlaces) {
    const Ref<engine::Node> button = GetUIGameObject(mRoot, object);
    UICommonUtil::PlaceCustom(button, type);
    UpdateActive(GetUIGameObject(button, "Key"), false);
  }
}

// Many buttons on a narrow screen would reach under the vehicle's panel.
void SkillButtonsUI::StandClear() {
  constexpr float kPanel = 316;  // from the left
  const Ref<engine::Widget> row = mSlots ? mSlots->Node().Get<engine::Widget>() : nullptr, all = mRoot->Get<engine::Widget>();
  if (!row || !all || mSlots->side != engine::Side::Bottom) return;
  const float aside = std::max(0.f, kPanel + (row->size.x - all->size.x) / 2);
  if (std::exchange(mSlots->offset.x, aside) != aside) mSlots->ResetTrans();
}

void SkillButtonsUI::BindTrigger() {
  const auto pull = [this](bool down) -> GameObjectFunctionCallback {
    return {*this, [this, down](Ref<engine::Node>) {
              for (const auto& button : mSkillButtons) button->PullTrigger(down);
            }};
  };
  for (const int key : {engine::key::Mouse0, engine::key::Space})
    InputSubsystem::RegisteKeycodeFunc(key, pull(true), pull(false));
}

// Hidden buttons don't hear that they are let go.
void SkillButtonsUI::OnShow(bool shown) {
  if (shown) return PlaceSlots();
  for (const auto& button : mSkillButtons) button->Release();
}

void SkillButtonsUI::Update(float seconds) {
  if (!std::exchange(mPlaced, true)) PlaceSlots();  // the layout has put them to theirs
  for (const auto& button : mSkillButtons) button->UpdateSkillButton(seconds);
  StandClear();
  UpdateReload();
  UpdateCancel();
  UpdateTip();
}

// ---- reload

void SkillButtonsUI::UpdateReload() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const auto weapon = vehicle && vehicle->IsLocalVehicle() ? vehicle->ActivedWeapon : nullptr;
  UpdateActive(mRegainBulletButton, weapon && !weapon->CanAutoReload() && weapon->BulletMaxCount() > 1);
  if (weapon && mReloadIcon)
    mReloadIcon->color =
        weapon->CanManualReloadSkill() ? engine::Color{1, 1, 1, 1} : engine::Color{0.5f, 0.5f, 0.5f, 1};
}

void SkillButtonsUI::OnCkickRegainBullets(Ref<engine::Node>) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  if (arena && arena->IsGameReady() && vehicle && vehicle->IsLocalVehicle() && vehicle->ActivedWeapon)
    vehicle->ActivedWeapon->ManualReloadSkill();
}

// ---- what aims first can be put away

BattleSkillBase* SkillButtonsUI::CanceledSkill() const {
  for (const auto& button : mSkillButtons)
    if (BattleSkillBase* const skill = button->Skill(); skill && skill->IsCanceledSkill() && skill->IsActived())
      return skill;
  return nullptr;
}
void SkillButtonsUI::UpdateCancel() {
  BattleSkillBase* const skill = CanceledSkill();
  if (skill && !skill->StateEnable()) skill->CancelSkill();
  UpdateActive(mCancelButton, skill && skill->StateEnable());
}
void SkillButtonsUI::OnPressCancelButton(Ref<engine::Node>) {
  if (BattleSkillBase* const skill = CanceledSkill()) skill->CancelSkill();
}

// ---- what an ability does, while its button is held

void SkillButtonsUI::UpdateTip() {
  const BattleSkillBase* explained = nullptr;
  for (const auto& button : mSkillButtons)
    if (const BattleSkillBase* skill = button->ExplainedSkill()) explained = skill;
  const StdScience* row = explained ? explained->ScienceInfo() : nullptr;
  UpdateActive(mSkillTip, row != nullptr);
  if (!row) return;
  UpdateLabel(mSkillName, L(row->name));
  UpdateLabel(mSkillCD, L("ID_Skill_CD") + ": " + GameUtil::GetCDStr(int(explained->SkillCDT() * 10)));
  UpdateLabel(mSkillDes, L(row->skill_description));
}
