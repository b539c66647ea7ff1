#pragma once

#include <cstdint>
#include <string_view>

// Features that the table StdFunctionSwitch shows and opens by the server's version. A feature without a row is open.
// Nothing in the game uses this.
namespace FunctionSwitchManager {

// Ids of that table.
enum class EfunctionIdEnum : std::int32_t {
  ID_Type_None,
  ID_Type_WarZone,
  ID_Type_VehicleDetails,
  ID_Type_Development,
  ID_Type_WardRoom,
  ID_Type_Skill,
  ID_Type_Coating,
  ID_Type_WareHouse,
  ID_Type_Legion,
  ID_Type_Friend,
  ID_Type_Rank,
  ID_Type_Help,
  ID_Type_Setting,
  ID_Type_Main_DataEntrance,
  ID_Type_Main_Medals,
  ID_Type_Main_Banknote,
  ID_Type_Main_Gold,
  ID_Type_Main_Shop,
  ID_Type_Signin,
  ID_Type_SevenDay_Activity,
  ID_Type_Excity_Draw,
  ID_Type_Notice,
  ID_Type_Main_Activity,
  ID_Type_Main_Assemble,
  ID_Type_Main_Chat,
};

bool IsShowFunction(EfunctionIdEnum id);
bool IsOpenFunction(EfunctionIdEnum id);  // only what is shown can be open

// The server's version against another: -1 older, 1 newer, 0 equal or not comparable ("1.10" and "1.3.0").
int CheckServerVersion(std::string_view version);

}  // namespace FunctionSwitchManager
