#include "cfgclient/legacy/AddressRows.h"

#include <gtest/gtest.h>

#include "cfgclient/backend/documents/ServerDocuments.h"

namespace {

TEST(AddressRows, KeepWhatTheUserLeftAlone) {
    using Bare = AddressRows::Bare;
    const struct {
        const char* stored;
        Bare bare;
        const char *host, *port;
        const char* afterNewPort;
    } cases[] = {
        {"10.0.0.1:9000", Bare::Empty, "10.0.0.1", "9000", "10.0.0.1:5"},
        {"x:y:9000", Bare::Empty, "x:y", "9000", "x:y:5"},
        {"10.0.0.1", Bare::Empty, "", "", "NULL"},
        {"10.0.0.1", Bare::InBothEdits, "10.0.0.1", "10.0.0.1", "10.0.0.1:5"},
        {"NULL", Bare::InBothEdits, "", "", "NULL"},
        {"NULL", Bare::Empty, "", "", "NULL"},
        {"", Bare::Empty, "", "", "NULL"},
    };
    for (const auto& c : cases) {
        zunp_client::QDataDmsConfig dms;
        auto stored = [&] {
            std::string text;
            dms.GetValue(dms.kTcpDmzAddr1, text);
            return text;
        };
        dms.SetValue(dms.kTcpDmzAddr1, c.stored);
        QLineEdit host, port;
        AddressRows rows(dms, {{dms.kTcpDmzAddr1, &host, &port}}, c.bare);
        rows.load();
        EXPECT_EQ(host.text(), c.host) << c.stored;
        EXPECT_EQ(port.text(), c.port) << c.stored;
        rows.save();
        EXPECT_EQ(stored(), c.stored);
        port.setText("5");
        rows.save();
        EXPECT_EQ(stored(), c.afterNewPort) << c.stored;
    }
}

}  // namespace
