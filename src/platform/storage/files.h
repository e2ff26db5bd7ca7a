#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Whole files. A path that is not absolute counts from the working folder. Nothing here throws.

std::optional<std::string> readFile(const std::string& path);  ///< Empty when it cannot be read.
/// The old file stays whole until the new one is on the disk, also when the power fails. False: nothing has changed.
bool writeFileSafely(const std::string& path, std::string_view content);  ///< Makes the folders above it.
/// The same without waiting for the disk: the old file stays whole until then, unless the power fails. `syncFile` waits.
bool writeFileUnsynced(const std::string& path, std::string_view content);
bool syncFile(const std::string& path);  ///< Waits for the disk. True also when it is gone.
/// A damaged file is never overwritten: it gets a new name, which is answered; empty when that failed.
std::string setFileAside(const std::string& path);
bool fileExists(const std::string& path);
bool copyFile(const std::string& from, const std::string& to);  ///< As safely as writing it.
/// FNV-1a; for bytes that follow others, `seed` is the hash of those.
std::uint64_t hashOf(std::string_view, std::uint64_t seed = 14695981039346656037u);
std::uintmax_t fileSize(const std::string& path);  ///< In bytes; 0 when there is none.
double creationTime(const std::string& path);      ///< When the file came into being, in seconds since 1970; 0 when there is none.
/// While the returned lock lives, no other program gets one for that folder.
/// After two seconds, or where nothing can be locked, one goes on without it.
std::shared_ptr<void> lockFolder(const std::string& path);
bool deleteFile(const std::string& path);  ///< True when it is gone, also when it never was.
/// Names without the folder, in order; none when there is no such folder. Half-written files of a killed program are left out.
std::vector<std::string> filesIn(const std::string& folder);
std::vector<std::string> filesIn(const std::string& folder,
        const std::string& pattern);                             ///< "Capture_*.png": * is anything, ? one character.
std::vector<std::string> stemsIn(const std::string& folder);     ///< Without their endings, too: "hall" for "hall.json".
std::vector<std::string> filesBelow(const std::string& folder);  ///< Those of its subfolders too: "doors/slidingDoor.json".

std::string dataFolder();  ///< Scenes, templates, sounds: what the game comes with.
void setDataFolder(const std::string&);
std::string persistentFolder();  ///< Preferences and saved games: where the player's system keeps them.
void setPersistentFolder(const std::string&);
