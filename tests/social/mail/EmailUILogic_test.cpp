/*
 * Tests the mailbox from both sides. Most tests hand the client made-up mails from MailsOf, click,
 * and compare the requests it sends and what it shows after the answers. One plays against the
 * local server, where a prize goes from a sent mail into the player's belongings. In both,
 * claiming or deleting is only a request: the mail stays as it is until the server's update
 * arrives.
 */
#include "social/mail/EmailUILogic.h"

#include "localserver/social/Mails.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

namespace {

using namespace PROTO_EMAIL;

constexpr std::uint64_t kDay = 86400;

// This many mails of all kinds, the newest first.
TSM_LIST MailsOf(std::uint32_t count) {
  TSM_LIST all;
  const auto now = std::uint64_t(GlobalDatas::Datas().CurServerTime());
  // Ids fall from count to 1, so the first mail has the highest. Every third mail has no items,
  // the third of every four is read, and the time left runs from 30 days down to 1 before it
  // starts again. Templates go round 4301 to 4308, beginning with 4302.
  for (std::uint32_t i = 0; i < count; ++i) {
    TEmail mail{.mailType = EmailType_SYS,
                .emailId = count - i,
                .status = EEMAIL_STATUS(i % 4 == 2),
                .create_time = now,
                .expire_time = now + (30 - i % 30) * kDay,
                .template_ = 4301 + (i + 1) % 8,
                .param_list = {"12"},
                .version_min = "v0.0.0.0",
                .version_max = "v0.0.0.0"};
    // This template takes lists of items as its parameter, not a single number.
    if (mail.template_ == localserver::kForgottenMail) mail.param_list = {"2002,5000&1002,3"};
    if (i % 3 != 2)
      mail.items = {{.id = kGold, .count = 200}, {.id = 2002, .count = 200'000}, {.id = 1003, .count = 3}};
    all.Emails.push_back(std::move(mail));
  }
  return all;
}

TEST(Mailbox, ReadsMailsClaimsItemsAndDeletes) {
  PlayerRig ui;
  ui.Receive(MailsOf(3));  // 3 and 2 with items; 1 is read and empty
  UISubsystem::PushUIPlugin<EmailUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("UnreadNum"), "2");
  EXPECT_FALSE(ui.Shown("EmailContent"));
  ui.Click("EmailItem");
  EXPECT_EQ(ui.Sent<TCM_MARKREAD>()->EmailId, 3u);
  EXPECT_EQ(ui.Text("EmailContent/Sender"), "The referees");
  EXPECT_NE(ui.Text("EmailContent/Content").find("#12"), std::string::npos);
  ui.Click("EmailItem");
  EXPECT_FALSE(ui.Sent<TCM_MARKREAD>()) << "this mail is open already";
  ui.Click("GetRewardButton");
  EXPECT_EQ(ui.Sent<TCM_GETITEM>()->EmailId, 3u);
  EXPECT_FALSE(ui.Shown("DeleteButton")) << "the mail keeps its items until the server's answer";

  // Mail 99 isn't in the box; an update for it must do no harm.
  ui.Receive(
      TSM_UPDATE{.email_list = {{.id = 3, .status = ESTATUS_ITEMGETTED}, {.id = 99, .status = ESTATUS_DELETED}}});
  EXPECT_FALSE(ui.Shown("RewardPart"));
  ui.Click("DeleteButton");
  EXPECT_EQ(ui.Sent<TCM_REMOVE>()->EmailId, 3u);
  EXPECT_TRUE(ui.Shown("EmailContent"));
  ui.Receive(TSM_UPDATE{.email_list = {{.id = 3, .status = ESTATUS_DELETED}}});
  EXPECT_FALSE(ui.Shown("EmailContent"));

  // Only mail 1 may go, since mail 2 is unread and still has its items.
  ui.Click("OneKeyDeleteButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<TCM_REMOVE>()->EmailId, 1u);
  // The server also removes mail 2, which nobody asked for, and the screen must follow until the
  // box is empty.
  ui.Receive(TSM_UPDATE{.email_list = {{.id = 1, .status = ESTATUS_DELETED}, {.id = 2, .status = ESTATUS_DELETED}}});
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("NoEmailLabel"));
  EXPECT_FALSE(ui.Shown("OneKeyGetButton"));
  ui.Receive(TSM_APPEND{.Email = MailsOf(1).Emails[0]});
  EXPECT_TRUE(ui.Shown("EmailItem"));
  EXPECT_EQ(ui.Problems(), "");
}

// data/server/mails.tsv has one line for each mail.
TEST(Mailbox, AMailToAllPlayersCanHaveSeveralLines) {
  PlayerRig ui;
  TSM_LIST mails = MailsOf(1);
  mails.Emails[0].template_ = localserver::kNewsMail;
  // The parameter holds a backslash and an n, two characters, which the screen has to turn into a
  // real line break.
  mails.Emails[0].param_list = {"All meet at the bridge\\nat nine."};
  ui.Receive(mails);
  UISubsystem::PushUIPlugin<EmailUILogic>();
  ui.Step(0.5);
  ui.Click("EmailItem");
  ui.Picture("mail-with-lines");
  EXPECT_EQ(ui.Text("EmailContent/Content"), "All meet at the bridge\nat nine.");
}

// Its place gets its width only when it is shown for the first time.
TEST(Mailbox, TheFirstMailBeginsAtTheTopAsTheNextOnesDo) {
  PlayerRig ui;
  TSM_LIST mails = MailsOf(3);
  mails.Emails[0].template_ = localserver::kWelcomeMail;
  ui.Receive(std::move(mails));
  UISubsystem::PushUIPlugin<EmailUILogic>();
  ui.Step(0.5);
  const auto heightOf = [&](const char* mail) {
    ui.Click(mail);
    ui.Step(0.3);
    return ui.Find("Texts/Content")->Get<engine::Widget>()->size.y;
  };
  const float first = heightOf("EmailItem");
  // Opening another mail in between makes the first one be laid out again, now that the width is
  // known. Text wrapped at a wrong width the first time would give a different height.
  heightOf("EmailItem#2");
  EXPECT_EQ(first, heightOf("EmailItem"));
}

TEST(Mailbox, ANewMailDoesntMoveTheOnesThatThePlayerLooksAt) {
  PlayerRig ui;
  ui.Receive(MailsOf(60));
  UISubsystem::PushUIPlugin<EmailUILogic>();
  ui.Step(0.5);
  const auto view = ui.Find("EmailView")->Get<engine::ScrollView>();
  constexpr float kRow = 84;
  for (const bool scrolled : {false, true}) {
    // At the top the list stays at 0, so the new mail is visible. Scrolled to 700, it must move to
    // at least 784, one row further, to keep the same mails in view.
    if (scrolled) view->SetOffset({0, 700});
    const float before = view->Offset().y;
    TEmail news = MailsOf(1).Emails[0];
    // MailsOf(1) gives its mail the id 1, which the box already has, so each new mail needs an
    // unused one.
    news.emailId = scrolled ? 102 : 101;
    ui.Receive(TSM_APPEND{.Email = news});
    ui.Step(0.2);
    EXPECT_GE(view->Offset().y, scrolled ? before + kRow : 0);
    EXPECT_TRUE(scrolled || view->Offset().y == 0) << "the new one is to be seen";
  }
}

TEST(Mailbox, ShowsTheRemainingTime) {
  PlayerRig ui;
  // Days are rounded to the nearest: 2 days and 13 hours become 3, with 11 hours they stay 2. A
  // time already past shows as 0 s, not as a negative number.
  constexpr std::pair<int, const char*> kCases[] = {
      {2 * 86400 + 13 * 3600, "3 d"}, {2 * 86400 + 11 * 3600, "2 d"}, {7300, "2 h"}, {125, "2 min"}, {-5, "0 s"}};
  GlobalDatas::Datas().SetCurServerTime(1'000'000);
  const auto item = MakeCell<EmailItem>(UIBinding::GetUIGameObject(ui.Make("EmailFrame"), "EmailItem"));
  for (const auto& [left, text] : kCases) {
    item->Show({.expire_time = std::uint64_t(1'000'000 + left)}, false);
    EXPECT_EQ(UIBinding::GetUIComponet<engine::Label>(item->GetItemObj(), "LastTime")->Text(),
              std::string("Time left:\u00a0") + text);
  }
}

TEST(Mailbox, APrizeIsTakenInTheGame) {
  LobbyRig rig;
  rig.Login("Ann");
  rig.World().lobby.Do("a prize", [&] {
    rig.World().lobby.Part<localserver::Mails>().Send(
        rig.Player().role, {.template_ = localserver::kMeleeMail, .params = {"2"}, .items = {{kGold, 120}}});
  });
  // Counted after the prize was sent but before it is claimed: the gold in a mail isn't the
  // player's yet.
  const std::int64_t gold = rig.Player().Count(kGold);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ActiveEmailButton/FunctionState"); }));
  rig.Picture("mail-waits");
  rig.Click("ActiveEmailButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("EmailItem#2"); }));
  rig.Click("EmailItem");  // the newest mail
  rig.Click("GetRewardButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  EXPECT_EQ(rig.Player().Count(kGold), gold + 120);
  rig.Step(3);
  // Closes the frame of received items, so that the mailbox below is on top again.
  UISubsystem::PopUIPlugin();
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("DeleteButton"); })) << "the mail stays open";
}

TEST(Mailbox, Pictures) {
  PlayerRig ui;
  // The mails take their dates from this clock, so it is set before MailsOf runs.
  GlobalDatas::Datas().SetCurServerTime(1'798'000'000);
  for (const std::uint32_t count : {0u, 3u, 100u})
    ui.Pictures(Format("mails-{0}", count), [&] {
      ui.Receive(MailsOf(count));
      UISubsystem::PushUIPlugin<EmailUILogic>();
      ui.Step(0.5);
      if (count == 100) ui.Click("EmailItem");
    });
}

}  // namespace
