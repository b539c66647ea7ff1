#pragma once

#include "battle/hud/HudPanel.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <array>
#include <deque>

namespace engine {
class InputField;
}

// The chat of a battle: to the player's side, or to all. Lines disappear after a while; players who write see
// them again.
class ArenaChatUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void OnShow(bool shown) override;

  bool IsChatInputing() const { return mInputFocused; }  // the player is typing
  bool IsShown() const { return mChat && mChat->ActiveSelf(); }
  void ChatChannelChange();
  void DeactivateInput();

private:
  struct Line {
    std::string text;
    engine::Color color;
    float time = 0;  // s until it disappears
  };
  void WatchSwitch();
  void OnShowChatInputOrSendChat();
  void ActivateInput();
  void SendArenaChat();
  void ReceiveArenaChat(const PROTO_ARENA_LOGIC::TSM_CHAT& chat);
  void ShowLines();

  std::deque<Line> mLines;
  std::array<Ref<engine::Label>, 8> mLabels;
  Ref<engine::Node> mChat, mTyping, mButton;
  Ref<engine::Label> mChannel;
  Ref<engine::InputField> mInput;
  bool mInputFocused = false, mIsTeam = true, mIsOpen = true;
};
