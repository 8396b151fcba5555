// A settings tab of one organisation. It is mounted anew when another organisation becomes current, so that it neither shows
// nor changes anything of the former one.
import { type ComponentType, type ReactNode, useRef } from 'react';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export interface OrganizationTabProps {
  orgSlug: string;
  t: Translator;
}

export function perOrganization(Tab: ComponentType<OrganizationTabProps>) {
  return function TabOfCurrentOrganization({ t }: { t: Translator }) {
    const orgSlug = useCurrentOrg()?.slug;
    return orgSlug ? <Tab key={orgSlug} orgSlug={orgSlug} t={t} /> : <CenteredSpinner className="h-60" />;
  };
}

/** The parts of a tab, one below the other. It takes the focus when the focused row is removed. */
export function TabParts({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-4 outline-none">
      {children}
    </div>
  );
}
