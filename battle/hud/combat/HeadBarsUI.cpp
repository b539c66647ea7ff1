#include "battle/hud/combat/HeadBarsUI.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "battle/arena/ArenaTitles.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/SideColors.h"
#include "core/setting/GameSetting.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

// The icon of this vehicle's call as a commander; empty if there is none.
std::string CommanderCall(VehicleBase& vehicle) {
  for (const auto& effect : vehicle.EffectManager().BattleEffects())
    if (effect->ShowCommanderIcon && effect->EffectData && !effect->EffectData->commandericon.empty())
      return effect->EffectData->commandericon;
  return {};
}

// Leaders of the computer's vehicles are larger than others.
float ModelScaleOf(const VehicleBase& vehicle) {
  const VehicleVisual* visual = vehicle.GetVehicleVisual();
  return visual && visual->GetGameObject() ? visual->GetGameObject()->LocalScale().y : 1;
}

}  // namespace

void HeadBarsUI::Bind() { need("CanvasHeadUI", mTemplate); }

void HeadBarsUI::Update(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !mTemplate) return;
  // Somebody else may have taken over the vehicle, or its player continues in another one.
  std::erase_if(mBars, [&](const auto& entry) {
    const bool gone = !entry.second.vehicle || arena->GetVehicle(entry.first) != entry.second.vehicle;
    if (gone) engine::DestroyNow(entry.second.object);
    return gone;
  });
  mAimed = AimedEnemy();
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    auto bar = mBars.find(id);
    if (bar == mBars.end()) bar = mBars.emplace(id, Make(*vehicle)).first;
    Update(bar->second, *vehicle, seconds);
  }
  if ((mSortTime -= seconds) < 0) Sort();
}

// Nearer bars are drawn over farther ones, and the aimed target's bar over all.
void HeadBarsUI::Sort() {
  constexpr float kWide = 50, kHigh = 38;  // units; half the size of a bar with short texts at full scale
  mSortTime = 0.25f;                       // s
  std::vector<Bar*> bars;
  for (auto& [id, bar] : mBars)
    if (bar.object->ActiveSelf()) bars.push_back(&bar);
  std::ranges::sort(bars, {}, [this](const Bar* bar) {
    return std::tuple(bar->vehicle != mAimed, bar->aimed <= 0, bar->follower->Distance());
  });
  const auto covers = [](const Bar& over, const Bar& bar) {
    const engine::Vec3 apart = over.object->LocalPosition() - bar.object->LocalPosition();
    return std::abs(apart.x) < HalfWidth(over) + HalfWidth(bar) && std::abs(apart.y) < kHigh * (over.size + bar.size);
  };
  // Who is beside the target has a bar beside its texts, who is before or behind it has none.
  const auto makeRoom = [](const Bar& target, Bar& bar, float moved) {
    constexpr float kThick = 14, kBeside = 40, kGap = 4, kHalf = Bar::kHalf + kGap;
    const engine::Vec3 apart = bar.object->LocalPosition() - target.object->LocalPosition();
    const float size = bar.object->LocalScale().x, wide = HalfWidth(target) + kGap + kHalf * size, x = apart.x - moved;
    bar.underTarget = std::abs(x) < wide && apart.y > -kThick * size && apart.y < 2 * kHigh;
    if (!bar.underTarget || std::abs(x) < kBeside) return;
    bar.underTarget = false;
    bar.aside = std::copysign(wide, x) - x;
  };
  const auto underAim = [](const Bar& bar) {  // where the crosshair shows the distance
    constexpr float kAside = 40, kTop = -74, kBottom = -100;
    const engine::Vec3 at = bar.object->LocalPosition();
    const float size = bar.object->LocalScale().x;
    return std::abs(at.x) < kAside + kWide * size && at.y < kTop && at.y + 2 * kHigh * size > kBottom;
  };
  for (std::size_t i = 0; i < bars.size(); ++i) {
    bars[i]->object->SetSiblingIndex(int(bars.size() - 1 - i));
    bars[i]->underTarget = false;
    const float moved = std::exchange(bars[i]->aside, 0);
    if (i > 0 && bars[0]->aimed > 0) makeRoom(*bars[0], *bars[i], moved);
    bars[i]->covered = underAim(*bars[i]) ||
                       HudPanels::Ins().TextsCover(*bars[i]->object, {-kWide, 0, 2 * kWide, 2 * kHigh}) ||
                       std::any_of(bars.begin(), bars.begin() + std::ptrdiff_t(i),
                                   [&](const Bar* over) { return !over->covered && covers(*over, *bars[i]); });
  }
}

float HeadBarsUI::HalfWidth(const Bar& bar) {
  static constexpr float kWidest = 75;  // longer names have smaller letters
  const auto half = [](const Ref<engine::Label>& label) {
    return label ? std::min(label->WidthInOneLine() / 2, kWidest) : 0;
  };
  const float name = bar.wants == Bar::Hp ? 0 : half(bar.name);
  const float type = bar.wants == Bar::All ? half(GetUIComponet<engine::Label>(bar.object, "VehicleName")) : 0;
  return std::max({Bar::kHalf, name, type}) * bar.size;
}

// Once when the crosshair sweeps over several vehicles.
void HeadBarsUI::PlayLockSound() {
  constexpr double kApart = 0.25;  // s
  if (Clock::Now() < mLockSound + kApart) return;
  mLockSound = Clock::Now();
  PlayHudSound("targetlock");
}

HeadBarsUI::Bar HeadBarsUI::Make(VehicleBase& vehicle) {
  Bar bar;
  bar.vehicle = &vehicle;
  bar.object = NewUIObjectInstance(mTemplate);
  bar.typeName = GetUIGameObject(bar.object, "VehicleName");
  bar.hitPoints = GetUIGameObject(bar.object, "Hp");
  bar.number = GetUIGameObject(bar.object, "VehicleHp");
  bar.title = GetUIGameObject(bar.object, "PreviewTitle");
  bar.call = GetUIGameObject(bar.object, "SkillIcon");
  const StdTitle* title = ArenaTitleOf(vehicle, PROTO_TITLE::eTitleType_Title);
  TitleHeadControl(bar.object).ReloadTitleData(title);
  bar.titled = title != nullptr;
  // extends upwards from its point
  if (const auto widget = bar.object->Get<engine::Widget>()) widget->pivot = {0.5f, 0};
  bar.follower = bar.object->Add<ScreenFollower>();
  bar.panel = bar.object->GetOrAdd<engine::Panel>();
  bar.name = GetUIComponet<engine::Label>(bar.object, "Name");
  bar.distance = GetUIComponet<engine::Label>(bar.object, "Distance");
  bar.hp = HpBar(bar.hitPoints);
  bar.buffs = BuffIcons(GetUIGameObject(bar.object, "Buffers"));
  const StdVehicle* row = vehicle.Data().StdVehicle();
  UpdateLabel(bar.name, vehicle.Name);
  // Buildings have no other name than their kind.
  const std::string kind = row ? L(row->name) : "";
  UpdateLabel(GetUIComponet<engine::Label>(bar.object, "VehicleName"), kind == vehicle.Name ? "" : kind);
  return bar;
}

void HeadBarsUI::Update(Bar& bar, VehicleBase& vehicle, float seconds) {
  constexpr float kAimedShows = 3;  // s
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const bool aims = mAimed.get() == &vehicle;
  if (aims && bar.aimed <= 0 && own && own->GetCameraAimedTarget() == mAimed) PlayLockSound();
  bar.aimed = aims ? kAimedShows : bar.aimed - seconds;
  const bool flies = vehicle.IsFreeView;  // a spectator's free camera, which follows nobody
  const bool shown = own && (flies || (own.get() != &vehicle && !vehicle.IsCameraFocused())) && !vehicle.IsDie() &&
                     vehicle.GetVehicleView() == View_InView && !vehicle.VehicleScenery::HideInGrassViewFlag &&
                     (!GameArenaManager::IsMeleeBattleMode() || bar.aimed > 0 || flies);
  UpdateActive(bar.object, shown);
  if (!shown) return bar.hp.Jump();
  const bool above = CameraView::Ins().bTopview || CameraView::Ins().bTopViewWatch;  // over all walls
  const bool behind = vehicle.VehicleBlocked && !above && !aims;
  const float distance = flies ? bar.follower->Distance() : Distance(own->GetPosition(), vehicle.GetPosition());
  Place(bar, vehicle, distance, behind);

  // The target tells everything, all others only where they are and how much is left of them: texts over 20 vehicles
  // would hide the field. Who is beside the player has a name, too. Spectators have time to read.
  constexpr float kNear = 60, kBeside = 20;  // m
  const bool free = !behind && !bar.covered && !own->IsDie();
  const bool reads = (flies || ArenaWatch::IsWatching()) && distance < kNear;
  constexpr float kSmallest = 0.3f, kOthers = 0.7f;
  bar.wants = aims || bar.aimed > 0 || reads                         ? Bar::All
              : distance < (vehicle.RacingVehicle ? kNear : kBeside) ? Bar::Name
                                                                     : Bar::Hp;
  const bool tells = aims || (free && bar.wants == Bar::All), named = tells || (free && bar.wants == Bar::Name);
  const float small = std::clamp(kNear / distance, kSmallest, kOthers), size = tells ? 1 : small;
  bar.size = bar.wants == Bar::All ? 1 : small;
  bar.object->SetLocalScale({size, size, 1});
  ShowTexts(bar, vehicle, named, tells);
  const bool measured = tells && !aims && !flies;  // otherwise the crosshair shows it
  UpdateActive(Ref<engine::Node>(&bar.distance->Node()), measured);
  if (measured) ShowDistance(bar, vehicle, distance);

  UpdateActive(bar.hitPoints, GameSetting::ShowPlayerType());
  bar.hp.SetColor(SideColorOf(vehicle));
  bar.hp.Show(vehicle.GetHP(), vehicle.GetMaxHp(), seconds);
  bar.buffs.Show(vehicle);
  const std::string call = CommanderCall(vehicle);
  UpdateActive(bar.call, !call.empty());
  if (!call.empty()) UpdateSprite(GetUIComponet<engine::Sprite>(bar.call, "Icon"), call);
}

// Nothing lies over the crosshair and the target. Somebody behind a wall has no bar there: it would seem that a shot
// can hit them.
void HeadBarsUI::Place(Bar& bar, const VehicleBase& vehicle, float distance, bool behind) {
  constexpr float kAbove = 0.6f, kBehindWall = 0.33f;  // m above the roof; alpha
  constexpr engine::Vec2 kCrosshair{100, 52};          // units; half its size, with the reload time around it
  constexpr engine::Vec2 kSmall{60, 44};               // the same for bars without texts
  constexpr float kFar = 60, kRaised = 14;             // m; units, since small bars would cover distant vehicles
  ScreenFollower& follower = *bar.follower;
  follower.point = DrawnPlaceOf(vehicle);
  follower.above = (vehicle.GetBodySize().y + kAbove) * ModelScaleOf(vehicle);
  follower.beside = {bar.aside, kRaised * std::clamp(distance / kFar - 1, 0.f, 1.f)};
  follower.clear = behind ? std::nullopt : std::optional(bar.wants == Bar::Hp ? kSmall : kCrosshair);
  const engine::Vec3 at = bar.object->LocalPosition();
  const bool misleads = behind && std::abs(at.x) < kCrosshair.x && std::abs(at.y) < kCrosshair.y;
  const bool hidden = misleads || (bar.underTarget && mAimed.get() != &vehicle);
  bar.panel->alpha = hidden ? 0 : behind ? kBehindWall : 1;
}

void HeadBarsUI::ShowTexts(Bar& bar, const VehicleBase& vehicle, bool named, bool all) {
  const bool repairing = vehicle.RacingVehicle && vehicle.Repairing;
  if (std::exchange(bar.repairing, repairing) != repairing)
    UpdateLabel(bar.name, repairing ? L("ID_Race_State_Repair_Des") : vehicle.Name);
  if (bar.name) bar.name->color = SideColorOf(vehicle);
  UpdateActive(Ref<engine::Node>(&bar.name->Node()), repairing || (GameSetting::ShowPlayerName() && named));
  UpdateActive(bar.title, bar.titled && all);
  UpdateActive(bar.typeName, all && GameSetting::ShowPlayerType());
  UpdateActive(bar.number, all && !vehicle.RacingVehicle);
}

// In another colour if the player's weapon doesn't reach that far.
void HeadBarsUI::ShowDistance(Bar& bar, const VehicleBase& vehicle, float distance) {
  constexpr engine::Color kWhite{1, 1, 1, 0.9f}, kRed{1, 0, 0, 1};
  constexpr float kNoReach = 1.1f;  // m; of items that aren't fired at others
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const float reach = own->ActivedWeapon ? own->GetVehicleCollimation().GetFireDistanceMax() : 0;
  const bool far = !vehicle.IsTeam() && reach > kNoReach && distance > reach;
  UpdateLabel(bar.distance, Format(L("ID_UI_Distance"), int(distance) * 10),
              !far                    ? kWhite
              : vehicle.RacingVehicle ? kRed
                                      : kEnemyColor);
}
