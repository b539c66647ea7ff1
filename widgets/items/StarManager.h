#pragma once

#include "engine/node.h"
#include "engine/ui/widget.h"

#include <vector>

// Shows how many stars a thing has: a row or grid whose "StageStar" is the first of them. Without one there are none.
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
