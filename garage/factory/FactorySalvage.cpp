// The animation after a search: the finds arrive on a conveyor belt, a claw mounts a found part on the vehicle, and the
// rest goes into the storage.
#include "base/Format.h"
#include "core/app/GameManager.h"
#include "garage/factory/FactoryPartsItem.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TrailingUILogic.h"

#include <algorithm>

using engine::Node;
using engine::Routine;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kBelt = -168, kAbove = 250, kAway = 460;  // coordinates in the workshop, from its centre
constexpr float kSlotWidth = 102;
constexpr float kHangs = 52;                                // distance from the claw down to what it carries
constexpr double kLeg = 0.7, kRise = 0.4, kBeltRuns = 0.5;  // s

// The slots lie evenly around the centre: slot 0 is at x = -1.5 × 102 = -153 and slot 3 at 153.
Vec2 SlotPlace(int slot) { return {(float(slot) - 1.5f) * kSlotWidth, kBelt}; }
Vec2 PartPlace(const Ref<Node>& part) {
  // The part's position is relative to the vehicle, so the vehicle's own offset is added to get
  // the coordinates in which the claw moves. The vehicle's scale isn't counted in, which fits the
  // size of 1 that ReloadDatas sets while an order runs.
  const Vec3 vehicle = part->Parent()->LocalPosition(), own = part->LocalPosition();
  return {vehicle.x + own.x, vehicle.y + own.y};
}

}  // namespace

void VehicleFactoryUILogic::FactoryPartsItem::InitItem(const PROTO_VEHICLE_FACTORY::TSALVAGE& found) {
  // A vehicle_idx of 0 marks a material. Then, or if no part is known for the place, the picture
  // and text come from the item row.
  const auto* part = found.vehicle_idx ? VehicleFactoryManager::Ins().GetPartsInfo(found.vehicle_idx) : nullptr;
  const auto* item = GetMetaData<StdItem>(found.item_id);
  UpdateActive("Glow", part != nullptr);
  UpdateTexture("ItemIcon", part ? GamePathHelper::GetFactoryItemIcon(part->icon)
                                 : GamePathHelper::GetIconPath(item ? item->item_icon : ""));
  const std::string name = part ? Format("ID_FactoryPart_{0}", part->icon) : "";  // other games have other icons
  UpdateLabel("CountLabel", part   ? TextOr(name, "")
                            : item ? Format("{0} × {1}", L(item->item_name), found.item_count)
                                   : "");
}

// Moves the nodes together until the first one has reached `to`. Their start positions are read when the step begins.
void VehicleFactoryUILogic::Glide(Routine& steps, std::vector<Ref<Node>> together, Vec2 to, double seconds) {
  struct Start {
    double begun = 0;
    std::vector<Vec3> from;
  };
  // The start lies behind a shared pointer because the lambda can't change its own captures, and
  // copies of it must go on from the same start.
  steps.Until([start = std::make_shared<Start>(), together = std::move(together), to, seconds] {
    const double now = GameManager::RealtimeSinceStartup();
    if (start->from.empty()) {
      start->begun = now;
      for (const Ref<Node>& one : together) start->from.push_back(one->LocalPosition());
    }
    // The curve begins and ends slowly: a quarter of the time covers about 0.16 of the way, half
    // the time exactly 0.5. The cap at 1 makes the nodes stop on the target even if a frame comes
    // late.
    const float gone = float(std::min((now - start->begun) / seconds, 1.0)), eased = gone * gone * (3 - 2 * gone);
    // The offset is measured on the first node and applied to all, so they keep their distances
    // and a carried item stays below the claw.
    const Vec3 by{(to.x - start->from.front().x) * eased, (to.y - start->from.front().y) * eased, 0};
    for (std::size_t i = 0; i < together.size(); ++i) together[i]->SetLocalPosition(start->from[i] + by);
    return gone >= 1;
  });
}

// Sets the stage at once and queues the movements as steps, which run later. Finds that arrive
// while the screen is hidden are not animated.
void VehicleFactoryUILogic::SetMaterials(const Found& found) {
  if (!IsVisible() || found.empty()) return;
  StopSalvage();
  std::vector<std::uint32_t> parts;  // without the new ones
  const auto* factory = VehicleFactoryManager::Ins().GetCurrentFactoryInfo();
  // Parts from this search are left out, so they stay shadows until the claw mounts them.
  if (factory)
    for (const std::uint32_t part : factory->collocted_parts)
      if (!std::ranges::count(found, part, &PROTO_VEHICLE_FACTORY::TSALVAGE::vehicle_idx)) parts.push_back(part);
  SetOnShowVehicle(parts);
  const int count = int(std::min(found.size(), mPartsItemList.size()));
  const int turned = int(found.front().vehicle_idx);  // so that the part isn't always the first on the belt
  UpdateActive("Mask", true);
  SoundReplace::PlayUISound("右侧传送带出现");
  mFound = found;
  Routine& steps = mSalvage.emplace(*this);
  std::vector<Ref<Node>> all;
  for (int i = 0; i < count; ++i) {
    FactoryPartsItem& item = *mPartsItemList[std::size_t(i)];
    // The finds are rotated over the slots: with four finds and turned = 3, slots 0 to 3 get finds
    // 3, 0, 1 and 2. The loop that calls the claw must use the same formula, or it would fetch the
    // wrong item.
    item.InitItem(found[std::size_t((i + turned) % count)]);
    item.SetActive(true);
    item.GetItemObj()->SetLocalPosition({SlotPlace(i).x + kAway, kBelt, 0});
    all.push_back(item.GetItemObj());
  }
  // Naming slot 0 as the target moves the whole row left by kAway, so each item stops in its own
  // slot.
  Glide(steps, all, SlotPlace(0), kBeltRuns);
  for (int i = 0; i < count; ++i)
    if (const std::uint32_t place = found[std::size_t((i + turned) % count)].vehicle_idx;
        place > 0 && place <= VehicleFactoryManager::kParts)
      TakeToItsPlace(steps, i, place);
  if (std::ranges::count(found, 0u, &PROTO_VEHICLE_FACTORY::TSALVAGE::vehicle_idx)) {  // no parts of the vehicle
    steps.Do([] { SoundReplace::PlayUISound("传送带的零件收入玩家位置"); });
    Glide(steps, all, {SlotPlace(0).x - kAway, kBelt}, kBeltRuns);
  }
  if (factory && factory->collocted_parts.size() >= VehicleFactoryManager::kParts) OnFinishedAVehicle(steps);
  // StopSalvage has to come first: while mSalvage is set, ReloadDatas returns before it redraws
  // the workshop.
  steps.Do([this] {
    StopSalvage();
    ReloadDatas();
  });
}

// Queues the claw's path: down to the slot, up with the item, across, down to the vehicle, and up
// again alone.
void VehicleFactoryUILogic::TakeToItsPlace(Routine& steps, int slot, std::uint32_t place) {
  const Ref<Node> claw = Find<Node>("Claw"), carried = mPartsItemList[std::size_t(slot)]->GetItemObj();
  const Ref<Node> part = Find<Node>(Format("module{0}", place));
  const Vec2 from = SlotPlace(slot), to = PartPlace(part);
  steps.Do([=] {
    SoundReplace::PlayUISound("机械臂出现将传送带上的零件拿起");
    claw->SetLocalPosition({from.x, kAbove, 0});
    UpdateActive(claw, true);
  });
  // The claw stops kHangs above the item, at y = -168 + 52 = -116. The same distance over the
  // vehicle puts the item right on its place.
  Glide(steps, {claw}, {from.x, from.y + kHangs}, kLeg);
  Glide(steps, {claw, carried}, {from.x, kAbove}, kLeg);
  Glide(steps, {claw, carried}, {to.x, kAbove}, kLeg);
  Glide(steps, {claw, carried}, {to.x, to.y + kHangs}, kLeg);
  // The belt item disappears in the same step in which the vehicle's own part appears, so the two
  // look like one object.
  steps.Do([=] {
    SoundReplace::PlayUISound("零件安装到模型上");
    UpdateActive(carried, false);
    UpdateActive(part, true);
    UIHelper::PlayAniWithObj(part);
  });
  Glide(steps, {claw}, {to.x, kAbove}, kRise);
  steps.Do([=] { UpdateActive(claw, false); });
}

// Claims the vehicle's pieces automatically, so that the next order can begin.
void VehicleFactoryUILogic::OnFinishedAVehicle(Routine& steps) {
  constexpr double kDisplayTime = 1.5;  // s
  steps.Do([this] {
    SoundReplace::PlayUISound("配件装备完成闪光");
    UIHelper::ShowToast({.mDesc = L("ID_Assembly_success")});
    UpdateActive("Complete", true);
    TrailingUILogic::PlayTrailingSpecialAnimation(Find<Node>("Model"), Find<Node>("ProgressBar"), 0);
  });
  steps.Wait(kDisplayTime).Do([this] {
    // Checked again after the wait, because OnStartBtnClick acts on whatever step is current: in
    // another state it could exchange the pieces or ask about breaking off the order.
    if (Next() == Step::Finish) OnStartBtnClick();
  });
}

// Also called when nothing runs, and then it just hides the objects of the animation.
void VehicleFactoryUILogic::StopSalvage() {
  if (mSalvage) mSalvage->Stop();
  mSalvage.reset();
  for (const char* object : {"Mask", "Claw", "Complete"}) UpdateActive(object, false);
  for (const auto& item : mPartsItemList) item->SetActive(false);
}
