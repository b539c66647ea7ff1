/*
 * Decides which columns a leaderboard has and how wide they are, turns a player's summary or a
 * guild's data into text, and draws one such column in a cell. `CreateRankColumn` and `RankFacts`
 * both start from the board's table row as `AllColumns` reads it, the first for tables, the second
 * for cards. `RankColumnCell::Show` then takes one of these columns with the entry, the summary
 * and perhaps the guild: the deciding value is formatted from the entry's score, other text comes
 * from `GetData`, and pictures and rewards are added last. Those last two steps read the column
 * from `mTData`, so `Show` has to store it first.
 */
#include "widgets/rankings/RankColumns.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "engine/ui/arrange.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Players.h"
#include "rules/activities/RankPrize.h"
#include "rules/economy/Prices.h"
#include "state/social/people/PersonName.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

using PROTO_ROLEABSTRACT::stRoleAbstract;

std::string Percent(float rate) { return GameUtil::Localized(rate) + "%"; }

// Columns that show a number of the player's summary.
constexpr struct {
  // `GetData` searches this list for the column and prints the member beside it, so one more plain
  // number needs only one more line. The member has to be a `std::uint32_t`.
  ERankDataType data;
  std::uint32_t stRoleAbstract::* value;
} kNumbers[] = {
    {ERankDataType::HighLadderScore, &stRoleAbstract::rank},
    {ERankDataType::FightTotalNum, &stRoleAbstract::battle_count},
    {ERankDataType::NormalModeNum, &stRoleAbstract::common_count},
    {ERankDataType::HighLadderNum, &stRoleAbstract::rank_count},
    {ERankDataType::KillNum, &stRoleAbstract::atk_kill},
    {ERankDataType::HighestDamage, &stRoleAbstract::max_atk_out},
    {ERankDataType::BestTotalNum, &stRoleAbstract::mvp_count},
    {ERankDataType::HighLadderBest, &stRoleAbstract::mvp_rank},
    {ERankDataType::RaziBest, &stRoleAbstract::razi_mvp},
    {ERankDataType::VavovaBest, &stRoleAbstract::vavova_mvp},
    {ERankDataType::HelicopterBest, &stRoleAbstract::helicopter_mvp},
    {ERankDataType::RaiseSum, &stRoleAbstract::raise_money},
    {ERankDataType::IndividualTotalScore, &stRoleAbstract::season_total},
    {ERankDataType::IndividualSportsScore, &stRoleAbstract::season_score},
    {ERankDataType::WinTotalCount, &stRoleAbstract::win_count},
    {ERankDataType::FaileTotalCount, &stRoleAbstract::lose_count},
    {ERankDataType::BeKillTotalCout, &stRoleAbstract::die_count},
    {ERankDataType::AvgKill, &stRoleAbstract::average_kill},
    {ERankDataType::AvgDamage, &stRoleAbstract::average_out},
    {ERankDataType::CampIntegral, &stRoleAbstract::camp_score},
};

// Columns that format their text.
constexpr struct {
  ERankDataType data;
  // A plain function pointer: the lambdas below can't capture, so a text that depends on the board
  // or the guild can't be made here and belongs in `GetData` itself.
  std::string (*text)(const OtherRoleInfo& who);
} kTexts[] = {
    {ERankDataType::PlayerName, PersonName},
    {ERankDataType::Level, [](const OtherRoleInfo& who) { return std::to_string(who.about.Level); }},
    {ERankDataType::TotalWinRate, [](const OtherRoleInfo& who) { return Percent(who.GetRate(who.about.rate_total)); }},
    {ERankDataType::NormalModeWinRate,
     [](const OtherRoleInfo& who) { return Percent(who.GetRate(who.about.rate_common)); }},
    {ERankDataType::HighLadderWinRate,
     [](const OtherRoleInfo& who) { return Percent(who.GetRate(who.about.rate_rank)); }},
    {ERankDataType::BeGoodAtVehicle,
     [](const OtherRoleInfo& who) {
       // Those who have never been the MVP are best in the vehicle that they drive most.
       const std::uint32_t best = who.about.vehicle_mvp_id ? who.about.vehicle_mvp_id : who.about.vehicle_use;
       // `best` may be an id without a row in the vehicle table, which reads the same as having no
       // vehicle.
       const auto* vehicle = GetMetaData<StdVehicle>(best);
       return vehicle ? L(vehicle->name) : L("ID_Rank_Null");
     }},
    {ERankDataType::FleetName,
     [](const OtherRoleInfo& who) {
       return who.about.army_name.empty() ? L("ID_Rank_Null") : std::string(who.about.army_name);
     }},
    {ERankDataType::HitRate, [](const OtherRoleInfo& who) { return Percent(who.atk_hit_rate()); }},
    {ERankDataType::FleetMasterName, [](const OtherRoleInfo& who) { return std::string(who.about.RoleName); }},
};

// The boards of the ladders show the grade in their own ladder.
bool ShowsTeamGrade(std::uint32_t board, const OtherRoleInfo& who) {
  // The name in `GetData` and the picture in `TierPicture` both ask here, so they can't show
  // grades of different ladders. On a board such as `WinRate`, somebody better in the team ladder
  // is shown with the team grade; on `SingleLadder` the same player gets the single one.
  return board == BoardId::TeamLadder || (board != BoardId::SingleLadder && who.IsBetterInTeam());
}

// What decides the place. Who has none yet keeps half of the last season's ladder score, and has no rate that counts.
std::string RankedValueOf(std::uint32_t board, const RankBoard::Entry& entry, const OtherRoleInfo& who) {
  // Only an entry with neither place nor score counts as unranked. One with a score of 1500 but no
  // place goes on to `GetValue` like a listed one. Unranked entries of boards not named here do so
  // too, with a score of 0.
  if (!entry.place && !entry.score) {
    if (board == BoardId::WinRate) return L("ID_Rank_Null");
    if (board == BoardId::TeamLadder) return std::to_string(who.about.rank_team);
    if (board == BoardId::SingleLadder || board == BoardId::Ladder) return std::to_string(who.LadderScore());
  }
  return RankUIHelper::GetValue(board, entry.score);
}

engine::Color InkOfPlace(std::uint32_t place) {
  constexpr engine::Color kFirst[] = {{1, 1, 0}, {1, 180 / 255.f, 0}, {1, 100 / 255.f, 0}};
  constexpr engine::Color kOthers{190 / 255.f, 195 / 255.f, 200 / 255.f};
  // The lower bound matters as much as the upper one: place 0 means not listed, and 0 - 1 would
  // wrap round to a huge index. Place 3 takes `kFirst[2]`, place 4 the common colour.
  return place >= 1 && place <= std::size(kFirst) ? kFirst[place - 1] : kOthers;
}

std::vector<RankColumn> AllColumns(const StdRank& board) {
  std::vector<RankColumn> all;
  // In each pair the id holds the width in percent and the count holds the kind of column, so the
  // first pair without a width ends the list. `reorder_label` counts from 1: with 3, the third
  // pair is marked as ranked, because `all` holds two columns while that one is built.
  for (const ItemCount& one : ReadPairs(board, "label{}_lenth", "label{}_data1", PairRule::StopAtEmptyId))
    all.push_back({ERankDataType(one.count), float(one.id), std::cmp_equal(all.size() + 1, board.reorder_label)});
  // These widths add up to 100, and the guild's points decide the place.
  if (all.empty())  // other publishers' contests
    all = {{ERankDataType::Rank, 12},
           {ERankDataType::PlayerName, 30},
           {ERankDataType::FleetName, 28},
           {ERankDataType::VipLv, 12},
           {ERankDataType::FleetIntegral, 18, true}};
  return all;
}

// The narrowest column in which its usual content and its heading can be read, in units.
float LeastWidth(ERankDataType data) {
  switch (data) {
    case ERankDataType::PlayerName:
    case ERankDataType::FleetMasterName: return 140;
    case ERankDataType::DanRrading: return 132;
    case ERankDataType::FleetName:
    case ERankDataType::BeGoodAtVehicle:
    case ERankDataType::Reward: return 110;
    case ERankDataType::WinTotalCount: return 112;
    case ERankDataType::RaceTime: return 92;
    case ERankDataType::Country:
    case ERankDataType::FleetMasterFlag:
    case ERankDataType::VipLv:
    case ERankDataType::Camp: return 56;
    default: return 74;
  }
}

}  // namespace

// Widths start as shares of the table and end in units that fill it. Take 400 units for a place of
// 10 and a name of 90 percent: they get 40 and 360, but need 74 and 140. The name has 220 more
// than it needs, while only 400 - 214 = 186 units are left once both needs are met. So `shared` is
// 186 / 220, and the columns end at 74 and 326, again 400 together.
std::vector<RankColumn> CreateRankColumn(const StdRank& board, float width) {
  std::vector<RankColumn> all = AllColumns(board);
  float percent = 0, least = 0, spare = 0;
  for (const RankColumn& column : all) {
    percent += column.width;
    least += LeastWidth(column.data);
  }
  for (RankColumn& column : all) {
    // Dividing by the sum means that the table's percentages needn't add up to 100. The lower
    // limit of 1 keeps a board whose widths are all zero from dividing by zero.
    column.width *= width / std::max(percent, 1.0f);
    spare += std::max(0.0f, column.width - LeastWidth(column.data));
  }
  // Columns that would be too narrow take what they need from the others.
  const float shared = std::max(0.0f, width - least) / std::max(spare, 1.0f);
  // Below 1 only when even the least widths don't fit. `shared` is 0 then, so each column gets the
  // same fraction of its need: with 107 units for needs of 74 and 140, they become 37 and 70.
  const float squeezed = std::min(1.0f, width / std::max(least, 1.0f));
  for (RankColumn& column : all) {
    const float need = LeastWidth(column.data);
    column.width = need * squeezed + std::max(0.0f, column.width - need) * shared;
  }
  return all;
}

// Fixed facts come first, then the one that decides the place is taken out, and free places are
// filled from the board's own columns in their order. If a guild board ranks by `FleetLevel`, for
// example, `ActiveValue` and `FleetPersonNum` remain, and one further column of the table can
// follow.
std::vector<RankColumn> RankFacts(const StdRank& board) {
  // Table columns that don't become facts. The list holds back only what the table would add, not
  // the fixed facts below.
  constexpr ERankDataType kKnown[] = {
      ERankDataType::Rank,  ERankDataType::PlayerName, ERankDataType::FleetName,       ERankDataType::Country,
      ERankDataType::Level, ERankDataType::DanRrading, ERankDataType::FleetMasterFlag, ERankDataType::FleetMasterName};
  constexpr std::size_t kMost = 3;
  // What these boards show there, even if their tables have no room for it.
  std::vector<ERankDataType> facts;
  const auto id = std::uint32_t(board.id);
  if (RankBoards::IsOfLadder(id))
    facts = {ERankDataType::HighLadderNum, ERankDataType::HighLadderWinRate, ERankDataType::HighLadderBest};
  else if (id == BoardId::Guilds)
    facts = {ERankDataType::FleetLevel, ERankDataType::ActiveValue, ERankDataType::FleetPersonNum};
  else if (id == BoardId::BestOfBattle)
    facts = {ERankDataType::BeGoodAtVehicle};
  const std::vector<RankColumn> all = AllColumns(board);
  // `RankRow` writes the deciding value into a label of its own, so as a fact it would stand on
  // the card twice.
  for (const RankColumn& one : all)
    if (one.ranked) std::erase(facts, one.data);
  for (const RankColumn& one : all)
    if (!one.ranked && !std::ranges::count(kKnown, one.data) && !std::ranges::count(facts, one.data) &&
        facts.size() < kMost)
      facts.push_back(one.data);
  std::vector<RankColumn> columns;
  // Only the kind is set. The width of 0 makes `SetWidth` leave the layout's width alone, and as
  // `ranked` stays false, the text of a player's fact comes from `GetData` instead of the entry's
  // score.
  for (const ERankDataType fact : facts) columns.push_back({.data = fact});
  return columns;
}

// The text's key contains the enumerator's number, so the value 7 reads "ID_Rank_Label7".
// Renumbering `ERankDataType` would put other headings over the columns.
std::string RankUIHelper::GetTitle(ERankDataType data) { return L(Format("ID_Rank_Label{0}", int(data))); }

std::string RankUIHelper::GetData(std::uint32_t board, ERankDataType data, const OtherRoleInfo& who,
                                  const PROTO_ARMY_FRAME::TArmyInfo* guild) {
  // For a guild `who` is its leader. These four kinds are answered by the guild; the others fall
  // through to the leader's summary, which is how `FleetMasterName` gets its text.
  if (guild) switch (data) {
      case ERankDataType::FleetName: return guild->Name;
      case ERankDataType::FleetLevel: return std::to_string(guild->Level);
      case ERankDataType::FleetPersonNum:
        // Without a known maximum, 12 members read "12" and not "12/0".
        return guild->MemberMax ? Format("{0}/{1}", guild->Member, guild->MemberMax) : std::to_string(guild->Member);
      case ERankDataType::ActiveValue: return std::to_string(guild->Exp);
      default: break;
    }
  // Handled ahead of the lists because the choice between the ladders needs the board, which their
  // entries don't receive.
  if (data == ERankDataType::DanRrading) {
    if (!who.HasLadder()) return "–";
    return ShowsTeamGrade(board, who) ? who.rank_TeamSportName() : who.rank_SportName();
  }
  for (const auto& [kind, value] : kNumbers)
    if (kind == data) return std::to_string(who.about.*value);
  for (const auto& [kind, text] : kTexts)
    if (kind == data) return text(who);
  // Kinds in neither list, such as `Reward` or `VipLv`, have no text; the cell shows them by other
  // means.
  return {};
}

// The same raw number means something else on each of these boards: a rate for `WinRate`, a time
// for `Races`, where 0 stays blank, and for `Tower` the id of a row whose name is shown. On the
// remaining boards it is printed as it is.
std::string RankUIHelper::GetValue(std::uint32_t board, std::uint32_t value) {
  if (board == BoardId::WinRate) return Percent(OtherRoleInfo::GetRate(value));
  if (board == BoardId::Races) return value ? GameUtil::FormatTtimeToRaceString(value) : "";
  if (board == BoardId::Tower) {
    const auto* floor = GetMetaData<StdClimbingTower>(value);
    return floor ? L(floor->CheckpointName) : L("ID_Rank_Null");
  }
  return std::to_string(value);
}

std::string RankUIHelper::TierPicture(std::uint32_t board, const OtherRoleInfo& who) {
  return GamePathHelper::GetIconPath(ShowsTeamGrade(board, who) ? who.rank_TeamSportIcon() : who.rank_SportIcon());
}

// ---- RankColumnCell: one column of a row

class RankColumnCell::Amount : public Cell<ItemCount> {
public:
  using Cell<ItemCount>::Cell;
  void ReloadDatas(ItemCount one) override {
    const auto* row = GetMetaData<StdItem>(one.id);
    // An item without a row leaves the cell as it was, including what it showed before.
    if (!row) return;
    // 0 stands for an ordinary item. One of the two icons is switched off each time, since a
    // reused cell may have shown the other kind.
    const std::uint32_t money = CurrencyOf(row);
    UpdateActive("CurrencyIcon", money != 0);
    UpdateActive("ItemIcon", !money);
    if (money)
      UpdateSprite("CurrencyIcon", UICommonUtil::GetCurrencySpriteName(int(money), false));
    else
      UpdateTexture("ItemIcon", GamePathHelper::GetIconPath(row->item_icon));
    UpdateLabel("CurrencyValue", std::to_string(one.count));
  }
};

void RankColumnCell::LoadUI() {
  // Layouts needn't have this node. `ShowReward` looks for it again before it uses `mRewards`.
  if (const auto rewards = Part<engine::Node>("Rewards")) mRewards.Take(rewards);
}

void RankColumnCell::SetWidth(float width) {
  // Facts on cards come with a width of 0 and keep the layout's.
  if (width <= 0) return;
  if (const auto area = RootObj->Get<engine::Widget>()) area->size.x = width;
  if (const auto place = RootObj->Get<engine::Place>()) place->size.x = width;
}

void RankColumnCell::ShowTitle(const RankColumn& column) {
  SetWidth(column.width);
  UpdateLabel("Value", column.title.empty() ? RankUIHelper::GetTitle(column.data) : column.title);
}

void RankColumnCell::Show(const RankColumn& column, std::uint32_t board, const RankBoard::Entry& entry,
                          const OtherRoleInfo& who, const PROTO_ARMY_FRAME::TArmyInfo* guild) {
  constexpr float kNamesShare = 2;  // of what a number gets
  // `ShowPicture` and `ShowReward` take the kind of column from here, so this has to precede them.
  mTData = column;
  SetWidth(column.width);
  // Changes only nodes that already have a share; those without one stay as laid out. The others
  // are set back to 1, because a reused cell may have shown a tier or vehicle before.
  if (const auto place = RootObj->Get<engine::Place>(); place && place->share > 0)
    place->share =
        column.data == ERankDataType::DanRrading || column.data == ERankDataType::BeGoodAtVehicle ? kNamesShare : 1;
  UpdateLabel("TitleLabel", RankUIHelper::GetTitle(column.data));
  const bool isPicture = column.data == ERankDataType::Country || column.data == ERankDataType::FleetMasterFlag ||
                         column.data == ERankDataType::VipLv || column.data == ERankDataType::Camp;
  // Until the summary arrives only the name is written, which also tells who is gone.
  const bool known = guild ? !guild->Name.empty() : who.IsGetRoleInfo || column.data == ERankDataType::PlayerName;
  // The order decides. A place comes first, even if its column is also marked as ranked, as
  // happens when the list turns its first column into the place. For guilds only `FleetIntegral`
  // is read from the entry, whatever `ranked` says, so a board ranked by `FleetLevel` prints the
  // guild's level. Neither waits for a summary, because both are in the entry.
  const std::string text =
      column.data == ERankDataType::Rank ? (entry.place ? std::to_string(entry.place) : L("ID_Rank_NotListed"))
      : (guild ? column.data == ERankDataType::FleetIntegral : column.ranked) ? RankedValueOf(board, entry, who)
      : isPicture || !known                                                   ? std::string()
                            : RankUIHelper::GetData(board, column.data, who, guild);
  // Layouts without a label for the deciding value show it in the ordinary one.
  const char* shown = column.ranked && Part<engine::Node>("RankedValue") ? "RankedValue" : "Value";
  if (column.data == ERankDataType::Rank)
    UpdateLabel(shown, text, InkOfPlace(entry.place));
  else
    UpdateLabel(shown, text);
  // `shown` is a character pointer, so it is compared as a `std::string_view`; a plain == would
  // compare addresses. Pictures and rewards need no text label.
  UpdateActive("Value", !isPicture && column.data != ERankDataType::Reward && std::string_view(shown) == "Value");
  UpdateActive("RankedValue", std::string_view(shown) == "RankedValue");
  ShowPicture(board, who);
  ShowReward(board, entry.place);
}

// Pictures go to one of two nodes: levels, flags and tiers are textures on `Icon`, while VIP
// levels and camps are sprites on `Sign`. Both are set for every kind of column, so a reused cell
// loses its former picture. On a guild's row `who` is the leader, hence the flag is the leader's
// too.
void RankColumnCell::ShowPicture(std::uint32_t board, const OtherRoleInfo& who) {
  const auto& about = who.about;
  std::string path;
  switch (mTData.data) {
    case ERankDataType::Level: path = UICommonUtil::MilitaryRankPicture(about.Level); break;
    case ERankDataType::Country:
    case ERankDataType::FleetMasterFlag:
      path = UICommonUtil::CountryFlagPicture(int(std::max(1u, about.country)));  // 0: they haven't chosen any
      break;
    case ERankDataType::DanRrading: path = RankUIHelper::TierPicture(board, who); break;
    default: break;
  }
  // A player without a ladder grade gets no tier picture, in line with the dash that `GetData`
  // writes for them.
  const bool known =
      who.IsGetRoleInfo && !path.empty() && (mTData.data != ERankDataType::DanRrading || who.HasLadder());
  UpdateActive("Icon", known);
  if (known) UpdateTexture("Icon", path);
  const std::string sign = mTData.data == ERankDataType::VipLv  ? UICommonUtil::GetVipSprite(about.vip_level)
                           : mTData.data == ERankDataType::Camp ? Format("tp_zy_biaoshi{0}", about.camp)
                                                                : std::string();
  UpdateActive("Sign", who.IsGetRoleInfo && !sign.empty());
  if (!sign.empty()) UpdateSprite("Sign", sign);
}

void RankColumnCell::ShowReward(std::uint32_t board, std::uint32_t place) {
  const auto grid = Part<engine::Node>("Rewards");
  if (!grid) return;
  Items rewards;
  // For other columns the list stays empty, which hides the rewards that a reused cell may still
  // have.
  if (mTData.data == ERankDataType::Reward) rewards = RankPrize::Of(board, place);
  grid->SetActive(!rewards.empty());
  if (!rewards.empty()) mRewards.Show(std::move(rewards), &Amount::ReloadDatas);
}
