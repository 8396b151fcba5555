// The terminals of a narrow window: one at a time, and a panel with the keys that its keyboard lacks.
import { cn } from '@/components/ui/class-names.ts';
import { TerminalSwiper } from './TerminalSwiper.tsx';
import { TerminalToolbar } from './TerminalToolbar.tsx';

export default function MobileTerminals({
  onAddNew,
  className,
}: {
  onAddNew?: () => void;
  className?: string;
}) {
  return (
    <div className={cn('relative flex h-full flex-col', className)}>
      <TerminalSwiper onAddNew={onAddNew} className="min-h-0 flex-1" />
      <TerminalToolbar />
    </div>
  );
}
