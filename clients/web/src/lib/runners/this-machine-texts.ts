// Names for the user's own machine: "This Mac" on a Mac, "This computer" elsewhere.
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { isMac } from '@/lib/window/is-mac.ts';

/** The texts under `infra.thisMac` or `infra.thisComputer`. */
export function useThisMachineTexts(): Translator {
  return useTranslations(isMac() ? 'infra.thisMac' : 'infra.thisComputer');
}
