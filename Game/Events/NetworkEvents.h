#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Math/Vec2.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <type_traits>
#include <vector>

class CEventManager;
class CLegacyNetworkQueue;
class CNetworkMessage;
struct JSON_PropertyReader;

// In co-op both machines play the whole game, and each tells the other what its player did. The sender fills a record
// on its stack; the partner's observers get it in a CGameNetworkEvent of the record's number.
//
//     SOpponentSoldATower sold;                 void HandleEvent(const CGameNetworkEvent<NET_SOLD_TOWER>& event)
//     sold.TowerID = 7;                         {
//     SendNetworkEvent(sold, networkQueue);         Sell(event.Get<SOpponentSoldATower>().TowerID);
//                                               }
//
// On the wire a record is its number and then its fields in the order of VisitFields: little-endian, without padding,
// a truth value in one byte, a text or a list behind its 32-bit length.

// The numbers between these are records without fields that nobody sends.
enum eNetworkEventType : int32_t
{
    NET_PLAYER_INFO = 1,
    NET_SELECTED_TOWER = 3,
    NET_DESELECTED_TOWER = 4,
    NET_CHANGE_GAME_MODE = 6,
    NET_CHANGE_MAP = 7,
    NET_LOADED = 8,
    NET_LIVES = 9,
    NET_REQUEST_START_ROUND = 13,
    NET_HOST_STARTING_ROUND = 14,
    NET_REQUEST_FAST_FORWARD = 15,
    NET_FAST_FORWARD = 16,
    NET_ROUND_COMPLETE = 17,
    NET_BUILT_TOWER = 18,
    NET_CONFIRM_BUILT_TOWER = 19,
    NET_SOLD_TOWER = 20,
    NET_UPGRADED_TOWER = 21,
    NET_SENT_PLIMB_WAVE = 22,
    NET_REMOVED_PLIMB_WAVE = 23,
    NET_TARGET_MODE = 27,
    NET_FLIGHT_PATH = 28,
    NET_USED_ABILITY = 29,
    NET_TARGET_POSITION = 30,
    NET_MOVEMENT_POSITION = 31,
    NET_PATROL_POSITION = 32,
    NET_REDEPLOY = 33,
    NET_OVERCLOCK = 34,
    NET_COLLECTED = 35,
    NET_TOWER_BOOST = 36,
    NET_PLIMB_BOOST = 37,
    NET_GAVE_MONEY = 38,
    NET_MONEY_UPDATE = 39,
    NET_FREEPLAY_DECISION = 40,
    NET_REQUEST_CASH = 41,
    NET_TICK = 42,
};

// A tower's or an aircraft's new target point.
struct SNetTickEntry
{
    uint32_t ID = 0;
    float X = 0.0f;
    float Y = 0.0f;
};

// Is shown the fields of a record, to read, write or check them.
class IFieldVisitor
{
public:
    virtual ~IFieldVisitor() = default;
    template <class... Fields> void operator()(Fields&... fields) { (Visit(fields), ...); }

protected:
    virtual void VisitBytes(void* bytes, size_t size) = 0;
    // Given a list's length, answers the length that it is to have.
    virtual uint32_t VisitCount(uint32_t count, size_t leastElementSize) = 0;
    virtual void Visit(float& value) { VisitBytes(&value, sizeof(value)); }
    virtual void Visit(double& value) { VisitBytes(&value, sizeof(value)); }

private:
    void Visit(bool& value);
    void Visit(std::string& text);
    void Visit(CVec2& point) { (*this)(point.x, point.y); }
    void Visit(SNetTickEntry& entry) { (*this)(entry.ID, entry.X, entry.Y); }
    void Visit(std::array<int16_t, 2>& pair) { (*this)(pair[0], pair[1]); }

    template <class Integer> void Visit(Integer& value)
    {
        static_assert(std::is_integral_v<Integer>);
        VisitBytes(&value, sizeof(value));
    }

    template <class Element> void Visit(std::vector<Element>& list)
    {
        list.resize(VisitCount(static_cast<uint32_t>(list.size()), sizeof(uint32_t)));
        for (Element& element : list)
            Visit(element);
    }
};

struct SNetworkEventData
{
    explicit SNetworkEventData(int32_t type = 0) : Type(type) {}
    virtual ~SNetworkEventData() = default;

    // Throws JSON_PropertyException for a key that is missing.
    virtual void ReadFromJSON(const JSON_PropertyReader& reader);
    // False when there are fewer bytes than the fields need. The missing ones read as zero or empty.
    bool ReadFromStream(std::istream& stream);
    void WriteToStream(std::ostream& stream) const;
    virtual void VisitFields(IFieldVisitor&) {} // those after the type

    int32_t Type;
};

// What the two lobbies tell each other once they are connected.
struct SSendingPlayerInfo : SNetworkEventData
{
    SSendingPlayerInfo() : SNetworkEventData(NET_PLAYER_INFO) {}
    void VisitFields(IFieldVisitor& visit) override
    {
        visit(PlayerName, TrackName, GameDifficulty, SetupFlag1, SetupFlag2, SetupValue, Reserved, GameDifficultyMask,
              UnlockedTowerMask, PrivateGame, Specialties, SpecialtyLevels, PremiumUpgrades, LabItems, LabItemValues,
              SpecialItems, SetupText1, SetupNumber1, SetupText2, SetupNumber2);
    }

    std::string PlayerName;
    std::string TrackName;
    int32_t GameDifficulty = 0;
    bool SetupFlag1 = false; // reversed
    bool SetupFlag2 = false; // classic
    int64_t SetupValue = 0;  // the allowed towers; -1 for all
    uint32_t Reserved = 0;
    uint32_t GameDifficultyMask = 0; // quick match: bit i a game difficulty, bit 16 + i a track difficulty
    uint64_t UnlockedTowerMask = 0;
    bool PrivateGame = false;
    std::vector<std::string> Specialties;
    std::vector<uint32_t> SpecialtyLevels; // in the same order
    std::vector<std::string> PremiumUpgrades;
    std::vector<std::string> LabItems;
    std::vector<uint32_t> LabItemValues; // in the same order
    uint64_t SpecialItems = 0;
    std::string SetupText1; // the Preferred Rodeva event and its cycle
    int32_t SetupNumber1 = 0;
    std::string SetupText2; // the Rodeva Team event and its cycle
    int32_t SetupNumber2 = 0;
};

struct SOpponentSelectedTower : SNetworkEventData
{
    SOpponentSelectedTower() : SNetworkEventData(NET_SELECTED_TOWER) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, TowerType); }
    uint32_t TowerID = 0;
    uint64_t TowerType = 0;
};

struct SOpponentDeselectedTower : SNetworkEventData
{
    SOpponentDeselectedTower() : SNetworkEventData(NET_DESELECTED_TOWER) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID); }
    uint32_t TowerID = 0;
};

struct SChangeGameMode : SNetworkEventData
{
    SChangeGameMode() : SNetworkEventData(NET_CHANGE_GAME_MODE) {}
    void VisitFields(IFieldVisitor& visit) override { visit(GameMode); }
    int32_t GameMode = 0;
};

struct SChangeMap : SNetworkEventData
{
    SChangeMap() : SNetworkEventData(NET_CHANGE_MAP) {}
    void VisitFields(IFieldVisitor& visit) override { visit(MapName); }
    std::string MapName;
};

struct SOpponentSyncRetrieved : SNetworkEventData
{
    SOpponentSyncRetrieved() : SNetworkEventData(NET_LIVES) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Lives); }
    int32_t Lives = 0;
};

struct SRequestStartRound : SNetworkEventData
{
    SRequestStartRound() : SNetworkEventData(NET_REQUEST_START_ROUND) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Round); }
    int32_t Round = 0; // the guest's current one
};

struct SHostStartingARound : SNetworkEventData
{
    SHostStartingARound() : SNetworkEventData(NET_HOST_STARTING_ROUND) {}
    void VisitFields(IFieldVisitor& visit) override { visit(RandomSeed, TowerSeed, GameTime); }
    uint32_t RandomSeed = 0;
    uint32_t TowerSeed = 0;
    double GameTime = 0.0;
};

struct SRequestFastForward : SNetworkEventData
{
    SRequestFastForward() : SNetworkEventData(NET_REQUEST_FAST_FORWARD) {}
    void VisitFields(IFieldVisitor& visit) override { visit(On); }
    bool On = false;
};

struct SFastForward : SNetworkEventData
{
    SFastForward() : SNetworkEventData(NET_FAST_FORWARD) {}
    void VisitFields(IFieldVisitor& visit) override { visit(On, SetToggle); }
    bool On = false;
    bool SetToggle = false; // remember it for the next round
};

struct SOpponentRoundComplete : SNetworkEventData
{
    SOpponentRoundComplete() : SNetworkEventData(NET_ROUND_COMPLETE) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Round); }
    int32_t Round = 0;
};

struct SOpponentBuiltATower : SNetworkEventData
{
    SOpponentBuiltATower() : SNetworkEventData(NET_BUILT_TOWER) {}
    void ReadFromJSON(const JSON_PropertyReader& reader) override;
    void VisitFields(IFieldVisitor& visit) override
    {
        visit(TowerID, TowerType, Position, RandSeed, BuildTime, ChildTowerIDs);
    }

    uint32_t TowerID = 0;
    uint64_t TowerType = 0;
    CVec2 Position; // from the centre of the play area
    uint32_t RandSeed = 0;
    double BuildTime = 0.0; // the game time at which both place it; -1 from the guest
    std::vector<uint32_t> ChildTowerIDs;
};

// The host's answer to a tower of the guest.
struct SOpponentConfirmBuiltATower : SNetworkEventData
{
    SOpponentConfirmBuiltATower() : SNetworkEventData(NET_CONFIRM_BUILT_TOWER) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, BuildTime, Accepted); }
    uint32_t TowerID = 0;
    double BuildTime = 0.0;
    bool Accepted = false;
};

struct SOpponentSoldATower : SNetworkEventData
{
    SOpponentSoldATower() : SNetworkEventData(NET_SOLD_TOWER) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID); }
    uint32_t TowerID = 0;
};

struct SOpponentUpgradedATower : SNetworkEventData
{
    SOpponentUpgradedATower() : SNetworkEventData(NET_UPGRADED_TOWER) {}
    void ReadFromJSON(const JSON_PropertyReader& reader) override;
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, Levels, RandSeed); }
    uint32_t TowerID = 0;
    std::array<int16_t, 2> Levels = {};
    uint32_t RandSeed = 0;
};

struct SOpponentSentPlimbWave : SNetworkEventData
{
    SOpponentSentPlimbWave() : SNetworkEventData(NET_SENT_PLIMB_WAVE) {}
    void ReadFromJSON(const JSON_PropertyReader& reader) override;
    void VisitFields(IFieldVisitor& visit) override { visit(PlimbSetType, WaveID, IsCamo, IsRegen); }

    uint32_t PlimbSetType = 0;
    uint32_t WaveID = 0;
    bool IsCamo = false;
    bool IsRegen = false;
};

struct SOpponentRemovedPlimbWave : SNetworkEventData
{
    SOpponentRemovedPlimbWave() : SNetworkEventData(NET_REMOVED_PLIMB_WAVE) {}
    void VisitFields(IFieldVisitor& visit) override { visit(WaveID); }
    uint32_t WaveID = 0;
};

struct SOpponentTowerTargetModeChanged : SNetworkEventData
{
    SOpponentTowerTargetModeChanged() : SNetworkEventData(NET_TARGET_MODE) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, TargetMode); }
    uint32_t TowerID = 0;
    int32_t TargetMode = 0;
};

struct SOpponentFlightPathChanged : SNetworkEventData
{
    SOpponentFlightPathChanged() : SNetworkEventData(NET_FLIGHT_PATH) {}
    void VisitFields(IFieldVisitor& visit) override { visit(AircraftID, FlightPath); }
    uint32_t AircraftID = 0;
    int32_t FlightPath = 0;
};

struct SOpponentUsedAbility : SNetworkEventData
{
    SOpponentUsedAbility() : SNetworkEventData(NET_USED_ABILITY) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, AbilityIndex, IsAircraft); }
    uint32_t TowerID = 0;
    int32_t AbilityIndex = 0; // -1 when it was not found
    bool IsAircraft = false;
};

// Points travel as offsets from the tower, or from the object that an aircraft belongs to.
struct SOpponentTargetPositionChanged : SNetworkEventData
{
    SOpponentTargetPositionChanged() : SNetworkEventData(NET_TARGET_POSITION) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, X, Y); }
    uint32_t TowerID = 0;
    float X = 0.0f;
    float Y = 0.0f;
};

struct SOpponentMovementPositionChanged : SNetworkEventData
{
    SOpponentMovementPositionChanged() : SNetworkEventData(NET_MOVEMENT_POSITION) {}
    void VisitFields(IFieldVisitor& visit) override { visit(AircraftID, X, Y); }
    uint32_t AircraftID = 0;
    float X = 0.0f;
    float Y = 0.0f;
};

struct SOpponentPatrolPositionChanged : SNetworkEventData
{
    SOpponentPatrolPositionChanged() : SNetworkEventData(NET_PATROL_POSITION) {}
    void VisitFields(IFieldVisitor& visit) override { visit(AircraftID, X1, Y1, X2, Y2); }

    uint32_t AircraftID = 0;
    float X1 = 0.0f;
    float Y1 = 0.0f;
    float X2 = 0.0f;
    float Y2 = 0.0f;
};

struct SOpponentRedeploy : SNetworkEventData
{
    SOpponentRedeploy() : SNetworkEventData(NET_REDEPLOY) {}
    void VisitFields(IFieldVisitor& visit) override { visit(AircraftID, TowerID, X, Y); }

    uint32_t AircraftID = 0;
    uint32_t TowerID = 0;
    float X = 0.0f;
    float Y = 0.0f;
};

struct SOpponentOverclock : SNetworkEventData
{
    SOpponentOverclock() : SNetworkEventData(NET_OVERCLOCK) {}
    void VisitFields(IFieldVisitor& visit) override { visit(TowerID, X, Y); }
    uint32_t TowerID = 0;
    float X = 0.0f;
    float Y = 0.0f;
};

struct SOpponentCollectedCollectable : SNetworkEventData
{
    SOpponentCollectedCollectable() : SNetworkEventData(NET_COLLECTED) {}
    void VisitFields(IFieldVisitor& visit) override { visit(ObjectID, X, Y, IsAircraft); }

    uint32_t ObjectID = 0;
    float X = 0.0f;
    float Y = 0.0f;
    bool IsAircraft = false;
};

struct SOpponentActivatedTowerBoost : SNetworkEventData
{
    SOpponentActivatedTowerBoost() : SNetworkEventData(NET_TOWER_BOOST) {}
};

struct SOpponentActivatedPlimbBoost : SNetworkEventData
{
    SOpponentActivatedPlimbBoost() : SNetworkEventData(NET_PLIMB_BOOST) {}
};

struct SAllyGaveMoney : SNetworkEventData
{
    SAllyGaveMoney() : SNetworkEventData(NET_GAVE_MONEY) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Amount); }
    double Amount = 0.0;
};

// Never sent: the game screen makes one of every tick that it receives.
struct SAllySentMoneyUpdate : SNetworkEventData
{
    SAllySentMoneyUpdate() : SNetworkEventData(NET_MONEY_UPDATE) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Amount); }
    double Amount = 0.0;
};

struct SAllyFreeplayDecision : SNetworkEventData
{
    SAllyFreeplayDecision() : SNetworkEventData(NET_FREEPLAY_DECISION) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Decision); }
    int32_t Decision = 0; // 1: go on, 2: leave
};

struct SGameNetTick : SNetworkEventData
{
    SGameNetTick() : SNetworkEventData(NET_TICK) {}
    void VisitFields(IFieldVisitor& visit) override { visit(Cash, TowerTargets, AircraftTargets); }
    double Cash = 0.0;
    std::vector<SNetTickEntry> TowerTargets;
    std::vector<SNetTickEntry> AircraftTargets;
};

// A received record. It lives only while the event is delivered.
struct CNetworkEvent : IEvent
{
    CNetworkEvent(int32_t type, SNetworkEventData& record) : Type(type), data(&record) { record.Type = type; }

    // As the record class of its number.
    template <class Record> const Record& Get() const { return static_cast<const Record&>(*data); }

    int32_t Type;
    const SNetworkEventData* data;
};

template <int32_t N> struct CGameNetworkEvent : CNetworkEvent
{
    explicit CGameNetworkEvent(SNetworkEventData& record) : CNetworkEvent(N, record) {}
};

// On in the lobbies and in a co-op game. While it is off nothing is sent, so senders need not ask whether there is a
// partner.
extern bool NetworkEventsEnabled;

void SendNetworkEvent(const SNetworkEventData& record, CLegacyNetworkQueue* queue);

// Delivers the record in a received message at once. Messages of other kinds are passed over.
void NetworkMessageTranslator(CEventManager* manager, const CNetworkMessage& message);
