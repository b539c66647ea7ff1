#pragma once

#include "state/activities/medals/MedalExchangeDataManager.h"
#include "ui/binding.h"

// Shows how many medals of each kind a player has. The layout needs a `MedalStrip`.
void ShowMedals(const Ref<engine::Node>& strip, const MedalExchangeDataManager::Medals& medals);
