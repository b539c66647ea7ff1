/*
 * Shows the bonuses of one vehicle as lines of text. Show stores the vehicle's id and requests its
 * bonuses; the answer comes back through the event to OnReward, which fills the list and reveals
 * it. In between, the panel stays hidden, and an mVehicle of 0 means that no answer is awaited.
 */
#include "garage/bonuses/VehicleRewardUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "tables/enums.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

using namespace PROTO_DOUBLE_REWARD;

namespace {

std::string GetStrBattletype(const std::vector<std::uint32_t>& modes) {
  if (modes.empty()) return {};
  // Several modes share one general name; a single mode gets its own, if it has one.
  if (modes.size() > 1) return L("ID_VehicleReward_combat");
  switch (EMatchMode(modes.front())) {
    case EMatchMode::EMatchModeNormal: return L("ID_VehicleReward_convention");
    case EMatchMode::EMatchModeLadder: return L("ID_VehicleReward_high_ladder");
    default: return {};
  }
}

std::string GetStrByDoubleType(std::uint32_t kind) {
  switch (kind) {
    case emDoubleTyppe_Exp: return L("ID_VehicleRewardExp");
    case emDoubleTyppe_Money: return L("ID_VehicleRewardMoney");
    case emDoubleTyppe_Drop: return L("ID_VehicleRewardDrop");
    case emDoubleTyppe_Honor: return L("ID_VehicleRewardHonor");
    default: return {};
  }
}

std::string TextOf(const stVehicleDouble& bonus) {
  constexpr std::uint32_t kHasOwnText = 7;
  // Only this type may bring its own text; if that is empty, the line is composed as for the
  // others.
  if (bonus.double_type == kHasOwnText && !bonus.describe.empty()) return L(bonus.describe);
  const std::string what = Format(L("ID_VehicleReward_preview"), bonus.max_count, GetStrBattletype(bonus.match_mode),
                                  bonus.multiple, GetStrByDoubleType(bonus.double_type));
  // Adds the progress to the description: 2 used out of 5 gives "2/5".
  return Format(L("ID_NameAndNote"), what, Format("{0}/{1}", bonus.use_count, bonus.max_count));
}

}  // namespace

class VehicleRewardUILogic::RewardItem : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(const stVehicleDouble& bonus) { UpdateLabel("Label", TextOf(bonus)); }
};

void VehicleRewardUILogic::LoadUI() {
  need("TypeGrid", mListItem);
  if (const auto flag = Part<engine::Node>("SpriteFlag")) NamedChild(flag).click(this, &VehicleRewardUILogic::OnCtrl);
  VehicleRewardEvents::Ins().onReceiveVehicleReward += {this, &VehicleRewardUILogic::OnReward};
  UpdateActive(RootObj, false);
}

void VehicleRewardUILogic::Show(const AVehicle& vehicle) {
  const auto id = std::uint32_t(vehicle.Id());
  // The same vehicle isn't requested twice; Clear resets the id and so allows it.
  if (id == mVehicle) return;
  // Comes before the check below, so the lines of the previous vehicle disappear even if nothing
  // is requested for this one.
  Clear();
  if (vehicle.SharedSetup) return;
  mVehicle = id;
  NetSubsystem::Send(TCM_DOUBLE_VEHICLE{.vehicle_id = id});
}

void VehicleRewardUILogic::Clear() {
  mVehicle = 0;
  UpdateActive(RootObj, false);
}

void VehicleRewardUILogic::OnReward(const TSM_DOUBLE_VEHICLE& message) {
  // Drops an answer that arrives after Clear or after the player has moved on to another vehicle.
  if (!mVehicle || message.vehicle_id != mVehicle) return;
  mListItem.Show(message.double_list, &RewardItem::Show);
  if (UpdateActive(RootObj, !message.double_list.empty())) UICommonUtil::PlayAnimation(RootObj);
}

void VehicleRewardUILogic::OnCtrl() {
  mShowbool = !mShowbool;
  UpdateActive("TSScrollView", mShowbool);
  UpdateSprite("FoldSprite", mShowbool ? "tp_shouyi2" : "tp_shouyi1");
}
