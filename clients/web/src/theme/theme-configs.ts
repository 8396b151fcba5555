// The themes, in the order of the pickers. All but "system" have a palette, in a style sheet of the same name.
import { type LucideIcon, Monitor, Moon, Palette, Sun } from 'lucide-react';

export interface ThemeConfig {
  id: string;
  /** The catalog key of its name, below "mobile.menu". */
  nameKey: string;
  icon: LucideIcon;
  isDark: boolean;
}

export const themeConfigs = [
  { id: 'light', nameKey: 'theme_light', icon: Sun, isDark: false },
  { id: 'dark', nameKey: 'theme_dark', icon: Moon, isDark: true },
  { id: 'solarized-light', nameKey: 'theme_solarized_light', icon: Palette, isDark: false },
  { id: 'solarized-dark', nameKey: 'theme_solarized_dark', icon: Palette, isDark: true },
  { id: 'system', nameKey: 'theme_system', icon: Monitor, isDark: false },
] as const satisfies readonly ThemeConfig[];

export type ThemeId = (typeof themeConfigs)[number]['id'];
/** A theme with a palette, so never "system". */
export type PaletteId = Exclude<ThemeId, 'system'>;

export function isThemeId(value: unknown): value is ThemeId {
  return themeConfigs.some((theme) => theme.id === value);
}
