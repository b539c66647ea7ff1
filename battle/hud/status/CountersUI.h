#pragma once

#include "battle/hud/HudPanel.h"

// Kills, losses and assists of the player, or of whom a spectator watches; the latency and the frame rate.
class CountersUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void UpdatePlayerKillStat();
  void ReadLimits();

  Ref<engine::Label> killStat_, deathStat_, supportStat_, fps_, wifi_;
  float timer_ = 0;                           // s until the next ping
  float good_ = 50, fair_ = 100, bad_ = 200;  // ms; above the last one the player is warned
  bool warned_ = false;                       // once in a battle: the latency may stay close to the limit
};

// How long the battle's server takes to answer, ms: the average of the last three times. 0: not known yet.
struct PingPong : RunDatas<PingPong> {
  void SendPingPong();
  void OnRevicePingpong(float sent);
  int PingpongAvgValue = 0;

private:
  int samples_[3] = {};
  float waitsFor_ = 0;  // s: when the request was sent that has no answer yet; 0: none
};
