import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';

/** The name of the other organisation or service that this machine is a runner of, if it is. */
export function registeredElsewhere(registration: RunnerRegistration, orgSlug: string): string | undefined {
  if (registration.otherServer) return registration.otherServer;
  return registration.orgSlug && registration.orgSlug !== orgSlug ? registration.orgSlug : undefined;
}
