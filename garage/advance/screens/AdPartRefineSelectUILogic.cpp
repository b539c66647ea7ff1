/*
 * Rolls ten refinings of one advance part and lets the player keep one. Roll requests the list
 * from the server; the event for it runs ShowRefined, which reads the results from the manager's
 * mRefined, and Keep sends back the index of the chosen one. SwitchLock is static because the
 * panel of the mounted part uses it for its own locks too.
 */
#include "garage/advance/screens/AdPartRefineSelectUILogic.h"

#include "net/session/NetSubsystem.h"
#include "state/garage/items/ItemPackMessages.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_VEHICLE;
using AdvanceParts::Work;

namespace {

constexpr int kRefineTimes = 10;

// Without the places that later ranks open.
std::vector<AttributeData> OpenOn(const AdvanceParts::Part& part, std::optional<Work> locks = {}) {
  std::vector<AttributeData> open = AttributesOf(part, locks);
  // AttributesOf also returns places without a rolled attribute: with 3 rolled out of 5 places,
  // the last 2 are cut off here.
  open.resize(part.BaseAttribute.size());
  return open;
}

}  // namespace

void AdPartRefineSelectUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<AdvancePartParam>()) mShown = *shown;
  AttributeResults::ShowUI(param);
  Listen(AdvencePartEvents::Ins().OnReceiveAdvencePartRefineList, &AdPartRefineSelectUILogic::ShowRefined);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &AdPartRefineSelectUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &AdPartRefineSelectUILogic::ReloadDatas);
  // An earlier roll may still be stored in the manager, so its results are shown without waiting
  // for an event.
  ShowRefined();
}

std::vector<AttributeData> AdPartRefineSelectUILogic::Current() const { return OpenOn(Part(), Work::Refine); }

std::optional<Items> AdPartRefineSelectUILogic::Price() const { return WorkPrice(Part(), Work::Refine, kRefineTimes); }
std::string AdPartRefineSelectUILogic::Replaces() const {
  const AdvencePartManager& parts = AdvencePartManager::Ins();
  return parts.mRefined.AdvencePartID == Owner() ? std::string() : parts.Refined();
}
void AdPartRefineSelectUILogic::Roll() {
  mRolling.Send(TCM_ADVENCEPART_REFINE_LIST{.PartID = Owner(), .Count = std::uint32_t(kRefineTimes)});
}
void AdPartRefineSelectUILogic::Keep(std::uint32_t index) {
  mKeeping.Send(TCM_ADVENCEPART_REFINE_CHOOSE{.AdvencePartID = Owner(), .Index = index});
}

void AdPartRefineSelectUILogic::SwitchLock(const AdvanceParts::Part& part, Work work, int place) {
  if (place >= int(part.BaseAttribute.size())) return;
  const AdvanceParts::PartAttribute& attribute = part.BaseAttribute[std::size_t(place)];
  const bool refine = work == Work::Refine;
  const std::uint32_t kind = refine ? 2 : 1;
  if (AdvanceParts::IsLocked(attribute, work))
    return void(NetSubsystem::Send(
        TCM_ADVENCEPART_UNLOCK{.Id = kind, .PartID = part.AdvencePartID, .AttributeSlotId = attribute.indexID}));
  // Counts the lock about to be added: with 4 attributes and 2 locks, 2 + 1 is below 4 and a third
  // lock goes through; with 3 locks, 3 + 1 reaches 4 and only the toast appears.
  if (AdvanceParts::LocksOf(part, work) + 1 >= int(part.BaseAttribute.size()))
    return UIHelper::ShowToast({.mDesc = L(refine ? "ID_AdPartTipsWhenRefine" : "ID_AdPartTipsWhenRemould")});
  NetSubsystem::Send(
      TCM_ADVENCEPART_LOCK{.Id = kind, .PartID = part.AdvencePartID, .AttributeSlotId = attribute.indexID});
}

void AdPartRefineSelectUILogic::ShowRefined() {
  const TSM_ADVENCEPART_REFINE_LIST& rolled = AdvencePartManager::Ins().mRefined;
  AdvanceParts::Part part = Part();
  if (rolled.AdvencePartID != part.AdvencePartID) return;
  std::vector<Result> results;
  for (const stAdvencePartRefine& one : rolled.AdvencePartRefine) {
    // The local copy of the part merely carries each result through OpenOn; the stored part keeps
    // its attributes.
    part.BaseAttribute = one.RefineAttribute;
    results.push_back({.index = one.index, .attributes = OpenOn(part)});
  }
  ShowResults(std::move(results), OpenOn(*rolled.from));
}
