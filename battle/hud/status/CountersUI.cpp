#include "battle/hud/status/CountersUI.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/util/Text.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>

void CountersUI::Bind() {
  need("Op1", mKillStat);
  need("Op2", mDeathStat);
  need("Op3", mSupportStat);
  need("FPS", mFPS);
  need("Wifi", mWifi);
}

void CountersUI::Update(float seconds) {
  constexpr float kInterval = 1.5f;  // s
  constexpr int kGood = 50, kFair = 100;
  constexpr engine::Color kGreen{0.45f, 1, 0.35f, 1}, kYellow{1, 0.75f, 0.25f, 1}, kRed{1, 0.3f, 0.22f, 1};
  UpdatePlayerKillStat();
  UpdateLabel(mFPS, GameUtil::GetFpsStr(int(GameManager::FPS())));
  if (GameArenaManager::IsRunMapMode()) return;
  if ((timer -= seconds) <= 0) {
    timer = kInterval;
    PingPong::SendPingPong();
  }
  const int ping = PingPong::Ins().PingpongAvgValue;
  if (ping > 0)
    UpdateLabel(mWifi, GameUtil::GetPingPongStr(ping), ping < kGood ? kGreen : ping < kFair ? kYellow : kRed);
}

void CountersUI::UpdatePlayerKillStat() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  const LoadingPlayerInfo* player = own ? ArenaRoster::Ins().Player(std::uint32_t(own->GetVehicleID())) : nullptr;
  if (!player) return;
  UpdateLabel(mKillStat, std::to_string(player->KillCount));
  UpdateLabel(mDeathStat, std::to_string(player->DeathCount));
  UpdateLabel(mSupportStat, std::to_string(player->SupportCount));
}

// ---- the line

void PingPong::SendPingPong() {
  NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_PINGPONG{.Time = float(GameManager::RealtimeSinceStartup())});
}

void PingPong::OnRevicePingpong(float sent) {
  constexpr float kLongest = 0.46f;  // s
  const float way = std::clamp(float(GameManager::RealtimeSinceStartup()) - sent, 0.f, kLongest);
  std::rotate(std::begin(samples_), std::begin(samples_) + 1, std::end(samples_));
  samples_[2] = std::max(1, int(way * 1000));
  int sum = 0, count = 0;
  for (const int sample : samples_) sum += sample, count += sample > 0;
  PingpongAvgValue = sum / count;
}
