/*
 * Keeps the commanders that a player owns, trains and promotes them, and fills the posts of chief
 * and second. All state is in the table commander, which requests read again through CommandersOf,
 * so a change counts only once it is stored. StoreCommander writes and sends level, rank and
 * experience; posts are changed separately and sent by SendPosts. A post has at most one holder
 * for each role, so it must be emptied before somebody else gets it. The holders, chief first, go
 * into the setup of the player's vehicles.
 */
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/crew/Lessons.h"
#include "localserver/crew/Strategy.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/CommanderRules.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_commander.h"

#include <algorithm>

using namespace localserver;

namespace {

using PROTO_COMMANDER::TCommander;

// Values of the column `post`; NULL if the commander has none.
enum CommandPost { kNoPost, kChiefsPost, kSecondsPost };

// The record is what the game gets; the row is never null here. The post is kept beside them
// because the record's status is the same for the chief and for a commander without a post.
struct Commander {
  TCommander record;
  const StdCommander* row;
  int post;
};

std::vector<Commander> CommandersOf(const Player& player) {
  std::vector<Commander> all;
  // A commander without a post has NULL in this column, which has to arrive as 0, that is kNoPost.
  for (const auto& [id, level, rank, exp, failed, post] :
       player.db.Rows<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, int>(
           "SELECT id, level, rank, exp, failed, post FROM commander WHERE role = ? ORDER BY id", player.role))
    if (const auto* row = GetMetaData<StdCommander>(id))  // else removed from the tables
      all.push_back({{.stdID = id,
                      .level = level,
                      .rank = rank,
                      .cur_exp = exp,
                      .failed = failed,
                      .status = post == kSecondsPost ? CommanderRules::kSecond : CommanderRules::kChief,
                      .max_failed = CommanderRules::kMaxFailed},
                     row,
                     post});
  return all;
}

// Serves as the check of ownership too: a commander that the player doesn't have is refused.
Commander CommanderOf(const Player& player, std::uint32_t id) {
  for (const Commander& one : CommandersOf(player))
    if (one.record.stdID == id) return one;
  throw Refused(eRoom_NotForSale);
}

// Leaves the post untouched. The result only tells the game whether this was a promotion and how
// it went.
void StoreCommander(const Player& player, const TCommander& one, PROTO_COMMANDER::ECOMMANDER_RANKUP result) {
  player.db.Run("UPDATE commander SET level = ?, rank = ?, exp = ?, failed = ? WHERE role = ? AND id = ?", one.level,
                one.rank, one.cur_exp, one.failed, player.role, one.stdID);
  PROTO_COMMANDER::TSM_COMMANDER_UPDATE message{.rank_up = std::uint32_t(result)};
  message.commander.Make() = one;
  player.Send(std::move(message));
  SendStrategyPoints(player);
}

// Sends both posts as they are stored, so call it after the last change to them.
void SendPosts(const Player& player) {
  PROTO_COMMANDER::TSM_COMMANDER_SET_UPDATE message;
  for (const Commander& one : CommandersOf(player)) {
    if (one.post == kChiefsPost) message.cur_commanderID = one.record.stdID;
    if (one.post == kSecondsPost) message.commandersecList.push_back(one.record.stdID);
  }
  player.Send(std::move(message));
}

// Gives the commander a post instead of their old one. The post's previous holder has none then.
void Appoint(const Player& player, std::uint32_t id, CommandPost post) {
  // The table allows each post once for a role, so the previous holder has to lose it first, or
  // the next update would fail. NULL is exempt from that, so any number of commanders can have no
  // post.
  player.db.Run("UPDATE commander SET post = NULL WHERE role = ? AND post = ?", player.role, int(post));
  player.db.Run("UPDATE commander SET post = ? WHERE role = ? AND id = ?", int(post), player.role, id);
}

// A player's first commanders get the free posts at once.
bool JoinCommanders(const Player& player, const StdCommander& row) {
  // Read before the insertion, so the tests for free posts below look at the commanders the player
  // had until now.
  const auto all = CommandersOf(player);
  const auto has = [&all](auto field, auto value) { return std::ranges::find(all, value, field) != all.end(); };
  // Compares addresses, so the row must be the one in the tables; a copy would never be found, and
  // the insertion would then fail on the primary key.
  if (has(&Commander::row, &row)) return false;
  // The post is left out and so starts as NULL.
  player.db.Run("INSERT INTO commander (role, id, level, rank, exp, failed) VALUES (?, ?, ?, ?, 0, 0)", player.role,
                row.commanderid, row.start_level, row.start_stage);
  // The first commander becomes chief and the next one second; a third gets no post while both are
  // taken.
  if (!has(&Commander::post, int(kChiefsPost)))
    Appoint(player, std::uint32_t(row.commanderid), kChiefsPost);
  else if (!has(&Commander::post, int(kSecondsPost)))
    Appoint(player, std::uint32_t(row.commanderid), kSecondsPost);
  // Nothing new is written here; the call is for its message, with the record read back after the
  // insertion.
  StoreCommander(player, CommanderOf(player, std::uint32_t(row.commanderid)).record,
                 PROTO_COMMANDER::ECOMMANDER_RANKUP_NONE);
  SendPosts(player);
  player.lobby.Part<Shops>().Owned(player);
  Did(player, {PROTO_TASKCOND::ETaskCondType_GetCommander, PROTO_TASKCOND::ETaskCondType_OwnCommander}, 1,
      std::uint32_t(row.commanderid));
  return true;
}

// ---- requests

void TeachCommander(Player& player, const PROTO_COMMANDER::TCM_COMMANDER_LEVEL_UP& request) {
  player.Need(FunctionType::Commander);
  // These are copies: changes to the record reach the table only through StoreCommander.
  auto [record, row, post] = CommanderOf(player, request.commanderID);
  const Learning now{int(record.level), record.cur_exp};
  if (now.level >= row->max_level) throw Refused(eGarage_Highest);
  const Lessons lessons(request.item_list, PROTO_ITEMPACK::ItemType_CommanderExp,
                        CommanderRules::ExpToHighest(*row, now));
  player.Pay(lessons.price);
  const Learning next = CommanderRules::Learned(*row, now, lessons.exp);
  // Counts levels, not lessons: from level 3 to 6 counts 3, and experience that doesn't complete a
  // level counts 0.
  Did(player, PROTO_TASKCOND::ETaskCondType_CommanderLevelUp, next.level - now.level);
  record.level = std::uint32_t(next.level);
  record.cur_exp = std::uint32_t(next.exp);
  StoreCommander(player, record, PROTO_COMMANDER::ECOMMANDER_RANKUP_NONE);
}

// The medals are spent even if the promotion fails.
void PromoteCommander(Player& player, const PROTO_COMMANDER::TCM_COMMANDER_RANK_UP& request) {
  player.Need(FunctionType::Commander);
  auto [record, row, post] = CommanderOf(player, request.commanderID);
  const auto* step = CommanderRules::NextRank(*row, int(record.rank));
  if (!step) throw Refused(eGarage_Highest);
  // Each step names its own medal, and medals of another kind are refused before anything is paid.
  if (std::int64_t(request.item->ItemID) != step->Upgrade_itemid) throw Refused(eRoom_NotForSale);
  const int boosts = CommanderRules::BoostsFor(*step, request.item->ItemCount);
  player.Pay(CommanderRules::MedalsFor(*step, boosts));
  // Uses the failures before this attempt, so it must come before the count changes below.
  const int chance = CommanderRules::ChanceOf(*step, boosts, record.failed);
  // Draws from 0 to kCertain - 1. With "less than", a chance of 0 never succeeds and a chance of
  // kCertain always does.
  const bool success = std::uniform_int_distribution(0, CommanderRules::kCertain - 1)(player.lobby.Random) < chance;
  record.rank += success ? 1 : 0;
  Did(player, PROTO_TASKCOND::ETaskCondType_CommanderRankUp, success);
  // A success starts the count again, so failures at one rank don't carry over to the next.
  record.failed = success ? 0 : record.failed + 1;
  StoreCommander(player, record,
                 success ? PROTO_COMMANDER::ECOMMANDER_RANKUP_SUCCESS : PROTO_COMMANDER::ECOMMANDER_RANKUP_FAILED);
}

void SetCommanders(Player& player, const PROTO_COMMANDER::TCM_COMMANDER_SET& request) {
  player.Need(FunctionType::Commander);
  // Status 1 asks for the post of second, which only one can have. The length is limited because
  // each entry reads the table again.
  if (std::ranges::count(request.setList, 1u, &PROTO_COMMANDER::TCommanderSet::status) > 1 ||
      request.setList.size() > GetMetaDataMap<StdCommander>().size())
    throw Refused(eRoom_TooMuch);
  // 0 leaves the chief as they are.
  if (request.commanderID) {
    const Commander next = CommanderOf(player, request.commanderID);
    const auto all = CommandersOf(player);
    // Must be found before Appoint takes the post away; `all` keeps the old state for the next
    // lines.
    const auto chief = std::ranges::find(all, int(kChiefsPost), &Commander::post);
    Appoint(player, next.record.stdID, kChiefsPost);
    // Promoting the second to chief swaps the two: the new chief has just left the second post, so
    // the old chief can take it.
    if (next.post == kSecondsPost && chief != all.end()) Appoint(player, chief->record.stdID, kSecondsPost);
  }
  // Removals come before appointments: if 4 is second and the list has 4 with status 0 and 7 with
  // status 1, 4 loses the post and then 7 gets it. A chief in the list is not touched here.
  for (const auto& one : request.setList)
    if (CommanderOf(player, one.stdID).post == kSecondsPost && one.status != 1)
      player.db.Run("UPDATE commander SET post = NULL WHERE role = ? AND id = ?", player.role, one.stdID);
  // The chief stays chief: the player may have tapped both buttons before the answer.
  for (const auto& one : request.setList)
    if (one.status == 1 && CommanderOf(player, one.stdID).post != kChiefsPost) Appoint(player, one.stdID, kSecondsPost);
  // Sent even if nothing has changed, so that the game shows what is stored.
  SendPosts(player);
}

// "@commander 3" gives this commander, "@commander 3 20 10" at level 20 and rank 10.
std::string CheatCommander(Player& player, const Lobby::Words& words) {
  const auto* row = GetMetaData<StdCommander>(words.Number(0, 1));
  if (!row) return "there is no commander with that number";
  // Does nothing if the player already has this commander, so the cheat can also change one they
  // own.
  JoinCommanders(player, *row);
  TCommander record = CommanderOf(player, std::uint32_t(row->commanderid)).record;
  // Without a second word the level stays as it is; a number out of range is moved to the nearest
  // limit.
  record.level = std::uint32_t(std::clamp(words.Number(1, int(record.level)), 1, int(row->max_level)));
  record.rank = std::uint32_t(std::clamp(words.Number(2, int(record.rank)), 0, int(row->max_stage)));
  record.cur_exp = record.failed = 0;
  StoreCommander(player, record, PROTO_COMMANDER::ECOMMANDER_RANKUP_NONE);
  return Format("level {0}, rank {1}", record.level, record.rank);
}

}  // namespace

// The commanders who lead the player's side in battles: the chief commander, and the second one.
void CommanderFeature(Lobby& lobby) {
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_OwnCommander,
        [](const Player& player, auto&) { return std::int64_t(CommandersOf(player).size()); });
  // UNIQUE (role, post) allows one chief and one second for each role. Appoint keeps to it by
  // emptying a post first.
  lobby.Tables("commander",
               {"CREATE TABLE commander (role INTEGER, id INTEGER, level INTEGER NOT NULL, rank INTEGER NOT NULL, "
                "exp INTEGER NOT NULL, failed INTEGER NOT NULL, post INTEGER, PRIMARY KEY (role, id), "
                "UNIQUE (role, post)) WITHOUT ROWID"});
  // Players who had the rank before commanders were added get the first one now.
  lobby.BeforeEnter([](Player& player) {
    constexpr int kFirst = 1;
    const auto* row = GetMetaData<StdCommander>(kFirst);
    // Only players without a commander get one, so it isn't given again at the next visit.
    if (row && player.MayUse(FunctionType::Commander) && CommandersOf(player).empty()) JoinCommanders(player, *row);
  });
  // Runs after the gift above, so the list already includes a commander who was just added.
  lobby.OnEnter([](Player& player) {
    PROTO_COMMANDER::TSM_COMMANDER_LIST list;
    for (const Commander& one : CommandersOf(player)) {
      list.commander_list.push_back(one.record);
      if (one.post == kChiefsPost) list.cur_commanderID = one.record.stdID;
      if (one.post == kSecondsPost) list.commandersecList.push_back(one.record.stdID);
    }
    player.Send(std::move(list));
  });
  lobby.On(TeachCommander);
  lobby.On(PromoteCommander);
  lobby.On(SetCommanders);
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    auto all = CommandersOf(player);
    // Without a post the value is 0 and sorts before the chief's 1 and the second's 2, but the
    // loop leaves those out.
    std::ranges::sort(all, {}, &Commander::post);  // the chief first
    for (const Commander& one : all)
      if (one.post) setup.All<TCommander>().push_back(one.record);
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_Commander,
              {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
                 const StdCommander& row = NeedRow<StdCommander>(item.item_to_param2);
                 // Only the first of them can join; each further one becomes the row's repeat
                 // items. With 5 items for a repeat, 3 copies of a new commander give the
                 // commander and 10 items; if the player already had them, 15 items.
                 if (count > 0 && JoinCommanders(player, row)) --count;
                 if (!count) return {};
                 return {count, {{row.commander_repeatitem_id, row.commander_repeatitem_num * count}}};
               },
               .count =
                   [](const Player& player, const StdItem& item) {
                     const auto all = CommandersOf(player);
                     // Gives 0 or 1, as a role can have each commander only once.
                     return std::int64_t(std::ranges::count(all, item.item_to_param2,
                                                            [](const Commander& one) { return one.row->commanderid; }));
                   }});
  lobby.Cheat("commander", CheatCommander);
}
