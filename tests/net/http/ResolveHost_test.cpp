/*
 * Checks which address the game picks for its server: from the list in the preferences, from a
 * fallback list for one host, or from the lookup of the host's name. GetServerIP moves on with its
 * calls, so their number and order matter, and one more call in the middle of a test shifts the
 * answers after it. StartResolveDNS begins a search, and SetLauncherFinished reports a success,
 * which changes how the next address is chosen.
 */
#include "net/http/ResolveHost.h"

#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

namespace {

struct ResolveTest : testing::Test {
  TestGame game;
  void Store(const std::string& addresses) { GamePrefs::SetStringValue(PrefsType_ServerIP, addresses); }
};

TEST_F(ResolveTest, AddressesRotateAfterFailuresAndAreRandomAfterASuccess) {
  Store("1.1.1.1|2.2.2.2|3.3.3.3");
  ResolveHost::StartResolveDNS();
  ResolveHost::GetServerIP();  // any of them
  // Wherever the first pick fell, the next ones go through the list from its start and wrap
  // around, so the fourth is the first address again.
  for (const char* next : {"1.1.1.1", "2.2.2.2", "3.3.3.3", "1.1.1.1"}) EXPECT_EQ(ResolveHost::GetServerIP(), next);

  std::set<std::string> seen;
  // The rotation above ended here, so the first pick after a success has to differ from it too.
  std::string last = "1.1.1.1";
  // With three addresses, two remain to choose from in a round, as the last one is excluded. A
  // hundred rounds make it very unlikely that one is never seen.
  for (int i = 0; i < 100; ++i) {
    ResolveHost::SetLauncherFinished();
    const std::string address = ResolveHost::GetServerIP();
    EXPECT_NE(address, last);
    seen.insert(last = address);
  }
  EXPECT_EQ(seen.size(), 3u);
}

// Otherwise the request after the first success would fail, and the player couldn't log in.
TEST_F(ResolveTest, OneAddressIsRepeatedWithoutANameService) {
  EXPECT_EQ(ResolveHost::GetServerIP(), "");
  Store("::1");
  // IPv6 addresses come back in brackets, ready to be followed by a port.
  EXPECT_EQ(ResolveHost::GetServerIP(), "[::1]");
  ResolveHost::SetLauncherFinished();
  EXPECT_EQ(ResolveHost::GetServerIP(), "[::1]");
}

TEST_F(ResolveTest, ServersMayHaveAPortAndIPv6Addresses) {
  std::string server;
  // The hook reads `server` by reference, so assigning it in the loop changes the host of the next
  // LauncherUrl.
  Services::Ins().LauncherHost = [&] { return server; };
  // Without a port, 8001 is used. The colons of a bare "::1" aren't taken for the start of a port;
  // an IPv6 address with a port needs its brackets.
  for (const auto& [typed, url] : {std::pair("tanks.example", "http://tanks.example:8001/a"),
                                   {"tanks.example:9001", "http://tanks.example:9001/a"},
                                   {"::1", "http://[::1]:8001/a"},
                                   {"[::1]", "http://[::1]:8001/a"},
                                   {"[::1]:9001", "http://[::1]:9001/a"}}) {
    server = typed;
    EXPECT_EQ(ResolveHost::LauncherUrl("/a"), url);
  }
}

TEST_F(ResolveTest, FallbackServesUntilTheNameIsLookedUp) {
  Services::Ins().LauncherHost = [] { return std::string("localhost"); };
  // An entry is a host, an equals sign and its address, and it serves for that host alone.
  ResolveHost::LauncherAddresses.Set("elsewhere=8.8.8.8");
  ResolveHost::StartResolveDNS();
  EXPECT_EQ(ResolveHost::GetServerIP(), "") << "another host's";
  ResolveHost::LauncherAddresses.Set("localhost=9.9.9.9");
  ResolveHost::StartResolveDNS();
  EXPECT_EQ(ResolveHost::GetServerIP(), "9.9.9.9");
  std::string found;
  // The fallback and an empty answer both mean that the lookup hasn't delivered yet.
  for (int i = 0; i < 5000 && (found.empty() || found == "9.9.9.9"); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    game.Step();
    found = ResolveHost::GetServerIP();
  }
  EXPECT_TRUE(found == "127.0.0.1" || found == "[::1]") << found;
  // Answers alternate between the address found and an empty one, which leaves the caller to use
  // the name itself.
  EXPECT_EQ(ResolveHost::GetServerIP(), "") << "the server may have another address by now";
  EXPECT_EQ(ResolveHost::GetServerIP(), found);
  ResolveHost::SetLauncherFinished();
  EXPECT_EQ(ResolveHost::GetServerIP(), "") << "the name does as well";
}

}  // namespace
