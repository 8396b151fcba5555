// Step 1: the token, which is shown only once.
import { CopyField } from '@/components/ui/CopyField.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { SetupStep } from './SetupStep.tsx';
import type { RunnerToken } from './use-runner-token.ts';

/**
 * Draws the state of the token request inside the first step: a progress text, a notice of
 * failure, or the token with a copy field and a warning. The state has one `kind` at a time, so
 * the three blocks exclude each other. The `reason` of a failure isn't shown here; a short fixed
 * text takes its place.
 */
export function TokenStep({ state }: { state: RunnerToken }) {
  const t = useTranslations('auth.onboarding.localRunner');
  return (
    <SetupStep num={1} title={t('step1Title')}>
      {state.kind === 'loading' && (
        <output className="block rounded-md bg-muted px-3 py-2 text-muted-foreground">
          {t('generatingToken')}
        </output>
      )}
      {state.kind === 'failed' && <Notice>{t('tokenGenerationFailedShort')}</Notice>}
      {state.kind === 'ready' && (
        <>
          <CopyField label={t('step1Title')} value={state.token} wrap />
          <p className="mt-2 text-warning text-xs">{t('tokenWarning')}</p>
        </>
      )}
    </SetupStep>
  );
}
