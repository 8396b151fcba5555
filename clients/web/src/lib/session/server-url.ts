// The address of the service that this window uses. It doesn't change until the page is reloaded.

/** Empty without a desktop host: addresses are relative to the page then. */
export function getServerUrl(): string {
  return window.desktopApi?.apiUrl ?? '';
}

export const getApiBaseUrl = getServerUrl;

export function useServerUrl(): string {
  return getServerUrl();
}

/** The address of a path, which starts with "/". The server's own address may end with one, as the user has typed it. */
export function serviceAddress(path: string): string {
  return getServerUrl().replace(/\/+$/, '') + path;
}
