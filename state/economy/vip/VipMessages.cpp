// Server messages about the player's VIP level.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/vip/VipDatas.h"

#include <algorithm>

using namespace PROTO_VIP;

namespace {

// Replaces the whole record, so pointers that GetTVipInfo returned earlier must not be used
// afterwards.
void ReceiveVipInfo(const TSM_VIP_INFO& info) {
  VipDatas::Ins().vipInfo = info;
  VipEvents::Ins().onVipUpdate();
}

void ReceiveVipUpdateLv(const TSM_VIP_UPDATE_LV& now) {
  auto& info = VipDatas::Ins().vipInfo;
  // Before the full record there is nothing to update: the message is dropped and no event is
  // raised. Otherwise the packages in the list stay as they are.
  if (!info) return;
  info->level = now.level;
  info->exp = now.exp;
  VipEvents::Ins().onVipUpdate();
}

void ReceiveVipUpdatePackage(const TSM_VIP_UPDATE_PACKAGE& package) {
  auto& info = VipDatas::Ins().vipInfo;
  if (!info) return;
  const auto one = std::ranges::find(info->list, package.level, &TVipInfo::level);
  if (one == info->list.end()) return;
  // The status is replaced, not merged, so the message has to carry every bit that still holds.
  // DidVipAwardNotGet reads the bit of the free package from it.
  one->status = package.status;
  VipEvents::Ins().onVipChanged();
}

void ReceiveVipItem(const TSM_VIP_ITEM& shop) {
  // Doesn't need vipInfo, so the shop may arrive before or after the record.
  VipDatas::Ins().vipItem = shop.List;
  VipEvents::Ins().onVipChanged();
}

void ReceiveVipUpdateItem(const TSM_VIP_UPDATE_ITEM& item) {
  auto& shop = VipDatas::Ins().vipItem;
  const auto one = std::ranges::find(shop, item.ID, &TVipItem::ID);
  if (one == shop.end()) return;
  // The message has the new total: a count of 2 becomes 3 when 3 is sent, not 5. An ID that the
  // shop lacks changes nothing.
  one->BuyCount = item.BuyCount;
  VipEvents::Ins().onVipChanged();
}

void ReceiveVipDayAward(const TSM_VIP_DAY_AWARD_STATUS& gift) {
  // Follows the server both ways: false makes Waits offer the gift of the player's own level
  // again.
  VipDatas::Ins().mDayAwardTaken = gift.Getted;
  VipEvents::Ins().onVipChanged();
}

}  // namespace

std::span<const StageMessage> VipMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_VIP;
  // Static, because the returned span only points to the table and outlives this call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VIP, SM_VIP_INFO, HandledBy<ReceiveVipInfo>},
      {CMD_TYPE_VIP, SM_VIP_UPDATE_LV, HandledBy<ReceiveVipUpdateLv>},
      {CMD_TYPE_VIP, SM_VIP_UPDATE_PACKAGE, HandledBy<ReceiveVipUpdatePackage>},
      {CMD_TYPE_VIP, SM_VIP_ITEM, HandledBy<ReceiveVipItem>},
      {CMD_TYPE_VIP, SM_VIP_UPDATE_ITEM, HandledBy<ReceiveVipUpdateItem>},
      {CMD_TYPE_VIP, SM_VIP_DAY_AWARD_STATUS, HandledBy<ReceiveVipDayAward>},
      {CMD_TYPE_VIP, SM_VIP_ERROR, [](const TSM_VIP_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
