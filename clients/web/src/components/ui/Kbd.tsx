// A keyboard shortcut, such as "mod+shift+k", in the notation of the platform.
import { cn } from './class-names.ts';
import { shortcutText } from './shortcut-text.ts';

export function Kbd({ shortcut, className }: { shortcut: string; className?: string }) {
  return <kbd className={cn('font-sans text-xs', className)}>{shortcutText(shortcut)}</kbd>;
}
