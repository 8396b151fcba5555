// The address of the service that this window runs against. It never changes while the page lives.

/** Empty outside the desktop host: addresses are then relative to the page's own origin. */
export function getServerUrl(): string {
  return window.desktopApi?.apiUrl ?? '';
}

export const getApiBaseUrl = getServerUrl;

export function useServerUrl(): string {
  return getServerUrl();
}

/** An address at the service. `path` begins with "/"; the service's own address may have been typed with one at its end. */
export function serviceAddress(path: string): string {
  return getServerUrl().replace(/\/+$/, '') + path;
}
