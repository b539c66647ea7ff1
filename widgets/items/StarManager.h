#pragma once

#include "engine/node.h"
#include "engine/ui/widget.h"

#include <vector>

// Shows a number of stars: a row or grid whose "StageStar" is the first of them. Without that child it shows none.
class StarManager {
public:
  StarManager() = default;
  explicit StarManager(const Ref<engine::Node>& grid);

  Ref<engine::Node> GetObj() const { return mGrid; }
  void UpdateStartCount(int count, int starColor = 0);  // 1: red ones

private:
  Ref<engine::Node> mGrid;
  std::vector<Ref<engine::Sprite>> mStarItems;
};
