// Two friends with whole games talk to each other: in their team's room, in battle, and back in the room.
#include "core/setting/GameSetting.h"
#include "engine/audio/microphone.h"
#include "engine/audio/mixer.h"
#include "engine/engine.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_VOICE.h"
#include "tests/rig/Players.h"
#include "tests/rig/Speech.h"

#include <cstdio>

namespace {

// Connects two games by simulated air: speech goes into the microphones, and the output of the
// mixers is recorded as what each player hears. A test first meets in a room, then sets talks or
// echoes and lets the games run, while the beside hook calls Air. Air adds one step to said and
// played of both players at once, so an index means the same moment in all four recordings. The
// measurements of delay, loss and echo depend on that.
constexpr std::size_t kStep = kSoundSecond / 20;  // samples in one step of the games

struct Talk : TwoInATeam {
  struct Person : Tracked {
    std::vector<float> speech, said, played;  // the voice, repeated; spoken so far; output of the loudspeakers
    std::shared_ptr<engine::LiveSound> microphone;
    bool talks = false;
    int sent = 0, received = 0;  // sound messages
  };
  Talk() {
    server.world.lobby.OnNewRole(
        [](localserver::Player& player) { player.Tally("career.battles", localserver::Period::Ever) = 5; });
    for (std::size_t i = 0; i < 2; ++i) {
      people[i].speech = Speech(20, unsigned(i + 1));
      games[i].In([&] {
        // Instead of a device, the game gets back its own sound object, which Air fills from then
        // on. The capture refers to the array element and not to i, so it stays valid after the
        // loop.
        engine::Module<engine::Microphone>().open = [&one = people[i]](auto said) { return one.microphone = said; };
        NetTap::Ins().sent += {people[i], [&one = people[i]](SocketType, const MessageObject& message) {
                                 one.sent +=
                                     message.Is(PROTO_VOICE::CMD_TYPE_SOCIAL_VOICE, PROTO_VOICE::CM_VOICE_SOUND);
                               }};
        NetTap::Ins().received += {people[i], [&one = people[i]](SocketType, const MessageObject& message) {
                                     one.received +=
                                         message.Is(PROTO_VOICE::CMD_TYPE_SOCIAL_VOICE, PROTO_VOICE::SM_VOICE_SOUND);
                                   }};
        GameSetting::SoundVolume.Set(0);  // only voices are heard
        GameSetting::MusicVolume.Set(0);
      });
    }
    // While nobody talks and no echo is wanted, the recordings stand still together.
    beside = [this] {
      if (people[0].talks || people[1].talks || echoes) Air();
    };
  }

  // One step of sound: from mouths and loudspeakers to the microphones.
  void Air() {
    std::array<std::vector<float>, 2> voices, played;
    for (std::size_t i = 0; i < 2; ++i) {
      Person& one = people[i];
      voices[i].resize(kStep);
      // The position in the speech is the number of samples recorded so far, pauses included, and
      // wraps around at its end. For a silent player the loop doesn't run, and the zeros from
      // resize remain.
      for (std::size_t k = 0; one.talks && k < kStep; ++k)
        voices[i][k] = one.speech[(one.said.size() + k) % one.speech.size()];
      one.said.insert(one.said.end(), voices[i].begin(), voices[i].end());
      std::vector<float> stereo(kStep * 2);
      games[i].In([&] { engine::Module<engine::Mixer>().Pull(stereo); });
      // Left and right samples alternate, and the left ones are enough here.
      for (std::size_t k = 0; k < kStep; ++k) played[i].push_back(stereo[2 * k]);
      one.played.insert(one.played.end(), played[i].begin(), played[i].end());
    }
    for (std::size_t i = 0; i < 2; ++i) {
      std::vector<float> heard = voices[i];
      // Noise below 0.001 reaches the microphone but not said, which stays the clean reference.
      for (float& sample : heard) sample += float(noise() % 1000) * 1e-6f;
      loudspeakers[i].Carry(played[i], heard);
      // The game holds a second reference while it records. With only ours left, or with none
      // before the first opening, there is nobody to take the sound.
      if (people[i].microphone.use_count() > 1) people[i].microphone->Add(heard);
    }
  }

  void MeetInRoom() {
    EnterLobby();
    for (const char* button : {"PlayButton", "MoreGameButton", "InvitePlayer", "sureButton"}) PressIn(0, button);
    PressIn(1, "SureButton");
    ASSERT_TRUE(Until([this] { return Shows(games[0], "MatchTeamFrame") && Shows(games[1], "MatchTeamFrame"); }));
    for (const char* button : {"MicButton", "VoiceButton"}) {
      Press(button);
      Run(1);
    }
    for (OneGame& game : games)
      ASSERT_TRUE(game.In([] {
        const auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
        return voice->IsMicOpen() && voice->IsListenOpen();
      }));
  }

  // One player speaks for some seconds, and the other gets every message and hears nearly all of it soon enough.
  void Hears(std::size_t from, double seconds) {
    // A slice lasts 5 ms, so the 100 shifts below cover delays of up to 495 ms.
    constexpr std::size_t kSlice = kSoundSecond / 200;
    Person &speaker = people[from], &hearer = people[1 - from];
    const int sent = speaker.sent, received = hearer.received;
    speaker.talks = true;
    // The first second isn't measured, but its messages are counted.
    Run(1);
    const std::size_t begin = speaker.said.size();
    Run(seconds);
    speaker.talks = false;
    // Air goes on for half a second without speech, so that the delayed end of it is still
    // recorded. In the next half second only messages that are under way can arrive, or the counts
    // would differ.
    echoes = true;
    Run(0.5);
    echoes = false;
    Run(0.5);
    // Turns decibels into amplitudes, one for each whole slice after begin: -20 dB becomes 0.1.
    // Both recordings are equally long, so they give equally many slices.
    const auto loudness = [begin](const std::vector<float>& sound) {
      std::vector<double> slices;
      for (std::size_t at = begin; at + kSlice <= sound.size(); at += kSlice)
        slices.push_back(std::pow(10, Decibels(sound, at, at + kSlice) / 20));
      return slices;
    };
    const auto in = loudness(speaker.said), out = loudness(hearer.played);
    std::size_t late = 0;
    double most = 0;
    // Finds the delay at which the loudness of both recordings matches best: the largest sum of
    // products wins. A best shift of 20 means 100 ms.
    for (std::size_t shift = 0; shift < 100; ++shift) {
      double alike = 0;
      for (std::size_t i = 0; i + shift < out.size(); ++i) alike += in[i] * out[i + shift];
      if (alike > most) {
        most = alike;
        late = shift;
      }
    }
    std::size_t spoken = 0, lost = 0;
    constexpr std::size_t kUneven = 8;  // slices of tolerance: playback of each sentence starts with a frame
    for (std::size_t i = 0; i + late + kUneven < out.size(); ++i) {
      // Pauses and very quiet slices can't show a loss.
      if (in[i] < 0.05) continue;
      const auto there = out.begin() + std::ptrdiff_t(i + late);
      ++spoken;
      // A slice is lost if nothing from 8 slices before to 7 after its expected place reaches a
      // tenth of its amplitude. The minimum keeps the range from starting before the recording,
      // and the loop's condition keeps its end inside.
      lost += *std::max_element(there - std::min<std::ptrdiff_t>(kUneven, there - out.begin()), there + kUneven) <
              in[i] / 10;
    }
    std::printf("%d of %d pieces, heard %.0f ms later, %zu of %zu slices missing\n", hearer.received - received,
                speaker.sent - sent, double(late) * 5, lost, spoken);
    EXPECT_GT(speaker.sent - sent, int(seconds) * 30);
    EXPECT_EQ(hearer.received - received, speaker.sent - sent);
    EXPECT_LT(double(late) / 200, 0.25);
    // Less than 2 %: of 500 spoken slices, at most 9 may be missing.
    EXPECT_LT(lost, spoken / 50);
  }

  std::array<Person, 2> people;
  bool echoes = false;  // a player has just spoken
  std::minstd_rand noise;
  std::array<RoomEcho, 2> loudspeakers{RoomEcho{0.3f, 0.06, 1}, RoomEcho{0.3f, 0.05, 2}};
};

TEST_F(Talk, IsTransmittedCompletelyInRoomAndBattle) {
  MeetInRoom();
  for (const std::size_t from : {0, 1}) Hears(from, 4);
  StartFight();  // the microphones stay open
  for (const std::size_t from : {0, 1}) Hears(from, 4);
  games[0].In([] { GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win"); });
  Press("QuitBtn");
  ASSERT_TRUE(Until([this] { return Shows(games[0], "MatchTeamFrame") && Shows(games[1], "MatchTeamFrame"); }));
  Hears(0, 4);
}

// Players don't hear themselves from the other's loudspeakers.
TEST_F(Talk, HasNoEcho) {
  MeetInRoom();
  // The loudspeakers have begun before the microphones.
  std::vector<float> early(2 * kSoundSecond);
  // One second of stereo is pulled and dropped, which puts the mixers a second ahead of the
  // microphones.
  for (OneGame& game : games) game.In([&] { engine::Module<engine::Mixer>().Pull(early); });
  echoes = true;
  Run(3);
  echoes = false;
  for (const std::size_t from : {0, 1}) {
    Person &speaker = people[from], &other = people[1 - from];
    speaker.talks = true;
    Run(1);
    const std::size_t begin = speaker.said.size();
    Run(3);
    const std::size_t end = speaker.said.size();
    speaker.talks = false;
    const double voice = Decibels(speaker.said, begin, end);
    // 35 dB less is about 1/56 of the amplitude. The listener may differ by 6 dB, about a factor
    // of two. The delay needs no correction, since these are levels over three seconds.
    EXPECT_LT(Decibels(speaker.played, begin, end), voice - 35);
    EXPECT_NEAR(Decibels(other.played, begin, end), voice, 6);
  }
}

}  // namespace
