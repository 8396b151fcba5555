// The theme of the user interface, as a block of the personal settings. Each choice shows its own palette.

import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type ThemeId, themeConfigs } from '@/theme/theme-configs.ts';
import { useTheme } from '@/theme/theme-provider.tsx';

/**
 * Offers the entries of themeConfigs as radio buttons drawn as cards and hands the chosen id to
 * setTheme. The inputs are hidden visually but stay in the page, so keyboard and screen reader use
 * still work, and the label around each makes the whole card clickable. The checked card follows
 * the theme from useTheme, not a local copy.
 */
export function ThemeSettings() {
  const t = useTranslations();
  const { theme, setTheme } = useTheme();
  return (
    <Card title={t('settings.theme.title')} description={t('settings.theme.description')}>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))] gap-2">
        {themeConfigs.map(({ id, nameKey }) => (
          <label
            key={id}
            className={cn(
              'flex flex-col gap-2 rounded-md border p-2 hover:bg-accent has-focus-visible:outline-2 has-focus-visible:outline-ring',
              id === theme && 'border-ring bg-accent',
            )}
          >
            <input
              type="radio"
              name="theme"
              className="sr-only"
              checked={id === theme}
              onChange={() => setTheme(id)}
            />
            <ThemePreview theme={id} />
            <span className="truncate text-xs">{t(`mobile.menu.${nameKey}`)}</span>
          </label>
        ))}
      </div>
    </Card>
  );
}

/**
 * Uses the palette's name as a CSS class, so the colour classes inside can resolve to that palette
 * and not to the active theme. A new theme id therefore needs a class of the same name. The
 * drawing is hidden from screen readers, as the card has a text.
 */
function ThemePreview({ theme }: { theme: ThemeId }) {
  // 'system' has no palette of its own and is shown as two halves, light and dark; 'dark' gives
  // just ['dark'].
  const palettes = theme === 'system' ? (['light', 'dark'] as const) : [theme];
  return (
    <span aria-hidden="true" className="flex h-12 overflow-hidden rounded-sm border forced-color-adjust-none">
      {palettes.map((palette) => (
        <span key={palette} className={cn(palette, 'flex flex-1 gap-1 bg-chrome p-1')}>
          <span className="flex flex-1 flex-col gap-1 rounded-sm border bg-background p-1">
            <span className="h-1 w-3/4 rounded-sm bg-foreground" />
            <span className="h-1 w-1/2 rounded-sm bg-muted-foreground" />
            <span className="h-1.5 w-1/3 rounded-sm bg-primary" />
          </span>
        </span>
      ))}
    </span>
  );
}
