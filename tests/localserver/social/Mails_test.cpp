/*
 * Checks that goods sent by mail reach a player once and aren't lost on the way. The tests put
 * mails in through Mails::Send, the score table or the data folder, then read the outcome from the
 * messages the client has received, from Mails::Of and from the player's own counts. Nobody waits
 * for time to pass: rows in the database are moved into the past, and the client then enters
 * again. The last test forks a server, kills it and opens its state once more.
 */
#include "localserver/social/Mails.h"

#include "base/Files.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <functional>

namespace {

using namespace localserver;
using namespace PROTO_EMAIL;

struct MailsTest : testing::Test {
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  LobbyClient ann{world, "Ann"};
  const Player player = world.lobby.Online().at(0);
  Mails& mails = world.lobby.Part<Mails>();
  const std::size_t toAll = ServerRows(world.lobby, "mails.tsv").size();  // which each player gets once

  // Settling after the request lets the next line read counts and mails with the request already
  // handled.
  template <class T> void Ask(T request) {
    ann.Send(request);
    ann.Settle();
  }
  // Settles between the two halves, so that the server has seen her leave before she connects
  // again.
  void ComeAgain() {
    ann.Leave();
    ann.Settle();
    ann.Connect();
    ann.Enter();
  }
  // Of lists the newest mail first, the reverse of the client's list. With no mails at() throws.
  std::uint32_t Newest() const { return mails.Of(player.role).at(0).emailId; }
};

TEST_F(MailsTest, PrizesWaitForOfflinePlayers) {
  ann.Settle();
  world.lobby.Part<Scores>().Add(36, player.role, 100);
  world.lobby.Part<Scores>().Add(36, player.role + 1, 50);  // the last place has no prize
  ann.Leave();
  ann.Settle();
  // Score and role are both moved one step back, so that the next Enter finds a finished period to
  // reward.
  player.db.Run("UPDATE score SET period = period - 1");
  player.db.Run("UPDATE role SET day = day - 1");
  ann.Connect();
  ann.Enter();
  const auto list = ann.Await<TSM_LIST>().Emails;
  // Stops on a wrong count, because back() needs a mail and takes the prize to be the newest.
  ASSERT_EQ(list.size(), toAll + 1);
  const TEmail& mail = list.back();
  EXPECT_EQ(mail.template_, kMeleeMail);
  EXPECT_EQ(mail.param_list, std::vector<std::string>{"1"});

  const std::int64_t gold = player.Count(kGold);
  // The removal comes first and must not lose the prize: of the two requests after it, one still
  // brings 50 gold and the other nothing.
  Ask(TCM_REMOVE{.EmailId = mail.emailId});
  for (int i = 0; i < 2; ++i) Ask(TCM_GETITEM{.EmailId = mail.emailId});
  EXPECT_EQ(player.Count(kGold), gold + 50);
  EXPECT_EQ(ann.Await<TSM_UPDATE>().email_list.at(0).status, ESTATUS_ITEMGETTED);
  ComeAgain();
  EXPECT_EQ(mails.Of(player.role).size(), toAll + 1) << "a week is rewarded once";
  // Now that its items are taken, the same request does remove the mail.
  Ask(TCM_REMOVE{.EmailId = mail.emailId});
  EXPECT_EQ(mails.Of(player.role).size(), toAll);
}

// Clients add each new mail at the end of their list.
TEST_F(MailsTest, TheNewestComeLastHoweverManyThereAre) {
  for (int i = 0; i < 60; ++i) world.lobby.Do("a mail", [&] { mails.Send(player.role, {.params = {"news"}}); });
  ComeAgain();
  std::vector<std::uint32_t> shown;
  for (const auto& mail : ann.Await<TSM_LIST>().Emails) shown.push_back(mail.emailId);
  // Mails that aren't in the list come singly as TSM_APPEND, so they are added behind it. Ids grow
  // with each mail sent, which is why sorted ids mean newest last.
  for (const MessageObject& message : ann.received)
    if (const auto news = message.Rec<TSM_APPEND>()) shown.push_back(news->Email->emailId);
  EXPECT_EQ(shown.size(), toAll + 60);
  EXPECT_TRUE(std::ranges::is_sorted(shown));
}

TEST_F(MailsTest, PlayersCantTakeItemsOfOthers) {
  LobbyClient bob(world, "Bob");
  mails.Send(player.role, {.items = {{kGold, 5}}});
  const std::uint32_t mail = Newest();
  // Each request has its own check below: taking would empty the items, reading would change the
  // status, and removing would put another mail or none in first place.
  bob.Send(TCM_GETITEM{.EmailId = mail});
  bob.Send(TCM_MARKREAD{.EmailId = mail});
  bob.Send(TCM_REMOVE{.EmailId = mail});
  bob.Settle();
  const auto left = mails.Of(player.role).at(0);
  EXPECT_EQ(left.emailId, mail);
  EXPECT_EQ(left.status, ESTATUS_NONE);
  EXPECT_EQ(left.items.size(), 1u);
}

TEST_F(MailsTest, PlayersAreToldWhyMailsRemain) {
  constexpr std::uint32_t kGun = 5303;
  world.lobby.Do("a full storage", [&] { player.Give({kGun, 1100}); });
  mails.Send(player.role, {.items = {{kScrap, 2}}});
  ann.Settle();
  const std::int64_t scrap = player.Count(kScrap);
  // Drops earlier messages, so that the error awaited below answers this request. The two scrap
  // arrive all the same: a mail that doesn't fit doesn't hold up the others.
  ann.Forget();
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, CM_ONEKYGETITEM);
  EXPECT_EQ(ann.Await<PROTO_ROOM_MAIN::TSM_ERROR>().error, eRoom_StorageFull);
  EXPECT_EQ(player.Count(kScrap), scrap + 2);
}

TEST_F(MailsTest, AllItemsAreTakenAtOnceAndForgottenOnesAreGiven) {
  const std::int64_t scrap = player.Count(kScrap);
  for (int i = 0; i < 120; ++i) mails.Send(player.role, {.items = {{kScrap, 2}}});
  ComeAgain();
  ann.Settle();
  std::size_t received = 0;
  for (const MessageObject& message : ann.received) {
    // A list starts the count again, as mails sent while she was online may have been announced
    // singly before it.
    if (const auto list = message.Rec<TSM_LIST>()) received = list->Emails.size();
    received += message.Rec<TSM_APPEND>() != nullptr;
  }
  EXPECT_EQ(received, toAll + 120);
  // Asked twice: 120 mails with 2 scrap make 240, so none is left out and none is paid a second
  // time.
  for (int i = 0; i < 2; ++i) ann.Send(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, CM_ONEKYGETITEM);
  ann.Settle();
  EXPECT_EQ(player.Count(kScrap), scrap + 240);

  mails.Send(player.role, {.items = {{kScrap, 7}}});
  // A due time of 1 is long past. She returns twice but the 7 scrap may come once: 240 + 7 = 247.
  player.db.Run("UPDATE mail SET due = 1");
  for (int i = 0; i < 2; ++i) ComeAgain();
  EXPECT_EQ(player.Count(kScrap), scrap + 247);
  const auto left = mails.Of(player.role);
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].template_, kForgottenMail);
  EXPECT_EQ(left[0].param_list, std::vector<std::string>{"1000,7"});
}

// A trial would begin, and who owns a vehicle gets silver instead.
TEST_F(MailsTest, ForgottenGoodsAreBroughtOnlyAsTheMailNamesThem) {
  constexpr std::uint32_t kVehicle = 4004, kTrial = 4069, kGun = 5303;
  // Leaves the loop below nothing to see but the goods sent here and the mail that reports them.
  player.db.Run("DELETE FROM mail");
  world.lobby.Do("a vehicle", [&] { player.Give({kVehicle, 1}); });
  // Of gives these in reverse, newest first, and the expected texts below are written in that
  // order.
  for (const ItemCount& one : Items{{kVehicle, 1}, {kTrial, 1}, {kGun, 1100}, {kScrap, 7}})
    mails.Send(player.role, {.items = {one}});
  player.db.Run("UPDATE mail SET due = 1");
  ComeAgain();
  // Read from the outcome, so the test needn't know the storage limit. If 1000 guns were stored,
  // the report would have to name 1000 and the mail keep 100.
  const std::int64_t stored = player.Count(kGun);
  Items left;
  for (const TEmail& mail : mails.Of(player.role)) {
    if (mail.template_ == kForgottenMail) EXPECT_EQ(mail.param_list.at(0), Mails::Text({{kScrap, 7}, {kGun, stored}}));
    for (const TItemInfo& one : mail.items) left.push_back({one.id, one.count});
  }
  EXPECT_EQ(Mails::Text(left), Mails::Text({{kGun, 1100 - stored}, {kTrial, 1}, {kVehicle, 1}}));
}

// Such as who leads their guild now.
TEST_F(MailsTest, WhatCameDuringALongAbsenceCanStillBeRead) {
  ann.Leave();
  ann.Settle();
  // The absence becomes about 58 days and the mail about 46 days old, so it came while she was
  // away.
  player.db.Run("UPDATE last_seen SET time = time - 5000000");
  mails.Send(player.role, {.template_ = kReplacedMail, .params = {"Copper Foxes", "Bob"}});
  player.db.Run("UPDATE mail SET sent = sent - 4000000, due = due - 4000000 WHERE template = ?", kReplacedMail);
  ComeAgain();
  const auto kept = mails.Of(player.role).at(0);
  EXPECT_EQ(kept.template_, kReplacedMail);
  EXPECT_GT(kept.expire_time, std::uint64_t(Clock::UnixTime() + 29 * Clock::kDay));
}

// Each is one line of the file. Games of the last release show "\n" as it is.
TEST(MailsToAll, CanHaveSeveralLines) {
  const TempFolder data("mails");
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  // The literal writes a backslash and an n, two characters that don't end the row. The player
  // must get a real line break in their place.
  GameUtil::SaveStringToFile(data / "mails.tsv", "id\ttemplate\ttext\titems\nnews\t\tTonight\\nat nine\t\n");
  World world(std::make_shared<IoLoop>(), {.data = data});
  LobbyClient ann(world, "Ann");
  EXPECT_EQ(ann.Await<TSM_LIST>().Emails.at(0).param_list, std::vector<std::string>{"Tonight\nat nine"});
}

// Whenever the server is killed, each prize is either in the mail or with the player.
TEST(MailsCrash, KilledWhilePrizesAreTaken) {
  const TempFolder folder("mails");
  int pipes[2];
  ASSERT_EQ(pipe(pipes), 0);
  for (int round = 0; round < 4; ++round) {
    // The child makes its World after the fork, and the parent's ends with each round, so no World
    // is carried across a fork.
    const pid_t child = fork();
    if (child == 0) {
      World world(std::make_shared<IoLoop>(), {.state = folder});
      LobbyClient ann(world, "Ann");
      const Player player = world.lobby.Online().at(0);
      for (int count = 0;; ++count) {
        // Reached after three full turns, so three prizes have been taken by the time the parent
        // is told.
        if (count == 3) write(pipes[1], "", 1);
        // Mail and tally belong to one Do. If a kill could part them, the totals compared at the
        // end would differ.
        world.lobby.Do("a prize", [&] {
          world.lobby.Part<Mails>().Send(player.role, {.items = {{kScrap, 1}}});
          player.Tally("test.prizes", Period::Ever) += 1;
        });
        ann.Send(TCM_GETITEM{.EmailId = world.lobby.Part<Mails>().Of(player.role).at(0).emailId});
        ann.Await<TSM_UPDATE>();
      }
    }
    char begun;
    ASSERT_EQ(read(pipes[0], &begun, 1), 1);
    // Waits 0, 7919, 15838 and 23757 microseconds, to kill at different points of the loop.
    usleep(useconds_t(round * 7919));
    kill(child, SIGKILL);
    // The child must be gone before the parent opens the same state folder.
    waitpid(child, nullptr, 0);

    World world(std::make_shared<IoLoop>(), {.state = folder});
    LobbyClient ann(world, "Ann");
    const Player player = world.lobby.Online().at(0);
    // A prize may have been sent but not yet taken at the kill, so whatever is left in the mail is
    // collected before counting.
    for (int i = 0; i < 2; ++i) ann.Send(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, CM_ONEKYGETITEM);
    ann.Settle();
    EXPECT_GE(player.Count(kScrap), 3);
    // The folder is kept from round to round, so both numbers are totals over the rounds so far.
    EXPECT_EQ(player.Count(kScrap), player.Tally("test.prizes", Period::Ever));
  }
}

}  // namespace
