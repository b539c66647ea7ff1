/*
 * Checks the triangles that lines and trails add to a frame. Lines are given points and a width,
 * trails gather their points while their node moves. After a step the tests measure the bounds of
 * all the frame's vertices and the side that its triangles face. Nothing else in the scene adds
 * vertices, so these belong to the line under test.
 */
#include "engine/render/line.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Lines : testing::Test {
  Engine engine;
  Ref<Camera> camera = Node::New("camera")->Add<Camera>();
  template <class T> Ref<T> Make() {
    Ref<T> line = Node::New("line")->template Add<T>();
    line->SetSharedMaterial(std::make_shared<Material>());
    return line;
  }
  // Bounds of the last built frame, so a step has to come first. They stay empty if nothing was
  // drawn.
  Bounds Drawn() {
    Bounds bounds;
    for (const Vertex& vertex : CurrentFrame().vertices) bounds.Add(vertex.position);
    return bounds;
  }
  // All triangles face a point. Segments between equal points have no triangles.
  void ExpectFacing(Vec3 eye) {
    const auto& [vertices, indices] = std::tie(CurrentFrame().vertices, CurrentFrame().indices);
    float all = 0;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
      const Vec3 a = vertices[indices[i]].position, b = vertices[indices[i + 1]].position,
                 c = vertices[indices[i + 2]].position;
      // Positive if the triangle's front is towards the eye. Triangles without area give 0 and
      // pass, so the sum has to be positive as well to show that something is visible.
      const float front = Dot(Cross(b - a, c - a), eye - a);
      EXPECT_GE(front, 0) << i;
      all += front;
    }
    EXPECT_GT(all, 0);
  }
};

TEST_F(Lines, TurnTheirWidthToTheCamera) {
  Ref<LineRenderer> line = Make<LineRenderer>();
  line->points = {{-2, 0, 10}, {0, 0, 10}, {0, 0, 10}, {2, 0, 10}};  // the same point twice
  line->SetWidth(0.5f);
  engine.Step(0.1);
  EXPECT_LT(Distance(Drawn().Size(), {4, 0.5f, 0}), 1e-4f);
  ExpectFacing({});

  camera->orthographic = true;  // the projection of screens, on the same height as the line
  // The camera stands at the line's own z, so the line has depth 0 and needs a near plane behind
  // the camera. The camera is also 1 unit above the line: turning the width by its position and
  // not by its viewing direction would lay the line flat.
  camera->near = -100;
  camera->Node().SetPosition({0, 1, 10});
  engine.Step(0.1);
  EXPECT_LT(Distance(Drawn().Size(), {4, 0.5f, 0}), 1e-4f);
}

TEST_F(Lines, AreDrawnWithEachOfTheirMaterials) {
  Ref<LineRenderer> line = Make<LineRenderer>();
  line->materials.push_back(std::make_shared<Material>());
  line->points = {{-2, 0, 10}, {2, 0, 10}};
  engine.Step(0.1);
  EXPECT_EQ(CurrentFrame().items.size(), 2u);
}

TEST_F(Lines, LieFlatOnTheGroundAndMoveWithTheirNode) {
  Ref<LineRenderer> ring = Make<LineRenderer>();
  // 25 points, 15 degrees apart. The last one, at 360 degrees, repeats the first and closes the
  // ring.
  for (int i = 0; i <= 24; ++i) {
    const float around = float(i) * 15 / 57.29578f;
    ring->points.push_back({std::cos(around), std::sin(around), 0});
  }
  ring->world = false;
  ring->flat = true;
  ring->SetWidth(0.2f);
  ring->Node().SetPose({0, -3, 10}, FromEuler({90, 0, 0}));
  engine.Step(0.1);
  EXPECT_LT(Distance(Drawn().Center(), {0, -3, 10}), 0.01f);
  // Radius 1 plus half the width on either side gives 2.2. The points lie in the xy plane, and the
  // node's pitch of 90 degrees lays them on the ground.
  EXPECT_LT(Distance(Drawn().Size(), {2.2f, 0, 2.2f}), 0.02f);
}

TEST_F(Lines, TrailsFollowAndForget) {
  Ref<Trail> trail = Make<Trail>();
  trail->time = 1;
  for (int i = 0; i < 30; ++i) {
    trail->Node().SetPosition({float(i) * 0.1f, 0, 10});
    engine.Step(0.1);
  }
  EXPECT_NEAR(Drawn().max.x, 2.9f, 0.01f);
  // The node moves 0.1 units in each step of 0.1 s, so a trail lasting 1 s is about 1 unit long
  // and ends at 2.9. The tolerance allows for one step more or less.
  EXPECT_NEAR(Drawn().Size().x, 1, 0.15f);
  ExpectFacing({});
  trail->Clear();
  engine.Step(0.1);
  EXPECT_TRUE(Drawn().Empty());
  // Standing still for two seconds must not bring back old points or add new ones.
  for (int i = 0; i < 20; ++i) engine.Step(0.1);
  EXPECT_TRUE(Drawn().Empty());
}

}  // namespace
}  // namespace engine
