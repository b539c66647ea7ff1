// VehicleBase: loading its model, which takes some frames.
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

static void AddSkillCounters(VehicleBase& vehicle, const std::vector<PROTO_ARENA_LOGIC::TSkill>& skills) {
  constexpr std::uint32_t kCountsHits = 2;
  // Skills of another type, and those without a table row, add no counter.
  for (const auto& skill : skills)
    if (const auto* row = skill.type == kCountsHits ? GetMetaData<StdScience>(skill.stdID) : nullptr)
      vehicle.SkillManager().AddCounter(*row);
}

static std::vector<std::uint32_t> PaintsOf(const NewVehicle& made) {
  std::vector<std::uint32_t> paints;
  for (const auto& paint : made.PaintIDs) paints.push_back(paint.stdID);
  return paints;
}

void VehicleBase::LoadVehicleModel(const NewVehicle& made) {
  constexpr float kSpread = 0.2f;  // s; spreads the loading of a battle's models
  VehiclePaint& paint = GetVehicleVisual()->Painted();
  // Both choices are set before ChooseModel is called on the same paint.
  paint.UsePaintStyle = made.UsePaintStyle;
  paint.UsePaintTheme = made.UsePaintTheme;
  // The callback holds its own copy of made, because it runs after this method's argument may be
  // gone.
  ResourceSubsystem::LoadResourceInstanceAsyn(kSpread,
                                              GamePathHelper::GetVehiclePath(paint.ChooseModel(PaintsOf(made))),
                                              {*this, [this, made](Ref<engine::Node> model) { OnModel(model, made); }});
}

// A vehicle without a model takes part, too, since the other clients expect it.
void VehicleBase::OnModel(Ref<engine::Node> model, const NewVehicle& made) {
  if (model && !VehicleDestoryed()) {
    GetVehicleVisual()->LoadModel(model, made.Root);
    SetShape(GetVehicleVisual()->Shape());
    // A scale outside this range leaves the model's own. One inside replaces it: 2.5 gives 2.5 on
    // all axes.
    if (made.AIModeScale > 0 && made.AIModeScale <= 10)
      model->SetLocalScale(engine::kOne * made.AIModeScale);  // bosses are larger
    GetVehicleVisual()->Painted().PaintingVehicle(PaintsOf(made));
    // Without server properties the parts get an empty list. The skills are copied into the
    // callback, so it doesn't depend on made.
    CreateVehicleEquipments(made.EquipInfos, made.VehicleProps.value_or(VehicleParts::Props()),
                            {*this, [this, skills = made.Skills] { AddSkillCounters(*this, skills); }});
    if (made.VehicleProps) UpdateServerProps(*made.VehicleProps);
  }
  // Reached with or without a model, so whoever waits for this vehicle gets an answer even after a
  // failed load.
  made.ResFinishedCallback(this);
}
