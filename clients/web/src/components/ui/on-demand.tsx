// Components whose code loads when they are first shown, or a moment before: what React once had to wait for, it holds
// back for 300 ms, and a key pressed in the meantime would reach the page behind.
import { type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';

/** Must stand below a `Suspense`. */
export interface OnDemand<Props> {
  (props: Props): ReactNode;
  /** Loads the code ahead. */
  load: () => Promise<unknown>;
}

export function onDemand<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): OnDemand<Props> {
  let loaded: ComponentType<Props> | undefined;
  const loadOnce = async () => {
    const module = await load();
    loaded = module.default;
    return module;
  };
  const Waiting: ComponentType<Props> = lazy(loadOnce);
  // biome-ignore lint/correctness/noComponentHookFactories: made once a module, as with `lazy`
  function Shown(props: Props) {
    // The same one for as long as it is on show, or it would lose its state.
    const [Component] = useState<ComponentType<Props>>(() => loaded ?? Waiting);
    return <Component {...props} />;
  }
  return Object.assign(Shown, { load: loadOnce });
}

const AFTER_FIRST_SCREEN_MS = 500;

/** Loads the code of what may be asked for next, once the present screen is there. */
export function useLoadedAhead(components: readonly OnDemand<never>[]): void {
  useEffect(() => {
    const timer = setTimeout(async () => {
      try {
        await Promise.all(components.map((component) => component.load()));
      } catch (error) {
        console.warn('Code could not be loaded ahead; it loads when it is needed:', error);
      }
    }, AFTER_FIRST_SCREEN_MS);
    return () => clearTimeout(timer);
  }, [components]);
}
