#pragma once

#include "battle/hud/BattleActions.h"
#include "battle/hud/HudPanel.h"
#include "io/voice/RealTimeVoiceButton.h"

// Beside the settings button: switches for the player's microphone and for the team's voices.
class VoicePanel final : public HudPanel {
public:
  ~VoicePanel() override;
  void Bind() override;
  void Update(float seconds) override;

private:
  std::unique_ptr<RealTimeVoiceCanvasButton> AddButton(BattleAction action, ERealTimeButtonType type);
  void Press(ERealTimeButtonType type);
  void EnabledRealTimeVoiceCallback();
  void UpdateRealTimeButtonState();
  RealTimeVoiceCanvasButton& ButtonOf(ERealTimeButtonType type) {
    return type == ERealTimeButtonType::MicOnOff ? *mVoiceButton : *mMicButton;
  }

  std::unique_ptr<RealTimeVoiceCanvasButton> mVoiceButton, mMicButton;  // their microphone; the others' voices
};
