// A settings tab of one organisation: begins anew when another one becomes current, so that nothing of the former is on
// show, or acted on by a press that comes a moment late.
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

/** Its parts, one below the other. It keeps the focus when a row goes together with the button that removed it. */
export function TabParts({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  return (
    <div ref={box} tabIndex={-1} className="flex flex-col gap-4 outline-none">
      {children}
    </div>
  );
}
