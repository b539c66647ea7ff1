#pragma once

#include "localserver/Server.h"
#include "localserver/battle/Battles.h"
#include "net/session/NetThread.h"

// "--map NAME --targets N": a battle of one player against vehicles that don't move, without login or lobby. Every
// second one shoots back when it is hit. The battle's server runs inside the game, on its clock.
//
//   Practice practice;
//   practice.Enter("ProvingGround", 8);  // once the tables are there
//   while (…) { game.Step(); practice.Turn(); }
class Practice {
public:
  Practice() { NetThread::Ins().loop = loop_; }
  bool Enter(const std::string& map, int targets);  // empty: the first map. False when there is none of that name
  void Turn() {
    for (int i = 0; i < 4; ++i) loop_->Turn(0);
  }

private:
  const std::shared_ptr<IoLoop> loop_ = std::make_shared<IoLoop>();
  localserver::Server server_{loop_, {}};
  localserver::Battles battles_{loop_, server_};
};
