#pragma once

#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/engine.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace engine {

// An engine whose assets are files that the test writes.
struct AssetTest : testing::Test {
  AssetTest() { std::filesystem::create_directories(folder); }
  ~AssetTest() override { std::filesystem::remove_all(folder); }

  void Write(const std::string& name, std::string_view text) { Write(name, AsBytes(text)); }
  void Write(const std::string& name, ByteView bytes) {
    GameUtil::CheckFolder(folder / name);
    ASSERT_TRUE(GameUtil::SaveByteToFile(folder / name, bytes));
  }
  void Open() { assets::Store().AddPlace(AssetFiles::InFolder(folder)); }  // call it after writing the files

  // Runs frames until the condition is true; returns false after several seconds.
  template <class F> bool StepUntil(F&& holds) {
    for (int i = 0; i < 5000 && !holds(); ++i) {
      engine.Step(0.01);
      usleep(1000);
    }
    return holds();
  }

  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("assets_test_" + std::to_string(getpid()));
  Engine engine;
};

}  // namespace engine
