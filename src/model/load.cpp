#include <algorithm>
#include <iostream>
#include <set>

#include "model/import.h"
#include "model/opt_file.h"
#include "platform/derived_files.h"
#include "platform/files.h"

namespace {

// The name comes from a list, which may name any file: only models are ever written.
bool IsOptName(std::string_view name)
{
    return platform::IsSameName(name.substr(std::min(name.rfind('.'), name.size())), ".opt");
}

// "ivfiles\hackle.opt" is kept as "ivfiles\hackle.op0" or "ivfiles\hackle.op1", by its layout.
// Without such a copy the file itself is not changed.
void SaveUpgradedModel(std::string_view name, std::span<const std::uint8_t> file,
                       const OptModel& upgraded)
{
    const bool was_oldest = upgraded.layout == OptLayout::Oldest;
    std::string backup(name);
    backup.back() = was_oldest ? '0' : '1';
    if (!platform::WriteFile(backup, file)) return;
    // A file moves up one layout with each load.
    platform::WriteFile(name, WriteOptModel(*upgraded.model,
                                            was_oldest ? OptLayout::Previous : OptLayout::Current));
}

std::unique_ptr<Model> LoadOptModel(std::string_view name, std::span<const std::uint8_t> file)
{
    OptModel read = ReadOptModel(file);
    FinishModel(*read.model);
    if (read.layout != OptLayout::Current) {
        UpgradeModel(*read.model);
        if (IsOptName(name)) SaveUpgradedModel(name, file, read);
    }
    return std::move(read.model);
}

std::unique_ptr<Model> ImportModel(std::string_view name, const std::string& source,
                                   std::span<const std::uint8_t> scene)
{
    auto model = BuildModelFromInventor(
        ParseInventorFile({reinterpret_cast<const char*>(scene.data()), scene.size()}));
    // Where nothing can be written the next flight imports it again.
    if (IsOptName(name)) platform::WriteDerivedFile(name, WriteOptModel(*model), source);
    return model;
}

std::unique_ptr<Model> LoadOrImportModel(std::string_view name)
{
    const std::string source = std::string(name.substr(0, name.find('.'))) + ".iv";
    const auto file = platform::ReadFile(name);
    if (file.IsUnreadable()) throw ModelError(file.fault);
    try {
        if (file && platform::IsDerivedFileCurrent(name, source)) return LoadOptModel(name, *file);
    } catch (const ModelError& error) {
        if (!platform::WasDerivedHere(name) || !platform::FindFile(source)) throw;
        std::cerr << "cannot read " << name << ": " << error.what() << "; " << source
                  << " is imported again\n";
    }
    const auto scene = platform::ReadFile(source);
    if (!scene) throw ModelError(scene.fault);
    return ImportModel(name, source, *scene);
}

// Several nodes may share a texture, which must be fitted only once.
void FitTexturesToDisplay(const Model& model)
{
    std::set<Texture*> textures;
    ForEachNode(model.nodes, [&textures](const ModelNode& node) {
        Texture* texture = node.GetTexture();
        if (texture && textures.insert(texture).second) FitTextureToDisplay(*texture);
    });
}

}  // namespace

std::unique_ptr<Model> ReadModel(std::string_view file_name)
{
    auto model = LoadOrImportModel(file_name);
    FitTexturesToDisplay(*model);
    return model;
}

std::unique_ptr<Model> LoadModel(std::string_view file_name)
{
    try {
        return ReadModel(file_name);
    } catch (const ModelError& error) {
        std::cerr << "cannot read " << file_name << ": " << error.what() << '\n';
        return nullptr;
    }
}
