// `npm run service`: the local service alone. What stands behind `--` goes to it.

import { leaveProgramsToUser } from './programs.mjs';
import { makeWhatChanged, ROOT } from './steps.ts';

await makeWhatChanged(['messages of the service']);
leaveProgramsToUser(ROOT);
await import('../local-service/src/main.ts');
