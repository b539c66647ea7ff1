#pragma once

#include "core/event/EventSubsystem.h"

#include <span>
#include <string_view>
#include <vector>

// Calls a handler with the message's record. A damaged message, which has none, is passed over.
template <class Handler, class Record>
void PassRecord(const Handler& handler, void (Handler::*)(const Record&) const, const MessageObject& message) {
  if (const auto record = message.Rec<Record>()) handler(*record);
}
template <class Record> void PassRecord(void (*handler)(const Record&), const MessageObject& message) {
  if (const auto record = message.Rec<Record>()) handler(*record);
}

// One line of a feature's table of server messages. Its handler takes the message or, mostly, the message's record:
//
//   {kLogic, SM_SCORE, HandledBy<OnScore>},
//   {kLogic, SM_PING, [](const TSM_PING& ping) { Answer(ping.Tick); }},
template <auto* kHandler>
constexpr auto HandledBy = [](const MessageObject& message) { PassRecord(kHandler, message); };
struct StageMessage {
  std::uint32_t CmdType, Cmd;
  void (*Func)(const MessageObject& Msg);

  constexpr StageMessage(CommandNumber auto type, CommandNumber auto command, void (*func)(const MessageObject&))
      : CmdType(std::uint32_t(type)), Cmd(std::uint32_t(command)), Func(func) {}
  template <class Handler>
  requires(!std::convertible_to<Handler, void (*)(const MessageObject&)>)
  constexpr StageMessage(CommandNumber auto type, CommandNumber auto command, Handler)
      : StageMessage(type, command,
                     [](const MessageObject& message) { PassRecord(Handler(), &Handler::operator(), message); }) {}
};

// A feature's messages are listed in a file that ends with "Messages.cpp" (lobby) or "BattleMessages.cpp" (battles) and
// has one function, named like the file. The build collects them, and the stages register all.
using StageMessages = std::span<const StageMessage>();
std::span<StageMessages* const> AllLobbyMessages();
std::span<StageMessages* const> AllBattleMessages();

// Base of the stage processors: the messages that a stage listens to, so that it can stop listening to all at once.
class IStageEventProcessor : public Tracked {
public:
  void RegisteStageEvent(CommandNumber auto CmdType, CommandNumber auto Cmd,
                         const MessageObjectFunctionCallback& Func) {
    EventSubsystem::RegisterEventFunc(CmdType, Cmd, Func);
    registered_.push_back({std::uint32_t(CmdType), std::uint32_t(Cmd), Func});
  }
  void RegisteStageEvents(std::span<const StageMessage> messages) {
    for (const StageMessage& message : messages) RegisteStageEvent(message.CmdType, message.Cmd, message.Func);
  }
  void RegisteStageEvents(std::span<StageMessages* const> features) {
    for (StageMessages* messages : features) RegisteStageEvents(messages());
  }
  void UnRegisteStageEvents() {
    for (const EventData& event : registered_)
      EventSubsystem::UnRegisterEventFunc(event.CmdType, event.Cmd, event.Func);
    registered_.clear();
  }

  // Music from the main camera, over and over; an empty name changes nothing.
  static void PlayStageBGM(std::string_view BGM);
  // Full screen only when the player chose it.
  static void SetWindowFullScreen(bool bFullScreen);

private:
  struct EventData {
    std::uint32_t CmdType, Cmd;
    MessageObjectFunctionCallback Func;
  };
  std::vector<EventData> registered_;
};
