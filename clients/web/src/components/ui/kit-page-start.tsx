// Draws the page of the UI kit into `kit.html`.
import { createRoot } from 'react-dom/client';
import { defaultLocale } from '@/lib/i18n/locales.ts';
import { IntlProvider } from '@/lib/i18n/translations.tsx';
import texts from '@/messages/en/common.json';
import { ThemeProvider } from '@/theme/theme-provider.tsx';
import '@/theme/theme.css';
import { KitPage } from './kit-page.tsx';

/**
 * Looks up the root element and, if the page has one, renders the kit into it, inside the
 * providers for texts and theme; without the element nothing is drawn.
 */
const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <IntlProvider locale={defaultLocale} messages={texts}>
      <ThemeProvider>
        <KitPage />
      </ThemeProvider>
    </IntlProvider>,
  );
}
