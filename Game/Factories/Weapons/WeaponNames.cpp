// The names that weapon files use, each list in the order of its enumeration.

#include "Game/Factories/Weapons/WeaponFactory.h"

namespace
{

// clang-format off
const std::vector<std::string> c_weaponTypeNames = {
    "TestWeapon", "DiruRidaze", "TackTower", "SniperMonkey", "BoomerangThrower", "NinjaMonkey", "BombTower",
    "IceTower", "GlueGunner", "MonkeyBuccaneer", "ZevivuZev", "SuperMonkey", "MonkeyApprentice", "MonkeyVillage",
    "BananaFarm", "MortarTower", "DartlingGun", "SpikeFactory", "RoadSpikes", "HeliPilot", "ExplodingPineapple",
    "MeerkatSpy", "MeerkatSpyPro", "MeerkatSpyBlaster", "MeerkatSpyProAddBase", "PortableLake", "PortableLakePro",
    "ReleaseSeaMonster", "SeaMonster", "Pontoon", "PontoonPro", "PlimbsdayDevice", "PlimbsdayDevicePro",
    "SuperMonkeyStorm", "SuperMonkeyStormPro", "Radadactyl", "RadadactylPlane", "RadadactylPlaneResetPops",
    "RadadactylPlaneRestoreAmmo", "RadadactylPro", "RadderdactylPlane", "RadderdactylPlaneResetPops",
    "RadderdactylPlaneWhirlwind", "RadderdactylPlaneRestoreAmmo", "WizardLord", "WizardLordChainLightning",
    "WizardLordDragonbreath", "WizardLordFireball", "WizardLordSummonPhoenix", "SuperPhoenixPlane",
    "WizardLordWhirlwind", "BananaFarmer", "BananaFarmerPro", "BananaSkinCannon", "BananaSkinCannonShutOff",
    "NailGun", "Plimbchipper", "RezadiDad", "GlueOnTrack", "SpikeOPult", "Juggernaut", "TripleDarts",
    "SuperMonkeyFanClub", "RingOfFire", "BladeMaelstrom", "SupplyDrop", "GlaiveRiccochet", "GlaiveLord",
    "TurboCharge", "SupplyDropPlane", "DoubleShot", "FlashBomb", "SabotageSupplyLines", "ClusterBombs",
    "RORIDorira", "VUVAAssassin", "DoubleRange", "IceShards", "ViralFrost", "ArcticWind", "AbsoluteZero",
    "GlueStrike", "AircraftCarrier", "GrapeShot", "CannonShip", "CrowsNest", "VUVATakedown", "SpectreBomb",
    "SpectreDart", "PineapplePresent", "GroundZero", "ZevivuZevStrafe", "SunGod", "Temple", "RoboMonkeyLeft",
    "RoboMonkeyRight", "TechTerrorLeft", "TechTerrorRight", "PlimbAnnihilation", "ChainLightning", "Whirlwind",
    "Fireball", "SeekingBolt", "Dragonbreath", "SummonPhoenix", "PhoenixPlane", "CallToArms", "MonkeyBank",
    "PopAndAwe", "RayOfDoom", "HydraRocketPods", "PlimbAreaDenialSystem", "RocketStorm", "RocketStormRockets",
    "SpikeStorm", "SpikeBall", "SpikeMines", "VUVASHREDR", "DartStorm", "EnergyBeacon", "TempleSacrifice",
    "templeExplosion1", "templeExplosion2", "templeExplosion3", "templeExplosion4", "templeExplosion5",
    "templeFreeze1", "templeFreeze2", "templeFreeze3", "templeFreeze4", "templeFreeze5", "templeGlue1",
    "templeGlue2", "templeGlue3", "templeGlue4", "templeGlue5", "templeSharp1", "templeSharp2", "templeSharp3",
    "templeSharp4", "templeSharp5", "templeWind1", "templeWind2", "templeWind3", "templeWind4", "templeWind5",
    "MonkeyBuccaneerAircraft", "AircraftCarrierStrafe", "TribalTurtleCoconut", "TribalTurtleSpear",
    "TribalTurtleCoconutPro", "TribalTurtleSpearPro", "TovanikPushback", "TovanikPushbackPro", "AngrySquirrel",
    "AngrySquirrelAngry", "AngrySquirrelPro", "AngrySquirrelAngryPro", "BeeKeeper", "ShadowDouble", "BeeKeeperPro",
    "Swarm", "PlimbberryBush", "PlimbberryBushPro", "PlimbberryBushCreepers", "MachineGun", "RocketArrayFirst",
    "RocketArrayLast", "RocketArrayClosest", "RocketArrayStrongest", "RazorRotors", "Downdraft", "Redeploy",
    "VitalSupplies", "EvilTemple", "FanClubDart", "SpawnTurret", "SpawnTurretTier4", "SentryGun", "SentryLegs",
    "CleansingFoam", "Overclock", "SentryGunTier4", "PlimbTrap", "PlimbchipperCollect", "PlimbchipperLead",
    "PlimbchipperVuva", "PlimbchipperSupaVac", "RezadiDadBallistic", "RezadiDadFirstStrike", "RezadiDadPulse",
    "RezadiDadSupport", "RezadiDadRadioactive", "RezadiDadSubmerge", "PlimbScrambler", "TowerBoost",
    "CrucibleBoost", "PlimbHuntDrop", "AgentDrop", "BossBane", "BossChill", "BossBlast", "BossWeaken"};

// A name's place decides its meaning: "Damage" is the third name, so it stands for the third value
// of the enumeration. A new name goes where its value is; one put in the middle moves the names
// behind it by one. Swapping two names keeps the count, so the check in AddNameTables would not
// notice it.
const std::vector<std::string> c_taskTypeNames = {
    "Projectile", "MultiFire", "Damage", "StatusEffect", "RemoveStatusEffect", "AreaOfEffect", "RandomFire",
    "TimerFire", "Effect", "TextEffect", "PlimbSpawnedEvent", "RayIntersect", "ChainTasks", "Collectable",
    "LaunchAircraft", "TowerModifier", "Harpoon", "Sacrifice", "AddChildSprite", "ChangeTerrain", "CreateTower",
    "ResetPopCount", "EnableNextWeaponSlot", "EnableWeaponSlot", "ResetCooldown", "RedeployTower",
    "ChangeSubtaskEnabled", "CollectCollectables", "RestoreAmmo", "FireTaskAtLocation", "OverclockTask",
    "RBEProjectile", "TrapPlimb", "DamageSpread", "TowerBoost"};
// clang-format on

} // namespace

// Fills the tables through which StringToFlags turns a name from a file into a value, and
// FlagsToString turns a value back into a name for the log. It has to run before an upgrade is
// applied to a task tree, since ApplyTaskOperation looks up both its operation and its task type
// here.
void CWeaponFactory::AddNameTables()
{
    // Weapon types are plain numbers, not bits: the list has far more than 64 names, so a bit for
    // each would not fit into the 64-bit value that FlagsToString is given.
    AddCategory(CATEGORY_WEAPON_TYPE, c_weaponTypeNames, eIndexingMode_Index);
    // No mode is given here, so AddCategory's default applies, unlike for the two long lists,
    // which ask for an index.
    AddCategory(CATEGORY_DAMAGE_TYPE,
                {"Piercing", "Fire", "Explosive", "Plasma", "Juggernaut", "RORIDorira", "Ice", "Foam"});
    // By index, since ApplyTaskOperation casts the result to int32_t and FindByType compares it
    // with a task's TaskType for equality. With 35 names, a bit for each would not fit into 32
    // bits either.
    AddCategory(CATEGORY_TASK_TYPE, c_taskTypeNames, eIndexingMode_Index);
    AddCategory(CATEGORY_COLLISION_TYPE, {"Once", "Continual", "None"});
    // The two selecting operations set the node that the "Adjust" and "Replace" elements after
    // them in the same array change. TASK_OPERATION_NONE has no name here: ApplyTaskOperation
    // starts from it, and it leads to none of the branches there.
    AddCategory(CATEGORY_OPERATION, {"SelectByLocation", "SelectByType", "Adjust", "Replace"});
    AddCategory(CATEGORY_MOVEMENT_TYPE, {"Forward", "RotateAroundTower", "GoToTarget", "Target", "MotionCurve",
                                         "ReturnToSender", "MoveToTouch", "BeeMovement", "BeeSwarmMovement"});
    AddCategory(CATEGORY_DRAW_LAYER, {"UnderTowers", "Ground", "FullScreen", "Text"});
    AddCategory(CATEGORY_TERRAIN_MASK, {"BlockTower", "PathTower", "Water"});
    AddCategory(CATEGORY_FIRE_MODE, {"FireOnApply", "FireOnPop", "FireOnRemove", "FireNormal", "FireOnCommand",
                                     "FireOnLastPop", "RemoveOnLastApply"});
    // Only the lengths are compared, so this catches a name or a value added on one side alone,
    // not a wrong order. Just the two long lists are checked; the short ones above must be kept in
    // step with their enumerations by hand.
    CheckCounts(c_weaponTypeNames.size(), WEAPON_TYPE_COUNT, "Weapon Types");
    CheckCounts(c_taskTypeNames.size(), TASK_TYPE_COUNT, "Task Types");
}
