#include "garage/advance/screens/AdPartRefineSelectUILogic.h"

#include "garage/items/ItemPackMessages.h"
#include "net/session/NetSubsystem.h"

using namespace PROTO_VEHICLE;
using AdvanceParts::Work;

namespace {
constexpr int kRefineTimes = 10;
}

void AdPartRefineSelectUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<AdvancePartParam>()) mShown = *shown;
  AttributeResults::ShowUI(param);
  Listen(AdvencePartEvents::Ins().OnReceiveAdvencePartRefineList, &AdPartRefineSelectUILogic::OnReceiveRefineList);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &AdPartRefineSelectUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().OnReceiveUpdateItem, &AdPartRefineSelectUILogic::ReloadDatas);
}

std::vector<AttributeData> AdPartRefineSelectUILogic::Current() const {
  std::vector<AttributeData> open = AttributesOf(Part(), Work::Refine);
  std::erase_if(open, [](const AttributeData& one) { return !one.kind; });
  return open;
}

std::optional<Items> AdPartRefineSelectUILogic::Price() const { return WorkPrice(Part(), Work::Refine, kRefineTimes); }
void AdPartRefineSelectUILogic::Roll() {
  NetSubsystem::Send(TCM_ADVENCEPART_REFINE_LIST{.PartID = Owner(), .Count = std::uint32_t(kRefineTimes)});
}
void AdPartRefineSelectUILogic::Keep(std::uint32_t index) {
  NetSubsystem::Send(TCM_ADVENCEPART_REFINE_CHOOSE{.AdvencePartID = Owner(), .Index = index});
}

void AdPartRefineSelectUILogic::OnReceiveRefineList(const TSM_ADVENCEPART_REFINE_LIST& rolled) {
  AdvanceParts::Part part = Part();
  if (rolled.AdvencePartID != part.AdvencePartID) return;
  std::vector<Result> results;
  for (const stAdvencePartRefine& one : rolled.AdvencePartRefine) {
    part.BaseAttribute = one.RefineAttribute;
    Result& result = results.emplace_back(Result{.index = one.index, .attributes = AttributesOf(part)});
    std::erase_if(result.attributes, [](const AttributeData& attribute) { return !attribute.kind; });
  }
  ShowResults(std::move(results));
}
