#include "battle/hud/KeyLegendUI.h"

#include "base/Enum.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/combat/SkillButtonsUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/parts/SkillProgress.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "io/input/Joystick.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int kFirstBattles = 3;
constexpr float kLongEnough = 12;  // s; then the first enemies come, and the list would hide them

// Whether the action is possible with this vehicle, in this battle.
bool Applies(BattleAction action, VehicleBase& own) {
  using enum BattleAction;
  const auto has = [&own](BattleAction one) {
    return own.SkillManager().GetSkillByIndex(Num(one) - Num(Weapon1)) != nullptr;
  };
  if (action >= Weapon1 && action <= Weapon3) return has(action) && has(Weapon2);  // selecting needs a second weapon
  if (action >= Ability1 && action <= Command) return has(action);
  switch (action) {
    case SlideLeft:
    case SlideRight: return own.IsHelicopter();
    case Reload:
      return std::ranges::any_of(own.GetVehicleWeapons(), [](const auto& one) { return IsReloadedByHand(*one); });
    case NightVision: return NightfVisionSetter::IsNightfVisionScene();
    case LargeMap: return HudMode::Current().largeMap;
    case Players: return HudMode::Current().info != nullptr;
    case Chat: return HudMode::Current().chat == HudMode::kChat && GlobalConfig::Ins().EnableChat;
    case FreeVehicle: return !GameArenaManager::IsRunMapMode();
    default: return true;
  }
}

bool IsArtillery(const VehicleBase& own) { return own.GetVehicleType() == EVehicleType::Vehicle_Artillery; }

// What has keys of its own, which the player learns in the first battles with it.
constexpr struct {
  Setting<int> battles;
  bool (*applies)(const VehicleBase& own);
} kNew[] = {{KeyLegendUI::BattlesPlayed, [](const VehicleBase&) { return true; }},
            {KeyLegendUI::InHelicopters, [](const VehicleBase& own) { return own.IsHelicopter(); }},
            {KeyLegendUI::WithArtillery, IsArtillery},
            {KeyLegendUI::AtNight, [](const VehicleBase&) { return NightfVisionSetter::IsNightfVisionScene(); }}};

bool IsTestDrive() { return HudMode::Current().mode == EBattleMode::EBattleModeTestDrive; }

}  // namespace

void KeyLegendUI::Bind() {
  need("Keys", mKeys);
  need("Line", mLine);
  for (std::size_t i = 0; i < std::size(kNew); ++i) mShownTime[i] = kNew[i].battles() < kFirstBattles ? 0 : kLongEnough;
  UpdateActive(mKeys, false);
  if (!mLine) return;
  for (auto rows = BattleActions::All(); !rows.empty();) {
    const std::string_view text = rows[0].text ? rows[0].text : "";
    const auto next =
        std::ranges::find_if(rows, [text](const BattleActionRow& row) { return text != (row.text ? row.text : ""); });
    const auto count = std::size_t(next - rows.begin());
    if (!text.empty()) AddLine(rows.first(count));
    rows = rows.subspan(count);
  }
}

// The line's object is named after the text of its first action: "ID_Keys_Aim" is the line "Aim".
void KeyLegendUI::AddLine(std::span<const BattleActionRow> rows) {
  constexpr std::size_t kPrefix = std::string_view("ID_Keys_").size();
  Line& line = mLines.emplace_back(NewUIObjectInstance(mLine));
  line.object->name = std::string_view(rows[0].text).substr(kPrefix);
  UpdateLabel(GetUIComponet<engine::Label>(line.object, "Text"), L(rows[0].text));
  const Ref<engine::Node> cap = GetUIGameObject(line.object, "Key");
  for (const BattleActionRow& row : rows) {
    const Ref<engine::Node> key = &row == &rows[0] ? cap : NewUIObjectInstance(cap);
    if (key != cap) key->SetSiblingIndex(int(line.caps.size()));
    UpdateLabel(key, "Cap", BattleActions::Cap(row.action));
    line.caps.emplace_back(row.action, key);
  }
}

bool KeyLegendUI::IsNew(const VehicleBase& own) const {
  for (std::size_t i = 0; i < std::size(kNew); ++i)
    if (mShownTime[i] < kLongEnough && kNew[i].applies(own)) return true;
  return false;
}

// Water, a wall or a steep bank stops the vehicle, although the player wants it to drive. Keys don't help where its
// tracks are broken or an ability holds it.
bool KeyLegendUI::IsHeldUp(const VehicleBase& own, float seconds) {
  constexpr float kSlow = 1.5f, kLong = 3;  // m/s, s
  const bool able = own.CanMove() && !own.TrackBreak && !own.VehicleLostControl;
  const bool stuck = able && Joystick::GetPosition().y != 0 && own.GetShownSpeed() < kSlow;
  mHeldUpTime = stuck ? mHeldUpTime + seconds : 0;
  return mHeldUpTime > kLong;
}

void KeyLegendUI::Update(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  const bool heldUp = own && arena->IsGameReady() && IsHeldUp(*own, seconds);
  const auto skills = Hud<SkillButtonsUI>();
  // Hidden under the large map, and in the scope, where the picture of the vehicle needs the place. The keys for an
  // ability that is being aimed also appear there.
  const bool shown = own && !(skills && skills->Aiming()) && !own->IsDie() && !GlobalDatas::Datas().IsLookBattle &&
                     !MapView::Ins().Enlarged() && !CameraView::Ins().CameraKickoff() && !PlayedByFingers::Now() &&
                     (heldUp || IsTestDrive() || IsNew(*own));
  UpdateActive(mKeys, shown);
  if (!shown) return;
  for (const Line& line : mLines) {
    bool any = false;
    for (const auto& [action, cap] : line.caps) {
      const bool applies = Applies(action, *own);
      UpdateActive(cap, applies);
      any |= applies;
    }
    const BattleAction first = line.caps[0].first;
    const bool helps = first == BattleAction::Forward || first == BattleAction::FreeVehicle;
    UpdateActive(line.object, any && (helps || !heldUp));
    if (first == BattleAction::Scope)
      UpdateLabel(line.object, "Text", L(IsArtillery(*own) ? "ID_Keys_Above" : "ID_Keys_Scope"));
  }
  if (heldUp || !arena->IsGameReady() || IsTestDrive()) return;
  for (std::size_t i = 0; i < std::size(kNew); ++i) {
    if (mShownTime[i] >= kLongEnough || !kNew[i].applies(*own)) continue;
    if (mShownTime[i] == 0) kNew[i].battles.Set(kNew[i].battles() + 1);
    mShownTime[i] += seconds;
  }
}
