// The first letter of a name in a tile; "?" without a name.
import { cn } from '@/components/ui/class-names.ts';

export function LetterAvatar({ name, className }: { name?: string | null; className?: string }) {
  const [letter = '?'] = name ?? '';
  return (
    <span
      aria-hidden="true"
      className={cn(
        'flex shrink-0 items-center justify-center rounded-md font-semibold text-control',
        className,
      )}
    >
      {letter.toUpperCase()}
    </span>
  );
}
