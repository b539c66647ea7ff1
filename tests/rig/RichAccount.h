/*
 * Fills an account by running a fixed table of the server's cheats on the rig's player, one after
 * another. Each row holds a cheat's name and the words it gets; the lobby finds the cheat by that
 * name, and it runs within `Lobby::Do`. Afterwards the game steps to take in the changes, and its
 * screens are cleared.
 */
#pragma once

#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <initializer_list>
#include <string>

// Gives the player a high rank and much of everything, so that screens show their lists, offers and rewards as after
// months of play. Ends when the game has received it all and the promotion has been closed.
inline void MakeRich(LobbyRig& rig) {
  using localserver::Lobby;
  // Rows run from top to bottom, and a name may come again with other words: `crew` runs first
  // without any, then with 10 and 3. Numbers are written as text. The table is built at the first
  // call and kept for later ones.
  static const std::pair<const char*, Lobby::Words> kWays[] = {{"rank", {"20"}},
                                                               {"vehicle", {}},
                                                               {"crew", {}},
                                                               {"crew", {"10", "3"}},
                                                               {"paint", {}},
                                                               {"title", {}},
                                                               {"title", {"103", "212", "303", "403"}},
                                                               {"vip", {"500"}},
                                                               {"card", {}},
                                                               {"wallet", {"900"}},
                                                               {"advance", {}},
                                                               {"piece", {"60"}},
                                                               {"commander", {"1", "5", "1"}},
                                                               {"commander", {"2"}},
                                                               {"strategy", {}},
                                                               {"science", {}},
                                                               {"blueprint", {}},
                                                               {"people", {"40"}},
                                                               {"chat", {"20"}},
                                                               {"rooms", {"5"}},
                                                               {"career", {}},
                                                               {"task", {"daily"}},
                                                               {"task", {"pass"}},
                                                               {"give", {"2001", "900000"}},
                                                               {"give", {"2002", "90000000"}},
                                                               {"give", {"1001", "900"}},
                                                               {"mail", {"2001", "100"}}};
  Lobby& lobby = rig.World().lobby;
  for (const auto& [name, words] : kWays)
    lobby.Do(name, [&] {
      // The player is fetched anew for each row. The name must be one that the lobby knows, as the
      // result of FindCheat is dereferenced.
      localserver::Player player = rig.Player();
      (*lobby.FindCheat(name))(player, words);
    });
  rig.Step(3);
  // Must follow the steps above: a screen that opens in response to the changes, such as the
  // promotion, has to be there before it can be cleared.
  UISubsystem::ClearAllUI();
  rig.Step(1);
}
