// The decorative half of the sign-in page: the logo over a faint light.
import { Logo } from '@/components/ui/Logo.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import './light.css';

/**
 * Centres the logo and two translated lines in whatever space the parent gives. The glow is an
 * empty element without meaning, so it is hidden from screen readers, and what reaches beyond the
 * panel is cut off.
 */
export function HeroPanel() {
  const t = useTranslations();
  return (
    <div className="relative flex h-full flex-col items-center justify-center overflow-hidden">
      <div className="hero-glow" aria-hidden="true" />
      <div className="hero-float relative flex flex-col items-center px-8 text-center">
        <Logo className="hero-tile size-32" />
        <h2 className="mt-10 text-balance font-semibold text-title">{t('auth.loginPage.tagline')}</h2>
        <p className="mt-2 text-base text-muted-foreground">{t('auth.loginPage.taglineSub')}</p>
      </div>
    </div>
  );
}
