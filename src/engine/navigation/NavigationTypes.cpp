/*
 * Registers the components for walking agents, obstacles and surfaces with the type system.
 */
#include "engine/navigation/NavigationTypes.h"

#include "engine/navigation/NavAgent.h"
#include "engine/navigation/NavObstacle.h"
#include "engine/navigation/NavSurface.h"

namespace merivo {

void AddNavigationTypes() { Types::Add<NavAgent, NavObstacle, NavSurface>(); }

}
