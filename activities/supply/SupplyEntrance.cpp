#include "lobby/main/MainEntrances.h"

class SilverUILogic;

void SupplyEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveMaterialButton",
            .place = MainPlace::Menu,
            .order = 110,
            .text = "ID_ZhanBei",
            .function = FunctionType::ActiveMaterial,
            .locks = {FunctionType::Turntable, FunctionType::Raisefunding, FunctionType::VehicheFactory},
            .open = Opens<SilverUILogic>()});
}
