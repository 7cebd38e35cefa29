#include "engine/scene/body.h"

namespace engine {
KIND("body", BodyPart)
} // namespace engine
