/*
 * Starts, keeps and ends the sounds and particles that rows of StdBattleEffect describe for one
 * vehicle. ApplyEffect gathers all causes with the same StdBufferID in one BattleEffect, which
 * ends when its last cause is removed, while PlayEffect runs an effect once without keeping it and
 * KeepEffect holds a local one until it is removed. BattleEffect::Apply begins the effect and
 * Remove ends it; an effect whose vehicle is still loading waits in between. UpdateEffectManager
 * has to run regularly: it counts the times down, starts waiting effects and adapts the particles'
 * visibility.
 */
#include "battle/visual/BattleEffectManager.h"

#include "battle/sound/SoundManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/EffectRandom.h"
#include "core/util/SceneUtil.h"
#include "engine/ui/widget.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/IsChinese.h"

#include <algorithm>

using engine::Vec3;

namespace {

// A random one of up to three sounds, so that voices don't repeat themselves.
std::string_view AnyOf(std::string_view first, std::string_view second, std::string_view third) {
  // The names must be filled from the front: without a second one the third is ignored.
  if (first.empty() || second.empty()) return first;
  const std::string_view all[] = {first, second, third};
  // The upper bound has to be exclusive: 2 gives index 0 or 1, and 3 gives 0 to 2, so an empty
  // third name isn't chosen.
  return all[FRandom::RangedRandom(EffectRandom::Ins().random, 0, third.empty() ? 2 : 3)];
}
// Other languages than Chinese and English have the first English one.
bool IsEnglish() { return StringMessageLoc::GameLanguage() == SystemLanguage::English; }
std::string_view FinishedSound(const StdBattleEffect& row) {
  if (IsChinese()) return AnyOf(row.end_sound, row.end_sound_1, row.end_sound_2);
  return IsEnglish() ? AnyOf(row.end_sound_en, row.end_sound_en_1, row.end_sound_en_2) : row.end_sound_en;
}

// Effects are made for a horizontal plate. Returns the rotation for the plate on each side of a vehicle.
Vec3 OnPlate(EVehicleEquipmentType plate, bool helicopter, Vec3 turn) {
  using enum EVehicleEquipmentType;
  // Only some angles of `turn` survive. With {0, 30, 0}, the front plate of a tank gives {15, 30,
  // 0}, but its left one {-90, 90, 0}. The default case serves the back and whatever other type
  // the row names.
  switch (plate) {
    case Equipment_ArmorFront: return helicopter ? Vec3{-7, turn.y, 180} : Vec3{15, turn.y, turn.z};
    case Equipment_ArmorLeft: return {-90, 90, turn.z};
    case Equipment_ArmorRight: return {90, 90, turn.z};
    default: return helicopter ? Vec3{turn.x, 90, 180} : Vec3{-83, turn.y, turn.z};
  }
}

// Effects lie on the outside of a plate, not within it. Returns the way there from its middle, in metres.
Vec3 OutOfPlate(EVehicleEquipmentType plate, bool helicopter) {
  using enum EVehicleEquipmentType;
  // Spawn adds this to a point in the anchor's own axes, so the offset turns with the vehicle.
  switch (plate) {
    case Equipment_ArmorFront: return {0, helicopter ? -0.35f : 0.1f, 0};
    case Equipment_ArmorLeft: return {-0.1f, 0, 0};
    case Equipment_ArmorRight: return {0.1f, 0, 0};
    default: return helicopter ? Vec3{0, -0.5f, 0} : Vec3{0, 0, -0.1f};
  }
}

// Effects that cover a whole plate are stretched to its length. Returns the factor.
float StretchOnPlate(std::string_view particle, EVehicleEquipmentType plate, bool helicopter, Vec3 size) {
  constexpr std::string_view kCover[] = {"razi_fx_effect_bumie", "razi_fx_effect_huojiandanmianyi",
                                         "razi_fx_effect_jipaomianyi", "razi_fx_effect_huopaomianyi",
                                         "razi_fx_effect_jiqiangmianyi"};
  constexpr float kPerMetre = 0.42f;
  using enum EVehicleEquipmentType;
  const bool across = plate == Equipment_ArmorFront || plate == Equipment_ArmorBack;
  if (std::ranges::find(kCover, particle) == std::end(kCover) || (helicopter && across)) return 1;
  // The bounds follow the world's axes, so a thin plate that stands at an angle spreads its length
  // over x and z, and the diagonal recovers it. For example 2.4 by 0.7 gives 2.5 m, and 0.42 * 2.5
  // = 1.05 as the factor.
  return kPerMetre * Length(engine::Vec2{size.x, size.z});  // the plate may point anywhere
}

// The timer holds its own reference to the particle, so the BattleEffect may be gone by the time
// it fires.
void RecycleAfter(float seconds, const ParticleObjectRef& particle) {
  if (particle) TimerSubsystem::After(seconds, [particle] { ParticleManager::RecycleParticle(particle); });
}

}  // namespace

std::string_view StartSound(const StdBattleEffect& row) {
  if (IsChinese()) return AnyOf(row.begin_sound, row.begin_sound_1, row.begin_sound_2);
  return IsEnglish() ? AnyOf(row.begin_sound_en, row.begin_sound_en_1, row.begin_sound_en_2) : row.begin_sound_en;
}

// Low quality takes res3 at any distance, and a quality other than low, medium or high takes res2.
// High goes from res1 over res2 to res3 as the LOD gets rougher; medium does the same but has res2
// in place of res1. Spawn passes ViewLOD_None to learn whether the row has particles at all.
const std::string& ParticleOf(const StdBattleEffect& row, EVehicleViewLOD lod) {
  const EQuality quality = GameSetting::Quality();
  if (quality == EQuality_Low) return row.particle_res3;
  if (quality != EQuality_High && quality != EQuality_Medium) return row.particle_res2;
  if (lod == ViewLOD_2) return row.particle_res3;
  return quality == EQuality_High && lod != ViewLOD_1 ? row.particle_res1 : row.particle_res2;
}

const std::string& UIParticleOf(const StdBattleEffect& row) {
  switch (StringMessageLoc::GameLanguage()) {
    case SystemLanguage::ChineseSimplified: return row.ui_particle_res;
    case SystemLanguage::ChineseTraditional: return row.ui_particle_res_ft;
    case SystemLanguage::English: return row.ui_particle_res_en;
    default: return row.ui_particle_res_other;
  }
}

// ---- BattleEffect

float BattleEffect::TimeLeft() const {
  // The effect lasts as long as its longest cause: items with 2 s and 5 s left give 5. Without
  // items it is 0.
  float left = 0;
  for (const Item& item : EffectItems) left = std::max(left, item.BattleEffectTime);
  return left;
}

// The tutorial has its own voices, so some effects are silent there.
void BattleEffect::PlaySound(VehicleBase& vehicle, std::string_view name, Sound kind, float volume, Vec3 from) const {
  constexpr int kAll = 4;
  // The row names either one kind of sound to silence or, with kAll, every kind.
  const auto silent = EffectData->guide_disable_soundplay;
  if (StageSubsystem::IsGuideStage() && (silent == kAll || silent == kind)) return;
  if (name.empty() || !(local_ || vehicle.IsCameraFocused()) || vehicle.GetVehicleView() != View_InView) return;
  // `from` is an offset from the vehicle. Zero means that none was given, and the focused
  // vehicle's sound then has no place in the scene.
  if (from == Vec3() && vehicle.IsCameraFocused()) return SoundManager::PlayFlat(name, volume);
  SoundManager::PlayAudioSource(name, vehicle.GetPosition() + from, volume);
}

void BattleEffect::Apply(VehicleBase& vehicle, const NewBattleEffect& how) {
  if (!EffectData) return;
  // The vehicle is told in any case; the conditions below only limit what is heard and seen.
  vehicle.ApplyBattleEffect(how.Side, int(EffectData->effect_type));
  if (how.Audio && how.PlayerTrigger)
    PlaySound(vehicle, EffectData->player_trigger_sound, Trigger, 2, how.SoundFrom);
  else if (how.Audio)
    PlaySound(vehicle, StartSound(*EffectData), Start, 2, how.SoundFrom);
  Spawn(vehicle, how);
  // This one is drawn on the screen and not in the scene, so it is left out for vehicles that the
  // player isn't watching.
  if (const std::string& name = UIParticleOf(*EffectData); !name.empty() && (local_ || vehicle.IsCameraFocused()))
    cachedUIParticle_ =
        ParticleManager::Spawn(Play_NotLoop, name, Ref<engine::Node>(&GameActor::GetCachedUICamera()->Node()),
                               [](Ref<engine::Node> made) { GameUtil::SetLayer(made, GameActor::LAYER_UI); });
}

// Attaches the particles to the node or the plate that the row names, or puts them where the vehicle is.
void BattleEffect::Spawn(VehicleBase& vehicle, const NewBattleEffect& how) {
  if (ParticleOf(*EffectData, ViewLOD_None).empty()) return;
  // It is about to begin: all plates of an armour may report their repair at the same moment.
  if (cachedParticle_ && !cachedParticle_.ParticleGameObj()) return;
  // When an effect is applied again by force, the old particle goes first, so that the two don't
  // overlap.
  ParticleManager::RecycleParticle(cachedParticle_);
  const VehicleVisual* visual = vehicle.GetVehicleVisual();
  // A node named by the row takes precedence: the loop below skips all plates once there is an
  // anchor, and so the first plate that fits wins.
  Ref<engine::Node> anchor = visual ? visual->GetChildTranform(EffectData->bind_node) : nullptr;
  Vec3 pos = how.Pos, turn = how.Rot, scale = engine::kOne;
  const auto plate = EVehicleEquipmentType(EffectData->battleeffectPosition);
  for (const auto& part : vehicle.GetVehicleEquipments()) {
    if (anchor || !EffectData->battleeffectPosition || part->EquipmentType() != plate || !part->EquipmentVisual())
      continue;
    anchor = part->EquipmentVisual()->GetGameObjects().front();
    // The node of a plate is in the middle of the vehicle, not where the plate is.
    const auto look = anchor ? anchor->GetBelow<engine::Renderer>(engine::Include::All) : nullptr;
    if (look) {
      const engine::Bounds bounds = look->WorldBounds();
      // The bounds are in world space, but a particle on an anchor is placed in the anchor's
      // space. This replaces how.Pos.
      pos = anchor->PointToLocal(bounds.Center()) + OutOfPlate(plate, vehicle.IsHelicopter());
      scale.x = StretchOnPlate(ParticleOf(*EffectData, ViewLOD_None), plate, vehicle.IsHelicopter(), bounds.Size());
    }
    // A row with battleeffectPositionP set keeps the rotation that the caller gave.
    if (!EffectData->battleeffectPositionP) turn = OnPlate(plate, vehicle.IsHelicopter(), turn);
  }
  if (anchor) {
    // The level of detail depends on where the particle will be, so it can only be chosen once the
    // anchor is known.
    const std::string& name = ParticleOf(*EffectData, GameActor::GetPointViewLOD(anchor->Position()));
    cachedParticle_ = ParticleManager::Spawn(how.PlayType, name, anchor, {}, pos, turn, scale);
    return;
  }
  // Without an anchor how.Pos is a place in the world, and zero stands for none given.
  const Vec3 at = how.Pos == Vec3() ? vehicle.GetPosition() : how.Pos;
  cachedParticle_ =
      ParticleManager::Spawn(how.PlayType, ParticleOf(*EffectData, GameActor::GetPointViewLOD(at)), at, turn);
}

// Also ends effects that PlayEffect has just begun, so what should be seen for a while depends on
// the delays here.
void BattleEffect::Remove(VehicleBase& vehicle, bool byPlayer, bool immediately) {
  if (!EffectData) return;
  vehicle.RemoveBattleEffect(int(EffectData->effect_type));
  if (!byPlayer) PlaySound(vehicle, FinishedSound(*EffectData), End, 1);
  // The row has milliseconds: 2000 gives 2 s.
  const float delay = immediately ? 0 : EffectData->ui_particle_destory_delay_time / 1000;
  // A local effect's particle gets the delay too, because PlayEffect calls Remove directly after
  // Apply and it would vanish at once. Those of other effects have been visible for as long as the
  // effect lasted.
  RecycleAfter(local_ ? delay : 0, cachedParticle_);
  RecycleAfter(delay, cachedUIParticle_);
}

// They disappear with the vehicle, and in the scope, where those on the own vehicle would cover the picture.
void BattleEffect::Show(const VehicleBase& vehicle) const {
  // Rows with openshotshow 1 ignore both the view and the scope.
  const bool always = EffectData && EffectData->openshotshow == 1;
  const bool throughScope = vehicle.IsCameraFocused() && CameraView::Ins().bKickoffCamera;
  cachedParticle_.EnableParticle(always || (vehicle.GetVehicleView() != View_OutView && !throughScope));
}

// ---- BattleEffectManager: the effects of a vehicle

std::vector<std::shared_ptr<BattleEffect>>::iterator BattleEffectManager::Find(int StdBufferID) {
  // Buffer ids are unique in the list, since ApplyEffect and KeepEffect search before they add.
  // KeepEffect uses the row's id as the buffer id, so RemoveEffect finds its effects by that.
  return std::ranges::find(effects_, StdBufferID, [](const auto& effect) { return effect->StdBufferID; });
}
std::shared_ptr<BattleEffect> BattleEffectManager::FindEffect(int StdBufferID) const {
  const auto found = std::ranges::find(effects_, StdBufferID, [](const auto& effect) { return effect->StdBufferID; });
  return found == effects_.end() ? nullptr : *found;
}

void BattleEffectManager::ApplyEffect(const NewBattleEffect& effect) {
  if (vehicle_.IsDie() || vehicle_.IsFreeView) return;
  auto found = Find(effect.StdBufferID);
  const bool isNew = found == effects_.end();
  if (isNew) {
    found = effects_.insert(effects_.end(), std::make_shared<BattleEffect>());
    (*found)->StdBufferID = effect.StdBufferID;
    (*found)->EffectData = GetMetaData<StdBattleEffect>(effect.StdEffectID);
  }
  BattleEffect& made = **found;
  made.ShowCommanderIcon |= effect.ShowCommanderIcon;
  // A caller that doesn't tell causes apart gives no EffectID, and the buffer's id then serves as
  // the only cause.
  const int id = effect.EffectID.value_or(effect.StdBufferID);
  const bool another = std::ranges::find(made.EffectItems, id, &BattleEffect::Item::EffectID) == made.EffectItems.end();
  // A cause that is already listed keeps its time; UpdateEffect is the way to change it. With
  // causes 7 and 8 in one buffer, the effect starts once, and removing 7 leaves it running for 8.
  if (another) made.EffectItems.push_back({id, effect.EffectTime});
  // While the vehicle loads, a later request replaces the waiting one, so just the last is
  // applied. The items above are still collected from each of them.
  if (made.waits_ || (isNew && !vehicle_.VehicleResLoadFinished))
    made.waits_ = effect;
  else if (isNew || effect.ForceApply)
    made.Apply(vehicle_, effect);
  else if (another && made.EffectData)  // the track on the other side may be torn now
    vehicle_.ApplyBattleEffect(effect.Side, int(made.EffectData->effect_type));
}

void BattleEffectManager::PlayEffect(const NewBattleEffect& effect) {
  constexpr double kRepeat = 0.5;  // s
  const double now = GameManager::RealtimeSinceStartup();
  if (vehicle_.IsFreeView) return;
  // The id is stored even if the call is then dropped, but the time isn't. The same effect at 0,
  // 0.3 and 0.6 s therefore plays at 0 and 0.6, and another effect in between lets it play again
  // at once.
  const bool again = std::exchange(cachedLocalEffectID_, effect.StdEffectID) == effect.StdEffectID;
  if (again && now - cachedLocalEffectTriggerTime_ < kRepeat) return;
  cachedLocalEffectTriggerTime_ = now;
  BattleEffect played;
  played.local_ = true;
  played.EffectData = GetMetaData<StdBattleEffect>(effect.StdEffectID);
  // Unlike ApplyEffect, this doesn't ask whether the vehicle is dead, so effects can still be
  // played on a wreck.
  played.Apply(vehicle_, effect);
  // `played` isn't in effects_, so UpdateEffectManager won't reach it and its visibility is
  // settled here for good.
  played.Show(vehicle_);
  played.Remove(vehicle_, effect.PlayerTrigger, false);
}

void BattleEffectManager::KeepEffect(int StdEffectID) {
  // A second call changes nothing while the effect is there. To replay it, remove it first, as
  // VehicleRace::DrivesBack does.
  if (vehicle_.IsFreeView || FindEffect(StdEffectID)) return;
  BattleEffect& effect = *effects_.emplace_back(std::make_shared<BattleEffect>());
  effect.local_ = true;
  effect.StdBufferID = StdEffectID;
  effect.EffectData = GetMetaData<StdBattleEffect>(StdEffectID);
  // The time of 0 doesn't end it, since running out of time removes nothing. Being local, it also
  // outlasts the vehicle's death and stays out of Icons.
  effect.EffectItems.push_back({StdEffectID, 0});
  effect.Apply(vehicle_, {});
}

void BattleEffectManager::RemoveEffectID(int EffectID, bool Immediately) {
  for (const auto& effect : effects_) {
    const auto item = std::ranges::find(effect->EffectItems, EffectID, &BattleEffect::Item::EffectID);
    if (item == effect->EffectItems.end()) continue;
    effect->EffectItems.erase(item);
    if (effect->EffectItems.empty()) RemoveEffect(effect->StdBufferID, Immediately);
    // RemoveEffect may have erased an element of effects_, so the loop must not go on.
    return;
  }
}

void BattleEffectManager::RemoveEffect(int StdBufferID, bool Immediately) {
  const auto found = Find(StdBufferID);
  if (found == effects_.end()) return;
  // Taken out of the list before Remove runs, so that the effect stays alive for the call but can
  // no longer be found.
  const auto effect = std::move(*found);
  effects_.erase(found);
  // A waiting effect was never applied: there is no sound to play and nothing to take back from
  // the vehicle.
  if (!effect->waits_) effect->Remove(vehicle_, false, Immediately);
}

// Sets the time left instead of adding to it. Unknown ids are ignored.
void BattleEffectManager::UpdateEffect(int EffectID, int StdBufferID, float EffectTime) {
  const auto found = Find(StdBufferID);
  if (found == effects_.end()) return;
  for (BattleEffect::Item& item : (*found)->EffectItems)
    if (item.EffectID == EffectID) item.BattleEffectTime = EffectTime;
}

// Goes through RemoveEffect for each one, so that the vehicle is told and the particles are
// recycled.
void BattleEffectManager::ClearEffects() {
  while (!effects_.empty()) RemoveEffect(effects_.front()->StdBufferID);
}

// Takes the earliest effects first, so with more than `most` of them the newest are left out. Rows
// with effect_display 0 appear only over the vehicle.
std::vector<std::shared_ptr<const BattleEffect>> BattleEffectManager::Icons(std::size_t most, IconsFor place) const {
  std::vector<std::shared_ptr<const BattleEffect>> icons;
  for (const auto& effect : effects_)
    if (icons.size() < most && !effect->local_ && effect->EffectData && !effect->EffectData->icon.empty() &&
        (place == IconsFor::OverVehicle || effect->EffectData->effect_display != 0))
      icons.push_back(effect);
  return icons;
}

void BattleEffectManager::UpdateEffectManager(float DeltaTime) {
  // Iterates over a copy, because RemoveEffect erases from effects_; the copy also keeps the
  // removed effect alive until the next round.
  for (const auto& effect : std::vector(effects_)) {
    // Times stop at 0 and the effect stays until someone removes it. They also run while it waits:
    // 5 s with 2 s of loading leaves 3.
    for (BattleEffect::Item& item : effect->EffectItems)
      item.BattleEffectTime = std::max(0.f, item.BattleEffectTime - DeltaTime);
    if (vehicle_.IsDie() && !effect->local_) {
      RemoveEffect(effect->StdBufferID);
      continue;
    }
    // waits_ is emptied before Apply begins, so from then on RemoveEffect treats the effect as
    // applied and ends it properly.
    if (effect->waits_ && vehicle_.VehicleResLoadFinished) effect->Apply(vehicle_, *std::exchange(effect->waits_, {}));
    effect->Show(vehicle_);
  }
}
