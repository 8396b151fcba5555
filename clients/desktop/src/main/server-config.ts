// The user's choice of service: how it is stored in `server.json`, and which address follows from it.

import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { renameSync } from '@corvantile/host-contract/rename.ts';
import {
  SERVER_PRESET_URLS,
  type ServerConfig,
  type ServerKind,
} from '@corvantile/host-contract/server-config.ts';

export const FILE_NAME = 'server.json';

/** A file beyond this size was not written by us; reading it would only cost memory. */
const MAX_FILE_BYTES = 64 * 1024;

export const DEFAULT_SERVER_CONFIG: Readonly<ServerConfig> = {
  kind: 'global',
  customLabel: '',
  customUrl: '',
};

function normaliseKind(value: unknown): ServerKind {
  return value === 'cn' || value === 'custom' ? value : 'global';
}

function normaliseStringField(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

function normalise(value: Readonly<Record<string, unknown>>): ServerConfig {
  return {
    kind: normaliseKind(value.kind),
    customLabel: normaliseStringField(value.customLabel),
    customUrl: normaliseStringField(value.customUrl),
  };
}

export function isValidServerUrl(value: unknown): value is string {
  if (typeof value !== 'string') return false;
  const scheme = URL.parse(value)?.protocol;
  return scheme === 'http:' || scheme === 'https:';
}

/** The service's address for a configuration; a custom one exactly as it was typed. Fails when that is no web address. */
export function activeUrl(cfg: ServerConfig): string {
  if (cfg.kind === 'global' || cfg.kind === 'cn') return SERVER_PRESET_URLS[cfg.kind];
  if (isValidServerUrl(cfg.customUrl)) return cfg.customUrl;
  throw new Error(`Invalid custom server URL: "${cfg.customUrl}"`);
}

/**
 * The address to start with: `CORVANTILE_API_URL` when it is a web address, else the configured one. A configuration
 * without a usable address leaves the global service and says why.
 */
export function resolveColdStartApiUrl(
  cfg: ServerConfig,
  environment: Readonly<Record<string, string | undefined>> = process.env,
): { apiUrl: string; errorMessage?: string } {
  const override = environment.CORVANTILE_API_URL;
  if (isValidServerUrl(override)) return { apiUrl: override };
  try {
    return { apiUrl: activeUrl(cfg) };
  } catch (error) {
    return { apiUrl: SERVER_PRESET_URLS.global, errorMessage: (error as Error).message };
  }
}

/** `server.json` in the user-data folder. */
export class ServerConfigFile {
  readonly path: string;

  constructor(userDataDir: string) {
    this.path = join(userDataDir, FILE_NAME);
  }

  /** Nothing when the file is missing, unreadable or does not hold an object. */
  readFromDisk(): ServerConfig | undefined {
    try {
      if (statSync(this.path).size > MAX_FILE_BYTES) return undefined;
      const value: unknown = JSON.parse(readFileSync(this.path, 'utf8'));
      return value !== null && typeof value === 'object' ? normalise({ ...value }) : undefined;
    } catch {
      return undefined;
    }
  }

  load(): ServerConfig {
    return this.readFromDisk() ?? { ...DEFAULT_SERVER_CONFIG };
  }

  /** Writes beside the file and renames, so that a crash leaves the old or the new choice, never half of one. */
  save(cfg: ServerConfig): ServerConfig {
    const next = normalise({ ...cfg });
    const temporary = `${this.path}.tmp`;
    writeFileSync(temporary, JSON.stringify(next), { flush: true });
    renameSync(temporary, this.path);
    return next;
  }
}
