#pragma once

#include <string>
#include <string_view>

struct StdItem;

// Where each kind of picture, model and sound lies among the assets. Tables and servers give short names:
//
//   ResourceSubsystem::LoadResourceAsyn<engine::Texture>(GamePathHelper::GetIconPath(row->icon), …);
namespace GamePathHelper {

// One folder: `name` takes the place of each "{0}".
struct Place {
  std::string_view pattern;
  std::string operator()(std::string_view name) const;
};

// Battles.
inline constexpr Place GetBattleIcon{"GUI/BattleBuffer/{0}"}, GetBattleTitleIcon{"GUI/BattleBuffer/title/{0}"},
    GetBattleKillEffect{"GUI/BattleKillEffect/{0}"}, GetBattleMethod{"GUI/BattleMethod/{0}"},
    GetMipMap{"GUI/BattleMipMap/{0}"},  // minimaps
    GetBattlePve{"GUI/BattlePve/{0}"}, GetBattleRace{"GUI/BattleRace/{0}"}, GetSceneScaleMapByName{"GUI/Scene/{0}"},
    GetLoadingSceneMinMap{"GUI/Textures/LoadingMap/{0}"}, GetLogoPath{"Loading/{0}"};

// Icons.
inline constexpr Place GetIconPath{"GUI/Icons/{0}"}, GetBluePrintIconPath = GetIconPath,
    GetFactoryItemIcon{"GUI/Icons/VehicleFactory/{0}"}, GetShopPreviewPath{"GUI/Icons/ShopPreview/{0}"},
    GetCountryFlagIcon{"GUI/Icons/BigFlag/{0}"}, GetMilitaryIcon{"GUI/Icons/Militaryrank/{0}"},
    GetMilitaryOnThewallIcon{"GUI/Icons/Militaryrank/onthewall/{0}"},
    GetHeadFrameNameTextureBgPath{"GUI/Icons/Militaryrank/Picture frame/{0}"},
    GetBlueDiamondIcon{"GUI/Icons/BlueDiamondIcon/{0}"}, GetChallengeIconPath{"GUI/Icons/ChallengeIcon/{0}"},
    GetBufferIcon{"GUI/Icons/BuffIcon/{0}"}, GetWelfareTexPath{"GUI/Icons/Welfare/{0}"},
    GetMemberPath{"GUI/Icons/MemberIcon/{0}"}, GetHeadNameTextureBgPath = GetMemberPath,
    GetKillEffectTextureBgPath = GetMemberPath, GetBackGroundBigTextureBgPath{"GUI/Icons/MemberIcon/BackGroundBig/{0}"},
    GetBackGroundSmallTextureBgPath{"GUI/Icons/MemberIcon/BackGroundSamll/{0}"};

// Icons of skills, by who has them.
inline constexpr Place GetSkillRaziIcon{"GUI/Icons/Skill/razi/{0}"},
    GetSkillHelicopterIcon{"GUI/Icons/Skill/helicopter/{0}"}, GetSkillArmorIcon{"GUI/Icons/Skill/armor/{0}"},
    GetSkillRocketIcon{"GUI/Icons/Skill/rocket/{0}"}, GetSkillNoTypeIcon{"GUI/Icons/Skill/currency/{0}"},
    GetSkillRandomIcon{"GUI/Icons/Skill/weapon/{0}"};

// Large pictures.
inline constexpr Place GetVehicleTexturePath{"GUI/Textures/{0}"},
    GetActivityTexturePath{"GUI/Textures/ActivityBg/{0}"}, GetFlashGiftTexturePath{"GUI/Textures/FlashGift/{0}"},
    GetPveBgTexturePath{"GUI/Textures/pvebg/{0}"}, GetTitleNameTextureBgPath{"GUI/Textures/title/{0}"},
    GetClimbTowerBackGroundIcon{"GUI/Textures/TowerOfChallenge/{0}"},
    GetRichManTexturePath{"GUI/Textures/RichManTextures/{0}"};

// Vehicles and what is on them.
inline constexpr Place GetVehiclePath{"Vehicles/Vehicles/{0}/{0}"}, GetMascotPath{"Vehicles/Mascot/{0}/{0}"},
    GetWeaponPath{"Vehicles/Weapons/{0}/{0}"}, GetDecalPath{"GUI/Decal/{0}"}, GetDecalEquipPath{"GUI/Decal/{0}_equip"},
    GetDecalMainPath{"GUI/Decal/Weapons/{0}_d"}, GetDecalBumpMapPath{"GUI/Decal/Weapons/{0}_n"},
    GetDepotMaterialTexturePath{"Depots/{0}"};

// Effects and sounds.
inline constexpr Place GetParticlesPath{"Particles/{0}"}, GetUIParticlesPath{"Particles/Particles_UI/{0}"};
std::string GetSoundPath(std::string_view SoundPath);  // a name may hold its folder already

std::string GetBigVipIcon(std::string_view lv);
std::string GetStdItemIconPath(const StdItem* stdItem);

}  // namespace GamePathHelper
