#include "cfgclient/legacy/CacheFolders.h"

#include <gtest/gtest.h>

#include "tests/support/ShownMessages.h"
#include "tests/support/TempFolder.h"

namespace {

TEST(CacheFolders, AFailureIsToldAndKeepsNoOtherFolder) {
    TempFolder folder;
    ShownMessages messages;
    QDir dir;
    const QString root = QString::fromStdString(folder.path(""));
    ASSERT_TRUE(dir.mkpath(root + "/DMS"));
    CreateCacheFolders(dir, root);
    EXPECT_EQ(messages.take(), "");
    EXPECT_EQ(QDir(root).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 37);

    CreateCacheFolders(dir, root + "/none");
    const QStringList told = messages.take().split('\n');
    EXPECT_EQ(told.size(), 37);
    EXPECT_EQ(told[2], "Cfgdesk Tool: MTD filefolder create failed!");
}

}  // namespace
