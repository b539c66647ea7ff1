#include "battle/visual/VehiclePaint.h"

#include "base/Format.h"
#include "battle/vehicle/VehicleBase.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

namespace {

// StdPaint.type. From 101 on: the weapons of type - 100.
enum EPaintType : std::int64_t { Paint = 1, Flag, Applique, Mascot, Theme, MainCannon = 101, Artillery = 113 };
constexpr std::int64_t kWeapons = 100;
constexpr std::int64_t kOwnModel = 1;  // StdPaint.ReplaceType

VehicleMaterials::Coat CoatOf(const StdPaint& row, std::shared_ptr<const engine::Texture> picture) {
  return {.picture = std::move(picture),
          .place = {row.u_tiling, row.v_tiling, row.u_offset, row.v_offset},
          .alpha = row.alpha,
          .emission = row.emission,
          .cubeness = row.Cubeness,
          .albedoAlpha = row.AlbedoAlpha,
          .animated = row.emission_anim != 0};
}

// Hands the picture to the vehicle, if that is still there.
void WithPicture(VehicleBase& vehicle, const std::string& name,
                 std::function<void(VehicleVisual&, std::shared_ptr<engine::Texture>)> use) {
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(
      GamePathHelper::GetDecalPath(name),
      {vehicle, [&vehicle, use = std::move(use)](std::shared_ptr<engine::Texture> picture) {
         if (!vehicle.VehicleDestoryed() && vehicle.GetVehicleVisual()) use(*vehicle.GetVehicleVisual(), picture);
       }});
}

void WithCoat(VehicleBase& vehicle, const StdPaint& row,
              std::function<void(VehicleVisual&, const VehicleMaterials::Coat&)> use) {
  WithPicture(vehicle, row.res_id, [&vehicle, &row, use = std::move(use)](VehicleVisual& model, auto picture) {
    VehicleMaterials::Coat coat = CoatOf(row, std::move(picture));
    if (row.flash_tex.empty()) return use(model, coat);
    WithPicture(vehicle, row.flash_tex, [&row, coat, use](VehicleVisual& same, auto flash) mutable {
      coat.flash = std::move(flash);
      coat.flashWay = row.flash_dir;
      use(same, coat);
    });
  });
}

// Enough of its paints are there.
bool IsWorn(const StdPaintingSuit& suit, std::span<const std::uint32_t> paints) {
  constexpr int kChangesModel = 1, kMost = 13;
  if (suit.TriggerType != kChangesModel) return false;
  int all = 0, worn = 0;
  for (int i = 1; i <= kMost; ++i) {
    const int skin = suit.GetIntProperty(Format("skin{0}", i));
    if (!skin) break;
    if (!GetMetaData<StdPaint>(skin)) continue;
    ++all;
    worn += std::ranges::count(paints, std::uint32_t(skin)) > 0;
  }
  return all > 0 && (worn == all || (suit.TriggerCounting > 0 && worn >= suit.TriggerCounting));
}

}  // namespace

std::string PaintedModel(const StdVehicle& row, std::span<const std::uint32_t> paints) {
  std::string theme;
  bool suit = false;
  for (const std::uint32_t id : paints) {
    const auto* paint = GetMetaData<StdPaint>(id);
    if (!paint) continue;
    if (paint->type == Theme && !paint->ThemeResID.empty()) theme = paint->ThemeResID;
    const auto* part = paint->suit_id1 > 0 ? GetMetaData<StdPaintingSuit>(paint->suit_id1) : nullptr;
    suit |= part && IsWorn(*part, paints);
  }
  if (!theme.empty()) return theme;
  return suit && !row.PaintVehicle.empty() ? row.PaintVehicle : row.res_id;
}

void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints) {
  VehicleVisual* visual = vehicle.GetVehicleVisual();
  const ::StdVehicle* own = vehicle.Data().StdVehicle();
  if (!visual || !own) return;
  std::map<std::int64_t, const StdPaint*> chosen;  // by type; of several the last one
  for (const std::uint32_t id : paints)
    if (const auto* row = GetMetaData<StdPaint>(id)) chosen[row->type] = row;
  const auto find = [&chosen](std::int64_t type) {
    const auto found = chosen.find(type);
    return found == chosen.end() ? nullptr : found->second;
  };

  // A theme covers all of it.
  const StdPaint* theme = find(Theme);
  const StdPaint* coat = theme ? theme : find(Paint) ? find(Paint) : GetMetaData<StdPaint>(own->initialpaint_pbr);
  visual->ForgetWeaponCoats();
  const bool ownLook = PaintedModel(*own, paints) != own->res_id || (theme && theme->ReplaceType == kOwnModel);
  if (coat && !ownLook)
    WithCoat(vehicle, *coat, [](VehicleVisual& model, const auto& made) { model.CoatingVehicle(made); });
  for (const auto& [type, row] : chosen)
    if (!theme && !ownLook && type >= MainCannon && type <= Artillery)
      WithCoat(vehicle, *row, [kind = EVehicleEquipmentType(type - kWeapons)](VehicleVisual& model, const auto& made) {
        model.CoatingWeapons(kind, made);
      });

  Decorations& decorations = visual->Decorated();
  if (const StdPaint* flag = find(Flag))
    WithPicture(vehicle, flag->res_id, [](VehicleVisual& model, auto picture) { model.Decorated().FlagVehicle(picture); });
  else
    decorations.FlagVehicle(nullptr);
  if (const StdPaint* applique = find(Applique))
    WithPicture(vehicle, applique->res_id, [](VehicleVisual& model, auto picture) { model.Decorated().AppliqueVehicle(picture); });
  else
    decorations.AppliqueVehicle(nullptr);
  decorations.MascotVehicle(nullptr);
  if (const StdPaint* mascot = find(Mascot))
    ResourceSubsystem::LoadResourceInstanceAsyn(0, GamePathHelper::GetMascotPath(mascot->res_id),
                                                {decorations, [&decorations](Ref<engine::Node> object) {
                                                   decorations.MascotVehicle(object);
                                                   if (object && !object->Parent()) engine::DestroyNow(object);
                                                 }});
}
