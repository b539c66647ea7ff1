/*
 * Sets up an offline battle around one control and feeds it input. Frame advances the battle
 * first, then the keys, the vehicles and last the control, so the control sees the state of the
 * same frame. After plays one event, runs one such frame and returns the direction that results;
 * Touch builds on it.
 */
#pragma once

#include "base/Format.h"
#include "engine/input_script.h"
#include "engine/render/screen.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "io/input/InputSubsystem.h"
#include "io/input/Joystick.h"
#include "scene/GameActor.h"
#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

// A running battle with a control of this class. Tests use keys and touches; the position of a touch is an offset from
// an object, in units.
template <class C> struct TestDriver : testing::Test, TestBattle {
  explicit TestDriver(const char* layout) {
    engine::Module<engine::Screen>() = {1334, 750};
    const auto canvas = engine::Node::New("Canvas");
    canvas->Add<engine::Canvas>();
    root = engine::Module<engine::Layouts>().Make(layout, canvas);
    control = std::make_unique<C>(root);
    arena->OnArenaGameStart(0, 1000, -1);
    PlayOffline();
    Frame();
    Frame();
  }

  void Frame() {
    Step(0.03);
    keys.Update();
    arena->UpdateVehicleManager();
    control->UpdateJoystick(0.03f);
  }
  engine::Vec2 After(const std::string& event) {
    engine::PlayInput(event);
    Frame();
    return Joystick::GetPosition();
  }
  engine::Vec2 Touch(const char* how, const char* name, engine::Vec2 offset = {}) {
    // The offset is added to the object's present place and turned into screen coordinates, which
    // the input script expects. If the object moves, the same offset means another point.
    const engine::Vec2 at = engine::ToScreen(*GameActor::GetGameObject(root, name), offset);
    return After(Format("touch 1 {0} {1} {2}", how, at.x, at.y));
  }
  VehicleBase& vehicle() { return *arena->GetLocalVehicle(); }

  InputSubsystem keys;
  Ref<engine::Node> root;
  std::unique_ptr<C> control;
};
