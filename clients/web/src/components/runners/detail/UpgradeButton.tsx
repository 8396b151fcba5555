// Asks a runner to install something newer, which only an online one hears.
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
      {/* A disabled button feels no pointer; what is around it explains it. */}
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
