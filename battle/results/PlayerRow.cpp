/*
 * Fills the widgets of one player's row from a `PlayerFacts` record, addressing most of them
 * through `mNames`. The base version derives colours, texts, pictures and visibility from the
 * record and hands it on to `LooseCell` as its last step. The roster version runs the base first,
 * then reads `mTData` and the current `ArenaMatch` to override the grade and, in ranked battles,
 * to hide rank, level and VIP level. Its overrides would be lost if they came before the base
 * call.
 */
#include "battle/results/PlayerRow.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/state/ArenaMatch.h"
#include "engine/ui/markup.h"
#include "io/voice/VoiceSign.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <array>

namespace {

constexpr engine::Color kOwn = UICommonUtil::Rgb(0xFFBE5A), kDead = UICommonUtil::Rgb(0x969696);
constexpr engine::Color kIntact{1, 1, 1, 1}, kWreck{0.25f, 0.25f, 0.25f, 1};
constexpr int kSpriteFlag = 1;
// Indexed by `facts.mvp`. The empty entry at 0 stands for no award, so that 1 to 3 pick their
// picture without an offset.
constexpr const char* kMvp[] = {"", "report_mvp_t", "report_svp_t", "report_tvp_t"};

constexpr const char* kNoGrade = "Icon_Sports0";

// The icon of the player's ladder rank after the battle.
std::string GradeIcon(const PlayerFacts& facts) {
  // The sum is clamped while it is still signed: a score of 10 with a change of -17 gives 0, where
  // the cast alone would turn -7 into 4294967289.
  const auto score = std::uint32_t(std::max<std::int64_t>(facts.ladderScore + facts.ladderChange, 0));
  // Teams and single players are graded by different tables. In both, a score without a row falls
  // back to `kNoGrade`.
  if (facts.team) {
    const StdTeamSports* grade = UICommonUtil::GetTeamRank(score);
    return grade ? grade->icon : kNoGrade;
  }
  const StdSports* grade = UICommonUtil::GetRank(score);
  return grade ? grade->icon : kNoGrade;
}

}  // namespace

void PlayerRow::ReloadDatas(PlayerFacts facts) {
  // Death comes before ownership: the player's own row turns grey, too, once they are dead.
  const engine::Color ink = facts.dead ? kDead : facts.own ? kOwn : UICommonUtil::ColorDefault;
  UpdateLabel(mNames.name, facts.name, ink);
  UpdateLabel(mNames.place, std::to_string(facts.place), ink);
  UpdateLabel(mNames.guild, facts.guild, ink);
  UpdateLabel(mNames.kills, std::to_string(facts.kills), ink);
  UpdateLabel(mNames.damage, std::to_string(facts.damage), ink);
  UpdateLabel(mNames.deaths, std::to_string(facts.deaths), ink);
  UpdateLabel(mNames.assists, std::to_string(facts.assists), ink);
  UpdateLabel(mNames.score, std::to_string(facts.score), ink);
  UpdateLabel(mNames.level, Format(L("ID_Lv"), facts.rank), ink);
  UpdateLabel(mNames.teamNumber, std::to_string(facts.team));

  std::string score = std::to_string(facts.ladderScore);
  // A negative number brings its own sign, so only a gain needs a written plus: 1500 becomes "1500
  // +21" or "1500 -17", and a change of 0 adds nothing.
  if (facts.ladderChange > 0) score += engine::InColor(Format(" +{0}", facts.ladderChange), UICommonUtil::Ink("good"));
  if (facts.ladderChange < 0) score += engine::InColor(Format(" {0}", facts.ladderChange), UICommonUtil::Ink("bad"));
  UpdateLabel(mNames.ladderScore, score, ink);
  UpdateSprite(mNames.grade, GradeIcon(facts));
  for (const char* const part : {mNames.ladderScore, mNames.grade, "TiantifenLabel"}) UpdateActive(part, facts.scored);

  const StdVehicle* vehicle = GetMetaData<StdVehicle>(facts.vehicle);
  UpdateLabel(mNames.vehicle, vehicle ? LParsed(vehicle->name) : "--", ink);
  UpdateActive(mNames.vehicleIcon, vehicle != nullptr);
  // The icon's name comes from the table row, so an unknown vehicle gets "--" as its name and no
  // picture.
  if (vehicle) UpdateTexture(mNames.vehicleIcon, GamePathHelper::GetIconPath(vehicle->item_icon));
  // Set in both cases, because a row that is filled again would otherwise keep the dark tint of a
  // dead player.
  UpdateColor(Part<engine::Picture>(mNames.vehicleIcon), facts.dead ? kWreck : kIntact);
  VehicleSigns(RootObj).Show(facts.vehicle, int(facts.vehicleGrade));

  constexpr std::uint32_t kWithoutCountry = 16;
  UpdateSprite(mNames.flag,
               UICommonUtil::GetCountryFlagIcon(int(facts.country ? facts.country : kWithoutCountry), kSpriteFlag));
  UpdateSprite(mNames.vip, UICommonUtil::GetVipSprite(facts.vip));
  UpdateActive(mNames.vip, facts.vip > 0);
  UpdateTexture(mNames.rankIcon, UICommonUtil::MilitaryRankPicture(facts.rank));
  // The upper bound protects the array access below: with four entries, 1 to 3 pass, while 0 and
  // anything from 4 up hide the picture.
  const bool best = facts.mvp > 0 && facts.mvp < std::size(kMvp);
  UpdateActive(mNames.mvp, best);
  if (best) UpdateTexture(mNames.mvp, GamePathHelper::GetVehicleTexturePath(kMvp[facts.mvp]));

  VoiceSign::Follow(RootObj, ReadNumber<std::uint32_t>(facts.roleId).value_or(0));  // battles name no other number
  TitleHeadControl(RootObj).ReloadTitleHeadData(facts.titles);
  // The line shared by guild and title stays visible as long as one of the two exists.
  UpdateActive("GuildAndTitle",
               !facts.guild.empty() || TitleHeadControl::OfKind(facts.titles, PROTO_TITLE::eTitleType_Title));
  UpdateActive(mNames.own, facts.own);
  UpdateActive(mNames.team, facts.team != 0);
  UpdateActive(mNames.friends, facts.ownCamp);
  UpdateActive(mNames.enemies, !facts.ownCamp);
  const char* ready = facts.ownCamp ? "loading_zhunbei2" : "loading_zhunbei3";
  UpdateSprite(mNames.ready, facts.loaded < 100 ? "loading_zhunbei1" : ready);
  // Has to stay last: the record is moved away here, and the lines above still read it.
  LooseCell::ReloadDatas(std::move(facts));
}

// In ranked battles the players' grades stand in place of their rank, level and VIP level. Normal battles and test
// drives show none, all others both.
void RosterRow::ReloadDatas(PlayerFacts facts) {
  PlayerRow::ReloadDatas(std::move(facts));
  const ArenaMatch& match = ArenaMatch::Ins();
  const bool ranked =
      match.MatchMode == EMatchMode::EMatchModeLadder || match.BattleMode == EBattleMode::EBattleModeMultiFlag;
  using enum EBattleMode;
  // A ladder match in normal mode is both ranked and plain. Ranked wins below, so its grades are
  // seen.
  const bool plain = std::ranges::count(std::array{EBattleModeNormal, EBattleModeCenterFlag, EBattleModeKillCount,
                                                   EBattleModeTestDrive},
                                        match.BattleMode) > 0;
  // Replaces the visibility that the base took from `facts.scored`.
  UpdateActive(mNames.grade, ranked || !plain);
  // Before the result, scores count in the ladder for single players. Who can't fight there yet sees no grades.
  constexpr auto kLadder = std::int32_t(FunctionType::HighLadderBattle);
  const bool graded = FunctionUnlockManager::QueryFunctionUnlockState(kLadder) &&
                      FunctionUnlockManager::FunctionSatisfyUnlockLevel(kLadder, mTData.rank);
  // The base has already set an icon that counts the battle's change and the team's rank. This one
  // replaces it and uses the bare score.
  const StdSports* grade = graded ? UICommonUtil::GetRank(std::uint32_t(mTData.ladderScore)) : nullptr;
  UpdateSprite(mNames.grade, grade ? grade->icon : kNoGrade);
  UpdateActive("NoRank", ranked);
  if (ranked)
    for (const char* name : {mNames.rankIcon, mNames.level, mNames.vip}) UpdateActive(name, false);
}
