/*
 * Until ConvertToNormal clears testing_, the success call is withheld and messages are queued with
 * their arrival times, apart from the first pong, which only sets TestDuration.
 */
#include "net/session/NetSessionAdv.h"

#include <utility>

void NetSessionAdv::ConnectOnSuccess() {
  if (!testing_) NetSession::ConnectOnSuccess();
}

void NetSessionAdv::ProcessMessaage(const MessageObject& message, double arrived) {
  if (!testing_) return NetSession::ProcessMessaage(message, arrived);
  const auto duration = ping_.Answer(message, arrived);
  if (duration && TestDuration < 0) {
    TestDuration = *duration;
    return;
  }
  if (TestPing::IsServerReady(message)) ping_.Send(*this);
  heldBack_.push_back({message, arrived});
}

void NetSessionAdv::ConvertToNormal() {
  testing_ = false;
  ConnectOnSuccess();
  // Delivery works on a list already taken out of the member.
  for (const auto& [message, arrived] : std::exchange(heldBack_, {})) NetSession::ProcessMessaage(message, arrived);
}
