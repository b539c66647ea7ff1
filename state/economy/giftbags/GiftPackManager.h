#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_GIFT_PACK.h"

#include <vector>

struct StdDailyGift;

// How often new packs come. The values are also the types of the bonuses, PROTO_GIFT_PACK::emGiftPackType.
enum class GiftPackType { None = -1, GiftPack_Daily, GiftPack_Weekly, GiftPack_Monthly };

struct GiftPackData {
  PROTO_GIFT_PACK::stGiftPack proto;
  const StdDailyGift* std = nullptr;  // never null
};

// Packs that are sold for play money, and their bonuses.
struct GiftPackManager : LoginDatas<GiftPackManager> {
  VoidFunctionCallback ReLoadDataCallback;

  void AddData(const PROTO_GIFT_PACK::TSM_GIFT_PACK_INFO& message);
  void AddExtendData(const PROTO_GIFT_PACK::TSM_EXTEND_GIFT_PACK_INFO& message);

  std::vector<GiftPackData> GetDataByType(GiftPackType type) const;
  std::uint32_t GetMaxVipByType(GiftPackType type) const;
  bool CanOneKeyBuy(GiftPackType type) const;                 // all packs at once: only while none has been bought
  bool HasBonus(PROTO_GIFT_PACK::emGiftPackType type) const;  // whether the server gives one of this type
  PROTO_GIFT_PACK::emGiftPackStatus BonusOf(PROTO_GIFT_PACK::emGiftPackType type) const;

  int HasNotGet() const;  // number of claimable gifts
  bool HasNotGetByType(GiftPackType type) const;

private:
  std::vector<GiftPackData> mGiftPackList;
  std::vector<PROTO_GIFT_PACK::stExtendGiftPack> mGiftPackExtendList;
};
