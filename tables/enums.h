/*
 * Names the numbers that table rows and battles use for kinds, modes and steps, so that code can
 * compare a field with a name. The enums are scoped, so a table's number needs an explicit cast,
 * and the cast doesn't check that the number has a name. Values are written out because data
 * outside the code depends on them: renumbering would give existing rows another meaning. Some
 * enums share numbers on purpose, such as part paints with equipment, but similar names in two
 * enums don't promise equal values.
 */
#pragma once

#include <cstdint>

// Meanings of numbers in the tables.

// Lists that show a property: bits of StdPropShow.ShowType.
enum class PropertyShowInUI : std::int32_t {
  // Rows may combine these: a ShowType of 6 is 2 + 4, so it has both SHOW_VEHICLEDETAIL and
  // SHOW_EQUIP. Test with a bitwise and, not with equality; another list would need the next free
  // bit, 16.
  SHOW_NULL = 0,
  SHOW_MAIN = 1,
  SHOW_VEHICLEDETAIL = 2,
  SHOW_EQUIP = 4,
  SHOW_Paint = 8
};

// StdBullet.type.
enum class EBattleBulletType : std::int32_t {
  BT_NoneBullet = 0,
  BT_CannonBullet = 1,
  BT_TargetRocketBullet = 2,
  BT_ArtilleryBullet = 3,
  BT_MineBullet = 4,
  BT_AirDropSupply = 5,
  BT_MineDetectionBullet = 6,
  BT_DisturbBullet = 7,
  BT_DisturbBullet1 = 8,
  BT_RaceHitBox = 9,
  BT_RaceAtkBox = 10,
  BT_RaceTargetRocketBullet = 11,
  BT_RaceMineBullet = 12,
  BT_CapturedSupply = 13,
  BT_GasBomb = 14,
  BT_CapturedSupplyAll = 15,
  // 16 to 19 have no name, so a loop over the numbers up to BT_MAX also meets values that are no
  // type.
  BT_AirforceSkillBullet = 20,
  BT_RocketSkillBullet = 21,
  BT_AirforceBoxSkillBullet = 22,
  BT_DetectionSkillBullet = 23,
  BT_UAVSkillBullet = 24,
  BT_DropBox = 25,
  // One above the highest type: an array indexed by type needs this many entries, and a type added
  // at the end has to move it.
  BT_MAX = 26
};

// What StdTrap places.
enum class EBattleTrapType : std::int32_t {
  // Numbered apart from EBattleBulletType, even where the names agree: T_DisturbBullet is 2, but
  // BT_DisturbBullet is 7. A cast from one to the other would yield BT_TargetRocketBullet.
  T_None = 0,
  T_SmokeVeilArmor = 1,
  T_DisturbBullet = 2,
  T_RaceAtkBox = 3,
  T_BurnBullet = 4
};

// StdSkill.type of battle skills.
enum class EBattleSkillType : std::int32_t {
  ST_NoneSkill = 0,
  ST_CannonSkill = 1,
  ST_CannonCassetteSkill = 2,
  ST_TargetRocketCassetteSkill = 3,
  ST_TargetRocketSkill = 4,
  // 5 has no name, and neither has 8 further down, so the numbers can't serve as a dense index.
  ST_MineSkill = 6,
  ST_MineCassetteSkill = 7,
  ST_ArtilleryCassetteSkill = 9,
  ST_ArtillerySkill = 10,
  ST_EffectSkill = 11,
  ST_HERocketSkill = 12,
  ST_BurnMissileSkill = 13,
  ST_AirDropSupplySkill = 14,
  ST_GunnerySkill = 15,
  ST_GodShotSkill = 16,
  ST_TacticsRocketSkill = 17,
  ST_DetectionSkill = 18,
  ST_UAVSkill = 19,
  ST_AirForceEllipseEffectSkill = 20,
  ST_AirForceBoxEffectSkill = 21,
  ST_CommanderSkill = 22,
  ST_ThunderstormEllipseEffectSkill = 23,
  // The gap before this isn't all free: passive skills use 30 and 31 in the same field,
  // StdSkill.type. A new battle skill must avoid those, or the two enums could no longer be told
  // apart by number.
  ST_GroupSkill = 100,
  // Bounds the battle skills only. The passive type 999 lies above it, so check the range before
  // using a StdSkill.type as an index.
  ST_MAX = 101
};

// StdSkill.type of passive skills.
enum class EBattleSkillPassiveType : std::int32_t { Common = 30, ArmorFanYing = 31, ArmorWeiXiu = 999 };

// How a vehicle is obtained: StdVehicle.have_type.
enum class VehicleRDType : std::int32_t {
  NULL_Vehicle = 0,
  // 1 has no name here; a row with it matches none of these.
  Rank_Vehicle = 2,
  Gold_Vehicle = 3,
  Special_Vehicle = 4,
  Recion_Vehicle = 5,
  Remould_Vehicle = 6,
  LimitTime_LimitCount_Vehicle = 7
};

// StdFightparts.type.
enum class EVehicleBasePartType : std::int32_t { None = 0, Frame = 1, Engine = 2, Steering = 3, Viewer = 4 };

// StdCommandRoom.Model.
enum class ECommandRoomEquipMode : std::int32_t { EMode_None = 0, EMode_α = 1, EMode_β = 2, EMode_γ = 3 };

// StdSynthesis.Tapy.
enum class ESynthesisType : std::int32_t { E_Normal = 0, E_Vehicle = 1, E_Commander = 2 };

// StdMember.membertype.
enum class MEMBERTYPE : std::int32_t {
  // Starts at 1, so a zeroed field is no member type.
  V_Captain = 1,
  V_Gunner = 2,
  V_Mechanician = 3,
  V_FillingPerson = 4,
  V_Jixieshi = 5,
  V_Supplyer = 6
};

// StdMember.ship_type.
enum class MemberVehicleTypeEnum : std::int32_t {
  MemberVehicle_Razi = 1,
  MemberVehicle_Helicopter = 2,
  MemberVehicle_Vavova = 3,
  // 8 follows 3 because the numbers are those of EVehicleType, where Vehicle_Artillery is 8 too.
  // Keep the two in step.
  MemberVehicle_Artillery = 8
};

// StdShopSort.location.
enum class EShopShowType : std::int32_t {
  ShopUI = 1,
  VipUI = 2,
  RankUI = 3,
  CampUI = 4,
  RaceUI = 5,
  BattlePassUI = 6,
  ClimbTowerUI = 7,
  RichManUI = 8,
  GashaponUI = 9,
  CareerBattlePassUI = 10,
  SupplyShopUI = 11
};

// StdEquip.Type, StdEquipSlot.equip_weapontype.
enum class EVehicleEquipmentType : std::int32_t {
  Equipment_None = 0,
  Equipment_MainCannon = 1,
  Equipment_CassetteCannon = 2,
  Equipment_CassetteGun = 3,
  Equipment_Missile = 4,
  Equipment_Rocket = 5,
  Equipment_Mine = 6,
  // Armour takes 7 to 10 in the order front, left, right, back, which isn't the order around the
  // vehicle: adding 1 doesn't lead to the neighbouring side.
  Equipment_ArmorFront = 7,
  Equipment_ArmorLeft = 8,
  Equipment_ArmorRight = 9,
  Equipment_ArmorBack = 10,
  Equipment_Bullet = 11,
  Equipment_CassetteArtillery = 12,
  Equipment_Artillery = 13,
  Equipment_ExtraArmour = 100,
  Equipment_FireControlSystem = 900,
  Equipment_TrackTransducer = 901,
  // The four extra parts are consecutive, so part n is 1000 + n: the third is 1003.
  Equipment_ExtraPart1 = 1001,
  Equipment_ExtraPart2 = 1002,
  Equipment_ExtraPart3 = 1003,
  Equipment_ExtraPart4 = 1004
};

// StdPaint.type. Those from 101 on are for the part of type - 100.
enum class EPaintType : std::int32_t {
  Paint = 1,
  Flag = 2,
  Applique = 3,
  Mascot = 4,
  Theme = 5,
  // The bound of the kinds 1 to 5 only. The part paints below are all greater, so a test against
  // MAX separates the two groups but doesn't validate a type.
  MAX = 6,
  // 101 - 100 is 1, Equipment_MainCannon. A new part paint must keep this sum, since its number
  // says which part it belongs to.
  MainCannon = 101,
  CassetteCannon = 102,
  CassetteGun = 103,
  Missile = 104,
  Rocket = 105,
  Mine = 106,
  // 111 - 100 is 11, which is called Equipment_Bullet there. The numbers skipped before it, 107 to
  // 110, would be the four armour sides.
  Ammo = 111,
  CassetteArtillery = 112,
  Artillery = 113
};

// StdPaint.ReplaceType: a picture over the part's own look, a model of its own, or another surface below the colours.
enum class EPaint_Replace_Type : std::int32_t { ENormal = 0, EModel = 1, EBumpMap = 2 };

// Crosshairs: StdEquip.Star_type.
enum class ECollimatorType : std::int32_t {
  Collimator_None = 0,
  Collimator_HuoPao = 1,
  Collimator_JiPao = 2,
  Collimator_JiQiang = 3,
  Collimator_DaoDan = 4,
  Collimator_HuoJianDan = 5,
  Collimator_Mine = 6,
  // Not the number of the equipment: Equipment_Artillery is 13. A crosshair therefore can't be had
  // by casting an equipment type.
  Collimator_Artillery = 7,
  Collimator_Race_DaoDan = 8
};

// Functions that a rank unlocks: keys of StdFunctionOpen.
enum class FunctionType : std::int32_t {
  // The keys are sparse, for instance nothing from 42 to 50, and there is no bound at the end.
  // Look them up as keys rather than counting through them.
  None = 0,
  NormalBattle = 1,
  HighLadderBattle = 2,
  GoldStore = 3,
  MaterielLottery = 4,
  AchievementTask = 5,
  SignSystem = 6,
  VehicleInfo = 7,
  Storage = 8,
  Development = 9,
  BuyVehicleByGold = 10,
  ElementStore = 11,
  HighLadderStore = 12,
  DaliyTask = 13,
  CaptainAward = 14,
  Raisefunding = 15,
  Challenge = 16,
  Friend = 17,
  FirstRecharge = 18,
  MonthCard = 19,
  Fund = 20,
  ArmyGroup = 21,
  Team = 22,
  LifeLongCard68 = 23,
  LifeLongCard98 = 24,
  Lottery = 25,
  Turntable = 26,
  Skill = 27,
  MemberSystem = 28,
  VehicheFactory = 29,
  Activity = 30,
  Notice = 31,
  Chat = 32,
  Rank = 33,
  Day7Activity = 34,
  VIP = 35,
  Paint = 36,
  Mail = 37,
  Welfare = 38,
  RollNotice = 39,
  RechageBackground = 40,
  ActiveMaterial = 41,
  // A key of its own beside Chat, 32, so each of the two can have its own row and conditions.
  ChatSentMsg = 51,
  DailyGift = 54,
  MedalLottery = 55,
  LifeLongCard198 = 57,
  PVEScort = 58,
  MainLineTask = 59,
  BattleSelectEnter = 60,
  PVEDefendAthera = 61,
  Camp1 = 63,
  Camp2 = 64,
  LuckLottery = 66,
  BeforeBattle = 67,
  BattlePass = 68,
  ActiveTrain = 69,
  TaskChallenge = 71,
  Subscription = 72,
  Pageant = 74,
  Commander = 75,
  Treasure = 77,
  OneKeyRank = 78,
  OneKeyLevel = 79,
  MedalExchange = 80,
  HandBook = 81,
  HalfMonth = 82,
  GiftOfChoice = 84,
  ActivityRecharge = 85,
  ClimbTower = 86,
  VehicleRemould = 87,
  RichMan = 88,
  BluePrint = 89,
  CapsuleToyPrint = 90,
  VehicleTransform = 91,
  PVPDefend = 92,
  FreedomMode = 93,
  Career = 94,
  CareerWarMakes = 95,
  GiftPack = 96,
  ActivityRank = 97,
  CommandRoom = 98,
  SupplyShop = 99,
  StrategicPoint = 102,
  LegionWar = 103,
  SkillInherit = 104,
  TradeShop = 107,
  MemberClub = 108,
  ActivityVehicle = 118,
  // Not next to VehicleRemould, which is 87: the three can't be reached from one another by adding
  // the suffix.
  VehicleRemould1 = 121,
  VehicleRemould2 = 122,
  EndlessPattern = 123
};

// StdFunctionOpen.unlock_type.
enum class FunctionEntranceLockType : std::int32_t { Default = 0, Hide = 1, Disabled = 2 };

// StdFunctionOpen.play_type.
enum class FunctionUnlockAnimationType : std::int32_t { Normal = 0, Custom = 1 };

// Steps of the lobby's guide: keys of StdFunctionGuideStep, in their order.
enum class GuideStep : std::int32_t {
  Guide_Fun_Depot_Dialogue_CreateName_Finished = 201000,
  Guide_Fun_Depot_Dialogue_First_Vehicle_Info = 201001,
  Guide_Fun_Depot_Dialogue_First_Click_Battle = 201002,
  Guide_Fun_Depot_Mask_Button_First_Battle = 201003,
  // The order is that of the lines, not of the numbers: 209000 stands between 201003 and 201100.
  // Comparing two steps with < doesn't tell which comes first.
  Guide_Fun_Depot_Battle_Finished_1 = 209000,
  Guide_Fun_Depot_Dialogue_First_Battle_Finished = 201100,
  Guide_Fun_Depot_Dialogue_30 = 201101,
  Guide_Fun_Depot_Mask_Vehicle_UpLevel = 201102,
  Guide_Fun_Weapons_UpLevel_Dialogue = 204000,
  Guide_Fun_Weapons_UpLevel_Mask_Button_One = 204001,
  Guide_Fun_Weapons_UpLevel_Mask_Open_UpLevel = 204002,
  Guide_Fun_Weapons_UpLevel_Dialogue_00 = 204003,
  Guide_Fun_Weapons_UpLevel_Mask_Button_Replace = 204004,
  Guide_Fun_Weapons_Replace_Mask_Button_Replace = 204005,
  Guide_Fun_Weapons_Replace_Mask_Replace_Finished = 204006,
  Guide_Fun_Weapons_Replace_Dialogue_Replace_Finished = 204007,
  Guide_Fun_Weapons_UpLevel_Mask_Button_UpLevel = 204008,
  Guide_Fun_Weapons_UpLevel_Mask_Button_UpLevel_1 = 204009,
  Guide_Fun_Weapons_UpLevel_Mask_Button_UpLevel_2 = 204010,
  Guide_Fun_Weapons_UpLevel_Dialogue_UpLevel_Finished = 204011,
  Guide_Fun_Weapons_UpLevel_Mask_Back_Depot = 204012,
  // Stands well before Guide_Fun_Depot_Mask_Button_Two_Battle, so the number words in the names
  // don't give the order either.
  Guide_Fun_Depot_Mask_Button_Three_Battle = 201200,
  Guide_Fun_Depot_Battle_Finished_2 = 209100,
  Guide_Fun_Depot_Mask_30 = 201300,
  Guide_Fun_Depot_Mask_RAD = 201301,
  Guide_Fun_RD_Dialogue_01 = 202000,
  Guide_Fun_RD_Dialogue_02 = 202001,
  Guide_Fun_RD_Mask_Button_VehicleDetails = 202002,
  Guide_Fun_VD_Mask_OpenUI = 203000,
  Guide_Fun_VD_Dialogue_Details = 203001,
  Guide_Fun_VD_Mask_Details_01 = 203002,
  Guide_Fun_VD_Dialogue_Details_01 = 203003,
  Guide_Fun_VD_Mask_Details_02 = 203004,
  Guide_Fun_VD_Dialogue_Details_02 = 203005,
  Guide_Fun_VD_Mask_Details_03 = 203006,
  Guide_Fun_VD_Dialogue_Details_03 = 203007,
  Guide_Fun_VD_Mask_Details = 203008,
  Guide_Fun_RD_Dialogue_11 = 202100,
  Guide_Fun_RD_Mask_Button_Vavova = 202101,
  Guide_Fun_RD_Mask_Button_RD_Vehicle = 202102,
  Guide_Fun_RD_Mask_Button_Lock = 202103,
  Guide_Fun_AD_Mask_OpenUI = 204100,
  Guide_Fun_AD_Dialogue_00 = 204101,
  Guide_Fun_AD_Mask_Button_Select_Sub_01 = 204102,
  Guide_Fun_AD_Mask_Button_RD_Sub_01 = 204103,
  Guide_Fun_AD_Mask_Button_Select_Sub_02 = 204104,
  Guide_Fun_AD_Mask_Button_RD_Sub_02 = 204105,
  Guide_Fun_AD_Mask_Button_Select_Sub_03 = 204106,
  Guide_Fun_AD_Mask_Button_RD_Sub_03 = 204107,
  Guide_Fun_AD_Mask_Button_Select_Sub_04 = 204108,
  Guide_Fun_AD_Mask_Button_RD_Sub_04 = 204109,
  Guide_Fun_AD_Mask_Button_RD_00 = 204110,
  Guide_Fun_AD_Mask_Button_RD_01 = 204111,
  // Interrupts a run of numbers: 204111 comes before it and 204112 after it. Adding 1 to a step
  // therefore doesn't always give the next.
  Guide_Fun_AD_RD_Finished_1 = 209200,
  Guide_Fun_AD_Mask_Button_RD_02 = 204112,
  Guide_Fun_AD_Dialogue_RD_Finished = 204113,
  Guide_Fun_AD_Mask_Two = 204114,
  Guide_Fun_AD_Dialogue_UnLock_Weapons = 204115,
  Guide_Fun_AD_Dialogue_Battle_Des = 204116,
  Guide_Fun_AD_Mask_Back_Depot = 204117,
  Guide_Fun_Depot_Mask_AD_Back = 201400,
  Guide_Fun_Depot_Dialogue_AD_Back = 201401,
  Guide_Fun_Depot_Mask_Button_Two_Battle = 201402,
  Guide_Fun_Depot_Battle_Finished_3 = 209300,
  Guide_Fun_Depot_Mask_Battle_Back_Depot_50 = 201500,
  Guide_Fun_Depot_Dialogue_Battle_Back_Depot_50 = 201501,
  // The last step, though not the greatest number: 209300 stands above it. Don't use it as an
  // upper bound.
  Guide_Fun_Depot_Guide_End = 201502,
};

// What a column of a ranking shows: StdRank.label1_data1 and on.
enum class ERankDataType : std::int32_t {
  // The numbers run from 1 to 44 without a gap, and 0 names no column. A ranking's own row picks
  // among them, so their order here isn't that of the columns on screen.
  Rank = 1,
  PlayerName = 2,
  Level = 3,
  Country = 4,
  DanRrading = 5,
  HighLadderScore = 6,
  FightTotalNum = 7,
  NormalModeNum = 8,
  HighLadderNum = 9,
  TotalWinRate = 10,
  NormalModeWinRate = 11,
  HighLadderWinRate = 12,
  BeGoodAtVehicle = 13,
  KillNum = 14,
  HighestDamage = 15,
  BestTotalNum = 16,
  HighLadderBest = 17,
  RaziBest = 18,
  VavovaBest = 19,
  HelicopterBest = 20,
  RaiseSum = 21,
  FleetName = 22,
  Reward = 23,
  FleetLevel = 24,
  FleetPersonNum = 25,
  ActiveValue = 26,
  IndividualTotalScore = 27,
  IndividualSportsScore = 28,
  WinTotalCount = 29,
  FaileTotalCount = 30,
  BeKillTotalCout = 31,
  HitRate = 32,
  AvgKill = 33,
  AvgDamage = 34,
  VipLv = 35,
  FleetMasterName = 36,
  FleetMasterFlag = 37,
  FleetIntegral = 38,
  SearchNum = 39,
  Camp = 40,
  CampIntegral = 41,
  RaceTime = 42,
  UseVehicle = 43,
  ClimbTowerNumber = 44
};

// What the lobby matches players for: StdTeamMode.battle_mode. The rule set of a battle is an EBattleMode.
enum class EMatchMode : std::int32_t {
  // Don't cast to EBattleMode: EMatchModeTestDrive is 3, but EBattleModeTestDrive is 5, and 3
  // there is EBattleModeKillCount. A few agree, such as 1, 9 and 15, which can hide the mistake in
  // a quick test.
  EMatchModeNormal = 1,
  EMatchModeLadder = 2,
  EMatchModeTestDrive = 3,
  EMatchModePVEEscort = 4,
  EMatchModePVEDefend = 5,
  EMatchModeRace = 6,
  EMatchModeClimbingTower = 7,
  EMatchModeCustom = 8,
  EMatchModeNormalScuffle = 9,
  EMatchModePVPDefend = 10,
  EMatchModeLegionWar = 11,
  EMatchModeLegionWar2 = 12,
  EMatchModeLegionBoss = 13,
  EMatchModeNormalAI = 14,
  EMatchModeInfinite = 15
};

// The rules of a battle, the same for its server and clients.
enum class EBattleMode : std::int32_t {
  // Both sides of a battle must agree on these numbers: changed on one side alone, the same number
  // would select different rules.
  EBattleModeNone = 0,
  EBattleModeNormal = 1,
  EBattleModeCenterFlag = 2,
  EBattleModeKillCount = 3,
  EBattleModeMultiFlag = 4,
  EBattleModeTestDrive = 5,
  EBattleModePVEEscort = 6,
  EBattleModePVEDefendAthena = 7,
  EBattleModeRacingRazi = 8,
  EBattleModeNormalScuffle = 9,
  EBattleModeClimbingTower = 10,
  EBattleModePVPDefendAthena = 11,
  EBattleModeArmyBattle = 12,
  EBattleModeArmyBattleGame = 13,
  EBattleModeArmyBoss = 14,
  EBattleModeInfinite = 15,
  // These two stand apart from the run that ends at 15, so an array over all modes would be mostly
  // empty.
  EBattleModeRunMap = 100,
  EBattleModeGuide = 101
};

// StdVehicle.type.
enum class EVehicleType : std::int32_t {
  // Negative because 0 is taken by Vehicle_Depot. A zeroed field thus reads as Vehicle_Depot, and
  // "no vehicle" has to be set and tested explicitly.
  Vehicle_None = -1,
  Vehicle_Depot = 0,
  Vehicle_Razi = 1,
  Vehicle_Helicopter = 2,
  Vehicle_Vavova = 3,
  Vehicle_GunTurret = 4,
  Vehicle_MachineGunTurret = 5,
  Vehicle_Roadblock = 6,
  Vehicle_EscortCar = 7,
  Vehicle_Artillery = 8,
  Vehicle_Blockhouse = 9  // 1: tank, 3: armoured car
};

// StdTeamMode.difficulty.
enum class PVEDifficultType : std::int32_t { Diff_Easy = 1, Diff_Normal = 2, Diff_Difficult = 3 };

// Score bands of a team, each named by the sum of its bounds.
enum class TeamVehicleScoreType : std::int32_t {
  ID_NullScore = 0,
  // 60 + 73 = 133. Different bounds can have the same sum: a band from 59 to 100 would be 159, the
  // number of ID_73A86, so check a new one against the others.
  ID_60A73 = 133,
  ID_73A86 = 159,
  ID_86A100 = 186,
  // Spans the two bands above, 73 to 86 and 86 to 100, so a score can belong to more than one. Its
  // 173 lies between their sums: the numbers don't rank the bands.
  ID_73A100 = 173
};
