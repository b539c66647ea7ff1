/*
 * Agrees on a shared key with the server, seals logins with it and checks which of them the server
 * accepts. Introduce has to run before Token, because it derives the key that Token seals with.
 * Open starts the server anew on the same folder while the game's own keys stay, as for a game
 * that keeps running through a restart.
 */
#include "base/Password.h"
#include "base/Sealed.h"
#include "localserver/lobby/Accounts.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

namespace {

using namespace localserver;

// What games do that know the server's key: platform/channels/ServerKey.h.
struct SealedLogins : testing::Test {
  SealedLogins() { Open(); }
  void Open() {
    // The client uses the world and has to go first; the old world has to go before a new one
    // opens the same folder.
    ann.reset();
    world.reset();
    world = std::make_unique<World>(std::make_shared<IoLoop>(), World::Options{.state = folder});
    ann = std::make_unique<LobbyClient>(*world, "Ann");
  }
  // Sends the open half of the game's keys, derives the shared key from the server's half and
  // opens the letter with it. A step that fails leaves an empty text.
  Json Introduce() {
    const Json answer = ann->Ask("/platform/server", {{"key", own.open}, {"account", AccountHash("Ann", kSecret)}});
    key = TextOf(answer, "key");
    shared = Sealed::SharedKey(own, key).value_or("");
    return ReadJson(Sealed::Unseal(TextOf(answer, "letter"), shared).value_or(""));
  }
  // The time and the purpose are sealed together with the content, so neither can be changed on
  // the way. A negative age makes a token from the future.
  std::string Token(Json content, const std::string& purpose, std::int64_t age = 0) {
    content["time"] = Clock::UnixTime() - age;
    content["for"] = purpose;
    return "sealed-" + own.open + Sealed::Seal(content.dump(), shared);
  }
  // The uid outside the seal names nobody, so only the sealed content can lead to Ann. Without an
  // error in the answer, this is 0.
  std::int64_t LogIn(const std::string& token) {
    return ann->Ask("/account_login", {{"login_data", {{"uid", "nobody"}, {"token", token}}}}).value("error", 0);
  }

  static constexpr const char* kSecret = "secret of Ann";
  const Json login{{"uid", "Ann"}, {"token", kSecret}};
  Clock::Stepped clock;
  // Declared before the world and the client, so it outlives both.
  const TempFolder folder{"sealed_logins"};
  std::unique_ptr<World> world;
  std::unique_ptr<LobbyClient> ann;
  const Sealed::Keys own = Sealed::NewKeys();
  std::string key, shared;
};

TEST_F(SealedLogins, LeadToTheAccountAlsoAfterARestart) {
  EXPECT_EQ(TextOf(Introduce(), "known"), "1");
  const std::string before = key, token = Token(login, "login");
  EXPECT_EQ(LogIn(token), 0);
  Open();
  // The new server accepts the old token without another introduction, so its key must have
  // outlived the restart.
  EXPECT_EQ(LogIn(token), 0) << "a game that was open all the time";
  Introduce();
  EXPECT_EQ(key, before);
  EXPECT_EQ(world->db.First<int>("SELECT COUNT(*) FROM account"), 1) << "a sealed login made another account";
}

// Whoever forwards them can't use them for anything else, or much later.
TEST_F(SealedLogins, AreGoodForOnePurposeAndSomeMinutes) {
  Introduce();
  EXPECT_EQ(LogIn(Token(login, "/platform/clean")), eHttp_TokenCheckPlatformDataError);
  // Eleven minutes are too many in both directions, for a clock that is late and for one that is
  // early.
  EXPECT_EQ(LogIn(Token(login, "login", 11 * Clock::kMinute)), eHttp_TokenCheckPlatformDataError);
  EXPECT_EQ(LogIn(Token(login, "login", -11 * Clock::kMinute)), eHttp_TokenCheckPlatformDataError);
  EXPECT_EQ(LogIn("sealed-"), eHttp_TokenCheckPlatformDataError);
  // The right beginning and a real key don't help when nothing that was sealed follows.
  EXPECT_EQ(LogIn("sealed-" + own.open + "00"), eHttp_TokenCheckPlatformDataError);
  const auto clean = [&](const std::string& token) {
    return ann->Ask("/platform/clean", {{"uid", "nobody"}, {"token", token}}).value("error", 0);
  };
  EXPECT_EQ(clean(Token(login, "login")), int(eHttp_TokenCheckPlatformDataError));
  const std::string deletion = Token(login, "/platform/clean");
  EXPECT_EQ(clean(deletion), 0);
  EXPECT_EQ(TextOf(Introduce(), "known"), "0");
  ann->Login();  // she begins again
  // Purpose and age still fit, but this token has already deleted an account and must not delete
  // the new one.
  EXPECT_EQ(clean(deletion), int(eHttp_TokenCheckPlatformDataError)) << "somebody has recorded it";
  // Gives the next token a later time than the used one has.
  clock.Advance(1);
  EXPECT_EQ(clean(Token(login, "/platform/clean")), 0);
}

// The server tells games that don't know its key yet whether it has their account.
TEST_F(SealedLogins, DontLetStrangersGuessPasswords) {
  // Counts the guesses that get a letter. All of them come from one network, and each has another
  // password.
  const auto answers = [&](int times) {
    int answered = 0;
    for (int i = 0; i < times; ++i) {
      const Json guess{{"key", own.open}, {"account", AccountHash("Ann", std::to_string(i))}};
      const HttpRequest request{.path = "/platform/server", .body = guess.dump(), .network = "far"};
      answered += ReadJson(world->lobby.Answer(request).body).contains("letter");
    }
    return answered;
  };
  // The first 40 are all answered, but of the next 1000 fewer than 20, so a list of passwords
  // can't be tried quickly.
  EXPECT_EQ(answers(40), 40) << "friends who start at the same time";
  EXPECT_LT(answers(1000), 20);
}

TEST_F(SealedLogins, NeedAServerThatKeepsItsPlayers) {
  // Without a folder for its state, the server answers the introduction with nothing at all.
  World memory(std::make_shared<IoLoop>(), {});
  LobbyClient bob(memory, "Bob");
  EXPECT_TRUE(bob.Ask("/platform/server", {{"key", own.open}}).empty());
}

}  // namespace
