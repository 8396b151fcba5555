// In which organisation this window has found a pod. A pod stays there: a window of its own goes on with it when another
// organisation is chosen elsewhere, and finds it again when it is loaded anew.

import { currentOrgSlug } from '@/lib/session/auth-store.ts';

const entry = (podKey: string) => `corvantile-pod-organization-${podKey}`;

export function organizationOfPod(podKey: string): string {
  return window.sessionStorage.getItem(entry(podKey)) ?? currentOrgSlug();
}

export function rememberOrganizationOfPod(podKey: string, organization: string): void {
  window.sessionStorage.setItem(entry(podKey), organization);
}

/** The one whose records this window shows: a pod's own window stays in that of its pod. */
export function organizationOfWindow(): string {
  const [, podKey] = /^#\/popout\/terminal\/([^/?]+)/.exec(window.location.hash) ?? [];
  return podKey ? organizationOfPod(decodeURIComponent(podKey)) : currentOrgSlug();
}
