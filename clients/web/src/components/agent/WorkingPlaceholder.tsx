// Says that the agent works while there is no output yet.
import { Spinner } from '@/components/ui/Spinner.tsx';

export function WorkingPlaceholder({ label }: { label: string }) {
  return (
    <output className="flex items-center gap-2 text-muted-foreground italic">
      <Spinner size="sm" className="size-3.5" />
      {label}
    </output>
  );
}
