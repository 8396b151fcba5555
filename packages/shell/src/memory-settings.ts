// With what the host is started so that it gives memory back which it no longer needs. On Linux the C library would keep
// most of what the pages' files took while they were handed over. Read once at the start of the process, and by nobody else.

/** For the environment of the host's process. */
export const MEMORY_SETTINGS: Readonly<Record<string, string>> =
  process.platform === 'linux' ? { MALLOC_TRIM_THRESHOLD_: String(128 * 1024) } : {};

/** What the host starts is not to get them: a pod's shell would pass them on to whatever people run. */
export function keepMemorySettingsToOurselves(): void {
  for (const name of Object.keys(MEMORY_SETTINGS)) delete process.env[name];
}
