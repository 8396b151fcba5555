// Leads on by itself, once people had the time to read what happened. Whoever leaves before is left alone.
import { useEffect } from 'react';
import { useRouter } from '@/lib/navigation/navigation.ts';

/** Without a route the page stays. */
export function useLeadOn(route: string | false, afterMs: number): void {
  const router = useRouter();
  useEffect(() => {
    if (!route) return;
    const timer = setTimeout(() => router.push(route), afterMs);
    return () => clearTimeout(timer);
  }, [route, afterMs, router]);
}
