// Says that the user controls the pod, with a button that hands it back to the autopilot.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Gamepad2, RotateCcw } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { handBack } from './steer-autopilot.ts';

/**
 * Shows a strip with a hand-back button while the user controls the pod, and nothing otherwise.
 * The button only sends the request through the shared steering code, which ignores a second press
 * until the first is answered and tells of a refusal in a toast. The strip goes away when a new
 * controller record comes in, not by the click itself.
 */
export interface TakeoverBannerProps {
  controller: CachedAutopilotController;
  className?: string;
}

export function TakeoverBanner({ controller, className }: TakeoverBannerProps) {
  // Either sign is enough: the flag or the phase. The strip is hidden only when both say that the
  // user is not in control.
  if (!controller.user_takeover && controller.phase !== 'user_takeover') return null;
  return (
    <div
      className={cn(
        'flex flex-wrap items-center gap-2 border border-takeover/30 bg-takeover/10 px-3 py-1.5 text-takeover @max-[180px]:px-1.5 @max-[180px]:[&_svg]:hidden',
        className,
      )}
    >
      <span className="flex flex-1 items-center gap-2 whitespace-nowrap font-medium @max-[180px]:whitespace-normal">
        <Gamepad2 className="size-4 shrink-0" />
        You have taken control
      </span>
      <Button
        size="sm"
        variant="secondary"
        className="h-7 max-w-full @max-[180px]:h-auto @max-[180px]:whitespace-normal @max-[180px]:px-1 @max-[180px]:py-1"
        onClick={() => handBack(controller.autopilot_controller_key)}
      >
        <RotateCcw className="size-3.5" />
        Handback to Autopilot
      </Button>
    </div>
  );
}
