#include "platform/ui/long_waits.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "platform/tables/host_file.h"
#include "support/ui/test_user.h"

// The wait itself is long; only the question is tried here.
TEST(LongWaits, TheUserDecidesWhetherToWaitOn) {
    askAboutLongWaits();
    TestUser user;
    user.answer("NÃO RESPONDE", "Sim");
    EXPECT_TRUE(HostFile::onLongWait("/tabela"));
    user.answer("NÃO RESPONDE", "Não");
    EXPECT_FALSE(HostFile::onLongWait("/tabela"));
    HostFile::onLongWait = nullptr;
}
