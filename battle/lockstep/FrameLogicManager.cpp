/*
 * Keeps the running frame logics sorted by owner id, type and guid, and spends each game frame's
 * milliseconds on them in small ticks. New logics wait in a second list until FlashFrameLogics
 * merges them in. ReSetFrameLogicTickTime uses up what is left of the old game frame before it
 * grants a new one, and TickFrameLogics then draws on that. Searches by owner rely on the sorting,
 * so it must be restored whenever a logic loses its owner.
 */
#include "battle/lockstep/FrameLogicManager.h"

#include "base/Enum.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "core/app/GameManager.h"
#include "engine/math/trig.h"
#include "engine/several.h"

#include <algorithm>
#include <tuple>

namespace {

constinit FrameLogicManager* sExisting = nullptr;

int OwnerId(const std::shared_ptr<FrameLogic>& logic) {
  return logic->Owner() ? logic->Owner()->GetLogicOwnerGUID() : -1;
}
auto Order(const std::shared_ptr<FrameLogic>& logic) {
  return std::tuple(OwnerId(logic), logic->GetLogicType(), logic->GetGuid());
}

}  // namespace

FrameLogicManager::FrameLogicManager() {
  engine::PerEngine(sExisting);
  sExisting = this;
}
FrameLogicManager::~FrameLogicManager() { sExisting = nullptr; }

FrameLogicOwner::~FrameLogicOwner() { FrameLogicManager::Forget(*this); }
FrameActionOwner::~FrameActionOwner() {
  if (sExisting) sExisting->RemoveActionLock(*this);
}

// ---- logics

void FrameLogicManager::AddFrameLogic(std::shared_ptr<FrameLogic> fl) { m_rlPreFrameLogics.push_back(std::move(fl)); }

void FrameLogicManager::FlashFrameLogics() {
  auto &all = m_rlFrameLogics, &added = m_rlPreFrameLogics;
  std::ranges::sort(added, {}, Order);
  // An offset, since appending may reallocate the vector and invalidate iterators. Owners 3 and 7
  // with 5 appended are 3, 7 | 5, and merging at offset 2 gives 3, 5, 7.
  const auto known = std::ptrdiff_t(all.size());
  std::ranges::move(added, std::back_inserter(all));
  added.clear();
  std::ranges::inplace_merge(all, all.begin() + known, {}, Order);
}

std::array<std::span<const std::shared_ptr<FrameLogic>>, 2> FrameLogicManager::MayBelongTo(
    const FrameLogicOwner& owner) const {
  // The new logics aren't sorted yet, so they are returned whole. Callers must still check the
  // owner.
  return {std::ranges::equal_range(m_rlFrameLogics, owner.GetLogicOwnerGUID(), {}, OwnerId), m_rlPreFrameLogics};
}

bool FrameLogicManager::Unfinished(const FrameLogic& logic, const FrameLogicOwner& owner) {
  return logic.Owner() == &owner && !logic.Finished();
}

std::vector<FrameLogic*> FrameLogicManager::GetOwnerLogics(const FrameLogicOwner& owner) const {
  std::vector<FrameLogic*> found;
  for (const auto& list : MayBelongTo(owner))
    for (const auto& logic : list)
      if (Unfinished(*logic, owner)) found.push_back(logic.get());
  return found;
}

FrameLogic* FrameLogicManager::GetFrameLogicByGuid(int guid) const {
  for (const auto* list : {&m_rlFrameLogics, &m_rlPreFrameLogics})
    for (const auto& logic : *list)
      if (logic->GetGuid() == guid) return logic.get();
  return nullptr;
}

void FrameLogicManager::RemoveFrameLogic(FrameLogic& fl) {
  // The list still holds the logic during this call. Erasing it below may destroy it, so a caller
  // that needs it afterwards must hold a shared_ptr, as Tick does.
  fl.OverLogicClear();
  for (auto* list : {&m_rlFrameLogics, &m_rlPreFrameLogics})
    std::erase_if(*list, [&fl](const auto& logic) { return logic.get() == &fl; });
}

void FrameLogicManager::RemoveOwnerFrameLogic(FrameLogicOwner& owner) {
  const auto logics = GetOwnerLogics(owner);
  // An owner without unfinished logics keeps its air state and push impulse.
  if (logics.empty()) return;
  for (FrameLogic* logic : logics) logic->FinishLogic();
  owner.SetFrameLogicOwnerParamI(FrameParam::AirState, 0);
  owner.ClearPushImpluse();
}

// Runs inside the owner's base destructor, where the derived class is already gone and
// GetLogicOwnerGUID can't be called. So it searches both lists by address and not with
// MayBelongTo.
void FrameLogicManager::Forget(const FrameLogicOwner& owner) {
  if (!sExisting) return;
  sExisting->RemoveLogicLock(owner);
  bool any = false;
  for (auto* list : {&sExisting->m_rlFrameLogics, &sExisting->m_rlPreFrameLogics})
    for (const auto& logic : *list)
      if (logic->m_rLogicOwner == &owner) {
        // Cleared before FinishLogic, so that finishing doesn't reach the half-destroyed owner
        // through this pointer.
        logic->m_rLogicOwner = nullptr;
        logic->FinishLogic();
        any = true;
      }
  if (any) std::ranges::sort(sExisting->m_rlFrameLogics, {}, Order);  // without an owner they sort differently
}

void FrameLogicManager::Reset() {
  m_rlPreFrameLogics.clear();
  m_rlFrameLogics.clear();
  m_mrActionLocks.clear();
  m_mrLogicLocks.clear();
  m_iFrameLogicTickTime = 0;
}

// ---- ticks

void FrameLogicManager::ReSetFrameLogicTickTime(int time) {
  TickFrameLogicByLeftTime();
  m_iFrameLogicTickTime = time;
  const int turn = LockStepManager::Instance().GameTurn();
  // A pass of its own, so that no collision result depends on what a PreTick of this game frame
  // changes.
  for (const auto& logic : m_rlFrameLogics)
    if (!logic->Finished()) logic->CalcOwnerCollideResult();
  for (const auto& logic : Logics(m_rlFrameLogics)) logic->PreTick(turn, time, false);
}

void FrameLogicManager::TickFrameLogics() {
  // At an average of 60 frames per second the cap is 18 ms, so a hitch of 40 ms still ticks 18.
  // The rest stays in the game frame's remaining time.
  const float frame = std::min(engine::Time().smoothDelta, 1.1f / GameManager::AverageFPS());
  Tick(TruncToInt(1000 * frame));
}

void FrameLogicManager::TickFrameLogicByLeftTime() { Tick(m_iFrameLogicTickTime); }

void FrameLogicManager::Tick(int time) {
  // With 50 ms left, ticks of 18 ms become 18, 18 and 14, and the next one returns below.
  time = std::min(time, m_iFrameLogicTickTime);
  if (time < 1) return;
  // Taken off before the loop, so that a nested call can't spend the same time twice.
  m_iFrameLogicTickTime -= time;
  // A copy, since ticks may add, finish and remove logics.
  for (const auto& logic : Logics(m_rlFrameLogics)) {
    if (logic->Finished())
      RemoveFrameLogic(*logic);
    else
      logic->OnTick(time);
  }
}

void FrameLogicManager::DescribeState(LogicState& state) const {
  for (const auto& logic : m_rlFrameLogics) {
    if (logic->Finished()) continue;  // the time of its removal depends on the frame rate
    const FrameLogicOwner* owner = logic->Owner();
    // Logics without an owner are still described, with the id -1.
    if (owner && owner->GetLogicOwnerGUID() < 0) continue;  // each client simulates its own shells
    state.Begin("logic " + std::to_string(Num(logic->GetLogicType())) + " of", owner ? owner->GetLogicOwnerGUID() : -1);
    logic->DescribeState(state);
  }
}
