#include <gtest/gtest.h>

#include <fstream>

#include "media/avsplit/io/FileFactory.h"
#include "media/avsplit/io/ZelkUrl.h"
#include "tests/support/TempFolder.h"

namespace Norvale::Avsplit {
namespace {

constexpr const char* kZelkFile = "zelk://admin:a:b@c@10.0.0.1:9000/bucket/file";

TEST(ZelkUrl, takesItsPartsApart) {
    URLInfo url;
    ASSERT_TRUE(ParseUrl(kZelkFile, url));
    EXPECT_EQ(url.strUserName, "admin");
    EXPECT_EQ(url.strPassword, "a:b@c");
    EXPECT_EQ(url.strIP, "10.0.0.1");
    EXPECT_EQ(url.nPort, 9000);
    EXPECT_EQ(url.strFileName, "bucket/file");
    EXPECT_TRUE(ParseUrl("zelk://u:p@host:1/", url));
    for (const char* wrong : {"zelk://host:1/f", "zelk://:p@host:1/f", "zelk://u:@host:1/f",
                              "zelk://u:p@:1/f", "zelk://u:p@host:/f", "zelk://u:p@host:1", "/f"}) {
        EXPECT_FALSE(ParseUrl(wrong, url)) << wrong;
        EXPECT_EQ(url.strPassword, "");
    }
}

TEST(FileAccess, readsFilesOfTheStorageCluster) {
    IFileManipPtr file = CFileFactory::createFileManipObj(kZelkFile, READ_ONLY);
    ASSERT_TRUE(file->IsOpen());
    EXPECT_STREQ(file->GetFileName(), kZelkFile);
    ASSERT_TRUE(file->SetPos(100, SP_FILE_BEGIN));
    EXPECT_EQ(file->GetSize(), 10'000);
    std::string bytes(20'000, '.');
    ASSERT_EQ(file->ReadFile(bytes.data(), 20'000), 9'900);  // from the position before, to the end
    for (size_t i = 0; i < 9'900; ++i) ASSERT_EQ(bytes[i], static_cast<char>(i + 100));
    EXPECT_EQ(file->ReadFile(bytes.data(), 1), 0);
}

TEST(FileAccess, givesAClosedFileForWhatCannotBeOpened) {
    for (const char* name :
         {"zelk://admin:wrong@10.0.0.1:9000/bucket/file", "zelk://admin:a:b@c@10.0.0.1:9000/other",
          "zelk://10.0.0.1:9000/bucket/file", "/nowhere/file", "",
          static_cast<const char*>(nullptr)}) {
        IFileManipPtr file = CFileFactory::createFileManipObj(name, READ_ONLY);
        ASSERT_TRUE(file);
        EXPECT_FALSE(file->IsOpen());
        EXPECT_EQ(file->GetSize(), 1);
        char byte;
        EXPECT_EQ(file->ReadFile(&byte, 1), 0);
    }
    EXPECT_FALSE(CFileFactory::createFileManipObj(kZelkFile, READ_WRITE)->IsOpen());
}

TEST(FileAccess, writesAndReadsLocalFiles) {
    TempFolder folder;
    std::string name = folder.path("file");
    IFileManipPtr file = CFileFactory::createFileManipObj(name.c_str(), WRITE_SUPER);
    EXPECT_EQ(file->WriteFile("0123456789", 10), 10);
    EXPECT_TRUE(file->CloseFile());
    EXPECT_FALSE(file->CloseFile());
    EXPECT_EQ(file->WriteFile("x", 1), 0);
    file = CFileFactory::createFileManipObj(name.c_str(), READ_ONLY);
    char bytes[4] = {};
    EXPECT_EQ(file->GetSize(), 10);
    file->SetPos(-3, SP_FILE_END);
    EXPECT_EQ(file->ReadFile(bytes, 3), 3);
    EXPECT_STREQ(bytes, "789");
}

}  // namespace
}  // namespace Norvale::Avsplit
