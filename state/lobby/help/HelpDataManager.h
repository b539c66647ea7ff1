#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Content of the help: topics (StdHelpFirstBtn), their entries (StdHelpSecondBtn) and the content of an entry
// (StdContentInfo, StdHelpExplain, StdHelpClientMap). Invalid references in a row are left out.
struct HelpBtnInfo {
  std::int32_t BtnID = 0;
  std::string BtnLabel;       // localised
  std::int32_t function = 0;  // only shown once this is unlocked: StdFunctionOpen
  std::int32_t playedBy = 0;  // 1: only for players with keys, 2: with touch controls
};
using HelpContent = std::vector<std::vector<std::int32_t>>;  // ids in groups

namespace HelpDataManager {

std::vector<HelpBtnInfo> GetFirstBtnInfo();
std::vector<HelpBtnInfo> GetSecondBtnInfo(std::int32_t firstID);
int GetHelpUITemplate(std::int32_t secondBtnID);  // the page that shows the entry; 0: none
HelpContent GetHelpContent(std::int32_t secondBtnID);
// Localised, and for players with touch controls the text whose id ends with "_Fingers", if there is one. Empty without
// a row.
std::string GetHelpExplainInfo(std::string_view explainID);

}  // namespace HelpDataManager
