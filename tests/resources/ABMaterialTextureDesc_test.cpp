/*
 * Gives materials their textures by quality and place, using tiny PNG files with telling names.
 * TextureInfos are matched to materials by name; the chosen files are loaded over some frames and
 * then appear in the properties of the material. Checks therefore go through Shown, which runs
 * frames first and then names the textures that have arrived. A load may outlive the material or
 * the model that it was started for.
 */
#include "resources/ABMaterialTextureDesc.h"

#include "core/event/TimerSubsystem.h"
#include "engine/image.h"
#include "engine/render/renderer.h"
#include "engine/workers.h"
#include "resources/ResourceSubsystem.h"
#include "tests/core/TestGame.h"
#include "tests/resources/GameFiles.h"

#include <gtest/gtest.h>

namespace {

struct ModelTextures : testing::Test {
  ModelTextures() {
    engine::Module<engine::Workers>().waits = true;
    const engine::Texture pixel = [] {
      engine::Texture one;
      one.width = one.height = 1;
      one.pixels = {255, 255, 255, 255};
      return one;
    }();
    const auto png = engine::EncodePng(pixel);
    for (const char* name : {"high", "medium", "shine", "track"})
      files.Write("Skins/" + std::string(name) + ".png", {reinterpret_cast<const char*>(png.data()), png.size()});
    files.Open();
    hull->name = "hull";
    belt->name = "belt";
    // The belt has no texture for high quality and falls back to its medium one. Its entry also
    // ends with true, and it keeps its texture at low quality outside the lobby, where the hull
    // shows none.
    desc->TextureInfos = {{"hull", "Skins/high", "Skins/medium", "", "Skins/shine"},
                          {"belt", "", "Skins/track", "", "", true}};
  }
  std::string Shown(const std::shared_ptr<engine::Material>& material) {
    for (int i = 0; i < 20; ++i) game.Step();
    std::string names;
    for (const char* place : {"_MainTex", "_SpecTex"})
      if (const auto texture = material->properties.Picture(place)) names += texture->name + " ";
    return names;
  }

  // Stands before files, which asks for a module of the engine while it is built.
  TestGame game{{Subsystem<ResourceSubsystem>("ResourceSubsystem"), Subsystem<TimerSubsystem>("TimerSubsystem")}};
  GameFiles files;
  std::shared_ptr<engine::Material> hull = std::make_shared<engine::Material>(),
                                    belt = std::make_shared<engine::Material>();
  Ref<engine::Node> model = engine::Node::New("Model");
  Ref<ABMaterialTextureDesc> desc = model->Add<ABMaterialTextureDesc>();
};

TEST_F(ModelTextures, FollowQualityAndPlace) {
  const struct {
    EQuality quality;
    bool lobby;
    const char *hull, *belt;
  } cases[] = {{EQuality_Low, false, "", "track "},
               {EQuality_Low, true, "medium ", "track "},
               {EQuality_Medium, false, "medium ", "track "},
               {EQuality_Medium, true, "medium shine ", "track "},
               {EQuality_High, false, "high ", "track "}};
  for (const auto& [quality, lobby, wantedHull, wantedBelt] : cases) {
    const std::shared_ptr<engine::Material> all[] = {hull, nullptr, belt};
    // Clears what the last case has set; otherwise an old texture could pass for a new one.
    hull->properties = belt->properties = {};
    desc->RebuildMaterialTextures(quality, all, lobby);
    EXPECT_EQ(Shown(hull), wantedHull) << int(quality) << lobby;
    EXPECT_EQ(Shown(belt), wantedBelt) << int(quality) << lobby;
  }
  std::set<std::string> paths;
  // The hull occurs twice, but the set keeps each path once. Skins/medium is absent, as the hull
  // has its own texture for high quality.
  desc->RebuildMaterialTextures(EQuality_High, std::vector{hull, belt, hull}, true, &paths);
  EXPECT_EQ(paths, (std::set<std::string>{"Skins/high", "Skins/shine", "Skins/track"}));
}

TEST_F(ModelTextures, AreReloadedWithTheQuality) {
  desc->BundleDesc = true;
  const auto renderer = engine::Node::New("Hull", model)->Add<engine::MeshRenderer>();
  renderer->SetSharedMaterial(hull);
  EXPECT_EQ(Shown(hull), "medium ");
  GameSetting::SetQuality(EQuality_High);
  game.Step();
  GameSetting::SetQuality(EQuality_Medium);  // the last requested quality wins, whichever textures arrive last
  GameSetting::SetQuality(EQuality_High);
  EXPECT_EQ(Shown(hull), "high ");
  engine::DestroyNow(model);
  GameSetting::SetQuality(EQuality_Medium);
  EXPECT_EQ(Shown(hull), "high ");
}

// A model that was packed without texture paths keeps its textures, and so does one whose textures are missing.
TEST_F(ModelTextures, KeepTheirTexturesIfNewOnesAreMissing) {
  // This texture has no name, so Shown gives only the blank behind it; an empty result would mean
  // that the texture was taken away.
  hull->properties.Set("_MainTex", std::make_shared<engine::Texture>());
  desc->TextureInfos[0].MDiffuseTexPath = "Skins/nowhere";
  desc->RebuildMaterialTextures(EQuality_Medium, std::vector{hull}, false);
  EXPECT_EQ(Shown(hull), " ");
  // A load under way mustn't keep the material alive.
  const std::weak_ptr<engine::Material> gone = belt;
  desc->RebuildMaterialTextures(EQuality_Medium, std::vector{belt}, true);
  belt = nullptr;
  EXPECT_TRUE(gone.expired());
  game.Step();
  // Now the model goes too, and the frames that follow must cope with both being gone.
  engine::DestroyNow(model);
  Shown(hull);
}

}  // namespace
