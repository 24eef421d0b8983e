#pragma once

#include <string>

namespace merivo {

// The shortest text that reads back as the same number. Only what nobody writes in full has an exponent.
std::string NumberText(float number);
std::string NumberText(double number);

}
