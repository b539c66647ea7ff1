#pragma once

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/access.h"

#include <string>
#include <utility>

// False if the same request was sent within the last second.
bool IsFirstTap(std::string request);
bool IsFirstTap(proto::AnyRecord request);

// Sends a request as NetSubsystem::Send does, but the same one at most once a second: for claims and other requests
// that a quick second tap would repeat, only to be refused. Buttons with an AnswerWait don't need it.
template <class T>
requires requires { &T::kRecord; }
void SendOnce(T record) {
  if (IsFirstTap(proto::AnyRecord(record))) NetSubsystem::Send(std::move(record));
}
template <class Type, class Command> void SendOnce(Type type, Command command) {
  if (IsFirstTap(Format("{0}/{1}", int(type), int(command)))) NetSubsystem::Send(type, command);
}
