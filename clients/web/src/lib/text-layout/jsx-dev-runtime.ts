// The same as `jsx-runtime.ts` for development: React's functions there also know the places in the sources.

import { Fragment, type JSX, jsxDEV as reactJsxDEV } from 'react/jsx-dev-runtime';
import { withBreakableText } from './breakable-text.ts';

export { Fragment, type JSX };

export const jsxDEV: typeof reactJsxDEV = (type, props, ...rest) =>
  reactJsxDEV(type, withBreakableText(type, props), ...rest);
