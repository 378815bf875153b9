#include "platform/tables/change_group.h"

// The undo files come with the index; until then every record stands for itself.
ChangeGroup::ChangeGroup() = default;
ChangeGroup::~ChangeGroup() = default;
void ChangeGroup::commit() {
    m_committed = true;
}
