/*
 * Brings the client and the local server into the states that screens need before a test can open
 * them. Some functions fill client singletons directly or hand the client a made-up server record.
 * Others change the server's data inside Lobby::Do and then step the rig until the client has
 * caught up. Several return a Param for the screen to open, and an empty one means that the screen
 * finds its data in the shared state. Prepare stocks the server, and SetGuild switches the
 * player's guild on or off from there. Leave clears battle reports, the waiting flag and the match
 * afterwards, so that one screen's subject doesn't leak into the next.
 */
#pragma once

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/results/SampleReport.h"
#include "battle/results/ShowResults.h"
#include "core/event/EventSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "lobby/login/LoginNoticeUILogic.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Comrades.h"
#include "localserver/social/guild/GuildWar.h"
#include "localserver/social/guild/Guilds.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_TEAM.h"
#include "resources/looks/Currency.h"
#include "rules/garage/EquipForging.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/RankBoard.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/rewards/RewardData.h"
#include "widgets/teams/TeamRooms.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

// These classes serve as template arguments here and nothing more, so declarations are enough.
class BoxPreviewUILogic;
class DepotMainUILogic;
class ToastUILogic;

// What the screens of ScreenWays.h are about.
namespace screen_ways {

using PROTO_VEHICLE::stEquip;

constexpr std::uint32_t kThreeStars = 23001, kFiveStars = 25001, kFinished = 20001;  // main guns: rows of StdEquip

// Makes a message of the record and hands it straight to the event system, so a screen can get
// data that no server has sent.
template <class T> void Receive(T record) {
  EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(std::move(record)));
}
// Opens a screen over the current one and returns once the waiting frame is gone. The result of
// Until isn't checked, so a frame that stays doesn't fail the test here.
template <class T> void Push(LobbyRig& rig, Param param = {}) {
  UISubsystem::PushUIPlugin<T>(nullptr, std::move(param));
  rig.Step(0.6);
  rig.Until([&rig] { return !rig.Shown("WaitingFrame"); });  // with a distant server
}

// The main screen alone, without what opens over it after a login.
inline void OpenMain(LobbyRig& rig) {
  Push<DepotMainUILogic>(rig);
  // A window may still come up a moment after the main screen was on top, so two quiet looks in a
  // row are needed. With one popup at the first look, quiet goes 0, 1, 2 and the loop ends after
  // three rounds. Twelve rounds are the limit, in case windows keep coming.
  for (int i = 0, quiet = 0; i < 12 && quiet < 2; ++i) {
    rig.Step(1.1);
    const bool alone = UISubsystem::IsTop<DepotMainUILogic>();
    quiet = alone ? quiet + 1 : 0;
    if (!alone) UISubsystem::PopUIPlugin();
  }
}

// ---- what the player has

// Of several the one with the lowest id: after each login they are the same.
inline const stEquip& Weapon(std::uint32_t kind) {
  // False sorts before true, so weapons of the wanted kind come first, and among them the lowest
  // id wins. Ids compare as text: "10" comes before "9". If the player has no weapon of this kind,
  // the result is one of another kind, so Prepare has to run first.
  const auto order = [kind](const stEquip& one) { return std::pair(one.EquipStdID != kind, std::string(one.EquipID)); };
  // The reference points into the manager's list, which must not be empty. Copy what you need
  // before a step that may change the list.
  return *std::ranges::min_element(EquipManager::Ins().mEquipList, {}, order);
}
inline EquipPlaceParam PlaceOf(std::uint32_t kind, std::uint32_t place) { return {Weapon(kind).EquipID, place}; }
// Picks by the id as text, as Weapon does, but std::ranges::min returns a copy of the part. The
// list must not be empty.
inline Param AdvancedPart() {
  return std::ranges::min(AdvencePartManager::Ins().mAdPartList, {},
                          [](const auto& part) { return std::string(part.AdvencePartID); });
}
// Needs at least one piece that isn't equipped, because front() has no answer for an empty list.
inline Param Piece() { return *CommandRoomManager::Ins().GetCommandRoomAllNotEquipped().front(); }
inline std::shared_ptr<ItemData> InBag(LobbyRig& rig, std::uint32_t item) {
  // Gives items only when the bag has none, so repeated calls don't pile them up.
  if (!ItemManager::GetItemCountOnly(item)) {
    rig.World().lobby.Do("an item",
                         [&] { rig.Player().Give({item, 5}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
    EXPECT_TRUE(rig.Until([item] { return ItemManager::GetItemCountOnly(item) > 0; }));  // the server may be distant
  }
  return *std::ranges::find(ItemManager::ItemInfoList(), item, &ItemData::ItemStdID);
}
inline std::string NameOf(std::uint32_t item) { return L(GetMetaData<StdItem>(item)->item_name); }
inline std::shared_ptr<ObtainItemData> Obtained() {
  const auto items = ObtainItemData::CreatObtainItemData();
  for (const std::uint32_t item : {kSteel, kOptics, kCrate, kSilver}) items->Add(ItemData::CreatItemData(item, 12));
  return items;
}
inline BuyConfirmParam Purchase(std::uint32_t item) {
  return {.BuyItemData = ItemData::CreatItemData(item, 30),
          .Price = 4500,
          .Left = Format(L("ID_ShopID_BuyCount"), 30),
          .CurrencyIcon = UICommonUtil::GetCurrencySpriteName(PROTO_ITEMPACK::CurrencyType_Silver, false)};
}

// A gift bag for play money, as the server offers it for a while.
inline Param Offer(std::uint32_t id, std::vector<PROTO_FLASHSALEGIFT::TItem> items) {
  // The id also sets the begin time and the opening type: 31 gives type 5, while 30 gives 0.
  PROTO_FLASHSALEGIFT::TGiftInfo bag{
      .ID = id, .SurplusTime = 100'000, .RMBID = "bag.3", .BeginTime = id, .OpenGiftType = id > 30 ? 5u : 0u};
  // The first item is the main one and the rest go along with it, so the caller must pass at least
  // one item.
  bag.MainItem.Make() = items.front();
  bag.OtherItem.assign(items.begin() + 1, items.end());
  // The list gets a second bag that differs in its ID alone. Pass an id other than 1, or the two
  // can't be told apart.
  auto other = bag;
  other.ID = 1;
  Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {bag, other}});
  return {};
}
// Something to hold: an item of a small window.
inline Ref<engine::Node> Held(LobbyRig& rig) {
  Push<BoxPreviewUILogic>(rig, BoxPreviewParam{L("ID_DialogTitle"), {{kCrate, 1}}});
  return rig.Find("Tile");
}

// ---- battles

// The player and others, before and during a battle.
inline void MeetPlayers(int count, EBattleMode mode = EBattleMode::EBattleModeNormal) {
  ArenaMatch& match = ArenaMatch::Ins();
  // Both modes are set together, so that code reading either one sees the same battle.
  match.BattleMode = match.OnlyBattleMode = mode;
  match.ArenaMapName = "ID_Map_3";
  match.ClientSceneName = "Ringmere";
  match.ClientMapId = 3;
  PVEDataManager::Ins().mCurSelectClimbTower = 4;
  SpecialBattle::Ins().floor = GetMetaData<StdClimbingTower>(4);
  std::vector<PROTO_ARENA_LOADING::TArenaPlayer> players;
  for (const auto& from : SampleReport{.players = count}.Make().reports) {
    auto& player = players.emplace_back();
    // The size is taken after emplace_back, so indices start at 1.
    player.roleIndex = player.index = std::uint32_t(players.size());
    player.rolename = from.roleName;
    player.camp = from.camp;
    player.stdVehidleID = from.stdVehicleID;
    player.Level = from.level;
    player.army_name = from.army_name;
  }
  // Must come before the loop at the end, which changes the roster's own players.
  ArenaRoster::Ins().Fill(players, 3);
  PROTO_ARENA_LOADING::TDefendAthenaRule rule;
  for (const auto& [condition, value] : {std::pair(1, 3u), {3, 85u}}) {
    // The operand of decltype isn't evaluated, so back() does no harm there. It just names the
    // type that the number is converted to.
    rule.purpose.emplace_back().id = decltype(rule.purpose.back().id)(condition);
    rule.purpose.back().p = value;
  }
  PVEDataManager::Ins().SM_DefendAthenaRule = rule;
  // Derives varied but repeatable numbers from the index. Player 3 is still loading at 40, with 21
  // % 5 = 1 kill and 4130 + 70 = 4200 damage. Player 5 is at 100, with no kills and 70 damage, so
  // a zero is on show too.
  for (auto& player : ArenaRoster::Ins().ArenaLoadingPlayers) {
    player.Process = player.Player.index % 3 ? 100 : 40;
    player.KillCount = int(player.Player.index * 7 % 5);
    player.DamageCount = player.KillCount * 4130 + 70;
  }
}
// Count and mode are template arguments, which leaves a function that takes just the rig, like
// WithGuild.
template <int kCount, EBattleMode kMode = EBattleMode::EBattleModeNormal> Param Meet(LobbyRig&) {
  MeetPlayers(kCount, kMode);
  return {};
}
inline BattleReportDataManager& Reports() { return BattleReportDataManager::Ins(); }
// The report has to be in place before the result screen is asked for. The long step gives that
// screen time to play.
template <EMatchMode kMode> void FinishBattle(LobbyRig& rig) {
  Reports().ArenaReportData = SampleReport{.mode = kMode}.Make();
  ShowBattleResultUI();
  rig.Step(4);
}
inline Param FinishConvoy() {
  // The roster and the report both come from a sample of four players, so keep the two counts
  // equal.
  MeetPlayers(4, EBattleMode::EBattleModePVEEscort);
  Reports().PVEReportData = {.matchMode = 4,
                             .difficultLevel = 2,
                             .success = true,
                             .reports = SampleReport{.players = 4}.Make().reports,
                             .escort = {{.progress = 82, .useTime = 252, .star = 3}}};
  Reports().PVEReportData->escort.front().purpose = {
      {.id = 1, .p = 2, .success = true}, {.id = 2, .p = 41}, {.id = 3, .p = 88, .success = true}};
  return {};
}
// Unlike FinishConvoy, this leaves the roster and the match mode as they are.
inline Param FinishEndless() {
  PROTO_ARENA_LOGIC::TSM_ENDLESS_FIGHT_REPORT endless{.endless_round = 12, .use_seconds = 492};
  const auto usual = SampleReport{.players = 4}.Make();
  endless.reports.assign(usual.reports.begin(), usual.reports.end());
  Reports().EndlessReportData = endless;
  return {};
}
inline PROTO_TEAM::TSM_TEAM_MATCH_ENTER Queued(std::uint32_t mode) {
  // Marks the client as waiting for a match, besides building the answer. Leave takes the mark
  // back.
  MatchDatas::Ins().Waits = true;
  return {.CanCancel = true, .MatchUnitID = "1", .TeamModeID = mode};
}

// Sends the request and returns without waiting for an answer, so the caller has to step the rig
// before using the room.
inline void CreateRoom(std::string password) {
  NetSubsystem::Send(PROTO_TEAM::TCM_TEAM_CREATE_CUSTOM{.RoomName = "Steel Fox",
                                                        .Password = std::move(password),
                                                        .TeamModeID = 801,
                                                        .RoleNum = 8,
                                                        .MatchModeID = 208,
                                                        .MapID = 2,
                                                        .BattleMode = 1,
                                                        .bWarchWar = true});
}

inline Param Notice() { return LoginNoticeParam{L("ID_AgeTips_Title"), L("ID_AgeTips_Desc")}; }
// A question with everything that a dialog can show.
inline DialogData Question() {
  return {.Desc = L("ID_ForgeInheritDialog"),
          .OKStr = L("ID_OK"),
          .CancelStr = L("ID_Cancel"),
          .Title = L("ID_DialogTitle"),
          .Desc2 = L("ID_Vehicel_Pos_Check_Tips_Des_Sub"),
          .TitleEx = L("ID_Vehicel_Pos_Check_Tips_Title")};
}

// ---- the server's side of it

// Weapons with skills and forged attributes, a vehicle with some ranks, a guild of somebody else, and places in all
// rankings.
inline void Prepare(LobbyRig& rig) {
  localserver::Lobby& lobby = rig.World().lobby;
  lobby.Do("weapons", [&] {
    const localserver::Player player = rig.Player();
    // The same three-star weapon is added twice on purpose of having duplicates, which is the case
    // that Weapon's order by id settles.
    for (const auto& [kind, rank, level] :
         {std::tuple(kFinished, 3u, 5u), {kThreeStars, 2u, 1u}, {kThreeStars, 2u, 1u}, {kFiveStars, 2u, 1u}}) {
      stEquip weapon{.EquipStdID = kind, .Rank = rank, .Level = level};
      if (kind != kFinished) weapon.Equipskill = {{0, kind == kFiveStars ? 67003u : 67001u, 2}, {1, 67002, 4}};
      // Goes on with the weapon that Add returns, because SetForging below has to be given the one
      // that the player now owns.
      weapon = localserver::Equips::Add(player, weapon);
      const auto library = EquipForging::Library(weapon);
      // Forges two places at most, or fewer if the weapon has fewer. Slots count from 1 while the
      // library counts from 0. The first attribute gets the highest value of its range 5, the
      // second that of range 4.
      for (int i = 0; i < std::min(2, EquipForging::Places(weapon)); ++i) {
        const AttributeKind& attribute = library[std::size_t(i)];
        weapon.EquipForge.push_back(
            {.SlotIndex = std::uint32_t(i + 1),
             .ForgeCount = 3,
             .Prop = EquipForging::PropOf(attribute, {attribute.number, RangeOf(attribute, 5 - i).highest, 5 - i})});
      }
      localserver::Equips::SetForging(player, weapon);
    }
    localserver::Garage::SetRank(player, kKestrel, 4);
    // These guilds belong to accounts of their own, so the player stays without one until SetGuild
    // decides.
    for (const auto& [leader, guild] : {std::pair("Marta", "Copper Foxes"),
                                        {"Olga", "Salt Owls"},
                                        {"Tomas", "Grey Herons"},
                                        {"Ivo", "Night Otters"}}) {
      localserver::Player other =
          lobby.Of(lobby.Part<localserver::Accounts>().Login(leader, std::string("secret of ") + leader));
      lobby.CreateRole(other, leader);
      other.SetLevel(20);
      other.Give({kGold, 90'000});
      lobby.Part<localserver::Guilds>().Found(other, {.Name = guild, .JoinLevel = 5});
    }

    std::int64_t points = 0;
    for (const localserver::RoleId role : lobby.db.Rows<localserver::RoleId>("SELECT id FROM role LIMIT 8")) {
      // Raised before use: the first role adds 100 points, the eighth 800. Different scores keep
      // these roles from tying. Boards of guilds are left out, since the scores here are added for
      // roles.
      points += 100;
      for (const StdRank& board : GetMetaDataMap<StdRank>())
        if (!RankBoards::IsOfGuilds(std::uint32_t(board.id)))
          lobby.Part<localserver::Scores>().Add(std::uint32_t(board.id), role, points);
    }
  });
  rig.Step(1);
}
// Two members who have given something, a battle of the guild war, and somebody who would like to join.
inline void Gather(localserver::Player& leader) {
  using localserver::BattleResult;
  localserver::Lobby& lobby = leader.lobby;
  auto& guilds = lobby.Part<localserver::Guilds>();
  const localserver::Guild guild = guilds.Need(leader);
  const auto people = lobby.db.Rows<localserver::RoleId>(
      "SELECT id FROM role WHERE level > 8 AND id <> ? AND id NOT IN (SELECT role FROM guild_member) LIMIT 3",
      leader.role);
  // The first person stays an applicant, and the others become members who contribute. With fewer
  // than two people found, the guild gets no new members.
  for (std::size_t i = 0; i < people.size(); ++i) {
    localserver::Player one = lobby.Of(people[i]);
    guilds.Apply(one, guild.id);
    if (i == 0) continue;
    // The first application is still open here, so the list holds two. Taking the last one relies
    // on new applications being listed at the end.
    guilds.Answer(leader, {guilds.ApplicationsTo(guild).List.back().ID}, true);
    guilds.Contribute(one, 500);
    lobby.db.Run("INSERT INTO guild_skill_given VALUES (?, ?, ?)", guild.id, one.role, 300);
  }
  guilds.Gain(guild, 3000);
  // Has no condition, so it reaches the members of all guilds. It must run after the last one has
  // joined and before the battle is counted.
  lobby.db.Run("UPDATE guild_member SET joined = joined - 100000");  // newcomers don't fight in wars
  BattleResult battle{.battle = "1", .matchMode = localserver::GuildWar::kMode, .seconds = 300};
  // Seats the members of every guild, not just the leader's, all with the same results.
  for (const std::string& role : lobby.db.Rows<std::string>("SELECT role FROM guild_member")) {
    auto& seat = battle.seats.emplace_back();
    seat.role = role;
    seat.present = true;
    seat.orders = 100;
    seat.stats = {{BATTLEPROP::EBattleStatAtkKill, 3}, {BATTLEPROP::EBattleStatAtkOut, 20'000}};
  }
  lobby.Part<localserver::GuildWar>().Count(battle);
}
// Whether the player has a guild of their own. Its war is open, also if midnight has ended it since the last time.
inline void SetGuild(LobbyRig& rig, bool wanted) {
  auto& guilds = rig.World().lobby.Part<localserver::Guilds>();
  // Stands before the early return below, because a guild kept from an earlier call needs its war
  // opened again too.
  if (wanted)
    rig.World().lobby.Do("a war", [&] {
      localserver::Player player = rig.Player();
      (*rig.World().lobby.FindCheat("war"))(player, {});
    });
  if (guilds.Of(rig.Player().role).has_value() == wanted) return;
  rig.World().lobby.Do("a guild", [&] {
    localserver::Player player = rig.Player();
    if (wanted) {
      guilds.Found(player, {.Name = "Iron Wolves", .JoinLevel = 1});
      Gather(player);
      return guilds.SendAll(player);
    }
    // Everybody else goes first, so that the guild ends with the player as its last member.
    for (const auto& one : guilds.Members(guilds.Need(player)))
      if (one.role != player.role) guilds.Expel(player, one.role);
    guilds.End(player);
  });
  // The server has changed already, but the client learns of it later. Screens read the client's
  // state, so wait for that.
  EXPECT_TRUE(rig.Until([wanted] { return LegionDataMod::Ins().Exist() == wanted; }));
  // Gives the toast time to appear, or it could come up after the cleanup and cover the next
  // screen.
  rig.Step(0.5);
  UISubsystem::DestoryClearUp<ToastUILogic>();  // which says so
}
inline Param WithGuild(LobbyRig& rig) {
  SetGuild(rig, true);
  return {};
}

// Ends what the last screen was about, or the main screen would return to it.
inline void Leave() {
  // Asks to leave only when there is a room.
  if (OwnTeamRoom()) DepotStageEvent::SendToServerExitTeam();
  MatchDatas::Ins().Waits = false;
  BattleReportDataManager& reports = Reports();
  reports.ArenaReportData.reset();
  reports.PVEReportData.reset();
  reports.PVERaceReportData.reset();
  reports.PVEClimbTowerReportData.reset();
  reports.EndlessReportData.reset();
  reports.mArenaBeforeBattle.clear();
  // Resets the whole match, including the mode and map from MeetPlayers. The roster, the tower
  // floor and the defence rule stay until MeetPlayers sets them again.
  ArenaMatch::Ins() = {};
  GlobalDatas::Datas().IsMilitaryUp = false;
  GlobalDatas::Datas().MilitaryUpStart = 0;
}

}  // namespace screen_ways
