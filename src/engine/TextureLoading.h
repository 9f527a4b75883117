#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Texture.h"

namespace engine {

// Like Texture::LoadLater, for a picture whose file has been read already.
TexturePtr DecodeTextureLater(std::vector<uint8_t> bytes, const std::string& name, TextureOptions options = {});
// Of one that waits to be drawn.
void StartDecoding(const Texture& texture);

}  // namespace engine
