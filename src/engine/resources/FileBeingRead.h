#pragma once

#include <string>

namespace merivo {

/// So that whoever reads a file, and can use only a part of it, can say in which one something is wrong.
class FileBeingRead {
public:
    /// As the log names it, for as long as this lives.
    explicit FileBeingRead(std::string name, bool isModel = false);
    FileBeingRead(const FileBeingRead&) = delete;
    ~FileBeingRead();
    static const std::string& Name();
    /// How many models were read so far: each takes about a frame.
    static unsigned ModelCount();

private:
    std::string outer;
};

}
