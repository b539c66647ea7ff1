#include "base/Number.h"
#include "localserver/battle/Fights.h"
#include "localserver/economy/Shops.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Titles.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "rules/social/TitleReturns.h"
#include "tables/rows_item.h"
#include "tables/rows_social.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_TITLE;

namespace {

// The best player of a week in each of these wears its title in the next week.
void CountForWeek(Scores& scores, const BattleResult& result) {
  if (!result.AgainstPlayers()) return;
  for (const BattleResult::Of& of : result.seats)
    if (const RoleId role = RoleOf(of.role)) {
      scores.Add(kKillsOfWeek, role, of.Stat(BATTLEPROP::EBattleStatAtkKill));
      scores.Add(kTreesOfWeek, role, of.Stat(BATTLEPROP::EBattleStatTree));
    }
}

void Show(const std::vector<std::uint32_t>& worn, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
  for (const std::uint32_t id : worn) {
    const StdTitle* row = GetMetaData<StdTitle>(id);
    switch (row ? row->Type : 0) {
      case eTitleType_Title: shown.title = id; break;
      case eTitleType_HeadPic: shown.head_pic = id; break;
      case eTitleType_HeadFrame: shown.head_frame = id; break;
      case eTitleType_Backgroud: shown.background = id; break;
    }
  }
}

// Gives a title as a reward, for a number of hours or permanently. Players who own it permanently get something else.
Lobby::Instead GiveItem(Titles& titles, const Player& player, const StdItem& item, std::int64_t count) {
  const StdTitle* title = GetMetaData<StdTitle>(item.item_to_param2);
  if (!title) throw std::invalid_argument("there is no such title");
  const auto all = titles.Of(player);
  const bool has = std::ranges::any_of(
      all, [&](const TTitleData& one) { return one.title_id == std::uint32_t(title->ID) && !one.expire; });
  const std::int64_t hours = item.item_to_param3;
  if (!has) {
    titles.Give(player, *title, hours * 3600 * count);
    titles.SendToAll(player);
    player.lobby.Part<Shops>().Owned(player);
    count = hours ? 0 : count - 1;
  }
  return {count, {{TitleReturns().id, TitleReturns().count * count}}};
}

}  // namespace

// What players wear: titles, portraits and their frames, the theme of their hall, and the banner that players see when
// they are destroyed by them.
void TitleFeature(Lobby& lobby) {
  Titles& titles = lobby.Part<Titles>();
  Scores& scores = lobby.Part<Scores>();
  for (const std::uint32_t board : {kKillsOfWeek, kTreesOfWeek})
    scores.Has(board, {.period = [&lobby] { return lobby.Week(); }});
  lobby.OnEnter([&titles](Player& player) { titles.Send(player); });
  lobby.OnNewDay([&titles](Player& player) { titles.SendToAll(player); });  // the titles of the week may have changed
  lobby.Part<Fights>().OnEnded([&scores](BattleResult& result) { CountForWeek(scores, result); });
  // By now the player's new rank counts, too.
  lobby.Part<Fights>().OnReleased([&lobby, &titles](const std::string& role, const std::string&) {
    const Player player = lobby.Of(RoleOf(role));
    if (titles.GiveEarned(player)) titles.Send(player);
  });
  lobby.Part<Abstracts>().parts.push_back([&titles](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    Show(titles.WornBy(player), shown);
  });
  lobby.AddFitting(
      [&titles](const Player& player, VehicleSetup& setup) { setup.All<TTitleData>() = titles.Worn(player); });

  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_TITLE, CM_TITLE, [&titles](Player& player) { titles.Send(player); });
  lobby.On([&titles](Player& player, const TCM_TITLE_EQUIP& request) {
    titles.Wear(player, request.equip_list);
    titles.SendToAll(player);
  });
  // Gives all titles that the player has earned, not only the requested ones: some rows are newer than what earned
  // them.
  lobby.On([&titles](Player& player, const TCM_TITLE_UNLOCK&) {
    if (titles.GiveEarned(player)) titles.Send(player);
  });
  lobby.On([&titles](Player& player, const TCM_TITLE_CHANGE_SHOW& request) {
    constexpr std::size_t kMostAtOnce = 10;
    if (request.title_list.size() > kMostAtOnce) throw Refused(eRoom_TooMuch);
    for (const TTitleData& one : request.title_list) titles.ChangeLook(player, one);
    titles.SendToAll(player);
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Title,
              {.give = [&titles](Player& player, const StdItem& item,
                                 std::int64_t count) { return GiveItem(titles, player, item, count); },
               .count =
                   [&titles](const Player& player, const StdItem& item) {
                     return std::int64_t(std::ranges::count(titles.Of(player), std::uint32_t(item.item_to_param2),
                                                            &TTitleData::title_id));
                   }});
  // "@title 101 301" gives these titles and puts them on; "@title" gives all.
  lobby.Cheat("title", [&titles](Player& player, const Lobby::Words& words) {
    std::vector<std::uint32_t> wanted;
    for (const std::string& word : words) wanted.push_back(ReadNumber<std::uint32_t>(word).value_or(0));
    for (const StdTitle& row : GetMetaDataMap<StdTitle>())
      if (wanted.empty() || std::ranges::count(wanted, std::uint32_t(row.ID))) titles.Give(player, row);
    if (!wanted.empty()) titles.Wear(player, wanted);
    titles.SendToAll(player);
    return std::string("They are yours");
  });
}
