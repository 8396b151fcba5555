/** Whether the application runs on a Mac, which has keys and names of its own. */
export function isMac(): boolean {
  return typeof window !== 'undefined' && window.desktopApi?.platform === 'darwin';
}
