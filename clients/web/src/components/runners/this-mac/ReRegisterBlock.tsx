// Offers a new registration when this machine's own one isn't valid for this organisation.
import { TriangleAlert } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';

/**
 * Only reports the press: the parent asks for confirmation before it registers anew. `reason`
 * arrives as finished text, and `min-w-0` lets a long name in it wrap instead of widening the row.
 */
export function ReRegisterBlock({ reason, onReRegister }: { reason: string; onReRegister: () => void }) {
  const machine = useThisMachineTexts();
  return (
    <div className="flex flex-col gap-2 px-2">
      <p className="flex gap-2 text-xs">
        <TriangleAlert className="mt-0.5 size-3.5 shrink-0 text-warning" />
        <span className="min-w-0 break-words">{reason}</span>
      </p>
      <Button type="button" size="sm" variant="secondary" className="w-full" onClick={onReRegister}>
        {machine('reRegister')}
      </Button>
    </div>
  );
}
