// The user's choice of service, as `server.json` holds it and as it crosses between host and window.

export type ServerKind = 'global' | 'cn' | 'custom';

export interface ServerConfig {
  kind: ServerKind;
  /** The user's own name for a custom server. */
  customLabel: string;
  customUrl: string;
}

/** Addresses of the two hosted deployments; a build may set others. */
export const SERVER_PRESET_URLS: Readonly<Record<'global' | 'cn', string>> = {
  global: 'https://app.corvantile.example',
  cn: 'https://app.corvantile.cn.example',
};
