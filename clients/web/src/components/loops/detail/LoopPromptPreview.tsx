// The prompt that the agent gets for each run.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Shows the prompt template with its line breaks, in a box that scrolls once it is higher than
 * 20rem. A template that is empty or only whitespace gives '—', as `trim()` leaves an empty
 * string, and without `onEdit` the card has no edit button.
 */
export function LoopPromptPreview({ loop, onEdit }: { loop: CachedLoop; onEdit?: () => void }) {
  const t = useTranslations();
  return (
    <Card
      title={t('loops.promptTemplate')}
      actions={
        onEdit && (
          <Button variant="ghost" size="sm" className="-my-1" onClick={onEdit}>
            {t('common.edit')} →
          </Button>
        )
      }
    >
      <pre className="wrap-anywhere max-h-80 select-text overflow-y-auto whitespace-pre-wrap rounded-md bg-muted px-3 py-2 font-mono text-xs">
        {loop.prompt_template.trim() || '—'}
      </pre>
    </Card>
  );
}
