#pragma once

#include "net/codec/NetProtocolManager.h"

#include <utility>

// Sends a request as NetSubsystem::Send does, but the same one at most once a second: for claims and other requests
// that a quick second tap would repeat, only to be refused. Buttons with an AnswerWait don't need it.
void SendOnce(const MessageObject& message);
template <class T>
requires requires { &T::kRecord; }
void SendOnce(T record) { SendOnce(NetProtocolManager::MessageOf(std::move(record))); }
template <class Type, class Command> void SendOnce(Type type, Command command) {
  SendOnce(MessageObject::New(type, command));
}
