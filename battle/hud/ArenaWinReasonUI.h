#pragma once

#include "battle/hud/HudPanel.h"

#include <string>

struct MessageObject;

// Shows who has won and why. It stays when the rest of the display is hidden, until the battle's scene ends.
class ArenaWinReasonUI final : public HudPanel {
public:
  void Bind() override;

private:
  void OnReport(const MessageObject& Msg);
  void Show(bool won, std::string result, std::string reason);

  Ref<engine::Node> mBanner;
};
