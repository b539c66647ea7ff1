/*
 * Plays what a person can do with their account: begin as a guest, bind a name and password,
 * switch, delete the guest, buy gold, and come back after damage or a move of the server. Each
 * test drives the real dialogs against a local server within the same process, so it can look into
 * the database or break something there. AccountRig holds the steps that the tests share: Enter
 * goes from the login screen to the lobby, while Fill and Repeat answer the two dialogs for an
 * account. Repeat is needed only for a new account or for binding.
 */
#include "base/Password.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/input_field.h"
#include "lobby/login/LoginWebRequestFunc.h"
#include "platform/SDKChannelManager.h"
#include "platform/channels/StoredAccounts.h"
#include "state/lobby/login/LoginData.h"
#include "tests/core/TestGame.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/TempFolder.h"
#include "widgets/jumps/ShowOptions.h"

// The accounts of a player on our own server, who begins as a guest.
namespace {

class AccountRig : public LobbyRig {
public:
  using LobbyRig::LobbyRig;
  void Enter() {  // from the login screen
    // The dialog for accounts has a LoginButton too, so its name field must be gone before this
    // one can be meant.
    ASSERT_TRUE(Until([this] { return Shown("LoginButton") && !Shown("UserNameInput"); })) << "no login screen";
    Click("LoginButton");
    // A new role first meets the character who asks for its name, an existing one goes straight to
    // the lobby.
    ASSERT_TRUE(Until([this] { return !UIHelper::IsLoading() && (Shown("NpcName") || InLobby()); })) << "no lobby";
    if (!Shown("NpcName")) return;
    while (!Shown("CreatNameButton")) Click("Mask");  // creates a role
    Step(2);
    Click("CreatNameButton");
    ASSERT_TRUE(Until([this] { return InLobby(); })) << "no lobby for a new role";
  }
  void OpenOptions() {
    ShowOptions();
    ASSERT_TRUE(Until([this] { return Shown("OtherTab"); }));
    Click("OtherTab");
  }
  void Fill(const std::string& name, const std::string& password) {
    ASSERT_TRUE(Until([this] { return Shown("UserNameInput"); })) << "no dialog for the account";
    for (const auto& [field, text] : {std::pair("UserNameInput", name), std::pair("PasswordInput", password)}) {
      // The field may hold a name already, as when the game proposes the account to switch to, so
      // it is emptied before typing.
      Find(field)->GetBelow<engine::InputField>()->SetValue("");
      Type(field, text);
    }
    // The full path is needed, since the login screen behind the dialog has a button of the same
    // name.
    Click("LoginUI_LoginUserPassword/LoginButton");
  }
  void Repeat(const std::string& password) {  // of a new account
    // The second dialog has a field for the password only, which tells it from the first one.
    ASSERT_TRUE(Until([this] { return Shown("PasswordInput") && !Shown("UserNameInput"); })) << "a typo goes unnoticed";
    Type("PasswordInput", password);
    Click("LoginUI_LoginUserPassword/LoginButton");
  }
  // The server doesn't know this name.
  void AnswerWhetherToCreate(const std::string& name, const char* button) {
    ASSERT_TRUE(Until([this] { return Shown("DialogFrame"); })) << "a mistyped name becomes an account";
    EXPECT_NE(Text("DialogDescTmp").find(name), std::string::npos) << Text("DialogDescTmp");
    Click(std::string("DialogFrame/") + button);
  }
  // A guest is warned first, because switching would leave their player behind; a bound account
  // goes directly to the dialog.
  void SwitchTo(const std::string& name, const std::string& password) {
    OpenOptions();
    Click("SwitchAccount");
    if (SDKChannelManager::CheckIsVisitorLogin()) {
      Step(11);  // the button can't be pressed earlier
      Click("OKButton");
    }
    Fill(name, password);
  }

  // Relies on the rig's player being the only one online.
  localserver::RoleId Role() { return World().lobby.Online().at(0).role; }
  int Accounts() { return World().db.First<int>("SELECT count(*) FROM account").value_or(0); }
  std::string Kept() {
    return GameUtil::GetStringFromFile(engine::Module<engine::Folders>().Settings() / "accounts.json");
  }
};

TEST(Accounts, GuestBindsSwitchesAndComesBack) {
  AccountRig rig;
  rig.StartGame();
  rig.Enter();
  const auto ann = rig.Role();

  rig.OpenOptions();
  rig.Click("BindAccount");
  rig.Fill("Ann", "four words");
  // The repetition differs from the first entry, so nothing may be bound yet, and the dialog must
  // ask again.
  rig.Repeat("four wodrs");
  rig.Step(1);
  EXPECT_TRUE(SDKChannelManager::CheckIsVisitorLogin()) << "nobody knows the password";
  rig.Repeat("four words");
  ASSERT_TRUE(rig.Until([] { return !SDKChannelManager::CheckIsVisitorLogin(); })) << "the account isn't bound";
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("BindAccount"); })) << "the bound account can be bound again";
  rig.Click("CloseButton");

  rig.SwitchTo("Bob", "hunter2");
  rig.AnswerWhetherToCreate("Bob", "OKButton");
  rig.Repeat("hunter2");
  rig.Enter();
  const auto bob = rig.Role();
  EXPECT_NE(bob, ann);

  // The name exists, so a wrong password leads back to the dialog instead of to the question about
  // a new account. Closing it leaves the player with Bob's account.
  rig.SwitchTo("Ann", "a guess");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("UserNameInput"); })) << "the dialog doesn't open again";
  rig.Click("LoginUI_LoginUserPassword/CloseButton");
  rig.Enter();
  EXPECT_EQ(rig.Role(), bob);
  rig.SwitchTo("Ann", "four words");
  rig.Enter();
  EXPECT_EQ(rig.Role(), ann);
  // Only Ann and Bob: binding kept the guest's account, and the wrong password made none.
  EXPECT_EQ(rig.Accounts(), 2);
  // The file on the player's machine must not contain the password as typed.
  EXPECT_EQ(rig.Kept().find("four words"), std::string::npos);
}

TEST(Accounts, BindsAndSwitchesAtTheLoginScreen) {
  AccountRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("AccountButton");
  rig.Click("bindBtnObj");
  rig.Fill("Ann", "four words");
  rig.Repeat("four words");
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("bindBtnObj"); }));
  EXPECT_FALSE(rig.Shown("LoginTypeTex")) << "the sign of guests stays";
  rig.Click("SwitchAccount");
  rig.Fill("Bbo", "hunter2");
  // Declining leads back to the dialog, where the next Fill corrects the name. That's why two
  // accounts remain at the end and not three.
  rig.AnswerWhetherToCreate("Bbo", "CancelButton");
  rig.Fill("Bob", "hunter2");
  rig.AnswerWhetherToCreate("Bob", "OKButton");
  rig.Repeat("hunter2");
  rig.Step(1);
  rig.Enter();
  EXPECT_EQ(rig.World().lobby.Part<localserver::Accounts>().NameOf(rig.Role()), "Bob");
  EXPECT_EQ(rig.Accounts(), 2);
}

TEST(Accounts, ALateAnswerLeavesThePlayerTyping) {
  AccountRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("AccountButton");
  rig.Click("bindBtnObj");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("UserNameInput"); }));
  // Starts a login as a guest in the background, whose answer arrives while the dialog is open and
  // must not close it.
  LoginWebRequestFunc::GetLoginAccout();
  rig.Step(3);
  EXPECT_TRUE(rig.Shown("UserNameInput"));
  rig.Click("LoginUI_LoginUserPassword/CloseButton");
  rig.Enter();
}

TEST(Accounts, WhoSwitchesAfterPressingStartStaysAtTheLogin) {
  // The line is slow, so the login is still under way when the player switches three seconds after
  // the tap.
  AccountRig rig({.lobby = {.line = {.delay = 2}}});
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  rig.Step(3);
  SDKChannelManager::SwitchAccount();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("UserNameInput"); }));
  // Long enough for the late answers to arrive; they must not carry the player into the lobby.
  rig.Step(20);
  EXPECT_TRUE(rig.Shown("UserNameInput"));
}

TEST(Accounts, TheLastChosenOneLogsIn) {
  AccountRig rig;
  localserver::RoleId bob = 0;
  rig.World().lobby.Do("two accounts", [&] {
    auto& accounts = rig.World().lobby.Part<localserver::Accounts>();
    accounts.Login("Ann", "hers");
    bob = accounts.Login("Bob", "his");
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  // Both logins are asked for without a frame in between, so the answers to both are still to
  // come. Whatever their order, the game must end up with the account that was chosen last.
  for (const char* account : {R"({"uid": "Ann", "token": "hers"})", R"({"uid": "Bob", "token": "his"})"}) {
    // Doubled braces stand for single ones, so the result is {"login_data": ...} with the
    // account's object inside.
    LoginWebRequestFunc::SetLoginJsonData(Format(R"({{"login_data": {0}}})", account));
    LoginWebRequestFunc::GetLoginAccout();
  }
  EXPECT_TRUE(rig.Until([&] { return LoginData::Ins().UID == std::to_string(bob); }));
}

// The player binds an account that they have already, with a role of its own.
TEST(Accounts, OffersToSwitchToAnExistingAccount) {
  AccountRig rig;
  rig.World().lobby.Do("they have been here before", [&] {
    auto& accounts = rig.World().lobby.Part<localserver::Accounts>();
    // The secret is made from the name and the password in the same way as the game does it, so
    // that typing "four words" later matches this account.
    localserver::Player ann = rig.World().lobby.Of(accounts.Login("Ann", SecretOf("Ann", "four words")));
    rig.World().lobby.CreateRole(ann, "Steel Fox");
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("AccountButton");
  // Opens the dialog and gives the same password twice, so the only thing left to be wrong is the
  // password itself.
  const auto bind = [&](const std::string& password) {
    rig.Click("bindBtnObj");
    rig.Fill("Ann", password);
    rig.Repeat(password);
  };
  rig.Step(3);  // the greetings for guests are closed
  bind("a guess");
  rig.Step(3);
  EXPECT_FALSE(rig.Shown("DialogFrame")) << "a wrong password reveals the role of another player";
  bind("four words");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
  EXPECT_NE(rig.Text("DialogDescTmp").find("Steel Fox"), std::string::npos) << rig.Text("DialogDescTmp");
  rig.Click("DialogFrame/OKButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("UserNameInput"); })) << "the player can't switch to the account";
  // The name is filled in already, and the player only has to enter the password.
  EXPECT_EQ(rig.Find("UserNameInput")->GetBelow<engine::InputField>()->Value(), "Ann");
}

TEST(Accounts, BuysGoldWithPlayMoney) {
  AccountRig rig;
  rig.StartGame();
  rig.Enter();
  const auto gold = [&] { return GlobalDatas::Datas().Gold; };
  const auto before = gold();
  rig.Click("RoleCurrencyGrid/CurrencyItem#3");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("RechargeFrame") && rig.Shown("RechargeItem#1"); }));
  EXPECT_EQ(rig.Text("RechargeItem#1/rechargeBut"), "$0.99");

  const auto ask = [&] {
    rig.Click("RechargeItem#1/rechargeBut");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
  };
  // The first attempt is cancelled and must cost and bring nothing, even after some time; the
  // second is confirmed.
  ask();
  rig.Click("DialogFrame/CancelButton");
  rig.Step(3);
  EXPECT_EQ(gold(), before);
  ask();
  rig.Click("DialogFrame/OKButton");
  EXPECT_TRUE(rig.Until([&] { return gold() == before + 60; })) << "30, and the first time as many again";
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("RechargeItem#1/FirstRecharge"); })) << "the bonus is offered again";
  rig.Click("CloseButton");
  // The number on the main screen has to follow the new balance, not just the data behind it.
  EXPECT_TRUE(rig.Until([&] { return rig.Text("RoleCurrencyGrid/CurrencyItem#3/Count") == std::to_string(gold()); }));
}

TEST(Accounts, DeletedGuestIsGone) {
  AccountRig rig;
  rig.StartGame();
  rig.Enter();
  const auto before = rig.Role();
  const std::string kept = rig.Kept();

  rig.OpenOptions();
  rig.Click("BackLoginButton");
  rig.Step(11);
  rig.Click("OKButton");
  EXPECT_TRUE(rig.Until([&] {
    return rig.Shown("LoginFrame") && rig.Shown("Toast1") &&
           rig.Text("Toast1/Description") == "The guest account has been deleted.";
  }));
  rig.Enter();
  // Entering again makes a new guest: the role and the stored secret differ, and one account with
  // one role is left because the old ones are gone from the database.
  EXPECT_NE(rig.Role(), before);
  EXPECT_NE(rig.Kept(), kept);
  EXPECT_EQ(rig.Accounts(), 1);
  EXPECT_EQ(rig.World().db.First<int>("SELECT count(*) FROM role").value_or(0), 1);
}

TEST(Accounts, PlayersReadThatTheirGuestCouldNotBeDeleted) {
  AccountRig rig;
  rig.StartGame();
  rig.Enter();
  rig.OpenOptions();
  rig.Click("BackLoginButton");
  rig.Step(11);
  rig.World().db.Run("UPDATE account SET name = 'Ann'");  // so the server refuses
  rig.Click("OKButton");
  EXPECT_TRUE(rig.Until([&] {
    // The player is back at the login screen although the server refused, so the message is the
    // only sign that the guest still exists.
    return rig.Shown("LoginFrame") && rig.Shown("Toast1") &&
           rig.Text("Toast1/Description").starts_with("The server hasn’t confirmed the deletion.");
  }));
}

// The file with the guest's secret is damaged, for example by a crash of the machine.
TEST(Accounts, ADamagedFileDoesntCostTheGuestTheirPlayer) {
  // Lives longer than the rigs, so the server's data and the player's folder survive the restarts
  // in the loop.
  const TempFolder folder("accounts");
  localserver::RoleId ann = 0;
  for (int start = 0; start < 3; ++start) {
    AccountRig rig({.state = folder / "server"});
    // Comes before the path is read and the game starts, since both depend on the folder.
    engine::Module<engine::Folders>().UseBelow(folder / "player");
    const std::filesystem::path file = engine::Module<engine::Folders>().Settings() / "accounts.json";
    // The first start writes the file. Before the second it is emptied, and before the third it is
    // cut after 60 characters, as if writing had stopped halfway. The guest must get the same role
    // back each time.
    if (start > 0) GameUtil::SaveStringToFile(file, start == 1 ? "" : rig.Kept().substr(0, 60));
    rig.StartGame();
    rig.Enter();
    if (start == 0) ann = rig.Role();
    EXPECT_EQ(rig.Role(), ann) << "after " << start << " starts";
  }
}

// Whoever runs a server for friends gets a new address from their provider, or moves it to another machine.
TEST(Accounts, GuestsKeepTheirPlayerAtTheServersNewAddress) {
  const TempFolder folder("moved");
  const std::string guest = "guest-of-an-older-game";
  localserver::RoleId ann = 0;
  struct Evening {
    const char *address, *server;
    bool asks = false;   // it may be a stranger's, which forwards everything to the server
    bool isOld = false;  // the game doesn't know servers' keys yet
  };
  // Five evenings with one player's folder. The first leaves a guest from a game without server
  // keys. Then the server moves to a new address, which the game must ask about. On the third a
  // different server answers at an address of its own and must not see the guest's name. On the
  // fourth the old server takes over that address, so the game asks again. On the last it is back
  // at the first address, which is known and needs no question.
  for (const auto& [address, server, asks, isOld] :
       {Evening{"127.0.0.1", "server", false, true}, Evening{"127.0.0.2", "server", true},
        Evening{"127.0.0.3", "another"}, Evening{"127.0.0.3", "server", true}, Evening{"127.0.0.1", "server"}}) {
    AccountRig rig({.state = folder / server,
                    .launcher = {.ip = "0.0.0.0"},
                    .lobby = {.ip = "0.0.0.0"},
                    .battle = {.ip = "0.0.0.0"}});
    engine::Module<engine::Folders>().UseBelow(folder / "player");
    // Refers to the rig of this round and asks it for the port when called, so each round has to
    // set it anew before the game starts.
    Services::Ins().LauncherHost = [&, host = std::string(address)] {
      return Format("{0}:{1}", host, rig.World().LauncherPort());
    };
    if (isOld)
      rig.World().lobby.Do("ann", [&] { rig.World().lobby.Part<localserver::Accounts>().Login(guest, "hers"); });
    // Only the first round names the guest. In later rounds the game has to find them in its own
    // folder.
    rig.StartGame(isOld ? guest : "", "hers");
    if (asks) {
      // A login would change the session stored with the account, so unchanged sessions show that
      // the game sent none while the question was open or declined.
      const auto sessions = [&] { return rig.World().db.Rows<std::string>("SELECT session FROM account"); };
      const auto before = sessions();
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); })) << address;
      EXPECT_NE(rig.Text("DialogDescTmp").find(address), std::string::npos) << rig.Text("DialogDescTmp");
      rig.Picture("new address");
      rig.Click("DialogFrame/CancelButton");
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginSprite/TapHint"); }));
      // Time enough for an automatic retry, which mustn't happen after the player has said no.
      // Only their tap brings the question back.
      rig.Step(30);
      EXPECT_EQ(sessions(), before) << "the game logs in without asking";
      rig.Click("LoginSprite");
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); })) << address;
      rig.Click("DialogFrame/OKButton");
    }
    rig.Enter();
    if (isOld) ann = rig.Role();
    const std::string name = rig.World().lobby.Part<localserver::Accounts>().NameOf(rig.Role());
    if (std::string(server) == "another") {
      EXPECT_NE(name, guest) << "a stranger gets to know the account";
    } else {
      EXPECT_EQ(rig.Role(), ann) << address;
      // A second account would mean that the game had quietly made a new guest instead of finding
      // the old one.
      EXPECT_EQ(rig.Accounts(), 1) << address;
    }
  }
}

// Such as on a full disk.
TEST(Accounts, AGuestWhoCannotBeStoredStaysTheSameUntilTheGameEnds) {
  const TestGame game;
  const std::filesystem::path file = engine::Module<engine::Folders>().Settings() / "accounts.json";
  // Makes a folder where the file belongs, so writing the file must fail.
  GameUtil::CreateFolder(file / "in the way");
  const auto guest = nlohmann::ordered_json::parse(R"({"own": {"name": "guest-1"}})");
  EXPECT_FALSE(StoredAccounts::Write(guest));
  // The failed write is still remembered in memory. Otherwise each read would find nothing, and
  // the player could become a new guest within the same game.
  EXPECT_EQ(StoredAccounts::Read(), guest);
  GameUtil::DeleteDirectory(file);
  EXPECT_TRUE(StoredAccounts::Write(guest));
  EXPECT_EQ(StoredAccounts::Read(), guest);
}

// Such as on a full disk. The login screen has no button then, and would say nothing.
TEST(Accounts, AServerThatFailsIsNamedUntilItWorksAgain) {
  AccountRig rig;
  // Without its table the server can't handle accounts, although it still runs and answers.
  rig.World().db.Execute("ALTER TABLE account RENAME TO away");
  rig.StartGame();
  EXPECT_TRUE(rig.Until([&] {
    return rig.Shown("LoginFrame") && rig.Shown("Toast1") &&
           rig.Text("Toast1/Description") == "The server can’t be reached.";
  }));
  rig.World().db.Execute("ALTER TABLE away RENAME TO account");
  // Nothing is restarted here: Enter waits for the login button, which has to appear by itself
  // once the server works again.
  rig.Enter();
}

TEST(Accounts, TakenNameStaysWithItsOwner) {
  AccountRig rig;
  rig.World().lobby.Do("another player", [&] { rig.World().lobby.Part<localserver::Accounts>().Login("Ann", "hers"); });
  rig.StartGame();
  rig.Enter();
  rig.OpenOptions();
  rig.Click("SwitchAccount");
  // Cancelling the warning leads to the dialogs for binding, so the password is asked for twice
  // below.
  rig.Click("TimeDialogFrame/CancelButton");  // they keep their account
  rig.Fill("Ann", "mine");
  rig.Repeat("mine");
  // The name belongs to somebody else and the password isn't theirs, so binding fails with a
  // message and the player stays a guest. The free name "Ann2" then works with the same password.
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("ToastFrame"); }));
  EXPECT_TRUE(SDKChannelManager::CheckIsVisitorLogin());
  rig.Click("BindAccount");
  rig.Fill("Ann2", "mine");
  rig.Repeat("mine");
  EXPECT_TRUE(rig.Until([] { return !SDKChannelManager::CheckIsVisitorLogin(); }));
}

}  // namespace
