// Which release archive holds the runner program for this machine.

import type { DesktopLocalRunnerService } from '@corvantile/desktop-adapter/local-runner-service.ts';

export interface RunnerArchiveSpec {
  url: string;
  /** Only an archive with this digest gets installed. Empty when none is set for it: nothing gets installed then. */
  sha256: string;
}

/** Build settings: where releases are published, and the digest of each archive, a JSON object by archive name. */
const RELEASES_URL: string =
  import.meta.env.VITE_RUNNER_RELEASES_URL ?? 'https://releases.corvantile.example/corvantile-runner';
const ARCHIVE_DIGESTS: Readonly<Record<string, string>> = JSON.parse(
  import.meta.env.VITE_RUNNER_ARCHIVE_DIGESTS || '{}',
);

/** Null when there is no runner for this kind of machine. */
export async function buildArchiveSpec(
  service: Pick<DesktopLocalRunnerService, 'host_target' | 'fallback_version'>,
): Promise<RunnerArchiveSpec | null> {
  const target = await service.host_target();
  if (!target) return null;
  const version = await service.fallback_version();
  const type = target.startsWith('windows_') ? 'zip' : 'tar.gz';
  const name = `corvantile-runner_${version}_${target}.${type}`;
  return {
    url: `${RELEASES_URL}/releases/download/v${version}/${name}`,
    sha256: ARCHIVE_DIGESTS[name] ?? '',
  };
}
