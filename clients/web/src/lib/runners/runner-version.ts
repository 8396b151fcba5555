// Versions of the runner program, such as "1.8.2" or "v1.8.2-rc1". The suffix is ignored.

export function normalizeVersion(text: string): string {
  return text.trim().replace(/^v/, '');
}

/** Adds the "v" to a version; any other text stays as it is. */
export function versionLabel(text: string): string {
  const version = normalizeVersion(text);
  return /^\d/.test(version) ? `v${version}` : text;
}

export type Version = [major: number, minor: number, patch: number];

/** Undefined for a text that doesn't begin with three numbers. */
export function parseSemver(text: string): Version | undefined {
  const numbers = /^(\d+)\.(\d+)\.(\d+)/.exec(normalizeVersion(text));
  return numbers ? [Number(numbers[1]), Number(numbers[2]), Number(numbers[3])] : undefined;
}

/** False for development builds ("dev") and unreadable versions. */
export function isVersionOutdated(current: string | undefined, latest: string | undefined): boolean {
  const running = parseSemver(current ?? '');
  const released = parseSemver(latest ?? '');
  if (!running || !released) return false;
  const at = running.findIndex((number, index) => number !== released[index]);
  return at >= 0 && running[at]! < released[at]!;
}
