#pragma once

#include "widgets/items/PublicItemScrollViewControl.h"

#include <string>
#include <vector>

// The possible results of a draw, outside of the shop:
//
//   UIHelper::ShowJackpotPreview(JackpotPreviewUI::JackpotPreviewParam{.JackpotPreviewList = {{"", items}}});
namespace JackpotPreviewUI {

enum class PreviewType {
  E_Normal,  // the first list, without a title
  E_Group    // each list below its title
};
struct PreviewData {
  std::string TypeTitle{};  // a text, or its ID
  std::vector<PublicItemData> TypeItemList{};
};
struct JackpotPreviewParam {
  PreviewType JackpotType = PreviewType::E_Normal;
  std::vector<PreviewData> JackpotPreviewList{};
};

}  // namespace JackpotPreviewUI
