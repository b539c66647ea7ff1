/*
 * Lists the countries that can be chosen and sends the tapped one to the server. A tap changes
 * nothing locally: the Chosen mark compares with the country in GlobalDatas when a cell is filled.
 */
#include "social/profile/ChangeCountryFlagLogic.h"

#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ROLE.h"
#include "resources/looks/Players.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void MiddleCountryFlagItem::ReloadDatas(const StdCountryFlag* flag) {
  mTData = flag;
  UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(flag->id, 2));
  UpdateLabel("Name", L(flag->name));
  UpdateActive("Chosen", std::uint32_t(flag->id) == GlobalDatas::Datas().country);
}
void MiddleCountryFlagItem::OnClickItem(Ref<engine::Node>) {
  NetSubsystem::Send(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = std::uint32_t(mTData->id)});
}

void ChangeCountryFlagLogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Wrap", mFlags);
}

void ChangeCountryFlagLogic::ReloadDatas() {
  std::vector<const StdCountryFlag*> flags;
  // Rows whose can_choose is not 1 are left out; the rest are ordered by id, however the table
  // yields them.
  for (const StdCountryFlag& flag : GetMetaDataMap<StdCountryFlag>())
    if (flag.can_choose == 1) flags.push_back(&flag);
  std::ranges::sort(flags, {}, &StdCountryFlag::id);
  mFlags.Show(std::move(flags), &MiddleCountryFlagItem::ReloadDatas);
}
