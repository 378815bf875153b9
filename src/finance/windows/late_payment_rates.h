// The interest and the fine that new receivables charge for a late payment.
#pragma once

void ZUNO_JUROSAODIA();
