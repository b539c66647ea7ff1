#pragma once

#include "core/state/RunDatas.h"
#include "engine/ui/layout.h"
#include "state/garage/vehicles/AVehicle.h"
#include "ui/ScreenType.h"
#include "ui/uibase.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

class VehicleUpgradeUILogic;

// The content of the garage's screen of one vehicle. Each feature adds its own in a file that ends with
// "VehiclePanels.cpp", with one function of its name:
//
//   // garage/equipment/EquipVehiclePanels.cpp
//   void EquipVehiclePanels(VehiclePanels& page) {
//     page.Panel<VehicleEquipInfoUILogic>("EquipUpgrade");
//     page.Button({.name = "PromotionButton", .order = 50, .open = [](VehicleUpgradeUILogic& screen) { … }});
//   }
//
// `screen.Open<VehicleEquipInfoUILogic>(param)` lets a panel slide in from the right; usually it is a GrowthPanel. Its
// layout file has the name of its class, and is 410x658. A second panel can be in "LeftPanels", 296x650, over the
// vehicle's values. A button is an icon in the right column, with the look "garage.PromotionButton"
// (data/ui/<folder>/skin.txt).
struct VehicleButton {
  std::string_view name;
  int order = 0;
  std::string_view text{};  // id of its name, which the mouse finds; not needed with a caption
  std::function<bool(const AVehicle&)> shown{}, on{}, red{};  // defaults: always shown, never on, never red
  std::function<double()> waits{};                            // 1 to 0 while it can't be used again yet
  std::function<void(VehicleUpgradeUILogic& screen)> open{};
  std::function<void(const AVehicle&)> act{};  // instead, for what needs no panel
  // Where the vehicle can't get its next rank, the first button with a caption is large instead of an icon: it converts
  // a vehicle at its highest rank, or leads to where the player can get this one.
  std::function<std::string(const AVehicle&)> caption{};
};

class VehiclePanels;
using VehiclePanelRows = void(VehiclePanels& page);
std::span<VehiclePanelRows* const> AllVehiclePanels();  // gathered by the build

class VehiclePanels : public RunDatas<VehiclePanels> {
public:
  VehiclePanels() {
    for (VehiclePanelRows* rows : AllVehiclePanels()) rows(*this);
    std::ranges::stable_sort(buttons_, {}, &VehicleButton::order);
  }

  struct Row {
    std::string_view name, layout;
    std::unique_ptr<UIBase> (*create)();
    std::string_view place = "Panels";
    // The panel's object. It keeps the name that the guide and tests use.
    Ref<engine::Node> Make(const Ref<engine::Node>& parent) const {
      const Ref<engine::Node> object = engine::Module<engine::Layouts>().Make(layout, parent);
      if (object) object->name = name;
      return object;
    }
  };
  template <class T> void Panel(std::string_view name, std::string_view place = "Panels") {
    panels_.push_back(
        {name, kScreenType<T>.name, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }, place});
  }
  void Button(VehicleButton button) { buttons_.push_back(std::move(button)); }

  std::span<const Row> Panels() const { return panels_; }
  std::span<const VehicleButton> Buttons() const { return buttons_; }
  bool Has(std::string_view panel) const { return std::ranges::count(panels_, panel, &Row::name) > 0; }

private:
  std::vector<Row> panels_;
  std::vector<VehicleButton> buttons_;
};
