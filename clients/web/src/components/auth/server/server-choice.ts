// Which service the application talks to. The host keeps the choice and reloads the windows after a change.
import { SERVER_PRESET_URLS, type ServerConfig } from '@corvantile/host-contract/server-config.ts';
import { getServerUrl } from '@/lib/session/server-url.ts';

export type { ServerConfig };

export interface ServerPreset {
  kind: 'global' | 'cn';
  label: string;
  url: string;
}

const SERVER_PRESETS: readonly ServerPreset[] = [
  { kind: 'global', label: 'Corvantile Global', url: SERVER_PRESET_URLS.global },
  { kind: 'cn', label: 'Corvantile 中国', url: SERVER_PRESET_URLS.cn },
];

/** The choice with which the window started. A change reloads it. */
export function getServerConfig(): ServerConfig {
  return window.desktopApi?.serverConfig.snapshot ?? { kind: 'global', customLabel: '', customUrl: '' };
}

export function getPresets(): readonly ServerPreset[] {
  return SERVER_PRESETS;
}

export function getActiveLabel({ kind, customLabel }: ServerConfig): string {
  const ownLabel = kind === 'custom' && customLabel.trim();
  return ownLabel || SERVER_PRESETS[kind === 'cn' ? 1 : 0]!.label;
}

/** The server that this window uses: the chosen one, or the one given when the application was started. */
export function getConnectedLabel(): string {
  const config = getServerConfig();
  const chosen = config.kind === 'custom' ? config.customUrl : SERVER_PRESET_URLS[config.kind];
  const connected = URL.parse(getServerUrl());
  return connected && connected.host !== URL.parse(chosen)?.host ? connected.host : getActiveLabel(config);
}

/** Any http or https address, and nothing else. */
export function isValidServerUrl(text: string): boolean {
  const scheme = URL.parse(text)?.protocol;
  return scheme === 'http:' || scheme === 'https:';
}

/** Resolves when the host has stored the choice, and rejects with the host's reason. */
export async function saveServerConfig({ kind, customLabel, customUrl }: ServerConfig): Promise<void> {
  await window.desktopApi?.serverConfig.set({
    kind,
    customLabel: customLabel.trim(),
    customUrl: customUrl.trim(),
  });
}
