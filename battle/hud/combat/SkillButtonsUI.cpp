/*
 * Runs the row of skill buttons and what surrounds it: the reload button, the cancel button, the
 * hint for aiming and the description of a held ability. Presses come in through the bindings made
 * in Bind, held input through ObeyHands, and Update refreshes the display. Which ability is being
 * aimed isn't stored here; Aiming asks the buttons each time, so the display and the cancel button
 * follow the skills' own state.
 */
#include "battle/hud/combat/SkillButtonsUI.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/Hands.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/Text.h"
#include "engine/ui/arrange.h"
#include "tables/rows_science.h"
#include "ui/controls/CustomPosition.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/skills/SkillUIHelper.h"

#include <algorithm>
#include <cmath>

void SkillButtonsUI::Bind() {
  using enum BattleAction;
  // Slot i gets the action Weapon1 + i, so these actions must have consecutive values in the order
  // of the slots.
  for (std::size_t i = 0; i < mSkillButtons.size(); ++i)
    mSkillButtons[i] = std::make_unique<SkillButton>(mRoot, BattleAction(Num(Weapon1) + int(i)), int(i));
  mRegainBulletButton = BattleActions::Bind(*this, Reload, [this] { OnCkickRegainBullets(); }, {}, mRoot);
  mReloadIcon = GetUIComponet<engine::Sprite>(mRegainBulletButton, "BG");
  mCancelButton = BattleActions::Bind(*this, Cancel, [this] { OnPressCancelButton(); }, {}, mRoot);
  find("Slots", mSlots);
  need("AimTip", mAimTip);
  need("AimText", mAimText);
  need("SkillTip", mSkillTip);
  need("SkillName", mSkillName);
  need("SkillCD", mSkillCD);
  need("SkillDes", mSkillDes);
  BattleActions::BindKeys(*this, Fire, [this] { OnTrigger(); });
}

// Weapons fire at once, not only in the next frame. What is being aimed comes first, and that press fires no weapon.
void SkillButtonsUI::OnTrigger() {
  if (!Hands::Hold(BattleAction::Fire)) return;
  if (SkillButton::UseAimed()) return Hands::Spend(BattleAction::Fire);
  // Each button checks for itself whether its weapon is triggered, and those of abilities do
  // nothing here, so it is fine to call them all.
  for (const auto& button : mSkillButtons) button->Fire();
}

void SkillButtonsUI::ObeyHands(float seconds) {
  for (const auto& button : mSkillButtons) button->ObeyHands(seconds);
}

// With touch controls, moves the buttons to the places that the player has chosen.
void SkillButtonsUI::PlaceSlots() {
  if (!PlayedByFingers::Now()) return;
  using enum BattleAction;
  // The range check relies on the order of the enum's values from Weapon1 to Cancel. Buttons
  // without a place stay where the layout has put them.
  for (const BattleActionRow& row : BattleActions::All())
    if (row.place && row.action >= Weapon1 && row.action <= Cancel)  // the others belong to other panels
      UICommonUtil::PlaceCustom(GetUIGameObject(mRoot, row.button), row.place);
}

// Shrinks and moves the row of buttons, so that on a narrow screen it doesn't reach under the vehicle's panel on the
// left or the icons in the right corner.
void SkillButtonsUI::FitBetweenCorners() {
  constexpr float kPanel = 326, kEdge = 32;  // units: width of the vehicle's panel; margin
  const Ref<engine::Widget> row = mSlots ? mSlots->Node().Get<engine::Widget>() : nullptr,
                            all = mRoot->Get<engine::Widget>();
  // A row without a width would cause a division by zero below, and the shift is computed for a
  // row at the bottom only.
  if (!row || !all || row->size.x <= 0 || mSlots->side != engine::Side::Bottom) return;
  // Looked up until it is found, then kept. Until then its width counts as 0.
  if (!mSigns) mSigns = GetUIComponet<engine::Widget>(GameArenaManager::CanvasRootGameObject(), "Corner");
  const float room = all->size.x - kPanel - kEdge - (mSigns ? mSigns->size.x : 0),
              size = std::min(1.f, room / row->size.x);
  // Moves the centred row right until its left edge clears the panel. With a width of 1280, signs
  // of 200 and a row of 900, room is 722 and size about 0.8; aside is 326 + (722 - 1280) / 2 = 47.
  // The row then spans 326 to 1048, which leaves the signs and the margin free.
  const float aside = std::max(0.f, kPanel + (row->size.x * size - all->size.x) / 2);
  mSlots->Node().SetLocalScale({size, size, 1});
  // The transform is reset only when the offset has changed, not in every frame.
  if (std::exchange(mSlots->offset.x, aside) != aside) mSlots->ResetTrans();
}

void SkillButtonsUI::OnShow(bool shown) {
  if (shown) PlaceSlots();
}

void SkillButtonsUI::Update(float) {
  // OnShow may come before the layout has run, so the first update places the buttons once more.
  if (!std::exchange(mPlaced, true)) PlaceSlots();  // now the layout has placed them
  for (const auto& button : mSkillButtons) button->UpdateSkillButton();
  FitBetweenCorners();
  UpdateReload();
  // Must run before UpdateCancel, which hides the hint for aiming while the description is
  // visible.
  UpdateTip();
  UpdateCancel();
}

// ---- reload

void SkillButtonsUI::UpdateReload() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const auto weapon = vehicle && vehicle->IsLocalVehicle() && !vehicle->IsDie() && !ArenaWatch::IsWatching()
                          ? vehicle->ActivedWeapon
                          : nullptr;
  UpdateActive(mRegainBulletButton, weapon && IsReloadedByHand(*weapon) && !StageSubsystem::IsGuideStage());
  // A weapon that can't be reloaded right now only greys the icon; the button stays.
  if (weapon && mReloadIcon)
    mReloadIcon->color =
        weapon->CanManualReloadSkill() ? engine::Color{1, 1, 1, 1} : engine::Color{0.5f, 0.5f, 0.5f, 1};
}

void SkillButtonsUI::OnCkickRegainBullets() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  if (arena && arena->IsGameReady() && vehicle && vehicle->IsLocalVehicle() && vehicle->ActivedWeapon)
    vehicle->ActivedWeapon->ManualReloadSkill();
}

// ---- cancelling an ability that is being aimed

const SkillButton* SkillButtonsUI::Aiming() const {
  // The first match in slot order wins. A button returned from here has a skill, so the callers
  // use Skill() without checking for null.
  for (const auto& button : mSkillButtons)
    if (BattleSkillBase* const skill = button->Skill(); skill && skill->IsCanceledSkill() && skill->IsActived())
      return button.get();
  return nullptr;
}
void SkillButtonsUI::UpdateCancel() {
  const SkillButton* const aiming = Aiming();
  const bool able = aiming && aiming->Skill()->StateEnable();
  // An ability that gets disabled while it is being aimed is cancelled here, and its button and
  // hint disappear in the same frame.
  if (aiming && !able) aiming->Skill()->CancelSkill();
  UpdateActive(mCancelButton, able);
  UpdateActive(mAimTip, able && !(mSkillTip && mSkillTip->ActiveSelf()));  // the description would lie over it
  if (!able) return;
  const StdScience* ability = aiming->Skill()->ScienceInfo();
  // Without a table row, a general word stands in for the name.
  const std::string name = L(ability ? ability->name : "ID_Skill_Ability");
  UpdateLabel(mAimText, PlayedByFingers::Now() ? Format(L("ID_Skill_AimTip_Fingers"), name)
                                               : Format(L("ID_Skill_AimTip"), BattleActions::Cap(aiming->Action()),
                                                        BattleActions::Cap(BattleAction::Fire), name));
}
void SkillButtonsUI::OnPressCancelButton() {
  if (const SkillButton* const aiming = Aiming()) aiming->Skill()->CancelSkill();
}

// ---- description of an ability, while its button is held

void SkillButtonsUI::UpdateTip() {
  const BattleSkillBase* explained = nullptr;
  // If several buttons are held, the last one in slot order is explained.
  for (const auto& button : mSkillButtons)
    if (const BattleSkillBase* skill = button->ExplainedSkill()) explained = skill;
  const StdScience* row = explained ? explained->ScienceInfo() : nullptr;
  UpdateActive(mSkillTip, row != nullptr);
  if (!row) return;
  UpdateLabel(mSkillName, L(row->name));
  // Rounds to tenths of a second: 12.34 becomes 123.4, then 123, and is shown as 12.3.
  const float cooldown = std::round(explained->SkillCDT() * 10) / 10;
  UpdateLabel(mSkillCD,
              Format(L("ID_Tip_Value"), L("ID_Skill_CD"), Format(L("ID_UI_Second"), GameUtil::Localized(cooldown))));
  UpdateLabel(mSkillDes, SkillUIHelper::GetSkillDes(row, int(explained->SkillLevel())));
}
