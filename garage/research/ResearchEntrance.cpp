/*
 * Adds the research button to the main menu and counts what its red sign announces.
 */
#include "garage/research/ResearchTree.h"
#include "lobby/main/MainEntrances.h"
#include "state/garage/blueprints/BluePrintDataManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

class VehicleRDUILogic;

namespace {

int ResearchWaits() {
  const bool prints = FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BluePrint));
  // Blueprints add at most 1, however many wait: 3 vehicles with news and waiting blueprints give
  // 4. They add nothing while their feature is locked.
  return ResearchTree::CountNews() + (prints && BluePrintDataManager::Ins().ShowBluePrintRed());
}

}  // namespace

void ResearchEntrance(MainEntrances& main) {
  main.Add({.name = "RDButton",
            .place = MainPlace::Menu,
            .order = 20,
            .text = "ID_RD",
            .function = FunctionType::Development,
            .open = Opens<VehicleRDUILogic>(),
            .red = &ResearchWaits,
            .reminds = true});
}
