/*
 * Draws the lines of a gift log, each with a player's flag, name and gift. Names come through
 * OtherRoles, whose `changed` event refreshes the list, so a line is drawn again with the player's
 * details once they are known.
 */
#include "social/guild/goods/GuildGiftLog.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "social/people/OtherRoles.h"
#include "ui/Screen.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Items.h"
#include "widgets/looks/Players.h"

class GuildGiftItem : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(const GuildGiftLog::Gift& gift, const char* verb) {
    const auto who = OtherRoles::Ins().Follow(gift.role);
    UpdateTexture("FlagSprite",
                  GamePathHelper::GetCountryFlagIcon(UICommonUtil::GetCountryFlagIcon(int(who->about.country), 1)));
    // Until the player's details have arrived the country isn't known, so the flag stays hidden.
    UpdateActive("FlagSprite", who->IsGetRoleInfo);
    UpdateLabel("Label", Format(L("ID_Legion_Log_Donate_Welfare_Template"), who->about.RoleName, L(verb),
                                UICommonUtil::GetItemNameIncludeColorByLegionLog(gift.item, gift.count)));
  }
};

void GuildGiftLog::Take(const Ref<engine::Node>& list) {
  CellList<GuildGiftItem>::Take(list);
  OtherRoles::Ins().changed += {this, &GuildGiftLog::OnPerson};
}

void GuildGiftLog::ShowGifts(std::vector<Gift> gifts, const char* verb) {
  // Counted before the list is moved away below. Five gifts give 4; an empty list gives 0, not -1.
  const int last = std::max(0, int(gifts.size()) - 1);
  Show(std::move(gifts), [verb](GuildGiftItem& cell, const Gift& gift) { cell.Show(gift, verb); },
       {.startIndex = last});
}
