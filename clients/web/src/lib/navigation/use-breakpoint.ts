// Distinguishes narrow, medium and wide windows.
import { useMemo, useSyncExternalStore } from 'react';

export type Breakpoint = 'mobile' | 'tablet' | 'desktop';
export type BreakpointConfig = Readonly<Record<Breakpoint, number>>;

/** The minimum window width for each, in CSS pixels. */
export const DEFAULT_BREAKPOINTS: BreakpointConfig = { mobile: 0, tablet: 768, desktop: 1024 };

/**
 * The server snapshot, which React also uses while hydrating. With the default limits, 1200 gives
 * `desktop`.
 */
const WIDTH_WITHOUT_WINDOW = 1200;

/** Returns the function to unsubscribe. */
export function subscribeToResize(callback: () => void): () => void {
  if (typeof window === 'undefined') return () => {};
  window.addEventListener('resize', callback);
  window.addEventListener('orientationchange', callback);
  return () => {
    window.removeEventListener('resize', callback);
    window.removeEventListener('orientationchange', callback);
  };
}

/**
 * Tests the widest limit first, and each limit belongs to the wider side: by default 767 is
 * `mobile`, 768 and 1023 are `tablet`, 1024 is `desktop`.
 */
function breakpointOf(width: number, config: BreakpointConfig): Breakpoint {
  if (width >= config.desktop) return 'desktop';
  return width >= config.tablet ? 'tablet' : 'mobile';
}

export function useBreakpoint(config: BreakpointConfig = DEFAULT_BREAKPOINTS) {
  const width = useSyncExternalStore(
    subscribeToResize,
    () => window.innerWidth,
    () => WIDTH_WITHOUT_WINDOW,
  );
  // The result stays the same object until the width or the config changes. A config literal
  // written inside a component's render is new each time, so callers should keep theirs in a
  // constant.
  return useMemo(() => {
    const breakpoint = breakpointOf(width, config);
    return {
      breakpoint,
      isMobile: breakpoint === 'mobile',
      isTablet: breakpoint === 'tablet',
      isDesktop: breakpoint === 'desktop',
      width,
    };
  }, [width, config]);
}
