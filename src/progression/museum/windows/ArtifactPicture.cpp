/*
 * Shows an artifact either as a texture that depends on its quality or as a plain sprite, and
 * draws rows of stars.
 */
#include "progression/museum/windows/ArtifactPicture.h"

#include "config/settings/MuseumSettings.h"
#include "engine/ui/Templates.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {
namespace {

const engine::TemplateComponent<ArtifactPicture> s_artifactPicture("ArtifactPicture");

}  // namespace

void ArtifactPicture::Show(const Artifact& artifact, int qualityOffset) {
    const ArtifactDisplay* display = artifact.Display();
    const bool hasQualities = display && GlobalVars::UseArtifactShaders && !artifact.IsLegendary();
    // At most one of the two icons is active. Without display data both stay hidden, while the
    // glow still follows the legendary state.
    iconTexture->Object().SetActive(hasQualities);
    iconSprite->Object().SetActive(display && !hasQualities);
    legendaryGlow->SetActive(artifact.IsLegendary());
    if (hasQualities)
        Util::SetArtifactTexture(*iconTexture, artifact, qualityOffset);
    else if (display)
        Extensions::SetUISpriteNameUsingXmlId(iconSprite, display->spriteName);
}

void ShowArtifactStars(const ArtifactStars& stars, int count) {
    // With a count of 3, the first three stars are filled and the rest empty. Zero or less empties
    // them all.
    for (const auto& star : stars) star->SetSpriteName(count-- > 0 ? "star" : "star_empty");
}

}  // namespace game
