/*
 * Keeps in one engine module whether the screen has a hole and on which side, and turns a rotation
 * message into the margins of engine::SafeArea. The side is remembered on phones without a hole as
 * well, but their margins stay 0.
 */
#include "ui/IPhoneXManager.h"

#include "core/Services.h"
#include "engine/ui/widget.h"

#include <optional>

namespace IPhoneXManager {
namespace {

constexpr float kInset = 60;  // units

struct State {
  std::optional<bool> fits;  // unknown until the platform was asked
  E_Orientation side = E_Orientation::None;
};
State& Ins() { return engine::Module<State>(); }

}  // namespace

bool IsIPhoneX() {
  auto& fits = Ins().fits;
  if (!fits) fits = Services::Ins().ScreenHasHole();
  return *fits;
}
E_Orientation GetRotateOrientation() { return Ins().side; }

void OnChangeRotate(std::string_view text, const VoidFunctionCallback& callback) {
  const E_Orientation side = text == "0"   ? E_Orientation::Left
                             : text == "1" ? E_Orientation::Right
                                           : E_Orientation::None;
  if (side == E_Orientation::None || side == Ins().side) return;
  Ins().side = side;
  // Both margins are written on each turn: when "1" follows "0", left goes from 60 back to 0 as
  // right becomes 60.
  auto& safe = engine::Module<engine::SafeArea>();
  safe.left = IsIPhoneX() && side == E_Orientation::Left ? kInset : 0;
  safe.right = IsIPhoneX() && side == E_Orientation::Right ? kInset : 0;
  callback();
}

}  // namespace IPhoneXManager
