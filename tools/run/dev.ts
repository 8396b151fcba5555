// `npm run dev`: `npm start` for work on the windows. What is saved in the sources of the pages shows in them at once, and
// components keep their state where that can be. Changes to the host need another start.

import { serveSources } from '../../clients/web/source-server.ts';
import { makeWhatChanged } from './steps.ts';

await makeWhatChanged(['messages of the service']);
process.env.CORVANTILE_PAGES_URL = (await serveSources()).address;
await import('./start.ts');
