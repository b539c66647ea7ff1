/*
 * Builds the scene in which the lobby's camera is tested: a tagged camera, the node where the
 * vehicle stands, a floor and three walls, with the side towards the camera left open. The tests
 * advance it frame by frame through the clock and engine of the UiRig.
 */
#pragma once

#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "scene/camera/FollowedVehicle.h"
#include "tests/engine_gl/sketch.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

// A small lobby: a hall, a camera, and the place where the vehicle stands.
struct LobbyTest : testing::Test {
  struct Vehicle : FollowedVehicle {
    CameraData data;
    CameraData GetCameraData() const override { return data; }
    bool IsReadyForCamera() const override { return true; }
    bool ArenaVehicle() const override { return false; }
  };

  LobbyTest() {
    eye->tag = "MainCamera";
    eye->SetPosition({0, 3, -13});
    eye->Add<engine::Camera>();
    stand->SetPosition({-0.022f, -0.05f, -2.982f});
    // Each entry is a centre and half a size. The floor's top is at -0.55 + 0.5 = -0.05, the
    // height of the stand.
    for (const auto& [at, half] : {std::pair<engine::Vec3, engine::Vec3>{{0, -0.55f, 0}, {20, 0.5f, 20}},
                                   {{0, 5, 20}, {20, 6, 0.5f}},
                                   {{20, 5, 0}, {0.5f, 6, 20}},
                                   {{-20, 5, 0}, {0.5f, 6, 20}}})
      AddBox(at, half, hall);
    // The four boxes share this material, so setting it once is enough.
    hall->properties.Set("_LightmapBrighter", 0.8f);
  }
  static Ref<engine::Node> AddBox(engine::Vec3 at, engine::Vec3 half, const std::shared_ptr<engine::Material>& look) {
    const auto node = engine::Node::New("Box");
    node->SetPosition(at);
    const auto renderer = node->Add<engine::MeshRenderer>();
    renderer->mesh = sketch::Box(half);
    renderer->SetSharedMaterial(look);
    return node;
  }

  // Must stay the first member: members are initialised in this order, and the nodes and the
  // material below are created while the rig already exists.
  UiRig ui;
  Ref<engine::Node> eye = engine::Node::New("Main Camera"), stand = engine::Node::New("CamTarget");
  std::shared_ptr<engine::Material> hall = sketch::Paint({0.6f, 0.62f, 0.65f, 1});
};
