/*
 * Adds the membership's button to the main screen. A click goes through BlueVipDatas::OpenScreen,
 * so the screen waits for the server's state, and the red number counts the rows that can be
 * claimed.
 */
#include "base/Format.h"
#include "economy/bluevip/BlueVipDatas.h"
#include "lobby/main/MainEntrances.h"
#include "ui/language/StringMessageLoc.h"

class BlueDiamondUILogic;

void BlueVipEntrance(MainEntrances& main) {
  main.Add({.name = "BlueDiamondButton",
            .place = MainPlace::Events,
            .order = 160,
            .text = "ID_BlueVip",
            .open = OpensBy<BlueDiamondUILogic>([] { BlueVipDatas::Ins().OpenScreen(); }),
            .shown = BlueVipDatas::HasEdition,
            .red = [] { return int(BlueVipDatas::Ins().CanGet().size()); },
            .hint =
                [] {
                  constexpr int kLines = 6;
                  std::string all;
                  // The texts' IDs count from 1. The line break goes before each line but the
                  // first, so none is left at the end.
                  for (int i = 1; i <= kLines; ++i)
                    all.append(i > 1 ? "\n" : "").append(L(Format("ID_BlueVip_Tips_Str_{0}", i)));
                  return all;
                },
            .ask =
                [] {
                  if (BlueVipDatas::HasEdition()) BlueVipDatas::Ins().Ask();
                }});
}
