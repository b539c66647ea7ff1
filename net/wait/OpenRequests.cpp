#include "net/wait/OpenRequests.h"

#include "base/Clock.h"
#include "core/event/EventSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_COMMAND_ROOM.h"
#include "protocol/PROTO_LOTTERY.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SCIENCE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "protocol/access.h"
#include "protocol/refusals.h"

#include <algorithm>
#include <utility>

namespace {

constexpr proto::CommandId kLoggedIn{PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END};

proto::CommandId RefusalOf(std::uint32_t area) {
  const proto::Command& refusal = proto::RefusalOf(area);
  return {refusal.type, refusal.command};
}

bool Answers(proto::CommandId message, proto::CommandId request) {
  const proto::Command& row = *proto::FindCommand(proto::Sender::Client, request);
  return message == RefusalOf(request.type) || std::ranges::any_of(row.answers, [&](const proto::CommandId& answer) {
           return message == answer || message == RefusalOf(answer.type);
         });
}

template <class... Requests> bool IsOneOf(proto::CommandId request) {
  return ((request == proto::CommandId{Requests::kRecord.cmdType, Requests::kRecord.cmd}) || ...);
}
// What players choose and then improve, or reset, by another button.
bool IsChoice(proto::CommandId request) {
  return IsOneOf<PROTO_VEHICLE::TCM_REPLACE_EQUIP, PROTO_VEHICLE::TCM_REPLACE_ADVENCEPART,
                 PROTO_SCIENCE::TCM_SCIENCE_PAGE_SET, PROTO_MEMBER::TCM_MEMBER_SELECT,
                 PROTO_COMMANDER::TCM_COMMANDER_CHOOSE_PAGE, PROTO_COMMAND_ROOM::TCM_COMMAND_ROOM_EQUIP>(request);
}

// A pool of supply boxes also changes when others draw from it. Only the answer to a purchase names what was bought,
// and only that to a claim what the player has claimed.
bool IsAboutOthers(const MessageObject& message, proto::CommandId request) {
  using namespace PROTO_LOTTERY;
  const auto pool = message.Rec<TSM_LOTTERY_ITEM_UPDATE>();
  return pool && (IsOneOf<TCM_BUY_REQUEST>(request) ? pool->mode.empty() : pool->item->reward_list.empty());
}

}  // namespace

bool OpenRequests::Add(const MessageObject& request) {
  const proto::CommandId id{request.CmdType, request.Cmd};
  const proto::Command* row = proto::FindCommand(proto::Sender::Client, id);
  if (!row) return true;
  RemoveOld();
  const void* record = request.Obj.Record(row->record);
  std::string content = record ? proto::Describe({row->record, const_cast<void*>(record)}) : "";
  if (request.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_LOGIN))
    for (Request& one : requests_) one.lost = true;
  const auto last =
      std::find_if(requests_.rbegin(), requests_.rend(), [&](const Request& one) { return one.id.type == id.type; });
  const bool repeats = last != requests_.rend() && !last->lost && last->id == id && last->content == content;
  Request& open =
      repeats ? *last
              : requests_.emplace_back(Request{
                    .id = id, .content = std::move(content), .sent = Clock::Now(), .hasAnswer = !row->answers.empty()});
  if (!open.hasAnswer) return !repeats;
  for (const auto& wait : sendsFor_) {
    open.waits.push_back(wait);
    ++wait->open;
  }
  for (const proto::CommandId& answer : row->answers) {
    Listen(answer);
    Listen(RefusalOf(answer.type));
  }
  Listen(RefusalOf(id.type));
  Listen(kLoggedIn);
  return !repeats;
}

std::shared_ptr<OpenRequests::Wait> OpenRequests::During(const std::function<void()>& send, std::function<void()> end) {
  const auto wait = std::make_shared<Wait>(std::move(end));
  sendsFor_.push_back(wait);
  const std::shared_ptr<void> last(nullptr, [this](void*) { sendsFor_.pop_back(); });
  send();
  return wait->open ? wait : nullptr;
}

bool OpenRequests::Any(double seconds) const {
  return std::ranges::any_of(
      requests_, [since = Clock::Now() - seconds](const Request& one) { return one.sent > since && IsChoice(one.id); });
}

void OpenRequests::RemoveOld() {
  constexpr double kSecondTap = 1;  // s
  std::erase_if(requests_, [now = Clock::Now()](const Request& one) {
    return now - one.sent >= (one.hasAnswer ? AnswerWait::kLongest : kSecondTap);
  });
}

// Always as the last listener, so that the stores know the answer when the wait ends.
void OpenRequests::Listen(proto::CommandId message) {
  const MessageObjectFunctionCallback handler{this, &OpenRequests::OnMessage};
  EventSubsystem::UnRegisterEventFunc(message.type, message.command, handler);
  EventSubsystem::RegisterEventFunc(message.type, message.command, handler);
}

void OpenRequests::OnMessage(const MessageObject& message) {
  RemoveOld();
  // After a new login the server has forgotten earlier requests, and has sent all of their effects.
  if (message.Is(kLoggedIn.type, kLoggedIn.command)) {
    for (const Request& one : std::exchange(requests_, {}))
      for (const auto& held : one.waits)
        if (const auto wait = held.lock()) wait->end();
    return;
  }
  const auto answers = [&](const Request& one) {
    return Answers({message.CmdType, message.Cmd}, one.id) && !IsAboutOthers(message, one.id);
  };
  std::erase_if(requests_, [&](const Request& one) { return one.hasAnswer && one.waits.empty() && answers(one); });
  // Servers answer in the order of the requests. So an answer belongs to the oldest request that it can answer, even if
  // the screen that waited for it is closed: the next one goes on waiting.
  const auto answered =
      std::ranges::find_if(requests_, [&](const Request& one) { return one.hasAnswer && answers(one); });
  if (answered == requests_.end()) return;
  const auto waits = std::move(answered->waits);
  requests_.erase(answered);
  for (const auto& held : waits)
    if (const auto wait = held.lock(); wait && --wait->open == 0) wait->end();
}
