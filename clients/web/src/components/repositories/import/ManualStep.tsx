// The fields of a repository that no connection offers.
import { useId } from 'react';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import { GITHUB, PROVIDER_TYPES } from './import-wizard.ts';
import { StepHead, type StepProps } from './StepHead.tsx';

/** In the order of the form: the field, its text in the catalog, an example, and whether it must be there. */
const FIELDS = [
  ['manualBaseURL', 'baseUrl', GITHUB.baseUrl, false],
  ['manualCloneURL', 'cloneUrl', `${GITHUB.baseUrl}/org/repo.git`, true],
  ['manualName', 'repoName', 'my-project', true],
  ['manualSlug', 'slug', 'org/my-project', true],
  ['manualDefaultBranch', 'defaultBranch', 'main', false],
] as const;

/**
 * Draws the provider choice and then one input for each entry of FIELDS. The required marks only
 * inform: the dialog's form has noValidate, and isManualEntryComplete does the check on submit.
 * Its three fields must agree with the entries marked true here.
 */
export function ManualStep({ wizard, t }: StepProps) {
  // One id serves all the inputs, as each adds its field name to it.
  const ids = useId();
  const { state, change } = wizard;
  const text = (key: string) => t(`repositories.modal.${key}`);
  // Choosing a provider type also replaces the base address with that type's preset, which is why
  // it goes through setManualProviderType and not through change. The focus starts at the clone
  // address, the first required field.
  return (
    <>
      <StepHead wizard={wizard} t={t}>
        {text('manualEntry')}
      </StepHead>
      <OptionSelect
        label={text('providerType')}
        value={state.manualProviderType}
        onChange={wizard.setManualProviderType}
        options={PROVIDER_TYPES.map(({ type, label }) => ({
          value: type,
          text: label ?? text('genericGit'),
        }))}
      />
      {FIELDS.map(([field, label, placeholder, required]) => (
        <FormField key={field} label={text(label)} htmlFor={`${ids}-${field}`} required={required}>
          <Input
            id={`${ids}-${field}`}
            autoFocus={field === 'manualCloneURL'}
            aria-required={required}
            value={state[field]}
            placeholder={placeholder}
            onChange={(event) => change({ [field]: event.target.value })}
          />
        </FormField>
      ))}
    </>
  );
}
