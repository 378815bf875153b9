// The menu from which single tables are taken through all their steps, or made, whatever the version says.
#pragma once

namespace TtrcverPENDENTES {
void CONVERSOES_PENDENTES();
}
