#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Content of the help: topics (StdHelpFirstBtn), their entries (StdHelpSecondBtn) and the content of an entry
// (StdContentInfo, StdHelpExplain, StdHelpClientMap). Invalid references in a row are left out.
struct HelpBtnInfo {
  std::int32_t BtnID = 0;
  std::string BtnLabel;  // localised
};
using HelpContent = std::vector<std::vector<std::int32_t>>;  // ids in groups

namespace HelpDataManager {

std::vector<HelpBtnInfo> GetFirstBtnInfo();
std::vector<HelpBtnInfo> GetSecondBtnInfo(std::int32_t firstID);
int GetHelpUITemplate(std::int32_t secondBtnID);  // the page that shows the entry; 0: none
HelpContent GetHelpContent(std::int32_t secondBtnID);
std::string GetHelpExplainInfo(std::string_view explainID);  // localised; empty without a row

}  // namespace HelpDataManager
