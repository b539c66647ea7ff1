/*
 * Runs the waits behind the waiting overlay. ShowLoadingUI looks for the row of kConditions that a
 * pair starts and adds it to Waits, while HideLoadingUI only marks the waits that a pair ends.
 * Update then removes the marked ones, hides the overlay when none is left, and otherwise adds up
 * their time. The first wait found to reach its timeout shows a dialog and ends all of them.
 */
#include "net/wait/WaitingManager.h"

#include "core/Services.h"
#include "core/state/RunDatas.h"
#include "engine/log.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_LOTTERY.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SHOOTING.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

namespace WaitingManager {
namespace {

using namespace PROTO_CMD_TYPE;

constexpr float kDelayShow = 1;  // seconds until a wait becomes visible

struct Pair {
  std::uint32_t type = 0, cmd = 0;
  bool operator==(const Pair&) const = default;
};

struct Condition {
  std::uint32_t type, cmd, endCmd;
  float timeout;                    // seconds
  std::string_view text;            // id of the text for a timeout
  std::array<Pair, 2> otherEnds{};  // besides {type, endCmd}
  std::string_view ownText{};       // languages that have a text with this id show it instead

  bool StartedBy(Pair pair) const { return pair == Pair{type, cmd}; }
  // Unused places of otherEnds hold the pair {0, 0}. Without the comparison with Pair(), that pair
  // would end every wait whose row leaves a place free.
  bool EndedBy(Pair pair) const {
    return pair == Pair{type, endCmd} || (pair != Pair() && std::ranges::find(otherEnds, pair) != otherEnds.end());
  }
};

constexpr Pair kRoomReady{CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_READY};
// The wait for the login gateway lasts until the room is ready, unless its own STOP or the closing
// of the room connection comes first.
constexpr Pair kRoomGone{CONNECT_ROOM_SERVER_CMD_TYPE, STOP};
constexpr Pair kArenaReady{CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY};

// The first row that a pair starts is used, so a second row with the same start would have no
// effect. The lottery row, for instance, starts with CM_LOTTERY_REQUEST, ends with
// SM_LOTTERY_RESULT or SM_ERROR, and fails after 10 seconds.
constexpr Condition kConditions[] = {
    {CMD_TYPE_LOTTERY,
     PROTO_LOTTERY::CM_LOTTERY_REQUEST,
     PROTO_LOTTERY::SM_LOTTERY_RESULT,
     10,
     "ID_WaitingerrorMsg1",
     {Pair{CMD_TYPE_LOTTERY, PROTO_LOTTERY::SM_ERROR}},
     "ID-chushishibai1"},
    {CMD_TYPE_SHOOTING,
     PROTO_SHOOTING::CM_SHOOTING_REQUEST,
     PROTO_SHOOTING::SM_SHOOTING_RESULT,
     10,
     "ID_WaitingerrorMsg2",
     {Pair{CMD_TYPE_SHOOTING, PROTO_SHOOTING::SM_SEND_ERROR}},
     "ID-chushishibai2"},
    {CONNECT_ROOM_SERVER_CMD_TYPE, START, STOP, 10, "ID_WaitingerrorMsg3", {kRoomReady}, "ID-chushishibai3"},
    {GET_LOGIN_GATEWAY_CMD_TYPE, START, STOP, 10, "ID_WaitingerrorMsg3", {kRoomReady, kRoomGone}, "ID-chushishibai3"},
    {CONNECT_ARENA_SERVER_CMD_TYPE, START, STOP, 10, "ID_WaitingerrorMsg3", {kArenaReady}, "ID-chushishibai3"},
    {LOAD_VEHICLE_CMD_TYPE, START, STOP, 10, "ID_WaitingerrorMsg4", {}, "ID-chushishibai4"},
    {LOAD_DRIVEVEHICLE_CMD_TYPE, START, STOP, 10, "ID_WaitingerrorMsg5", {}, "ID-chushishibai5"},
    {LOAD_TEAMPVE_CMD_TYPE, START, STOP, 20, "ID_WaitingerrorMsg6", {}, "ID-chushishibai6"},
    {LOAD_CLIMBTOWER_CMD_TYPE, START, STOP, 20, "ID_WaitingerrorMsg6", {}, "ID-chushishibai6"},
    {LOAD_REPORTRESOURCE_CMD_TYPE, START, STOP, 180, "ID_Report_Failed"},
    {PC360_REQUEST_PAY_URL_CMD_TYPE, START, STOP, 20, "ID_WaitingerrorMsg8"},
    {PCQQMINIGAME_REQUEST_PFKEY_CMD_TYPE, START, STOP, 20, "ID_WaitingerrorMsg9"},
    {PCQQMINIGAME_REQUEST_CHARGE_TOKEN_CMD_TYPE, START, STOP, 20, "ID_WaitingerrorMsg10"},
    {LOAD_FREEDOMROOM_CMD_TYPE, START, STOP, 15, "ID_WaitingerrorMsg11"},
};

struct Wait {
  // Points into kConditions, so it outlives the wait; its address also tells whether the row is
  // already waiting.
  const Condition* condition;
  float time = 0;
  bool ended = false;  // the overlay's next frame removes it
};

struct Waits : RunDatas<Waits> {
  std::vector<Wait> running;  // in the order of their start
};

// The table has no row for the login server's type, so that slot starts no wait.
std::uint32_t ConnectType(SocketType slot) {
  switch (slot) {
    case SocketType::Socket_Login: return CONNECT_LOGIN_SERVER_CMD_TYPE;
    case SocketType::Socket_Depot: return CONNECT_ROOM_SERVER_CMD_TYPE;
    case SocketType::Socket_Arena: return CONNECT_ARENA_SERVER_CMD_TYPE;
    default: return 0;
  }
}

void EndWaits() {
  auto& running = Waits::Ins().running;
  std::erase_if(running, [](const Wait& wait) { return wait.ended; });
  if (running.empty()) Reset();
}

void LoadingTimeout(const Condition& condition) {
  const auto& services = Services::Ins();
  engine::LogWarning("No answer to {0}/{1} within {2} s", condition.type, condition.cmd, condition.timeout);
  // An id that comes back unchanged from L counts as a text that the language lacks; the row's
  // general text is shown then.
  const std::string own = services.L(condition.ownText);
  services.PushDialog({.text = own == condition.ownText ? services.L(condition.text) : own, .ok = services.L("ID_OK")});
}

}  // namespace

void ShowLoadingUI(std::uint32_t cmdType, std::uint32_t cmd) {
  const auto condition =
      std::ranges::find_if(kConditions, [=](const Condition& one) { return one.StartedBy({cmdType, cmd}); });
  if (condition == std::end(kConditions)) return;
  auto& running = Waits::Ins().running;
  // There is at most one wait for a row. A second start leaves a running one as it is: after
  // starts at 0 s and 4 s, a timeout of 10 s still counts from the first. A wait that has ended
  // but isn't removed yet starts again from zero.
  const auto wait = std::ranges::find(running, condition, &Wait::condition);
  if (wait == running.end())
    running.push_back({condition});
  else if (wait->ended)
    *wait = {condition};
  else
    return;
  Services::Ins().ShowWaitingOverlay(kDelayShow);
}

void HideLoadingUI(std::uint32_t cmdType, std::uint32_t cmd) {
  // Because waits are only marked here, one that starts before the next frame takes over the
  // overlay without its being hidden in between.
  for (Wait& wait : Waits::Ins().running) wait.ended |= wait.condition->EndedBy({cmdType, cmd});
}

void ShowLoadingUI(SocketType slot) { ShowLoadingUI(ConnectType(slot), START); }
void HideLoadingUI(SocketType slot) { HideLoadingUI(ConnectType(slot), STOP); }

void Reset() {
  Waits::Ins().running.clear();
  Services::Ins().HideWaitingOverlay();
}

void Update() {
  // Ended waits go first, so that an answer that came since the last frame prevents a timeout in
  // this one.
  EndWaits();
  const float delta = engine::Time().delta;
  for (Wait& wait : Waits::Ins().running) {
    if ((wait.time += delta) < wait.condition->timeout) continue;
    const Condition& condition = *wait.condition;
    LoadingTimeout(condition);
    // Reset empties the vector that the loop runs over, so the loop has to end here. Other waits
    // are dropped too, without a dialog of their own.
    return Reset();
  }
}

}  // namespace WaitingManager
