#include "framework/text/marked_numbers.h"

#include <gtest/gtest.h>

TEST(MarkedNumbers, AreTakenWithOrWithoutTheirMarks) {
    const char* const cases[][3] = {{"CODCESTMAT", "01.075.00", "0107500"},
                                    {"ATIECONCLI", "4530-7/03", "4530703"},
                                    {"CGCCLI", "11.222.333/0001-81", "11222333000181"},
                                    {"CGCCLI", "ISENTO", "ISENTO"},
                                    {"CEPCLI", "09010000", "09010-000"},
                                    {"CODNCMCLF", "87089990", "8708.99.90"},
                                    {"CODFISPED1", "5102", "5.102"},
                                    {"ENDERECLI", "1.200", "1.200"}};
    for (const auto& [column, typed, stored] : cases) EXPECT_EQ(asStoredIn(column, typed), stored);
}
