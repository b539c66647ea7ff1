/*
 * Fills the column of a vehicle's values: as they are, with the changes by the next rank, or as
 * they would be at the highest rank. Init does the drawing from two setups, now and next, which
 * are equal unless gains are to be shown. The buttons call Init directly, while Reload first
 * decides whether the player's choice of the highest rank still holds, by comparing with the
 * vehicle and mode that Init stored last.
 */
#include "garage/vehicles/screens/VehicleUpgradeProperty.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/ui/arrange.h"
#include "engine/ui/drawn.h"
#include "resources/looks/Quality.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/skills/SkillUIHelper.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <utility>

using VehiclePropertyManager::Raised;

void VehicleUpgradeProperty::LoadUI() {
  need("PropertyGrid", mPropertyItems);
  need("CurrLevButton").click(this, &VehicleUpgradeProperty::OnViewCurrLev);
  need("FullLevButton").click(this, &VehicleUpgradeProperty::OnViewFullLev);
  need("ValuesHelpButton").click(this, &VehicleUpgradeProperty::OnHelp);
}

// Goes past Reload, which would turn Now back into Highest here.
void VehicleUpgradeProperty::OnViewCurrLev() {
  SoundReplace::PlayUISound("点击当前属性");
  Init(mCurAv, At::Now);
}
void VehicleUpgradeProperty::OnViewFullLev() {
  SoundReplace::PlayUISound("点击满阶属性");
  Init(mCurAv, At::Highest);
}

void VehicleUpgradeProperty::OnHelp() {
  if (!mCurAv) return;
  std::string text = L("ID_ValuesExplained");
  const FightShares shares = SharesOf(mCurAv->Setup());
  if (!shares.Skills().empty()) text += "\n\n" + L("ID_WorksByItself");
  for (const GrantedSkill& skill : shares.Skills())
    if (const auto* row = GetMetaData<StdScience>(skill.science))
      text += "\n– " + Format(L("ID_NameAndValue"), Format(L("ID_EquipSkillNameLevel"), L(row->name), skill.level),
                              SkillUIHelper::GetSkillDes(row, int(skill.level)));
  UIHelper::ShowRuleDes({.Title = L(mCurAv->VehicleData()->name), .Rule = std::move(text)});
}

void VehicleUpgradeProperty::Reload(VehicleDatas::Vehicle vehicle, At at) {
  // mAt is Highest only after Init has stored a vehicle, so one that equals mCurAv can be
  // dereferenced. Once the highest rank is reached, the view falls back to Now.
  const bool ahead =
      at == At::Now && mAt == At::Highest && vehicle == mCurAv && vehicle->CurRank < vehicle->VehicleData()->rank_max;
  Init(std::move(vehicle), ahead ? At::Highest : at);
}

void VehicleUpgradeProperty::Init(VehicleDatas::Vehicle vehicle, At at) {
  if (!vehicle || !vehicle->VehicleData()) return;
  mAt = at;
  const bool another = std::exchange(mCurAv, vehicle) != vehicle;
  const StdVehicle& row = *vehicle->VehicleData();
  // A vehicle without a rank yet counts as rank 1. At rank 4 of 10, Highest shows rank 10, and the
  // other modes show 4.
  const int own = std::max(vehicle->CurRank, 1), rank = at == At::Highest ? row.rank_max : own;
  const VehicleSetup now = at == At::Highest ? Raised(*vehicle, rank) : vehicle->Setup();
  const bool grows = vehicle->IsOwn() && (at == At::Next || at == At::NextWithParts);
  const int risen = std::min(own + 1, row.rank_max);
  // From rank 4, Next compares the current setup with Setup(5), and NextWithParts with Raised(5).
  // Without gains both sides are the same setup.
  const VehicleSetup next = !grows ? now : at == At::Next ? vehicle->Setup(risen) : Raised(*vehicle, risen);
  UpdateLabel("VehicleName", L(row.name));
  UpdateSprite("RankLevSprite", UICommonUtil::RankSign(rank));
  VehicleSigns(RootObj).Show(std::uint32_t(vehicle->Id()));
  UpdateLabel("GradeLabel", GameUtil::Localized(VehicleScore(now)));
  // The radar shows the coming values during a preview, while the grade above stays at the current
  // ones.
  const auto radar = VehiclePropertyManager::GetRadarParam(next);
  Find<engine::UIGraphics>("Graphics")->PointValues.assign(radar.begin(), radar.end());
  constexpr auto kDetails = PropertyShowInUI::SHOW_VEHICLEDETAIL;
  std::vector<PropertyChange> values = PropertyChanges(now, next, kDetails);
  if (!grows) std::ranges::copy(BySource(now), std::back_inserter(values));
  // Only a list for the same vehicle keeps its place.
  mPropertyItems.Show(std::move(values), another ? WrapReload() : kKeepPlace);
  mPropertyItems.Each([&](ValueRow& cell, int) {  // the column of gains is only visible if there are some
    if (UpdateActive(GetUIGameObject(cell.GetItemObj(), "AddValue"), grows)) engine::ArrangeSoon(*cell.GetItemObj());
  });
  // Other players' vehicles are only shown as they are.
  UpdateActive("Ranks", (at == At::Now || at == At::Highest) && !vehicle->SharedSetup && own < row.rank_max);
  UpdateLabel("CurrLevButton", L("ID_CurrProperty"));
  UpdateLabel("FullLevButton", Format(L("ID_FullProperty"), row.rank_max));
  UpdateEnabled(Find<engine::Button>("CurrLevButton"), at != At::Now);
  UpdateEnabled(Find<engine::Button>("FullLevButton"), at != At::Highest);
}
