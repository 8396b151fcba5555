// Opens the next page by itself, after a delay in which the user can read the current one. Leaving the page cancels it.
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
