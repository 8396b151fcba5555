// `npm run service`: the local service alone. What stands behind `--` goes to it.

import { makeWhatChanged } from './steps.ts';

await makeWhatChanged(['messages of the service']);
await import('../local-service/src/main.ts');
