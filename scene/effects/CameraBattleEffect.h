#pragma once

#include "engine/render/camera.h"
#include "engine/ui/widget.h"

// Effects over the whole picture of the scene's camera: cracks, blood, the frame or the scope, grey, blur, glow and
// colours. In each frame it selects what the display draws (`engine::PostSettings`), from the quality options and the
// state of the player's vehicle.
class CameraBattleEffect final : public engine::Component {
public:
  static constexpr std::string_view kName = "CameraBattleEffect";
  static void CreateCameraBattleEffect();  // on the scene's camera, once the scene is loaded
  static Ref<CameraBattleEffect> Effect();

  // A hit cracks the glass for 2 seconds: at most once in 2.5 s, and one in four times it is invisible.
  static void ShowBrokenRandom();
  // Blood, or the red of a vehicle that is almost destroyed; alpha from 0 to 1.
  static void SetScreenBloodTexture(std::shared_ptr<const engine::Texture> Tex);
  static void UpdateBloodAlpha(float BloodAlpha);

  bool EnableBattleGrayEffect = false, EnableBattleBlurEffect = false;
  bool EnablePostProcess = true;  // false: draws as little as at low quality

  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;

private:
  void ShowOverlay(bool show, const std::shared_ptr<const engine::Texture>& mask);

  Ref<engine::Camera> camera_;
  std::shared_ptr<const engine::Texture> frame_, scope_, glass_, blood_;
  float bloodAlpha_ = 0, grey_ = 0;
  float brokenTime_ = 10;  // seconds since the last crack
  int brokenType_ = 0;     // 0 … 2: small, medium, large; 3 isn't seen
  Ref<engine::Picture> overlay_;
};
