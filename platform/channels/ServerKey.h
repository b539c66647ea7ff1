#pragma once

#include "base/Sealed.h"
#include "core/util/Retry.h"

#include <nlohmann/json.hpp>

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// Tells servers apart by their keys, which they keep when they move to another address. A player's accounts are stored
// by these keys, and each login is sealed for the server that it belongs to. So a server that only claims to be another
// one gets no secret, and can't even tell whether the player has an account there: all sealed logins look the same.
class ServerKey {
public:
  using Json = nlohmann::ordered_json;

  // Asks the server that the game uses who it is, until it answers. `account`: the AccountHash of the one that was used
  // at this address by a game that didn't know servers' keys yet.
  void Ask(const std::string& account, std::function<void()> answered);

  const std::string& Name() const { return key_; }  // empty: this server has no key, such as an older one
  bool KnowsAccount() const { return knowsAccount_; }

  // A token that only this server can read, and only accepts for this purpose: the path of a request, or "login".
  // `content` has the account's "uid" and "token", and whatever else nobody must change.
  std::string Seal(Json content, std::string_view purpose) const;

private:
  struct Request {
    int number;
    Sealed::Keys own;
    std::string body;
    std::function<void()> answered;
    Pause pause{};
  };
  void Try(Request request);
  void Read(const std::string& answer, const Sealed::Keys& own);

  std::string key_, open_, shared_;  // the server's key, the game's for this run, and what both have computed
  std::int64_t ahead_ = 0;           // s by which the server's clock is
  bool knowsAccount_ = false;
  int asks_ = 0;
};
