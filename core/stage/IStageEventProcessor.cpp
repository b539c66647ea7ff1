/*
 * Starts a stage's music once its clip has loaded, and changes the window mode within the player's
 * setting.
 */
#include "core/stage/IStageEventProcessor.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/AssetLoads.h"
#include "engine/audio/source.h"
#include "engine/render/camera.h"

void IStageEventProcessor::PlayStageBGM(std::string_view BGM) {
  if (BGM.empty()) return;
  // The folder is put in front only if it occurs nowhere in the name: "bgm1" becomes
  // "Sounds/bgm1".
  const std::string path = (BGM.find("Sounds/") == BGM.npos ? "Sounds/" : "") + std::string(BGM);
  AssetLoads::Ins().request(path, engine::SoundClip::kKind, [](const AssetLoads::Asset& asset) {
    // The cast yields null for an asset of another kind; the music then stays as it was.
    const auto clip = std::dynamic_pointer_cast<engine::SoundClip>(asset);
    const auto camera = engine::Camera::Main();
    if (!clip || !camera) return;
    const auto music = camera->Node().GetOrAdd<engine::AudioSource>();
    if (music->clip == clip && music->Playing()) return;  // called again when a battle begins
    music->clip = clip;
    music->loop = true;
    music->spatial = 0;
    GameSetting::UpdateMusicVolume();
    music->Play();
  });
}

void IStageEventProcessor::SetWindowFullScreen(bool bFullScreen) {
  // Leaving full screen is carried out whatever the setting says.
  if (!bFullScreen || GameSetting::EnabledFullScreen()) GameManager::SetWindowSize(bFullScreen);
}
