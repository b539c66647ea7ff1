#pragma once

#include <cstdint>

// Names for rows that code refers to: GetMetaData<StdOther>(OtherRow::MonthCardRenewal).

// StdOther: constants. The comments of data/tables/StdOther*.tsv say what each column means.
struct OtherRow {
  enum : std::int32_t {
    EquipQualities = 2,
    PhrasePause = 8,  // between two phrases in battle
    UsherLines = 9,
    FingerBattles = 10,
    TankStrengths = 11,
    HelicopterStrengths = 12,
    ArmouredCarStrengths = 13,
    WorldChatPause = 15,
    CountryChatPause = 16,
    GuildFoundingPrice = 17,
    GuildRenamePrice = 18,
    ResearchLevelExp = 23,
    LeaseOrderLimit = 24,
    LeaseOrderPrice = 26,
    TargetFuel = 27,
    TargetShotsPerBoard = 28,
    BoxLogLines = 29,
    TargetShotsAtOnce = 30,
    TargetLogLines = 31,
    MonthCardRenewal = 32,
    AdvisedBattles = 34,
    TutorialEnemyPause = 35,
    PeakVehicleWindow = 37,
    FewBoxesLeft = 38,
    BattleRulesShown = 39,
    FirstPayment = 40,
    UsherVehicle = 41,
    HitGrades = 44,
    KillGrades = 45,
    DamageGrades = 46,
    DistanceGrades = 47,
    EventBubbleTimes = 48,
    GuildCollectionItem = 50,
    Pennant = 51,
    CampPrize = 52,
    ServerOrder = 56,
    PageantItems = 57,
    TreasureTenPrice = 59,  // for other games; ours reads StdSnatchTreasurecurrency
    PageantItemsAtOnce = 60,
    GuildSkillsLevel = 61,
    RaceGravity = 64,
    MedalEvent = 66,
    PhoneMakerSwitch = 67,
    VersionLock = 70,
    TowerReturnPrice = 72,
    LadderCredit = 75,
    PaintLookPrice = 76,
    BoardGameDie = 77,
    FreeRaises = 78,
    ResearchRank = 79,
    CapsuleTicket = 80,
    BoardGameDiceAtOnce = 81,
    TitleLookPrice = 85,
    CareerFewestBattles = 86,
    BlueprintDraw = 87,
    BlueprintTenDraws = 88,
    ArtilleryStrengths = 93,
    GuildWarWait = 94,
    CommandRoomLevelsAtOnce = 97,
    ContestValueTitle = 98,
    CommandRoomDraw = 99,
    CommandRoomTenDraws = 100,
    StrategyPages = 101,
    StrategyResetPrice = 102,
    StrategyPagePrice = 103,
    TitleKinds = 125,
    FirstPaymentVehicles = 140,
    AutomaticReconnect = 666
  };
};

// StdRank: leaderboards.
struct BoardId {
  enum : std::uint32_t {
    Ladder = 1,  // both ladders, until the game shows them separately
    WinRate = 3,
    BestOfBattle = 5,
    Guilds = 7,
    WeekExp = 8,
    MilitaryRanks = 9,
    Races = 19,  // one list for each course
    TeamLadder = 20,
    SingleLadder = 21,
    Tower = 22,
    BoardGame = 23,
    WarWeek = 24,  // players in the guild war
    WarMonth = 25,
    GuildWarWeek = 26,
    GuildWarMonth = 27,
    Melee = 36,
    CampWar = 106,
    Pageant = 107,
    GuildCollection = 207,
    Collectors = 208  // members in the guilds' collection; has no row, since only their guild sees it
  };
};

// Shops that sell draws: StdShopRank::shopid, StdShopLotteryDrop::shopID.
struct DrawShopId {
  enum : std::uint32_t {
    Supplies = 2001,
    Materials = 2002,
    Members = 2003,
    Blueprints = 2004,
    CommandRoom = 2005,
    Paints = 2008
  };
};

// Events: the ids in data/server/activities.tsv.
struct EventId {
  enum : std::uint32_t {
    ChatClosed = 1025,  // while it runs, players can't chat
    RenamingClosed = 1026,
    FirstPaymentReset = 1900,
    SupplyBoxes = 2102,
    Capsules = 2103,
    LuckyDraw = 2104,
    HalfMonth = 2201,
    Pageant = 2202,
    BoardGame = 2203,
    Ranking = 2204,
    Carnival = 2206,
    VehicleWeek = 2304,
    NewYear = 2501,
    FirstWeek = 2601,
    Veterans = 2602,
    GiftOfChoice = 2701,
    RechargeEvent = 2702
  };
};
