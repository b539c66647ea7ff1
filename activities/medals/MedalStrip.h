#pragma once

#include "activities/medals/MedalExchangeDataManager.h"
#include "ui/binding.h"

// Shows how many medals of each kind somebody has; the layout has it as a `MedalStrip`.
void ShowMedals(const Ref<engine::Node>& strip, const MedalExchangeDataManager::Medals& medals);
