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

/*
 * What follows groups screens by when they are shown, since every file costs a window a trip to the host. Each group takes
 * along whatever its modules import and no group before it has, so that none ever waits for a later one.
 */

/** Every window has them, the sign-in page too. */
const toasts = { name: 'toasts', test: /\/shell\/Toasts\.tsx$/ };

/** What signed-in windows stand on: services, stores, a terminal's pane. One with a terminal alone needs no more. */
const signedIn = {
  name: 'signed-in',
  test: /\/(start-platform|PopoutTerminalPage|terminal-registry|outside-address)\.tsx?$/,
};

/** Controls and icons, but for those that draw with a large library. */
const kit = {
  name: 'kit',
  test: /\/components\/ui\/(?!kit-page|Markdown|[Cc]hart)|\/lucide-react\//,
};

/** The frame around the pages, and the first of them with its panel. */
const workspace = { name: 'workspace', test: /\/(DashboardShell|WorkspacePage|PodsSidebarContent)\.tsx$/ };

/** The other panels, which the frame loads together. */
const panels = { name: 'panels', test: /\/(\w+SidebarContent|BlocksSidebar)\.tsx$/ };

/**
 * What a window will need loads while its start runs, not after it: the English texts in any case, the rest where
 * `first-paint.js` sees that it will be shown.
 */
function preloads(): Plugin {
  const relations: Record<string, string> = {
    'texts-en': 'modulepreload',
    toasts: 'signed-in',
    'signed-in': 'signed-in',
    'setup-terminal': 'terminal',
  };
  return {
    name: 'preloads',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle }) => ({
        // Files come one after the other, and without the styles nothing is painted.
        html: html.replace(/( *<script type="module".*\n)([\s\S]*?)( *<link rel="stylesheet".*\n)/, '$3$1$2'),
        tags: Object.values(bundle ?? {}).flatMap((file) => {
          const rel = file.type === 'chunk' && relations[file.name];
          if (!rel) return [];
          const injectTo = rel === 'modulepreload' ? ('head' as const) : ('head-prepend' as const);
          return { tag: 'link', attrs: { rel, href: `./${file.fileName}` }, injectTo };
        }),
      }),
    },
  };
}

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  base: './',
  plugins: [react(), tailwindcss(), preloads(), signInForms()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: 'chrome140',
    outDir: 'dist',
    // Applications that are open still load screens from the last build.
    emptyOutDir: false,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        codeSplitting: { groups: [textsOfScreens, start, toasts, signedIn, kit, workspace, panels] },
      },
      onLog(level, log, report) {
        // A word of the graph canvas to its own compiler, which means nothing here.
        if (log.code !== 'MODULE_LEVEL_DIRECTIVE') report(level, log);
      },
    },
    // In kilobytes. What every start loads; screens and their libraries come on demand.
    chunkSizeWarningLimit: 760,
  },
});
