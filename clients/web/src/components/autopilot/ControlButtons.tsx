// The buttons that control an autopilot. Each is shown only in the phases that allow it.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Button } from '@/components/ui/Button.tsx';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { steeringActions } from './steer-autopilot.ts';

export function ControlButtons({ autopilotController }: { autopilotController: CachedAutopilotController }) {
  const { autopilot_controller_key: key, phase } = autopilotController;
  // Called before the return below, because React needs the same hooks in each render, with or
  // without actions.
  const isMeant = useFirstPress();
  const actions = steeringActions(phase);
  // An empty div would still count as an item in a flex row and add a gap there.
  if (actions.length === 0) return null;
  // The red variant depends on the exact label 'Stop' from steeringActions, so renaming it there
  // changes the look here. Labels also serve as React keys and have to be unique.
  return (
    <div className="flex items-center gap-1.5">
      {actions.map(({ label, longLabel, icon: Icon, run }) => (
        <Button
          key={label}
          size="sm"
          variant={label === 'Stop' ? 'destructive' : 'outline'}
          title={longLabel}
          className="h-7 gap-1.5 px-2.5"
          onClick={(event) => isMeant(event, label) && run(key)}
        >
          <Icon className="size-3.5" />
          {label}
        </Button>
      ))}
    </div>
  );
}
