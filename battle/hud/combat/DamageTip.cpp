#include "battle/hud/combat/DamageTip.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/EffectRandom.h"
#include "engine/math/curve.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kEnd = 0.75f;  // curve time at which a number disappears

// Where a number starts: where the shot hit, or the middle of the hull for falls and for hits that this client didn't
// simulate.
engine::Vec3 HitPlace(const VehicleBase& vehicle) {
  const engine::Vec3 size = vehicle.GetBodySize(), place = vehicle.GetLastHitPosition();
  const engine::Vec3 middle = DrawnPlaceOf(vehicle) + engine::kUp * (size.y / 2);
  const bool onIt = Distance(place, middle) < std::max(size.x, size.z) && place.y > vehicle.GetPosition().y + 0.1f;
  return onIt ? place : middle;
}

constexpr float kHeight = 720;  // units; height of the screen
float HeightAt(float time) {
  static const engine::Curve kRise{{{0, 0}, {1, 0.1f}}};  // fraction of the screen's height
  return kRise.At(time) * kHeight;
}

}  // namespace

void DamageTip::Bind() {
  for (int i = 1; const auto object = GetUIGameObject(mRoot, WidgetName::Optional("Tip" + std::to_string(i))); ++i) {
    mLines.push_back({.label = object->Get<engine::Label>(), .follower = object->Add<ScreenFollower>(), .time = -1});
  }
  BattleEvents::Ins().hit += {this, &DamageTip::OnHit};
  BattleEvents::Ins().tip += {this, &DamageTip::OnTip};
}

void DamageTip::OnHit(const BattleEvents::Hit& hit) {
  using namespace PROTO_ARENA_LOGIC;
  const EDamageType kind = hit.record.DamageType;
  if (!hit.vehicle || kind == eDamage_Relive) return;
  const bool nothing = hit.change == 0 && kind != eDamange_Miss && kind != eDamange_Invincible;
  // Who burns on out of sight isn't drawn, and a number would tell where they are.
  if (kind == eDamage_Science && hit.vehicle->GetVehicleView() == View_OutView) return;
  const bool concerns = hit.hitter ? hit.hitter == mFollowed || hit.vehicle == mFollowed : hit.change < 0;
  if (concerns && !nothing) PushTip(*hit.vehicle, GetDamageTipType(hit), hit.change);
}

// While a screen covers the battle, there are none: they would appear after its end.
void DamageTip::PushTip(const VehicleBase& vehicle, DamageTipType type, int value) {
  if (vehicle.IsFreeView || !mRoot->Active()) return;
  mTips.push_back({.vehicle = vehicle.GetVehicleID(),
                   .place = HitPlace(vehicle),
                   .followed = &vehicle == mFollowed.get(),
                   .type = type,
                   .value = value});
}

// Passive abilities that take effect. Those of others are only told beside the crosshair, and while nothing else is.
void DamageTip::OnTip(Ref<VehicleBase> vehicle, const std::string& text) {
  if (!vehicle) return;
  const bool concerns = vehicle == mFollowed || vehicle == AimedEnemy();
  if (!concerns && (!mTips.empty() || !IsAside(*vehicle))) return;
  const std::size_t waiting = mTips.size();
  const std::string localised = L(text);
  // All armour plates report it at the same time: show it once.
  if (std::ranges::any_of(
          mTips, [&](const Tip& tip) { return tip.vehicle == vehicle->GetVehicleID() && tip.text == localised; }))
    return;
  PushTip(*vehicle, DamageTipType::Tip_Tip, 0);
  if (mTips.size() == waiting) return;
  mTips.back().text = localised;
  mTips.back().concerns = concerns;
}

// Near enough to be read, and neither over the target nor behind a wall.
bool DamageTip::IsAside(const VehicleBase& vehicle) const {
  constexpr float kNear = 60, kAside = 12;  // m; degrees
  return mFollowed && vehicle.GetVehicleView() == View_InView && !vehicle.HideInGrassViewFlag &&
         !vehicle.VehicleBlocked && Distance(vehicle.GetPosition(), mFollowed->GetPosition()) < kNear &&
         std::abs(VehicleLocalPlayer::DirectionOf(vehicle.GetPosition())) > kAside;
}

void DamageTip::Update(float seconds) {
  constexpr float kBetween = 0.1f;  // s
  for (Line& line : mLines)
    if (line.time >= 0) Play(line, seconds);
  std::erase_if(mTips, [this](const Tip& tip) { return IsPast(tip) || AddUp(tip); });
  if ((mTipDelay -= seconds) >= 0 || mTips.empty()) return;
  const auto free = std::ranges::find_if(mLines, [](const Line& line) { return line.time < 0; });
  if (free == mLines.end()) return;
  mTipDelay = kBetween;
  Start(*free);
}

// Nobody wants to read that the armour of a destroyed vehicle has been repaired.
bool DamageTip::IsPast(const Tip& tip) {
  const auto vehicle = tip.text.empty() ? nullptr : GameArenaManager::Manager()->GetVehicle(tip.vehicle);
  return vehicle && vehicle->IsLost();
}

// Several abilities may take effect at once: a new text starts below those that are still shown. Below the target's
// numbers is the gun's reload time, so there the earlier ones move up instead.
void DamageTip::MakeRoom(Line& next) {
  constexpr float kLine = 30;  // units
  const auto beside = [&next](const Line& line) {
    return &line != &next && line.time >= 0 && line.words == next.words && line.tip.vehicle == next.tip.vehicle;
  };
  float lacking = 0;
  for (const Line& line : mLines)
    if (beside(line)) lacking = std::max(lacking, kLine - line.above - HeightAt(line.time));
  const bool atTarget = !next.words && !next.tip.followed;
  next.above = atTarget ? 0 : -lacking;
  for (Line& line : mLines)
    if (atTarget && beside(line)) line.above += lacking;
}

// Machine guns hit faster than anybody can read: what a vehicle loses in the same way within a second is one number,
// which grows and stays a little longer.
bool DamageTip::AddUp(const Tip& tip) {
  constexpr float kTogether = 1, kGrown = 0.4f;  // s; curve time at which a number has its final size
  const auto shown = std::ranges::find_if(mLines, [&tip](const Line& line) {
    return line.time >= 0 && line.age < kTogether && line.tip.vehicle == tip.vehicle && line.tip.type == tip.type &&
           line.tip.text == tip.text;
  });
  if (shown == mLines.end()) return false;
  shown->tip.value += tip.value;
  shown->time = std::min(shown->time, kGrown);
  if (tip.text.empty()) UpdateLabel(shown->label, DamageTipLook::Of(tip.type).Text(shown->tip.value));
  return true;
}

void DamageTip::Start(Line& line) {
  // Horizontal offset in units, which keeps the target, its texts and the gun's reload time visible. For the followed
  // vehicle, numbers rise left of the badges below the crosshair and texts right of them.
  constexpr float kAside = 72, kTargetWordsAside = 124, kOwnAside = -275, kBesidePads = -310, kWordsAside = 190,
                  kScatter = 12;
  const Tip& tip = line.tip = mTips.front();
  mTips.pop_front();
  line.age = 0;
  const DamageTipLook& look = DamageTipLook::Of(tip.type);
  line.words = !tip.text.empty();
  MakeRoom(line);
  line.time = 0;
  line.size = look.size;
  const bool toTheLeft = tip.followed && !line.words && !PlayedByFingers::Now();  // touch controls are there
  const float aside = toTheLeft                    ? kOwnAside
                      : tip.followed               ? (line.words ? kWordsAside : kBesidePads)
                      : line.words && tip.concerns ? kTargetWordsAside
                                                   : kAside;
  line.aside = aside + EffectRandom::Between(-kScatter, kScatter);
  line.label->pivot = {toTheLeft ? 1.f : 0.f, 0.5f};
  line.follower->point = tip.place;
  constexpr float kButtons = 150;  // units; their height. The gun's reload time is beside the crosshair
  const Ref<VehicleBase> target = AimedEnemy();
  line.follower->bottom = target && target->GetVehicleID() == tip.vehicle ? kHeight / 2 : kButtons;
  if (tip.followed)
    line.follower->unseen = engine::Vec2{0.5f, 0.15f};
  else
    line.follower->unseen.reset();
  line.label->Node().SetActive(true);
  UpdateLabel(line.label, tip.text.empty() ? look.Text(tip.value) : tip.text, look.color);
  Play(line, 0);
}

void DamageTip::Play(Line& line, float seconds) {
  static const engine::Curve kSize{{{0, 1}, {0.1f, 1.5f}, {0.2f, 2}, {0.3f, 1.5f}, {0.4f, 1}, {0.75f, 1}}};
  constexpr float kSpeed = 1.33f;  // curve time per second
  constexpr float kAbove = 34;     // units; above the gun's reload time
  line.time += seconds * kSpeed;
  line.age += seconds;
  if (line.time > kEnd || IsPast(line.tip)) {
    line.time = -1;
    return line.label->Node().SetActive(false);
  }
  // Beside the player's own vehicle, which drives on: at the places of the hits they would lie over each other.
  if (line.tip.followed && mFollowed) line.follower->point = MiddleOf(*mFollowed);
  line.follower->beside = {line.aside, kAbove + line.above + HeightAt(line.time)};
  constexpr float kWords = 0.65f, kOthers = 0.5f;  // they don't grow: damage matters more
  const float size = line.words ? (line.tip.concerns ? kWords : kOthers) : kSize.At(line.time) * line.size / 2;
  line.label->Node().SetLocalScale({size, size, 1});
}
