#pragma once

// Options of an entity's operations.
namespace game {

// Options for the end of a move.
struct MoveEnd {
    bool hideRoadCircuit = true;
    bool saveEntity = true;
    bool showMessages = true;
    bool playSFX = true;
    bool snapTroops = false;  // the units of a camp jump to their new places instead of walking
};

// Options for the end of a purchase.
struct PurchaseEnd {
    bool fromStash = false;
    int numPreviousAdded = 0, numCoalesced = 0;  // in a line placed at once: pieces before this one, and all pieces
    bool specialDeal = false;
    bool doRebate = true;
};

// What a rebate is for: an upgrade, or a new building, which may be a piece of a line that is laid at once.
struct RebateOptions {
    bool isUpgrade = false;
    int numPreviousAdded = 0;
    bool isLastRoad = false;
    bool useAlternateResource = false;
};

struct HarvestOptions {
    bool single = false;  // false: a tap collects this resource from all buildings
    bool showParticles = true;
};

struct LevelUpOptions {
    bool instantUpgrade = false;
    bool useAlternateResource = false;
    bool doRebate = true;
    bool ignoreSelection = false;
};

}  // namespace game
