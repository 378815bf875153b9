// From the text of an expression to its code; BadExpression and NoSuchColumn tell what is wrong with it.
#pragma once

#include "platform/tables/engine/expression_code.h"
#include "platform/tables/engine/expressions.h"

// Returns what the columns of all records keep within that meet the condition.
std::vector<ColumnBound> compileCondition(std::string_view text, const RecordLayout& layout,
                                          ExpressionCode& code);
std::vector<KeyExpression::Part> compileKey(std::string_view text, const RecordLayout& layout,
                                            ExpressionCode& code);
