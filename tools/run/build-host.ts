// Bundles the host process and the scripts of its pages: in one file they start sooner than in two hundred.

import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { bundlePageScripts, layerFileOf } from '@corvantile/shell/page-scripts.ts';
import { build, stop } from 'esbuild';
import type { ReleaseSettings } from '../../clients/desktop/src/main/release.ts';

export interface HostBuild {
  readonly root: string;
  /** Laid out like the sources' folder, so that both find their neighbours alike. */
  readonly results: string;
  /** Makes it a packaged build. */
  readonly release?: ReleaseSettings;
}

export async function buildHost({ root, results, release }: HostBuild): Promise<void> {
  const sources = join(root, 'clients/desktop/src');
  await rm(results, { recursive: true, force: true });
  const bridge = join(results, 'bridge/desktop-bridge.js');
  const scripts = await bundlePageScripts(join(sources, 'bridge/desktop-bridge.ts'));
  await mkdir(dirname(bridge), { recursive: true });
  await Promise.all([
    writeFile(bridge, scripts.bridge),
    writeFile(layerFileOf(bridge), scripts.layer),
    build({
      entryPoints: [join(sources, 'main/main.ts')],
      outdir: join(results, 'main'),
      bundle: true,
      splitting: true,
      format: 'esm',
      platform: 'node',
      target: 'node24',
      // Only sources are bundled while the application runs.
      external: ['esbuild'],
      define: release && { PACKAGED_RELEASE: JSON.stringify(release) },
      // Some packages still ask for Node's own modules in the old way.
      banner: {
        js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
      },
      sourcemap: 'linked',
      logLevel: 'warning',
    }),
  ]);
  // The bundler's own process would stay as long as the application runs.
  await stop();
}
