/*
 * Runs SQL on one SQLite connection and turns values and rows into JSON and back. Each statement
 * is prepared at its first use, kept under its text and reset after every run. Transaction builds
 * on Run: it begins in its constructor and rolls back in its destructor unless Commit succeeded.
 */
#include "Database.h"

#include <stdexcept>

#include "Files.h"

namespace demo {

Database::Database(const std::filesystem::path& file) {
    Check(sqlite3_open(file.c_str(), &connection));
    int state = sqlite3_exec(connection, "PRAGMA schema_version", nullptr, nullptr, nullptr);
    if (state == SQLITE_NOTADB || state == SQLITE_CORRUPT) {
        // The message belongs to the connection and has to be copied before that is closed.
        std::string problem = sqlite3_errmsg(connection);
        sqlite3_close(connection);
        SetAside(file, problem);
        // The log of the damaged file must not be applied to the new one of the same name.
        for (const char* ending : {"-wal", "-shm"}) std::filesystem::remove(file.string() + ending);
        Check(sqlite3_open(file.c_str(), &connection));
    }
    sqlite3_busy_timeout(connection, 5000);
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = NORMAL");
}

Database::~Database() {
    // sqlite3_close refuses to close a connection that still has statements.
    for (const auto& [text, statement] : prepared) sqlite3_finalize(statement);
    sqlite3_close(connection);
}

void Database::Check(int result) const {
    if (result != SQLITE_OK) throw std::runtime_error(sqlite3_errmsg(connection));
}

// Integers are asked for before numbers in general, which include them. Booleans become 0 or 1,
// and arrays and objects are stored as their JSON text.
static int Bind(sqlite3_stmt* statement, int index, const Json& value) {
    if (value.is_null()) return sqlite3_bind_null(statement, index);
    if (value.is_boolean()) return sqlite3_bind_int(statement, index, value.get<bool>());
    if (value.is_number_integer()) return sqlite3_bind_int64(statement, index, value.get<int64_t>());
    if (value.is_number()) return sqlite3_bind_double(statement, index, value.get<double>());
    std::string text = value.is_string() ? value.get<std::string>() : value.dump();
    // SQLITE_TRANSIENT makes SQLite copy the text, which ends with this function.
    return sqlite3_bind_text(statement, index, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

static Json Column(sqlite3_stmt* statement, int index) {
    switch (sqlite3_column_type(statement, index)) {
        case SQLITE_NULL:
            return nullptr;
        case SQLITE_INTEGER:
            return sqlite3_column_int64(statement, index);
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, index);
        default:
            return std::string(reinterpret_cast<const char*>(sqlite3_column_text(statement, index)),
                               sqlite3_column_bytes(statement, index));
    }
}

std::vector<Json> Database::Run(const char* text, const std::vector<Json>& values) {
    // A reference into the map, so preparing the statement also stores it.
    sqlite3_stmt*& statement = prepared[text];
    if (!statement) Check(sqlite3_prepare_v3(connection, text, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
    for (size_t i = 0; i < values.size(); ++i) Check(Bind(statement, static_cast<int>(i) + 1, values[i]));

    std::vector<Json> rows;
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        Json row = Json::object();
        for (int i = 0; i < sqlite3_column_count(statement); ++i) {
            row[sqlite3_column_name(statement, i)] = Column(statement, i);
        }
        rows.push_back(row);
    }
    // Reset comes before the result is checked, so that a failed statement can be used again too.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    if (result != SQLITE_DONE) Check(result);
    return rows;
}

Transaction::~Transaction() {
    if (!isOpen) return;
    try {
        database.Run("ROLLBACK");
    } catch (const std::exception&) {
        // SQLite takes a transaction back by itself when the disk is full.
    }
}

void Transaction::Commit() {
    // If this throws, isOpen stays true and the destructor rolls back.
    database.Run("COMMIT");
    isOpen = false;
}

}
