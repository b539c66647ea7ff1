/*
 * Checks when Summaries shows a stored name, when it asks for a newer one and whom it tells about
 * the answer. Names plays the server's part: it counts the requests in `sent`, and Answer fills in
 * the name before it reports the arrival. The steps build on one another, as each relies on the
 * age of the last answer.
 */
#include "state/social/people/Summaries.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

struct Named {
  std::string id, name;
  std::int64_t timestamp = 0, sendTime = 0;
};
int sent = 0;
struct Names : Summaries<Named> {
  Names() : Summaries([](const std::string&) { ++sent; }) {}
  void Answer(const std::string& name) {
    InfoOf("1")->name = name;
    Answered("1");
  }
};

TEST(Summaries, ShowWhatIsKnownUntilTheAnswer) {
  Clock::Stepped clock;
  clock.Advance(1000);
  sent = 0;
  Names names;
  std::vector<std::string> seen;
  const auto ask = [&](bool now = false, bool evenOld = true) {
    names.Get("1", [&seen](const Named& who) { seen.push_back(who.name); }, now, evenOld);
    // Returns what the callback got during the call and empties the list, so that later entries
    // come from an answer.
    return std::exchange(seen, {});
  };
  using Seen = std::vector<std::string>;
  EXPECT_EQ(ask(), Seen{""});
  names.Answer("Fox");
  EXPECT_EQ(std::exchange(seen, {}), Seen{"Fox"});
  EXPECT_EQ(ask(), Seen{"Fox"});
  EXPECT_EQ(sent, 1) << "still fresh";

  // After 40 seconds the name is old. The first call shows it and still waits for the new one, the
  // other two just wait. So a single answer brings "Wolf" three times.
  clock.Advance(40);
  EXPECT_EQ(ask(), Seen{"Fox"});
  EXPECT_EQ(ask(true), Seen()) << "the old name isn't good enough";
  EXPECT_EQ(ask(false, false), Seen());
  EXPECT_EQ(sent, 3) << "one of them is answered by the request of another";
  names.Answer("Wolf");
  EXPECT_EQ(seen, (Seen{"Wolf", "Wolf", "Wolf"}));

  clock.Advance(40);
  clock.SetUnixTime(1000);  // the computer's clock is set back
  sent = 0;
  ask();
  // Two calls 2 seconds apart must send one request: the changed clock neither prevents the
  // renewal nor repeats it.
  clock.Advance(2);
  ask();
  EXPECT_EQ(sent, 1);
  names.ForgetRequests();
  ask();
  EXPECT_EQ(sent, 2) << "the first one was lost with the connection";
}

}  // namespace
