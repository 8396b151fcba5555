// A thought of the agent, folded until the user opens it.
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { AcpThinking } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export interface ThinkingIndicatorProps {
  thinking: AcpThinking;
  isOpen: boolean;
  /**
   * `isOpen` belongs to the caller, so nothing unfolds unless this changes it.
   */
  onToggle: () => void;
}

/**
 * Keeps no state: a click just calls `onToggle`. The spinner turns until `thinking.complete` is
 * true; the circle then takes its place in the same fixed-width column, so that the label beside
 * it doesn't jump. The text keeps its own line breaks.
 */
export function ThinkingIndicator({ thinking, isOpen, onToggle }: ThinkingIndicatorProps) {
  const t = useTranslations('acp.activityStream');
  return (
    <div className="text-muted-foreground">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="focus-ring flex items-center gap-2 rounded-sm italic hover:text-foreground"
      >
        <span className="flex w-3.5 justify-center">
          {thinking.complete ? (
            <span className="opacity-60">○</span>
          ) : (
            <Spinner size="sm" className="size-3" />
          )}
        </span>
        {t('thinking')}
      </button>
      {isOpen && <p className="mt-1 whitespace-pre-wrap break-words pl-5.5 text-xs">{thinking.text}</p>}
    </div>
  );
}
