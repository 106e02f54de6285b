#include "cfgclient/wizard/settings/DatabaseLogin.h"

#include <cstdlib>

DatabaseLogin DatabaseLogin::read(zunp_client::QDATAXmlBase& document, int firstField) {
    DatabaseLogin login;
    for (std::string* value :
         {&login.type, &login.name, &login.user, &login.password, &login.host, &login.port})
        document.GetValue(firstField++, *value);
    return login;
}

bool DatabaseLogin::isComplete() const {
    return atoi(type.c_str()) > 0 && !name.empty() && !host.empty() && !port.empty();
}

bool DatabaseLogin::isOracle() const {
    const int code = atoi(type.c_str());
    return code == 2 || code == 4;
}

std::string DatabaseLogin::jdbcUrl() const {
    return isOracle() ? "jdbc:oracle:thin:@" + host + ":" + port + ":" + name
                      : "jdbc:mysql://" + host + ":" + port + "/" + name;
}

std::string DatabaseLogin::jdbcDriver() const {
    return isOracle() ? "oracle.jdbc.driver.OracleDriver" : "com.mysql.jdbc.Driver";
}

std::string DatabaseLogin::hibernateDialect() const {
    return isOracle() ? "org.hibernate.dialect.Oracle10gDialect"
                      : "org.hibernate.dialect.MySQLDialect";
}

std::string DatabaseLogin::adminDialect() const {
    return isOracle() ? "org.hibernate.dialect.Oracle9Dialect" : hibernateDialect();
}

std::string DatabaseLogin::connectString() const {
    return "//" + host + ":" + port + "/" + name;
}

void DatabaseLogin::write(zunp_client::QDATAXmlBase& document, int firstField) const {
    for (const std::string* value : {&type, &name, &user, &password, &host, &port})
        document.SetValue(firstField++, *value);
}

void DatabaseLogin::writeJdbc(zunp_client::QDATAXmlBase& document) const {
    int field = 1;
    for (const std::string& value : {jdbcUrl(), jdbcDriver(), user, password})
        document.SetValue(field++, value);
}
