/*
 * Fills the card about the player from three sources: their own data, the vehicle named in the
 * server's answer, and their public role data. The last is requested at the end of ReloadDatas,
 * and its callback fills in rank and country.
 */
#include "social/share/PlayerInfoShareUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <chrono>

std::string PlayerInfoShareUILogic::AccountAge(std::int64_t seconds) {
  using namespace std::chrono;
  if (seconds < 0) return "";
  // 800 days become 11 March 1972, which gives 2 years, 2 months and 10 days; the days are then
  // dropped from the text.
  const year_month_day date(sys_days(days(seconds / Clock::kDay)));  // counted from 1970, so that the date is the age
  const int years = int(date.year()) - 1970, months = int(unsigned(date.month())) - 1,
            rest = int(unsigned(date.day())) - 1;
  if (years && months) return Format(L("ID_Age_YearsMonths"), years, months);
  // Exactly one year shows no months. The first day has a rest of 0 and is raised to 1, so a new
  // account doesn't read as 0 days old.
  return years    ? Format(L("ID_Age_Years"), years)
         : months ? Format(L("ID_Age_Months"), months)
                  : Format(L("ID_Age_Days"), std::max(rest, 1));
}

void PlayerInfoShareUILogic::ReloadDatas() {
  const GlobalDatas& player = GlobalDatas::Datas();
  UpdateLabel("Name", player.Name);
  UpdateLabel("Experience", AccountAge(player.CurServerTime() - player.CreateTime));
  // Without data or a known vehicle the label is emptied and the picture hidden.
  const StdVehicle* vehicle = mData ? GetMetaData<StdVehicle>(mData->UseVehicleID) : nullptr;
  UpdateLabel("Class", vehicle ? L(vehicle->name) : "");
  UpdateActive("VehicleTexture", vehicle != nullptr);
  if (vehicle) UpdateTexture("VehicleTexture", GamePathHelper::GetIconPath(vehicle->item_icon));
  OtherRoles::Ins().GetOtherRoleInfo(
      player.Uid, {*this, [this](const OtherRoleInfo& who) {
                     UpdateLabel("MilitaryRank", UICommonUtil::GetMilitaryRankName(who.about.Level));
                     UpdateTexture("MilitaryRankSp", UICommonUtil::MilitaryRankPicture(who.about.Level));
                     const StdCountryFlag* country = GetMetaData<StdCountryFlag>(who.about.country);
                     // The rank is already set by now; without a row for the country, name and
                     // flag stay as they were.
                     if (!country) return;
                     UpdateLabel("Nationnality", L(country->name));
                     UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(country->id));
                   }});
}
