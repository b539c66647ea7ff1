#include "lobby/main/MainEntrances.h"

class PaintMainNewUILogic;

void PaintEntrance(MainEntrances& main) {
  main.Add({.name = "CoatingButton", .place = MainPlace::Menu, .order = 40, .text = "ID_Coating",
            .function = FunctionType::Paint, .open = Opens<PaintMainNewUILogic>()});
}
