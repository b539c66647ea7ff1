#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_CUSTOM_PARAM.h"

#include <algorithm>
#include <string>
#include <vector>

// Numbered lists of texts with which the server steers features. GlobalConfig has its switches already.
struct CustomParams : RunDatas<CustomParams> {
  std::vector<PROTO_CUSTOM_PARAM::TCustomParam> ListCustomParam;
  VoidFunctionCallback OnCustomParamReceiveFinishedCallback;  // once, when the next ones have come

  const std::vector<std::string>* Find(std::uint32_t id) const {  // null: the server doesn't name it
    const auto found = std::ranges::find(ListCustomParam, id, &PROTO_CUSTOM_PARAM::TCustomParam::param_id);
    return found == ListCustomParam.end() ? nullptr : &found->param_list;
  }
  bool Allows(std::uint32_t id) const {  // unless the server sends "0"
    const auto* texts = Find(id);
    return !texts || texts->empty() || texts->front() != "0";
  }
};
