// Calls of windows to the service. A window names service and method and gives the encoded request; the host adds the
// address and the session's token, which windows never see.

import {
  type ConnectTarget,
  callConnect,
  connectUrl,
  sessionFetch,
} from '@corvantile/core/connect-transport.ts';
import { logEvent } from '@corvantile/core/core-log.ts';
import type { ByteValues, NativeCore } from '@corvantile/core/native-core.ts';
import type { ChannelGroup } from './channel-group.ts';

/** A core instance and the address of its service: they are never used apart. */
export interface ServiceTarget<
  Core = Pick<NativeCore, 'authGetToken' | 'authGetCurrentOrgJson' | 'authReplacementOf'>,
> {
  readonly core: Core;
  readonly apiUrl: string;
}

/** The session as it is now. */
function inSession({ core, apiUrl }: ServiceTarget): ConnectTarget {
  return { apiUrl, token: core.authGetToken(), renewed: (token) => core.authReplacementOf(token) };
}

/** Offers "connectCall". A failure's message is the JSON text of a `ServiceError` of kind "http" or "network". */
export function registerConnectCall(target: ServiceTarget, channels: ChannelGroup): void {
  channels.handle('connectCall', (_caller, ...[service, method, body, draftId]: unknown[]) => {
    if (typeof service !== 'string' || typeof method !== 'string' || !isByteValues(body)) {
      throw new Error('connectCall needs a service path, a method name and the encoded request.');
    }
    const bytes = body instanceof Uint8Array ? body : Uint8Array.from(body);
    const id = typeof draftId === 'string' ? draftId : undefined;
    return callConnect(inSession(target), service, method, bytes, id);
  });
}

function isByteValues(value: unknown): value is ByteValues {
  return value instanceof Uint8Array || Array.isArray(value);
}

/** Calls in the protocol's JSON form, for the channels that speak JSON text. */
export interface ConnectCaller {
  /** Gives the reply's text. Fails with the transport's failure, or with a text that begins with the status. */
  callConnectJson(service: string, method: string, payload?: object): Promise<string>;
  /** The current organisation, or the empty text. */
  orgSlug(): string;
}

export function makeConnectCaller(target: ServiceTarget): ConnectCaller {
  return {
    async callConnectJson(service, method, payload = {}) {
      const body = JSON.stringify(payload);
      const response = await sessionFetch(inSession(target), service, method, 'application/json', body);
      if (response.status >= 200 && response.status <= 299) return response.text();
      const text = await response.text().catch(() => '');
      logEvent('warn', 'ipc-rpc', `${service}/${method} → ${response.status}`);
      const status = text.includes('unauthenticated')
        ? `auth_expired ${response.status}`
        : `${response.status} ${response.statusText}`;
      throw new Error(`${status} ${connectUrl(target.apiUrl, service, method)} ${text}`.trim());
    },

    orgSlug() {
      try {
        const slug: unknown = JSON.parse(target.core.authGetCurrentOrgJson())?.slug;
        return typeof slug === 'string' ? slug : '';
      } catch {
        return '';
      }
    },
  };
}
