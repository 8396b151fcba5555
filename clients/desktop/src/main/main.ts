// Where the application starts. It keeps the code compiled, so that every start but the first is quick.

import { enableCompileCache } from 'node:module';
import { fileURLToPath } from 'node:url';

// A parent process with an IPC channel, such as `npm start`, also runs the service. When the parent ends, the
// application quits as on SIGTERM. Without a listener for that it has not opened anything yet, and just exits.
process.once('disconnect', () => {
  if (!process.emit('SIGTERM')) process.exit(1);
});

enableCompileCache(fileURLToPath(new URL('../../../../node_modules/.cache/compiled', import.meta.url)));
await import('./application.ts');
