#pragma once

namespace game {

// The public half of data/keys/development.pem, which signs the configurations of development builds.
inline constexpr const char* DEVELOPMENT_PUBLIC_KEY =
    "MIIBIjANBgkqhkiG9w0BAQEFAAOCAQ8AMIIBCgKCAQEAz5ifI/9dLy/G11GwHqhpTiTeEDLU087JyKGS+xsfLNJX2P3heUwxDVjH"
    "o7nZO4Vm4VnKx4h0xv5i5M+hOcsQfLOmrPkda5RB4is1JHPv1koyyxSz9HErzL/yTL6MC1a39ztOv6wO6eW12AGgHpF0nD97xYhe"
    "AmwHbnbRmLEeCBqyjzHoC2bn5Y7pBq4TP1KTpXX8VWA440q5ENNh9Gdm3iHCsuvGAGAcrb2qkq3sTGL1dT+PzPKIoXeY0pc7rIq1"
    "MaHJVX4n95xO9yn1/967TV8EeER85qlJHOAEKgVV1XSV0Ht+XYDmYeGaWjoYbNHipLod6MnOXZUYpV5qoD617QIDAQAB";

}  // namespace game
