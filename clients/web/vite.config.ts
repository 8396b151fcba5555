// Builds the page that every window shows. The host serves the result under its own fixed origin.
import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { signInForms } from './sign-in-forms.ts';

/** The texts of a language that screens read, as one file: at every start they come with the first request. */
const textsOfScreens = {
  test: /\/messages\/\w+\/(?!content|docs|landing)/,
  debugName: 'texts',
  name: (file: string) => `texts-${/\/messages\/(\w+)\//.exec(file)?.[1]}`,
};

/** Everything that a start needs, in one file as well. */
const start = { name: 'start', tags: ['$initial' as const] };

/** The first screen waits for the English texts: they load while the code starts, not after it. */
function preloadTexts(): Plugin {
  return {
    name: 'preload-texts',
    transformIndexHtml: (_html, { bundle }) =>
      Object.values(bundle ?? {})
        .filter((file) => file.type === 'chunk' && file.name === 'texts-en')
        .map(({ fileName }) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', href: `./${fileName}` },
          injectTo: 'head',
        })),
  };
}

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  base: './',
  plugins: [react(), tailwindcss(), preloadTexts(), signInForms()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: 'chrome140',
    outDir: 'dist',
    emptyOutDir: true,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: { codeSplitting: { groups: [textsOfScreens, start] } },
      onLog(level, log, report) {
        // A word of the graph canvas to its own compiler, which means nothing here.
        if (log.code !== 'MODULE_LEVEL_DIRECTIVE') report(level, log);
      },
    },
    // In kilobytes. What every start loads; screens and their libraries come on demand.
    chunkSizeWarningLimit: 760,
  },
});
