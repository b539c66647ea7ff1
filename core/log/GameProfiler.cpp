/*
 * Collects named measurements sample by sample and turns them into a CSV table. Values wait in
 * `sample_` until EndSample moves them to their keys' lists, so a sample still open at EndProfiler
 * isn't in the table.
 */
#include "core/log/GameProfiler.h"

#include "base/Files.h"
#include "base/Number.h"
#include "engine/log.h"
#include "engine/platform.h"

void GameProfiler::BeginProfiler() {
  recording_ = true;
  keyFrames_.clear();
  sample_.clear();
}

void GameProfiler::AddProfiler(const std::string& Key, float Value) {
  if (recording_) sample_[Key] = Value;
}

void GameProfiler::EndSample() {
  // A key's row grows only in samples that contain it; columns line up only if each sample has the
  // same keys.
  for (const auto& [key, value] : sample_) keyFrames_[key].push_back(value);
  sample_.clear();
}

std::filesystem::path GameProfiler::EndProfiler() {
  std::string table;
  for (const auto& [key, values] : keyFrames_) {
    table += key + ",";
    for (const float value : values) table += WriteNumber(value) + ",";
    table += "\n";
  }
  recording_ = false;
  const std::filesystem::path file = engine::Module<engine::Folders>().Persistent() / "Profiler.csv";
  if (GameUtil::SaveStringToFile(file, table)) engine::LogMessage("{0}", file.string());
  return file;
}
