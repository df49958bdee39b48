// Which storage a backup goes to, by weekday, time of the day and partition.
#include <gtest/gtest.h>

#include <cstdio>

#include "tests/failure.h"
#include "tests/profile/client-section.h"
#include "tests/releases.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;

// "6 22:00" is Saturday at ten in the evening.
tm timeOf(const char* text) {
    tm time = {};
    std::sscanf(text, "%d %d:%d", &time.tm_wday, &time.tm_hour, &time.tm_min);
    return time;
}

TEST(DeviceClasses, AreChosenByTimeAndPartition) {
    const char* const week = "DEVICE_CLASS a b USE_AT mon 2\nDEVICE_CLASS mirror USE_AT SUN sat";
    const char* const day = "DEVICE_CLASS M FROM 8:5 TO 12:00\nDEVICE_CLASS N FROM 12:00";
    const char* const partitions =
        "DEVICE_CLASS A ON_DBPARTITIONNUMS 0 2\nDEVICE_CLASS DEVICE_CLASS:B ON_DBPARTITIONNUMS 1 "
        "-1";
    const struct {
        const char* text;
        const char* time;
        int partition;
        const char* names;  // "none" when no statement applies
    } cases[] = {
        {"", "3 00:00", 5, "DEVICE_CLASS:STANDARD"},
        {week, "0 23:59", -1, "DEVICE_CLASS:MIRROR"},
        {week, "1 00:00", -1, "DEVICE_CLASS:A|DEVICE_CLASS:B"},
        {week, "2 23:59", -1, "DEVICE_CLASS:A|DEVICE_CLASS:B"},
        {week, "3 00:00", -1, "none"},
        {week, "6 00:00", -1, "DEVICE_CLASS:MIRROR"},
        {day, "1 08:04", -1, "none"},
        {day, "1 08:05", -1, "DEVICE_CLASS:M"},
        {day, "1 11:59", -1, "DEVICE_CLASS:M"},
        {day, "1 12:00", -1, "DEVICE_CLASS:N"},
        {day, "1 23:59", -1, "DEVICE_CLASS:N"},
        {"DEVICE_CLASS A TO 23:59", "1 23:59", -1, "none"},
        {"DEVICE_CLASS A FROM 22:00 TO 06:00", "1 23:00", -1, "none"},
        {"DEVICE_CLASS A FROM 25:70", "1 23:59", -1, "none"},
        {partitions, "1 12:00", 2, "DEVICE_CLASS:A"},
        {partitions, "1 12:00", -1, "DEVICE_CLASS:B"},
        {partitions, "1 12:00", 3, "none"},
    };
    for (const auto& [text, time, partition, names] : cases) {
        Client section = client(text, partition);
        const auto choose = [&section = section, time = time] {
            return section.getDeviceClass(timeOf(time));
        };
        if (std::string(names) == "none")
            EXPECT_TRUE(raises("PXL8402E", "", choose)) << text << " at " << time;
        else
            EXPECT_EQ(textOf(choose()), names) << text << " at " << time;
    }
}

TEST(DeviceClasses, WrongStatementsAreRefused) {
    const struct {
        const char* text;
        const char* identifier;
        const char* complaint;
    } cases[] = {
        {"A USE_AT 7", "PXL8366E", "USE_AT"},
        {"A USE_AT 4294967296", "PXL8366E", "USE_AT"},
        {"A USE_AT MONDAY", "PXL8368E", "USE_AT"},
        {"A USE_AT", "PXL8309E", "USE_AT"},
        {"A FROM 0800", "PXL8398E", "DEVICE_CLASS statement, the time after FROM"},
        {"A TO 08:00h", "PXL8398E", "TO"},
        {"A TO 8589934592:00", "PXL8398E", "TO"},
        {"A FROM 8:00 9:00", "PXL8308E", "FROM"},
        {"A FROM 8:00 FROM 9:00", "PXL8306E", "FROM"},
        {"A ON_DBPARTITIONNUMS X", "PXL8400E", "ON_DBPARTITIONNUMS"},
        {"A ON_DBPARTITIONNUMS -", "PXL8400E", "ON_DBPARTITIONNUMS"},
        {"A DEVICE_CLASS:a", "PXL8401E", "DEVICE_CLASS:A"},
    };
    for (const auto& [text, identifier, complaint] : cases) {
        Client section = client(std::string("DEVICE_CLASS ") + text);
        EXPECT_TRUE(raises(identifier, complaint, [&] {
            section.checkDeviceClassParameterConsistency();
        })) << text;
        EXPECT_TRUE(raises(identifier, complaint, [&] { section.getDeviceClass(tm()); })) << text;
    }
    // Among many, the wrong one is shown.
    Client many =
        client("DEVICE_CLASS A USE_AT MON\nDEVICE_CLASS B FROM 8h\nDEVICE_CLASS C USE_AT 2");
    const char* const statement = "The profile says: DEVICE_CLASS B FROM 8H\n";
    EXPECT_TRUE(
        raises("PXL8398E", statement, [&] { many.checkDeviceClassParameterConsistency(); }));
    EXPECT_TRUE(raises("PXL8398E", statement, [&] { many.getDeviceClass(tm()); }));
    Client nameless = client("DEVICE_CLASS USE_AT MON");
    EXPECT_TRUE(raises("PXL8309E", "DEVICE_CLASS",
                       [&] { nameless.checkDeviceClassParameterConsistency(); }));
}

TEST(DeviceClasses, AmbiguousStatementsAreShownInPairs) {
    Client section = client(
        "APPLICATION_TYPE KV7\n"
        "DEVICE_CLASS A FROM 00:00 TO 12:00\n"
        "DEVICE_CLASS \"B C\" FROM 12:00\n"
        "DEVICE_CLASS D USE_AT MON ON_DBPARTITIONNUMS 0\n"
        "DEVICE_CLASS E USE_AT MON ON_DBPARTITIONNUMS 1");
    EXPECT_TRUE(raises("PXL8566E",
                       "A FROM 00:00 TO 12:00\n\"B C\" FROM 12:00\n\n"
                       "A FROM 00:00 TO 12:00\nD USE_AT MON ON_DBPARTITIONNUMS 0\n\n"
                       "A FROM 00:00 TO 12:00\nE USE_AT MON ON_DBPARTITIONNUMS 1\n\n"
                       "\"B C\" FROM 12:00\nD USE_AT MON ON_DBPARTITIONNUMS 0\n\n"
                       "\"B C\" FROM 12:00\nE USE_AT MON ON_DBPARTITIONNUMS 1\n",
                       [&] { section.checkDeviceClassParameterConsistency(); }));
    EXPECT_TRUE(
        raises("PXL8402E", "", [] { client("DEVICE_CLASS A USE_AT 1").getDeviceClass(tm()); }));
    EXPECT_TRUE(raises("PXL8565E", "",
                       [&] { client("DEVICE_CLASS A\nDEVICE_CLASS B").getDeviceClass(tm()); }));
}

TEST(DeviceClasses, AreStoredWithTheirSchedule) {
    EXPECT_EQ(writtenAs(1, Client::DeviceClassSection()),
              recordOf<ZOL_UseatParameter>(1, "") +
                  "\nversion=45,ZOL_ZephmarkProfileClient::DeviceClassSection,1");
}

TEST(DeviceClasses, MustHaveADeviceSection) {
    Client section = client(
        "APPLICATION_TYPE KV7\nDEVICE_CLASS a b USE_AT MON\nDEVICE_CLASS a\n"
        "RQV_BACKUP YES\nRQV_BACKUP NO USE_FOR c DEVICE_CLASS:d");
    EXPECT_EQ(textOf(section.getReferencedDeviceClasses("DEVICE_CLASS")),
              "DEVICE_CLASS:A|DEVICE_CLASS:B|DEVICE_CLASS:A");
    EXPECT_EQ(textOf(section.getReferencedDeviceClasses("RQV_BACKUP")),
              "DEVICE_CLASS:C|DEVICE_CLASS:D");
    ZOL_Profile::Values existing = listOf({"DEVICE_CLASS:A", "DEVICE_CLASS:D"});
    EXPECT_TRUE(
        raises("PXL8601E",
               "- DEVICE_CLASS refers to DEVICE_CLASS:B\n- RQV_BACKUP refers to DEVICE_CLASS:C\n",
               [&] { section.assertDeviceClasses(existing); }));
}

TEST(TapeBackups, AreDecidedForEachDeviceClass) {
    const struct {
        const char* text;
        const char* type;
    } cases[] = {
        {"", "NO"},
        {"RQV_BACKUP YES\nRQV_BACKUP NO USE_FOR b", "YES"},
        {"RQV_BACKUP YES\nRQV_BACKUP NO USE_FOR b DEVICE_CLASS:a", "NO"},
        {"RQV_BACKUP YES USE_FOR b", "NO"},
        {"RQV_BACKUP latest", "YES LATEST"},
        {"RQV_BACKUP rqv_only mandate latest", "RQV_ONLY MANDATE LATEST"},
        {"RQV_BACKUP NO YES", "YES"},
        {"RQV_BACKUP YES USE_FOR a\nRQV_BACKUP WRONG", "YES"},
    };
    for (const auto& [text, type] : cases) {
        Client section = client("APPLICATION_TYPE KV7\n" + std::string(text));
        ZOL_CString offload;
        EXPECT_EQ(
            Client::getRqvBackupTypeAsString(section.getRqvBackupType("DEVICE_CLASS:A", offload)),
            type)
            << text;
        EXPECT_EQ(offload, "OFFLOAD");
        EXPECT_EQ(section.isOffloadTapeBackup("DEVICE_CLASS:A"), std::string(type) != "NO");
    }
}

TEST(TapeBackups, ContradictionsAreRefused) {
    const struct {
        const char* text;
        const char* identifier;
        const char* complaint;
    } cases[] = {
        {"RQV_BACKUP YES RQV_ONLY", "PXL8404E", "RQV_BACKUP YES RQV_ONLY"},
        {"RQV_BACKUP YES\nRQV_BACKUP NO", "PXL8403E", "USE_FOR"},
        {"RQV_BACKUP USE_FOR A", "PXL8309E", "RQV_BACKUP"},
        {"RQV_BACKUP YES FOR A", "PXL8603E", "FOR"},
    };
    for (const auto& [text, identifier, complaint] : cases) {
        Client section = client("APPLICATION_TYPE KV7\n" + std::string(text));
        EXPECT_TRUE(raises(identifier, complaint, [&] { section.isOffloadTapeBackup(""); }))
            << text;
    }
}

TEST(TapeBackups, CanBeSwitched) {
    Client section = client("APPLICATION_TYPE KV7\nRQV_BACKUP NO");
    section.setOffloadSupport(true);
    EXPECT_EQ(valuesOf(section, "RQV_BACKUP"), "NO");
    section.setOffloadSupport(false);
    EXPECT_FALSE(
        section.getKeywords(Client::KEYWORDS_ALL, Client::KEYWORDS_STRICT).contains("RQV_BACKUP"));
    section.setOffloadSupport(true);
    EXPECT_EQ(valuesOf(section, "RQV_BACKUP"), "LATEST");
}

}  // namespace
