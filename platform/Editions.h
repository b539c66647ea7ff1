#pragma once

#include "platform/SDKInfoManager.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// The editions of the game: one for each publisher, store and game hall. They differ in who identifies the player, in
// the data that the launcher service gets, and in the game's name.
struct Edition {
  std::string_view name;     // for --edition
  std::string_view package;  // the program's package name for servers
  std::string_view os;
  ESDKType type = ESDKType::PC;
  int channel = 1;  // at the publisher
  std::string_view appChannel{}, code{};

  // The parameters for the launcher service, in order, and the member of the platform's login event for each:
  // "token=Token uid=Uid". A text after "'" is literal.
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
