#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Web pages of the game's server, each with a button on the lobby's main screen: events, how friends can join, how to
// fight, the club. They open in the player's browser. Our launcher service lists those that exist, and their news.
class HelperSDKManager : public RunDatas<HelperSDKManager> {
public:
  enum HelperSDKModule { Acitvity, PullNew, Tactic, Club, kCount };

  void Ask();                                               // the service, again
  void OnReceiveHelperSDKCallback(const std::string& msg);  // its message, as JSON

  // Publishes a picture (a JPEG) on the club's page. `done` gets the reason if it was refused, as text or text id;
  // empty: it is there.
  static void HelperShare(std::span<const std::uint8_t> jpeg, Callback<void(const std::string& refused)> done);

  bool IsThere(HelperSDKModule module) const;
  bool IsNew(HelperSDKModule module) const;  // not while the player is led through their first steps
  void showActivitypotEntrance(HelperSDKModule module);

private:
  struct Module {
    bool there = false, marked = false;
    std::string change;  // what the service calls the page as it is now
  };
  std::array<Module, kCount> modules_;
};
