/*
 * Keeps one current name for the whole program: each object puts its own in place and gives back
 * the outer one at its end, so nested objects have to end in reverse order.
 */
#include "engine/resources/FileBeingRead.h"

#include <utility>

namespace merivo {

static std::string current;
static unsigned modelCount = 0;

FileBeingRead::FileBeingRead(std::string name, bool isModel) : outer(std::exchange(current, std::move(name))) {
    modelCount += isModel;
}
FileBeingRead::~FileBeingRead() { current = std::move(outer); }
const std::string& FileBeingRead::Name() { return current; }
unsigned FileBeingRead::ModelCount() { return modelCount; }

}
