// Says over a terminal or a conversation that its pod can't be reached, and offers to try again.
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePassFocusOn } from './pane-focus.ts';

export function ConnectionFailed({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations();
  const notice = usePassFocusOn<HTMLDivElement>();
  return (
    <div ref={notice} className="pointer-events-none absolute inset-x-3 top-8 z-10 flex justify-center">
      <div
        role="alert"
        className="pointer-events-auto flex items-center gap-3 rounded-md border bg-popover py-1.5 pr-1.5 pl-3 text-xs shadow-popover"
      >
        {t('relayStatus.notConnected')}
        <Button type="button" size="sm" variant="secondary" onClick={onRetry}>
          {t('common.tryAgain')}
        </Button>
      </div>
    </div>
  );
}
