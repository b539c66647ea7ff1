#pragma once

#include "battle/arena/BattleReportDataManager.h"
#include "ui/Screen.h"

#include <functional>

// A panel of a result. Its frame sets the battle.
class ReportPanel : public Screen {
public:
  using Shown = BattleReportDataManager::Shown;
  std::function<Shown()> Report;
};
