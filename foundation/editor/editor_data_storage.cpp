/*
 * Holds the one storage that EditorDataHelper hands out to all callers. Storage() puts an empty
 * fallback in place when it finds none, and SetStorage replaces whichever is there.
 */
#include "foundation/editor/editor_data_storage.h"

#include <stdexcept>

#include "engine/core/log.h"

namespace Quarvel {

namespace {

// One object plays all three roles, so Dropdown() and Levels() give back the object itself. Asset
// and level queries answer with nothing or 0 and additions are dropped, whereas the dropdown calls
// and GetStaticData throw std::logic_error.
class Default : public IEditorDataStorage, public IEditorDropdownStorage, public IEditorLevelStorage {
public:
    NameIds GetEntities(EntityType) override { return {}; }
    NameIds GetDefaultColors() override { return {}; }
    NameIds GetDefaultGradients() override { return {}; }
    NameIds GetDefaultTextures() override { return {}; }
    NameIds GetDefaultSprites() override { return {}; }
    NameIds GetDefaultPrefabs() override { return {}; }
    NameIds GetDefaultVideoClips() override { return {}; }
    NameIds GetDefaultLocales() override { return {}; }
    NameIds GetCosmeticsItems(CosmeticsItemType, int) override { return {}; }
    int GetAbilityId(int, int) override { return 0; }
    std::vector<std::string> GetLocales() override { return {}; }
    void AddLocale(const std::string&, const std::string&) override {}
    const std::map<int, std::string>& AllTechNames() override { return _techNames; }
    void SetPerk(int, int, int, int) override {}
    int CreatePerk(const std::string&) override { return 0; }
    IEditorDropdownStorage& Dropdown() override { return *this; }
    IEditorLevelStorage& Levels() override { return *this; }

    int AddDropdown(DropdownType, const std::string&) override { NotImplemented("AddDropdown"); }
    NameIds GetDropdown(DropdownType) override { NotImplemented("GetDropdown"); }

    int AddLevelNameId(LevelDropdownType, const std::string&) override { return 0; }
    NameIds GetLevelNameIds(LevelDropdownType) override { return {}; }
    NameIds GetLevelNameIds(GlobalPresetType) override { return {}; }
    NameIds GetConfigNameIds(bool) override { return {}; }

protected:
    void* GetStaticData(const std::type_info&) override { NotImplemented("GetStaticData"); }

private:
    // Being [[noreturn]], it lets callers that have a result type end without a return statement.
    [[noreturn]] static void NotImplemented(const std::string& operation) {
        throw std::logic_error(operation + " is not implemented without an editor storage");
    }

    // Stays empty; AllTechNames returns a reference and so needs a map that outlives the call.
    std::map<int, std::string> _techNames;
};

std::shared_ptr<IEditorDataStorage> Installed;

} // namespace

// A reference obtained from Storage() earlier is only good while the old storage has another
// owner, so fetch it anew after this call. Passing null makes the next Storage() log and install
// the fallback again.
void EditorDataHelper::SetStorage(std::shared_ptr<IEditorDataStorage> storage) {
    Installed = std::move(storage);
}

IEditorDataStorage& EditorDataHelper::Storage() {
    if (!Installed) {
        Engine::Log::Error("No setted editor storage");
        Installed = std::make_shared<Default>();
    }
    return *Installed;
}

} // namespace Quarvel
