// Players of other services that can be embedded in a page. A service is recognised by the host of an address, so an
// address that only contains its name gets no player.

import { webAddress } from '@/lib/window/outside-address.ts';

const HOSTS = {
  youtube: ['youtube.com', 'youtu.be'],
  vimeo: ['vimeo.com'],
  figma: ['figma.com'],
  loom: ['loom.com'],
  codesandbox: ['codesandbox.io'],
} as const;

type PlayerName = keyof typeof HOSTS;

/** All players support HTTPS, and pages embed nothing else. */
function encrypted(text: string): URL | null {
  const url = URL.parse(webAddress(text) ?? '');
  if (url) url.protocol = 'https:';
  return url;
}

function playerOf(url: URL | null): PlayerName | undefined {
  const isAt = (host: string) => url?.hostname === host || url?.hostname.endsWith(`.${host}`);
  return (Object.keys(HOSTS) as PlayerName[]).find((name) => HOSTS[name].some(isAt));
}

/** The address of the player for a page of the service; undefined if the page has nothing to play. */
function frameAddress(name: PlayerName, { href }: URL): string | undefined {
  const id = (pattern: RegExp) => pattern.exec(href)?.[1];
  const withId = (before: string, found: string | undefined) => found && before + found;
  switch (name) {
    case 'youtube':
      return withId('https://www.youtube.com/embed/', id(/(?:v=|youtu\.be\/)([\w-]{6,})/));
    case 'vimeo':
      return withId('https://player.vimeo.com/video/', id(/vimeo\.com\/(\d+)/));
    case 'figma':
      return `https://www.figma.com/embed?embed_host=corvantile&url=${encodeURIComponent(href)}`;
    case 'loom':
      return withId('https://www.loom.com/embed/', id(/loom\.com\/share\/([\w-]+)/));
    case 'codesandbox':
      return href.replace('/s/', '/embed/');
  }
}

export type VideoProvider = 'youtube' | 'vimeo' | 'native';

/** How a video block plays an address. */
export function detectProvider(address: string): VideoProvider {
  const player = playerOf(encrypted(address));
  return player === 'youtube' || player === 'vimeo' ? player : 'native';
}

/** The address for the frame of a video block: the player if there is one, otherwise the address itself. */
export function embedURL(address: string, provider: VideoProvider): string {
  const url = encrypted(address);
  if (!url || provider === 'native') return address;
  return frameAddress(provider, url) ?? url.href;
}

export interface EmbedProvider {
  name: PlayerName | 'generic' | 'none';
  /** If undefined, the address is shown as a link. */
  frame?: string | undefined;
}

export function detectEmbedProvider(address: string): EmbedProvider {
  if (!address) return { name: 'none' };
  const url = encrypted(address);
  const name = playerOf(url);
  return url && name ? { name, frame: frameAddress(name, url) } : { name: 'generic' };
}
