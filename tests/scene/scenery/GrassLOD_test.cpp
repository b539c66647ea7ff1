/*
 * Checks how much of the grass is visible at each quality and distance, and that the wind moves
 * it. The fixture builds chunks at growing distances, each with a second half as its child, and
 * adds the component once they exist. Visibility is read from the nodes' layers, except where the
 * whole root is switched off.
 */
#include "scene/scenery/GrassLOD.h"

#include "scene/camera/CameraView.h"
#include "tests/scene/scenery/SceneryTest.h"

namespace {

using engine::Node;

struct Grass : SceneryTest {
  Grass() {
    root = Node::New("Grass");
    const auto group = Node::New("GrassChunk", root);
    for (const float away : {140, 160, 190, 210, 290, 310}) {
      const auto chunk = Node::New("GrassLOD0", group), half = Node::New("GrassLOD1", chunk);
      chunk->SetPosition({away, 0, 0});
      for (const auto& node : {chunk, half}) node->Add<engine::MeshRenderer>()->SetSharedMaterial(leaves);
    }
    root->Add<GrassLOD>();
  }
  // For each chunk, which half of its grass is visible.
  std::string Halves(EQuality quality) {
    GameSetting::SetQuality(quality);
    Run(0.5f);
    std::string all;
    // A chunk and its child are hidden separately by layer, so 2 is full grass, 1 is half of it
    // and 0 is none.
    for (const Node* chunk : root->Child(0)->Children())
      all += std::to_string((chunk->Layer() == 0) + (chunk->Child(0)->Layer() == 0));
    return all;
  }
  Ref<Node> root;
};

TEST_F(Grass, ThinsOutWithDistance) {
  // High shows both halves at 140, one from 160 to 290 and none at 310. Medium starts with one
  // half and ends between 190 and 210.
  EXPECT_EQ(Halves(EQuality_High), "211110");
  EXPECT_EQ(Halves(EQuality_Medium), "111000");
  EXPECT_TRUE(root->Active());
  Halves(EQuality_Low);
  EXPECT_FALSE(root->Active());
  EXPECT_EQ(Halves(EQuality_High), "211110");
  GrassLOD::ShowGrass(false);
  EXPECT_FALSE(root->Active());
  CameraView::Ins().bHelicopter = true;
  GameSetting::SetQuality(EQuality_Medium);
  EXPECT_FALSE(root->Active()) << "helicopters fly without it";
}

TEST_F(Grass, WavesInTheWind) {
  root->Get<GrassLOD>()->WindSpeed = 0.2f;  // the lowest speed
  Run(1);
  const auto wave = [&] { return leaves->properties.Vector("_WaveAndDistance"); };
  const float before = wave().x;
  EXPECT_EQ(wave().w, 3600);
  Run(1);
  // The wave advances by a quarter of the wind speed per second. Run(1) makes 31 steps of 0.033 s,
  // 1.023 s in all, which the tolerance covers.
  EXPECT_NEAR(wave().x - before, 0.05f, 0.005f);
}

}  // namespace
