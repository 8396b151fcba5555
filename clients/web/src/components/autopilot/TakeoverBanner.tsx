// Says that the user holds control of the pod, and hands it back to the autopilot.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';

export interface TakeoverBannerProps {
  controller: CachedAutopilotController;
  className?: string;
}

export function TakeoverBanner(_props: TakeoverBannerProps): React.ReactNode {
  return null;
}
