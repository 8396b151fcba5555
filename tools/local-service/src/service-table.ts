// Every service of this process. Data is seeded in this order, so a service comes after those it builds on.
import type { Service } from './backend.ts';

export const SERVICES: readonly Service[] = [];
