// Tells a dialog that was closed from one that is gone because its person went elsewhere, by the command palette or by a
// notification: then the page, side panel or tab around it goes as well.
import { type ComponentType, createContext, useLayoutEffect, useState } from 'react';

export const ScreenContext = createContext({ isLeft: false });

/** For whatever people go to and leave as a whole. */
export function asScreen<Props extends object>(Component: ComponentType<Props>): ComponentType<Props> {
  return function Screen(props) {
    const [screen] = useState(() => ({ isLeft: false }));
    // Parts of it end their own effects after this one.
    useLayoutEffect(() => {
      screen.isLeft = false;
      return () => {
        screen.isLeft = true;
      };
    }, [screen]);
    return (
      <ScreenContext value={screen}>
        <Component {...props} />
      </ScreenContext>
    );
  };
}
