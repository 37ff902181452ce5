// Sends the source texts to the localisation service, and takes the translations back. The service's key is
// the environment variable QUARVEL_LOCALE_KEY.
#pragma once

#include "design_data/storage/content_records.h"
#include "engine/tasks/task.h"

namespace Quarvel {

class EditorDataProcessor;

/// One group of texts, or all. Both tell whether they have succeeded; the log says why not. The registry
/// outlives the task.
namespace LocaleLoader {

Engine::Task<bool> Export(EditorDataProcessor& registry, std::optional<GridlyMetaType> type);
/// Asks the registry to save what has changed.
Engine::Task<bool> Import(EditorDataProcessor& registry, std::optional<GridlyMetaType> type);

} // namespace LocaleLoader
} // namespace Quarvel
