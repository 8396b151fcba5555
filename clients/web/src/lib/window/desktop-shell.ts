// Opens an address with the operating system, in its browser or mail program.

export async function open(url: string): Promise<void> {
  if (window.desktopApi) await window.desktopApi.invoke('shellOpen', url);
  else window.open(url, '_blank', 'noopener,noreferrer');
}
