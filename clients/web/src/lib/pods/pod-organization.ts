// Remembers the organisation of each pod that this window has shown. A window with a single pod keeps working when another
// organisation is chosen elsewhere, even after a reload.

import { currentOrgSlug } from '@/lib/session/auth-store.ts';

const entry = (podKey: string) => `corvantile-pod-organization-${podKey}`;

export function organizationOfPod(podKey: string): string {
  return window.sessionStorage.getItem(entry(podKey)) ?? currentOrgSlug();
}

export function rememberOrganizationOfPod(podKey: string, organization: string): void {
  window.sessionStorage.setItem(entry(podKey), organization);
}

/** The organisation whose records this window shows: for a window with a single pod, that of the pod. */
export function organizationOfWindow(): string {
  const [, podKey] = /^#\/popout\/terminal\/([^/?]+)/.exec(window.location.hash) ?? [];
  return podKey ? organizationOfPod(decodeURIComponent(podKey)) : currentOrgSlug();
}
