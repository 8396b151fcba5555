// Asks a runner to install a newer version. It must be online.
import { CircleArrowUp } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';

export interface UpgradeButtonProps {
  label: string;
  hint: string;
  isOnline: boolean;
  isUpgrading: boolean;
  onClick: () => void;
}

export function UpgradeButton({ label, hint, isOnline, isUpgrading, onClick }: UpgradeButtonProps) {
  return (
    <Tooltip content={hint}>
      {/* A disabled button gets no pointer events, so the tooltip belongs to the element around it. */}
      <span className="shrink-0">
        <Button
          type="button"
          variant="outline"
          size="sm"
          loading={isUpgrading}
          disabled={!isOnline}
          onClick={onClick}
        >
          {!isUpgrading && <CircleArrowUp />}
          {label}
        </Button>
      </span>
    </Tooltip>
  );
}
