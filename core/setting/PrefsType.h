#pragma once

#include <string_view>

// Keys of stored settings that several features share. A key that only one feature uses is defined there.
inline constexpr std::string_view PrefsType_LastServerId = "PrefsType_LastServerId",  // text: the server last entered
    PrefsType_Notice = "PrefsType_Notice",                                      // text: the login notice last shown
    PrefType_Start_Hidden_Texture_Name = "PrefType_Start_Hidden_Texture_Name",  // text: the loading screens' picture
    PrefsTyp_First_Open_LegionMemberUI = "PrefsTyp_First_Open_LegionMemberUI",  // bool
    PrefsTyp_SelectVehicleID = "PrefsTyp_SelectVehicleID",                      // int: the garage vehicle last selected
    PrefsType_ServerIP = "PrefsType_ServerIP",                      // text: addresses of the launcher service
    PrefsType_Skip_FuncGuide = "PrefsType_Skip_FuncGuide",          // bool
    PrefsType_TreasureShowAni = "PrefsType_TreasureShowAni",        // int
    PrefsType_SYSTEMLANGUAGE_KEY = "PrefsType_SYSTEMLANGUAGE_KEY";  // int: the chosen language
