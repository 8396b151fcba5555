// Applies the chosen theme to the window. A change applies to all windows.
import {
  createContext,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { isThemeId, type PaletteId, type ThemeId, themeConfigs } from './theme-configs.ts';

/**
 * Keeps the chosen theme, derives the palette to show, and sets that palette's id as a class on
 * the document's root element. Local storage connects the windows: setTheme writes to it and
 * updates its own window, and the others read it again when they get the event. Components get the
 * state through useTheme.
 */
const STORAGE_KEY = 'corvantile-theme';
const DARK_SYSTEM = '(prefers-color-scheme: dark)';

export interface ThemeState {
  theme: ThemeId;
  /** The current palette. It follows the operating system while the theme is "system". */
  resolvedTheme: PaletteId;
  /**
   * Taken from the palette, because the entry of "system" says false even while the dark palette
   * is shown.
   */
  isDark: boolean;
  setTheme: (theme: ThemeId) => void;
}

const ThemeContext = createContext<ThemeState | undefined>(undefined);

export function useTheme(): ThemeState {
  const state = useContext(ThemeContext);
  if (!state) throw new Error('useTheme must be used within a ThemeProvider');
  return state;
}

function readTheme(): ThemeId {
  const saved = localStorage.getItem(STORAGE_KEY);
  // A missing or unknown value counts as "system".
  return isThemeId(saved) ? saved : 'system';
}

const isSystemDark = () => window.matchMedia(DARK_SYSTEM).matches;

function subscribeToSystem(callback: () => void): () => void {
  // Kept for the removal, since each call of matchMedia returns a new object.
  const query = window.matchMedia(DARK_SYSTEM);
  query.addEventListener('change', callback);
  return () => query.removeEventListener('change', callback);
}

export function ThemeProvider({ children }: { children?: ReactNode }) {
  const [theme, setThemeState] = useState(readTheme);
  // The last argument is the value for rendering to a string, so matchMedia must exist there too.
  const darkSystem = useSyncExternalStore(subscribeToSystem, isSystemDark, isSystemDark);
  const resolvedTheme: PaletteId = theme === 'system' ? (darkSystem ? 'dark' : 'light') : theme;

  useLayoutEffect(() => {
    const root = document.documentElement;
    // Removes every theme's class first, so that two palettes never apply together. A layout
    // effect does this before the browser paints.
    root.classList.remove(...themeConfigs.map(({ id }) => id));
    root.classList.add(resolvedTheme);
  }, [resolvedTheme]);

  useLayoutEffect(() => {
    // The event is sent only to the other windows, which share the storage.
    const follow = (event: StorageEvent) => {
      if (event.key === STORAGE_KEY) setThemeState(readTheme());
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);

  const state = useMemo<ThemeState>(
    () => ({
      theme,
      resolvedTheme,
      isDark: themeConfigs.some(({ id, isDark }) => id === resolvedTheme && isDark),
      setTheme: (next) => {
        localStorage.setItem(STORAGE_KEY, next);
        setThemeState(next);
      },
    }),
    [theme, resolvedTheme],
  );
  return <ThemeContext value={state}>{children}</ThemeContext>;
}
