#pragma once

#include "ui/Screen.h"

namespace engine {
struct Texture;
}

// The machine's camera, with which the player scans the code of another device to log in there.
class ScanQRCodeUILogic : public Screen {
public:
  static void RegisterCommand();  // "Camera FILE" shows a picture instead of what a camera sees
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void Scanned(const std::string& code);

  Ref<engine::Picture> cameraTexture_;
  std::shared_ptr<const engine::Texture> seen_;
  bool startScan_ = false, reading_ = false;
  float timer_ = 0;  // s until the next picture is looked at
};
