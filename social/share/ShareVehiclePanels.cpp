/*
 * Adds two buttons to the vehicle page. One posts a link to the vehicle in the world chat, the
 * other asks the server for its statistics, and the answer opens the picture to share. The wait
 * between links is kept in LastShown and counts for all vehicles together.
 */
#include "base/Clock.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "core/state/RunDatas.h"
#include "resources/looks/Quality.h"
#include "social/share/ShareManager.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/social/chat/ChatLink.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/share/ShareRequests.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/growth/VehiclePanels.h"

#include <algorithm>

namespace {

constexpr double kAgain = 10;  // s between two links

struct LastShown : RunDatas<LastShown> {
  // One interval in the past, so the first link needn't wait even if the clock starts at 0.
  double time = -kAgain;
};

bool CanBeShown(const AVehicle& vehicle) {
  constexpr int kWorthIt = 4;  // lowest rank of a vehicle that can be shown
  // A vehicle opened from someone's link carries a SharedSetup and can't be passed on.
  return GlobalConfig::Ins().EnableChat && vehicle.IsOwn() && !vehicle.SharedSetup && vehicle.CurRank >= kWorthIt;
}

// A fraction of the interval, not seconds: 4 s after a link 0.6 is left, after 10 s 0.
double Wait() { return std::max(0.0, 1 - (Clock::Now() - LastShown::Ins().time) / kAgain); }

// Writes a line with a link to the vehicle into the world chat.
void ShowInChat(const AVehicle& vehicle) {
  // A tap during the wait doesn't start it anew.
  if (Wait() > 0) return UIHelper::ShowToast({.mDesc = L("ID_Share_JustShown")});
  LastShown::Ins().time = Clock::Now();
  SoundReplace::PlayUISound("点击分享");
  const std::string id = std::to_string(vehicle.Id());
  DepotStageEvent::SendToServerShareMyVehicle(std::uint32_t(vehicle.Id()));
  // The order of the fields has to match ShareChatLinks, which reads the uid at 1 and the
  // vehicle's id at 2.
  DepotStageEvent::SendWorldChatMsgToServer(
      ChatLink::Write("", "[u]ID_VehicleName_" + id + "[/u]", {"ShareVehicle", GlobalDatas::Datas().Uid, id},
                      UICommonUtil::Quality16ColorByLegionLog(vehicle.CurRank)),
      WorldChatMsgType::ShareVehicle);
  UIHelper::ShowToast({.mDesc = L("ID_Share_InChat")});
}

}  // namespace

void ShareVehiclePanels(VehiclePanels& page) {
  page.Button({.name = "ShareButton",
               .order = 60,
               .text = "ID_Share_ToChat",
               .shown = CanBeShown,
               .waits = Wait,
               .act = ShowInChat});
  page.Button(
      {.name = "ShareFriendButton",
       .order = 62,
       .text = "ID_Share_Picture",
       .shown = [](const AVehicle& vehicle) { return MayBeChanged(vehicle) && ShareManager::GetTotalOnOff(); },
       .act =
           [](const AVehicle& vehicle) { DepotStageEvent::SendToServerVehicleMoment(std::uint32_t(vehicle.Id())); }});
}
