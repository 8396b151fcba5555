// Who is signed in.

import { Card } from '@/components/ui/Card.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

/**
 * Shows the username and email of the signed-in user as label and value pairs, in a grid that fits
 * its columns to the width.
 */
export function AccountCard() {
  const t = useTranslations('settings.personal.general');
  const user = useCurrentUser();
  // Without a user both values are undefined; the row then shows '-', as it does for an empty
  // string.
  const facts = [
    { label: t('username'), value: user?.username },
    { label: t('email'), value: user?.email },
  ];
  return (
    <Card title={t('accountInfo')}>
      <dl className="grid grid-cols-[repeat(auto-fit,minmax(min(12rem,100%),1fr))] gap-4">
        {facts.map(({ label, value }) => (
          <div key={label} className="min-w-0">
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd className="break-words">{value || '-'}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
