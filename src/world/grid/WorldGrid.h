#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/ReleasableList.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class IsoBody;
enum class HelperKind : uint8_t;

// The cells of a footprint; both ends belong to it.
struct CellRange {
    int32_t startx = 0, endx = -1, starty = 0, endy = -1;
    bool IsSingle() const { return startx == endx && starty == endy; }
};

// The square cells of the map that is shown, and what stands on each. One for the process.
//
// A game position has its origin in the middle of the grid; a cell counts from the grid's corner. Whatever asks about a
// cell outside the grid gets the answer of an empty one.
//
//     const auto roads = World::GetBuildsInAreaofType(x, y, 3, TagEnum::road);
//     for (const auto& road : roads->List) ...
//
// Such a list goes back to its pool at the end of the scope that received it: keep none across frames.
struct World {
    struct GridCode {
        enum : int32_t {
            Blocked = 1,         // by a completed path blocker
            PartialBlocked = 2,  // on the outer ring of its footprint: troops may stand at the edge
            Road = 4,            // a road, trap or shipment
            Wall = 8,
            StartBuilding = 16,  // a path blocker is registered, but doesn't block yet
            Expansion = 32,      // land that isn't opened up
            Gate = 64,
            OpenGate = 128,
            Building = 256,
            NoTroopZone = 512,
            Unplayable = 1024,        // outside the playable area
            PartialExpansion = 2048,  // below a part of an expansion's display
            PartialPosX = 4096,       // which edge of the footprint
            PartialPosY = 8192,
            PartialNegX = 16384,
            PartialNegY = 32768,
            PartialMask = PartialBlocked | PartialPosX | PartialPosY | PartialNegX | PartialNegY,
            Traced = 65536,
            BufferTroopZone = 131072,  // the band just outside the playable area
            AoeZone = 262144,
        };
    };

    // The playable area: its corners, whatever the size of the grid.
    static constexpr int32_t BOTTOM_LEFT_X = 3, BOTTOM_LEFT_Y = 57, TOP_LEFT_X = 51, TOP_LEFT_Y = 57,
                             BOTTOM_RIGHT_X = 3, BOTTOM_RIGHT_Y = 9, TOP_RIGHT_X = 51, TOP_RIGHT_Y = 9;
    static constexpr int32_t PLAYABLE_OFFSET = 9, BUFFER = 3;
    static constexpr int32_t NUM_INITIAL_ENTITY_LISTS = 0, INITIAL_ENTITY_LIST_SIZE = 40;

    using EntityRef = engine::Ref<EntityController>;
    using Entities = std::vector<EntityRef>;
    using EntityList = ReleasableListScope<EntityRef>;
    using Cells = std::vector<engine::Vector2>;  // of whole numbers

    static void Init(int32_t xSize, int32_t ySize);
    static void Reset();   // before each world: empty, with its unplayable border
    static void Update();  // once a frame
    static int32_t Width();
    static int32_t Height();
    static engine::Vector2 WorldOffset();
    static engine::Vector3 GetGridWorldOffset();
    static engine::Vector3 GameCenterOffset();  // the middle of the playable area
    static int32_t GetHalfGameMapSize() { return (TOP_RIGHT_X - BOTTOM_RIGHT_X) / 2; }
    static EntityList AllocateEntiyList();

    // --- codes
    static bool IsValid(int32_t x, int32_t y);
    static void SetCode(int32_t x, int32_t y, int32_t code, bool onOff);
    static void SetCode(engine::Vector3 position, int32_t code, bool onOff);
    static void SetBlocked(int32_t x, int32_t y, bool onOff) { SetCode(x, y, GridCode::Blocked, onOff); }
    static int32_t GetCodes(int32_t x, int32_t y);
    static bool HasCode(int32_t x, int32_t y, int32_t code) { return CheckCodeBit(GetCodes(x, y), code); }
    static bool CheckCodeBit(int32_t codeBits, int32_t codeToCheckFor) { return (codeBits & codeToCheckFor) > 0; }
    static bool IsRoad(int32_t x, int32_t y) { return HasCode(x, y, GridCode::Road); }
    static bool IsWall(int32_t x, int32_t y) { return HasCode(x, y, GridCode::Wall); }
    static bool IsOpenOrPartialBlockedGridSquare(int32_t x, int32_t y);
    static bool IsCompletelyOpenGridSquare(int32_t x, int32_t y);
    // All codes of the cells, combined with OR. The end coordinates are exclusive.
    static int32_t GetGridCodesInArea(int32_t startX, int32_t startY, int32_t endX, int32_t endY);
    static int32_t GetGridCodesUnderEntityController(const EntityController& entity);
    static int32_t GetGridCodesUnderIsoBody(const IsoBody& body);
    static int32_t GetGridCodesUnderIsoBodyAtPosition(engine::Vector3 box, engine::Vector3 position);

    // --- from positions to cells and back
    static int32_t GameXToWorldPosX(float gameX);  // half cells go up
    static int32_t GameYToWorldPosY(float gameY);
    static int32_t GamePosToWorldPosX(engine::Vector3 gamePos) { return GameXToWorldPosX(gamePos.x); }
    static int32_t GamePosToWorldPosY(engine::Vector3 gamePos) { return GameYToWorldPosY(gamePos.y); }
    static int32_t WorldPosToGamePosX(engine::Vector3 worldPos);
    static int32_t WorldPosToGamePosY(engine::Vector3 worldPos);
    static engine::Vector3 WorldPosToGamePos(engine::Vector3 worldPos);
    static CellRange GetEntityExtents(engine::Vector3 center, engine::Vector3 box);
    static CellRange GetEntityExtents(const EntityController& entity);
    static uint16_t ConvertXYToIndex(int32_t x, int32_t y);
    static void ConvertIndexToXY(int32_t index, int32_t& x, int32_t& y);

    // --- placing and removing (WorldGridPlacement.cpp). An entity that is started twice stands in its cells twice.
    static bool PlaceBuilding(EntityController& entity);  // false, and nothing is done, when it leaves the grid
    static bool PlaceBuilding(EntityController& entity, engine::Vector3 position);
    static void StartObjectBuilding(EntityController& entity);
    static void StartObjectBuilding(EntityController& entity, engine::Vector3 position);
    static void CompleteObjectBuilding(EntityController& entity);
    static void CompleteObjectBuilding(EntityController& entity, engine::Vector3 position);
    static void AddObjectBuilding(EntityController& entity);  // again, after it moved
    static void RemoveObjectBuilding(EntityController& entity);
    static void RemoveObjectBuildingFromLocation(EntityController* entity, engine::Vector3 position);
    static bool UnplaceBuilding(EntityController& entity);
    static bool UnplaceBuilding(EntityController& entity, engine::Vector3 position);
    static void SetCodesInArea(const EntityController& entity, int32_t code, bool onOff);
    static void SetCodesInArea(engine::Vector3 center, engine::Vector3 size, int32_t code, bool onOff,
                               std::span<const engine::Vector2> exclusions = {});
    static void SetBuildingStart(const EntityController& entity);
    static void SetActualBuildingComplete(engine::Vector3 center, engine::Vector3 size,
                                          std::span<const engine::Vector2> exclusions, bool doPartials);
    static void SetPathBlockerComplete(engine::Vector3 center, engine::Vector3 size,
                                       std::span<const engine::Vector2> exclusions, bool doPartials);
    static void SetOuterPartialCodesInArea(engine::Vector3 center, engine::Vector3 size,
                                           std::span<const engine::Vector2> exclusions);
    static void ClearBuilding(engine::Vector3 center, engine::Vector3 size,
                              std::span<const engine::Vector2> exclusions);
    static void ClearCoordinate(float x, float y);

    // --- what stands in a cell (WorldGridQueries.cpp). NULL_TAG asks for any entity.
    static const Entities& GetEntities(int32_t worldX, int32_t worldY);  // the live list
    static const Entities& GetAllUnits(int32_t worldX, int32_t worldY);  // the live list
    static EntityController* GetFirstBuildingOfType(int32_t x, int32_t y, TagEnum tag,
                                                    TagEnum excludedTag = TagEnum::NULL_TAG);
    static EntityController* GetWallAt(int32_t x, int32_t y) { return GetFirstBuildingOfType(x, y, TagEnum::wall); }
    static EntityController* GetBuildingAt(int32_t x, int32_t y) {
        return GetFirstBuildingOfType(x, y, TagEnum::building);
    }
    static bool TryGetOneOfType(EntityController*& entity, int32_t x, int32_t y, TagEnum tag);
    static EntityList GetBuildsOfType(int32_t x, int32_t y, TagEnum tag);
    static EntityController* GetEntityWithTag(int32_t worldX, int32_t worldY, TagEnum tag);
    static EntityController* GetEntityWithTag(engine::Vector3 isoPos, TagEnum tag);
    static EntityController* GetEntityWithComponent(int32_t worldX, int32_t worldY, HelperKind componentType);
    static EntityList GetUnitsOfType(int32_t x, int32_t y, TagEnum primaryTagtype, TagEnum secondaryTagtype);

    // --- around a cell; a disc reaches 30 cells at most. Each entity once.
    static EntityList GetUnitsInAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag);
    static EntityList GetAllInAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag);
    static EntityList GetBuildsInAreaofType(int32_t x, int32_t y, int32_t radius, TagEnum tag);
    static EntityList GetAllInSquareAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag);
    static EntityList GetAllInSquareAreaOfType(int32_t left, int32_t right, int32_t top, int32_t bottom, TagEnum tag);
    static EntityList GetBuildsInEntityOfType(const EntityController& entity, TagEnum tag);  // on its footprint
    static EntityController* GetFirstBuildingInEntityOfType(const EntityController& entity, TagEnum tag);
    static EntityList GetSurroundingBuildsOfType(engine::Vector3 gamePos, TagEnum tag);  // in the four next cells

    // --- units and area effects (WorldGridLayers.cpp)
    static void AddUnit(int32_t x, int32_t y, EntityController& unit);
    static bool RemoveUnit(int32_t x, int32_t y, EntityController& unit);
    static void MoveUnit(int32_t oldx, int32_t oldy, int32_t newx, int32_t newy, EntityController& unit);
    static void AddAoe(int32_t x, int32_t y, EntityController& source);
    static void RemoveAoe(int32_t x, int32_t y, EntityController& source);

    // --- where troops may not be deployed: in cells whose sum of zone weights is above 0
    // With negativeWeight the sum may fall below 0, so that a zone that allows troops cancels zones that forbid them.
    static void SetNoTroopZoneInArea(engine::Vector3 gameCenter, engine::Vector3 size, bool onOff, int32_t weight = 1,
                                     bool negativeWeight = false);
    static void ProcessTroopZonesWithNegativeWeights(const EntityController& entity, engine::Vector3 size, bool onOff,
                                                     int32_t weight);
    static void ProcessTroopZones(const EntityController& entity, engine::Vector3 size, bool onOff, int32_t weight);
    static const std::vector<uint16_t>& GetNoTroopCells();  // as indexes, in the order in which they were marked
    static bool IsNoTroopZone(int32_t x, int32_t y);
    static bool IsNoTroopZoneFloat(float x, float y);
    struct Quad {
        engine::Vector3 corners[4];
    };
    static Quad ConvertWorldXYToRenderQuad(int32_t x, int32_t y, float zToUse);  // a cell's corners on the screen
};

}  // namespace game
