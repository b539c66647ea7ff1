#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_FRIEND.h"
#include "rules/activities/Medals.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <vector>

// The medals that friends give each other while the event is open. They are bag items.
struct MedalExchangeDataManager : LoginDatas<MedalExchangeDataManager> {
  using Honor = PROTO_FRIEND::HonorList;
  using Medals = std::array<std::uint32_t, kMedalKinds>;  // how many of each kind

  // Medals that the player has sent, can still accept, and has accepted, each with the other player.
  std::vector<Honor> given, waiting, accepted;
  std::uint32_t GiveCount = 0, ReceiveCount = 0;        // today's
  std::uint32_t GiveMaxCount = 0, ReceiveMaxCount = 0;  // the limits; 0: none
  std::uint32_t until = 0;                              // when gifts end; 0: with the event
  VoidFunctionCallback OnReceiveGiveCallBack;

  static constexpr std::uint32_t kNoLimit = UINT32_MAX;
  std::uint32_t GiveSurplusCount() const { return Left(GiveCount, GiveMaxCount); }
  std::uint32_t ReceiveSurplusCount() const { return Left(ReceiveCount, ReceiveMaxCount); }
  static Medals Own();
  Medals WaitingFrom(const std::string& role) const;
  static const PROTO_ACTIVITY::TACTIVITY* GiftEvent();  // null: there is none
  std::int64_t GiftsEnd() const;
  bool Runs() const;     // whether gifts are possible; with our server, medals can be exchanged for one more day
  static bool IsOpen();  // whether medals can be exchanged
  // The events of the activity centre that have the exchanges and the tasks. An operator can have several.
  using Events = std::vector<const PROTO_ACTIVITY::TACTIVITY*>;
  static Events ExchangeEvents();
  static Events TaskEvents();
  bool CanGive() const;
  bool CanReceive(const std::string& role) const;

  void BeginLogin() { given.clear(); }
  void ReceiveGiveInfo(const PROTO_FRIEND::TSM_FRIEND_SEND_HONOR& news);
  void ReceiveReceInfo(const PROTO_FRIEND::TSM_FRIEND_RECE_HONOR& news);

  static void GiveMedal(const std::string& role, const Medals& chosen);
  void ReceiveMedal(const std::string& role, const Medals& chosen) const;  // accepts the oldest gifts first

  bool ShowGiveRed() const;  // a friend's gift can be accepted
  static bool ShowTaskRed();
  static bool ShowExchangeRed();  // the player has a complete set of medals to exchange
  bool ShowMainRed() const { return ShowExchangeRed() || ShowTaskRed() || ShowGiveRed(); }

private:
  static std::uint32_t Left(std::uint32_t count, std::uint32_t most) {
    return most ? most - std::min(count, most) : kNoLimit;
  }
};
