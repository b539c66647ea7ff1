// New accounts of one person, who all write to everybody and to one player:
//
//   attack_spam PORT SECONDS [ACCOUNTS]
//
// Prints how many lines that player gets to read. PORT is the launcher's port.
#include "protocol/PROTO_CHAT.h"
#include "tools/attacks/NetPlayer.h"

#include <string_view>

int main(int count, char** texts) {
  if (count < 3) return std::puts("attack_spam PORT SECONDS [ACCOUNTS]"), 2;
  const int port = std::atoi(texts[1]), accounts = count > 3 ? std::atoi(texts[3]) : 100;
  const std::string mark = std::to_string(getpid());
  NetPlayer reader(port, "Reader" + mark);
  if (!reader.Login() || !reader.Enter()) return std::puts("the reader can't enter"), 1;
  std::vector<std::unique_ptr<NetPlayer>> writers;
  for (int i = 0; i < accounts; ++i) {
    writers.push_back(std::make_unique<NetPlayer>(port, "Sp" + mark + "x" + std::to_string(i)));
    if (!writers.back()->Login() || !writers.back()->Enter()) std::printf("writer %d can't enter\n", i);
  }
  reader.lobby.received.clear();
  const double begin = Clock::Now(), end = begin + std::atof(texts[2]);
  for (int number = 0; Clock::Now() < end;) {
    for (const auto& one : writers) {
      const std::string text = "cheap tanks " + std::to_string(++number);
      one->lobby.received.clear();
      one->lobby.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = text, .Type = 0});
      one->lobby.Send(PROTO_CHAT::TCM_CHAT_PRIVATE{.ReceRoleID = reader.id, .TextContent = text});
    }
    for (const double pause = Clock::Now() + 0.5; Clock::Now() < pause;) NetPlayer::Turn(10);
  }
  int lines = 0;
  for (const MessageObject& one : reader.lobby.received)
    lines += one.Rec<PROTO_CHAT::TSM_CHAT_WORLD>() || one.Rec<PROTO_CHAT::TSM_CHAT_PRIVATE>();
  const double rate = lines / (Clock::Now() - begin);
  constexpr double kMost = 10;  // a second: the first thirty come at once
  std::printf("%d accounts: %.1f lines a second%s\n", accounts, rate, rate > kMost ? "; SUCCEEDS" : "");
  return rate > kMost;
}
