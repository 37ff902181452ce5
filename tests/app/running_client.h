// The whole client, on the packaged content and a data folder of its own, with a player before it.
#pragma once

#include <gmock/gmock.h>

#include "tests/support/client_player.h"
#include "tests/support/temp_folder.h"

class RunningClient : public testing::Test, private Tests::TempFolder, public Tests::ClientPlayer {
protected:
    RunningClient() : ClientPlayer(Path) { OwnCalendar(); }
};
