// Single sign-on: the providers for an e-mail address, and sign-in through a company directory.

import { type LdapAuthResponse, type SSOConfig, SSOService } from '@corvantile/schema/sso';
import { call } from '@/lib/requests/service-call.ts';

/** A provider for an e-mail address, as the sign-in screen uses it. */
export interface SSOConfigRecord {
  domain: string;
  name: string;
  protocol: string;
  enforce_sso: boolean;
  /** Where the sign-in starts in a browser; undefined for a directory. */
  provider_url?: string;
}

function fromProtoSSOConfig(config: SSOConfig): SSOConfigRecord {
  return {
    domain: config.domain,
    name: config.name,
    protocol: config.protocol,
    enforce_sso: config.enforceSso,
    provider_url: config.providerUrl || undefined,
  };
}

export async function discover(email: string): Promise<{ items: SSOConfigRecord[] }> {
  const reply = await call(SSOService.method.discover, { email });
  return { items: reply.items.map(fromProtoSSOConfig) };
}

export function ldapAuth(domain: string, username: string, password: string): Promise<LdapAuthResponse> {
  return call(SSOService.method.ldapAuth, { domain, username, password });
}

export const ssoApi = {
  discover,
  ldapAuth: (domain: string, credentials: { username: string; password: string }) =>
    ldapAuth(domain, credentials.username, credentials.password),
};

/** The address at which a redirecting single sign-on begins. */
export function getSSOAuthURL(config: { provider_url?: string }, redirectUrl?: string): string {
  const address = config.provider_url ?? '';
  if (!redirectUrl) return address;
  return `${address}${address.includes('?') ? '&' : '?'}redirect=${encodeURIComponent(redirectUrl)}`;
}
