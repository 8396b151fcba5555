// `npm run generate`: makes the messages of the service anew when their descriptions have changed.

import { makeWhatChanged } from './steps.ts';

await makeWhatChanged(['messages of the service']);
