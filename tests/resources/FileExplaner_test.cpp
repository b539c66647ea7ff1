/*
 * Loads encrypted text files by name from one folder, with or without their extension, and gives
 * an empty string for names that are missing or lead outside.
 */
#include "resources/FileExplaner.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "resources/CryptoDatas.h"

#include <gtest/gtest.h>

#include <unistd.h>

// Names come from the server, and are used as file names.
TEST(FileExplaner, ReadsNothingOutsideItsFolder) {
  namespace fs = std::filesystem;
  const engine::Engine engine;
  const fs::path folder = fs::temp_directory_path() / ("graphs" + std::to_string(getpid()));
  fs::create_directories(folder / "AI/坦克");
  std::string text = "new AIBegin_A;";
  // Decryption applied to plain text gives the stored form, which LoadContent turns back into the
  // text.
  CryptoDatas::DoDecryptoDatas({reinterpret_cast<std::uint8_t*>(text.data()), text.size()});
  // The last file really exists one folder up, so an empty result for it shows a refusal and not a
  // missing file.
  for (const char* file : {"AI/flank.enemy.B.bytes", "AI/坦克/boss 1.bytes", "secret.bytes"})
    GameUtil::SaveStringToFile(folder / file, text);

  const struct {
    std::string name;
    bool found;
  } cases[] = {{"flank.enemy.B", true},
               {"flank.enemy.B.bytes", true},
               {"坦克/boss 1", true},
               {"flank", false},
               {"../secret", false},
               {"坦克/../../secret", false},
               {"", false},
               {(folder / "secret").string(), false}};
  for (const auto& [name, found] : cases)
    EXPECT_EQ(FileExplaner::LoadContent(folder / "AI", "AI/", name), found ? "new AIBegin_A;" : "") << name;
  fs::remove_all(folder);
}
