/*
 * Pings several servers at the same time and reports the mean answer time of each. StartDetect
 * puts a Detection into a node of its own, which updates the sessions every frame and turns each
 * completed one into a result. Once none is running, it gives up its node and calls the callback.
 * For the gateways sent by the lobby this is ReportAreas, which returns the times grouped by area.
 */
#include "net/session/SpeedDetector.h"

#include "core/log/LogSubsystem.h"
#include "core/state/RunDatas.h"
#include "engine/node.h"
#include "net/session/NetSubsystem.h"
#include "net/session/TestPing.h"
#include "protocol/PROTO_TEAM.h"

#include <utility>

namespace {

constexpr int kPings = 5;
constexpr float kPause = 2;  // seconds between an answer and the next ping

class SpeedDetectNetSession final : public NetSession {
public:
  explicit SpeedDetectNetSession(SpeedDetectInfo info)
      : NetSession(info.IP, info.Port, SocketType::Socket_Login, info.ProtoType), info_(std::move(info)) {}

  // A connection that ends early also completes the test, but Result gives a time only if all
  // pings were answered.
  bool IsComplete() const { return answers_ == kPings || !IsConnected(); }
  SpeedDetectedResultInfo Result() const {
    // Answers that took 0.4 seconds in total give 0.4 * 1000 / 5 = 80 milliseconds.
    return {info_, answers_ == kPings ? float(total_ * 1000 / kPings) : -1, ProtoType};
  }

private:
  bool IsEnabledGatewayPingPong() const override { return false; }

  void ProcessMessaage(const MessageObject& message, double arrived) override {
    // The ready message starts the first ping; the later ones come from OnUpdate.
    if (TestPing::IsServerReady(message)) return ping_.Send(*this);
    const auto duration = ping_.Answer(message, arrived);
    // Further pongs after the last expected one are ignored, as answers_ must not pass kPings: it
    // is compared for equality.
    if (!duration || IsComplete()) return;
    total_ += *duration;
    if (++answers_ < kPings) pause_ = kPause;
  }

  void OnUpdate() override {
    // A pause of 0 means that no ping is due. Otherwise the ping leaves in the frame in which the
    // pause runs out, and the pause then stays at or below 0 until the next answer sets it.
    if (pause_ <= 0 || (pause_ -= engine::Time().delta) > 0) return;
    ping_.Send(*this);
  }

  const SpeedDetectInfo info_;
  TestPing ping_;
  int answers_ = 0;
  double total_ = 0;
  float pause_ = 0;
};

struct Detection : engine::Component {
  std::vector<std::shared_ptr<SpeedDetectNetSession>> running;
  std::vector<SpeedDetectedResultInfo> results;
  SpeedDetector::Done done;

  void OnUpdate() override {
    for (const auto& session : running) session->Update();
    std::erase_if(running, [this](const auto& session) {
      if (!session->IsComplete()) return false;
      results.push_back(session->Result());
      return true;
    });
    if (!running.empty()) return;
    Destroy(&Node());
    std::exchange(done, {})(results);
  }
};

struct CurrentDetection : RunDatas<CurrentDetection> {
  Ref<engine::Node> node;
};

// Areas appear in the order in which their first server finished.
void ReportAreas(const std::vector<SpeedDetectedResultInfo>& results) {
  PROTO_TEAM::TCM_ARENA_COUNTRY_CITY report;
  for (const auto& [server, speed, type] : results) {
    auto& areas = report.vecArenaArea;
    auto area = std::ranges::find(areas, server.ArenaArea, &PROTO_TEAM::TArenaArea::szArenaArea);
    // The insertion may move the elements, so the search result is replaced by the iterator it
    // returns.
    if (area == areas.end()) area = areas.insert(area, {.szArenaArea = server.ArenaArea});
    const std::uint32_t milliseconds = speed < 0 ? UINT32_MAX : std::uint32_t(speed);  // no answer: the slowest
    area->vecGateways.push_back(
        {.szAddress = server.IP, .unPort = std::uint32_t(server.Port), .unType = type, .unRTT = milliseconds});
    LogSubsystem::Log("speed detected result.   ip:{0}   port:{1}   rtt:{2}    type:{3}", server.IP, server.Port,
                      milliseconds, type);
  }
  NetSubsystem::Send(std::move(report));
}

}  // namespace

// With an empty list, the first update calls the callback with no results.
void SpeedDetector::StartDetect(const std::vector<SpeedDetectInfo>& servers, Done done) {
  auto& current = CurrentDetection::Ins().node;
  if (current) DestroyNow(current);
  current = engine::Node::New("SpeedDetector");
  const Ref<Detection> detection = current->Add<Detection>();
  detection->done = std::move(done);
  for (const SpeedDetectInfo& server : servers)
    detection->running.push_back(std::make_shared<SpeedDetectNetSession>(server));
}

void ArenaCountryCitySpeedDetector::ReceiveArenaCountryCityMessage(
    const std::shared_ptr<PROTO_TEAM::TSM_ARENA_COUNTRY_CITY>& areas) {
  if (!areas) return;
  std::vector<SpeedDetectInfo> servers;
  for (const auto& area : areas->vecArenaArea)
    for (const auto& gateway : area.vecGateways)
      servers.push_back({gateway.szAddress, int(gateway.unPort), gateway.unType, area.szArenaArea});
  // Without any gateway no test starts, and so no report is sent.
  if (!servers.empty()) SpeedDetector::StartDetect(servers, ReportAreas);
}
