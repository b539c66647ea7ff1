/*
 * Fills one five-axis chart per vehicle class from shares in the general table. kClasses pairs a
 * node of the layout with a table row, and ReloadDatas walks that list, while the opening and
 * closing methods just add a sound to what Screen does.
 */
#include "garage/research/VehicleInfoUILogic.h"

#include "base/Number.h"
#include "base/Split.h"
#include "engine/ui/drawn.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"

namespace {

constexpr std::size_t kAxes = 5;

constexpr struct {
  const char* profile;
  int strengths;  // row of StdOther: five shares from 0 to 1
} kClasses[] = {{"ItemProfile1", OtherRow::TankStrengths},
                {"ItemProfile2", OtherRow::HelicopterStrengths},
                {"ItemProfile3", OtherRow::ArmouredCarStrengths},
                {"ItemProfile4", OtherRow::ArtilleryStrengths}};

}  // namespace

void VehicleInfoUILogic::ShowUI(const Param& param) {
  SoundReplace::PlayUISound("点击载具介绍");
  Screen::ShowUI(param);
}

void VehicleInfoUILogic::HideUI() {
  SoundReplace::PlayUISound("关闭载具介绍");
  Screen::HideUI();
}

void VehicleInfoUILogic::ReloadDatas() {
  for (const auto& one : kClasses) {
    const auto chart = GetUIComponet<engine::UIGraphics>(Find<engine::Node>(one.profile), "Graphics");
    const auto* row = GetMetaData<StdOther>(one.strengths);
    if (!chart || !row || row->type_string.empty()) continue;
    chart->PointValues.clear();
    ForEachPart(row->type_string, ",",
                [&](std::string_view part) { chart->PointValues.push_back(ReadNumber<float>(part).value_or(0)); });
    // The row "0.5,0.8" gives 0.5, 0.8, 0, 0, 0, and a sixth share would be cut off. The chart
    // thus has five points whatever the row holds.
    chart->PointValues.resize(kAxes);  // those that the row leaves out are 0
  }
}
