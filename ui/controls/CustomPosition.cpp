/*
 * Places a control where the preferences say: a text of x, y and an optional scale, divided by
 * "-", becomes screen pixels and then a position in the parent's space.
 */
#include "ui/controls/CustomPosition.h"

#include "base/Number.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "engine/render/screen.h"
#include "engine/ui/touch.h"

std::optional<UICommonUtil::CustomPos> UICommonUtil::GetCustomFuncScreenPos(std::string_view Type) {
  const std::string text = GamePrefs::GetStringValue(Type);
  std::vector<float> parts;
  ForEachPart(text, "-", [&](std::string_view part) {
    if (!part.empty()) parts.push_back(ReadNumber<float>(part).value_or(0));
  });
  // The "-" divides the parts, so none can be negative and only the upper limit needs a check.
  if (parts.size() < 2 || parts[0] > 1.2f || parts[1] > 1.2f) return {};
  const auto& screen = engine::Module<engine::Screen>();
  const float scale = parts.size() > 2 && parts[2] >= 0.5f && parts[2] <= 1.5f ? parts[2] : 1;
  // "0.5-0.25-1.2" on a 1920 by 1080 screen gives (960, 270) and scale 1.2; a scale of 2 would
  // become 1, not 1.5.
  return CustomPos{{parts[0] * float(screen.width), parts[1] * float(screen.height)}, scale};
}

void UICommonUtil::SetCustomFunScreenPos(const Ref<engine::Node>& Tran, engine::Vec2 Position) {
  if (!Tran || !Tran->Parent()) return;
  const engine::Vec2 at = engine::FromScreen(*Tran->Parent(), Position);
  Tran->SetLocalPosition({at.x, at.y, 0});
}

void UICommonUtil::PlaceCustom(const Ref<engine::Node>& Control, std::string_view Type) {
  const auto custom = GetCustomFuncScreenPos(Type);
  if (!custom || !Control) return;
  SetCustomFunScreenPos(Control, custom->position);
  Control->SetLocalScale(engine::kOne * custom->scale);
}
