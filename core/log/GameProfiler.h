#pragma once

#include "core/state/RunDatas.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

// Measurements of many frames, for a table: a line for each key, with its value in every sample.
class GameProfiler : public RunDatas<GameProfiler> {
public:
  void BeginProfiler();
  void AddProfiler(const std::string& Key, float Value);  // once a sample; nothing while it doesn't record
  void EndSample();
  std::filesystem::path EndProfiler();  // path of the CSV file, which is also logged

private:
  bool recording_ = false;
  std::map<std::string, std::vector<float>> keyFrames_;
  std::map<std::string, float> sample_;
};
