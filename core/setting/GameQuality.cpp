/*
 * Stores the graphics options and passes what follows from them to the engine: object detail,
 * shader detail, fog, shadows and grass. SetQuality is the main path: it stores the level, derives
 * bloom and shadows from it, updates the engine and then notifies the listeners. The Suggest
 * functions take the same path, but only while the player has no stored choice. QualityState holds
 * what lasts for the run only, such as the suggestion of shadows and the helicopter view, which
 * changes detail and grass on top of the level.
 */
#include "core/setting/GameQuality.h"

#include "base/Enum.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/setting/Listeners.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/GameShader.h"
#include "engine/platform.h"
#include "engine/render/settings.h"

#include <array>

namespace GameSetting {
namespace {

constexpr Setting<EQuality> kQuality{"PrefsType_GameQuality", EQuality_Medium, "graphics: 0 low, 1 medium, 2 high"};
constexpr Setting<EResolution> kResolution{"PrefsType_Resolution", EResolution_High,
                                           "resolution: 0 low, 1 medium, 2 high"};
constexpr Setting<bool> kBloom{"PrefsType_BloomEffect", false, "glow, at high graphics"};
constexpr Setting<bool> kShadow{"PrefsType_EnableShadow", false, "shadows of vehicles"};
constexpr Setting<bool> kFewParticles{"PrefsType_OptimizedParticle", false, "smaller fire and hits"};

struct QualityState : RunDatas<QualityState> {
  Listeners<EQuality> listeners{"GameSetting.UpdateQualityCallback"};
  bool battlePostProcess = true;
  bool suggestsShadows = false;
  bool helicopter = false;  // the camera follows one
};

// By quality level: RenderSettings::detail (with less, small objects vanish earlier), and the maximum detail of
// shaders.
constexpr float kDetail[] = {0.55f, 0.65f, 0.85f};
constexpr int kShaderDetail[] = {201, 251, 301};

constexpr const char* kShaders[] = {
    "Scenery",
    "Scenery/Cutout",
    "Terrain",
    "TarskWar/Grass",
    "TarskWar/TreeLeaf",
    "TarskWar/Particles/DistortionParticles",
    "TarskWar/VehicleDecal",
    "TarskWar/VehicleDecalPBR",
    "TarskWar/VehicleDecalAgent",
    "TarskWar/VehicleDecalOutline",
    "TarskWar/VehicleDecalOutlineEX",
    "TarskWar/VehicleDecalOutlineFill",
    "TarskWar/VehicleMetal",
};
constexpr const char* kTrackShaders[] = {"TarskWar/VehicleTrack", "TarskWar/VehicleTrackAgent"};

// Keeps the index inside the tables of three: EQuality_None (-1) becomes 0, and a stored 7 becomes
// 2.
std::size_t Level(EQuality quality = Quality()) { return std::size_t(std::clamp(Num(quality), 0, 2)); }

// A stored key counts as a choice, whatever its value. An accepted suggestion stores the level
// too, so the first one wins and later ones do nothing.
bool QualityIsChosen() {
  return std::ranges::any_of(std::array{kQuality.key, kBloom.key, kShadow.key}, GamePrefs::HasPrefsType);
}

void UpdateShadows() { engine::Module<engine::RenderSettings>().shadows = EnableDynamicShadow(); }
}  // namespace

EQuality Quality() { return kQuality(); }

// Bloom and shadows are stored before UpdateGameQuality, which reads the shadow setting and
// notifies listeners. From Low to Medium, bloom is off, shadows follow the suggestion, and names
// and hit points come on; from Medium to High, both effects come on and the names stay as they
// were.
void SetQuality(EQuality quality) {
  const EQuality old = Quality();
  kQuality.Set(quality);  // also if it is the default: now it is the player's choice
  if (quality == old) return;
  UpdateQualityLevel();
  kBloom.Set(quality == EQuality_High);
  // A player who tries a level and comes back finds what new players have there.
  kShadow.Set(quality == EQuality_High || (quality == EQuality_Medium && QualityState::Ins().suggestsShadows));
  if (quality == EQuality_Low || old == EQuality_Low) {
    StoredShowPlayerName.Set(quality != EQuality_Low);
    ShowPlayerType.Set(quality != EQuality_Low);
  }
  UpdateGameQuality();
  // The calls above have set the detail for the ground view and shown the grass again, so the
  // helicopter's values must be applied last.
  if (QualityState::Ins().helicopter) UpdateGameSetting(true);
}

static void SetQualityAlone(EQuality quality) {
  // Read before the switch, since SetQuality overwrites both when it enters or leaves Low.
  const bool names = StoredShowPlayerName(), hitPoints = ShowPlayerType();
  SetQuality(quality);
  StoredShowPlayerName.Set(names);
  ShowPlayerType.Set(hitPoints);
}
void LowerQuality() { SetQualityAlone(EQuality_Low); }

void SuggestQuality(EQuality quality) {
  if (!QualityIsChosen()) SetQualityAlone(quality);
}

// The flag counts directly only while no shadow choice is stored. After that it only decides what
// SetQuality stores for Medium.
void SuggestShadows() {
  QualityState::Ins().suggestsShadows = true;
  UpdateShadows();
}

void SetDefaultQualityByMemorySize() {
  // 1599 megabytes still gives Low; from 1600 on, the level stays as it is.
  if (engine::MemoryMegabytes() <= 1599) SuggestQuality(EQuality_Low);
}

// High frame rates are only possible with a low resolution. With a lower rate, the player's choice counts again.
EResolution Resolution() {
  constexpr int kHighRate = 140;
  return HighFps() >= kHighRate ? EResolution_Low : kResolution();
}
void SetResolution(EResolution resolution) {
  const EResolution old = Resolution();
  kResolution.Set(resolution);
  // Compares what is in effect, not what is stored: at 144 frames a second both are Low, so a new
  // choice is kept for later without setting up the screen again.
  if (Resolution() != old) GameManager::InitGameScreen();
}
void SuggestResolution(EResolution resolution) {
  if (!GamePrefs::HasPrefsType(kResolution.key)) SetResolution(resolution);
}

bool EnableBloomPostProcess() { return Quality() == EQuality_High && kBloom(); }
// Below High this stores false, even when asked to switch bloom on.
void SetEnableBloomPostProcess(bool on) { kBloom.Set(on && Quality() == EQuality_High); }

// The level comes first, then the player's stored choice, and the suggestion only if there is
// none.
bool EnableDynamicShadow() {
  if (Quality() == EQuality_Low) return false;
  return GamePrefs::HasPrefsType(kShadow.key) ? kShadow() : QualityState::Ins().suggestsShadows;
}
void SetEnableDynamicShadow(bool on) {
  on = on && Quality() != EQuality_Low;
  // At Low, `on` has become false and equals the current state, so the stored choice survives a
  // call there.
  if (on == EnableDynamicShadow()) return;
  kShadow.Set(on);
  UpdateShadows();
  // The detail of the track shaders depends on shadows, so it has to be set again.
  UpdateVehicleShaderQuality(Quality());
  QualityState::Ins().listeners.Notify(Quality());
}

bool EnableOptimizedFireAndHitParticle() { return kFewParticles(); }
void SetEnableOptimizedFireAndHitParticle(bool on) { kFewParticles.Set(on); }

bool EnableBattlePostProcess() { return QualityState::Ins().battlePostProcess; }
void SetEnableBattlePostProcess(bool on) { QualityState::Ins().battlePostProcess = on; }

void AddQualityCallback(GameQualityChangedCallback Callback) { QualityState::Ins().listeners.Add(std::move(Callback)); }
void RemoveQualityCallback(const GameQualityChangedCallback& Callback) {
  QualityState::Ins().listeners.Remove(Callback);
}
void ClearQualityCallback() {
  QualityState::Ins().listeners.Clear();
  // Otherwise a change of quality in the next scene would apply the helicopter's detail and hide
  // the grass.
  QualityState::Ins().helicopter = false;
}

void UpdateQualityLevel() {
  const bool lobby = StageSubsystem::CurStateType() == StageType_Depot;
  // The lobby has full detail at every level.
  engine::Module<engine::RenderSettings>().detail = lobby ? 1 : kDetail[Level()];
}

// Fog and detail follow the argument, which may differ from the stored level, while shadows are
// looked up by the stored settings. With Medium, scenery gets 251; tracks get 251 with shadows and
// 201 without.
void UpdateVehicleShaderQuality(EQuality quality) {
  engine::Module<engine::RenderSettings>().fog = quality != EQuality_Low;
  auto& globals = engine::Module<engine::ShaderGlobals>();
  for (const char* shader : kShaders) globals.maxDetail[shader] = kShaderDetail[Level(quality)];
  for (const char* shader : kTrackShaders)
    globals.maxDetail[shader] = EnableDynamicShadow() ? kShaderDetail[Level(quality)] : kShaderDetail[0];
  GameShaderHelper::SwithShaderKeyword(quality == EQuality_High, "GRASS_VERTEX_WAVING");
}

void UpdateGameQuality() {
  ShowTerrainGrass(true);
  UpdateShadows();
  UpdateVehicleShaderQuality(Quality());
  // Last, so that listeners find the engine already updated.
  QualityState::Ins().listeners.Notify(Quality());
}

void UpdateDynamicShadowDistance(float SDistance) {
  engine::Module<engine::RenderSettings>().shadowDistance = SDistance;
}

void UpdateGameSetting(bool helicopter) {
  QualityState::Ins().helicopter = helicopter;
  // More objects are visible from above, so small ones vanish earlier.
  const float above = Quality() == EQuality_High ? 0.65f : 0.5f;
  // From above, High drops from 0.85 to 0.65, Medium from 0.65 to 0.5 and Low from 0.55 to 0.5.
  engine::Module<engine::RenderSettings>().detail = helicopter ? above : kDetail[Level()];
  ShowTerrainGrass(!helicopter);
}

void ShowTerrainGrass(bool ShowGrass) { Services::Ins().ShowGrass(ShowGrass && Quality() != EQuality_Low); }

void RegisterQuality() { RegisterSettings({&kQuality, &kResolution, &kBloom, &kShadow, &kFewParticles}); }

}  // namespace GameSetting
