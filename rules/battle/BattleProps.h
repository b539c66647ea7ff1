#pragma once

#include <array>
#include <cstdint>

// The properties of vehicles and weapons. Sheets, skills, crew, paints and the records of battles name them by these
// numbers: `182:48000` in StdFightProp is a turret that turns by 48 degrees a second.
//
// StdPropShow says which of them players see, and in which unit. A new one also needs a line in the table that gives it
// to the game: battle/vehicle/VehicleData.cpp for vehicles, WeaponValues.cpp for weapons.

// Unless another unit is given, values are thousandths: of metres, degrees or seconds; speeds are per second, and
// accelerations per second and second. "Air": if the other vehicle is a helicopter.
struct VehicleProp {
  enum : std::uint32_t {
    HitPoints = 1,    // whole points
    FrontArmour = 3,  // hundredths of millimetres, as the other two
    SideArmour = 4,
    RearArmour = 5,

    Speed = 6,
    Acceleration = 7,
    Braking = 16,
    BackwardSpeed = 206,
    SpeedInTurns = 207,  // top speed while it turns
    BrakingInTurns = 208,
    SpeedInManualTurns = 210,  // the same while the player steers by hand
    BrakingInManualTurns = 211,
    TurningSpeed = 8,
    TurningAcceleration = 9,
    TurningBraking = 12,
    SidewaysSpeed = 13,  // helicopters
    SidewaysAcceleration = 14,
    SidewaysBraking = 15,

    Sight = 10,
    AirSight = 11,
    MineSight = 28,
    Detection = 17,  // how far it sees enemies that its team has found
    AirDetection = 18,
    Camouflage = 170,  // by how much closer others must come to see it
    AirCamouflage = 169,
    Piercing = 2030,  // by how much it reduces the camouflage of others
    AirPiercing = 2031,
    FireLightTime = 171,  // for how long a shot reveals it

    TurretSpeed = 182,
    GunElevationSpeed = 528,  // up and down

    // Slopes, in thousandths of their sine; what they change, in ten-thousandths of the speed.
    SteepestSlope = 344,  // it slides on steeper ones
    GentlestSlope = 345,  // the first that has an effect
    UphillGain = 346,
    UphillLoss = 347,
    DownhillGain = 348,
    DownhillLoss = 349,

    Mass = 398,           // whole numbers; only compared with each other
    PushPower = 399,      // added to mass × speed when vehicles push each other
    ChasedVehicle = 483,  // number of a vehicle in the battle; its own number: any direction
    ChaseSpeedUp = 484    // ten-thousandths, while it drives towards that vehicle
  };
};

// Properties of weapons. Each type of weapon has its own number for the same property, so that a skill can improve
// missiles only. A new type needs a column here, and a place in `kWeaponTypes` (WeaponValues.cpp).
// Thousandths of metres, degrees or seconds, unless another unit is given; 0: the type has no such property.
struct WeaponProp {
  //                       cannon, autocannon, machine gun, missile, rocket, mine, rocket artillery, howitzer
  using Ids = std::array<std::uint32_t, 8>;

  static constexpr Ids Damage{501, 601, 701, 801, 901, 1001, 1401, 1501};  // hit points
  static constexpr Ids ShellSpeed{502, 602, 702, 802, 902, 0, 1402, 1502};
  static constexpr Ids Magazine{504, 604, 704, 804, 904, 1004, 1404, 1504};  // shells
  static constexpr Ids ShotInterval{503, 603, 703, 803, 903, 1002, 1403, 1503};
  static constexpr Ids ReloadTime{506, 606, 705, 806, 906, 1005, 1406, 1506};  // of a whole magazine
  static constexpr Ids ShortestRange{518, 618, 718, 821, 919, 0, 1419, 1519};
  static constexpr Ids Range{517, 617, 717, 820, 918, 0, 1418, 1518};
  static constexpr Ids TriggerRadius{0, 0, 0, 0, 0, 1008, 0, 0};
  static constexpr Ids BlastRadius{0, 0, 0, 0, 0, 1008, 1407, 1507};
  static constexpr Ids BlastCircles{0, 0, 0, 0, 0, 0, 0, 1522};

  // How far the gun can be raised and lowered, and turned to each side.
  static constexpr Ids HighestElevation{525, 625, 725, 828, 926, 1025, 1432, 1533};
  static constexpr Ids LowestElevation{526, 626, 726, 829, 927, 1026, 1433, 1534};
  static constexpr Ids TurningRange{527, 627, 727, 830, 928, 0, 1434, 1535};

  // The circle in which shots land: how much of it they use, its smallest size, what driving, turning and firing add,
  // and how fast it changes.
  static constexpr Ids Scatter{519, 619, 719, 822, 920, 0, 1421, 1521};
  static constexpr Ids SmallestCircle{520, 620, 720, 823, 921, 0, 1427, 1528};
  static constexpr Ids CircleByDriving{521, 621, 721, 824, 922, 0, 1428, 1529};
  static constexpr Ids CircleByTurning{522, 622, 722, 825, 923, 0, 1429, 1530};
  static constexpr Ids CircleByFiring{523, 623, 723, 826, 924, 0, 1430, 1531};
  static constexpr Ids CircleSpeed{524, 624, 724, 827, 925, 0, 1431, 1532};

  enum : std::uint32_t {
    // A helicopter's turret turns at another speed for each type of weapon. Others use VehicleProp::TurretSpeed.
    CannonTurretSpeed = 628,
    GunTurretSpeed = 728,
    MissileTurretSpeed = 831,
    RocketTurretSpeed = 929,

    LockTime = 807,           // until a missile has locked on to its target
    LockTimeReduction = 871,  // subtracted from it
    ReloadReduction = 870,    // subtracted from a missile's reload time
    MissileTurn = 869,        // the angle up to which a missile follows its target
    MissileTurnInAir = 900,   // added to it if the target is a helicopter
    PlateStrength = 1100      // hit points of an armour plate, in thousandths of the vehicle's
  };
};

// What players read, for example "Damage": each stands for one or several of the properties above, as
// rules/growth/Improvements.cpp lists them. Crews, paints and forged attributes name these, in ten-thousandths.
struct PropWord {
  enum : std::uint32_t {
    Sight = 4101,
    HitPoints = 4102,
    TurretSpeed = 4103,
    Damage = 4104,
    Speed = 4105,
    TurningSpeed = 4106,
    Armour = 4107,
    ReloadTime = 4108,
    ShellSpeed = 4109,
    Range = 4110,
    CircleByFiring = 4111,
    CircleByMoving = 4112,
    MineRadius = 4113,
    HitPointsByTitles = 4350
  };
};
