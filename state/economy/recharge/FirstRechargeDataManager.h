#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_CARD.h"

#include <cstdint>
#include <map>
#include <vector>

struct StdFirstrecharge;
struct StdFirstrechargeAward;

// Payments with rewards on several days: the player's first one, and that of an event.
enum class FirstRechargeType : std::int32_t { E_Normal = 0, E_FirstRecharge = 1, E_Activity = 2 };

// Parameter of the screens for first payments.
struct FirstRechargeParam {
  std::int32_t mSource = 0;  // 1: popped up at login
  FirstRechargeType Type = FirstRechargeType::E_Normal;
};

struct FirstRechargeDataManager : LoginDatas<FirstRechargeDataManager> {
  using Offer = PROTO_CARD::TFirstRecharge;

  std::vector<Offer> CurrentFirstRechargeList;
  VoidFunctionCallback FirstRechageUpdateCallback;

  // Offers of this type that are visible now, best first. The pointers are valid until the next callback.
  std::vector<const Offer*> GetFirstRecharges(FirstRechargeType type) const;
  const Offer* Find(std::uint32_t offer) const;  // null if the server hasn't sent the offer

  // Whether any offer of this type is visible now. After its sale, when rewards can only be claimed, it is for buyers.
  bool IsOpen(FirstRechargeType type) const;
  static bool IsBuyOpen(const Offer& offer);      // whether the offer can still be bought
  bool IsReceived(FirstRechargeType type) const;  // the player has claimed all that they can still get
  int ClaimsCount(FirstRechargeType type) const;  // number of claimable days

  // The offer's rewards by day, from 1.
  static std::map<int, const StdFirstrechargeAward*> GetFirstRechargeAwards(const Offer& offer);
  enum class Award { Later, Now, Taken };
  static Award FirstRechargeAwardState(const Offer& offer, const StdFirstrechargeAward& award);
};
