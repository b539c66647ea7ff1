/*
 * Writes a battle run down as lines of text while it is played. The constructor hooks into the
 * battle's settings, the network, the input and the engine's frames, and these hooks add to text_
 * while running_ is set. Messages that come before the run gather in entry_ instead, and Start
 * puts them ahead of the start line. Save ends the recording and writes the file, at the latest
 * from the destructor.
 */
#include "battle/replay/Recorder.h"

#include "base/Files.h"
#include "base/Number.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/replay/Package.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/setting/Setting.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "scene/SceneSubsystem.h"
#include "tables/rows_vehicle.h"

namespace {

// The first character tells the type when StoreSetting in the replay reads it: 1 is an int, f0.5 a
// float, and a leading quote, with no closing one, a string.
std::string StoredText(const engine::Prefs::Value& value) {
  if (const int* number = std::get_if<int>(&value)) return std::to_string(*number);
  if (const float* fraction = std::get_if<float>(&value)) return "f" + WriteNumber(*fraction);
  return "\"" + std::get<std::string>(value);
}

}  // namespace

Recorder::Recorder(std::string file) : file_(std::move(file)) {
  LockStepSettings& battle = LockStepSettings::Ins();
  battle.onRunStart += {this, &Recorder::Start};
  battle.onGameFrame += {*this, [this] {
                           if (!running_ || !GameArenaManager::Manager()) return;
                           LogicState state;
                           // Makes the state keep its single values, which the StateWriter needs
                           // to find what changed.
                           state.keepValues = true;
                           GameArenaManager::Manager()->DescribeState(state);
                           text_ += states_.Next(state.values);
                         }};
  battle.onPlayerAction += {*this, [this](const SyncFrameActionBase& action) {
                              // An order that was merged into a collision is recorded as "merge".
                              if (action.Command() != PROTO_FRAME_SyncAction::SM_COLLIDE_SYNCACTION)
                                AddMessage("order", action.GetSerializeData(0));
                            }};
  battle.onMergedOrder +=
      {*this, [this](int guid, int order) { Add("merge", std::to_string(guid) + " " + std::to_string(order)); }};
  // There is one such function, not a list of listeners, so the former one is kept and still gives
  // the result. The lambda stays installed after the Recorder is gone; life then keeps it from
  // using this, and it only passes the call on.
  battle.runtime = [this, life = Life(), original = battle.runtime](int turn, int measured) {
    const int runtime = original(turn, measured);
    if (!life.expired()) Add("runtime", std::to_string(turn) + " " + std::to_string(runtime));
    return runtime;
  };
  // One callback for both directions, told apart by kind. Other connections than the battle's are
  // ignored.
  const auto tap = [this](const char* kind) {
    return Callback<void(SocketType, const MessageObject&)>(
        *this, [this, kind](SocketType slot, const MessageObject& message) {
          if (slot != SocketType::Socket_Arena) return;
          if (running_)
            AddMessage(kind, message);
          else
            NoteEntry(kind, message);
        });
  };
  NetTap::Ins().sent += tap("sent");
  NetTap::Ins().received += tap("received");
  engine::Module<engine::Input>().onEvent += {*this, [this](const std::string& event) {
                                                const std::size_t space = event.find(' ');
                                                Add(event.substr(0, space), event.substr(space + 1));
                                              }};
  // Divides the recording into engine frames: the replay plays the input up to the next such line,
  // then runs a frame of that length.
  engine::Engine::Current().At(engine::Phase::Input,
                               {*this, [this] { Add("frame", WriteNumber(engine::Time().delta)); }});
}

// The server's messages before a run depend on the progress of this client:
// each is recorded behind the command that reported it.
void Recorder::NoteEntry(std::string_view kind, const MessageObject& message) {
  using namespace PROTO_CMD_TYPE;
  // Forgets what an earlier connection left, which would otherwise be replayed too. What this
  // client sends is noted only once the server has said something, for example as "asked 151 4".
  if (message.Is(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY))  // a new connection
    entry_.clear();
  else if (kind == "received")
    entry_ += "told " + PackageText(message, proto::Sender::Server) + '\n';
  else if (!entry_.empty() && message.CmdType != CMD_TYPE_ARENA_LOGIC)  // pings are sent at any time
    entry_ += "asked " + std::to_string(message.CmdType) + ' ' + std::to_string(message.Cmd) + '\n';
}

bool Recorder::Save() {
  running_ = false;
  // With nothing recorded, no file is written and that counts as success. The exchange empties
  // text_, so the destructor doesn't write again after an explicit Save.
  return text_.empty() || GameUtil::SaveStringToFile(file_, std::exchange(text_, {}));
}

void Recorder::Start() {
  // Text from a first run is still there: recording stops, and that text waits for Save.
  if (!text_.empty()) {  // records only one run
    running_ = false;
    return;
  }
  // Must come before the first Add, which drops everything while this is false.
  running_ = true;
  Add("map", SceneSubsystem::LoadSceneName());
  // Settings without a stored value are left out.
  for (const SettingInfo* setting : AllSettings())
    if (const auto* value = GamePrefs::Store().Find(setting->key))
      Add("setting", std::string(setting->key) + " " + StoredText(*value));
  // The replay sets this state again, so that its run draws the same random numbers.
  const RandState& random = LockStepSettings::Ins().random.state;
  Add("random", std::to_string(random.x) + " " + std::to_string(random.y) + " " + std::to_string(random.z) + " " +
                    std::to_string(random.w));
  const auto own = GameArenaManager::Manager() ? GameArenaManager::Manager()->GetLocalVehicle() : nullptr;
  const ::StdVehicle* row = own ? own->Data().StdVehicle() : nullptr;
  Add("vehicle", std::to_string(LockStepManager::Instance().LocalPlayerGuid) +
                     (row ? " " + std::to_string(row->id) : std::string()));
  // Has to stand before the start line, because the replay answers from these lines only until it
  // reaches that one.
  text_ += entry_;
  Add("start", WriteNumber(engine::Time().delta));
}

void Recorder::Add(std::string_view kind, std::string_view text) {
  if (!running_) return;
  text_ += kind;
  text_ += ' ';
  text_ += text;
  text_ += '\n';
}

void Recorder::AddMessage(std::string_view kind, const MessageObject& message) {
  // Only "received" packages are written as the server's; orders and sent messages are the
  // client's. Checking running_ here saves the work of packing a message that Add would drop.
  if (running_) Add(kind, PackageText(message, kind == "received" ? proto::Sender::Server : proto::Sender::Client));
}
