// Chat lines, signs on the map and spoken phrases, each with a rate limit.
#include "localserver/ChatLine.h"
#include "localserver/battle/Battle.h"
#include "localserver/lobby/Names.h"
#include "tables/constants.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kAll = 1, kCamp = 2, kMapSign = 1;

// A rate limit for each seat: a number of messages within a number of frames. Whoever talks isn't away.
class Quota {
public:
  Quota(std::size_t most, int frames) : most_(most), frames_(frames) {}
  bool Take(Seat& seat, int frame) {
    seat.attentive = frame;
    std::deque<int>& said = said_[seat.id];
    while (!said.empty() && said.front() <= frame - frames_) said.pop_front();
    if (said.size() >= most_) return false;
    said.push_back(frame);
    return true;
  }

private:
  std::size_t most_;
  int frames_;
  std::map<std::uint32_t, std::deque<int>> said_;
};

// The client has the same pause between two phrases, but its clock may be a little ahead.
int PhrasePause() { return Constant(OtherRow::PhrasePause, 5) * Battle::kFramesPerSecond * 9 / 10; }

// A phrase is the id of its row × 100 + which of its voices speaks.
bool IsPhrase(std::uint32_t voice) {
  const StdQuickTalk* row = GetMetaData<StdQuickTalk>(voice / 100);
  return row && !row->voices_id.empty() && long(voice % 100) <= std::ranges::count(row->voices_id, ',');
}

}  // namespace

void TalkRules(Battle& battle) {
  constexpr int kSpan = 4 * Battle::kFramesPerSecond;
  const auto lines = std::make_shared<Quota>(4, kSpan), signs = std::make_shared<Quota>(4, kSpan),
             phrases = std::make_shared<Quota>(1, PhrasePause());

  battle.On([&battle, lines](Seat& from, const TCM_CHAT& chat) {
    if (chat.channel != kAll && chat.channel != kCamp) Battle::Refuse("there is no such channel");
    if (battle.plan.mayTalk && !battle.plan.mayTalk()) return;
    const std::string text = ChatLine(VisiblePart(chat.text));
    if (text.empty() || !lines->Take(from, battle.Frame())) return;
    const TSM_CHAT message{.remoteID = from.id, .channel = chat.channel, .text = text, .message_type = 0};
    if (chat.channel == kAll)
      battle.ToAll(message);
    else
      battle.ToCamp(from.camp, message);
  });

  battle.On([&battle, signs](Seat& from, const TCM_CAMP_BOARDCAST& sign) {
    const TCampBoardcast& data = *sign.data;
    if (data.cmd != kMapSign || data.data.size() != 2 ||
        !std::ranges::all_of(data.data, [](float at) { return std::isfinite(at); }))
      Battle::Refuse("not a sign on the map");
    if (!signs->Take(from, battle.Frame())) return;
    TSM_CAMP_BOARDCAST message{.remoteID = from.id};
    message.data.Make() = {.cmd = kMapSign,
                           .data = {std::clamp(data.data[0], -0.5f, 0.5f), std::clamp(data.data[1], -0.5f, 0.5f)}};
    battle.ToCamp(from.camp, message);
  });

  battle.On([&battle, phrases](Seat& from, const TCM_VOICE& voice) {
    if (!IsPhrase(voice.voiceId)) Battle::Refuse("there is no such phrase");
    if (phrases->Take(from, battle.Frame())) battle.ToAll(TSM_VOICE{.RemoteID = from.id, .voiceId = voice.voiceId});
  });
}
