#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SWITCH.h"

// Switches with an end time that the lobby server sends; offers of the charge and card shops follow them.
struct ServerSwitches : LoginDatas<ServerSwitches> {
  void OnSwitchReceive(const PROTO_SWITCH::TSM_SWITCH_LIST& list) { switches_ = list.param_list; }
  void OnSwitchUpdate(const PROTO_SWITCH::TSM_SWITCH_UPDATE& update);

  struct State {
    bool open = false;
    std::uint64_t dueTime = 0;  // Unix seconds
  };
  State Get(std::uint32_t id) const;

private:
  std::vector<PROTO_SWITCH::TSwitch> switches_;
};
