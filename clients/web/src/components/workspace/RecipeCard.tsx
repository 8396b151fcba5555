// A tile with an example of what a pod can be used for.
import { cn } from '@/components/ui/class-names.ts';

/**
 * Makes the whole tile one button, so a click anywhere on it runs onClick. The emoji is hidden
 * from assistive technology, which leaves the title to begin the button's name.
 */
export interface RecipeCardProps {
  emoji: string;
  title: string;
  description: string;
  agents: string;
  duration: string;
  onClick: () => void;
}

export function RecipeCard({ emoji, title, description, agents, duration, onClick }: RecipeCardProps) {
  // The description takes the spare height, so in tiles of equal height the line with agents and
  // duration sits at the bottom.
  return (
    <button
      type="button"
      onClick={onClick}
      className={cn(
        'focus-ring flex min-w-0 flex-1 flex-col gap-1.5 rounded-md border p-3 text-left transition-colors',
        'hover:border-boundary hover:bg-accent',
      )}
    >
      <span className="flex items-center gap-2 font-medium text-sm">
        <span aria-hidden>{emoji}</span>
        {title}
      </span>
      <span className="flex-1 text-muted-foreground text-xs">{description}</span>
      <span className="mt-1 self-start rounded-sm bg-muted px-1.5 py-0.5 font-mono text-[11px]/4 text-muted-foreground">
        {agents} · {duration}
      </span>
    </button>
  );
}
