#include "garage/blueprints/BluePrintDataManager.h"
#include "garage/research/ResearchTree.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockManager.h"

class VehicleRDUILogic;

void ResearchEntrance(MainEntrances& main) {
  main.Add({.name = "RDButton",
            .place = MainPlace::Menu,
            .order = 20,
            .text = "ID_RD",
            .function = FunctionType::Development,
            .open = Opens<VehicleRDUILogic>(),
            .red = [] {
              return ResearchTree::RankVehicleIsCanRd() ||
                     (FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::BluePrint)) &&
                      BluePrintDataManager::Ins().ShowBluePrintRed());
            }});
}
