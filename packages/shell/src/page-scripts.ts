// The two scripts that run in every page of ours: the shell's layer, and the bridge around the host's bridge script.

import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

export interface PageScripts {
  readonly layer: string;
  readonly bridge: string;
}

/** `bridge` names the host's bridge script: a `.ts` file, or where it was bundled before, a `.js` file beside it. */
export async function loadPageScripts(bridge: URL): Promise<PageScripts> {
  const source = fileURLToPath(bridge);
  if (existsSync(source)) return bundlePageScripts(source);
  const bundled = source.replace(/\.ts$/, '.js');
  const [bridgeText, layer] = await Promise.all([
    readFile(bundled, 'utf8'),
    readFile(layerFileOf(bundled), 'utf8'),
  ]);
  return { bridge: bridgeText, layer };
}

/** Where the layer's script stands beside a bundled bridge script. */
export function layerFileOf(bundledBridge: string): string {
  return bundledBridge.replace(/\.js$/, '.layer.js');
}

export async function bundlePageScripts(bridge: string): Promise<PageScripts> {
  const { build } = await import('esbuild');
  const own = (file: string) => fileURLToPath(new URL(file, import.meta.url));
  const bundle = async (contents: string) => {
    const result = await build({
      stdin: { contents, resolveDir: own('.'), loader: 'ts' },
      bundle: true,
      write: false,
      format: 'iife',
      target: 'chrome140',
      minifySyntax: true,
      minifyWhitespace: true,
      charset: 'utf8',
      logLevel: 'silent',
    });
    return result.outputFiles[0]?.text ?? '';
  };
  const [layer, bridgeText] = await Promise.all([
    bundle(`import ${JSON.stringify(own('./page/shell-layer.ts'))}`),
    bundle(
      `import bridge from ${JSON.stringify(bridge)};
       import { runBridge } from ${JSON.stringify(own('./page/bridge-channels.ts'))};
       runBridge(shellStart, bridge);`,
    ),
  ]);
  return { layer, bridge: bridgeText };
}
