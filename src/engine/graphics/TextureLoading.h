#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"

namespace engine {

// Beyond this much GPU memory, textures that haven't been wanted for so many frames are evicted.
inline constexpr size_t ROOM_FOR_TEXTURES = size_t{96} << 20;
inline constexpr uint32_t FRAMES_TO_KEEP_TEXTURES = 120;

// Like Texture::LoadLater, but nothing is decoded before it is wanted: of an atlas's pages most are never seen.
TexturePtr LoadTextureWhenWanted(const std::string& path, TextureOptions options = {});
TexturePtr DecodeTextureWhenWanted(std::vector<uint8_t> bytes, const std::string& name, TextureOptions options = {});

// From now on, wanting one of these textures loads all of them.
void SeeTogether(std::span<const TexturePtr> textures);

void WantTexture(const Texture& texture);      // it is drawn now
void WantTextureSoon(const Texture& texture);  // it may be drawn soon; a run that draws nothing decodes nothing
// Uploads decoded textures, as many as the frame has time for. Called by the frame loop before it draws.
void HandOverTextures();
// Waits for a texture that is being loaded, as long as the frame can spare, so that new objects don't appear without
// it.
void AwaitTexture(const Texture& texture);

}  // namespace engine
