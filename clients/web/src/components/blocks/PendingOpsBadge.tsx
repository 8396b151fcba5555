// The number of edits that wait for the service. A click sends them again.

import { CloudOff } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { flushPendingOps, pendingOpsCount } from '@/lib/blocks/dispatch-ops.ts';
import { useFromBlocks } from '@/lib/blocks/use-blocks.ts';

/**
 * Follows the count of pending operations and draws a button while there are any; a click flushes
 * them and shows the loading state until the flush is done.
 */
export function PendingOpsBadge() {
  const count = useFromBlocks(pendingOpsCount);
  const [isTrying, setTrying] = useState(false);
  // Comes after the hooks, which React needs on every render. The component stays mounted at zero,
  // so `isTrying` is kept if the count rises again during a flush.
  if (count === 0) return null;
  const retry = async () => {
    setTrying(true);
    await flushPendingOps();
    setTrying(false);
  };
  return (
    <div className="absolute bottom-3 left-3 z-20">
      <Tooltip content="Click to retry pending operations now">
        <Button
          type="button"
          variant="outline"
          size="sm"
          loading={isTrying}
          onClick={retry}
          className="bg-popover tabular-nums shadow-popover"
        >
          {!isTrying && <CloudOff />}
          {count} pending op{count === 1 ? '' : 's'}
        </Button>
      </Tooltip>
    </div>
  );
}
