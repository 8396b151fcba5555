// The window's router. Its location stands in the address behind "#".
import { createHashRouter } from 'react-router';
import { routeTable } from './route-table.tsx';

/** For the root and for deep links; screens navigate through `useRouter`. */
export const router = createHashRouter(routeTable);
