#include "ui/controls/GamePointEventListener.h"

#include "core/Services.h"
#include "core/state/GlobalConfig.h"
#include "ui/controls/UIEventListener.h"

namespace {

constexpr std::string_view kButtonClicked = "30040";

std::string PathOf(const engine::Node& node) {
  const Ref<engine::Node> above = node.Parent();
  return above && above->name != "Camera" ? PathOf(*above) + "->" + node.name : node.name;
}

}  // namespace

void GamePointEventListener::Report() {
  const Ref<engine::TouchArea> area = Node().Get<engine::TouchArea>();
  if (!GlobalConfig::Ins().EnableVrdkClickEventUpLoad || !UIEventListener::CanTriggerEvent() || !area ||
      !area->Enabled())
    return;
  if (path_.empty()) path_ = PathOf(Node());
  Services::Ins().PointEvent(kButtonClicked, path_);
}
