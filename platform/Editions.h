#pragma once

#include "platform/SDKInfoManager.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// The editions in which the game comes: one for each publisher, store and game hall. They differ in who vouches for the
// player, in how the launcher service is told of that, and in what the game calls itself.
struct Edition {
  std::string_view name;     // for --edition
  std::string_view package;  // the program's, as servers know it
  std::string_view os;
  ESDKType type = ESDKType::PC;
  int channel = 1;  // at the publisher
  std::string_view appChannel{}, code{};

  // What the launcher service is sent, in its order, and which member of the platform's login event that is:
  // "token=Token uid=Uid". A text behind "'" stands for itself.
  std::string_view login;

  bool tellsWhy = true;    // a refused login comes with a reason
  bool isCounted = true;   // logins go into the common record
  bool hasUpdates = true;  // the game loads its own; else the hall does
  bool canReturn = true;   // to the login screen, for another account
};

namespace Editions {

std::span<const Edition> All();
const Edition& Current();            // at first our own
bool Choose(std::string_view name);  // before the game starts; false when there is none of that name

struct Parameter {
  std::string name, member, text;  // either of the last two
};
std::vector<Parameter> LoginOf(const Edition& edition);

}  // namespace Editions
