#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Texture.h"

namespace engine {

// Like Texture::LoadLater, for a picture whose file has been read already. It isn't decoded before somebody draws it or
// StartDecoding is called.
TexturePtr DecodeTextureLater(std::vector<uint8_t> bytes, const std::string& name, TextureOptions options = {});
void StartDecoding(const Texture& texture);

}  // namespace engine
