// Gets ready what a window's first screen needs, so that it is drawn once and whole: a gate, a redirect and a spinner in
// turn would each cost a frame.

import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { getSavedLocale } from '@/lib/i18n/locales.ts';
import { bootstrapAuth } from '@/lib/session/bootstrap-auth.ts';
import { homeRoute } from './RootRedirect.tsx';
import { loadScreen } from './route-table.tsx';
import { router } from './router.tsx';

/** Settles in any case: whatever failed is tried again by the screen that needs it, which says so. */
export async function prepareFirstScreen(): Promise<void> {
  await Promise.allSettled([loadMessages(getSavedLocale()), findScreen()]);
}

async function findScreen(): Promise<void> {
  await bootstrapAuth();
  if (router.state.location.pathname === '/') await router.navigate(homeRoute(), { replace: true });
  await loadScreen(router.state.location.pathname);
}
