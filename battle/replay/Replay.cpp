/*
 * Plays a recorded run again and compares the logic's state after each game frame with the
 * recorded one. Without a frame rate, NextFrame repeats the recorded input and frame lengths, and
 * messages arrive by engine frame. With one, GiveOrders hands orders and messages straight to the
 * battle between game frames. Three positions move through the same lines: received_ before the
 * run, frame_ by engine frame, state_ by game frame. Enter comes before the first NextFrame, since
 * it may set received_ back to the beginning.
 */
#include "battle/replay/Replay.h"

#include "base/Number.h"
#include "battle/actions/ActionCatalogue.h"
#include "battle/actions/MovementActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/replay/Package.h"
#include "battle/stage/RunMapStageEvent.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "engine/engine.h"
#include "engine/input_script.h"
#include "net/session/NetSession.h"

#include <algorithm>
#include <sstream>

namespace {

constexpr double kLoadingFrame = 1 / 30.;  // s

double Seconds(const std::string& text) {
  constexpr double kLongest = 60;
  const double seconds = ReadNumber<double>(text).value_or(kLoadingFrame);
  // Written as a negation so that NaN is refused too. Text that is no number has already become
  // kLoadingFrame; 0 or 61 throws.
  if (!(seconds > 0 && seconds <= kLongest))
    throw std::runtime_error("the recording is damaged: a frame of " + text + " s");
  return seconds;
}

// Reads what StoredText wrote. The key ends at the first space, so a string value may have spaces
// of its own.
void StoreSetting(std::string_view text) {
  const std::size_t space = std::min(text.find(' '), text.size() - 1);
  const std::string key(text.substr(0, space));
  std::string_view value = text.substr(space + 1);
  if (value.starts_with('"'))
    GamePrefs::SetStringValue(key, std::string(value.substr(1)));
  else if (value.starts_with('f'))
    GamePrefs::SetFloatValue(key, ReadNumber<float>(value.substr(1)).value_or(0));
  else
    GamePrefs::SetIntValue(key, ReadNumber<int>(value).value_or(0));
}

// Handles a message as if the battle server had sent it. NetTap gets it as well, in case this run is recorded.
template <class Handle> void HandleServerMessage(const std::string& package, Handle handle) {
  const auto message = ReadPackageText(package, proto::Sender::Server);
  // A package that can't be read is passed over, and the replay goes on.
  if (!message) return;
  NetTap::Ins().received(SocketType::Socket_Arena, *message);
  handle(*message);
}

}  // namespace

Replay::Replay(Recording recording, double frameRate) : recording_(std::move(recording)), frameRate_(frameRate) {
  const auto& lines = recording_.lines;
  const auto start = std::ranges::find(lines, "start", &Recording::Line::kind);
  if (start == lines.end()) throw std::runtime_error("the recording holds no run");
  // Standing on the start line, Answer has nothing to do. EnterArena moves this back to 0 for a
  // battle with a server.
  received_ = std::size_t(start - lines.begin());  // no messages, unless the run has a server
  frame_ = state_ = received_ + 1;
  for (const auto& [kind, text] : lines)
    if (kind == "runtime") {
      // "12 34" makes turn 12 last 34 ms.
      std::istringstream words(text);
      int turn = 0, runtime = 0;
      words >> turn >> runtime;
      runtimes_[turn] = runtime;
    }

  LockStepSettings& battle = LockStepSettings::Ins();
  // With a frame rate of its own, the replay plays no input; the recorded orders take its place.
  battle.playerDrives = frameRate <= 0;
  battle.onRunStart += {this, &Replay::Start};
  battle.onGameFrame += {this, &Replay::GameFrame};
  // These determine the length of offline game frames.
  battle.runtime = [this, life = Life()](int turn, int measured) {
    // The function stays in the settings after this Replay is gone and then returns the measured
    // time, as it does for a turn that wasn't recorded.
    if (life.expired()) return measured;
    const auto recorded = runtimes_.find(turn);
    return recorded == runtimes_.end() ? measured : recorded->second;
  };
}

bool Replay::Enter() {
  for (const auto& [kind, text] : recording_.lines)
    if (kind == "setting") StoreSetting(text);
  engine::Engine::Current().At(engine::Phase::Input, {*this, [this] { ReplayFrameMessages(); }});
  // Only a battle with a server has "told" lines.
  if (!recording_.Text("told").empty()) {
    EnterArena();
    return true;
  }
  // Stays at this value if the recording has no vehicle line.
  int id = 10001;
  RunMapStageEvent& stage = RunMapStageEvent::Ins();
  std::istringstream(recording_.Text("vehicle")) >> id >> stage.StdVehicleID;
  stage.VEHICLE_ID = id - 1;
  return RunMapStageEvent::Enter(Map());
}

// ---- a battle with a server

void Replay::EnterArena() {
  received_ = 0;
  lobby_.RegisteStageEvents(AllLobbyMessages());
  // Collects the game's commands in the same form as the "asked" lines, so Answer can look them up
  // as text.
  NetTap::Ins().sent += {*this, [this](SocketType, const MessageObject& message) {
                           asked_.insert(std::to_string(message.CmdType) + ' ' + std::to_string(message.Cmd));
                         }};
}

// Handles the server's next messages, as soon as the game has made the same progress as in the recording.
void Replay::Answer() {
  for (const auto& lines = recording_.lines; lines[received_].kind != "start"; ++received_) {
    const auto& [kind, text] = lines[received_];
    // Waits here: received_ stays on this line, and the next engine frame tries again. The loop
    // ends at the start line, which the constructor made sure of.
    if (kind == "asked" && !asked_.contains(text)) return;
    if (kind == "told") HandleServerMessage(text, EventSubsystem::ProcessMessage);
  }
}

// ---- start of the run

void Replay::Start() {
  std::istringstream words(recording_.Text("random"));
  RandState& random = LockStepSettings::Ins().random.state;
  words >> random.x >> random.y >> random.z >> random.w;
  // From now on NextFrame takes its lengths from the run's frames and no longer calls Answer.
  // Orders given before the first game frame follow at once.
  started_ = true;
  GiveOrders();
}

// ---- engine frames

double Replay::NextFrame() {
  if (!started_) Answer();
  if (frameRate_ > 0) return 1 / frameRate_;
  // All frames before the run are as long as the one in which it begins.
  if (!started_) return Seconds(recording_.Text("start"));
  const auto& lines = recording_.lines;
  // Puts kind and text together again, "key" and "w down" to "key w down", for all lines up to the
  // next frame.
  while (frame_ < lines.size() && lines[frame_].kind != "frame") {
    const auto& [kind, text] = lines[frame_++];
    engine::PlayInput(kind + " " + text);
  }
  if (frame_ == lines.size()) {
    done_ = true;
    return kLoadingFrame;
  }
  return Seconds(lines[frame_++].text);
}

// Handles the messages that arrived during this frame.
void Replay::ReplayFrameMessages() {
  // With a frame rate, GiveOrders handles these messages; doing it here as well would handle them
  // twice.
  if (!started_ || frameRate_ > 0) return;
  const auto& lines = recording_.lines;
  // NextFrame has already moved frame_ behind this frame's line, so these are the lines up to the
  // next one. frame_ itself stays, because NextFrame still has to play the input among them.
  for (std::size_t i = frame_; i < lines.size() && lines[i].kind != "frame"; ++i)
    if (lines[i].kind == "received") HandleServerMessage(lines[i].text, EventSubsystem::ProcessMessage);
}

// ---- game frames

void Replay::GameFrame() {
  const auto& lines = recording_.lines;
  // Names passed on the way must be known before the game line that uses them is read.
  while (state_ < lines.size() && lines[state_].kind != "game")
    if (const auto& [kind, text] = lines[state_++]; kind == "values") states_.Names(text);
  if (state_ == lines.size()) {
    done_ = true;
    return;
  }
  const auto& recorded = states_.Next(lines[state_++].text);
  ++gameFrames_;
  LogicState state;
  state.keepValues = true;
  GameArenaManager::Manager()->DescribeState(state);
  hash_ = state.Hash();
  // Keeps only the first difference, since later ones may merely follow from it.
  if (difference_.empty())
    if (const std::string difference = FirstDifference(recorded, state.values); !difference.empty())
      difference_ = "game frame " + std::to_string(gameFrames_) + ", " + difference;
  // Without another message from the server, no other game frame begins.
  done_ = std::find_if(lines.begin() + std::ptrdiff_t(state_), lines.end(),
                       [](const Recording::Line& line) { return line.kind == "game"; }) == lines.end();
  // Comes after the comparison, so that new orders can't change the state being compared.
  GiveOrders();
}

// Repeats the orders between this game frame and the next one.
void Replay::GiveOrders() {
  // Without a frame rate, the repeated input leads to the orders by itself.
  if (frameRate_ <= 0) return;
  LockStepManager& engine = LockStepManager::Instance();
  // Starts behind the last game line read and leaves state_ alone; GameFrame moves it over these
  // lines later.
  for (std::size_t i = state_; i < recording_.lines.size() && recording_.lines[i].kind != "game"; ++i) {
    const auto& [kind, text] = recording_.lines[i];
    if (kind == "order") {
      const auto message = ReadPackageText(text, proto::Sender::Client);
      if (const auto order = message ? ReadAction(*message) : std::nullopt) engine.Offer(order->action);
    } else if (kind == "merge") {
      std::istringstream words(text);
      int guid = 0, merged = 0;
      words >> guid >> merged;
      // An order for a vehicle that no longer has a logic owner is left out.
      if (FrameLogicOwner* owner = LockStepManager::GetLogicOwner(guid))
        SyncCollisionAction::MergeIntoLast(*owner, merged);
    } else if (kind == "received") {
      HandleServerMessage(text, EventSubsystem::InnerProcessMessage);
    }
  }
}
