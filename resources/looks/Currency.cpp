/*
 * Turns the number of a currency into the sprite and the localised name that screens show, from
 * one constant table. Both lookups in it go through LookOf, so a currency without a row behaves
 * like one whose texts are all empty. NameOfMoney adds a second source, the item that stands for
 * the currency, while GetMoneyName leaves this table aside and reads a row of StdMoney.
 */
#include "resources/looks/Currency.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Items.h"
#include "rules/economy/Prices.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string_view>

namespace UICommonUtil {
namespace {

using namespace PROTO_ITEMPACK;

// LookOf compares `type`, so the order of the rows is free; if a type stood here twice, the first
// row would win. `name` is a key for L, not a text to show.
constexpr struct CurrencyLook {
  int type;
  std::string_view sprite, highlighted;  // `highlighted` only if it differs
  std::string_view name;
} kCurrencies[] = {
    {CurrencyType_Gold, "UI_Public_jintiao1", "UI_Public_jintiao2", "ID_Gold"},
    {CurrencyType_Silver, "UI_Public_chaopiao1", "UI_Public_chaopiao2", "ID_Silver"},
    {CurrencyType_Medals, "UI_Public_jungongzhang1", "UI_Public_jungongzhang2", "ID_Medals"},
    {CurrencyType_MilitaryExploit, "UI_Public_jungong", "", "ID_MilitaryExploit"},
    {CurrencyType_Original, "UI_Public_yuanjian", "", "ID_Original"},
    {CurrencyType_Honor, "UI_Public_rongyu", "", "ID_Honor"},
    {CurrencyType_SkillPoint, "UI_Public_jingjidian", "", "ID_SkillPoint"},
    {CurrencyType_Exp, "UI_Public_jingyan", "", "ID_Exp"},
    {CurrencyType_VipExp, "", "", "ID_VipExp"},
    {CurrencyType_ArmyMoney, "UI_Public_jiangzhang", "", ""},
    {CurrencyType_CampManeuver, "UI_Public_camp", "", ""},
    {CurrencyType_Racing, "UI_Public_jingsu", "", ""},
    {CurrencyType_BattlePass, "UI_Public_zhanlinbi2", "UI_Public_zhanlinbi1", ""},
    {CurrencyType_ArmySkill, "UI_Public_juntuankeji2", "UI_Public_juntuankeji1", ""},
    {CurrencyType_ClimbTower, "UI_Public_shilian", "", ""},
    {CurrencyType_Richman, "UI_Public_maoxian", "", ""},
    {CurrencyType_Gashapon, "UI_Public_nd3", "UI_Public_nd4", ""},
    {CurrencyType_BluePrint, "UI_Public_ltyuanjian1", "UI_Public_ltyuanjia2", ""},
    {CurrencyType_CareerMoney, "UI_Public_shengyabi2", "UI_Public_shengyabi1", ""},
    {CurrencyType_Paint, "UI_Public_tuliao2", "UI_Public_tuliao1", ""},
    {CurrencyType_ArmyBattle, "UI_Public_juntuanjifen", "", ""},
    {CurrencyType_CommandRoom, "UI_Public_jingmi", "", ""},
    {CurrencyType_BlackGold, "UI_Public_heijin2", "UI_Public_heijin1", "ID_BlackGold"},
    {CurrencyType_ActivityPoints, "UI_Public_huoyue", "", ""},
    {CurrencyType_Exploit, "UI_Public_shengwang", "", ""},
    {CurrencyType_CommanderPoint, "UI_Public_juntuanjifen", "", ""},
};

// Returns a copy, so that an unknown currency can yield a row of empty texts and callers need no
// check for null.
constexpr CurrencyLook LookOf(int currency) {
  const auto* look = std::ranges::find(kCurrencies, currency, &CurrencyLook::type);
  return look == std::end(kCurrencies) ? CurrencyLook{} : *look;
}

}  // namespace

std::string GetCurrencySpriteName(int currency, bool highlighted) {
  const CurrencyLook look = LookOf(currency);
  // CurrencyType_Gold highlighted gives "UI_Public_jintiao2"; CurrencyType_Honor has no second
  // sprite and gives "UI_Public_rongyu" either way.
  return std::string(highlighted && !look.highlighted.empty() ? look.highlighted : look.sprite);
}

std::string GetCurrencyName(int currency) {
  const std::string_view name = LookOf(currency).name;
  return name.empty() ? "" : L(name);
}

std::string NameOfMoney(int currency) {
  const std::string name = GetCurrencyName(currency);
  // CurrencyType_Racing, for instance, has an empty name above, so the text comes from its row in
  // StdItem.
  return name.empty() ? GetItemName(MoneyItem(std::uint32_t(currency))) : name;
}

std::string GetMoneyName(int money) {
  const StdMoney* row = GetMetaData<StdMoney>(money);
  return row ? L(row->moneyname) : "";
}

}  // namespace UICommonUtil
