// Where the application starts. It keeps the code compiled, so that every start but the first is quick.

import { enableCompileCache } from 'node:module';
import { fileURLToPath } from 'node:url';

enableCompileCache(fileURLToPath(new URL('../../../../node_modules/.cache/compiled', import.meta.url)));
await import('./application.ts');
