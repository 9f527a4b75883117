#include "engine/Math.h"

namespace engine {

Vector3 Quaternion::EulerAngles() const {
    const float sinX = 2.0f * (w * x - y * z);
    const auto positive = [](float radians) {
        const float degrees = radians / DEG_TO_RAD;
        return degrees < 0 ? degrees + 360.0f : degrees;
    };
    if (std::fabs(sinX) > 0.999999f) {  // looking straight up or down: only the sum of the other two is known
        return {positive(std::copysign(PI / 2, sinX)),
                positive(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))), 0};
    }
    return {positive(std::asin(sinX)), positive(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))),
            positive(std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)))};
}

}  // namespace engine
