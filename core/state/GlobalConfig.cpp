/*
 * Turns server data into the client's feature flags: a table maps parameter ids to flags, and the
 * activity list closes features.
 */
#include "core/state/GlobalConfig.h"

#include "core/Services.h"
#include "tables/row_names.h"

#include <algorithm>

void GlobalConfig::Apply(std::uint32_t id, const std::string& value) {
  struct Switch {
    std::uint32_t id;
    bool GlobalConfig::* flag;
    bool on;  // what the value "1" means; any other value means the opposite
  };
  static constexpr Switch kSwitches[] = {
      {4, &GlobalConfig::EnableVoiceChat, true},           {5, &GlobalConfig::EnableRecordVoice, true},
      {11, &GlobalConfig::EnableSupportGuideSkip, true},   {19, &GlobalConfig::EnableVrdkClickEventUpLoad, false},
      {21, &GlobalConfig::EnableHideArenaCornfield, true}, {25, &GlobalConfig::EnableActivityVehicle, true},
      {28, &GlobalConfig::EnableUpdateLocalPrice, true},
  };
  const auto found = std::ranges::find(kSwitches, id, &Switch::id);
  // For id 19, whose on is false, "1" clears the flag and other text, even an empty one, sets it;
  // for id 4 it is the other way round.
  if (found != std::end(kSwitches)) this->*found->flag = (value == "1") == found->on;
}

void GlobalConfig::ApplyActivities(std::span<const std::uint32_t> ids) {
  // While one of these activities is open, its feature is closed.
  const auto closes = [ids](std::uint32_t id) {
    return std::ranges::find(ids, id) != ids.end() && Services::Ins().ActivityIsOpen(id);
  };
  // Both flags are worked out anew from each list, so a closed feature opens again when a list
  // arrives without its activity.
  EnableChat = !closes(EventId::ChatClosed);
  EnableChangeName = !closes(EventId::RenamingClosed);
  Services::Ins().SyncServerFunctionSwitchState();
}
