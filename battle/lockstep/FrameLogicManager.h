#pragma once

#include "battle/lockstep/FrameActorState.h"
#include "core/state/RunDatas.h"

#include <array>
#include <map>
#include <memory>
#include <span>
#include <vector>

class FrameActionOwner;
class FrameLogic;
class FrameLogicOwner;
class LogicState;

// Owns and updates all frame logics. Each game frame gives every logic exactly its length, spread over the engine
// frames until the next one. Logics run in the order of their owners' ids, then by type: the order of arrival must not
// matter.
class FrameLogicManager : public RunDatas<FrameLogicManager> {
public:
  FrameLogicManager();
  ~FrameLogicManager() override;
  static FrameLogicManager& Instance() { return Ins(); }

  // ---- logics
  void AddFrameLogic(std::shared_ptr<FrameLogic> fl);  // it runs after the next FlashFrameLogics
  void RemoveFrameLogic(FrameLogic& fl);
  void RemoveOwnerFrameLogic(FrameLogicOwner& owner);                           // removed in the next tick
  std::vector<FrameLogic*> GetOwnerLogics(const FrameLogicOwner& owner) const;  // unfinished ones
  // The owner's unfinished logic of this class or one derived from it; null when there is none.
  template <class T> T* GetOwnerFrameLogicByType(const FrameLogicOwner& owner) const {
    for (const auto& list : MayBelongTo(owner))
      for (const auto& logic : list)
        if (T* found = Unfinished(*logic, owner) ? dynamic_cast<T*>(logic.get()) : nullptr) return found;
    return nullptr;
  }

  // ---- time
  void ReSetFrameLogicTickTime(int time);  // a game frame of `time` ms begins
  void TickFrameLogics();                  // one engine frame
  void TickFrameLogicByLeftTime();         // the rest of the game frame
  void FlashFrameLogics();                 // new logics join the others

  // ---- locks: lock values of the owner's actions in flight, and the orders in force. Made empty on first request.
  FrameActorState& GetActionLock(const FrameActionOwner& owner) { return m_mrActionLocks[&owner]; }
  FrameActorState& GetLogicLock(const FrameLogicOwner& owner) { return m_mrLogicLocks[&owner]; }
  void RemoveActionLock(const FrameActionOwner& owner) { m_mrActionLocks.erase(&owner); }
  void RemoveLogicLock(const FrameLogicOwner& owner) { m_mrLogicLocks.erase(&owner); }

  void Reset();
  void DescribeState(LogicState& state) const;
  // Called when an owner is destroyed: finishes its logics and removes its locks.
  static void Forget(const FrameLogicOwner& owner);

  // ---- Nothing in the game calls what follows.
  FrameLogic* GetFrameLogicByGuid(int guid) const;
  bool IsHaveLogic() const { return !m_rlFrameLogics.empty(); }
  std::size_t FrameLogicCount() const { return m_rlFrameLogics.size(); }

private:
  using Logics = std::vector<std::shared_ptr<FrameLogic>>;
  // The running logics that may have this owner's id. Vehicles search for theirs many times per frame, among hundreds
  // of logics of shells.
  std::array<std::span<const std::shared_ptr<FrameLogic>>, 2> MayBelongTo(const FrameLogicOwner& owner) const;
  static bool Unfinished(const FrameLogic& logic, const FrameLogicOwner& owner);
  void Tick(int time);

  Logics m_rlPreFrameLogics;      // new ones
  Logics m_rlFrameLogics;         // by owner id, type and guid
  int m_iFrameLogicTickTime = 0;  // ms of the game frame that aren't spent yet
  // Never iterated, since the order of addresses is random.
  std::map<const FrameActionOwner*, FrameActorState> m_mrActionLocks;
  std::map<const FrameLogicOwner*, FrameActorState> m_mrLogicLocks;
};
