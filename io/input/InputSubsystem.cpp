/*
 * Calls the registered handlers for keys and for the stick, and decides whether the mouse is
 * captured. The registrations, the exceptions and the typing state are shared through Registries,
 * which the static functions change and Update reads each time it runs. Service decides whether a
 * key counts at the moment, both for the handlers and for PressOf.
 */
#include "io/input/InputSubsystem.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "core/app/GameManager.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/render/screen.h"
#include "io/input/BattleCover.h"
#include "io/input/CameraInput.h"
#include "io/input/JoystickSubsystem.h"
#include "ui/UISubsystem.h"

#include <algorithm>

class ArenaBattleUI;

namespace {

using engine::key::Name;

struct KeycodeCallback {
  int Key;
  GameObjectFunctionCallback DownCallback, UpCallback, PressCallback;
  bool Held = false;  // the key is down, so UpCallback must follow
  // An entry with no callback left to call is dead, and RegisteKeycodeFunc may replace it.
  bool Alive() const { return DownCallback || UpCallback || PressCallback; }
};

struct AxisCallback {
  InputSubsystem::EAxis Axis;
  Ref<engine::Node> Obj;
  InputSubsystem::OnAxisCallback DownCallback, UpCallback;
  float Last = 0;  // the stick's value in the previous frame
};

// Separate from the subsystem, since keys can be registered before the game has started.
struct Registries : RunDatas<Registries> {
  std::vector<KeycodeCallback> keys;
  std::vector<AxisCallback> axes;
  std::vector<int> exceptions;
  bool lockCursor = false;
  std::uint32_t beforeTyping = 0, typed = 0;  // the last press before the player typed, and while they did
  double typedUntil = 0;                      // s
};

engine::Input& Keys() { return engine::Module<engine::Input>(); }

// Without the subsystem nothing is refused, so pad keys can be registered before it exists.
bool PadRefused() {
  const auto* pad = GameManager::GetSubsystem<JoystickSubsystem>();
  return pad && !pad->IsCanUseJoystick();
}

void Call(int key, const GameObjectFunctionCallback& callback) {
  if (callback) Guard("InputSubsystem.Key " + Name(key), [&] { callback({}); });
}
// Object and callback are taken by value, because the callback may clear the registry they come
// from. For the same reason the pollers don't touch their entry after this call.
void Call(Ref<engine::Node> object, InputSubsystem::OnAxisCallback callback, float h, float v) {
  if (object && object->Active()) Guard("InputSubsystem.Axis", [&] { callback(object, h, v); });
}

// Which keys do something now. While the player types a text, its letters are no keys. The chat over a battle has
// exceptions.
struct Service {
  // `stopped` reads `all`, so `all` must be declared first. While there are exceptions, typing
  // stops no keys, so the keys of a chat work while its text is written; a BattleCover still stops
  // them.
  bool all = Registries::Ins().exceptions.empty(), stopped = BattleCover::StopsKeys() || (all && Keys().typing);
  bool Serves(int key) const {
    // Escape gets past `stopped`, but while there are exceptions it must be one of them like any
    // other key.
    return (all || InputSubsystem::IsExistIgnoreFuncsing(key)) && (!stopped || key == engine::key::Escape);
  }
};

// The letter that was typed last is still down for a moment, and so is the key that has ended a conversation.
void FollowTyping() {
  constexpr double kLetsGo = 0.5;  // s
  auto& all = Registries::Ins();
  // While this lasts, `typed` follows the newest press and beforeTyping stands still. If typing
  // ends at 10.0 s, beforeTyping moves on from 10.5 s, and until then PressOf can tell which
  // presses belonged to the text.
  if (Keys().typing || !all.exceptions.empty()) {
    all.typed = Keys().LastPress();
    all.typedUntil = Clock::Now() + kLetsGo;
  } else if (Clock::Now() >= all.typedUntil) {
    all.beforeTyping = Keys().LastPress();
  }
}

// Callbacks may register keys, which are handled in the same frame, or clear all of them.
void PollKeys() {
  auto& keys = Registries::Ins().keys;
  const Service service;
  // The loop goes by index and reads the size anew each time, since a callback may make the vector
  // grow or empty it.
  for (std::size_t i = 0; i < keys.size(); ++i) {
    const int key = keys[i].Key;
    const bool served = service.Serves(key);
    // A release also counts for a key that is no longer served if its press was handled. For
    // example, a key is pressed, its handler opens a chat, and the key is let go: UpCallback still
    // runs.
    const bool down = served && Keys().Pressed(key), up = Keys().Released(key) && (served || keys[i].Held || down);
    if (down) keys[i].Held = true;
    if (up) keys[i].Held = false;
    // Held is stored before this copy is made, and only the copy is used from here on: after the
    // first callback keys[i] may have moved or be gone.
    const KeycodeCallback entry = keys[i];
    if (down) Call(key, entry.DownCallback);
    if (up) Call(key, entry.UpCallback);
    if (served && Keys().Held(key)) Call(key, entry.PressCallback);
  }
}

// Whether another screen covers the battle's, which is the lowest one.
bool IsCovered() { return BattleCover::Any() || !UISubsystem::IsTop<ArenaBattleUI>(); }

void FollowCursor() {
  const bool free = Keys().Held(engine::key::LeftAlt) || Keys().Held(engine::key::RightAlt);
  // This is worked out anew on each update, so nobody has to restore the capture when Alt is let
  // go or a screen closes. LockCursor only stores the wish.
  Keys().captured =
      Registries::Ins().lockCursor && Keys().Focused() && !free && !IsCovered() && !GlobalDatas::Datas().IsLookBattle;
}

// Calls back when the stick starts or stops pointing in the entry's direction.
void PollDirection(AxisCallback& entry, float h, float v) {
  using enum InputSubsystem::EAxis;
  // The sign is turned so that the entry's own direction is positive: for L_HorizontalLeft, h =
  // -0.6 becomes 0.6 and points, while h = 0.3 becomes -0.3 and doesn't.
  const bool negative = entry.Axis == L_HorizontalLeft || entry.Axis == L_VerticalDown;
  // The comparison relies on the order of EAxis, in which the horizontal directions come before
  // the vertical ones.
  const float value = (entry.Axis <= L_HorizontalRight ? h : v) * (negative ? -1 : 1);
  const bool points = value > 0, pointed = std::exchange(entry.Last, value) > 0;
  if (points != pointed) Call(entry.Obj, points ? entry.DownCallback : entry.UpCallback, h, v);
}

void PollStick(AxisCallback& entry, float h, float v) {
  const bool moved = std::exchange(entry.Last, h + v) != 0;
  if (h != 0 || v != 0)
    Call(entry.Obj, entry.DownCallback, h, v);
  else if (moved)
    Call(entry.Obj, entry.UpCallback, 0, 0);
}

void PollAxes() {
  const auto* pad = GameManager::GetSubsystem<JoystickSubsystem>();
  if (!pad || !pad->IsConnected() || !pad->IsCanUseJoystick()) return;
  const bool stopped = BattleCover::StopsKeys();
  // A cover makes the stick read as centred instead of ending the poll here, so a direction that
  // was held gets its UpCallback.
  const float h = stopped ? 0 : Keys().Axis("Horizontal"), v = stopped ? 0 : Keys().Axis("Vertical");
  auto& axes = Registries::Ins().axes;
  for (std::size_t i = 0; i < axes.size(); ++i)
    (axes[i].Axis == InputSubsystem::EAxis::AxisTrun ? PollStick : PollDirection)(axes[i], h, v);
}

}  // namespace

void InputSubsystem::Init() { CameraInput::Ins().BlockCameraAxis = false; }

void InputSubsystem::Update() {
  // This comes before the handlers, so that one that asks PressOf gets the typing state of this
  // frame.
  FollowTyping();
  PollKeys();
  PollAxes();
  // This comes last, so that a screen or cover opened by a handler frees the cursor in the same
  // frame.
  FollowCursor();
}

void InputSubsystem::LockCursor(bool lock) { Registries::Ins().lockCursor = lock; }
bool InputSubsystem::IsVisibleCursor() { return !Keys().captured; }

void InputSubsystem::RegisteKeycodeFunc(int Key, GameObjectFunctionCallback Down, GameObjectFunctionCallback Up,
                                        GameObjectFunctionCallback Press) {
  auto& keys = Registries::Ins().keys;
  // Pad keys are dropped and not kept for later, so they have to be registered again once the pad
  // can be used.
  if (Key >= engine::key::Pad && PadRefused()) return;
  // Dead entries go first, so that a new screen can take over the key. If a living entry remains,
  // the new handler is dropped without notice.
  std::erase_if(keys, [Key](const KeycodeCallback& entry) { return entry.Key == Key && !entry.Alive(); });
  if (std::ranges::count(keys, Key, &KeycodeCallback::Key)) return;
  keys.push_back({Key, std::move(Down), std::move(Up), std::move(Press)});
}

// Goes straight to the handler: Service isn't asked, and Held stays as it is. A key without an
// entry does nothing.
void InputSubsystem::ExecuteKeyEvent(int Key, bool Down, bool Up) {
  const auto& keys = Registries::Ins().keys;
  const auto found = std::ranges::find(keys, Key, &KeycodeCallback::Key);
  if (found == keys.end()) return;
  const KeycodeCallback entry = *found;
  if (Down) Call(Key, entry.DownCallback);
  if (Up) Call(Key, entry.UpCallback);
}

// The wish to lock the cursor and the typing state are kept.
void InputSubsystem::ClearKeycodeFunctions() {
  auto& all = Registries::Ins();
  all.keys.clear();
  all.axes.clear();
  all.exceptions.clear();
}

void InputSubsystem::RegisteDisableAllKeycodeFunc(int IgnoreKey) {
  if (!IsExistIgnoreFuncsing(IgnoreKey)) Registries::Ins().exceptions.push_back(IgnoreKey);
}
// Removes the exceptions of all callers at once, not just those of the caller.
void InputSubsystem::UnRegisteDisableAllKeycodeFunc() { Registries::Ins().exceptions.clear(); }
bool InputSubsystem::IsExistIgnoreFuncsing(int Key) {
  return std::ranges::count(Registries::Ins().exceptions, Key) > 0;
}

void InputSubsystem::RegisteAxisFunc(EAxis Axis, Ref<engine::Node> Obj, OnAxisCallback Down, OnAxisCallback Up) {
  // Unlike keys, axes aren't checked for duplicates: several entries may share a direction, and
  // each is called.
  if (!PadRefused()) Registries::Ins().axes.push_back({Axis, std::move(Obj), std::move(Down), std::move(Up)});
}
void InputSubsystem::RegisteAxisFunc(EAxis Axis, Ref<engine::Node> Obj, GameObjectFunctionCallback Down,
                                     GameObjectFunctionCallback Up) {
  const auto withoutValues = [](GameObjectFunctionCallback callback) -> OnAxisCallback {
    // The callback is captured by value, because the wrapper is stored in the registry and
    // outlives this call.
    return [callback](Ref<engine::Node> object, float, float) { callback(object); };
  };
  RegisteAxisFunc(Axis, std::move(Obj), withoutValues(std::move(Down)), withoutValues(std::move(Up)));
}

bool InputSubsystem::GetKeyDown(int Key) { return Keys().Pressed(Key); }
std::uint32_t InputSubsystem::PressOf(int Key) {
  const auto& all = Registries::Ins();
  const std::uint32_t press = Keys().PressOf(Key);
  // With beforeTyping 10 and typed 14, presses 11 to 14 belong to the text and give 0 until
  // typedUntil, while press 15 counts. Codes from Mouse0 upwards are exempt.
  const bool typed =
      Key < engine::key::Mouse0 && press > all.beforeTyping && press <= all.typed && Clock::Now() < all.typedUntil;
  return typed || !Service().Serves(Key) ? 0 : press;
}

std::string InputSubsystem::DebugPrintRegisteKeycodeFunc() {
  const auto& exceptions = Registries::Ins().exceptions;
  std::string text;
  // Counts the names written, to break the line after every seventh.
  int count = 0;
  for (const KeycodeCallback& entry : Registries::Ins().keys)
    if (entry.DownCallback) text += Name(entry.Key) + (++count % 7 ? "|" : "\n");
  text += "\n【" + std::to_string(exceptions.size()) + "】";
  for (const int key : exceptions) text += "|" + Name(key);
  const auto& screen = engine::Module<engine::Screen>();
  return text + Format("\n分辨率:{0}x{1}", screen.width, screen.height);
}
