#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <cstdint>
#include <deque>
#include <string>

// Loads the configuration tables when the launch asks for them; rows are read with `GetMetaData` (tables/store.h).
class MetaDataSubsystem : public RunDatas<MetaDataSubsystem> {
public:
  // Calls back at once when the tables are ready; otherwise loads them, within this call, and calls back then. When the
  // load fails, the callback waits for the next one.
  void Load(VoidFunctionCallback ready);
  void WhenReady(VoidFunctionCallback ready);  // the same without loading
  std::string Version() const;                 // of the tables that a load opens now
  bool InitInfished() const { return ready_; }
  bool LacksSpace() const { return lacksSpace_; }  // why the last load failed; the player has been told
  void Forget() { ready_ = false; }                // new tables were downloaded: the next request loads them

private:
  void RunWaiting();
  bool ready_ = false, loading_ = false, lacksSpace_ = false;
  std::deque<VoidFunctionCallback> waiting_;
};

// Asks the player to free this many bytes, then exits the game.
void AskForSpace(std::uint64_t bytes);
