/*
 * Fills the dialog about a lent vehicle and selects that vehicle if the player agrees. Take has to
 * hand the vehicle over first, because ReloadDatas draws nothing without one and Drive passes on
 * whatever is held. OKButton leads to Drive, which selects and then closes, while the other two
 * buttons are only for closing.
 */
#include "activities/challenge/ChallengeGetVehicleUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "protocol/PROTO_VEHICLE.h"
#include "resources/GamePathHelper.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

void ChallengeGetVehicleUILogic::LoadResource() {
  ClosesWith("CloseButton", "CancelButton");
  need("OKButton").click(this, &ChallengeGetVehicleUILogic::Drive);
}

void ChallengeGetVehicleUILogic::ReloadDatas() {
  if (!mVehicle) return;
  const StdVehicle& row = *mVehicle->VehicleData();
  const std::string name = L(row.name);
  // A vehicle without server data counts as having no battles.
  const std::int64_t battles = mVehicle->ServerDataVehicle() ? mVehicle->ServerDataVehicle()->UseCount : 0;
  UpdateLabel("VehicleName", name);
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row.item_icon));
  VehicleSigns(Find<engine::Node>("Signs")).Show(std::uint32_t(row.id));
  UpdateLabel("Grade", GameUtil::Localized(mVehicle->GradeScore()));
  const std::int64_t trial = ChallengeActivityManger::Ins().TrialSeconds;
  // A use count of 3 gives the text about battles with the 3 in it; a count of 0 gives the one
  // with the vehicle's name and the trial time.
  UpdateLabel("LimitLabel", battles ? Format(L("ID_ChallengeBattles"), battles)
                                    : Format(L("ID_TopChanllgeLimitReciveTip"), name,
                                             GameUtil::FormatTimerToStringEx1(trial, false)));
  UpdateLabel("Question", Format(L("ID_ChallengeDrive"), name));
}

void ChallengeGetVehicleUILogic::Drive() {
  DepotVehicleDatas::Ins().SelectUserVehicle(mVehicle);
  OnCloseUI({});
}
