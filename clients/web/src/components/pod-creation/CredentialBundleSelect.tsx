// The choice of credentials for a new pod. Without any, the agent uses its own sign-in.
import { KeyRound, Star } from 'lucide-react';
import { Label } from '@/components/ui/Label.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { EnvBundleEntry } from './use-env-bundles.ts';

export interface CredentialBundleSelectProps {
  bundles: readonly EnvBundleEntry[];
  /**
   * Empty when no bundle is chosen, which is also the value of the first option.
   */
  selectedBundleName: string;
  onSelect: (name: string) => void;
  loading: boolean;
  t: Translator;
}

/**
 * Bundles are identified by name, so names must be unique within the list. The hint below the
 * select has three forms: a key icon once a bundle is chosen, a star with the other text when
 * nothing is chosen but some bundle is marked primary, and that text without an icon otherwise. A
 * primary bundle is only marked as the default in the list; it isn't selected by this component.
 */
export function CredentialBundleSelect({
  bundles,
  selectedBundleName,
  onSelect,
  loading,
  t,
}: CredentialBundleSelectProps) {
  const label = t('ide.createPod.selectCredential');
  // While loading, the select is left out, so an incomplete list can't be chosen from.
  if (loading) return <LoadingPicker label={label} t={t} />;
  return (
    <OptionSelect
      label={label}
      value={selectedBundleName}
      onChange={onSelect}
      hint={
        <span className="flex items-start gap-1.5 [&>svg]:mt-0.5 [&>svg]:size-3 [&>svg]:shrink-0">
          {selectedBundleName ? <KeyRound /> : bundles.some((bundle) => bundle.kind_primary) && <Star />}
          {t(selectedBundleName ? 'ide.createPod.credentialSelectedHint' : 'ide.createPod.noCredentialHint')}
        </span>
      }
      options={[
        { value: '', text: t('ide.createPod.useAgentDefaultAuth') },
        ...bundles.map(({ name, kind_primary }) => ({
          value: name,
          text: name,
          detail: kind_primary ? `(${t('settings.agentCredentials.default')})` : undefined,
        })),
      ]}
    />
  );
}

/** A placeholder with the height of the picker. */
export function LoadingPicker({ label, t }: { label: string; t: Translator }) {
  // An `output` element is a live region by default, so assistive technology can announce the
  // loading text.
  return (
    <div className="flex flex-col gap-2">
      <Label>{label}</Label>
      <output className="flex h-9 items-center gap-2 text-control text-muted-foreground">
        <Spinner size="sm" />
        {t('common.loading')}
      </output>
    </div>
  );
}
