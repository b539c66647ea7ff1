// New accounts of one person, who make a player's game show something as often as they can:
//
//   attack_spam PORT SECONDS [ACCOUNTS]
//
// Prints how much of each kind that player gets. PORT is the launcher's port. The first 20 players of a server are
// friends: run it on a new one.
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_GM.h"
#include "tools/attacks/NetPlayer.h"

#include <string_view>

namespace {

using namespace PROTO_FRIEND;

struct Spam {
  std::string_view name;
  double most;  // a second that is all right
  void (*send)(NetPlayer& from, const std::string& to, int number);
  bool (*isOne)(const MessageObject& received);
};
constexpr Spam kAll[] = {
    {"lines", 10,  // the first thirty come at once
     [](NetPlayer& from, const std::string& to, int number) {
       const std::string text = "cheap tanks " + std::to_string(number);
       from.lobby.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = text, .Type = 0});
       from.lobby.Send(PROTO_CHAT::TCM_CHAT_PRIVATE{.ReceRoleID = to, .TextContent = text});
     },
     [](const MessageObject& one) {
       return one.Rec<PROTO_CHAT::TSM_CHAT_WORLD>() || one.Rec<PROTO_CHAT::TSM_CHAT_PRIVATE>();
     }},
    {"summaries of friends", 20,  // one of each
     [](NetPlayer& from, const std::string&, int number) {
       from.lobby.Send(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = std::uint32_t(1 + number % 2)});
     },
     [](const MessageObject& one) { return one.Rec<PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST>() != nullptr; }},
    {"friend requests", 10,
     [](NetPlayer& from, const std::string& to, int) {
       from.lobby.Send(TCM_FRIEND_ADD{.FriendID = to});
       from.lobby.Send(TCM_FRIEND_BLACK_ADD{.BlackID = to});
       from.lobby.Send(TCM_FRIEND_BLACK_DEL{.BlackID = to});
     },
     [](const MessageObject& one) { return one.Rec<TSM_FRIEND_APPLY>() != nullptr; }},
};

}  // namespace

int main(int count, char** texts) {
  if (count < 3) return std::puts("attack_spam PORT SECONDS [ACCOUNTS]"), 2;
  const int port = std::atoi(texts[1]), accounts = count > 3 ? std::atoi(texts[3]) : 100;
  const std::string mark = std::to_string(getpid());
  NetPlayer reader(port, "Reader" + mark);
  if (!reader.Login() || !reader.Enter()) return std::puts("the reader can't enter"), 1;
  std::vector<std::unique_ptr<NetPlayer>> senders;
  for (int i = 0; i < accounts; ++i) {
    senders.push_back(std::make_unique<NetPlayer>(port, "Sp" + mark + "x" + std::to_string(i)));
    if (!senders.back()->Login() || !senders.back()->Enter()) std::printf("account %d can't enter\n", i);
    senders.back()->lobby.Send(PROTO_GM::TCM_GM{.TextContent = "@rank 12"});  // they have played for a while
  }
  const auto turn = [&](double seconds) {
    for (const double end = Clock::Now() + seconds; Clock::Now() < end; NetPlayer::Turn(5))
      for (const auto& one : senders) one->lobby.received.clear();
  };
  turn(3);
  bool good = true;
  for (const Spam& spam : kAll) {
    reader.lobby.received.clear();
    const double begin = Clock::Now(), end = begin + std::atof(texts[2]);
    for (int number = 0; Clock::Now() < end; turn(0.05))
      for (const auto& one : senders) spam.send(*one, reader.id, ++number);
    const double rate = double(std::ranges::count_if(reader.lobby.received, spam.isOne)) / (Clock::Now() - begin);
    good &= rate <= spam.most;
    std::printf("%.1f %s a second%s\n", rate, spam.name.data(), rate > spam.most ? "; SUCCEEDS" : "");
    std::fflush(stdout);
  }
  return !good;
}
