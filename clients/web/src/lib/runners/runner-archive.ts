// The release archive with the runner program for this machine.

import type { DesktopLocalRunnerService } from '@corvantile/desktop-adapter/local-runner-service.ts';

export interface RunnerArchiveSpec {
  url: string;
  /** Only an archive with this digest is installed. When it is empty, nothing is installed. */
  sha256: string;
}

/** Null when there is no runner program for this kind of machine. */
export async function buildArchiveSpec(
  service: Pick<DesktopLocalRunnerService, 'host_target' | 'fallback_version' | 'release'>,
): Promise<RunnerArchiveSpec | null> {
  const target = await service.host_target();
  if (!target) return null;
  const version = await service.fallback_version();
  const { url, digests } = await service.release();
  const type = target.startsWith('windows_') ? 'zip' : 'tar.gz';
  const archive = `corvantile-runner_${version}_${target}.${type}`;
  return {
    url: `${url}/releases/download/v${version}/${archive}`,
    sha256: digests[target] ?? '',
  };
}
