#pragma once

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/access.h"

#include <cstdint>
#include <string>
#include <utility>

// False if the same request was sent within the last second, or if the server hasn't answered it yet: with any message
// of its area, a refusal or a new login. After ten seconds it can be sent again anyway.
bool IsFirstTap(proto::AnyRecord request);
bool IsFirstTap(std::string request, std::uint32_t area);  // for those without a record
// The same for a choice, such as a seat: whoever has chosen another one since can return to the first.
bool IsNewChoice(proto::AnyRecord request);

// Sends a request as NetSubsystem::Send does, but not the same one again before its answer: for claims, purchases and
// other requests that a second tap would repeat, to pay twice or to be refused. Buttons with an AnswerWait don't need
// it.
template <class T>
requires requires { &T::kRecord; }
void SendOnce(T record) {
  if (IsFirstTap(proto::AnyRecord(record))) NetSubsystem::Send(std::move(record));
}
template <class Type, class Command> void SendOnce(Type type, Command command) {
  if (IsFirstTap(Format("{0}/{1}", int(type), int(command)), std::uint32_t(type))) NetSubsystem::Send(type, command);
}
template <class T> void SendChoice(T record) {
  if (IsNewChoice(proto::AnyRecord(record))) NetSubsystem::Send(std::move(record));
}
// The answer to the last choice is still on its way, for up to three seconds: screens show what was chosen before. A
// button that spends something for it does nothing then: the player means the new one.
bool ChoiceWaits();
