#include "battle/results/pvp/Awards.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "core/util/Text.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Currency.h"
#include "rules/battle/BattleRewards.h"
#include "rules/economy/Prices.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"

#include <cmath>

using namespace PROTO_ITEMPACK;

namespace {

constexpr double kEffect = 0.5;  // s; delay of the effect for the best players
// Until this rank our server gives the next one after each battle, whatever the experience (GuideFeature.cpp).
constexpr std::uint32_t kCountsFrom = 4;

std::string Times(float multiplier) { return "x" + GameUtil::Localized(Format("{0:0.##}", multiplier)); }

// If nothing was won, the report doesn't contain the currency.
BattleOtherAward::Reward Of(const proto::One<BattleOtherAward::Reward>& reward, CurrencyType usual) {
  BattleOtherAward::Reward named = *reward;
  if (!named.currencyType) named.currencyType = std::uint32_t(usual);
  return named;
}

BattleOtherAward::Reward MoneyOf(const PROTO_ARENA_LOGIC::TRoleReport& own) {
  const bool defence =
      EMatchMode(BattleReportDataManager::Ins().ArenaReportData->matchMode) == EMatchMode::EMatchModePVPDefend;
  // it pays in blueprint parts
  return defence ? Of(own.meterial, CurrencyType_BluePrint) : Of(own.gold, CurrencyType_Silver);
}

// Ranked battles also pay in honour, which is shown among the items.
PROTO_ARENA_LOGIC::TRoleReport WithHonour(PROTO_ARENA_LOGIC::TRoleReport own) {
  if (own.incRankMoney > 0)
    own.itemRewards.push_back({.itemId = MoneyItem(CurrencyType_Honor), .count = std::uint32_t(own.incRankMoney)});
  return own;
}

// What has increased the honour, which includes it: "20 x1.5"; if it was the vehicle: "Vehicle x0.5".
ItemRemark HonourRemark(const PROTO_ARENA_LOGIC::TRoleReport& own) {
  const float times = own.rankMoneyBL;
  if (own.incRankMoney < 1 || times <= 1) return {};
  const auto remark = [](const auto& what, float factor) { return Format("{0} {1}", what, Times(factor)); };
  return {MoneyItem(CurrencyType_Honor), own.vehicleRankMoney
                                             ? remark(L("ID_VehicleExtraReward"), times - 1)
                                             : remark(std::lround(float(own.incRankMoney) / times), times)};
}

}  // namespace

// ---- BattleOtherAward: money or experience

void BonusLine::ReloadDatas(PROTO_ARENA_LOGIC::TBonus bonus) {
  UpdateLabel("BonusLabel", L(bonus.name));
  UpdateLabel("BonusValue", std::to_string(bonus.amount));
}

void BattleOtherAward::Line(std::string_view name, std::uint32_t amount) {
  UpdateLabel(std::string(name) + "Value", std::to_string(amount));
  UpdateActive(name, amount > 0);
}

void BattleOtherAward::ReloadDatas(Reward reward) {
  const int currency = int(reward.currencyType);
  if (const std::string sprite = UICommonUtil::GetCurrencySpriteName(currency, false); !sprite.empty())
    UpdateSprite("AwardIconSprite", sprite);
  const float times = isMultiplied ? reward.beilv : std::trunc(reward.beilv);
  if (isMultiplied) reward.beilv = 1;
  const std::int64_t total = TotalOf(reward);
  UpdateLabel("TotalLabel", UICommonUtil::NameOfMoney(currency));
  UpdateLabel("TotalValue", std::to_string(total));
  Line("Base", reward.base);
  Line("Best", reward.mvp);
  Line("Month", reward.vip);
  Line("Other", std::uint32_t(std::max<std::int64_t>(0, reward.stat - NamedPartsOf(reward))));
  const bool more = times > 1 && total > 0;
  UpdateActive("VehicleReward", more && reward.vehicleReward);
  UpdateLabel("VehicleRewardValue",
              isMultiplied ? Times(times - 1) : std::to_string(std::int64_t(reward.base) * std::int64_t(times - 1)));
  UpdateActive("BaseTimes", more && !reward.vehicleReward);
  UpdateLabel("BaseTimes", Times(times));
  mBonuses.Show(std::vector(reward.bonus.begin(), reward.bonus.end()), &BonusLine::ReloadDatas);
}

// ---- BattleNormalModeBattleLogic

void BattleNormalModeBattleLogic::LoadResource() {
  need("VehicleInfo", mVehicle, kOwnVehicle);
  need("CenterObj", mExpBar);
  need("GoldAward", mMoney);
  need("ExpAward", mExp);
  need("ItemView", mItems);
}

void BattleNormalModeBattleLogic::ReloadDatas() {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  const auto* own = reports.MySelfReprot();
  if (!own) return;
  PlayerFacts facts = PlayerFacts::Of(*own, 0, own->camp);
  facts.own = false;  // no highlight, since there are no other players here
  mVehicle->ReloadDatas(std::move(facts));
  mMoney->ReloadDatas(MoneyOf(*own));
  mExp->ReloadDatas(Of(own->exp, CurrencyType_Exp));

  mFirst = std::exchange(mSeen, reports.ArenaReportData->battleID) != reports.ArenaReportData->battleID;
  const std::string nothing = mItems.Show(WithHonour(*own), !mFirst, HonourRemark(*own));
  UpdateActive("NoAward", !nothing.empty());
  UpdateLabel("NoAward", nothing);
  // The items come after the bar. Until then signs promise them, or players would leave without knowing.
  const auto places = Find<engine::Node>("Awaited")->Children();
  for (int i = 0; i < int(places.size()); ++i) UpdateActive(places[std::size_t(i)], i < mItems.Count());
  UpdateActive("Awaited", mFirst);
  ShowGain(GainOf(*own), {*this, [this] {
                            UpdateActive("Awaited", false);
                            mItems.Begin();
                          }});
  constexpr const char* kEffects[] = {nullptr, "MvpEffect", "SvpEffect", "TvpEffect"};
  if (own->mvp == 0 || own->mvp >= std::size(kEffects)) return;
  After(kEffect, [this, effect = kEffects[own->mvp]] { UIHelper::PlayParitcle(Find<engine::Node>(effect), true); });
}

void BattleNormalModeBattleLogic::ShowGain(const Gain& gain, VoidFunctionCallback finished) {
  UpdateActive("CenterObj", !gain.runs.empty());
  if (mFirst)
    mExpBar->Start(gain.runs, gain.amount, std::move(finished));
  else
    mExpBar->ShowEnd(gain.runs, gain.amount);
}

BattleNormalModeBattleLogic::Gain BattleNormalModeBattleLogic::GainOf(const Report& own) const {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  const auto gain = std::uint32_t(TotalOf(*own.exp));
  const RankProgress now{GlobalDatas::Datas().Militaryrank(), std::uint32_t(GlobalDatas::Datas().Exp)};
  // After a restart, the lobby server sends the report of a battle that this game has never entered. And from a result
  // players can go and watch a friend's battle.
  const RankProgress before = reports.IsOfLastBattle() && reports.mArenaBeforeMiliRank
                                  ? RankProgress{reports.mArenaBeforeMiliRank, reports.mArenaBeforeExp}
                                  : RankBefore(now, gain);
  std::vector<ExpAniEvent> runs = MilitaryRankRuns(before.rank, before.experience, gain);
  // The bar would end below the rank that the player has been given.
  if (before.rank < kCountsFrom && !runs.empty() && runs.back().end < 1 && now.rank >= before.rank + runs.size())
    runs = MilitaryRankRuns(before.rank, before.experience, ExperienceBetween(before, now));
  return {std::move(runs), gain};
}

void BattleRankModeAwardLogic::LoadResource() {
  BattleNormalModeBattleLogic::LoadResource();
  for (const auto& award : {mMoney, mExp}) award->isMultiplied = true;
}

// Also shows how many ladder battles the player has won, including this one. If the report doesn't say what the score
// was, that comes with the same summary.
void BattleRankModeAwardLogic::ReloadDatas() {
  BattleNormalModeBattleLogic::ReloadDatas();
  const auto show = [this](const OtherRoleInfo& self) {
    UpdateActive("RankTimes", true);
    UpdateLabel("RankTimes", Format(L("ID_LadderRecord"), self.about.rank_win, self.about.rank_count));
    const Report* own = BattleReportDataManager::Ins().MySelfReprot();
    if (!own || own->rankScore > 0) return;
    const std::int64_t now = own->teamMatch ? self.about.rank_team : self.LadderScore();
    ShowGain({LadderRuns(now - own->incRankScore, own->incRankScore, own->teamMatch != 0), own->incRankScore});
  };
  OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid, {*this, show}, true, false);
}

BattleNormalModeBattleLogic::Gain BattleRankModeAwardLogic::GainOf(const Report& own) const {
  if (own.rankScore <= 0) return {};
  return {LadderRuns(own.rankScore, own.incRankScore, own.teamMatch != 0), own.incRankScore};
}

void BattleNormalModeBattleLogic::HideUI() {
  mExpBar->Clear();
  mItems.Hide();
  Screen::HideUI();
}

void BattleNormalModeBattleLogic::OnUpdate(float seconds) {
  mExpBar->Update(seconds);
  mItems.Update(seconds);
}
