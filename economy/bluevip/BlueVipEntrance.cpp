#include "economy/bluevip/BlueVipDatas.h"
#include "lobby/main/MainEntrances.h"

class BlueDiamondUILogic;

void BlueVipEntrance(MainEntrances& main) {
  main.Add({.name = "BlueDiamondButton",
            .place = MainPlace::Events,
            .order = 160,
            .text = "ID_BlueVip",
            .open = OpensBy<BlueDiamondUILogic>([] { BlueVipDatas::Ins().OpenScreen(); }),
            .shown = BlueVipDatas::HasEdition,
            .red = [] { return int(BlueVipDatas::Ins().CanGet().size()); },
            .ask =
                [] {
                  if (BlueVipDatas::HasEdition()) BlueVipDatas::Ins().Ask();
                }});
}
