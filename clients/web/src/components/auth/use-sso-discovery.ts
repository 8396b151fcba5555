// Looks up whether an e-mail address has single sign-on, when the user leaves its field.
import { useEffect, useRef, useState } from 'react';
import type { SSOConfigRecord } from '@/lib/account/sso-api.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';

const SETTLE_MS = 500;
const NONE: readonly SSOConfigRecord[] = [];

export interface SSODiscovery {
  configs: readonly SSOConfigRecord[];
  checking: boolean;
  /** Call it when the user leaves the field. */
  settle(email: string): void;
  /** Call it when the address changes: drops the result, and the pending request. */
  forget(): void;
}

export function useSSODiscovery(): SSODiscovery {
  const [configs, setConfigs] = useState(NONE);
  const [checking, setChecking] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useLatestOnly();

  useEffect(() => () => clearTimeout(timer.current), []);

  const discover = async (email: string) => {
    const turn = latest.start();
    setChecking(true);
    try {
      const { ssoApi } = await import('@/lib/account/sso-api.ts');
      const { items } = await ssoApi.discover(email);
      if (turn.newest()) setConfigs(items);
    } catch (error) {
      console.warn('Whether this address has single sign-on could not be found out:', error);
    } finally {
      if (turn.newest()) setChecking(false);
    }
  };

  return {
    configs,
    checking,
    settle(email) {
      clearTimeout(timer.current);
      if (!email.includes('@')) return setConfigs(NONE);
      timer.current = setTimeout(() => void discover(email), SETTLE_MS);
    },
    forget() {
      clearTimeout(timer.current);
      latest.dropAll();
      setConfigs(NONE);
      setChecking(false);
    },
  };
}
