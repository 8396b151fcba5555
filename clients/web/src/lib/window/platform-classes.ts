// Sets a class for the platform on the document, for styles that depend on it.

export function markDesktopPlatform(): void {
  const platforms: Readonly<Record<string, string>> = { darwin: 'platform-mac', win32: 'platform-win' };
  const platform = platforms[window.desktopApi?.platform ?? ''] ?? 'platform-linux';
  document.documentElement.classList.add('platform-desktop', platform);
}
