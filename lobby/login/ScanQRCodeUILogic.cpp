/*
 * Shows the camera's picture and looks for a QR code in it until one is found or the screen
 * closes. OnUpdate takes the pictures and hands one at a time to a worker, whose result comes back
 * to Scanned. startScan_ is the common switch: it is on only while the camera is open and no code
 * has been accepted.
 */
#include "lobby/login/ScanQRCodeUILogic.h"

#include "base/Files.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/qr_code.h"
#include "engine/webcam.h"
#include "engine/workers.h"
#include "platform/SDKChannelManager.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

void ScanQRCodeUILogic::RegisterCommand() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  if (!console) return;
  console->RegisterCommand("Camera", "FILE: the camera sees this picture", [](const std::string& file) {
    const auto bytes = GameUtil::GetByteFromFile(file);
    const std::shared_ptr<const engine::Texture> seen = bytes ? engine::ReadImage(*bytes, file) : nullptr;
    // The function holds the picture, so it stays loaded. An unreadable file changes nothing.
    if (seen) engine::Module<engine::Webcam>().standIn = [seen] { return seen; };
  });
}

void ScanQRCodeUILogic::LoadResource() {
  ClosesWith("CloseBtn");
  need("CameraTexture", cameraTexture_);
}

void ScanQRCodeUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  startScan_ = engine::Module<engine::Webcam>().Open();
  timer_ = 0;
  UpdateActive(cameraTexture_, false);
  UpdateActive("Ground", startScan_);
  UpdateLabel("DesLabel", L(startScan_ ? "ID_ScanQRCode_Des" : "ID_ScanQRCode_DesError"));
}

void ScanQRCodeUILogic::HideUI() {
  startScan_ = false;
  seen_ = nullptr;
  engine::Module<engine::Webcam>().Close();
  Screen::HideUI();
}

void ScanQRCodeUILogic::OnUpdate(float DeltaTime) {
  if (!startScan_) return;
  const auto picture = engine::Module<engine::Webcam>().Picture();
  if (!picture) return;
  if (picture != seen_) {
    UpdateActive(cameraTexture_, true);
    Screen::UpdateTexture(cameraTexture_, picture);
    seen_ = picture;
  }
  timer_ -= DeltaTime;
  // One reading runs at a time. If it takes 0.8 s, the next one waits for it beyond the pause of
  // 0.5 s.
  if (timer_ > 0 || reading_) return;
  constexpr float kBetweenReadings = 0.5f;  // s
  timer_ = kBetweenReadings;
  reading_ = true;
  engine::Module<engine::Workers>().Run([picture, self = Ref<ScanQRCodeUILogic>(this)]() -> engine::Workers::Finish {
    // The code is read while this capture is initialised, on the worker; the returned function
    // only delivers it. The screen may be gone by then, hence the check of self.
    return [self, code = engine::ReadQrCode(*picture)] {
      if (!self) return;
      self->reading_ = false;
      if (code) self->Scanned(*code);
    };
  });
}

void ScanQRCodeUILogic::Scanned(const std::string& code) {
  // HideUI also clears the flag, so a result that comes after it does nothing.
  if (!std::exchange(startScan_, false)) return;
  SDKChannelManager::SendScanQRCode(code);
  UISubsystem::CloseUI(this);
}
