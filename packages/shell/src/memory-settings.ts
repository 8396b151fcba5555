// Environment variables that make the host return unused memory to the system. On Linux the C library would otherwise
// keep most of what it took to hand over the pages' files. It reads them once, at the start of the process.

/** For the environment of the host's process. */
export const MEMORY_SETTINGS: Readonly<Record<string, string>> =
  process.platform === 'linux' ? { MALLOC_TRIM_THRESHOLD_: String(128 * 1024) } : {};

/** Programs that the host starts must not inherit them: a pod's shell would pass them on to the user's own programs. */
export function keepMemorySettingsToOurselves(): void {
  for (const name of Object.keys(MEMORY_SETTINGS)) delete process.env[name];
}
