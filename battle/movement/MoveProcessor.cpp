/*
 * Compares the driver's new input with the old one and sends the vehicle only the orders that
 * differ. Both inputs become lists of order codes, which may carry a gear. What is only in the new
 * list begins, and what is only in the old one ends unless a new order takes its place. Each
 * resulting order then passes a filter for permission, active state and repeats, and at the end
 * the gear of a vehicle driving forward is matched to the input.
 */
#include "battle/movement/MoveProcessor.h"

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/lockstep/SyncFrameActionBase.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/ActorProperty.h"

#include <algorithm>

using enum ControlEvent;

namespace {

void AddEvt(std::vector<int>& events, int event) {
  if (std::ranges::find(events, event) == events.end()) events.push_back(event);
}

std::vector<int> TranslateOpToEvent(EMovementOpeation op, EMoveSpeedFlag gear) {
  std::vector<int> events;
  for (const ControlEvent event : OrdersOf(op)) {
    // Gear 0 counts as a gear; only None (-1) leaves the plain order number. Half forward never
    // carries one.
    const bool geared = Num(gear) >= 0 && event != HalfForwardBegin;
    AddEvt(events, geared ? GetOrderEvt(Num(gear), event) : Num(event));
  }
  return events;
}

ControlEvent OrderOf(EShiftDirection op) {
  return op == ShiftDir_Left ? ShiftLeftBegin : op == ShiftDir_Right ? ShiftRightBegin : None;
}

// The order that ends an active one, given the orders that begin now.
ControlEvent EndOf(ControlEvent event, const std::vector<int>& begins) {
  // The new orders may carry a gear, so they are compared without it.
  const auto begin = [&begins](ControlEvent wanted) {
    return std::ranges::any_of(begins, [wanted](int evt) { return GetRealEvent(evt) == wanted; });
  };
  switch (event) {
    // A new forward order replaces the active one. From gear 2 to gear 4 the codes differ, but no
    // ForwardEnd comes between them.
    case ForwardBegin: return begin(HalfForwardBegin) || begin(ForwardBegin) ? None : ForwardEnd;
    case HalfForwardBegin: return begin(ForwardBegin) ? None : ForwardEnd;
    case BackwardBegin: return begin(BackwardBegin) ? None : BackwardEnd;
    case LeftBegin: return begin(LeftBegin) ? None : LeftEnd;
    case RightBegin: return begin(RightBegin) ? None : RightEnd;
    // Sideways orders end through the shift input, and active states that are no driving or
    // turning order need no end.
    default: return None;
  }
}

bool UsesGears(FrameActionOwner& owner) {
  FrameLogicOwner* logicOwner = owner.GetFrameLogicOwner();
  const ActorProperty* properties = logicOwner ? logicOwner->GetActorProperty() : nullptr;
  return MoveSettings::Ins().s_bUseMutiplyGear && properties &&
         properties->GetActorPropertyI(ActPropDef::ControlType) != 1;
}

}  // namespace

std::vector<ControlEvent> OrdersOf(EMovementOpeation op) {
  switch (op) {
    case Movement_Forward: return {ForwardBegin};
    case Movement_Half_Forward: return {HalfForwardBegin};
    case Movement_Backward: return {BackwardBegin};
    case Movement_Left: return {LeftBegin};
    case Movement_Right: return {RightBegin};
    case Movement_ForwardLeft: return {ForwardBegin, LeftBegin};
    case Movement_ForwardRight: return {ForwardBegin, RightBegin};
    case Movement_Half_ForwardLeft: return {HalfForwardBegin, LeftBegin};
    case Movement_Half_ForwardRight: return {HalfForwardBegin, RightBegin};
    case Movement_BackwardLeft: return {BackwardBegin, LeftBegin};
    case Movement_BackwardRight: return {BackwardBegin, RightBegin};
    default: return {};
  }
}

std::vector<int> MoveProcessor::CacheControlEventFromOP(const FrameActorState* state, EMovementOpeation newOp,
                                                        EMovementOpeation oldOp, EShiftDirection newShiftOp,
                                                        EShiftDirection oldShiftOp, EMoveSpeedFlag newGear,
                                                        EMoveSpeedFlag oldGear) {
  const std::vector<int> begins = TranslateOpToEvent(newOp, newGear);
  std::vector<int> old = TranslateOpToEvent(oldOp, oldGear);
  if (oldOp == Movement_None && state)  // whatever the vehicle still does
    for (int event = 1; event < Num(Count); ++event)
      if (state->IsActorHaveState(event)) AddEvt(old, event);

  // A copy, because the loop erases from it while EndOf still needs the full list of new orders.
  std::vector<int> events = begins;
  for (const int event : old) {
    // From forward-left to forward in the same gear, forward is dropped here and only LeftEnd
    // remains.
    if (std::erase(events, event) > 0) continue;  // it continues
    if (const ControlEvent end = EndOf(GetRealEvent(event), begins); end != None) AddEvt(events, Num(end));
  }
  if (newShiftOp != oldShiftOp) {
    // Relies on each sideways end order directly following its begin order in ControlEvent.
    if (const ControlEvent ended = OrderOf(oldShiftOp); ended != None) AddEvt(events, Num(ended) + 1);
    if (const ControlEvent begun = OrderOf(newShiftOp); begun != None) AddEvt(events, Num(begun));
  }
  return events;
}

void MoveProcessor::ProcessMovementOperator(FrameActionOwner& owner, EMovementOpeation newOp, EMovementOpeation oldOp,
                                            EShiftDirection newShiftOp, EShiftDirection oldShiftOp,
                                            EMoveSpeedFlag newGear, EMoveSpeedFlag oldGear) {
  // Both gears are cleared, or a mere change of gear would make equal orders look different.
  if (!UsesGears(owner)) newGear = oldGear = EMoveSpeedFlag::None;
  FrameLogicOwner* logicOwner = owner.GetFrameLogicOwner();
  const FrameActorState* state = logicOwner ? &FrameLogicManager::Instance().GetLogicLock(*logicOwner) : nullptr;
  const auto events = CacheControlEventFromOP(state, newOp, oldOp, newShiftOp, oldShiftOp, newGear, oldGear);
  for (const int event : events) OnMoveProcessor(event, owner);
  FitupGear(events, owner, newGear);
}

void MoveProcessor::OnMoveProcessor(int evt, FrameActionOwner& owner) {
  FrameLogicOwner* logicOwner = owner.GetFrameLogicOwner();
  if (!logicOwner || !owner.GetControlEventPermit(Num(GetRealEvent(evt)))) return;
  if (FrameLogicManager::Instance().GetLogicLock(*logicOwner).IsActorHaveStateMul(evt, 16)) return;
  const std::uint64_t frame = engine::Time().frame;
  // An order sent in engine frame 100 is dropped in frame 101 if repeated, and passes again in
  // 102. Only the latest order is remembered, so another one in between lets it through.
  if (evt == m_iLastEvtType && frame - m_iLastActionFrame <= 1) return;
  MoveAndRotAction::CheckAndSendMoveAndRotAction(*logicOwner, evt);
  m_iLastActionFrame = frame;
  m_iLastEvtType = evt;
}

void MoveProcessor::FitupGear(const std::vector<int>& events, FrameActionOwner& owner, EMoveSpeedFlag newGear) {
  // UsesGears is true only if there is a logic owner, so the dereferences below rely on this
  // check.
  if (Num(newGear) < 1 || !UsesGears(owner)) return;
  const auto* moving =
      FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(*owner.GetFrameLogicOwner());
  if (!moving || moving->GetRealNextMoveOrder() != ForwardBegin || moving->GetNextMoveGear() == Num(newGear)) return;
  const auto forward = [](int event) {
    return GetRealEvent(event) == ForwardBegin || GetRealEvent(event) == ForwardEnd;
  };
  // Holding forward in one gear gives no events, yet the vehicle's next gear may differ; only then
  // is the order sent again, directly and past the filter for repeats.
  if (std::ranges::any_of(events, forward)) return;
  MoveAndRotAction::ExcuteMoveAndRotAction(*owner.GetFrameLogicOwner(), GetOrderEvt(Num(newGear), ForwardBegin));
}

void MoveProcessor::StopMove(FrameActionOwner& owner) {
  // Turning and sideways orders go on.
  for (const ControlEvent end : {ForwardEnd, BackwardEnd}) OnMoveProcessor(Num(end), owner);
}
