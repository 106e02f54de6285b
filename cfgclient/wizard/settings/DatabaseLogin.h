#pragma once

#include <string>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

// The connection to the platform's database, in the forms that its users read.
struct DatabaseLogin {
    std::string type;  // 1 and 3 MySQL, 2 and 4 Oracle
    std::string name;
    std::string user;
    std::string password;
    std::string host;
    std::string port;

    // From consecutive fields.
    static DatabaseLogin read(zunp_client::QDATAXmlBase& document, int firstField);
    bool operator==(const DatabaseLogin&) const = default;

    bool isComplete() const;  // the type and the whole address
    bool isOracle() const;    // else MySQL
    std::string jdbcUrl() const;
    std::string jdbcDriver() const;
    std::string hibernateDialect() const;
    std::string adminDialect() const;   // of the admin web application
    std::string connectString() const;  // of the bind tool

    // The values themselves, into consecutive fields.
    void write(zunp_client::QDATAXmlBase& document, int firstField) const;
    // The URL, driver, user and password, which are a web application's first fields.
    void writeJdbc(zunp_client::QDATAXmlBase& document) const;
};
