#include "cfgclient/backend/documents/DiskInfoList.h"

#include <gtest/gtest.h>

#include "tests/support/TempFolder.h"

namespace {

using namespace zunp_client;

TEST(DiskInfoList, TakesInAListing) {
    TempFolder folder;
    CDiskInfoList list;
    EXPECT_EQ(list.Load(folder.path("none").c_str()), -1);
    EXPECT_EQ(list.Load(folder.write("a", "Disk0\tp (500.00GB)\n").c_str()), 0);
    std::string listing = folder.write("b",
                                       "[[Disk List]]\r\n[Disk Name]\t[Disk Path] size\r\n"
                                       "Disk1\tPhysicalDrive1 (9.00GB)\r\n"
                                       "Disk2\tPhysicalDrive2 (8.99GB)\r\n"
                                       "Disk3\tPhysicalDrive3 (700.00MB)\r\n"
                                       "Disk4\tiqn.a (1.50TB)\r\n"
                                       "Disk5\tPhysicalDrive5 (500.00GB)\r\n"
                                       "B\nGB\nGB(\n \t\n\n"
                                       "[[TXVD List]]\n"
                                       "Disk5\tPhysicalDrive5 (500.00GB)\nDisk6 x");
    EXPECT_EQ(list.Load(listing.c_str()), 0);
    EXPECT_EQ(list.RemoveDisk("B"), 0);
    std::map<std::string, CDiskInfo> disks;
    list.GetDiskList(disks);
    struct {
        const char *name, *path, *size;
        int section;
    } expected[] = {{"Disk1", "PhysicalDrive1", "009.00GB", 1},
                    {"Disk4", "iqn.a", "", 1},
                    {"Disk5", "PhysicalDrive5", "500.00GB", 2},
                    {"Disk6", "", "", 2}};
    ASSERT_EQ(disks.size(), std::size(expected));
    for (const auto& disk : expected) {
        const CDiskInfo& found = disks[disk.name];
        EXPECT_EQ(found.GetName(), disk.name);
        EXPECT_EQ(found.GetPath(), disk.path);
        EXPECT_EQ(found.GetSize(), disk.size);
        EXPECT_EQ(found.GetSection(), disk.section);
        EXPECT_EQ(list.IsTxvdDisk(disk.name), disk.section == 2);
    }
    EXPECT_EQ(list.AddDisk("Disk5", CDiskInfo()), -1);
    EXPECT_TRUE(list.IsTxvdDisk("Disk5"));
    EXPECT_EQ(list.AddDisk("Disk7", CDiskInfo()), 0);
}

TEST(DiskInfoList, ReadsTheProgressOfAFormat) {
    TempFolder folder;
    EXPECT_EQ(ParseFormatProgress(folder.path("none").c_str()), -1);
    struct {
        const char* text;
        int progress;
    } cases[] = {
        {"", 0},
        {"formatting (99%)\r", 0},
        {"Writing header (10%)\rWriting header (100%)\rWriting block description (70%)\r"
         "Writing block info (20%)\rWriting block info (40%)",
         70},
        {"Writing header (100%)\rWriting block info (40%)\rWriting block info (5", 70},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ParseFormatProgress(folder.write("f", c.text).c_str()), c.progress) << c.text;
}

}  // namespace
