#include "lobby/main/MainEntrances.h"

class CapsuleToyUILogic;
class LotteryUILogic;
class LuckyDrawUILogic;

void LotteryEntrance(MainEntrances& main) {
  main.Add({.name = "LuckDrawButton",
            .place = MainPlace::Offers,
            .order = 30,
            .text = "ID_LuckyDraw",
            .function = FunctionType::LuckLottery,
            .open = Opens<LuckyDrawUILogic>()});
  main.Add({.name = "ActiveHeartButton",
            .place = MainPlace::Events,
            .order = 160,
            .text = "ID_XinDong",
            .function = FunctionType::Lottery,
            .open = Opens<LotteryUILogic>(),
            .page = 22});
  main.Add({.name = "GashaponButton",
            .place = MainPlace::Events,
            .order = 170,
            .text = "ID_CapsuleToy",
            .function = FunctionType::CapsuleToyPrint,
            .open = Opens<CapsuleToyUILogic>(),
            .page = 27});
}
