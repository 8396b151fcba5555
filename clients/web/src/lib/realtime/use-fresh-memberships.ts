// Others invite and promote people, and take them out of organisations. No event tells of it.
import { useCallback, useEffect } from 'react';
import { toast } from 'sonner';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import {
  readCurrentOrg,
  readCurrentUser,
  readOrganizations,
  useAuthStore,
} from '@/lib/session/auth-store.ts';
import type { ConnectionState } from './event-subscriptions.ts';
import { useRefetchOnReturn } from './use-refetch-on-return.ts';

const MEMBERSHIP_DELAY_MS = 1000;

export function useFreshMemberships(connectionState: ConnectionState): void {
  const t = useTranslations('ide.orgSwitcher');
  const isLost = connectionState === 'disconnected' || connectionState === 'reconnecting';
  const refetch = useCallback(async () => {
    const org = readCurrentOrg();
    const user = readCurrentUser();
    const isMember = () => readOrganizations().some(({ id }) => id === org?.id);
    const wasMember = isMember();
    await useAuthStore.getState().fetchOrganizations();
    if (!org || !wasMember || isMember() || readCurrentUser()?.id !== user?.id) return;
    // The window goes on in another organisation, or at the beginning: nobody should have to guess why.
    toast.info(t('lost', { name: org.name }), { duration: 10_000 });
  }, [t]);
  useRefetchOnReturn(refetch);
  useEffect(() => {
    if (!isLost) return;
    // It also ends for whoever is no longer a member: they go on in another organisation.
    const timer = setTimeout(refetch, MEMBERSHIP_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isLost, refetch]);
}
