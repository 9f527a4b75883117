#pragma once

#include <cstdint>
#include <fstream>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

// The files that the client keeps on the device, all below one data folder, and the local profile among them.
//
// A file is never overwritten in place: its new content goes to a file beside it, which takes the old one's name once
// it is whole and flushed. So a kill or a full disk leaves the old content.
namespace game::IOUtil {

// Names come from servers too. A name that would lead out of its folder gives an empty path, which nothing opens.
bool IsPlainFileName(std::string_view name);

std::string PersistentDataPath();  // the engine's data folder, with a slash at the end
std::string GetLocalFilePath(std::string_view filename, std::string_view subdir);        // makes the folder
std::string GetLocalFilePathString(std::string_view filename, std::string_view subdir);  // makes nothing
std::string GetSavePath(std::string_view fileNameWithoutExt);
void EnsureFileDirectoryExists(const std::string& filePath);
// There are no device backups to leave files out of.
inline void DeviceSetNoBackup(const std::string&) {}

// Missing when there is no such file or it can't be read. A byte-order mark is left out.
std::optional<std::string> ReadTextFile(const std::string& fullFilename);
bool ReadFileBytes(const std::string& fullFilename, std::vector<uint8_t>& bytes);
// Writes the contents and a line break. A failure is also reported to the application, on the main thread.
bool WriteTextFile(const std::string& fullFilename, std::string_view contents);

// A stream into a file that takes the place of filePath when Close says so. Without Close, nothing has happened.
class FileWriter : public std::ofstream {
  public:
    explicit FileWriter(std::string filePath);
    FileWriter(FileWriter&& other) noexcept;
    ~FileWriter() override;
    bool Close();

  private:
    std::string m_path, m_newPath;
};
FileWriter OpenWrite(const std::string& filePath);
std::ifstream OpenRead(const std::string& filePath);

bool CreateLogFile(std::string_view filename);
void WriteToLogFile(const std::string& output);
void CloseLogFile();
bool IsLogOpen();

// The local profile: a small XML document of device-side choices. One is open at a time, and every change of it is
// saved at once. Main thread only.
bool CreateOrLoadLocalProfile(std::string_view profile_name);
void CloseLocalProfile();
bool SaveProfile(const pugi::xml_document& xml, const std::string& path);
// Records the player as the last one, and opens that player's profile.
void SaveLastProfileId(std::string_view key1, int32_t key2, int32_t val);

bool ReadBoolFromLocalProfileRoot(std::string_view key, bool defVal);
void WriteBoolToLocalProfileRoot(std::string_view key, bool val);
std::string ReadValueFromLocalProfileRoot(std::string_view key, std::string_view default_value);
std::string ReadValueFromLocalProfile(std::string_view key, std::string_view default_value);
void WriteValueToLocalProfile(std::string_view key, std::string_view val);
bool HasIntValueInLocalProfile(std::string_view key);
int32_t ReadIntValueFromLocalProfile(std::string_view key, int32_t default_value);
void WriteIntValueToLocalProfile(std::string_view key, int32_t val);
// The second number is part of the callers' key, but not of the file.
int32_t ReadIntValueFromLocalProfile2(std::string_view key, int32_t, int32_t default_value);
void WriteIntValueToLocalProfile2(std::string_view key, int32_t, int32_t val);

void WriteValueToDefaultProfile(std::string_view key, std::string_view val);
bool WriteIntValueToProfile(pugi::xml_document& profile, const std::string& profilePath, std::string_view key, int32_t,
                            int32_t val);

// Each tells whether it changed anything.
bool GetOrCreateProfileNode(pugi::xml_document& xml, std::string_view key, pugi::xml_node& node);
bool SetProfileText(pugi::xml_node element, std::string_view value);
bool SetProfileAttribute(pugi::xml_node element, std::string_view key, std::string_view value);

}  // namespace game::IOUtil
