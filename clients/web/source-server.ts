// Serves the pages from their sources, so that open windows take over what is saved. The host asks here for the files of
// its pages, which stay on their own origin; from a window comes only a WebSocket, on which it hears what has changed.
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { createServer, type Plugin, type ViteDevServer } from 'vite';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));

export async function serveSources(): Promise<{ address: string; vite: ViteDevServer }> {
  const http = createHttpServer();
  http.listen(0, '127.0.0.1');
  await once(http, 'listening');
  const { port } = http.address() as AddressInfo;
  const vite = await createServer({
    configFile: fileURLToPath(new URL('./vite.config.ts', import.meta.url)),
    plugins: [scriptsFromFiles()],
    clearScreen: false,
    logLevel: 'error',
    server: {
      middlewareMode: true,
      // Every user of the machine can ask here, and the project's folder also holds the data of the local service.
      fs: { allow: ['clients/web', 'packages', 'node_modules'].map((folder) => join(ROOT, folder)) },
      cors: false,
      hmr: { server: http, protocol: 'ws', host: '127.0.0.1', clientPort: port },
    },
  });
  http.on('request', vite.middlewares);
  return { address: `http://127.0.0.1:${port}/`, vite };
}

/** Windows run no script that stands in the page itself, such as the one that keeps the state of components. */
function scriptsFromFiles(): Plugin {
  return {
    name: 'scripts-from-files',
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html.replace(
          /<script type="module">[^<]*@react-refresh[^<]*<\/script>/,
          '<script type="module" src="/@id/__x00__@vitejs/plugin-react/preamble"></script>',
        ),
    },
  };
}
