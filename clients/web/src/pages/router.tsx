// The window's router. Its location is the part of the address after "#".
import { createHashRouter } from 'react-router';
import { routeTable } from './route-table.tsx';

/** For the root and for deep links; screens navigate through `useRouter`. */
export const router = createHashRouter(routeTable);
