// Keeps the user's organisations up to date: no event tells of an invitation, of another role or of a removal.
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
import { useRenewal } from './use-renewal.ts';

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
    // The window now shows another organisation, or the first steps: say why.
    toast.info(t('lost', { name: org.name }), { duration: 10_000 });
  }, [t]);
  useRenewal(refetch, { onReturn: true });
  useEffect(() => {
    if (!isLost) return;
    // The service also ends the connection of a user who is no longer a member.
    const timer = setTimeout(refetch, MEMBERSHIP_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isLost, refetch]);
}
