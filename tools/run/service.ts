// `npm run service`: the local service alone. What stands behind `--` goes to it.

import { leaveProgramsToUser } from './programs.mjs';
import { makeWhatChanged } from './steps.ts';

await makeWhatChanged(['messages of the service']);
leaveProgramsToUser();
await import('../local-service/src/main.ts');
