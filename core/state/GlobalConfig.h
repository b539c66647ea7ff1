#pragma once

#include "core/state/RunDatas.h"

#include <cstdint>
#include <span>
#include <string>

// Switches of the client that servers turn: `GlobalConfig::Ins().EnableChat`. They outlive a logout.
struct GlobalConfig : RunDatas<GlobalConfig> {
  bool EnableVoiceChat = true;    // voice chat in battle
  bool EnableRecordVoice = true;  // recorded messages in chats
  bool EnableChat = true;
  bool EnableChangeName = true;
  bool EnableVrdkClickEventUpLoad = true;  // reports clicks
  bool EnableSupportGuideSkip = true;      // the function guide can be skipped
  bool EnableHideArenaCornfield = false;
  bool EnableActivityVehicle = false;
  bool EnableUpdateLocalPrice = false;  // charge items may show the store's local prices

  // One custom parameter of the server. Ids that aren't ours are ignored.
  void Apply(std::uint32_t id, const std::string& value);

  // The server's activity list has arrived: some of its ids are switches.
  void ApplyActivities(std::span<const std::uint32_t> ids);
};
