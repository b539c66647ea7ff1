#pragma once

#include "battle/hud/HudPanel.h"
#include "core/event/MessageObject.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <deque>

// Messages of the battle's server to all players, one after the other.
class ArenaBattleBroadcastNoticeUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void Show(const PROTO_ARENA_LOGIC::TSM_BATTLE_BROADCAST_CONTENT& line);

  std::deque<PROTO_ARENA_LOGIC::TSM_BATTLE_BROADCAST_CONTENT> broadcastNoticeTips_;
  Ref<engine::Node> notice_;
  float tipDelay_ = 1.5f, showTime_ = 0;  // s until the next look, and left of the line that is shown
  bool showing_ = false, needClose_ = true;
};

// Events of a convoy or defence. Warnings also colour the edges of the screen red.
class ArenaPveNoticeUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void OnNotice(const MessageObject& Msg);
  Ref<engine::Node> pveNotice_, pveDanger_;
  float damageInfoTime_ = 0, dangerTime_ = 0;  // s left of the text, and of the red edges, which the map doesn't cover
};
