/*
 * Keeps a blob's properties in one JSON map under fixed keys, which the accessors read and change
 * and GetBlobPropertiesJSON turns into text.
 */
#include "core/io/BlobDesc.h"

#include "core/UtilPlatform.h"
#include "core/io/UtilJson.h"

namespace game {

int32_t BlobDesc::m_dataVersion = 0;
bool BlobDesc::m_isMobile = false;

void BlobDesc::StaticInit(int32_t dataVersion) {
    m_dataVersion = dataVersion;
    m_isMobile = Util::IsMobileDevice();
}

// Version and device kind are copied from the statics here, so a later StaticInit doesn't change
// descriptors that exist.
BlobDesc::BlobDesc()
    : m_props(JsonValue::MakeMap({{"playerid", 0},
                                  {"playername", ""},
                                  {"blobtype", ""},
                                  {"blobkey", -1},
                                  {"blobversion", m_dataVersion},
                                  {"ismobile", m_isMobile},
                                  {"groupnaming", false}})) {}

std::string BlobDesc::GetBlobPropertiesJSON() const {
    return Util::JsonSerialize(m_props);
}

}  // namespace game
