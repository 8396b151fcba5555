// Components whose code loads when they are first shown, or a moment before. React's own way, by suspending, holds back
// what has loaded for up to 300 ms, one part of a screen after the other.
import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useState } from 'react';

export interface OnDemand<Props> {
  (props: Props): ReactNode;
  /** Loads the code ahead. */
  load: () => Promise<unknown>;
}

/** `waiting` shows until the code is there, for the same props if it asks for them. If it can't be loaded, the nearest error boundary says so. */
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
  // biome-ignore lint/correctness/noComponentHookFactories: made once a module, as with `lazy`
  function Shown(props: Props) {
    const [Component, setComponent] = useState(() => loaded);
    const [failure, setFailure] = useState<{ reason: unknown }>();
    // Before anything is painted: the code is on its way sooner.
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
