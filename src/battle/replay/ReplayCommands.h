#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "app/MainContext.h"
#include "battle/army/TroopModel.h"
#include "battle/session/BattleMgr.h"
#include "engine/Math.h"

// The attacker's inputs as a replay keeps them. On playback each calls the entry point that the live input called.
namespace game {

class JsonValue;
class PlayerModel;

class IReplayCommand {
  public:
    virtual ~IReplayCommand() = default;
    static std::shared_ptr<IReplayCommand> Create(std::string_view type);  // null for an unknown type

    virtual std::string_view GetCommandType() const = 0;
    virtual JsonValue GetSaveObject() const = 0;
    // False when a value is missing or can't be played: the record comes from another player's device.
    virtual bool LoadObject(const JsonValue& save) = 0;
    virtual void Execute() = 0;
    void SetPlayerModel(PlayerModel* attacker) { m_playerModel = attacker; }

    int32_t id = 0;

  protected:
    JsonValue BeginSaveObject() const;  // type and id

    PlayerModel* m_playerModel = nullptr;
};

class TroopRequestReplayCommand final : public IReplayCommand {
  public:
    static constexpr std::string_view TYPE = "TroopRequestReplayCommand";
    TroopRequestReplayCommand() = default;
    TroopRequestReplayCommand(const TroopModel& model, engine::Vector3 place) : troopModel(model), position(place) {}
    std::string_view GetCommandType() const override { return TYPE; }
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue& save) override;
    void Execute() override;

    TroopModel troopModel;
    engine::Vector3 position;
};

class SpellCastReplayCommand final : public IReplayCommand {
  public:
    static constexpr std::string_view TYPE = "SpellCastReplayCommand";
    SpellCastReplayCommand() = default;
    explicit SpellCastReplayCommand(const SpellCastConfig& cast);
    std::string_view GetCommandType() const override { return TYPE; }
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue& save) override;
    void Execute() override;

  private:
    SpellCastConfig m_castSpellConfig;  // without its caster
    int32_t m_casterId = -1;
};

class SelectObjectReplayCommand final : public IReplayCommand {
  public:
    static constexpr std::string_view TYPE = "SelectObjectReplayCommand";
    std::string_view GetCommandType() const override { return TYPE; }
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue& save) override;
    void Execute() override;

    int32_t deployedTroopCount = 0;  // which of the deployed units, counted from 1
};

class SelectedObjectMoveReplayCommand final : public IReplayCommand {
  public:
    static constexpr std::string_view TYPE = "SelectedObjectMoveReplayCommand";
    std::string_view GetCommandType() const override { return TYPE; }
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue& save) override;
    void Execute() override;

    engine::Vector3 movePosition;
};

// Drops the marker from which a whole army comes out. Its units follow as commands of their own.
class DropArmyReplayCommand : public IReplayCommand {
  public:
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue& save) override;
    void Execute() override;

  protected:
    DropArmyReplayCommand(TagEnum marker, BattleMgr::BattleStartReason reason, engine::Vector3 position)
        : m_marker(marker), m_reason(reason), m_pos(position) {}

  private:
    TagEnum m_marker;
    BattleMgr::BattleStartReason m_reason;
    engine::Vector3 m_pos;
};

class DropDonatedTroopsReplayCommand final : public DropArmyReplayCommand {
  public:
    static constexpr std::string_view TYPE = "DropDonatedTroopsReplayCommand";
    explicit DropDonatedTroopsReplayCommand(engine::Vector3 position = {})
        : DropArmyReplayCommand(TagEnum::donated_troops_marker, BattleMgr::BattleStartReason::DonatedTroopDrop,
                                position) {}
    std::string_view GetCommandType() const override { return TYPE; }
};

class DropMercenariesReplayCommand final : public DropArmyReplayCommand {
  public:
    static constexpr std::string_view TYPE = "DropMercenariesReplayCommand";
    explicit DropMercenariesReplayCommand(engine::Vector3 position = {})
        : DropArmyReplayCommand(TagEnum::mercenary_army_marker, BattleMgr::BattleStartReason::MercTroopDrop, position) {}
    std::string_view GetCommandType() const override { return TYPE; }
};

// Its save object also carries the recorded draws of the current replay. ReplayData reads those values, not the command.
class EndBattleCommand final : public IReplayCommand {
  public:
    static constexpr std::string_view TYPE = "EndBattleCommand";
    explicit EndBattleCommand(bool battleLog = false, int32_t frameOffset = 0)
        : m_battleLog(battleLog), m_frameOffset(frameOffset) {}
    std::string_view GetCommandType() const override { return TYPE; }
    JsonValue GetSaveObject() const override;
    bool LoadObject(const JsonValue&) override { return true; }
    void Execute() override;

  private:
    bool m_battleLog;
    int32_t m_frameOffset;
};

}  // namespace game
