/*
 * Decides which paint each part of a vehicle shows, loads the textures and hands them to the
 * part's materials; it also chooses models, decorations and the outline of weapons.
 * PaintingVehicle fills mWorn, which the later choices read, while ChooseModel sets mOwnLook,
 * which ShownOn needs, so the model should be chosen before painting. Textures arrive later: a
 * look counts those it still awaits, and the last one repaints hull and parts. Callbacks for
 * decorations check mWorn again, since the choice may have changed meanwhile.
 */
#include "battle/visual/VehiclePaint.h"

#include "base/Format.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/AssetLoads.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/PaintRules.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using engine::Texture;
using enum EVehicleEquipmentType;

namespace {

EPaintType KindOf(const StdPaint& row) { return EPaintType(row.type); }
bool Replaces(const StdPaint& row, EPaint_Replace_Type what) { return row.ReplaceType == Num(what); }

EPaintType PaintFor(EVehicleEquipmentType part) { return EPaintType(kPaintsOfParts + Num(part)); }
// The reverse of PaintFor, but only for weapons; a paint for anything else gives Equipment_None.
EVehicleEquipmentType WeaponOf(const StdPaint& row) {
  const int part = int(row.type) - kPaintsOfParts;
  const bool weapon = (part >= Num(Equipment_MainCannon) && part <= Num(Equipment_Mine)) ||
                      part == Num(Equipment_CassetteArtillery) || part == Num(Equipment_Artillery);
  return weapon ? EVehicleEquipmentType(part) : Equipment_None;
}

void LoadPicture(const std::string& name, Callback<void(std::shared_ptr<Texture>)> done) {
  ResourceSubsystem::LoadResourceAsyn<Texture>(GamePathHelper::GetDecalPath(name), std::move(done));
}

}  // namespace

// A theme's model comes first, then the one for a complete suit, then the vehicle's usual one.
// Without a row for the vehicle the result is empty and mOwnLook stays unchanged.
std::string VehiclePaint::ChooseModel(std::span<const std::uint32_t> paints) {
  const ::StdVehicle* own = mVisual.Vehicle().Data().StdVehicle();
  if (!own) return {};
  std::string theme;
  bool suit = false;
  for (const std::uint32_t id : paints) {
    const auto* paint = GetMetaData<StdPaint>(id);
    if (!paint) continue;
    if (KindOf(*paint) == EPaintType::Theme) theme = paint->ThemeResID;
    const auto* part = GetMetaData<StdPaintingSuit>(paint->suit_id1);
    suit |= part && part->TriggerType == kSuitChangesModel && SuitTakesEffect(*part, paints);
  }
  // Switching themes off doesn't affect a suit, which can still change the model.
  if (!UsePaintTheme) theme.clear();
  suit &= !own->PaintVehicle.empty();
  mOwnLook = !theme.empty() || suit;
  return !theme.empty() ? theme : suit ? own->PaintVehicle : own->res_id;
}

// ---- applied paints and decorations

void VehiclePaint::PaintingVehicle(std::span<const std::uint32_t> paints) {
  // The old choice is kept for the comparison below, while mWorn starts empty so that paints taken
  // off don't linger.
  const auto before = std::exchange(mWorn, {});
  // Of several themes the first stays; of other kinds the last one wins. Ids without a row are
  // skipped.
  for (const std::uint32_t id : paints)
    if (const auto* row = GetMetaData<StdPaint>(id))
      if (const EPaintType kind = KindOf(*row); kind != EPaintType::Theme || !mWorn.contains(kind)) mWorn[kind] = row;
  Repaint();
  // Replaces only the decorations that have changed.
  for (const auto& [kind, put] : {std::pair(EPaintType::Flag, &VehiclePaint::FlagVehicle),
                                  std::pair(EPaintType::Applique, &VehiclePaint::AppliqueVehicle),
                                  std::pair(EPaintType::Mascot, &VehiclePaint::MascotVehicle)}) {
    // Also stores null for a kind that isn't worn. The next call then finds that entry in the old
    // map and doesn't clear an empty place again; only the first call applies all three.
    const StdPaint* row = mWorn[kind];
    if (const auto old = before.find(kind); old == before.end() || old->second != row) (this->*put)(row);
  }
}

const StdPaint* VehiclePaint::Worn(EPaintType kind) const {
  const auto found = mWorn.find(kind);
  return found == mWorn.end() ? nullptr : found->second;
}

const StdPaint* VehiclePaint::GetWeaponPaint(EVehicleEquipmentType kind) const { return Worn(PaintFor(kind)); }

const StdPaint* VehiclePaint::ShownOn(EVehicleEquipmentType part) const {
  using enum EPaint_Replace_Type;
  const bool plate = IsPlate(int(part));
  // The hull and weapons of such a model show their own textures.
  if (mOwnLook && !plate) return nullptr;  // plates don't belong to the model
  const bool theme = IsUsingTheme(),
             ownPaint = UsePaintStyle && part != Equipment_Mine;  // mines have an effect instead
  // With a theme in use, a weapon's own paint isn't considered. A row that replaces the model
  // gives no paint at all, not even the common one, as the new model comes from
  // GetWeaponThemeResId.
  if (const StdPaint* row = theme ? Worn(EPaintType::Theme) : ownPaint ? GetWeaponPaint(part) : nullptr)
    return Replaces(*row, EModel) ? nullptr : row;
  if (const StdPaint* coat = Worn(EPaintType::Paint)) return coat;
  const ::StdVehicle* own = mVisual.Vehicle().Data().StdVehicle();
  if (!own) return nullptr;
  const auto* built = GetMetaData<StdPaint>(own->initialpaint_pbr);
  // Only ammunition falls back on the second built-in paint.
  return built || part != Equipment_Bullet ? built : GetMetaData<StdPaint>(own->initialpaint);
}

std::string VehiclePaint::GetWeaponThemeResId(EVehicleEquipmentType kind) const {
  using enum EPaint_Replace_Type;
  // The pairs are numbered from 1 and end at the first type that is 0. With types 3, 7 and 0, kind
  // 7 gets ThemeResID2. A kind that isn't listed goes on to its own paint below.
  if (const StdPaint* theme = IsUsingTheme() ? Worn(EPaintType::Theme) : nullptr; theme && Replaces(*theme, EModel))
    for (int i = 1; const int type = theme->GetIntProperty(Format("ThemeType{0}", i)); ++i)
      if (type == Num(kind)) return std::string(theme->GetStringProperty(Format("ThemeResID{0}", i)));
  const StdPaint* paint = UsePaintStyle && kind != Equipment_Mine ? GetWeaponPaint(kind) : nullptr;
  return paint && Replaces(*paint, EModel) ? paint->res_id : "";
}

// Unlike the paints of other weapons, this depends on neither the theme nor UsePaintStyle.
std::string VehiclePaint::GetPaintMineEffectlRes() const {
  const StdPaint* paint = GetWeaponPaint(Equipment_Mine);
  return paint && Replaces(*paint, EPaint_Replace_Type::EModel) ? paint->res_id : "";
}

// ---- paint

std::shared_ptr<const VehiclePaint::Look> VehiclePaint::LookOf(const StdPaint& row) {
  // A look is found here even while its textures are still loading, so they are requested only
  // once.
  if (const auto known = mLooks.find(&row); known != mLooks.end()) return known->second;
  // The count starts at 1 for this method itself. Otherwise a texture that arrives at once could
  // bring it to 0 before the others are requested. With a picture and a flash it rises to 3, drops
  // to 2 at the end, and the second arrival repaints.
  const auto look =
      std::make_shared<Look>(Look{.coat = {.place = {row.u_tiling, row.v_tiling, row.u_offset, row.v_offset},
                                           .alpha = row.alpha,
                                           .emission = row.emission,
                                           .cubeness = row.Cubeness,
                                           .albedoAlpha = row.AlbedoAlpha,
                                           .animated = row.emission_anim != 0,
                                           .flashWay = row.flash_dir},
                                  .awaited = 1});
  mLooks.emplace(&row, look);
  const auto load = [&](const std::string& path, std::shared_ptr<const Texture>& into) {
    ++look->awaited;
    // The callback holds the look, because the reference to be filled points into it.
    ResourceSubsystem::LoadResourceAsyn<Texture>(path, {*this, [this, look, &into](std::shared_ptr<Texture> picture) {
                                                          into = std::move(picture);
                                                          if (--look->awaited == 0) Repaint();
                                                        }});
  };
  // Such a paint replaces the surface and its normal map; other paints lay a picture over the
  // surface.
  if (Replaces(row, EPaint_Replace_Type::EBumpMap)) {
    load(GamePathHelper::GetDecalMainPath(row.res_id), look->coat.surface);
    if (const std::string relief = GamePathHelper::GetDecalBumpMapPath(row.res_id); AssetLoads::Exists<Texture>(relief))
      load(relief, look->coat.relief);
  } else {
    load(GamePathHelper::GetDecalPath(row.res_id), look->coat.picture);
    if (const std::string own = GamePathHelper::GetDecalEquipPath(row.res_id); AssetLoads::Exists<Texture>(own))
      load(own, look->forParts);
    if (!row.flash_tex.empty()) load(GamePathHelper::GetDecalPath(row.flash_tex), look->coat.flash);
  }
  // If this reaches 0, nobody has repainted, but Coat goes on to paint with the finished look.
  --look->awaited;
  return look;
}

void VehiclePaint::Coat(VehicleMaterials& materials, EVehicleEquipmentType part) {
  const StdPaint* row = ShownOn(part);
  // An empty coat removes whatever was painted before.
  if (!row) return materials.Paint({});
  const auto look = LookOf(*row);
  if (look->awaited > 0) return;  // the current look stays until all textures are loaded
  // A copy, since hull and parts share the look but differ in picture and scale.
  VehicleMaterials::Coat coat = look->coat;
  if (part != Equipment_None && look->forParts) coat.picture = look->forParts;
  if (part != Equipment_None) {  // there the picture is larger than on the hull, unless the row says how large
    // With a u_tiling of 3, a plate gets 0.6 and another part 0.99. A scale below 0.01 in the row
    // counts as not given.
    const float share = IsPlate(int(part)) ? 0.2f : 0.33f, own = row->armor_uv_tiling_scale;
    coat.partScale = own >= 0.01f ? own : row->u_tiling * share;
  }
  materials.Paint(coat);
}

void VehiclePaint::Repaint() {
  Coat(mVisual.Materials(), Equipment_None);
  // Parts without a visual are left out; a visual asks for its coat when it is created.
  for (const auto& part : mVisual.Vehicle().GetVehicleEquipments())
    if (part->EquipmentVisual()) Coat(part->EquipmentVisual()->Materials(), part->EquipmentType());
}

// ---- flag, decal and mascot. If several are chosen quickly, the last one stays.

void VehiclePaint::FlagVehicle(const StdPaint* flag) {
  if (!flag) return mVisual.Decorated().FlagVehicle(nullptr);
  // The old flag stays until the new picture is there.
  LoadPicture(flag->res_id, {*this, [this, flag](std::shared_ptr<Texture> picture) {
                               if (Worn(EPaintType::Flag) == flag) mVisual.Decorated().FlagVehicle(picture);
                             }});
}

void VehiclePaint::AppliqueVehicle(const StdPaint* applique) {
  if (!applique) return mVisual.Decorated().AppliqueVehicle(nullptr);
  LoadPicture(applique->res_id, {*this, [this, applique](std::shared_ptr<Texture> picture) {
                                   if (Worn(EPaintType::Applique) == applique)
                                     mVisual.Decorated().AppliqueVehicle(picture);
                                 }});
}

void VehiclePaint::MascotVehicle(const StdPaint* mascot) {
  constexpr float kSpread = 0.2f;  // s; spreads the loading of a battle's mascots
  // Unlike a flag or decal, the old mascot goes at once, so the vehicle has none while the new one
  // loads.
  mVisual.Decorated().MascotVehicle(nullptr);
  if (!mascot) return;
  ResourceSubsystem::LoadResourceInstanceAsyn(kSpread, GamePathHelper::GetMascotPath(mascot->res_id),
                                              {*this, [this, mascot](Ref<engine::Node> object) {
                                                 if (Worn(EPaintType::Mascot) == mascot)
                                                   mVisual.Decorated().MascotVehicle(object);
                                                 // An instance that nobody attached, for example
                                                 // because the choice has changed, would otherwise be
                                                 // left over.
                                                 if (object && !object->Parent()) engine::DestroyNow(object);
                                               }});
}

// ---- outline

void VehiclePaint::OutlineWeapons(bool Outline) {
  constexpr engine::Color kWhite{1, 1, 1, 1};
  for (const auto& part : mVisual.Vehicle().GetVehicleEquipments())
    if (part->EquipmentVisual() && part->EquipmentType() == mOutlinePaintWeaponsType)
      part->EquipmentVisual()->Materials().Outline(Outline, kWhite);
}

void VehiclePaint::OutlinePaintWeapons(const StdPaint& paint, bool Outline) {
  // Has to happen before the new type is stored, since outlines are removed by the remembered
  // type. Otherwise the previous weapon would keep its outline.
  if (WeaponOf(paint) != mOutlinePaintWeaponsType) ResetOutlinePaintWeapons();
  mOutlinePaintWeaponsType = WeaponOf(paint);
  OutlineWeapons(Outline);
}

void VehiclePaint::ResetOutlinePaintWeapons() {
  // Comes first for the same reason: afterwards the type is forgotten.
  OutlineWeapons(false);
  mOutlinePaintWeaponsType = Equipment_None;
}
