#pragma once

#include "engine/node.h"
#include "engine/ui/widget.h"

#include <vector>

// Shows a number of stars: a row or grid whose "StageStar" is the first of them. Without that child it shows none.
class StarManager {
public:
  StarManager() = default;
  explicit StarManager(const Ref<engine::Node>& grid);

  void UpdateStartCount(int count, int starColor = 0);  // 1: red ones

  // ---- Nothing in the game calls what follows.
  Ref<engine::Node> GetObj() const { return mGrid; }

private:
  Ref<engine::Node> mGrid;
  std::vector<Ref<engine::Sprite>> mStarItems;
};
