// Says over a terminal or a conversation that its pod can't be reached, and offers to try again.
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePassFocusOn } from './pane-focus.ts';

/**
 * Lays a notice near the top of its container and leaves the retry to the caller: a press runs
 * onRetry, and nothing here tracks whether it worked, so the notice stays until the caller stops
 * rendering it.
 */
export function ConnectionFailed({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations();
  const notice = usePassFocusOn<HTMLDivElement>();
  // The outer layer lets the pointer through and only the box takes it, so what lies beside the
  // box can still be clicked.
  return (
    <div
      ref={notice}
      className="pointer-events-none absolute inset-x-3 top-8 z-10 flex justify-center @max-[180px]:inset-x-1"
    >
      <div
        role="alert"
        className="pointer-events-auto flex min-w-0 flex-wrap items-center justify-center gap-x-3 gap-y-1.5 rounded-md border bg-popover py-1.5 pr-1.5 pl-3 text-xs shadow-popover @max-[280px]:px-1.5 @max-[280px]:text-center"
      >
        {t('relayStatus.notConnected')}
        <Button
          type="button"
          size="sm"
          variant="secondary"
          onClick={onRetry}
          className="@max-[180px]:h-auto @max-[180px]:min-h-8 @max-[180px]:whitespace-normal @max-[180px]:px-1"
        >
          {t('common.tryAgain')}
        </Button>
      </div>
    </div>
  );
}
