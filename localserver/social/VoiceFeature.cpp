#include "base/Clock.h"
#include "base/RateLimit.h"
#include "localserver/battle/Fights.h"
#include "localserver/match/Teams.h"
#include "localserver/social/Friends.h"
#include "protocol/PROTO_VOICE.h"

#include <map>
#include <string>
#include <utility>

using namespace localserver;
using namespace PROTO_VOICE;

namespace {

struct Talker {
  std::string channel;  // empty: in none
  bool fights = false;  // the channel belongs to a side in a battle
  bool muted = true;
  RateLimit pieces{150, 60};  // clients send 50 a second, and more at once after an interruption
  RateLimit changes{20, 4};   // of channel and microphone
};
struct Voices : std::map<RoleId, Talker> {};

constexpr std::size_t kLongest = 400;  // bytes of a piece

std::uint32_t User(RoleId role) { return std::uint32_t(role); }

std::string TeamOf(const Player& player) {
  const Teams::Team* team = player.lobby.Part<Teams>().Of(player.role);
  return team ? team->id : "";
}
// The channel of the player's side in a battle. Empty for spectators, who have no seat.
std::string SideOf(const Player& player) {
  const Seat* seat = player.lobby.Part<Fights>().SeatOf(player);
  return seat ? seat->battle.id + "_" + std::to_string(seat->camp) : "";
}

template <class T> void SendToOthers(const Player& player, const std::string& channel, const T& record) {
  for (const auto& [role, talker] : player.lobby.Part<Voices>())
    if (talker.channel == channel && role != player.role) player.lobby.Of(role).Send(record);
}

void Leave(Player& player) {
  const std::string channel = std::exchange(player.lobby.Part<Voices>()[player.role].channel, "");
  if (!channel.empty()) SendToOthers(player, channel, TSM_VOICE_LEAVE{.user = User(player.role), .channel = channel});
}

void RemoveFromChannel(Player& player, const std::string& channel) {
  Leave(player);
  player.Send(TSM_VOICE_LEAVE{.user = User(player.role), .channel = channel});
}

// Whether the player may stay in the channel; removes them otherwise. The sides of a battle can still talk after it,
// until their players join another one.
bool MayStay(Player player, const Talker& talker) {
  const std::string now = talker.fights ? SideOf(player) : TeamOf(player);
  if (now == talker.channel || (talker.fights && now.empty())) return true;
  RemoveFromChannel(player, std::string(talker.channel));
  return false;
}

void Join(Player& player, const TCM_VOICE_JOIN& request) {
  Voices& voices = player.lobby.Part<Voices>();
  if (!voices[player.role].changes.Take(Clock::Now())) return;
  Leave(player);
  const std::string channel = request.channel;
  const bool fights = channel == SideOf(player);
  if (channel.empty() || (!fights && channel != TeamOf(player))) return RemoveFromChannel(player, channel);
  player.Send(TSM_VOICE_JOIN{.user = User(player.role), .muted = true});
  for (const auto& [role, talker] : voices)
    if (talker.channel == channel) player.Send(TSM_VOICE_JOIN{.user = User(role), .muted = talker.muted});
  SendToOthers(player, channel, TSM_VOICE_JOIN{.user = User(player.role), .muted = true});
  Talker& own = voices[player.role];
  own.channel = channel;
  own.fights = fights;
  own.muted = true;
}

void Mute(Player& player, const TCM_VOICE_MUTE& request) {
  Talker& own = player.lobby.Part<Voices>()[player.role];
  if (own.channel.empty() || own.muted == request.muted || !own.changes.Take(Clock::Now())) return;
  own.muted = request.muted;
  SendToOthers(player, own.channel, TSM_VOICE_MUTE{.user = User(player.role), .muted = request.muted});
}

// Excess packets aren't refused, only dropped.
void Say(Player& player, const TCM_VOICE_SOUND& piece) {
  Voices& voices = player.lobby.Part<Voices>();
  Talker& own = voices[player.role];
  if (own.channel.empty() || own.muted || piece.sound.size() > kLongest || !own.pieces.Take(Clock::Now())) return;
  if (!MayStay(player, own)) return;
  const TSM_VOICE_SOUND message{.user = User(player.role), .sound = piece.sound, .number = piece.number};
  std::vector<RoleId> listeners;
  for (const auto& [role, talker] : voices)
    if (talker.channel == own.channel && role != player.role) listeners.push_back(role);
  for (const RoleId role : listeners)
    if (MayStay(player.lobby.Of(role), voices[role]) && !player.lobby.Part<Friends>().Blocks(role, player.role))
      player.lobby.Of(role).Send(message);
}

}  // namespace

// Voice chat. It uses the connection to the lobby, which stays open during battles.
void VoiceFeature(Lobby& lobby) {
  lobby.OnLeave([](Player& player) {
    Leave(player);
    player.lobby.Part<Voices>().erase(player.role);
  });
  lobby.On(Join);
  lobby.On(CMD_TYPE_SOCIAL_VOICE, CM_VOICE_LEAVE, Leave);
  lobby.On(Mute);
  lobby.On(Say);
}
