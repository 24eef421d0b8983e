/*
 * Registers the three animation components, so that they are known as types.
 */
#include "engine/animation/AnimationTypes.h"

#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/animation/Mouth.h"

namespace merivo {

void AddAnimationTypes() { Types::Add<Animator, EyesAndHead, Mouth>(); }

}
