#include "engine/resources/FileBeingRead.h"

#include <utility>

namespace merivo {

static std::string current;

FileBeingRead::FileBeingRead(std::string name) : outer(std::exchange(current, std::move(name))) {}
FileBeingRead::~FileBeingRead() { current = std::move(outer); }
const std::string& FileBeingRead::Name() { return current; }

}
