// Certificate authorities that this machine trusts beside the public ones, such as a company's own: the browser takes
// them, so the core has to. Reading them takes a moment, hence only once a service was refused for lack of them.

import * as tls from 'node:tls';
import { logEvent } from '../core-log.ts';

const UNKNOWN_AUTHORITY = new Set([
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
]);

/** In milliseconds of this process's clock. */
let trustedSince: number | undefined;

/**
 * After a failed connection that began at that time: whether more authorities are trusted since, so that another attempt
 * may succeed.
 */
export function trustSystemAuthorities(failure: unknown, beganAt = performance.now()): boolean {
  const code = failure instanceof Error ? (failure as NodeJS.ErrnoException).code : undefined;
  if (!code || !UNKNOWN_AUTHORITY.has(code)) return false;
  // Of several calls at once, the first to fail has found out for all.
  if (trustedSince !== undefined) return beganAt < trustedSince;
  const system = tls.getCACertificates('system');
  tls.setDefaultCACertificates([...tls.getCACertificates('default'), ...system]);
  trustedSince = performance.now();
  logEvent(
    'info',
    'net',
    `the service's certificate is not a public one; trusting this machine's ${system.length} authorities`,
  );
  return true;
}
