/*
 * Three panels for battles with a special goal: the target's bar, path and circle, the markers
 * above targets, and the clock and task of a tower floor. They share no state with each other, but
 * read the target, route, radius and floor from SpecialBattle. Each Update polls this and the
 * arena again, so a changed target is noticed by comparing it with the value shown last.
 */
#include "battle/hud/modes/SpecialPanels.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "rules/battle/TowerTime.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_activity.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

namespace {

// The vehicle that this battle is about, to protect or to destroy. Null if there is none.
Ref<VehicleBase> TargetVehicle() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena ? arena->GetVehicle(SpecialBattle::Ins().target) : nullptr;
}

}  // namespace

// ---- BattleTargetUI

void BattleTargetUI::Bind() {
  const auto icon = GetUIComponet<engine::Sprite>(mRoot, "DifficultIcon");
  const int difficulty = SpecialBattle::Ins().difficulty;
  // Only 1 and 3 keep their own sign. Any other value, such as 0 or 4, gets the sign of 2.
  UpdateSprite(icon, PVEDataManager::DifficultySign(difficulty == 1 || difficulty == 3 ? difficulty : 2));
  if (icon) icon->Node().SetActive(GameArenaManager::IsPveEscortMode() || GameArenaManager::IsPveDefendAthena());
}

void BattleTargetUI::Update(float seconds) {
  const SpecialBattle& battle = SpecialBattle::Ins();
  Ref<VehicleBase> target = TargetVehicle();
  const bool boss = ArenaMatch::Ins().BattleMode == EBattleMode::EBattleModeInfinite;
  // Only in endless mode does a dead target count as none, which hides the panel. Elsewhere the
  // bar stays and shows 0.
  if (boss && target && target->IsDie()) target = nullptr;  // the next wave has another one
  UpdateActive(mRoot, bool(target));
  if (!target) return mCircle.Hide();
  // Stores the new id and compares the old one in one step, so name, colour and path are built
  // once per target and not each frame. While there is no target, mShown keeps the last id.
  if (std::exchange(mShown, battle.target) != battle.target) {
    mBar = TargetBar(mRoot, target->IsTeam() ? kFriendColor : kEnemyColor);
    const StdVehicle* row = target->Data().StdVehicle();
    const std::string what = row ? L(row->name) : "";
    mBar.SetName(boss || target->Name.empty()          ? what
                 : GameArenaManager::IsPveBattleMode() ? Format(L("ID_NameAndValue"), target->Name, what)
                                                       : target->Name);  // "Protect: Blockhouse" in missions
    CreatePveEscortPath();
  }
  mBar.Show(target->IsDie() ? 0 : target->GetHP(), target->GetMaxHp(), seconds);
  UpdateCircle(*target);
}

// The marks at both ends are looping effects, so they are given back here.
BattleTargetUI::~BattleTargetUI() {
  ParticleManager::RecycleParticle(mStart);
  ParticleManager::RecycleParticle(mEnd);
}

void BattleTargetUI::CreatePveEscortPath() {
  const auto& points = SpecialBattle::Ins().points;
  mPath.clear();
  const auto mark = [](ParticleObjectRef& effect, const char* name, engine::Vec3 at) {
    // Gives back the mark of the previous target first, or it would stay on the ground beside the
    // new one.
    ParticleManager::RecycleParticle(effect);
    effect = ParticleManager::Spawn(Play_Loop, name, GameUtil::GetTerrainPos(at, 0.1f, false));
  };
  if (!points.empty()) {
    mark(mStart, "road_start", points.front());
    mark(mEnd, "road_end", points.back());
  }
  // Each line joins a point to the one before it: four points give three lines, a single point
  // gives none.
  for (std::size_t i = 1; i < points.size(); ++i)
    mPath.emplace_back(GroundLine::Dotted).Straight(points[i - 1], points[i]);
}

// The circle is green while the target drives with a teammate inside, otherwise white.
void BattleTargetUI::UpdateCircle(const VehicleBase& target) {
  constexpr engine::Color kNear{121 / 255.f, 204 / 255.f, 111 / 255.f, 1}, kFar{1, 1, 1, 1};
  const SpecialBattle& battle = SpecialBattle::Ins();
  // Without a radius, or while the target stands still, there is no circle at all, not even a
  // white one.
  if (battle.r <= 0 || !battle.moving) return mCircle.Hide();
  const auto guards = [&](const auto& entry) {
    const VehicleBase& one = *entry.second;
    // The target is left out because it is at distance 0 from itself: on the own side, it would
    // always count as its own guard.
    return &one != &target && one.IsTeam() && !one.IsDie() &&
           GameUtil::DistanceWithoutY(one.GetPosition(), target.GetPosition()) < battle.r;
  };
  // The manager exists here, since Update has just got the target from it.
  const bool guarded = std::ranges::any_of(GameArenaManager::Manager()->GetAllVehicles(), guards);
  mCircle.SetColor(guarded ? kNear : kFar);
  mCircle.Ring(target.GetPosition(), battle.r);
}

// ---- TargetMarkerUI

void TargetMarkerUI::Bind() { need("Target", mTemplate); }

// Signs are reused and their number only grows. Those beyond the current targets get null, which
// makes Mark hide them. Mark has to run before the overlap test, which looks at active signs only.
void TargetMarkerUI::Update(float) {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mRoot, !followed || !followed->IsDie());  // the time until the respawn is there
  const GameArenaManager* arena = GameArenaManager::Manager();
  std::vector<Ref<VehicleBase>> targets;
  if (GameArenaManager::IsPVPDefendAthenaMode() && arena)
    targets = arena->Blockhouses();
  else if (const Ref<VehicleBase> target = TargetVehicle())
    targets.push_back(target);
  while (mSigns.size() < targets.size()) mSigns.push_back(NewUIObjectInstance(mTemplate));
  for (std::size_t i = 0; i < mSigns.size(); ++i) Mark(mSigns[i], i < targets.size() ? targets[i] : nullptr);
  // Where two bases are behind each other, only the nearer one tells its distance.
  constexpr float kWide = 80, kHigh = 40;  // units
  std::vector<Ref<ScreenFollower>> shown;
  for (const Ref<engine::Node>& sign : mSigns)
    if (sign->ActiveSelf()) shown.push_back(sign->Get<ScreenFollower>());
  std::ranges::sort(shown, {}, [](const Ref<ScreenFollower>& one) { return one->Distance(); });
  for (auto sign = shown.begin(); sign != shown.end(); ++sign) {
    // The list is sorted by distance, so only the signs before this one are nearer. Signs 50 units
    // apart sideways and 10 in height overlap, and the farther loses its distance; at 90 sideways
    // both keep it. A sign without its distance still covers those behind it.
    const auto covers = [&](const Ref<ScreenFollower>& nearer) {
      const engine::Vec3 apart = nearer->Node().LocalPosition() - (*sign)->Node().LocalPosition();
      return std::abs(apart.x) < kWide && std::abs(apart.y) < kHigh;
    };
    UpdateActive(GetUIGameObject(&(*sign)->Node(), "Distance"), std::none_of(shown.begin(), sign, covers));
  }
}

void TargetMarkerUI::Mark(const Ref<engine::Node>& sign, const Ref<VehicleBase>& target) {
  constexpr float kNear = 60, kAbove = 8;  // metres
  constexpr engine::Vec2 kRim{310, 190};   // units; keeps the marker off the map and the target's bar
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  // With either vehicle missing this is 0, which fails the test against kNear and hides the sign.
  const float far = target && own ? GameUtil::DistanceWithoutY(target->GetPosition(), own->GetPosition()) : 0;
  const bool shown = target && !target->IsDie() && target != own && far > kNear;
  UpdateActive(sign, shown);
  if (!shown) return;
  const auto follower = sign->GetOrAdd<ScreenFollower>();
  follower->point = target->GetPosition();
  follower->above = kAbove;
  follower->rim = kRim;
  const auto icon = GetUIComponet<engine::Sprite>(sign, "Icon");
  UpdateSprite(icon, target->IsTeam() ? "map.protected" : "map.hunted");
  if (icon) icon->color = target->IsTeam() ? kFriendColor : kEnemyColor;
  // The fraction is cut before the multiplication, so 73.6 is shown as 730 and the number changes
  // in steps of ten.
  UpdateLabel(GetUIComponet<engine::Label>(sign, "Distance"), Format(L("ID_UI_Distance"), int(far) * 10));
}

// ---- ArenaPvePataMainUI: a floor of the tower

void ArenaPvePataMainUI::Bind() {
  mClock = MatchClock(GetUIGameObject(mRoot, "Clock"));
  const StdClimbingTower* floor = SpecialBattle::Ins().floor;
  const auto mode = floor ? EPataBattleMode(floor->BattleUItype) : EPataBattleMode::None;
  // Without a floor the mode is None, so the panel is hidden, as it is for modes beyond Boss.
  UpdateActive(mRoot, mode > EPataBattleMode::None && mode <= EPataBattleMode::Boss);
  UpdateLabel(mRoot, "TaskContentDes", floor ? L(floor->BattlefieldDescribe) : "");
}

// On floors that must be held for a time, this time counts down.
int ArenaPvePataMainUI::GetGameTime() const {
  // Dereferenced without a test: Update calls this only once it has found the manager and the game
  // has started.
  const GameArenaManager& arena = *GameArenaManager::Manager();
  const StdClimbingTower* floor = SpecialBattle::Ins().floor;
  const auto mode = floor ? EPataBattleMode(floor->BattleUItype) : EPataBattleMode::None;
  if (mode != EPataBattleMode::StickTime && mode != EPataBattleMode::DefendTargetAndStickTime)
    return arena.GetGameTime();
  // With 180 s to hold and 50 s of running time, the clock shows 130. It stops at 0 when the time
  // is exceeded.
  return std::max(0, TowerHoldTime(*floor) - arena.GetGameTimeFromRuning());
}

void ArenaPvePataMainUI::Update(float) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !arena->IsGameStart()) return;
  mClock.Show(GetGameTime());
  const StdClimbingTower* floor = SpecialBattle::Ins().floor;
  const Ref<VehicleBase> own = arena->GetLocalVehicle();
  const LoadingPlayerInfo* player = own ? ArenaRoster::Ins().Player(std::uint32_t(own->GetVehicleID())) : nullptr;
  if (!floor || floor->ShowTaskcount != 1 || !player) return;
  // The cache starts at -1, so even a count of 0 differs the first time and replaces the
  // unformatted text from Bind. Later, the label changes only with the count.
  if (std::exchange(mCacheKillCount, player->KillCount) != player->KillCount)
    UpdateLabel(mRoot, "TaskContentDes", Format(L(floor->BattlefieldDescribe), player->KillCount));
}
