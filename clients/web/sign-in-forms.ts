// Part of the build: draws the sign-in form of every language as text and puts it into `first-paint.js`.
import { readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { build, type Plugin, type ResolvedConfig } from 'vite';

const CACHE = fileURLToPath(new URL('../../node_modules/.cache/sign-in-forms', import.meta.url));

export function signInForms(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'sign-in-forms',
    // Skips the development server and builds for the server, which have no `first-paint.js` to
    // complete.
    apply: (_config, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
    configResolved(resolved) {
      config = resolved;
    },
    // By now the files of the public folder lie in the output folder, so the script can be
    // rewritten there and its source stays untouched.
    async closeBundle() {
      // A build that failed has said why.
      const script = resolve(config.root, config.build.outDir, 'first-paint.js');
      const forms = await drawForms(config);
      await writeFile(
        script,
        `const signInForms = ${JSON.stringify(forms)};\n${await readFile(script, 'utf8')}`,
      );
    },
  };
}

async function drawForms({ root, resolve: { alias } }: ResolvedConfig): Promise<Record<string, string>> {
  // Without the config file this inner build doesn't load the plugin again and so can't start
  // itself over. The aliases would be missing too, which is why they are passed on.
  await build({
    configFile: false,
    root,
    logLevel: 'warn',
    resolve: { alias },
    build: {
      ssr: 'src/pages/sign-in-form.tsx',
      outDir: CACHE,
      emptyOutDir: true,
      cssMinify: false,
    },
  });
  // It comes without types.
  const { JSDOM } = (await import('jsdom' as string)) as {
    JSDOM: new (html: string, options: { url: string }) => { window: typeof globalThis & Window };
  };
  // With no proper address jsdom refuses access to `localStorage`.
  const { window } = new JSDOM('', { url: 'https://sign-in.invalid/' });
  window.matchMedia = () => ({ matches: false }) as MediaQueryList;
  // Has to happen before the import below, as modules may read these while they load. They are
  // defined, not assigned, because Node can have a `navigator` with only a getter.
  for (const name of ['window', 'document', 'localStorage', 'navigator', 'location'] as const) {
    Object.defineProperty(globalThis, name, { value: window[name], configurable: true });
  }
  const { renderSignInForms } = await import(pathToFileURL(join(CACHE, 'sign-in-form.js')).href);
  return renderSignInForms();
}
