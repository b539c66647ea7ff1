/*
 * Finds the first condition that keeps the player from a shop or its goods and puts it into words.
 * The rules walk through the conditions and call back with each one; Meets compares it with the
 * player's current state, and TextOf describes it if it fails. An empty text means that nothing is
 * locked, so callers test the text instead of a flag.
 */
#include "state/economy/shop/ShopLocks.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "rules/economy/ShopConditions.h"
#include "state/activities/pass/BattlePassManager.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/vip/VipDatas.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/rows_ranking.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

namespace {

bool Meets(ShopCondition condition, std::int32_t parameter) {
  switch (condition) {
    // The std::cmp functions compare by value even if one side is unsigned, so a negative
    // parameter counts as met instead of turning into a huge number.
    case ShopCondition::MilitaryRank: return std::cmp_greater_equal(GlobalDatas::Datas().Militaryrank(), parameter);
    case ShopCondition::Vip: return std::cmp_greater_equal(VipDatas::Ins().GetVipLv(), parameter);
    case ShopCondition::GuildLevel: return std::cmp_greater_equal(LegionDataMod::Ins().Level(), parameter);
    case ShopCondition::Ladder: return SeasonDataManager::Ins().HeldGrade(SeasonDataManager::Alone) >= parameter;
    case ShopCondition::BattlePass:
      return std::cmp_greater_equal(BattlePassManager::Of(PassKind::Battle).BattlePassLevel, parameter);
    case ShopCondition::MonthCards:
      if (parameter <= 0) return true;  // switched off
      // Here the parameter is only a switch: 1 and 5 ask for the same.
      return CardDatas::Ins().bothCardStatus != PROTO_CARD::ECARDTYPE_Cant;
    default: return true;  // unknown conditions don't count
  }
}
std::string TextOf(ShopCondition condition, std::int32_t parameter) {
  switch (condition) {
    case ShopCondition::MilitaryRank: return Format(L("ID_Shop_ErrorMilitaryrankLv"), parameter);
    case ShopCondition::Vip: return Format(L("ID_VipNeeds"), parameter);
    case ShopCondition::GuildLevel: return Format(L("ID_Shop_ErrorGuildLv"), parameter);
    case ShopCondition::Ladder:
      if (const auto* grade = GetMetaData<StdSports>(parameter)) return Format(L("ID_Shop_ErrorGrade"), L(grade->name));
      // A grade without a row has no name to show, so the general text has to do.
      break;
    case ShopCondition::BattlePass: return Format(L("ID_Shop_ErrorPass"), parameter);
    case ShopCondition::MonthCards: return L("ID_Shop_ErrorCards");
    default: break;
  }
  return L("ID_Shop_ErrorLater");
}

// Remembers the first condition that the player doesn't meet.
auto WritesInto(std::string& locked) {
  // Holds a reference to the caller's string, so the function mustn't outlive it.
  return [&locked](ShopCondition condition, std::int32_t parameter) {
    if (Meets(condition, parameter)) return true;
    // Each failure overwrites the text. The first one remains only because false tells the caller
    // to stop.
    locked = TextOf(condition, parameter);
    return false;
  };
}

}  // namespace

std::string ShopLocks::Of(std::uint32_t shop) {
  std::string locked;
  const bool open = MeetsShop(shop, WritesInto(locked));
  // A shop can be closed without a condition having failed. It then gets the general text, since
  // an empty one would mean open.
  return open || !locked.empty() ? locked : L("ID_Shop_ErrorLater");
}

std::string ShopLocks::Of(const StdShopCommonItem& goods) {
  std::string locked = Of(std::uint32_t(goods.shopID));
  // The goods' own conditions are asked only if the shop is open, so the shop's text has priority.
  if (locked.empty()) MeetsAll(goods, WritesInto(locked));
  return locked;
}

std::string ShopLocks::Sentence(const std::string& lock) {
  return lock.empty() ? "" : Format(L("ID_Shop_NotYet"), lock);
}
