/*
 * Fills the page of the player's own statistics from the battle report. BattleReportDataManager
 * picks the numbers for each list; the helpers here sort them or turn them into lines of text, and
 * the cells draw one entry each. Values of 0 are dimmed, in badges and lines alike.
 */
#include "battle/results/OwnStatistics.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/hud/combat/BattleStatLooks.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <iterator>

using namespace BATTLEPROP;
using PROTO_ARENA_LOGIC::TStat;
using Stats = BattleReportDataManager::Stats;

namespace {

constexpr engine::Color kShown{1, 1, 1, 1}, kNothing{1, 1, 1, 0.35f};

// Texts that replace the one of the badge. A statistic that isn't listed takes its text from
// BattleStatLook.
constexpr struct {
  EBattleStat stat;
  const char* text;
} kNames[] = {
    {EBattleStatPeiJianSunHuai, "EBattleStatBreakPartment"},
    {EBattleStatJQAtkOut, "EBattleStatJQAtkOut"},
    {EBattleStatJQHurt, "EBattleStatJQHurt"},
    {EBattleStatJPAtkOut, "EBattleStatJPAtkOut"},
    {EBattleStatJPHurt, "EBattleStatJPHurt"},
    {EBattleStatHPAtkOut, "EBattleStatHPAtkOut"},
    {EBattleStatHPHurt, "EBattleStatHPHurt"},
    {EBattleStatHJDAtkOut, "EBattleStatHJDAtkOut"},
    {EBattleStatHJDHurt, "EBattleStatHJDHurt"},
    {EBattleStatDDAtkOut, "EBattleStatDDAtkOut"},
    {EBattleStatDDHurt, "EBattleStatDDHurt"},
    {EBattleStatDLAtkOut, "EBattleStatDLAtkOut"},
    {EBattleStatDLHurt, "EBattleStatDLHurt"},
    {EBattleStatFireOut, "EBattleStatFireOut"},
    {EBattleStatFireHurt, "EBattleStatFireHurt"},
    {EBattleStatHJPAtkOut, "EBattleStatHJPAtkOut"},
    {EBattleStatHJPHurt, "EBattleStatHJPHurt"},
    {EBattleStatLDPAtkOut, "EBattleStatLDPAtkOut"},
    {EBattleStatLDPHurt, "EBattleStatLDPHurt"},
    {EBattleStatKillRazi, "EBattleStatKillRazi"},
    {EBattleStatKillHelicopter, "EBattleStatKillHelicopter"},
    {EBattleStatKillArmouredCar, "EBattleStatKillArmouredCar"},
    {EBattleStatKillHuoJianPaoChe, "EBattleStatKillHuoJianPaoChe"},
    {EBattleStatGunAtk, "EBattleStatGunAtk"},
    {EBattleStatCannonAtk, "EBattleStatCannonAtk"},
    {EBattleStatArtilleryAtk, "EBattleStatArtilleryAtk"},
    {EBattleStatRocketAtk, "EBattleStatRocketAtk"},
    {EBattleStatMissileAtk, "EBattleStatMissileAtk"},
    {EBattleStatMineAtk, "EBattleStatMineAtk"},
    {EBattleStatHJPAtk, "EBattleStatHJPAtk"},
    {EBattleStatLDPAtk, "EBattleStatLDPAtk"},
};

std::string NameOf(std::uint32_t stat) {
  const auto* found = std::ranges::find(kNames, EBattleStat(stat), [](const auto& name) { return name.stat; });
  return L(found == std::end(kNames) ? BattleStatLook::Of(stat).text : found->text);
}

// One line for each kind of kill, then one for each weapon, with its hits and shots.
std::vector<StatLine> KillAndWeaponLines(const Stats& stats) {
  // Depends on the order of the input: the first four entries are kills, and after them hits and
  // shots alternate.
  constexpr std::size_t kKills = 4;
  std::vector<StatLine> lines;
  for (std::size_t i = 0; i < stats.size(); ++i) {
    if (i < kKills) {
      lines.push_back({NameOf(stats[i].statID), std::to_string(stats[i].value), stats[i].value == 0});
    } else if (i + 1 < stats.size()) {
      // Takes two entries in one pass: `hits` is bound before ++i moves on to the shots, and the
      // loop then steps past both. With 8 entries, 4 and 5 form one line and 6 and 7 the next. A
      // last entry without a partner is left out by the condition above.
      const TStat &hits = stats[i], &shots = stats[++i];
      // The shots give the name and decide on dimming, so a weapon that was fired without a hit,
      // such as "0/12", stays bright.
      lines.push_back({NameOf(shots.statID), Format("{0}/{1}", hits.value, shots.value), shots.value == 0});
    }
  }
  return lines;
}
// One line for each weapon, and one for what no weapon did, such as rams, falls and abilities.
std::vector<StatLine> DamageLines(const Stats& stats, std::uint32_t total) {
  std::vector<StatLine> lines;
  const auto add = [&lines](std::string name, std::uint32_t value, const char* icon) {
    lines.push_back({std::move(name), std::to_string(value), value == 0, icon});
  };
  // Starts with the total and loses the damage of each weapon: 1000 with 600 and 300 leaves 100
  // for the last line.
  std::uint32_t other = total;
  for (const TStat& stat : stats) {
    add(NameOf(stat.statID), stat.value, BattleStatLook::Of(stat.statID).icon);
    // Subtracts no more than is left. If the weapons add up to more than the total, the rest is 0
    // instead of a huge unsigned number.
    other -= std::min(other, stat.value);
  }
  add(L("ID_BattleOtherDamage"), other, "damage.other");
  return lines;
}

// Values above 0 come first. Detonations and broken weapons are left out if there are none.
Stats SortedStats(Stats stats) {
  std::erase_if(stats, [](const TStat& stat) {
    const auto id = EBattleStat(stat.statID);
    return stat.value == 0 && (id == EBattleStatDetonation || id == EBattleStatBreakWeapon);
  });
  // Stable, so both groups keep the order of the report: 0, 5, 0, 3 becomes 5, 3, 0, 0.
  std::ranges::stable_partition(stats, [](const TStat& stat) { return stat.value > 0; });
  return stats;
}

}  // namespace

void MySelfIconItem::ReloadDatas(TStat stat) {
  const BattleStatLook& look = BattleStatLook::Of(stat.statID);
  UpdateSprite("IconSprite", look.icon);
  UpdateSprite("bgSprite", look.ground);
  UpdateLabel("NameLabel", NameOf(stat.statID));
  UpdateLabel("ValueLabel", std::to_string(stat.value));
  // Dims the whole badge through its container, not each widget in it.
  UpdateAlpha(Find<engine::Widget>("offset"), stat.value ? kShown.a : kNothing.a);
  // Only at the first showing, when they haven't played yet.
  constexpr int kAppears = 10;
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("offset"), kAppears, {.isReset = false, .includeInactive = true});
}

void OneofLabelItem::ReloadDatas(StatLine line) {
  const engine::Color ink = line.nothing ? kNothing : kShown;
  UISetters::UpdateLabel(Find<engine::Label>("NameLabel"), line.name, ink);
  UISetters::UpdateLabel(Find<engine::Label>("DameageValue"), line.value, ink);
  // Lines for kills and hits come without an icon. Hiding the sprite is enough then, and its
  // picture is left alone.
  UpdateActive("IconSprite", line.icon != nullptr);
  if (line.icon) UpdateSprite("IconSprite", line.icon);
}

void BattleOneSelfSatitstiscLogic::LoadResource() {
  need("InfoGrid", mDeeds);
  need("DamageView", mDamage);
  need("InformationView", mInformation);
  need("HarmedView", mHarmed);
}

// Without an own entry in the report, the lists and totals stay untouched.
void BattleOneSelfSatitstiscLogic::ReloadDatas() {
  const auto* own = Report().own;
  if (!own) return;
  // The same two totals go into the lists and the labels, so the line for other damage fits the
  // total shown with it.
  const std::uint32_t dealt = StatOf(*own, EBattleStatAtkOut), taken = StatOf(*own, EBattleStatTotalDamage);
  using Manager = BattleReportDataManager;
  mDeeds.Show(SortedStats(Manager::BattleShowTime(*own)), &MySelfIconItem::ReloadDatas);
  mDamage.Show(DamageLines(Manager::BattleDamage(*own), dealt), &OneofLabelItem::ReloadDatas);
  mInformation.Show(KillAndWeaponLines(Manager::BattleDataSatitstisc(*own)), &OneofLabelItem::ReloadDatas);
  mHarmed.Show(DamageLines(Manager::BattleTakeDamage(*own), taken), &OneofLabelItem::ReloadDatas);
  UpdateLabel("DamageTotal", std::to_string(dealt));
  UpdateLabel("InformationTotal", std::to_string(StatOf(*own, EBattleStatAtkKill)));
  UpdateLabel("HarmedTotal", std::to_string(taken));
}
