#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/io/JsonValue.h"

namespace game {

// One blob of player data on the game server: whose and what it is, and its content.
class BlobDesc {
  public:
    // Once at start, with the save-data version, before any descriptor is made.
    static void StaticInit(int32_t dataVersion);

    BlobDesc();

    std::string Data;  // the content, no part of the properties

    int32_t PlayerId() const { return m_props["playerid"].ToInt(); }
    std::string PlayerName() const { return m_props["playername"].ToText(); }
    std::string BlobType() const { return m_props["blobtype"].ToText(); }
    int32_t BlobKey() const { return m_props["blobkey"].ToInt(); }
    int32_t BlobVersion() const { return m_props["blobversion"].ToInt(); }
    bool IsMobile() const { return m_props["ismobile"].ToBool(); }
    bool UseGroupNamingScheme() const { return m_props["groupnaming"].ToBool(); }

    void PlayerId(int32_t value) { m_props.Set("playerid", value); }
    void PlayerName(std::string_view value) { m_props.Set("playername", value); }
    void BlobType(std::string_view value) { m_props.Set("blobtype", value); }
    void BlobKey(int32_t value) { m_props.Set("blobkey", value); }
    void BlobVersion(int32_t value) { m_props.Set("blobversion", value); }
    void IsMobile(bool value) { m_props.Set("ismobile", value); }
    void UseGroupNamingScheme(bool value) { m_props.Set("groupnaming", value); }

    std::string GetBlobPropertiesJSON() const;

  private:
    static int32_t m_dataVersion;
    static bool m_isMobile;

    JsonValue m_props;
};

}  // namespace game
