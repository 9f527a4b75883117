/*
 * Gives fixed answers for texts and graphics bundles: the language is "en-us", bundles count as
 * ready, and handing over texts has no effect. Nothing here keeps state, so the calls may come in
 * any order.
 */
#include "content/BundleMgr.h"
#include "content/LocMgr.h"
#include "content/MiscMessageMgr.h"
#include "content/PreConfigLocMgr.h"
#include "core/CultureInfo.h"
#include "engine/Pending.h"

namespace game {

PENDING("texts in several languages and graphics bundles: everything else that their headers declare");

std::string LocMgr::GetCurrentLanguage() {
    return "en-us";
}
std::string LocMgr::GetDeviceLanguage() {
    return "en-us";
}
void LocMgr::SetLanguage(std::string_view) {}
int32_t LocMgr::GetLocVersion() {
    return 0;
}
std::string LocMgr::Get(LocID) {
    return {};
}
void LocMgr::HandoffText(std::string_view, LocID&) {}
void LocMgr::BeginTextHandoff() {}
void LocMgr::EndTextHandoff() {}
void LocMgr::Close() {}

std::optional<std::string> MiscMessageMgr::Find(std::string_view id) {
    // The id serves as its own text, so the result has a value for every id, even an unknown one.
    return std::string(id);
}
std::string FlavorTextMgr::GetWithLoc(std::string_view) {
    return {};
}
void PreConfigLocMgr::Load(std::string_view) {}

BundleUtil::Variant BundleMgr::GetDeviceVariant() {
    return {};
}
bool BundleMgr::IsReady(LoadingGate) {
    return true;
}
// False whatever the arguments, and the scene object isn't touched.
bool BundleMgr::AddRef(std::string_view, engine::SceneObject&, bool) {
    return false;
}
void BundleMgr::Terminate() {}

std::string ToText(BundleUtil::Compression compression) {
    // Indexed by the enumerator's value, so the names must stay in the order of Compression; value
    // 1 gives "ETC".
    constexpr const char* NAMES[] = {"DXT", "ETC", "PVRTC"};
    return NAMES[static_cast<size_t>(compression)];
}
std::string ToText(BundleUtil::Quality quality) {
    // Any value other than HD reads as "SD".
    return quality == BundleUtil::Quality::HD ? "HD" : "SD";
}

}  // namespace game
