#include "engine/scene/body.h"

namespace engine {
KIND("body", BodyShape)
} // namespace engine
