#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

struct ObtainItemData;

// Fundraising: gold becomes silver a few times a day.
struct RaiseDataManager : LoginDatas<RaiseDataManager> {
  // Its log is that of the login, with what the player has raised since then.
  std::optional<PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_INFO> RaiseInfo;
  VoidFunctionCallback changed;
  Callback<void(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT&)> OnReceiveResultInfoCallBack;

  void BeginLogin() { RaiseInfo.reset(); }
  void ReciveRaiseInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_INFO& info);
  void ReciveRaiseResultInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result);
  static std::shared_ptr<ObtainItemData> Obtained(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result);

  std::uint32_t GetNewRaiseCount() const { return RaiseInfo ? RaiseInfo->exchange_count : 0; }
  int SurplusRaiseCount() const;  // remaining exchanges today
  int FreeLeft() const;
  std::vector<RewardBox> Boxes() const;
  bool Waits() const;  // a free exchange, or a box that can be opened
};
