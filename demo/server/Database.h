#pragma once

#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "Json.h"

namespace demo {

/// An SQLite file that is complete after each committed transaction, however the process ends.
class Database {
public:
    explicit Database(const std::filesystem::path& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    /// Runs a statement of the program's own; whatever comes from outside is a value. A row is an object with a member
    /// for each column.
    template <class... Values>
    std::vector<Json> Run(const char* statement, const Values&... values) {
        return Run(statement, std::vector<Json>{Json(values)...});
    }

    int64_t NewestId() const { return sqlite3_last_insert_rowid(connection); }

private:
    std::vector<Json> Run(const char* statement, const std::vector<Json>& values);
    void Check(int result) const;

    sqlite3* connection = nullptr;
    std::map<std::string, sqlite3_stmt*> prepared;
};

/// Takes everything back unless it is committed.
class Transaction {
public:
    explicit Transaction(Database& database) : database(database) { database.Run("BEGIN IMMEDIATE"); }
    ~Transaction();
    void Commit();

private:
    Database& database;
    bool isOpen = true;
};

}
