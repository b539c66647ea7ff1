#pragma once

#include <cstdint>
#include <memory>

struct ItemData;

enum class PreviewChoiceBoxUIType : std::int32_t { E_Normal, E_ChoicePreview, E_OnlyPreview, E_StorageOnlyPreview };

// Parameter of ChoiceBoxUILogic: a box whose content the player chooses or looks at.
struct ChoiceBoxItemData {
  PreviewChoiceBoxUIType Type = PreviewChoiceBoxUIType::E_Normal;
  std::shared_ptr<ItemData> mItemInfo;
  std::uint32_t UseCount = 1;
};
