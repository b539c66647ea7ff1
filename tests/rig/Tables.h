#pragma once

#include "tables/store.h"

// The game's tables, for tests that read rows of them.
inline void UseTables() {
  if (!TableSet::Game()) TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
}
