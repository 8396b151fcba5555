// Step 1: the token, shown this once.
import { Check, Copy } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { copyText } from '@/lib/window/copy-text.ts';
import { SetupStep } from './SetupStep.tsx';
import type { RunnerToken } from './use-runner-token.ts';

const COPIED_MS = 2000;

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
          <div className="flex gap-2">
            <code className="min-w-0 flex-1 select-text break-all rounded-md bg-muted px-3 py-2 font-mono text-sm">
              {state.token}
            </code>
            <CopyButton text={state.token} />
          </div>
          <p className="mt-2 text-warning text-xs">{t('tokenWarning')}</p>
        </>
      )}
    </SetupStep>
  );
}

function CopyButton({ text }: { text: string }) {
  const t = useTranslations('runners.addRunnerModal');
  const [copied, setCopied] = useState(false);
  const copy = async () => {
    await copyText(text);
    setCopied(true);
    setTimeout(() => setCopied(false), COPIED_MS);
  };
  return (
    <IconButton variant="outline" className="size-9" label={t('copyCommand')} onClick={copy}>
      {copied ? <Check className="text-success" /> : <Copy />}
    </IconButton>
  );
}
