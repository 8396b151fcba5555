// Shows which server the application talks to, and opens the choice of another one.
import { Settings } from 'lucide-react';
import { useState, useSyncExternalStore } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getConnectedLabel } from './server-choice.ts';

const ServerSettingsModal = onDemand(async () => ({
  default: (await import('./ServerSettingsModal.tsx')).ServerSettingsModal,
}));

const neverChanges = () => () => {};

export function ServerSettingsButton({ className }: { className?: string }) {
  const t = useTranslations();
  const [open, setOpen] = useState(false);
  // The static sign-in form, which is shown before this code has loaded, doesn't know the server.
  const server = useSyncExternalStore(neverChanges, getConnectedLabel, () => '');
  return (
    <div className={className}>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        aria-label={t('auth.loginPage.serverSettings')}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
      >
        <Settings />
        {t('auth.loginPage.serverSettings')}
        <span className="max-w-72 truncate font-normal text-muted-foreground">{server && `· ${server}`}</span>
      </Button>
      {open && <ServerSettingsModal open onOpenChange={setOpen} />}
    </div>
  );
}
