#pragma once

#include "battle/stage/BattleStage.h"

// The stage of battles on a server. The entry from the lobby (ArenaEntry.h) leads here; everything else is done by the
// server's messages, in the files that end with BattleMessages.cpp.
class ArenaStageEvent final : public BattleStage {
public:
  static void RegisteArenaStageEvent();  // hands this processor to its stage
  static ArenaStageEvent& Ins();

  void ReceiveArenaGameStart(float countDown, float leftTime, float durationTime);  // seconds
  void ReceiveArenaGameEnd();

private:
  void OnCreate() override;
  void OnEnter() override;
  void OnSceneReady() override;
  void OnSceneFailed() override;
  void OnLeave() override;
  void OnDestroy() override;
  void WatchForStart();

  bool mCacheMicOpen = false;  // talks in this battle
  bool mJoinsVoice = false;    // has joined its voice chat without pressing a button
  struct VoiceChat {
    bool joined = false, talks = false, listens = false;
  };
  VoiceChat mRoomChat;  // as it was before the battle
  static void ReturnToRoomChat(const VoiceChat& chat);
};
