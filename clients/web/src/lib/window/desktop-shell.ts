// Hands an address to the operating system: its browser, its mail program.

export async function open(url: string): Promise<void> {
  if (window.desktopApi) await window.desktopApi.invoke('shellOpen', url);
  else window.open(url, '_blank', 'noopener,noreferrer');
}
