/*
 * Adds the reward buttons of two phone makers to the main screen's events. Visibility and red
 * points are given as functions that read the current state when called. Both buttons depend on
 * one server switch, and each adds its own test of the build or channel.
 */
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"
#include "platform/SDKInfoManager.h"
#include "rules/activities/PhoneMakers.h"
#include "state/activities/phone/PhoneMakerDatas.h"
#include "state/lobby/CustomParams.h"
#include "tables/constants.h"

class OppoRewardUILogic;
class VivoRewardUILogic;

namespace {

bool MakersAreAllowed() {
  constexpr std::uint32_t kMakers = 10;  // a switch that the server sends
  return CustomParams::Ins().Allows(kMakers);
}
bool IsOppoBuild() {
  // All four conditions must hold: the server switch, the table constant, the package name and the
  // flag in PhoneMakerDatas.
  return MakersAreAllowed() && Constant(OtherRow::PhoneMakerSwitch) == 1 &&
         SDKInfoManager::GetPackageName() == PhoneMakers::kOppoBuild && PhoneMakerDatas::Ins().HasOppo;
}

}  // namespace

void PhoneMakerEntrance(MainEntrances& main) {
  constexpr int kVivo = 2;  // channel ID
  main.Add({.name = "OppoRewardButton",
            .place = MainPlace::Events,
            .order = 290,
            .text = "ID_VIPRewardOppo",
            .open = Opens<OppoRewardUILogic>(),
            .shown = IsOppoBuild,
            .red = [] {
              // Either kind of reward lights the point; both together still give 1, not 2.
              return int(PhoneMakerDatas::Ins().CanRewardoppoTask() || PhoneMakerDatas::Ins().CanSignOppoDay());
            }});
  main.Add({.name = "VivoRewardButton",
            .place = MainPlace::Events,
            .order = 300,
            .text = "ID_VIPRewardvivo",
            .open = Opens<VivoRewardUILogic>(),
            .shown =
                [] {
                  // This maker is recognised by the channel ID, not by the package name.
                  return MakersAreAllowed() && SDKChannelManager::GetSDKChannelID() == kVivo &&
                         PhoneMakerDatas::Ins().HasVivo;
                },
            .red = [] { return int(PhoneMakerDatas::Ins().CanSignVivoDay()); }});
}
