/*
 * Turns the short names of pictures, models, effects and sounds into asset paths. Most entries are
 * constant objects that hold a pattern and are called like functions, so code can also pass them
 * on or choose between them, as GetStdItemIconPath does. The few real functions are for paths that
 * depend on more than one pattern.
 */
#pragma once

#include <string>
#include <string_view>

// Only a pointer to it is used here, so the header needs no definition.
struct StdItem;

// Paths of pictures, models and sounds among the assets. Tables and servers use short names:
//
//   ResourceSubsystem::LoadResourceAsyn<engine::Texture>(GamePathHelper::GetIconPath(row->icon), …);
namespace GamePathHelper {

// One folder: `name` takes the place of each "{0}".
struct Place {
  // A view, not a copy: the text must outlive the object, as the string literals below do.
  std::string_view pattern;
  std::string operator()(std::string_view name) const;
};

// Battles.
inline constexpr Place GetBattleIcon{"GUI/BattleBuffer/{0}"};
inline constexpr Place GetBattleTitleIcon{"GUI/BattleBuffer/title/{0}"};
inline constexpr Place GetBattleKillEffect{"GUI/BattleKillEffect/{0}"};
inline constexpr Place GetBattleMethod{"GUI/BattleMethod/{0}"};
inline constexpr Place GetMipMap{"GUI/BattleMipMap/{0}"};  // minimaps
inline constexpr Place GetBattlePve{"GUI/BattlePve/{0}"};
inline constexpr Place GetBattleRace{"GUI/BattleRace/{0}"};
inline constexpr Place GetSceneScaleMapByName{"GUI/Scene/{0}"};
inline constexpr Place GetLoadingSceneMinMap{"GUI/Textures/LoadingMap/{0}"};
inline constexpr Place GetLogoPath{"Loading/{0}"};

// Icons.
inline constexpr Place GetIconPath{"GUI/Icons/{0}"};
// A copy of the other constant: if the pattern of GetIconPath changes, this one follows.
inline constexpr Place GetBluePrintIconPath = GetIconPath;
inline constexpr Place GetFactoryItemIcon{"GUI/Icons/VehicleFactory/{0}"};
inline constexpr Place GetShopPreviewPath{"GUI/Icons/ShopPreview/{0}"};
inline constexpr Place GetCountryFlagIcon{"GUI/Icons/BigFlag/{0}"};
inline constexpr Place GetMilitaryIcon{"GUI/Icons/Militaryrank/{0}"};
inline constexpr Place GetMilitaryOnThewallIcon{"GUI/Icons/Militaryrank/onthewall/{0}"};
// The space belongs to the folder's name and must stay in the path.
inline constexpr Place GetHeadFrameNameTextureBgPath{"GUI/Icons/Militaryrank/Picture frame/{0}"};
inline constexpr Place GetBlueDiamondIcon{"GUI/Icons/BlueDiamondIcon/{0}"};
inline constexpr Place GetChallengeIconPath{"GUI/Icons/ChallengeIcon/{0}"};
inline constexpr Place GetBufferIcon{"GUI/Icons/BuffIcon/{0}"};
inline constexpr Place GetWelfareTexPath{"GUI/Icons/Welfare/{0}"};
inline constexpr Place GetMemberPath{"GUI/Icons/MemberIcon/{0}"};
// This and the next one share the folder of GetMemberPath, so equal names give the same picture.
inline constexpr Place GetHeadNameTextureBgPath = GetMemberPath;
inline constexpr Place GetKillEffectTextureBgPath = GetMemberPath;
inline constexpr Place GetBackGroundBigTextureBgPath{"GUI/Icons/MemberIcon/BackGroundBig/{0}"};
inline constexpr Place GetBackGroundSmallTextureBgPath{"GUI/Icons/MemberIcon/BackGroundSamll/{0}"};

// Icons of skills, by their owner.
inline constexpr Place GetSkillRaziIcon{"GUI/Icons/Skill/razi/{0}"};
inline constexpr Place GetSkillHelicopterIcon{"GUI/Icons/Skill/helicopter/{0}"};
inline constexpr Place GetSkillArmorIcon{"GUI/Icons/Skill/armor/{0}"};
inline constexpr Place GetSkillRocketIcon{"GUI/Icons/Skill/rocket/{0}"};
inline constexpr Place GetSkillNoTypeIcon{"GUI/Icons/Skill/currency/{0}"};
inline constexpr Place GetSkillRandomIcon{"GUI/Icons/Skill/weapon/{0}"};

// Large pictures.
inline constexpr Place GetVehicleTexturePath{"GUI/Textures/{0}"};
inline constexpr Place GetActivityTexturePath{"GUI/Textures/ActivityBg/{0}"};
inline constexpr Place GetFlashGiftTexturePath{"GUI/Textures/FlashGift/{0}"};
inline constexpr Place GetPveBgTexturePath{"GUI/Textures/pvebg/{0}"};
inline constexpr Place GetTitleNameTextureBgPath{"GUI/Textures/title/{0}"};
inline constexpr Place GetClimbTowerBackGroundIcon{"GUI/Textures/TowerOfChallenge/{0}"};
inline constexpr Place GetRichManTexturePath{"GUI/Textures/RichManTextures/{0}"};

// Vehicles and what is on them.
inline constexpr Place GetVehiclePath{"Vehicles/Vehicles/{0}/{0}"};
// The name is both folder and file: "cat" gives "Vehicles/Mascot/cat/cat".
inline constexpr Place GetMascotPath{"Vehicles/Mascot/{0}/{0}"};
inline constexpr Place GetWeaponPath{"Vehicles/Weapons/{0}/{0}"};
inline constexpr Place GetDecalPath{"GUI/Decal/{0}"};
// The ending keeps it apart from the picture of GetDecalPath: "star" gives "GUI/Decal/star" there
// and "GUI/Decal/star_equip" here.
inline constexpr Place GetDecalEquipPath{"GUI/Decal/{0}_equip"};
inline constexpr Place GetDecalMainPath{"GUI/Decal/Weapons/{0}_d"};
// Differs from GetDecalMainPath only in its ending, so one name finds both textures of a decal:
// "star" gives "star_d" there and "star_n" here.
inline constexpr Place GetDecalBumpMapPath{"GUI/Decal/Weapons/{0}_n"};
inline constexpr Place GetDepotMaterialTexturePath{"Depots/{0}"};

// Effects and sounds.
inline constexpr Place GetParticlesPath{"Particles/{0}"};
// ResourceSubsystem.cpp fills this pattern with an empty name to get the folder, so "{0}" has to
// stay at its end.
inline constexpr Place GetUIParticlesPath{"Particles/Particles_UI/{0}"};
// "Click" gives "Sounds/Click". A name with "Sounds/" anywhere in it is returned unchanged, and so
// is an empty one.
std::string GetSoundPath(std::string_view SoundPath);  // a name may hold its folder already

// Items that turn into a commander take their picture from GetMemberPath, others from GetIconPath.
// The result is empty for null and for an item without an icon name.
std::string GetStdItemIconPath(const StdItem* stdItem);

// ---- Nothing in the game calls what follows.
std::string GetBigVipIcon(std::string_view lv);

}  // namespace GamePathHelper
