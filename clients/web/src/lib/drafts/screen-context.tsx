// Lets a dialog know why it goes away: the user has closed it, or has left the page, side panel or tab around it, by the
// command palette or a notification for example. In the second case its form is kept (`form-draft.ts`).
import { type ComponentType, createContext, useLayoutEffect, useState } from 'react';

export const ScreenContext = createContext({ isLeft: false });

/** For pages, side panels, tabs and the shell. */
export function asScreen<Props extends object>(Component: ComponentType<Props>): ComponentType<Props> {
  return function Screen(props) {
    const [screen] = useState(() => ({ isLeft: false }));
    // Cleaned up before the effects of the components inside, which read it.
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
