// What JSX is compiled to, in all screens: React's own functions, except that very long words in an element's text may
// break. Names, titles and messages are written by others, and any of them could be one word of 100,000 letters.

import { Fragment, type JSX, jsx as reactJsx, jsxs as reactJsxs } from 'react/jsx-runtime';
import { withBreakableText } from './breakable-text.ts';

export { Fragment, type JSX };

export const jsx: typeof reactJsx = (type, props, key) => reactJsx(type, withBreakableText(type, props), key);

export const jsxs: typeof reactJsxs = (type, props, key) =>
  reactJsxs(type, withBreakableText(type, props), key);
