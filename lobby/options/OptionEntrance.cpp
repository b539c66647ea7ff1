/*
 * Adds the options' entrance to the main screen's entries, at order 80, with a callback that opens
 * the options through ShowOptions.
 */
#include "lobby/main/MainEntrances.h"
#include "widgets/jumps/ShowOptions.h"

void OptionEntrance(MainEntrances& main) {
  main.Add(
      {.name = "OptionButton", .place = MainPlace::Options, .order = 80, .text = "ID_OP_Option", .open = {.run = [] {
                                                                                                   ShowOptions();
                                                                                                 }}});
}
