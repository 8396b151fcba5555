// Where the application starts. It keeps the code compiled, so that every start but the first is quick.

import { enableCompileCache } from 'node:module';
import { fileURLToPath } from 'node:url';

// Whoever started it over a line of their own, as `npm start` does, takes the service along when they end. It closes as it
// does when it is told to; before it listens to that, nothing has begun.
process.once('disconnect', () => {
  if (!process.emit('SIGTERM')) process.exit(1);
});

enableCompileCache(fileURLToPath(new URL('../../../../node_modules/.cache/compiled', import.meta.url)));
await import('./application.ts');
