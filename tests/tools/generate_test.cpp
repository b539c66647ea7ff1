/*
 * Runs tools/generate.py through the shell with a tiny program of its own, and judges it by the
 * lines in runs and by the files in build/assets. SetUp writes that program and the same sources
 * for both checkouts. A test then changes sources with Write, calls Run and compares what Read
 * returns; runs keeps growing during a test.
 */
#include "base/Files.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace fs = std::filesystem;

namespace {

// Two checkouts that share a cache, and a program that copies its sources and counts its runs.
struct Generate : testing::Test {
  const TempFolder folder{"generate"};
  // Absolute, because Run changes into a checkout before it starts the script.
  const std::string script = fs::absolute("tools/generate.py");

  void Write(const std::string& file, const std::string& text) {
    fs::create_directories((folder / file).parent_path());
    GameUtil::SaveStringToFile(folder / file, text);
  }
  std::string Read(const std::string& file) { return GameUtil::GetStringFromFile(folder / file); }
  bool Run(const std::string& checkout) {
    return std::system(
               Format("cd {0}/{1} && XDG_CACHE_HOME={0}/cache python3 {2} copier {0}/copier data/things 2>/dev/null",
                      folder.operator const fs::path&().string(), checkout, script)
                   .c_str()) == 0;
  }
  void SetUp() override {
    // Notes the run before it looks for bad, so failed runs count too. With bad present the test
    // fails, nothing is copied and the exit code isn't 0.
    Write("copier", Format("#!/bin/sh\necho run >>{0}/runs\n[ ! -e $1/bad ] && cp $1/* $2\n",
                           folder.operator const fs::path&().string()));
    fs::permissions(folder / "copier", fs::perms::owner_all);
    for (const char* checkout : {"one", "two"}) {
      fs::create_directories(folder / checkout / "tools/modelling");
      Write(checkout + std::string("/data/things/a"), "1");
      Write(checkout + std::string("/data/things/b"), "2");
    }
  }
};

TEST_F(Generate, MakesTheSameThingsOnce) {
  ASSERT_TRUE(Run("one") && Run("two") && Run("one"));
  // The second checkout got its files without another run of the program.
  EXPECT_EQ(Read("runs"), "run\n");
  EXPECT_EQ(Read("two/build/assets/a") + Read("two/build/assets/b"), "12");

  Write("two/data/things/a", "3");
  fs::remove(folder / "two/data/things/b");
  ASSERT_TRUE(Run("two"));
  EXPECT_EQ(Read("runs"), "run\nrun\n");
  EXPECT_EQ(Read("two/build/assets/a"), "3");
  EXPECT_FALSE(fs::exists(folder / "two/build/assets/b")) << "deleted together with its source";
  EXPECT_EQ(Read("one/build/assets/a"), "1");
}

TEST_F(Generate, KeepsNothingOfAProgramThatFails) {
  Write("one/data/things/bad", "");
  EXPECT_FALSE(Run("one"));
  EXPECT_FALSE(Run("one"));
  EXPECT_EQ(Read("runs"), "run\nrun\n") << "tried again after the failure";
  EXPECT_FALSE(fs::exists(folder / "one/build/assets/a"));
}

}  // namespace
