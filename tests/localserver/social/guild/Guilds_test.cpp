// Guilds as their members' clients know them, after any sequence of requests.
#include "localserver/social/guild/Guilds.h"

#include "core/stage/IStageEventProcessor.h"
#include "engine/engine.h"
#include "engine/several.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/NameLooks.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Chat.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/GuildLogs.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/access.h"
#include "rules/lobby/Errors.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/row_names.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <deque>
#include <random>

// Yields the rows that tie a message to the client function which handles it; Visitor::Read goes
// through them. It has to stand out here, since inside the unnamed namespace the name would mean
// something else, local to this file.
StageMessages GuildMessages;

namespace {

using namespace localserver;
using namespace PROTO_ARMY_FRAME;
constexpr auto kGuildArea = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME;

// A player with the data of their client, which survives broken connections.
class Visitor {
public:
  // Runs work with this player's client data in place of the current one, since the client code
  // reaches its data through globals and all visitors share one process. The destructor of turn
  // swaps back once the result has been made, also if work throws. The result is returned by
  // value, so it can be used after the swap. Calls for the same visitor must not be nested: the
  // second Swap would take the data out again.
  template <class F> auto In(F work) {
    struct Turn {
      engine::Aside& aside;
      explicit Turn(engine::Aside& one) : aside(one) { aside.Swap(); }
      ~Turn() { aside.Swap(); }
    } turn(aside_);
    return work();
  }
  Visitor(World& world, const std::string& name) : client(world, name) {
    In([&] {
      // Engine and Uid are set within In, so each visitor has their own. The client is made before
      // that, since the role's number is looked up by its name in the database.
      engine_ = std::make_unique<engine::Engine>();
      uid = world.db.First<std::string>("SELECT id FROM role WHERE name = ?", name).value_or("");
      GlobalDatas::Datas().Uid = uid;
    });
  }
  ~Visitor() {
    // The engine has to go while its own data is in place. Left to the destructor of engine_, it
    // would go while other data is current.
    In([&] { engine_.reset(); });
  }
  // Takes the client's turn, then hands the messages that came since the last call to the game's
  // own handlers, in the order of their arrival; read_ remembers how far it got. Errors and
  // messages of other areas are passed over, as they aren't part of the guild's data that the
  // tests compare.
  void Read() {
    client.Turn();
    In([&] {
      for (; read_ < client.received.size(); ++read_)
        for (const StageMessage& row : GuildMessages())
          if (const MessageObject& one = client.received[read_];
              one.Is(row.CmdType, row.Cmd) && row.Cmd != SM_ARMY_ERROR && row.CmdType == std::uint32_t(kGuildArea))
            row.Func(one);
    });
  }
  void Drop() {  // messages that are on their way get lost
    client.Leave();
    here = false;
  }
  void Return() {
    client.Login();
    // Reading starts over with the first message of the new connection. The client's data is still
    // that from before the break, so the messages after Enter have to correct all that is
    // outdated.
    read_ = 0;
    client.Enter();
    here = true;
  }
  LobbyClient client;
  std::string uid;
  bool here = true;

private:
  engine::Aside aside_;
  std::unique_ptr<engine::Engine> engine_;
  std::size_t read_ = 0;
};

struct GuildServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Player Of(const std::string& uid) { return world.lobby.Of(RoleOf(uid)); }
  void Prepare(const std::string& uid) {  // gives the player rank and money for a guild
    world.lobby.Do("a rank and money", [&] {
      Of(uid).SetLevel(6);
      // Founding a guild costs 50'000 of item 2002, so this is enough for a thousand of them in a
      // long random run.
      Of(uid).Give({{2001, 100'000}, {2002, 50'000'000}});
    });
  }
  Clock::Stepped clock;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  Guilds& guilds = world.lobby.Part<Guilds>();
};

// All that the player's client knows of their guild, and the same from the server's data.
std::string Known(TSM_ARMY_INFO info, std::vector<TMember> members, std::vector<TJobInfo> jobs,
                  std::vector<TApprove> applications) {
  info.Rank = 0;  // depends on other guilds, and is only requested when it is shown
  info.ShowSpecially = false;
  std::string text = proto::Describe(info);
  // Of each member, just role and post are compared, so a client may have older values in the
  // other fields without failing the test.
  for (TMember& one : members) text += "\n" + std::string(one.RoleID) + " " + std::to_string(one.Job);
  for (TJobInfo& one : jobs) text += "\npost " + proto::Describe(one);
  for (TApprove& one : applications) text += "\nasks " + std::to_string(one.ID) + " " + std::string(one.RoleID);
  return text;
}
std::string KnownTo(Visitor& one) {
  return one.In([] {
    const LegionDataMod& store = LegionDataMod::Ins();
    if (!store.Exist()) return std::string("none");
    // The client keeps its own player apart from the other members, while the server's list has
    // them all. Adding the player and sorting both lists by role number as text makes them
    // comparable.
    std::vector<TMember> all = store.LegionMeberList;
    if (store.SelfLegionMember) all.push_back(*store.SelfLegionMember);
    std::ranges::sort(all, {}, [](const TMember& member) { return std::string(member.RoleID); });
    return Known(*store.Info, all, store.JobInfos, store.Applications);
  });
}
std::string Truth(const Guilds& guilds, const std::string& uid) {
  const auto guild = guilds.Of(RoleOf(uid));
  if (!guild) return "none";
  std::vector<TMember> all = guilds.ListOf(*guild).List;
  std::ranges::sort(all, {}, [](const TMember& member) { return std::string(member.RoleID); });
  // Applications are expected just for those whose post lets them answer. A member who gets such a
  // post must be sent the list, and one who loses it must lose the list too, or the two texts
  // differ.
  const bool approves = guilds.May(RoleOf(uid), &StdLegionMemLimit::Approval);
  return Known(guilds.InfoOf(*guild, *guilds.MemberOf(RoleOf(uid))), all, guilds.JobsOf(*guild).info_list,
               approves ? guilds.ApplicationsTo(*guild).List : std::vector<TApprove>());
}

// Thirty clients send random requests and lose their connection now and then. From time to time,
// what each connected client has built up from its messages must match the text made from the
// server's data. Nothing is requested anew before that, so a change that the server fails to
// announce shows up as a difference.
TEST_F(GuildServer, ClientsKnowTheirGuildAfterAnyRequests) {
  constexpr std::size_t kPeople = 30;
  constexpr int kRequests = 10'000;
  std::deque<Visitor> people;
  for (std::size_t i = 0; i < kPeople; ++i) Prepare(people.emplace_back(world, "Player" + std::to_string(i + 1)).uid);
  // With a fixed seed and a plain remainder a failed run can be repeated: the standard fixes what
  // mt19937 yields, but not what the library's distributions make of it. One draw more or less
  // changes the whole run after it.
  std::mt19937 random(41);
  const auto one = [&](std::size_t count) { return std::size_t(random() % count); };
  const auto settle = [&] {
    // One round isn't enough, since the turn of one client can bring messages to another who has
    // already read in this round.
    for (int i = 0; i < 4; ++i)
      for (Visitor& each : people)
        if (each.here) each.Read();
  };
  // Checked at the end to show that guilds grew, posts were filled and applications waited.
  // Comparing players without a guild would prove little.
  std::size_t members = 0, posts = 0, applications = 0;
  for (int step = 0; step < kRequests; ++step) {
    // All 10'000 steps together take 100 seconds, so requests follow closely and quick changes
    // overlap.
    clock.Advance(0.01);
    Visitor& who = people[one(kPeople)];
    // An absent player returns in about one of four turns. The continue also passes over the
    // comparison below, so there is none when its step falls on an absent player.
    if (!who.here) {
      if (one(4) == 0) who.Return();
      continue;
    }
    LobbyClient& client = who.client;
    const std::string target = people[one(kPeople)].uid, number = std::to_string(step);
    // A number from 1001 to 1012, whether or not there is such a guild at the moment.
    const std::string guild = std::to_string(1001 + one(12));
    constexpr EArmyJob kJobs[] = {eArmyJob_Normal, eArmyJob_CommanderRazi, eArmyJob_CommanderRPG, eArmyJob_ViceMaster,
                                  eArmyJob_Master};
    // The numbers 33 to 35 have no case of their own and lead to Read. Until then a client acts on
    // outdated data, so its requests cross the changes of others.
    switch (one(36)) {
      case 0: who.Drop(); break;
      case 1:
        if (one(4) == 0)
          client.Send(
              TCM_ARMY_CREATE{.Name = "Guild" + number, .JoinLevel = 1, .JoinVip = 0, .JoinSet = EJoinSet(one(3))});
        break;
      case 2:
      case 3:
      case 4: client.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild}); break;
      case 5: client.Send(kGuildArea, CM_ARMY_APPLYFOR_ONEKEY); break;
      case 6:
        if (one(3) == 0) client.Send(kGuildArea, CM_ARMY_EXIT);
        break;
      case 7: client.Send(kGuildArea, CM_ARMY_DESTROY); break;
      case 8: client.Send(kGuildArea, CM_ARMY_INFO_ASK); break;
      case 9: client.Send(kGuildArea, CM_ASK_MEMBER_LIST); break;
      case 10: client.Send(TCM_SET_NAME{.Name = "Name" + number}); break;
      case 11: client.Send(TCM_SET_NOTICE{.Notice = "[ff0000]Tonight[-] " + number}); break;
      case 12: client.Send(TCM_SET_MANIFESTO{.Manifesto = "Nobody is too young for " + number}); break;
      case 13:
        client.Send(TCM_SET_JOINSET{.JoinLevel = std::uint32_t(one(9)), .JoinVip = std::uint32_t(one(2))});
        break;
      case 14:
      case 15: client.Send(TCM_SET_APPROVESET{.JoinSet = EJoinSet(one(2))}); break;
      case 16: client.Send(kGuildArea, CM_INVITE_INC); break;
      case 17: client.Send(TCM_MEMBER_KICK{.MemberID = target}); break;
      case 18:
      case 19:
      // The leader's post is the last entry, at index 4. It can be drawn just in steps divisible
      // by 20, where one(5) is used, so that leaders don't change all the time.
      case 20: client.Send(TCM_MEMBER_CHGJOB{.MemberID = target, .Job = kJobs[one(step % 20 ? 4 : 5)]}); break;
      case 21: client.Send(kGuildArea, CM_APPROVE_LIST_ASK); break;
      case 22:
      case 23:
      case 24: {
        // The client may still list applications that another officer has answered. One more
        // number from 0 to 299 is added, which may belong to another guild or to nobody. The
        // server has to cope with both.
        const auto asking = who.In([] { return LegionDataMod::Ins().Applications; });
        TCM_APPROVE_HANDLE answer{.Pass = one(3) != 0};
        for (const TApprove& each : asking) answer.ID.push_back(each.ID);
        answer.ID.push_back(std::uint32_t(one(300)));
        client.Send(std::move(answer));
        break;
      }
      case 25: client.Send(kGuildArea, CM_LOG_ARMY_ASK); break;
      case 26: client.Send(kGuildArea, one(2) ? CM_LOG_ARMY_BEGIN : CM_LOG_ARMY_END); break;
      case 27:
        // Count can be any 32 bit number, so the server has to bound the list itself.
        client.Send(TCM_ARMY_LIST_ASK{.BeginID = std::uint32_t(one(5)), .Count = std::uint32_t(random())});
        break;
      case 28: client.Send(TCM_ARMY_SEARCH{}); break;
      case 29: client.Send(TCM_ARMY_ID_ASK{.NameID = std::uint32_t(1000 + one(14))}); break;
      case 30:
        if (const auto own = guilds.Of(RoleOf(who.uid)))
          world.lobby.Do("work for the guild", [&] {
            guilds.Gain(*own, std::uint32_t(one(60)));
            guilds.Contribute(Of(who.uid), 10);
          });
        break;
      case 31: client.Send(TCM_ARMY_DONATE{.ItemID = one(2) ? 2002u : 1001u, .Multiple = std::uint32_t(one(7))}); break;
      case 32: client.Send(TCM_WELFARE_RANDOM{.Repeat = one(2) != 0}); break;
      default: who.Read();
    }
    if (step % 400 != 399) continue;
    clock.Advance(2);  // not all get each quick change
    settle();
    for (Visitor& each : people)
      if (each.here) {
        ASSERT_EQ(KnownTo(each), Truth(guilds, each.uid)) << "player " << each.uid << " after " << step;
      }
    for (const Guilds::Entry& one : guilds.All()) {
      // A guild described from the list must look the same as when it is described alone.
      TArmyInfo listed = Guilds::Describe(one), alone = guilds.Describe(one.guild);
      EXPECT_EQ(proto::Describe(listed), proto::Describe(alone));
      members = std::max<std::size_t>(members, one.members);
      posts = std::max(posts, guilds.JobsOf(one.guild).info_list.size());
      applications += guilds.ApplicationsTo(one.guild).List.size();
      // The leader comes first in the list, and each guild must have one: no exit, expulsion or
      // change of post may leave it without.
      EXPECT_EQ(guilds.Members(one.guild).front().job, eArmyJob_Master);
    }
  }
  EXPECT_GT(members, 4u);
  EXPECT_GT(posts, 2u);
  EXPECT_GT(applications, 3u);
}

// Bob rises from member to officer and to leader, while Eve is expelled and comes back. Each step
// builds on those before it, so their order matters.
TEST_F(GuildServer, PostsDecideWhoMayDoWhat) {
  Visitor ann(world, "Ann"), bob(world, "Bob"), eve(world, "Eve");
  for (Visitor* one : {&ann, &bob, &eve}) {
    Prepare(one->uid);
    one->client.Settle();
    one->client.Forget();
  }
  const std::int64_t silver = Of(ann.uid).Count(2002);
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask});
  const std::string guild = ann.client.Await<TSM_ARMY_ID>().ID;
  EXPECT_EQ(Of(ann.uid).Count(2002), silver - 50'000);
  for (Visitor* one : {&bob, &eve}) {
    one->client.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
    // An accepted application is confirmed by a message of the error type, too, so this isn't a
    // refusal.
    EXPECT_EQ(one->client.Await<TSM_ARMY_ERROR>().Error, std::uint32_t(eGuild_Applied));
    ann.client.Send(TCM_APPROVE_HANDLE{.ID = {ann.client.Await<TSM_APPROVE_ADD>().ID}, .Pass = true});
    EXPECT_EQ(one->client.Await<TSM_ARMY_ID>().ID, guild);
  }
  // The steps below dereference the players' memberships, so the test ends here if somebody didn't
  // get in.
  ASSERT_FALSE(HasFailure());
  const auto refusal = [](Visitor& one) { return one.client.Await<TSM_ARMY_ERROR>().Error; };
  const auto job = [&](const Visitor& one) { return guilds.MemberOf(RoleOf(one.uid))->job; };
  ann.client.Send(kGuildArea, CM_ARMY_EXIT);
  EXPECT_EQ(refusal(ann), std::uint32_t(eGuild_Leader));
  ann.client.Send(TCM_SET_JOINSET{.JoinLevel = 1, .JoinVip = 7});
  EXPECT_EQ(refusal(ann), std::uint32_t(eRoom_TooMuch)) << "there is no such VIP level";
  bob.client.Send(TCM_SET_NOTICE{.Notice = "Mine"});
  EXPECT_EQ(refusal(bob), std::uint32_t(eGuild_NoRight));
  bob.client.Send(TCM_MEMBER_KICK{.MemberID = eve.uid});
  EXPECT_EQ(refusal(bob), std::uint32_t(eGuild_NoRight));
  ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = bob.uid, .Job = eArmyJob_ViceMaster});
  EXPECT_EQ(bob.client.Await<TSM_ARMY_NEW_JOB>().Job, eArmyJob_ViceMaster);
  ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = eve.uid, .Job = eArmyJob_ViceMaster});
  EXPECT_EQ(refusal(ann), std::uint32_t(eGuild_NoPost)) << "one at this level";
  // The tags of the link are removed and the line break becomes a space before the others are
  // told.
  bob.client.Send(TCM_SET_NOTICE{.Notice = "[url=x]Tonight[/url]\nat eight"});
  EXPECT_EQ(eve.client.Await<TSM_ARMY_NOTICE_CHG>().Notice, "Tonight at eight");
  eve.client.Forget();
  ann.client.Send(TCM_MEMBER_KICK{.MemberID = eve.uid});
  EXPECT_EQ(eve.client.Await<PROTO_EMAIL::TSM_APPEND>().Email->param_list,
            (std::vector<std::string>{"Ann", "Copper Foxes"}))
      << "the mail says who expelled the player";
  const TlogArmy log = world.lobby.Part<GuildLogs>().Events(*guilds.Of(RoleOf(ann.uid))).List.back();
  EXPECT_EQ(log.EventID, std::uint32_t(kGuildLeft));
  // First the one who left, then the one who expelled them.
  EXPECT_EQ(log.Param, (std::vector<std::string>{eve.uid, ann.uid}));
  eve.client.Settle();
  eve.client.Forget();
  eve.client.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
  ann.client.Send(TCM_APPROVE_HANDLE{.ID = {ann.client.Await<TSM_APPROVE_ADD>().ID}, .Pass = true});
  EXPECT_EQ(eve.client.Await<TSM_ARMY_ID>().ID, guild);

  ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = bob.uid, .Job = eArmyJob_Master});
  EXPECT_EQ(eve.client.Await<TSM_ARMY_MASTER_CHG>().MasterID, bob.uid);
  // Handing over the leadership takes it from Ann in the same request. She can't give it back to
  // herself, as the next request shows.
  EXPECT_EQ(job(ann), eArmyJob_Normal);
  ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = ann.uid, .Job = eArmyJob_Master});
  EXPECT_EQ(refusal(ann), std::uint32_t(eGuild_NoRight));

  // Bob is offline for weeks, so an active member becomes the leader, who can disband the guild as its last member.
  bob.Drop();
  ann.client.Settle();
  clock.Advance(15 * 24 * 3600);
  ann.client.Settle();
  EXPECT_EQ(job(bob), eArmyJob_Normal);
  const auto told = [&](const Visitor& who, std::uint32_t mail) {
    // True for exactly one such mail, so a second one about the same event fails as well.
    return world.db.First<int>("SELECT COUNT(*) FROM mail WHERE role = ? AND template = ?", RoleOf(who.uid), mail) == 1;
  };
  EXPECT_TRUE(told(bob, kReplacedMail));
  // Either Ann or Eve may have followed Bob; the test doesn't depend on whom the server picks.
  Visitor& leads = job(ann) == eArmyJob_Master ? ann : eve;
  Visitor& follows = job(ann) == eArmyJob_Master ? eve : ann;
  follows.client.Send(kGuildArea, CM_ARMY_EXIT);
  leads.client.Send(TCM_MEMBER_KICK{.MemberID = bob.uid});
  leads.client.Settle();
  leads.client.Send(kGuildArea, CM_ARMY_DESTROY);
  leads.client.Settle();
  EXPECT_TRUE(guilds.All().empty());
}

// Tests the rights of each position: the letters stand for the requests below.
TEST_F(GuildServer, PositionsLimitRequests) {
  Visitor ann(world, "Ann");
  Prepare(ann.uid);
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask});
  ann.client.Await<TSM_ARMY_INFO>();
  // A number that no member has, so expelling and changing posts leave the guild as it is, even
  // for a leader. Another error still counts as allowed below: just eGuild_NoRight says that the
  // post forbids the request.
  const std::string nobody = "999999999";
  const std::pair<char, std::function<void()>> requests[] = {
      {'a', [&] { ann.client.Send(TCM_APPROVE_HANDLE{.ID = {1}, .Pass = true}); }},
      {'i', [&] { ann.client.Send(kGuildArea, CM_INVITE_INC); }},
      {'n', [&] { ann.client.Send(TCM_SET_NOTICE{.Notice = "Tonight"}); }},
      {'m', [&] { ann.client.Send(TCM_SET_MANIFESTO{.Manifesto = "Come"}); }},
      {'s', [&] { ann.client.Send(TCM_SET_JOINSET{.JoinLevel = 2, .JoinVip = 0}); }},
      {'o', [&] { ann.client.Send(TCM_SET_APPROVESET{.JoinSet = eJoinSet_Immediate}); }},
      {'r', [&] { ann.client.Send(TCM_SET_NAME{.Name = "Tin Foxes"}); }},
      {'k', [&] { ann.client.Send(TCM_MEMBER_KICK{.MemberID = nobody}); }},
      {'j', [&] { ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = nobody, .Job = eArmyJob_Normal}); }}};
  // The letters must stand in the order of requests, since may is put together in that order. For
  // eArmyJob_ViceMaster r, k and j are refused, which leaves "ainmso".
  constexpr std::pair<EArmyJob, const char*> kAllowed[] = {{eArmyJob_Normal, ""},
                                                           {eArmyJob_CommanderRazi, "ai"},
                                                           {eArmyJob_CommanderArmored, "ai"},
                                                           {eArmyJob_CommanderHelicopter, "ai"},
                                                           {eArmyJob_CommanderRPG, "ai"},
                                                           {eArmyJob_ViceMaster, "ainmso"},
                                                           {eArmyJob_Master, "ainmsorkj"}};
  for (const auto& [job, allowed] : kAllowed) {
    // The post is written straight into the table, which works as long as the server looks it up
    // there for each request. No member has to hand over posts for it.
    world.db.Run("UPDATE guild_member SET job = ? WHERE role = ?", job, RoleOf(ann.uid));
    std::string may;
    for (const auto& [letter, ask] : requests) {
      // An error about the previous letter must not count against this one.
      ann.client.Settle();
      ann.client.Forget();
      ask();
      ann.client.Settle();
      const bool refused = std::ranges::any_of(ann.client.received, [](const MessageObject& one) {
        const auto error = one.Rec<TSM_ARMY_ERROR>();
        return error && error->Error == eGuild_NoRight;
      });
      if (!refused) may += letter;
    }
    EXPECT_EQ(may, allowed) << "post " << job;
  }
}

TEST_F(GuildServer, ApplicantsLearnTheAnswer) {
  Visitor ann(world, "Ann"), bob(world, "Bob"), eve(world, "Eve");
  for (Visitor* one : {&ann, &bob, &eve}) Prepare(one->uid);
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask});
  const std::string guild = ann.client.Await<TSM_ARMY_INFO>().ID;
  // Returns the application's number, to which Ann's answer refers rather than to the player.
  // Waiting for it here also keeps the numbers of Bob and Eve apart.
  const auto ask = [&](Visitor& who) {
    who.client.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
    return ann.client.Await<TSM_APPROVE_ADD>().ID;
  };
  const std::uint32_t bobs = ask(bob), eves = ask(eve);
  eve.Drop();
  eve.client.Settle();
  ann.client.Send(TCM_APPROVE_HANDLE{.ID = {bobs}, .Pass = false});
  ann.client.Send(TCM_APPROVE_HANDLE{.ID = {eves}, .Pass = true});
  // Bob is online and gets the mail as a message. Eve is not, so hers is read from the server's
  // mailbox further down.
  const auto declined = bob.client.Await<PROTO_EMAIL::TSM_APPEND>().Email;
  EXPECT_EQ(declined->template_, std::uint32_t(kDeclinedMail));
  EXPECT_EQ(declined->param_list, std::vector<std::string>{"Copper Foxes"});
  ann.client.Settle();
  const auto accepted = world.lobby.Part<Mails>().Of(RoleOf(eve.uid));
  ASSERT_FALSE(accepted.empty());
  EXPECT_EQ(accepted.front().template_, std::uint32_t(kAcceptedMail)) << "they were away";
}

// An officer with a modified game could fill the mailbox.
TEST_F(GuildServer, AbsentMembersGetOneMailAboutTheirPost) {
  Visitor ann(world, "Ann"), eve(world, "Eve");
  for (Visitor* one : {&ann, &eve}) Prepare(one->uid);
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
  eve.client.Send(TCM_ARMY_APPLYFOR{.ArmyID = ann.client.Await<TSM_ARMY_INFO>().ID});
  eve.client.Await<TSM_ARMY_ID>();
  eve.Drop();
  eve.client.Settle();
  // Three changes while Eve is away must leave a single mail, rewritten with her latest post.
  for (const EArmyJob job : {eArmyJob_ViceMaster, eArmyJob_Normal, eArmyJob_ViceMaster}) {
    ann.client.Send(TCM_MEMBER_CHGJOB{.MemberID = eve.uid, .Job = job});
    ann.client.Settle();
  }
  const auto mails = world.lobby.Part<Mails>().Of(RoleOf(eve.uid));
  ASSERT_EQ(std::ranges::count(mails, std::uint32_t(kPostMail), &Mails::Record::template_), 1);
  EXPECT_EQ(mails.front().param_list.back(), "eArmyJob_ViceMaster") << "the last one";
}

TEST_F(GuildServer, SeveralNewMembersAreSentInOneMessage) {
  Visitor ann(world, "Ann"), bob(world, "Bob");
  std::deque<LobbyClient> others;
  for (int i = 1; i <= 12; ++i) others.emplace_back(world, "Player" + std::to_string(i));
  for (const Player& one : world.lobby.Online()) Prepare(one.Uid());
  ann.client.Settle();
  ann.client.Forget();
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask});
  const std::string guild = ann.client.Await<TSM_ARMY_ID>().ID;
  // Bob gets in by a line in the table, so there is a second member beside Ann who takes no part
  // in the answer but has to hear of it.
  world.lobby.Do("a member", [&] {
    world.db.Run("INSERT INTO guild_member (role, guild, job, joined, level_seen) VALUES (?, ?, 5, 0, 1)",
                 RoleOf(bob.uid), guild);
  });
  for (LobbyClient& one : others) one.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
  for (LobbyClient& one : others) one.Settle();
  TCM_APPROVE_HANDLE answer{.Pass = true};
  // All twelve applications go into one answer. If each new member were announced alone, Ann and
  // Bob would get twelve lists instead of one with 14 members.
  for (const TApprove& one : guilds.ApplicationsTo(*guilds.Of(RoleOf(ann.uid))).List) answer.ID.push_back(one.ID);
  ASSERT_EQ(answer.ID.size(), others.size());
  for (Visitor* one : {&ann, &bob}) {
    one->client.Settle();
    one->client.Forget();
  }
  ann.client.Send(std::move(answer));
  for (Visitor* one : {&ann, &bob}) {
    EXPECT_EQ(one->client.Await<TSM_MEMBER_LIST>().List.size(), 14u);
    one->client.Settle();
    // Counted after another Settle, so a second list that comes late is found as well.
    EXPECT_EQ(
        std::ranges::count_if(one->client.received,
                              [](const MessageObject& received) { return bool(received.Rec<TSM_MEMBER_LIST>()); }),
        1);
  }
}

TEST_F(GuildServer, ANameIsFreeOnceTheGuildIsEmpty) {
  Visitor ann(world, "Ann"), bob(world, "Bob");
  for (Visitor* one : {&ann, &bob}) Prepare(one->uid);
  const TCM_ARMY_CREATE request{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask};
  ann.client.Send(request);
  ann.client.Await<TSM_ARMY_INFO>();
  bob.client.Send(request);
  EXPECT_EQ(bob.client.Await<TSM_ARMY_ERROR>().Error, 1004u);
  // Names count as the same if they look alike: spaces around them, small letters, a Cyrillic
  // letter or a 0 for an o don't make a new one. 1004 stands for a taken name, 1003 for a blank
  // one and 1008 for one that isn't permitted.
  for (const auto& [name, error] :
       {std::pair(" Copper Foxes ", 1004u), std::pair("\u0421opper f0xes", 1004u),  // the first letter is Cyrillic
        std::pair("  ", 1003u), std::pair("GM", 1008u), std::pair("F**ks", 1008u)}) {
    bob.client.Forget();
    bob.client.Send(TCM_ARMY_CREATE{.Name = name, .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Ask});
    EXPECT_EQ(bob.client.Await<TSM_ARMY_ERROR>().Error, error) << name;
  }
  // Ann is the sole member, so her guild ends with her account, and the request that was refused
  // before now succeeds.
  ann.client.DeleteAccount();
  bob.client.Send(request);
  EXPECT_EQ(bob.client.Await<TSM_ARMY_INFO>().Name, "Copper Foxes");
}

TEST_F(GuildServer, WhoDeletesTheirAccountLeavesTheirGuildAndTheRankings) {
  Visitor ann(world, "Ann"), bob(world, "Bob");
  for (Visitor* one : {&ann, &bob}) Prepare(one->uid);
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
  // A copy, since its number is still needed after the guild has ended.
  const Guild guild = *guilds.Find(RoleOf(ann.client.Await<TSM_ARMY_INFO>().ID));
  Scores& scores = world.lobby.Part<Scores>();
  world.lobby.Do("a member, and points", [&] {
    Player player = Of(bob.uid);
    guilds.Apply(player, guild.id);
    // Ann is ahead with 9 points to 5, so Bob's first place below shows that hers went with her
    // account.
    scores.Add(BoardId::Melee, RoleOf(ann.uid), 9);
    scores.Add(BoardId::Melee, RoleOf(bob.uid), 5);
  });
  ann.client.DeleteAccount();
  EXPECT_EQ(guilds.MemberOf(RoleOf(bob.uid))->job, eArmyJob_Master) << "at once";
  EXPECT_EQ(scores.Of(BoardId::Melee, RoleOf(bob.uid)).place, 1u);
  bob.client.DeleteAccount();
  EXPECT_FALSE(guilds.Find(guild.id));
}

TEST_F(GuildServer, NamesInOlderDatabasesAreTaken) {
  const TempFolder folder("guilds");
  {
    // The block ends the first server before the second one opens the same folder.
    World before(std::make_shared<IoLoop>(), {.state = folder});
    // Makes the database look like one without the table of looks. Its line in tables has to go as
    // well, so that the next start builds the table again and fills it from the names of the
    // guilds.
    before.db.Execute(
        "INSERT INTO guild (id, name) VALUES (1, 'Copper Foxes');"
        "DROP TABLE guild_look; DELETE FROM tables WHERE subject = 'guild_look'");
  }
  World after(std::make_shared<IoLoop>(), {.state = folder});
  // Has to be checked before the client below comes in: after that the empty guild has ended, and
  // its name is free.
  EXPECT_EQ(after.lobby.Part<GuildNames>().Alike("COPPER FOXES"), std::vector<std::int64_t>{1});
  LobbyClient(after, "Ann").Settle();
  EXPECT_FALSE(after.lobby.Part<Guilds>().Find(1)) << "a guild without members ends when the server starts";
  EXPECT_TRUE(after.lobby.Part<GuildNames>().Alike("COPPER FOXES").empty());
}

TEST_F(GuildServer, MembersTalkAmongThemselvesAndInviteTheWorld) {
  Visitor ann(world, "Ann"), bob(world, "Bob"), eve(world, "Eve");
  for (Visitor* one : {&ann, &bob, &eve}) {
    Prepare(one->uid);
    one->client.Settle();
    one->client.Forget();
  }
  ann.client.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
  const std::string guild = ann.client.Await<TSM_ARMY_ID>().ID;
  // The link carries the guild's number, by which an invitation from somebody outside that guild,
  // like Eve's, can be refused.
  const std::string link = "Come! [ffc850][url=LegionInvite|" + guild + "]Copper Foxes[/url][-]";
  eve.client.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = link, .Type = 3});
  EXPECT_EQ(eve.client.Await<PROTO_CHAT::TSM_CHAT_ERROR>().Error, std::uint32_t(eGuild_None)) << "not hers";
  ann.client.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = link, .Type = 3});
  EXPECT_EQ(bob.client.Await<PROTO_CHAT::TSM_CHAT_WORLD>().TextContent, link);
  const auto invite = [&] {
    ann.client.Settle();
    ann.client.Forget();
    ann.client.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = link, .Type = 3});
  };
  const auto refusal = [&] { return ann.client.Await<PROTO_CHAT::TSM_CHAT_ERROR>().Error; };
  invite();
  EXPECT_EQ(refusal(), std::uint32_t(eChat_TooSoon));
  // The first line was number 1 and the refused one isn't counted, so pauses of 5 seconds bring
  // numbers 2 and 3. The one after the loop is refused, as three are the limit.
  for (std::uint32_t count = 2; count <= 3; ++count) {
    clock.Advance(5);
    invite();
    EXPECT_EQ(ann.client.Await<TSM_INVITE_COUNT>().Count, count) << "the refused line doesn't count";
  }
  clock.Advance(5);
  invite();
  EXPECT_EQ(refusal(), std::uint32_t(eGuild_NoInvites)) << "though the client hasn't announced any";
  bob.client.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
  // Bob has to be a member before he sends the link, or he would be refused for the same reason as
  // Eve.
  bob.client.Await<TSM_MEMBER_LIST>();
  bob.client.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = link, .Type = 3});
  EXPECT_EQ(bob.client.Await<PROTO_CHAT::TSM_CHAT_ERROR>().Error, std::uint32_t(eGuild_NoRight)) << "only officers";
  bob.Drop();
  clock.Advance(90);
  ann.client.Send(TCM_ARMY_CHAT{.TextContent = "At eight?", .Type = 0});
  EXPECT_EQ(ann.client.Await<TSM_ARMY_CHAT>().TextContent, "At eight?");
  bob.Return();
  EXPECT_EQ(bob.client.Await<TSM_ARMY_CHAT>().TextContent, "At eight?") << "sent while Bob was offline";
  eve.client.Settle();
  // Checked after Settle, so a line that was wrongly sent to Eve would have arrived by now.
  EXPECT_FALSE(eve.client.Received(kGuildArea, SM_ARMY_CHAT));
  eve.client.Send(TCM_ARMY_CHAT{.TextContent = "And I?", .Type = 0});
  EXPECT_EQ(eve.client.Await<TSM_ARMY_ERROR>().Error, std::uint32_t(eGuild_None));
}

// They noted members who had left under another number.
TEST_F(KeptWorld, LinesOfOlderServersStillSayWhoLeft) {
  // Sets the record of finished steps back, so that Restart runs the later ones again, over the
  // two lines added below.
  world->lobby.db.Run("UPDATE tables SET steps = 1 WHERE subject = 'guild logs'");
  // The same 1009 is written once as an event and once as a draw. The event must become
  // kGuildLeft, while in a draw it is the number of an item and has to stay.
  for (const int kind : {0, 1})  // events, draws
    world->lobby.db.Run("INSERT INTO guild_log (guild, kind, time, what, count, roles) VALUES (7, ?, 5, 1009, 2, '1')",
                        kind);
  Restart();
  const GuildLogs& logs = world->lobby.Part<GuildLogs>();
  EXPECT_EQ(logs.Events({.id = 7}).List.at(0).EventID, std::uint32_t(kGuildLeft));
  EXPECT_EQ(logs.Draws({.id = 7}).List.at(0).ItemID, 1009u);
}

}  // namespace
