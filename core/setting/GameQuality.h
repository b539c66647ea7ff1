#pragma once

#include "base/Callback.h"

#include <cstdint>

enum class EQuality : std::int32_t { EQuality_None = -1, EQuality_Low, EQuality_Medium, EQuality_High };
enum class EResolution : std::int32_t { EResolution_None = -1, EResolution_Low, EResolution_Medium, EResolution_High };
using enum EQuality;
using enum EResolution;

// Graphics quality: one level, and what follows from it.
namespace GameSetting {

using GameQualityChangedCallback = Callback<void(EQuality)>;

EQuality Quality();
// Also sets bloom and shadows to the level's defaults. Low hides names and hit points,
// and the step up from it shows them again.
void SetQuality(EQuality quality);
void LowerQuality();  // to Low, since the game runs slowly: names and hit points stay
EResolution Resolution();
void SetResolution(EResolution resolution);

// For players who haven't chosen yet. These never change what a player has set, or what follows from that.
void SuggestQuality(EQuality quality);  // names and hit points stay
void SuggestResolution(EResolution resolution);
void SuggestShadows();                 // of vehicles, until a quality is set
void SetDefaultQualityByMemorySize();  // Low for a small machine

bool EnableBloomPostProcess();  // High only
void SetEnableBloomPostProcess(bool on);
bool EnableDynamicShadow();  // never at Low
void SetEnableDynamicShadow(bool on);
bool EnableOptimizedFireAndHitParticle();
void SetEnableOptimizedFireAndHitParticle(bool on);
bool EnableBattlePostProcess();  // not stored
void SetEnableBattlePostProcess(bool on);

// A scene switch removes the listeners, passes the level to the engine, and applies the rest once the scene is loaded.
void AddQualityCallback(GameQualityChangedCallback Callback);
void RemoveQualityCallback(const GameQualityChangedCallback& Callback);
void ClearQualityCallback();
void UpdateQualityLevel();
void UpdateVehicleShaderQuality(EQuality quality);  // shader features and fog; lowered during a scene switch
void UpdateGameQuality();
void UpdateDynamicShadowDistance(float SDistance);  // metres; stages have their own
void UpdateGameSetting(bool helicopter);            // for the vehicle that the camera follows
void ShowTerrainGrass(bool ShowGrass);              // never at Low

void RegisterQuality();

}  // namespace GameSetting
