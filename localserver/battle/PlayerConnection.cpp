#include "localserver/battle/PlayerConnection.h"

#include "localserver/battle/Battle.h"

#include <algorithm>
#include <utility>

namespace localserver {

static constexpr double kPause = 0.25;  // s; games send something every fifth of a second

// ---- how far the player's game has entered

void PlayerConnection::Begin(BattleClient& with) {
  client = &with;
  state = Loading;
  progress = 0;
  prepared = false;
  lastMessage_ = countedAt_ = battle_.Now();
  messagesLeft_ = 1e9;  // Receive lowers it to the maximum
  refusals_ = 0;
}

void PlayerConnection::Play() {
  state = Playing;
  lastMessage_ = battle_.Now();
}

void PlayerConnection::End() {
  client = nullptr;
  state = Away;
  prepared = false;
}

// ---- its messages

void PlayerConnection::Receive(std::size_t length) {
  constexpr double kMostASecond = 200, kMorePerComputedVehicle = 20;
  // What a client sends often goes to all others, with fields that the server doesn't know. So a long message, such as
  // a path with many sections, counts like several.
  constexpr std::size_t kUsual = 250;  // bytes
  const double now = battle_.Now();
  if (now - lastMessage_ > kPause) EndPause();
  lastMessage_ = now;
  // After an interruption of the connection, all messages arrive at once.
  const double aSecond = kMostASecond + kMorePerComputedVehicle * computes, most = aSecond * kSilence;
  messagesLeft_ = std::min(most, messagesLeft_ + aSecond * (now - std::exchange(countedAt_, now)));
  if (!battle_.Within("messages at once", most - messagesLeft_ + 1, most)) Battle::Refuse("too many messages");
  messagesLeft_ -= 1 + double(length / kUsual);
}

bool PlayerConnection::CountRefusal() {
  constexpr double kMost = 50, kForgets = 3;  // s after which one is forgotten
  const double now = battle_.Now();
  refusals_ = std::max(0.0, refusals_ - (now - std::exchange(refusedAt_, now)) / kForgets) + 1;
  return refusals_ >= kMost;
}

void PlayerConnection::HeldUp(double seconds) {
  EndPause();
  lastMessage_ += seconds;
}

bool PlayerConnection::IsLost() const { return state == Playing && battle_.Now() - lastMessage_ > kSilence; }

// What was sent during a pause may arrive in pieces, for as long as that lasted.
bool PlayerConnection::IsCatchingUp(double when) const {
  return when - resumedAt_ < std::max(kPause, resumedAt_ - behindSince_);
}

void PlayerConnection::EndPause() {
  const double now = battle_.Now();
  if (!IsCatchingUp(lastMessage_)) behindSince_ = lastMessage_;
  behindSince_ = std::max(behindSince_, now - kSilence);
  pausedAt_ = lastMessage_;
  resumedAt_ = now;
}

bool PlayerConnection::IsPausing() const {
  return battle_.Now() - lastMessage_ > kPause || IsCatchingUp(battle_.Now());
}
float PlayerConnection::SentSince() const {
  return battle_.FrameAt(battle_.Now() - resumedAt_ < kPause ? pausedAt_ : battle_.Now());
}
float PlayerConnection::DroveSince() const {
  return battle_.FrameAt(IsCatchingUp(battle_.Now()) ? behindSince_ : battle_.Now());
}

}  // namespace localserver
