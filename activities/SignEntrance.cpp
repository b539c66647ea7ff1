/*
 * Adds two buttons to the main screen, one among the options and one among the events, each for
 * its own screen.
 */
#include "lobby/main/MainEntrances.h"

class NewYearSignUILogic;
class SignUILogic;

void SignEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveSignButton", .place = MainPlace::Options, .order = 40, .text = "ID_SignBut",
            .function = FunctionType::SignSystem, .open = Opens<SignUILogic>(), .page = 23});
  // Names no function type, unlike the entry above.
  main.Add({.name = "NewYearSignButton", .place = MainPlace::Events, .order = 30, .text = "ID_StdTaskNewYear_recommend",
            .open = Opens<NewYearSignUILogic>(), .page = 2});
}
