#include "battle/hud/status/CountersUI.h"

#include "base/Number.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/app/GameManager.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "net/session/NetSubsystem.h"
#include "state/lobby/CustomParams.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cmath>

void CountersUI::Bind() {
  need("Op1", killStat_);
  need("Op2", deathStat_);
  need("Op3", supportStat_);
  need("FPS", fps_);
  need("Wifi", wifi_);
  // Modes without a list of players don't count them, or show what counts elsewhere.
  const bool counts = HudMode::Current().info != nullptr;
  UpdateActive(GetUIGameObject(mRoot, "Kills"), counts);
  constexpr float kAlone = 150;  // units; without them
  if (const auto row = GetUIComponet<engine::UIAnchor>(mRoot, "Counters"); row && !counts) {
    row->Node().Get<engine::Widget>()->size.x = kAlone;
    row->ResetTrans();
  }
  ReadLimits();
  PingPong::Ins() = {};  // the last battle may have had another server
}

void CountersUI::Update(float seconds) {
  constexpr float kInterval = 1.5f;  // s
  constexpr engine::Color kGreen{0.45f, 1, 0.35f, 1}, kYellow{1, 0.75f, 0.25f, 1}, kRed{1, 0.3f, 0.22f, 1};
  UpdatePlayerKillStat();
  UpdateLabel(fps_, GameUtil::GetFpsStr(int(GameManager::FPS())));
  if (GameArenaManager::IsRunMapMode()) return;
  const auto* net = GameManager::GetSubsystem<NetSubsystem>();
  const bool connected = net && net->IsSocketConnected(SocketType::Socket_Arena);
  // While the battle loads, long frames would count as latency, and use up the only warning.
  if (connected && !UIHelper::IsLoading() && (timer_ -= seconds) <= 0) {
    timer_ = kInterval;
    PingPong::Ins().SendPingPong();
  }
  const int ping = PingPong::Ins().PingpongAvgValue;
  if (ping > 0)
    UpdateLabel(wifi_, GameUtil::GetPingPongStr(ping),
                float(ping) < good_   ? kGreen
                : float(ping) < fair_ ? kYellow
                                      : kRed);
  // The ping still includes more than a frame until the request is sent and the answer handled, which isn't the
  // connection's fault. While there is no connection, a window says so.
  const bool bad = connected && float(ping) - 1340 / std::max(1.f, GameManager::FPS()) >= bad_;
  if (bad && !std::exchange(warned_, true)) UIHelper::ShowToast({L("ID_NetworkNotWell")});
}

// The server can change the limits for good, fair and bad latency (ms), for example if it is far away.
void CountersUI::ReadLimits() {
  constexpr std::uint32_t kLimits = 3;
  const std::vector<std::string>* texts = CustomParams::Ins().Find(kLimits);
  if (!texts || texts->size() < 2) return;
  float* const limits[] = {&good_, &fair_, &bad_};
  for (std::size_t i = 0; i < std::min(texts->size(), std::size(limits)); ++i)
    if (const float value = ReadNumber<float>((*texts)[i]).value_or(0); value > 0) *limits[i] = value;
}

// For spectators of a room, those of the player they watch.
void CountersUI::UpdatePlayerKillStat() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = GlobalDatas::Datas().IsLookBattle ? VehicleLocalPlayer::GetVehicle()
                               : arena                           ? arena->GetLocalVehicle()
                                                                 : nullptr;
  const LoadingPlayerInfo* player = own ? ArenaRoster::Ins().Player(std::uint32_t(own->GetVehicleID())) : nullptr;
  if (!player) return;
  const auto show = [](const Ref<engine::Label>& label, int count) {
    std::string text = std::to_string(count);
    if (!label || label->Text() == text) return;
    label->SetText(std::move(text));
    UICommonUtil::PlayAnimation(Ref<engine::Node>(&label->Node()));
  };
  show(killStat_, player->KillCount);
  show(deathStat_, player->DeathCount);
  show(supportStat_, player->SupportCount);
}

// ---- PingPong: latency

namespace {
// Requests carry their time as a float. Counted from the start of the game, it would be off by some ms after a day.
constexpr double kPingHour = 3600;
float SecondOfHour() { return float(std::fmod(GameManager::RealtimeSinceStartup(), kPingHour)); }
}  // namespace

// If the last request has no answer yet, it counts as a very long one.
void PingPong::SendPingPong() {
  if (waitsFor_ > 0) OnRevicePingpong(waitsFor_);
  waitsFor_ = SecondOfHour();
  NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_PINGPONG{.Time = waitsFor_});
}

void PingPong::OnRevicePingpong(float sent) {
  constexpr float kLongest = 0.46f;  // s
  waitsFor_ = 0;
  const float way = std::clamp(float(std::remainder(SecondOfHour() - sent, kPingHour)), 0.f, kLongest);
  std::rotate(std::begin(samples_), std::begin(samples_) + 1, std::end(samples_));
  samples_[2] = std::max(1, int(way * 1000));
  int sum = 0, count = 0;
  for (const int sample : samples_) {
    sum += sample;
    count += sample > 0;
  }
  PingpongAvgValue = sum / count;
}
