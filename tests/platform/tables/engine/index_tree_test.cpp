#include "platform/tables/engine/index_tree.h"

#include <random>
#include <set>

namespace {

// Beside a set of the same entries, for short keys and for ones of which hardly two fit into a page.
TEST(IndexTree, HoldsWhatASetHolds) {
    std::mt19937 random(1);
    for (const int length : {1, 10, 100, 240}) {
        IndexPages pages;
        pages.file().openInMemory();
        pages.setRoom(noPage, 1024);
        IndexTree tree(pages, 512, {length, ' '});
        tree.build({}, 1);
        std::set<std::string> expected;
        const auto newEntry = [&] {
            // Some share their beginning, some their end, some nothing.
            std::string key(size_t(length), random() % 2 ? ' ' : 'x');
            for (int i = int(random() % 4); i >= 0; --i)
                key[random() % size_t(length)] = char('a' + random() % 3);
            return key + std::string{0, char(random() % 4), char(random()), 1};
        };
        const auto bytes = [](const std::string& entry) {
            return reinterpret_cast<const unsigned char*>(entry.data());
        };
        for (int round = 0; round < 6000; ++round) {
            const bool grows = round / 1500 % 2 == 0;
            if (random() % 4 ? grows : !grows) {
                const std::string entry = newEntry();
                if (expected.insert(entry).second) tree.insert(bytes(entry));
            } else if (!expected.empty()) {
                auto entry = expected.lower_bound(newEntry());
                if (entry == expected.end()) entry = expected.begin();
                tree.erase(bytes(*entry));
                expected.erase(entry);
            }
            if (length == 10 || round % 10 == 9) pages.write();
            if (round % 1000 == 999) pages.forget();
            if (round % 500 != 499) continue;
            auto place = tree.first();
            for (const std::string& entry : expected) {
                ASSERT_TRUE(place);
                ASSERT_EQ(std::string(reinterpret_cast<const char*>(tree.entry(place)), entry.size()), entry);
                place = tree.next(place);
            }
            ASSERT_FALSE(place);
            if (expected.empty()) continue;
            EXPECT_EQ(std::memcmp(tree.entry(tree.last()), expected.rbegin()->data(), size_t(length)), 0);
            const std::string wanted = newEntry();
            const auto next = expected.upper_bound(wanted);
            place = tree.after(bytes(wanted), length + 4);
            ASSERT_EQ(bool(place), next != expected.end());
            if (!place) continue;
            EXPECT_EQ(std::memcmp(tree.entry(place), next->data(), next->size()), 0);
        }
    }
}

}  // namespace
