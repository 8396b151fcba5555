// Ends the session on this device.
import { LogOut } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/**
 * Offers a sign-out button and leaves the work to onSignOut. Its own state only blocks the button
 * while that promise is pending.
 */
export function SessionCard({ onSignOut }: { onSignOut: () => Promise<void> }) {
  const t = useTranslations('settings.personal.general');
  const [signingOut, setSigningOut] = useState(false);
  return (
    <Card title={t('session')}>
      <div className="flex items-center justify-between gap-4">
        <p className="text-muted-foreground">{t('sessionDescription')}</p>
        <Button
          type="button"
          variant="outline"
          size="sm"
          className="text-destructive hover:text-destructive"
          disabled={signingOut}
          onClick={async () => {
            // Set before the await, so a second click cannot start another sign-out during the
            // first.
            setSigningOut(true);
            await onSignOut();
            // Makes the button usable again if the card is still on screen once onSignOut has
            // resolved.
            setSigningOut(false);
          }}
        >
          <LogOut />
          {t('logout')}
        </Button>
      </div>
    </Card>
  );
}
