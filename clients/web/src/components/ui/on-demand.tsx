// Components whose code is loaded when they are first shown, or a moment before. Unlike React's `lazy`: that suspends, which
// delays loaded parts of a screen by up to 300 ms each.
import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useState } from 'react';

export interface OnDemand<Props> {
  (props: Props): ReactNode;
  /** Loads the code in advance. */
  load: () => Promise<unknown>;
}

/**
 * `waiting` is shown until the code has loaded; as a component it gets the same props. A failure to load is thrown to the
 * nearest error boundary.
 */
export function onDemand<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  waiting: ReactNode | ((props: Props) => ReactNode) = null,
): OnDemand<Props> {
  let loaded: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;
  const loadOnce = () => {
    loading ??= load().then(
      (module) => {
        loaded = module.default;
      },
      (failure) => {
        loading = undefined;
        throw failure;
      },
    );
    return loading;
  };
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each module, like `lazy`
  function Shown(props: Props) {
    const [Component, setComponent] = useState(() => loaded);
    const [failure, setFailure] = useState<{ reason: unknown }>();
    // A layout effect, so that the request starts before the first paint.
    useLayoutEffect(() => {
      if (Component) return;
      let isGone = false;
      loadOnce().then(
        () => !isGone && setComponent(() => loaded),
        (reason) => !isGone && setFailure({ reason }),
      );
      return () => {
        isGone = true;
      };
    }, [Component]);
    if (failure) throw failure.reason;
    if (Component) return <Component {...props} />;
    return typeof waiting === 'function' ? waiting(props) : waiting;
  }
  return Object.assign(Shown, { load: loadOnce });
}

const AFTER_FIRST_SCREEN_MS = 500;

/** Loads the code of components that may be needed next, once the current screen is shown. */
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
