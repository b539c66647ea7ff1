#pragma once

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/social/InviteCode.h"
#include "protocol/access.h"
#include "protocol/tables.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// Random requests of modified clients to the lobby. Half of them can be granted: they refer to things that the player
// owns, or that exist. The others contain IDs of other players, duplicates, huge lists, and invalid numbers and texts.
//
//   OddRequests odd(world, 7);
//   odd.Prepare(player);  // gives them some of everything
//   while (!odd.NeverGranted().empty())
//     if (auto request = odd.Next(player.role)) odd.Try(player.role, *request);
//
// A new request: tests/localserver/lobby/OddRequests_test.cpp fails for requests that were never granted. Usually they
// need a line in `kMeanings`, which says where valid values of their fields come from.
class OddRequests {
public:
  using Outcome = localserver::Lobby::Outcome;

  OddRequests(localserver::World& world, std::uint32_t seed) : world_(world), random_(seed) {
    world.db.Execute("CREATE TEMP TABLE told (member PRIMARY KEY, value)");
    for (const proto::Area* area : proto::Areas())
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Client && row.type > kLogin && row.type < kBattles && row.type != kCheats &&
            world.lobby.Handles({row.type, row.command}))
          rows_.push_back(&row);
  }

  // Gives the player the highest rank, money, some of everything, and what `kBefore` lists.
  void Prepare(const localserver::Player& player) {
    localserver::Lobby& lobby = world_.lobby;
    lobby.Do("a rank", [&] { player.SetLevel(std::max<std::uint32_t>(player.Level(), 60)); });
    for (const StdItem& item : GetMetaDataMap<StdItem>()) {
      const std::uint32_t money = CurrencyOf(&item);
      const bool becomes = lobby.BecomesAtOnce(&item);
      const bool vehicle = becomes && item.item_to_param1 == PROTO_ITEMPACK::ItemType_Vehicle,
                 paint = becomes && item.item_to_param1 == PROTO_ITEMPACK::ItemType_Painting;
      // requests buy some of these
      if (money == PROTO_ITEMPACK::CurrencyType_Exp || vehicle || (paint && item.id % 2)) continue;
      lobby.Do("goods", [&] { player.Give({item.id, money ? 9'000'000 : becomes ? 5 : 400}); });
    }
    for (std::string_view line : kBefore) {
      if (line.starts_with("odd ") && player.role % 2 == 0) continue;
      if (line.starts_with("odd ")) line.remove_prefix(4);
      if (line.starts_with("once ")) {
        if (!once_.insert(line).second) continue;
        line.remove_prefix(5);
      }
      LoadTables(line);  // outside of the transaction, which would undo it on failure
      if (line.starts_with('@'))
        Cheat(player, line.substr(1));
      else
        lobby.Do(line, [&] { world_.db.Run(std::string(line), player.role); });
    }
  }

  // Empty if the request can't be sent. With `fights` false, no battles are requested, which would block other requests
  // until they end.
  std::optional<MessageObject> Next(localserver::RoleId who, bool fights = true) {
    const proto::Command& row = *Choose();
    if (!fights && (row.type == kBattle || row.type == kTeams)) return std::nullopt;
    const bool sensible = Below(2) != 0;
    who_ = who, type_ = row.type, request_ = row.record ? NameOf(*row.record) : "", told_.clear();
    oddness_ = sensible ? 0 : 3 + Below(30), longest_ = sensible ? 1 : Below(20) ? 3 : 4000;
    std::string bytes;
    if (row.record) Write(*row.record, bytes);
    if (bytes.size() >= 60'000) return std::nullopt;
    const std::vector<std::uint8_t> body(bytes.begin(), bytes.end());
    auto request = !row.record ? std::optional(MessageObject::New(row.type, row.command))
                               : NetProtocolManager::DeserializeMessageObject(row.type, row.command, body,
                                                                              NetProtocolManager::Sender::Client);
    return request && NetProtocolManager::SerializeMessageObject(*request).size() ? request : std::nullopt;
  }

  // Lets the server handle the request, as if it had just arrived.
  Outcome Try(localserver::RoleId who, const MessageObject& request) {
    const Outcome outcome = world_.lobby.Serve(who, request);
    const proto::Command* row = RowOf(request);
    if (outcome.granted) {
      granted_.insert(row);
    } else if (!granted_.contains(row)) {
      Refusals& refusals = refused_[row];
      ++refusals.codes[outcome.refusal];
      if (row->record)
        refusals.last = proto::Describe({row->record, const_cast<void*>(request.Obj.Record(row->record))});
    }
    return outcome;
  }

  // Whether all requests have been granted, except for those that can't be.
  bool KnowsAll() const {
    return granted_.size() + std::size(kOptional) + std::size(kSeldom) >= rows_.size() && NeverGranted().empty();
  }
  // "17/CM_VEHICLE_BREAK: refused, mostly with 1083 (212 times), at last {VehicleStdID=0}"
  std::vector<std::string> NeverGranted() const {
    std::vector<std::string> never;
    for (const proto::Command* row : rows_) {
      if (granted_.contains(row) || Is(*row, kOptional) || Is(*row, kSeldom)) continue;
      std::string& line = never.emplace_back(NameOf(*row));
      const auto refused = refused_.find(row);
      if (refused == refused_.end()) continue;
      const auto& [codes, last] = refused->second;
      const auto most = std::ranges::max_element(codes, {}, [](const auto& one) { return one.second; });
      line +=
          Format(": refused, mostly with {0} ({1} times), at last {2}", most->first, most->second, last.substr(0, 200));
    }
    return never;
  }
  std::string NameOf(const MessageObject& request) const { return NameOf(*RowOf(request)); }  // "17/CM_VEHICLE_BREAK"
  std::size_t Below(std::size_t end) { return random_() % end; }

private:
  std::set<std::string_view> once_;
  static constexpr int kLogin = 10, kCheats = 14, kBattle = 16, kTeams = 102, kBattles = 150;  // types of commands

  // Prerequisites besides goods: cheats, and SQL statements with "?" for the player. "odd": only for every second
  // player, because it excludes something else. "once": shared by all of them.
  static constexpr std::string_view kBefore[] = {
      "@factory",
      "once @run collection",
      "once @run lucky",
      "once @run treasure",
      "once @run boxes",
      "once @run drive",
      "once @run sale",
      "once @run pageant",
      "once @run medals",
      "once @run peak",
      "once @run payday 9000",
      "once @run carnival",
      "once @run halfmonth",
      "once @run newyear",
      "once @run capsules",
      "once @run boardgame",
      "INSERT OR REPLACE INTO tally SELECT ?, 'board.score', MAX(begin), 800 FROM activity_run WHERE name = "
      "'boardgame'",
      "@floor 7",
      "@camp 3",
      "INSERT OR REPLACE INTO tally SELECT role, 'medals.stock', 0, 3 FROM tally "
      "WHERE role = ? AND name = 'daily rank'",
      "odd @science full",
      "odd DELETE FROM research WHERE role = ?",
      "@vehicle 110027",
      "@vehicle 110030",
      "@vehicle 110061",
      "@promotion 110027",
      "odd INSERT OR IGNORE INTO tally SELECT ?, 'claimed promotion ' || key, 0, 1 FROM StdVechilePromotieTask WHERE "
      "promote = 0",
      "@ladder 2000",
      "@pass 8 honour",
      "@pass 8 career honour",
      "@title",
      "odd INSERT OR IGNORE INTO fund SELECT key, ?, 0 FROM StdGrowthFund",
      "INSERT OR IGNORE INTO tally SELECT ?, 'payment ' || key, 0, 1 FROM StdFirstrecharge",
      "INSERT OR IGNORE INTO tally SELECT ?, 'pack.waits.' || key, 0, 1 FROM StdDailyGift",
      "@task",
      "odd DELETE FROM tally WHERE role = ? AND name GLOB '*challenge*'",  // so that challenges can be done again
      "@vip 5000",
      "@shots 900",
      "@card yueka",
      "INSERT OR IGNORE INTO blue_vip VALUES (?, 4000000000, 0, 0, 3)",
      "@run choice",
      "@card varavadezanli",
      "@card 98zhongshengka",
      "@commander 1 20 10",
      "@commander 2 20 5",
      "UPDATE vehicle SET rank = 5 WHERE role = ? AND vehicle % 2 = 0",
      "INSERT OR IGNORE INTO part SELECT ?, key, 1 FROM StdFightparts",
      "UPDATE equip SET rank = 3, level = 5 WHERE role = ? AND slot = 0 AND id % 3 = 0",
      "UPDATE sign_first SET day = day - 5 WHERE role = ?",
      "INSERT OR IGNORE INTO sign SELECT ?, 0, value FROM json_each('[1, 2, 3]')",
      "INSERT OR REPLACE INTO friendship SELECT ?, key, KnowValue FROM StdMember WHERE KnowValue AND key % 2",
      "INSERT OR REPLACE INTO blueprint SELECT ?, key, 5 FROM StdBluePrint WHERE VehicleType = 1",
      "INSERT OR IGNORE INTO friend_request SELECT id, ?1 FROM role WHERE id <> ?1",
      "UPDATE guild SET level = 5 WHERE id IN (SELECT guild FROM guild_member WHERE role = ?)"};

  // Requests that make others impossible: they disband a guild, dismantle a vehicle, or claim all rewards at once. They
  // are sent rarely, and needn't be granted.
  static constexpr std::string_view kSeldom[] = {
      "19/CM_TASKDAILY_ONEKEY", "104/CM_ARMY_DESTROY",          "104/CM_ARMY_EXIT",        "104/CM_MEMBER_KICK",
      "17/CM_VEHICLE_RESET",    "17/CM_VEHICLE_BREAK",          "17/CM_EQUIP_BATCH_BREAK", "33/CM_SCIENCE_RESET",
      "42/CM_REWARD_ONE_KEY",   "53/CM_TASK_BATTLEPASS_ONEKEY", "69/CM_CAREER_ONEKEY"};

  // Requests that these players can't be granted, or only with luck.
  static constexpr std::string_view kOptional[] = {
      // only at certain hours
      "25/CM_ACTIVITY_ENERGY",
      // only before a challenge is completed
      "54/CM_TASKCHALLENGE_REFRESH",
      // only in a phone maker's build
      "25/CM_ACTIVITY_OPPO_VIP_REWARD", "25/CM_ACTIVITY_OPPO_DAY_REWARD", "25/CM_ACTIVITY_VIVO_DAY_REWARD",
      // only in weeks with a contest
      "28/CM_RANK_ACTIVITY",
      // only while a vehicle is on offer
      "81/CM_TASKVEHICLE_GIFT_BUY",
      // only after a battle
      "34/CM_TASK_GET_REWARD", "71/CM_ARMYBATTLE_TASK_REWARD", "104/CM_ARMY_BATTLE_RANK", "30/CM_RANK_VEHICLE_INFO",
      "46/CM_TASKMAINLINE_GETREWARD", "17/CM_VEHICLE_DELETE", "75/CM_GET_REWARD",
      // only with the last weapon or part that was refined, or for members of the own guild
      "17/CM_ADVENCEPART_REFINE_CHOOSE", "76/CM_CHOOSE_FORGE_RES", "104/CM_MEMBER_CHGJOB",
      // only while a guild's skill is being learned, or with gifts from friends
      "104/CM_SKILL_COMPLETE_DEC", "101/CM_FRIEND_RECE_GIVE", "101/CM_FRIEND_RECE_HONOR",
      // only outside of a guild
      "104/CM_ARMY_APPLYFOR", "104/CM_ARMY_APPLYFOR_ONEKEY",
      // needs one item of each group; the last one has no fields
      "64/CM_PACKET_BUY", "64/CM_GET_REAWARD", "64/CM_PACKET_REQUEST",
      // bags for gold are only on sale in some weeks
      "35/CM_GET",
      // not once all challenges of the day are completed
      "54/CM_TASKCHALLENGE_REFRESH",
      // has no fields
      "112/CM_VOICE_LEAVE",
      // only with a veteran and a newcomer
      "106/CM_SOLDER_ADD", "106/CM_SOLDER_DEL", "106/CM_SOLDER_AGREE", "106/CM_SOLDER_REFUSE", "106/CM_SOLDER_AWARD",
      "106/CM_SOLDER_PROGRESS_AWARD", "49/CM_TASKSOLDER_GETREWARD",
      // only with others in the team: see tools/attacks/rooms.cpp
      "102/CM_TEAM_MATCH_ENTER", "102/CM_TEAM_EXPEL", "102/CM_TEAM_JOIN", "102/CM_TEAM_CHANGE_GROUP",
      "102/CM_TEAM_FIND_ROOM", "102/CM_TEAM_CUSTOM_JOIN", "102/CM_TEAM_CHANGE_CUSTOM"};

  // Where valid values of the records' fields come from. The first matching line counts. Type 0 is any command type. A
  // field is matched by a part of its name in lower case ("=" in front: the whole name), or by its record's and its own
  // name ("common_buy.item_id", in a nested record "rank_up/titem.itemid"). Sources: T the keys of a table, N these
  // numbers, R players, C their invitation codes, Q a query, in which "?" is the player and "{shop_id}" the value of
  // that earlier field. Queries can also read tables such as StdShopCommonItem.
  struct Meaning {
    int type;
    std::string_view member, from;
  };
  static constexpr Meaning kMeanings[] = {
      {34, "taskid", "N 101 102 201"},
      {34, "usecount", "N 1 2 9"},
      {54, "idx", "N 1 2 3"},
      {68, "=mode", "N 0 1"},
      {68, "chooseindex", "N 0 1"},
      {43, "reward_id", "N 3"},
      {101, "honorid", "N 3001 3002 3007"},
      {101, "honorvalue", "N 1 2"},
      {58, "itemid", "N 2303 2304 2305"},
      {58, "itemcount", "N 1 2 60"},
      {58, "reward_id", "T StdPageantpoints"},
      {13, "emailid", "Q SELECT id FROM mail WHERE role = ?"},
      {15, "quickbuy.itemstdid", "Q SELECT key FROM StdItem WHERE can_quick_buy"},
      {15, "itemstdid", "T StdItem"},
      {15, "itemid", "Q SELECT id FROM item WHERE role = ?"},
      {15, "num", "N 1 1 2 10 9999"},
      {17, "vehicle_unlock.vehiclestdid",
       "Q SELECT key FROM StdVehicle WHERE have_type = 2 AND key NOT IN (SELECT vehicle FROM vehicle WHERE role = ?)"},
      {17, "vehicle_buy.vehiclestdid",
       "Q SELECT key FROM StdVehicle WHERE have_type = 3 AND key NOT IN (SELECT vehicle FROM vehicle WHERE role = ?)"},
      {17, "vehicle_remould.vehiclestdid",
       "Q SELECT vehicle FROM vehicle JOIN StdVehicleSkill ON key = vehicle WHERE role = ?1 AND rank = 5 AND "
       "LifteVehicleSkill "
       "AND LifteVehicleSkill NOT IN (SELECT vehicle FROM vehicle WHERE role = ?1)"},
      {17, "remould_skill.vehiclestdid", "Q SELECT vehicle FROM vehicle WHERE role = ? AND rank = 5"},
      {17, "remould_skill.skillid", "Q SELECT Skill1 FROM StdVehicleSkill WHERE key = {vehiclestdid}"},
      {17, "replace_equip.equipslotstdid", "Q SELECT slot FROM equip WHERE role = ? AND slot / 100 = {vehiclestdid}"},
      {17, "replace_equip.equipid",
       "Q SELECT id FROM equip WHERE role = ? AND slot = 0 AND kind % 1000 = (SELECT kind % 1000 FROM equip WHERE slot "
       "= "
       "{equipslotstdid})"},
      {17, "replace_advencepart.partslotstdid",
       "Q SELECT key FROM StdEquipSlot WHERE vehicle_id = {vehiclestdid} AND equip_weapontype > 1000"},
      {17, "replace_advencepart.partid",
       "Q SELECT p.id FROM advance_part p JOIN StdEquip ON key = p.kind WHERE role = ? AND slot = 0 AND Type = "
       "(SELECT "
       "equip_weapontype FROM StdEquipSlot WHERE key = {partslotstdid})"},
      {17, "lock.partid", "Q SELECT part FROM advance_attribute JOIN advance_part ON id = part WHERE role = ?"},
      {17, "lock.attributeslotid", "Q SELECT place FROM advance_attribute WHERE part = {partid}"},
      {17, "equip_remould.equipid",
       "Q SELECT e.id FROM equip e JOIN StdEquipSkill s ON s.key = kind WHERE role = ? AND rank = 3 AND level = 5 AND "
       "Liftequip"},
      {17, "sourceid", "Q SELECT equip FROM equip_skill JOIN equip ON id = equip WHERE role = ? AND slot = 0"},
      {17, "sourcekillslot", "Q SELECT place FROM equip_skill WHERE equip = {sourceid}"},
      {17, "destid",
       "Q SELECT equip FROM equip_skill JOIN equip ON id = equip WHERE role = ? AND id <> {sourceid} AND kind % 1000 = "
       "(SELECT kind % 1000 FROM equip WHERE id = {sourceid})"},
      {17, "destskillslot", "Q SELECT place FROM equip_skill WHERE equip = {destid}"},
      {17, "partstdid", "Q SELECT part FROM part WHERE role = ?"},
      {17, "partid", "Q SELECT id FROM advance_part WHERE role = ?"},
      {17, "partslotstdid", "T StdEquipSlot"},
      {17, "equipslotstdid", "Q SELECT slot FROM equip WHERE role = ?"},
      {17, "=count", "N 1 10"},
      {19, "taskstdid", "T StdTaskDaily"},
      {19, "reward_id", "T StdTaskRate"},
      {20, "ach_id", "T StdTaskAch"},
      {21, "recommend_buy.shop_id", "N 5001 5002 5002 5003"},
      {21, "recommend_reward.shop_id", "N 5002"},
      {21, "recommend_reward.group_id", "N 5221"},
      {21, "group_id",
       "Q SELECT key FROM StdShopRecommendGroup WHERE shopID = {shop_id} AND (RewardGroup OR shopID <> 5002)"},
      {21, "recommend_buy.item_id", "Q SELECT key FROM StdShopRecommendItem WHERE CommodityId = {group_id}"},
      {21, "recommend_buy.count", "N 1"},
      {21, "reward_id", "N 1 3 5"},
      {21, "common_buy.shop_id", "N 1004 1005"},
      {21, "common_buy.item_id", "Q SELECT key FROM StdShopCommonItem WHERE shopID = {shop_id}"},
      {21, "common_buy.count", "N 1"},
      {21, "refresh_buy.shop_id", "N 3001"},
      {21, "refresh_buy.item_id", "Q SELECT goods FROM surplus WHERE role = ?"},
      {21, "refresh_buy.count", "N 1"},
      {21, "refresh_shop.shop_id", "N 3001"},
      {21, "draw_odds.draw", "N 17 31 41"},
      {21, "desire_update.item_id", "Q SELECT key FROM StdShopLotteryDrop WHERE wish_id"},
      {21, "desire_update.undropid",
       "Q SELECT drop_id1 FROM StdShopLotteryWish JOIN StdShopLotteryDrop d ON wish_id = StdShopLotteryWish.key WHERE "
       "d.key = {item_id}"},
      {21, "desire_update.shop_id", "N 2002"},
      {21, "shop_id", "N 2001 2002 2003 2004 2005 2008"},
      {21, "item_id", "T StdShopLotteryDrop"},
      {59, "begin_time", "Q SELECT MAX(begin) FROM activity_run WHERE name = 'treasure'"},
      {59, "activityid", "N 1"},
      {59, "lottery.count", "N 11 12"},
      {59, "lottery.show", "N 0 1"},
      {59, "stdid", "N 101 102 103"},
      {59, "buy.count", "N 1"},
      {59, "reward_id", "N 11 12"},
      {25, "lucky_buy.buy_id", "N 1 2"},
      {25, "lucky_buy.buy_count", "N 1 2"},
      {25, "lucky_reward.buy_id", "N 1 2"},
      {25, "medal_id", "N 1 2 3 4"},
      {25, "client_pos", "N 1 2 3 4 5 6 7 8"},
      {25, "buy_id", "N 1201 1202 1203 1204"},
      {25, "exchange_id", "N 1103 1104 1105 1106"},
      {25, "count", "N 1"},
      {25, "libaoma", "N STEELFOX FULLTANK"},
      {27, "taskstdid", "N 1001 1002 1003 1004 1005 1006 1031"},
      {23, "buy_paintings.id", "Q SELECT key FROM StdPaint WHERE key NOT IN (SELECT paint FROM paint WHERE role = ?)"},
      {23, "buy_paintings.mode", "N 0"},
      {23, "id_list", "Q SELECT paint FROM paint WHERE role = ?"},
      {23, "painting_id", "T StdPaint"},
      {23, "=id", "T StdPaint"},
      {24, "day", "N 1 4 5 9"},
      {24, "reward_id", "N 103 107"},
      {32, "group_id", "N 2"},
      {32, "task_id", "Q SELECT key FROM StdCarnivalTask WHERE Carnival = 201"},
      {32, "active_id", "N 2040"},
      {32, "discount_id", "N 201"},
      {60, "taskstdid", "N 1 2 3"},
      {62, "group_id", "N 1"},
      {62, "task_id", "Q SELECT key FROM StdHalfMonthTask WHERE HalfMonth = 11"},
      {62, "active_id", "N 1040 1080"},
      {33, "science_unlock.science_id",
       "Q SELECT key FROM StdScience WHERE key BETWEEN 10000 AND 49999 AND apply_warshiptype AND skill_tier = 1"},
      {33, "science_unlock.page_idx",
       "Q SELECT p.key FROM StdSciencePage p JOIN StdScience s ON type = apply_warshiptype WHERE s.key = {science_id} "
       "AND "
       "p.key % 100 = 1"},
      {33, "tcm_science_levelup.science_id", "Q SELECT skill FROM science WHERE role = ?"},
      {33, "tcm_science_levelup.page_idx", "Q SELECT page FROM science WHERE role = ? AND skill = {science_id}"},
      {33, "science_reset.vehicle_type", "N 1 2 3 8"},
      {33, "science_reset.page_idx",
       "Q SELECT page FROM science WHERE role = ? AND level > 0 AND page / 100 = {vehicle_type}"},
      {33, "research_levelup.science_id",
       "Q SELECT key FROM StdScience WHERE key BETWEEN 10000 AND 49999 AND apply_warshiptype = {vehicle_type} AND "
       "skill_tier = 0"},
      {33, "titem.item_id", "Q SELECT item_id FROM StdRowUnlock WHERE item_exp"},
      {33, "page_unlock.page_idx", "Q SELECT key FROM StdSciencePage WHERE type = {vehicle_type} AND price"},
      {33, "science_id", "T StdScience"},
      {33, "page_idx", "T StdSciencePage"},
      {33, "item_id", "T StdItem"},
      {22, "level", "N 0 1 2"},
      {22, "=id", "N 1 2 5"},
      {31, "lottery_id", "N 1 5 6"},
      {31, "lottery_mode", "N 1 2 3"},
      {31, "activie", "N 15 25 30"},
      {36, "=count", "N 1"},
      {37, "itemid", "N gold30 gold1800 black30"},
      {37, "activity", "Q SELECT ''"},
      {38, "factory_id", "T StdFactory"},
      {40, "get_grade_award.grade", "Q SELECT min FROM StdSports"},
      {40, "single", "N 1"},
      {39, "memberid", "Q SELECT id FROM crew WHERE role = ?"},
      {39, "itemid", "Q SELECT key FROM StdItem WHERE item_to_param1 = 6 AND item_type = 1"},
      {41, "awardstdid", "T StdFirstrechargeAward"},
      {42, "fundtaskid", "Q SELECT key FROM StdFundtask WHERE fund = {fundid}"},
      {42, "fundid", "T StdGrowthFund"},
      {48, "=id", "N 21 32 33"},
      {64, "packet_id", "N 1"},
      {64, "item_idx", "Q SELECT key FROM StdSelectGiftAward WHERE StdSelectGiftId = 1"},
      {35, "task_reward.id", "N 68zhongshengka"},
      {35, "reward_type", "N 2"},
      {35, "tcm_get.id", "N 2 23"},
      {41, "cardname", "Q SELECT name FROM card WHERE role = ?"},
      {41, "rewardid", "N 1 2 3"},
      {43, "exchange_id", "N 1 2 3"},
      {43, "exchange_type", "N 1"},
      {43, "synthesis_id", "T StdSynthesis"},
      {50, "card_list", "T Stdmobilization"},
      {53, "id_list", "Q SELECT key FROM StdBattlepassAward WHERE Level <= 8"},
      {53, "stdid", "N 3"},
      {53, "buy_count", "N 1"},
      {53, "taskstdid", "T StdTaskBattlePass"},
      {56, "science.id", "Q SELECT key FROM StdCommanderSkill WHERE skill_tier = 1"},
      {56, "unlock_page.", "N 2 3"},
      {56, "page_idx", "N 1"},
      {56, "rank_up/titem.itemid", "Q SELECT DISTINCT Upgrade_itemid FROM StdCommanderUpgrade"},
      {56, "itemid", "Q SELECT key FROM StdItem WHERE item_to_param1 = 10 AND item_type = 1"},
      {56, "rank_up.commanderid", "Q SELECT id FROM commander WHERE role = ? AND rank < 5"},
      {56, "commanderid", "T StdCommander"},
      {56, "stdid", "T StdCommander"},
      {56, "=id", "T StdCommanderSkill"},
      {57, "taskstdid", "T StdVechilePromotieTask"},
      {57, "promoteid", "T StdVechilePromote"},
      {61, "change_show/ttitledata.title_id", "Q SELECT key FROM StdTitle WHERE Type < 5"},
      {61, "change_show/ttitledata.show_id",
       "Q SELECT key FROM StdTitle WHERE Type = (SELECT Type FROM StdTitle WHERE key = {title_id})"},
      {61, "", "T StdTitle"},
      {66, "rewardid", "T StdRichmanProgress"},
      {66, "taskid", "T StdRichmanTask"},
      {67, "blueprintid", "T StdBluePrint"},
      {67, "skillid", "T StdBluePrintSkill"},
      {67, "skill", "T StdBluePrintSkill"},
      {72, "std_id", "T StdDailyGift"},
      {72, "gift_type", "N 0 1 2 3"},
      {69, "taskid", "T StdRecordTask"},
      {70, "id_list", "Q SELECT key FROM StdBattlepassAward WHERE Level <= 8"},
      {70, "battlepass_type", "N 1"},
      {73, "take_off.inst_id", "Q SELECT id FROM command_piece WHERE role = ? AND place"},
      {73, "inst_id", "Q SELECT id FROM command_piece WHERE role = ?"},
      {74, "=std_id", "Q SELECT n.key FROM StdVehicleStudyNode n JOIN vehicle ON n.key / 100 = vehicle WHERE role = ?"},
      {74, "level_up.vehicle", "Q SELECT vehicle FROM vehicle WHERE role = ? AND vehicle = {std_id} / 100"},
      {74, "vehicle", "Q SELECT vehicle FROM study WHERE role = ?"},
      {75, "vehicle",
       "Q SELECT DISTINCT vehicle FROM StdVehicleStudyNode n JOIN vehicle ON n.key / 100 = vehicle WHERE role = ?"},
      {75, "task_id", "Q SELECT task FROM study_task WHERE role = ?"},
      {76, "source_equip_id", "Q SELECT equip FROM equip_forge JOIN equip ON id = equip WHERE role = ? AND slot = 0"},
      {76, "target_equip_id",
       "Q SELECT id FROM equip WHERE role = ? AND id <> {source_equip_id} AND kind = (SELECT kind FROM equip WHERE id "
       "= "
       "{source_equip_id})"},
      {76, "unlock_slot.equip_id", "Q SELECT id FROM equip WHERE role = ? AND kind BETWEEN 23000 AND 29999"},
      {76, "equip_id", "Q SELECT equip FROM equip_forge JOIN equip ON id = equip WHERE role = ?"},
      {76, "slot_index", "N 1 2"},
      {82, "take_member.memberid", "Q SELECT member FROM friendship WHERE role = ?"},
      {82, "member", "Q SELECT key FROM StdMember WHERE KnowValue"},
      {82, "itemid", "Q SELECT key FROM StdItem WHERE item_type = 1 AND material_type = 12"},
      {101, "applyid", "Q SELECT asks FROM friend_request WHERE role = ?"},
      {101, "friend_del.friendid", "Q SELECT other FROM friend WHERE role = ?"},
      {101, "sendroles", "Q SELECT giver FROM friend_gift WHERE receiver = ?"},
      {102, "sweep_level.levelid", "N 1 2 3 4 6"},
      {102, "pve_alone.levelid", "N 7"},
      {102, "pve_alone.stdmodeid", "N 701"},
      {102, "stdmodeid", "T StdTeamMode"},
      {102, "matchmodeid", "T StdCustomMatchConfig"},
      {104, "itemid", "T StdLegionContribution"},
      {104, "buy_id", "N 1001 2001"},
      {104, "buy_count", "N 1"},
      {104, "nameid", "Q SELECT id FROM guild"},
      {104, "min_id", "N 0"},
      {104, "max_id", "N 99"},
      {104, "armyid", "Q SELECT id FROM guild"},
      {104, "skill_id", "T StdBianconeriskills"},
      {106, "invitation_code", "C"},
      {107, "count", "N 1"},
      {0, "itemid", "T StdItem"},
      {0, "equipid", "Q SELECT id FROM equip WHERE role = ?"},
      {0, "vehicle_type", "N 1 2 3 8"},
      {0, "vehicle", "Q SELECT vehicle FROM vehicle WHERE role = ?"},
      {0, "role", "R"},
      {0, "friendid", "R"},
      {0, "applyid", "R"},
      {0, "blackid", "R"},
      {0, "memberid", "R"},
  };

  std::string ValueOf(const std::string& record, const std::string& member) {
    const std::string whole = (record == request_ ? "" : request_ + "/") + record + "." + member;
    const auto about = std::ranges::find_if(kMeanings, [&](const Meaning& one) {
      if (one.type && one.type != type_) return false;
      if (one.member.starts_with('=')) return one.member.substr(1) == member;
      return (one.member.find('.') == one.member.npos ? member : whole).find(one.member) != std::string::npos;
    });
    if (about == std::end(kMeanings)) return std::to_string(Below(12));
    const auto roles = world_.db.Rows<localserver::RoleId>("SELECT id FROM role");
    const localserver::RoleId any = roles[Below(roles.size())];
    const std::string rest = Filled(about->from.substr(std::min<std::size_t>(2, about->from.size())));
    std::vector<std::string> values;
    switch (about->from[0]) {
      case 'R': return std::to_string(any);
      case 'C': return localserver::InviteCode::Of(any);
      case 'N': ForEachPart(rest, " ", [&](std::string_view one) { values.emplace_back(one); }); break;
      case 'T':
        for (const auto& row : TableSet::Game()->GetMetaDataMap(*FindRowClass(rest)))
          values.push_back(std::to_string(row->GetProtoID()));
        break;
      case 'Q':
        LoadTables(rest);
        values = rest.find('?') == rest.npos ? world_.db.Rows<std::string>(rest)
                                             : world_.db.Rows<std::string>(rest, !oddness_ || Below(4) ? who_ : any);
    }
    return values.empty() ? "0" : values[Below(values.size())];
  }

  // Replaces "{member}" in the query by the request's own values. These are in a table, so that the database caches one
  // statement for all requests.
  std::string Filled(std::string_view text) {
    std::string filled(text);
    for (std::size_t at; (at = filled.find('{')) != filled.npos;) {
      const std::size_t end = filled.find('}', at);
      const std::string member = filled.substr(at + 1, end - at - 1);
      world_.db.Run("INSERT OR REPLACE INTO temp.told VALUES (?, ?)", member,
                    ReadNumber<std::int64_t>(told_[member]).value_or(0));
      filled.replace(at, end - at + 1, "(SELECT value FROM temp.told WHERE member = '" + member + "')");
    }
    return filled;
  }

  // Copies the tables that a query reads into the database: `key`, and the numeric columns by their names.
  void LoadTables(std::string_view query) {
    ForEachPart(query, " (),", [&](std::string_view word) {
      const RowClass* table = word.starts_with("Std") ? FindRowClass(word) : nullptr;
      if (!table || !loaded_.insert(table).second) return;
      std::string names = "key";
      std::set<std::string> known;  // some names differ only in upper and lower case
      std::vector<const Column*> columns;
      for (const Column& column : table->columns)
        if ((column.kind == ColumnKind::Int || column.kind == ColumnKind::Bool) &&
            known.insert(Small(column.name)).second) {
          names += Format(", \"{0}\"", column.name);
          columns.push_back(&column);
        }
      world_.db.Execute(Format("CREATE TEMP TABLE {0} ({1})", table->name, names));
      for (const auto& row : TableSet::Game()->GetMetaDataMap(*table)) {
        std::string values = std::to_string(row->GetProtoID());
        for (const Column* column : columns)
          values += Format(", {0}", column->kind == ColumnKind::Int ? row->Member<std::int32_t>(*column)
                                                                    : int(row->Member<bool>(*column)));
        world_.db.Execute(Format("INSERT INTO temp.{0} VALUES ({1})", table->name, values));
      }
    });
  }

  void Cheat(localserver::Player player, std::string_view line) {
    localserver::Lobby::Words words;
    ForEachPart(line, " ", [&](std::string_view word) { words.emplace_back(word); });
    const auto* cheat = world_.lobby.FindCheat(words.front());
    if (!cheat) throw std::invalid_argument("kBefore has a cheat that isn't there: " + words.front());
    words.erase(words.begin());
    world_.lobby.Do(line, [&] { (*cheat)(player, words); });
  }

  const proto::Command* RowOf(const MessageObject& request) const {
    return *std::ranges::find_if(rows_, [&](const proto::Command* one) { return request.Is(one->type, one->command); });
  }

  static std::string NameOf(const proto::Command& row) { return Format("{0}/{1}", int(row.type), row.name); }
  static std::string NameOf(const proto::Record& record) {  // without the area
    const std::string name = Small(record.name);
    return name.substr(name.find('.') + 1);
  }
  static bool Is(const proto::Command& row, std::span<const std::string_view> names) {
    return std::ranges::count(names, NameOf(row)) > 0;
  }

  // Usually chooses a request that was never granted yet.
  const proto::Command* Choose() {
    for (int tries = Below(3) ? 20 : 1;; --tries) {
      const proto::Command* row = rows_[Below(rows_.size())];
      if (Is(*row, kSeldom) && Below(30)) continue;
      if (tries <= 1 || !granted_.contains(row)) return row;
    }
  }

  static void Number(std::string& out, std::uint64_t value) {
    for (; value > 127; value >>= 7) out += char(value | 128);
    out += char(value);
  }
  static std::string Small(std::string_view name) {
    std::string small(name);
    std::ranges::transform(small, small.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return small;
  }

  void Write(const proto::Record& record, std::string& out) {
    static constexpr std::uint64_t kNumbers[] = {0,    1, 100, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0xFFFFFFFFFFFFFF85,
                                                 ~0ull};
    static const std::string kTexts[] = {
        "",         "-1",     "99999999999999999999",   "'; DROP TABLE role; --", "%", "[url=x]x[/url]",
        "\xff\xfe", "\u202e", std::string(20'000, '['), std::string("a\0b", 3)};
    using proto::Kind;
    const std::string recordName = NameOf(record);
    for (const proto::Field& field : record.fields) {
      const std::string name = Small(field.name);
      std::size_t count = field.rule != proto::Rule::Repeated ? 1 : longest_ > 3 ? longest_ : 1 + Below(longest_);
      std::string value = ValueOf(recordName, name);
      told_[name] = value;
      for (; count > 0 && out.size() < 60'000; --count) {
        const bool odd = oddness_ && Below(oddness_) == 0;
        if (count > 1 && count < 10 && Below(2)) value = ValueOf(recordName, name);  // else the value is duplicated
        const int form = field.kind == Kind::Float ? 5 : field.kind >= Kind::Text ? 2 : 0;
        Number(out, std::uint64_t(field.number) << 3 | std::uint64_t(form));
        if (form == 5) {
          out += std::string(4, char(Below(256)));
        } else if (field.kind == Kind::Enum) {
          const auto& values = static_cast<const proto::Enum*>(field.type)->values;
          Number(out, std::uint64_t(values[Below(values.size())].number));
        } else if (form == 0) {
          Number(out, field.kind == Kind::Bool ? Below(2)
                      : odd                    ? kNumbers[Below(std::size(kNumbers))]
                                               : std::strtoull(value.c_str(), nullptr, 10));
        } else {
          // Also other texts for the same number, such as "03".
          std::string inner = !odd ? value : Below(3) ? kTexts[Below(std::size(kTexts))] : "0" + value;
          if (field.kind == Kind::Record) inner.clear(), Write(*static_cast<const proto::Record*>(field.type), inner);
          Number(out, inner.size());
          out += inner;
        }
      }
    }
  }

  localserver::World& world_;
  std::mt19937 random_;
  std::vector<const proto::Command*> rows_;
  std::set<const proto::Command*> granted_;
  struct Refusals {
    std::map<std::uint32_t, int> codes;  // how often, by error number
    std::string last;                    // the last of these requests
  };
  std::map<const proto::Command*, Refusals> refused_;  // requests that weren't granted yet
  std::set<const RowClass*> loaded_;
  std::map<std::string, std::string> told_;  // the request's fields so far, by name
  localserver::RoleId who_ = 0;
  int type_ = 0;
  std::string request_;                    // name of the request's record
  std::size_t oddness_ = 0, longest_ = 1;  // one in this many values is invalid, 0: none; length of the longest list
};
