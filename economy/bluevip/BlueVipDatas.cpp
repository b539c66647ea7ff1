/*
 * Keeps the membership's state and opens its screen only after an answer: OpenScreen sets a flag
 * and sends the requests, and Receive stores the state, tells the listeners and uses up the flag.
 */
#include "economy/bluevip/BlueVipDatas.h"

#include "net/session/NetSubsystem.h"
#include "platform/Editions.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"

class BlueDiamondUILogic;
class DepotMainUILogic;

// Compares the beginning only, so an edition with a longer name after "PC_QQ" counts, too.
bool BlueVipDatas::HasEdition() { return Editions::Current().name.starts_with("PC_QQ"); }

std::vector<std::uint32_t> BlueVipDatas::CanGet() const {
  std::vector<std::uint32_t> ids;
  for (const StdBlueDiamond& row : GetMetaDataMap<StdBlueDiamond>())
    if (BlueVip::CanGet(state, row, GlobalDatas::Datas().Militaryrank())) ids.push_back(std::uint32_t(row.indexid));
  return ids;
}

void BlueVipDatas::Ask() {
  using PROTO_CMD_TYPE::CMD_TYPE_TENCENTBLUEVIP;
  NetSubsystem::Send(CMD_TYPE_TENCENTBLUEVIP, PROTO_TENCENTBLUEVIP::CM_TENCENTBLUEVIP_RENEWALS);
  NetSubsystem::Send(CMD_TYPE_TENCENTBLUEVIP, PROTO_TENCENTBLUEVIP::CM_TENCENTBLUEVIP_OPEN);
}

void BlueVipDatas::OpenScreen() {
  mIsOpenBlueFrame = true;
  Ask();
}

void BlueVipDatas::Receive(const BlueVip::State& message) {
  // Stored before the callback, so that listeners read the new state. The flag is cleared even if
  // another screen is on top: the opening is then dropped, not postponed.
  state = message;
  changed();
  // On a slow line the player may have opened another screen meanwhile, or a battle may have begun.
  if (std::exchange(mIsOpenBlueFrame, false) && UISubsystem::IsTop<DepotMainUILogic>())
    UISubsystem::PushUIPlugin<BlueDiamondUILogic>();
}
