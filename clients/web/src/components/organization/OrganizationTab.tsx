// A settings tab of one organisation. It is mounted anew when another organisation becomes current, so that it neither shows
// nor changes anything of the former one.
import type { ComponentType } from 'react';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export interface OrganizationTabProps {
  orgSlug: string;
  t: Translator;
}

export function OrganizationTab({ of: Tab, t }: { of: ComponentType<OrganizationTabProps>; t: Translator }) {
  const orgSlug = useCurrentOrg()?.slug;
  return orgSlug ? <Tab key={orgSlug} orgSlug={orgSlug} t={t} /> : <CenteredSpinner className="h-60" />;
}
