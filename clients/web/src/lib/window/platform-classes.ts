// Marks the document with the platform, for styles that differ by it.

export function markDesktopPlatform(): void {
  const platforms: Readonly<Record<string, string>> = { darwin: 'platform-mac', win32: 'platform-win' };
  const platform = platforms[window.desktopApi?.platform ?? ''] ?? 'platform-linux';
  document.documentElement.classList.add('platform-desktop', platform);
}
