/*
 * Keeps a repeated tap from sending the same request twice. NoteRequest notes a request by kind
 * and content, together with the number of messages its area has received so far. AreaAnswers
 * counts those messages, so a changed number means that the server has answered. IsFirstTap and
 * IsNewChoice ask NoteRequest before anything is sent, and ChoiceWaits reads the note of the last
 * choice.
 */
#include "net/wait/SendOnce.h"

#include "base/Clock.h"
#include "core/event/EventSubsystem.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"

#include <map>
#include <optional>

namespace {

constexpr double kShortest = 1;   // s
constexpr double kMostWait = 10;  // s; a request that changes nothing may have no answer
constexpr double kChoiceWait = 3;

// Counts the messages that may answer the requests of an area.
class AreaAnswers : public Tracked {
public:
  explicit AreaAnswers(std::uint32_t area) {
    for (const proto::Area* file : proto::Areas())
      for (const proto::Command& row : file->commands)
        if (row.sender == proto::Sender::Server && row.type == area) Listen(row.type, row.command);
    const proto::Command& refusal = proto::RefusalOf(area);
    if (refusal.type != area) Listen(refusal.type, refusal.command);
    Listen(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END);
  }
  int count = 0;

private:
  void Listen(std::uint32_t type, std::uint32_t command) {
    EventSubsystem::RegisterEventFunc(type, command, {this, &AreaAnswers::OnMessage});
  }
  void OnMessage(const MessageObject&) { ++count; }
};

struct LastRequests : RunDatas<LastRequests> {
  struct Sent {
    double time;  // of Clock::Now
    std::uint32_t area;
    int before;  // answers that had come by then
  };
  std::map<std::pair<std::string, std::string>, Sent> sent;  // by their kinds and contents
  // The registered listeners point at these counters, so they are built in place and stay there: a
  // map doesn't move its elements.
  std::map<std::uint32_t, AreaAnswers> answers;
  std::optional<Sent> choice;  // the last one

  bool IsAnswered(const Sent& one) const { return answers.at(one.area).count != one.before; }
};

// The new note, or nothing if the same request is still noted.
const LastRequests::Sent* NoteRequest(std::string kind, std::string content, std::uint32_t area) {
  LastRequests& last = LastRequests::Ins();
  const int before = last.answers.try_emplace(area, area).first->second.count;
  const double now = Clock::Now();
  // An answered note lasts one second, an unanswered one ten. With an answer after 0.2 s, the same
  // request is held back at 0.5 s and goes through from 1 s on; without an answer it goes through
  // from 10 s on.
  std::erase_if(last.sent, [&](const auto& one) {
    const LastRequests::Sent& sent = one.second;
    return now - sent.time >= (last.IsAnswered(sent) ? kShortest : kMostWait);
  });
  // Nothing is inserted if the key is still there, so a repeated tap renews neither the time nor
  // the count of the first.
  const auto [note, isNew] =
      last.sent.emplace(std::pair(std::move(kind), std::move(content)), LastRequests::Sent{now, area, before});
  return isNew ? &note->second : nullptr;
}

}  // namespace

bool IsFirstTap(proto::AnyRecord request) {
  return NoteRequest(request.type->name, proto::Describe(request), request.type->cmdType);
}

bool IsFirstTap(std::string request, std::uint32_t area) { return NoteRequest(std::move(request), "", area); }

bool IsNewChoice(proto::AnyRecord request) {
  LastRequests& last = LastRequests::Ins();
  const std::string kind(request.type->name), content = proto::Describe(request);
  // Choosing A, B and A again within a second sends all three: B removes the note of A, and the
  // second A removes that of B.
  std::erase_if(last.sent, [&](const auto& one) { return one.first.first == kind && one.first.second != content; });
  const LastRequests::Sent* sent = NoteRequest(kind, content, request.type->cmdType);
  // A copy, because the note itself may be erased while ChoiceWaits still needs it.
  if (sent) last.choice = *sent;
  return sent != nullptr;
}

bool ChoiceWaits() {
  const LastRequests& last = LastRequests::Ins();
  return last.choice && Clock::Now() - last.choice->time < kChoiceWait && !last.IsAnswered(*last.choice);
}
