/*
 * Carries sharing between the server and the screens. The DepotStageEvent functions send requests,
 * and some note in AskedVehicle what was asked; the table in ShareMessages routes answers to the
 * Receive functions, which fall back on that note. Another player's vehicle goes through
 * ShowVehicle, which rebuilds it with its equipment and opens the upgrade screen. The player's own
 * statistics open a picture to share instead. Answers with data are dropped once the player has
 * left the lobby.
 */
#include "base/Format.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/Practice.h"
#include "core/state/LoginDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_SHARE.h"
#include "resources/looks/Players.h"
#include "rules/crew/CommanderRules.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/share/ShareRequests.h"
#include "tables/ids.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_SHARE;

// Declarations are enough here, as these classes serve just as template arguments of PushUIPlugin.
class PlayerInfoShareUILogic;
class ShareUILogic;
class VehicleUpgradeUILogic;

// What the player has asked for last. Servers needn't repeat it.
struct AskedVehicle : LoginDatas<AskedVehicle> {
  std::string owner;          // of the vehicle to look at
  std::uint32_t picture = 0;  // the vehicle in the picture to share; 0: it shows the player
};

// The id is noted because ReceiveVehicleMomentInfo picks the screen by it and writes it into the
// answer. One value is kept, that of the latest request.
void DepotStageEvent::SendToServerVehicleMoment(std::uint32_t stdVehicleid) {
  AskedVehicle::Ins().picture = stdVehicleid;
  NetSubsystem::Send(TCM_VEHICLE_MOMENT{.VehicleStdID = stdVehicleid});
}
// ShareScreen sends this after the picture was published without a refusal.
void DepotStageEvent::SendToServerVehicleMomentReward() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_SHARE, CM_MOMENT_REWARD);
}
void DepotStageEvent::SendToServerShareMyVehicle(std::uint32_t stdVehicleid) {
  NetSubsystem::Send(TCM_SHARE_VEHICLE{.VehicleStdID = stdVehicleid});
}
// The uid is kept for an answer that comes with an empty RoleID; ShowVehicle then looks up the
// owner by it.
void DepotStageEvent::SendToServerViewShareVehicle(const std::string& uid, std::uint32_t stdVehicleid) {
  AskedVehicle::Ins().owner = uid;
  NetSubsystem::Send(TCM_VEHICLE_INFO{.RoleID = uid, .VehicleStdID = stdVehicleid});
}
// Names the owner alone; which vehicle it is comes with the answer.
void DepotStageEvent::SendToServerRankShareVehicle(const std::string& uid) {
  AskedVehicle::Ins().owner = uid;
  NetSubsystem::Send(TCM_RANK_VEHICLE_INFO{.RoleID = uid});
}

namespace {

// "Ann’s vehicle · Brigadier · VIP 3 · Vehicles: 12"
std::string AboutOwner(const PROTO_ROLEABSTRACT::stRoleAbstract& who) {
  std::string text =
      Format(L("ID_Share_VehicleOf"), who.RoleName) + " · " + UICommonUtil::GetMilitaryRankName(who.Level);
  // Players without a VIP level get no such part in the line.
  if (who.vip_level > 0) text += Format(" · VIP {0}", who.vip_level);
  const std::uint32_t vehicles = who.razi_count + who.vavova_count + who.helicopter_count + who.artillery_count;
  return text + " · " + Format(L("ID_NameAndValue"), L("ID_ZAIJU_NUM_NAME"), vehicles);
}

// Shows another player's vehicle with its equipment in the garage.
template <class T> void ShowVehicle(const std::string& owner, const T& message, VehicleSetup setup = {}) {
  if (HasLeftLobby()) return;  // a battle may have begun since the request
  const std::uint32_t id = message.Vehicle->VehicleStdID;
  const auto vehicle =
      std::make_shared<AVehicle>(id, AVehicle::Record{.VehicleStdID = id,
                                                      .Rank = message.Vehicle->Rank,
                                                      .UseEquipPaintStyle = true,  // only visible paints are sent
                                                      .UsePaintTheme = true});
  // An id without vehicle data ends here, before a screen is opened.
  if (!vehicle->VehicleData()) return;
  setup.vehicle = id;
  setup.rank = int(message.Vehicle->Rank);
  int place = 0;  // servers needn't name the parts: they are in their order
  // The first part sent gets place 1, the second place 2, and so on. Skipping an entry without
  // counting it would give the later ranks to the wrong parts.
  for (const stBasePart& part : message.Part)
    setup.All<PROTO_VEHICLE::stBasePart>().push_back(
        {.PartStdID = std::uint32_t(VehiclePart(id, ++place)), .Rank = part.Rank});
  // The share protocol has its own structs for equipment, so they are copied field by field into
  // those of PROTO_VEHICLE that the setup holds. A field added to one side has to be added here
  // too.
  for (const stEquip& equip : message.Equip) {
    auto& mounted = setup.All<PROTO_VEHICLE::stEquip>().emplace_back();
    mounted.EquipStdID = equip.EquipStdID;
    mounted.Rank = equip.Rank;
    mounted.Level = equip.Level;
    mounted.EquipSlotStdID = equip.EquipSlotStdID;
    for (const stEquipSkill& skill : equip.Skill)
      mounted.Equipskill.push_back({.EquipSkillSlot = skill.EquipSkillSlot,
                                    .EquipSkillStdID = skill.EquipSkillStdID,
                                    .EquipSkillLevel = skill.EquipSkillLevel});
  }
  for (const stAdvencePart& part : message.AdvencePart) {
    auto& mounted = setup.All<PROTO_VEHICLE::stAdvencePart>().emplace_back();
    mounted.AdvencePartID = part.AdvencePartID;
    mounted.AdvencePartStdID = part.AdvencePartStdID;
    mounted.Rank = part.Rank;
    mounted.AdvencePartSlotStdID = part.AdvencePartSlotStdID;
    for (const stAdvencePartAttribute& one : part.BaseAttribute)
      mounted.BaseAttribute.push_back({.indexID = one.indexID,
                                       .AttributeNum = one.AttributeNum,
                                       .AttributeValue = one.AttributeValue,
                                       .Color = one.Color});
  }
  // Paints belong to the vehicle object, not to the setup.
  for (const stPaint& paint : message.Paint) vehicle->PaintIds.push_back(paint.stdID);
  // The setup is moved away here, so everything that goes into it has to be added above, and
  // nothing may read it below.
  vehicle->SharedSetup = std::move(setup);
  vehicle->GetVehicleScore(false);
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>({}, vehicle);
  // An empty owner means that the server didn't name one, so the uid from the last request is
  // used. If the role data can't be had, no toast appears, but the vehicle stays open.
  OtherRoles::Ins().GetOtherRoleInfo(
      owner.empty() ? AskedVehicle::Ins().owner : owner,
      [](const OtherRoleInfo& who) {
        if (who.IsGetRoleInfo) UIHelper::ShowToast({.mDesc = AboutOwner(who.about)});
      },
      false, false);
}

// This answer adds no crew or commanders, so ShowVehicle starts from an empty setup.
void ReceiveVehicleShardData(const TSM_VEHICLE_INFO& message) { ShowVehicle(message.RoleID, message); }

void ReceiveVehicleRankShareInfo(const TSM_VEHICLE_RANK_SHARE& message) {
  VehicleSetup setup;
  // Crew and commanders come with the answer for a rank list alone. They are put into the setup
  // before ShowVehicle adds the parts and equipment that both kinds of answer have.
  for (const stMember& member : message.vehicle_info->Member)
    setup.All<PROTO_MEMBER::TMember>().push_back(
        {.MemberStdID = member.MemberID, .Level = member.MemberLevel, .Stage = member.MemberRank});
  // Type 1 becomes the chief; any other type counts as second.
  for (const stCommander& one : message.vehicle_info->Commander) {
    if (!one.CommanderID) continue;  // an empty place
    setup.All<PROTO_COMMANDER::TCommander>().push_back(
        {.stdID = one.CommanderID,
         .level = one.CommanderLevel,
         .rank = one.CommanderRank,
         .status = one.CommanderType == 1 ? CommanderRules::kChief : CommanderRules::kSecond});
  }
  ShowVehicle(message.RoleID, *message.vehicle_info, std::move(setup));
}

void ReceiveVehicleMomentInfo(const TSM_VEHICLE_MOMENT& done) {
  if (HasLeftLobby()) return;
  // The message is const, so the noted id goes into a copy, which is then moved to the screen.
  TSM_VEHICLE_MOMENT shown = done;
  shown.VehicleStdID = AskedVehicle::Ins().picture;
  // An id opens the card of that vehicle, 0 the card of the player. Both screens read the id from
  // the data passed here.
  if (shown.VehicleStdID)
    UISubsystem::PushUIPlugin<ShareUILogic>({}, std::move(shown));
  else
    UISubsystem::PushUIPlugin<PlayerInfoShareUILogic>({}, std::move(shown));
}

}  // namespace

std::span<const StageMessage> ShareMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHARE;
  // Static, because the returned span refers to the table after the call has ended.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHARE, SM_VEHICLE_INFO, HandledBy<ReceiveVehicleShardData>},
      {CMD_TYPE_SHARE, SM_VEHICLE_MOMENT, HandledBy<ReceiveVehicleMomentInfo>},
      {CMD_TYPE_SHARE, SM_VEHICLE_RANK_SHARE, HandledBy<ReceiveVehicleRankShareInfo>},
      {CMD_TYPE_SHARE, PROTO_SHARE::SM_ERROR,
       [](const TSM_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }},
  };
  return kMessages;
}
