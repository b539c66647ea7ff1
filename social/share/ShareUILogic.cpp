/*
 * Turns the server's statistics for one vehicle into a graded card. FiguresOf runs each row of
 * kKinds over the data and gets a text, a grade and a rate; MarkOf makes one word of the highest
 * rate; ReloadDatas shows both in the ink of their grade.
 */
#include "social/share/ShareUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "engine/ui/markup.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

using PROTO_SHARE::TSM_VEHICLE_MOMENT;

namespace {

// A total of 0 gives 0, so a vehicle without battles has averages of 0 and no division by zero.
double Share(double part, double all) { return all > 0 ? part / all : 0; }
double KillsOf(const TSM_VEHICLE_MOMENT& done) { return done.RaziKill + done.VavovaKill + done.HelicopterKill; }

// `grading`: row of StdOther with the limits of good (type_int) and excellent values (type_float), and a word for each.
struct Kind {
  const char *name, *icon;
  double (*value)(const TSM_VEHICLE_MOMENT& done);
  const char* shown;  // format with the unit, or a text id
  int grading = 0;
  double (*graded)(const TSM_VEHICLE_MOMENT& done) = nullptr;  // null: `value` is graded
};
// The order counts: figures are made in it, and MarkOf finds the row of a figure by its index. The
// hit rate keeps one decimal: 37 hits of 81 shots are 456.8 per mille, rounded to 457 and shown as
// 45.7%.
constexpr Kind kKinds[] = {
    {"ID_Statistics_HitCount", "tp_fx_mingzhonglv",
     [](const auto& done) { return std::round(Share(done.AtkHit, done.AtkCount) * 1000) / 10; }, "{0}%",
     OtherRow::HitGrades},
    {"ID_Statistics_AverageDamage", "tp_fx_junchnagshnaghai",
     [](const auto& done) { return std::round(Share(done.AtkOut, done.UseCount)); }, "{0}", OtherRow::DamageGrades},
    {"ID_Statistics_Distance", "xingshijuli", [](const auto& done) { return std::round(done.Distance * 0.001); },
     "ID_Kilometres", OtherRow::DistanceGrades,
     [](const auto& done) { return Share(done.Distance, done.UseCount) * 0.001; }},
    {"ID_Statistics_BattleCount", "tp_fx_zhandouzongchnagci", [](const auto& done) { return double(done.UseCount); },
     "{0}"},
    {"ID_Statistics_DestroyCount", "tp_fx_jihuizongshu", KillsOf, "{0}", OtherRow::KillGrades,
     [](const auto& done) { return Share(KillsOf(done), done.UseCount); }},
    {"ID_Statistics_MostDestroyCount", "tp_fx_danchangzuigaojisha",
     [](const auto& done) { return double(done.MaxKill); }, "{0}"},
};

// Indexed by ShareFigure::grade, so it needs an entry for each of the grades 0 to 2.
constexpr const char* kInks[] = {"text", "good", "accent"};  // by grade

// Gives end() for an empty list; check before using the result.
auto Best(const std::vector<ShareFigure>& figures) {
  return std::ranges::max_element(figures, {}, &ShareFigure::rate);  // the first of equal ones
}

}  // namespace

std::vector<ShareFigure> ShareUILogic::FiguresOf(const TSM_VEHICLE_MOMENT& done) {
  std::vector<ShareFigure> figures;
  for (const Kind& kind : kKinds) {
    // What is shown may differ from what is graded: 120 kills in 60 battles are shown as 120 but
    // graded as 2 per battle.
    const double value = kind.value(done), graded = kind.graded ? kind.graded(done) : value;
    ShareFigure& figure = figures.emplace_back(ShareFigure{
        .name = L(kind.name), .icon = kind.icon, .value = GameUtil::Localized(Format(L(kind.shown), float(value)))});
    const StdOther* row = kind.grading ? GetMetaData<StdOther>(kind.grading) : nullptr;
    // Kinds without a grading row and values below the good limit keep grade 0 and rate 0, so they
    // can't earn a mark.
    if (!row || graded < row->type_int) continue;
    // With limits 2 and 4, a value of 3 gets grade 1 and rate 0.75, a value of 5 grade 2 and rate
    // 1.25. Rates make figures with different units comparable.
    figure.grade = graded >= double(row->type_float) ? 2 : 1;
    figure.rate = float(Share(graded, row->type_float));
  }
  return figures;
}

std::string ShareUILogic::MarkOf(const std::vector<ShareFigure>& figures) {
  const auto best = Best(figures);
  // The index is valid only for the full list from FiguresOf; a sorted or filtered one would lead
  // to another kind's words.
  const StdOther* row =
      best != figures.end() && best->rate > 0 ? GetMetaData<StdOther>(kKinds[best - figures.begin()].grading) : nullptr;
  // The row holds two words, the one for good before the comma and the one for excellent after it.
  // No comma, no mark.
  const std::size_t comma = row ? row->type_string.find(',') : std::string::npos;
  if (comma == std::string::npos) return {};
  return L(best->rate < 1 ? row->type_string.substr(0, comma) : row->type_string.substr(comma + 1));
}

void ShareUILogic::LoadResource() {
  // The base class connects the buttons for closing, saving and publishing.
  ShareScreen::LoadResource();
  need("ItemGrid", mItems);
}

void ShareUILogic::ReloadDatas() {
  const StdVehicle* vehicle = mData ? GetMetaData<StdVehicle>(mData->VehicleStdID) : nullptr;
  // Without data or a known vehicle the card is left as it is.
  if (!vehicle) return;
  const std::string name = LParsed(vehicle->name);
  UpdateLabel("VehicleName", name);
  UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(vehicle->State, 1));
  UpdateLabel("VehicleDes", L(vehicle->Vehicle_describe));
  UpdateLabel("PlayerName", GlobalDatas::Datas().Name);
  const std::vector<ShareFigure> figures = FiguresOf(*mData);
  const std::string mark = MarkOf(figures);
  UpdateActive("MarkLabel", !mark.empty());
  // A mark exists only if there is a best figure, so Best can be dereferenced here.
  if (!mark.empty())
    UISetters::UpdateLabel(Find<engine::Label>("MarkLabel"), mark, UICommonUtil::Ink(kInks[Best(figures)->grade]));
  mItems.Show(figures, [](Cell<ShareFigure>& item, const ShareFigure& figure) {
    item.UpdateLabel("Label", figure.name);
    item.UpdateSprite("Sprite", figure.icon);
    UISetters::UpdateLabel(UIBinding::GetUIComponet<engine::Label>(item.GetItemObj(), "Value"), figure.value,
                           UICommonUtil::Ink(kInks[figure.grade]));
  });
  UpdateLabel("PlayerDes",
              Format(L("ID_Share_Des"), UICommonUtil::Inked(std::to_string(mData->DestroyTree), "gold"), name));
  ShowVehicle(mData->VehicleStdID);
}
