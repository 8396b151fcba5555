// The fields for an agent's credentials, rendered from the definition of its form.
import { Trash2 } from 'lucide-react';
import { useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { CustomEnvSection } from './CustomEnvSection.tsx';
import type { CredentialFormState } from './credential-form-state.ts';
import {
  type CredentialFormSpec,
  getEnvKeysFromSpec,
  type OneOfField,
  type SimpleField,
} from './credential-forms.ts';

/**
 * Turns a form spec into inputs, and turns each edit into a new state for the owner. Nothing is
 * stored here: the state comes down through the props, a field changes one part of it through
 * `change`, and the merged whole goes up through `onChange`. Simple fields and one-of groups both
 * end in the same value input, which reads and writes by variable name. For secrets, `storedKeys`
 * decides whether the form says that a value is already held.
 */
export interface CredentialFormFieldsProps {
  spec: CredentialFormSpec;
  state: CredentialFormState;
  onChange: (state: CredentialFormState) => void;
  /** Variables that the edited profile holds; none for a new one. */
  storedKeys: readonly string[];
  t: Translator;
}

export function CredentialFormFields({ spec, state, onChange, storedKeys, t }: CredentialFormFieldsProps) {
  // Merges into the state of this render. Two calls in one handler would both start from the same
  // state, and the second would undo the first, so parts that change together belong in one call.
  const change = (fields: Partial<CredentialFormState>) => onChange({ ...state, ...fields });
  const shared = { state, change, storedKeys, t };
  return (
    <>
      {spec.fields.map((field) =>
        field.kind === 'oneof' ? (
          <OneOfFieldInput key={field.group} field={field} {...shared} />
        ) : (
          <SimpleFieldInput key={field.envKey} field={field} {...shared} />
        ),
      )}
      {spec.allowCustomEnv && (
        <CustomEnvSection
          title={t('settings.credentialForm.customEnv.title')}
          hint={spec.customEnvHint && t(spec.customEnvHint)}
          entries={state.customEnv}
          declaredKeys={getEnvKeysFromSpec(spec)}
          onChange={(customEnv) => change({ customEnv })}
          t={t}
        />
      )}
    </>
  );
}

/**
 * Generic over the field, so that both kinds of field can be given the same `shared` props and the
 * one-of input can pass them on to the value input.
 */
interface FieldProps<Field> {
  field: Field;
  state: CredentialFormState;
  change: (fields: Partial<CredentialFormState>) => void;
  storedKeys: readonly string[];
  t: Translator;
}

/**
 * Shows either the input or, once a stored secret is marked for removal, a line with an undo
 * button. Marking touches `removedKeys` alone: text typed before stays in `state.values` and is
 * back after an undo.
 */
function SimpleFieldInput({ field, state, change, storedKeys, t }: FieldProps<SimpleField>) {
  const id = useId();
  const text = (key: string) => t(`settings.agentCredentials.${key}`);
  const { envKey, kind, label, description, securityHint } = field;
  // Needs both conditions: a secret that isn't stored has nothing to remove, and a plain field
  // shows its text, which can be edited in place.
  const isRemovable = kind === 'secret' && storedKeys.includes(envKey);

  // The button that was pressed to get here is gone along with the input, so the undo button takes
  // the focus by `autoFocus`.
  if (isRemovable && state.removedKeys.includes(envKey)) {
    const undo = () => change({ removedKeys: state.removedKeys.filter((key) => key !== envKey) });
    return (
      <FormField label={t(label)}>
        <div className="flex h-9 items-center justify-between rounded-md border border-dashed pr-1 pl-3">
          <span className="text-muted-foreground">{text('willRemove')}</span>
          <Button type="button" variant="ghost" size="sm" className="h-7" autoFocus onClick={undo}>
            {t('common.undo')}
          </Button>
        </div>
      </FormField>
    );
  }
  return (
    <FormField label={t(label)} htmlFor={id}>
      {description && <p className="text-muted-foreground text-xs">{t(description)}</p>}
      <div className="flex items-center gap-2">
        <ValueInput id={id} field={field} state={state} change={change} storedKeys={storedKeys} t={t} />
        {isRemovable && (
          <IconButton
            label={text('removeSecret')}
            onClick={() => change({ removedKeys: [...state.removedKeys, envKey] })}
          >
            <Trash2 />
          </IconButton>
        )}
      </div>
      {securityHint && <p className="text-warning text-xs">{t(securityHint)}</p>}
      {isRemovable && <p className="text-muted-foreground text-xs">{text('secretEditHint')}</p>}
    </FormField>
  );
}

/**
 * A group of variables of which one is shown at a time. Values are kept by variable name, so text
 * typed for one option is still there after switching to another and back.
 */
function OneOfFieldInput({ field, ...shared }: FieldProps<OneOfField>) {
  const { state, change, storedKeys, t } = shared;
  const id = useId();
  // Falls back to the first option when the group has no choice yet or its choice isn't among the
  // options. With options A and B and nothing selected, A is shown, but the state records a choice
  // only when the user makes one.
  const chosen =
    field.options.find(({ envKey }) => envKey === state.selectedOneOf[field.group]) ?? field.options[0];
  // Reached only when the group has no options at all.
  if (!chosen) return null;
  return (
    <FormField label={t(field.label)}>
      {field.description && <p className="text-muted-foreground text-xs">{t(field.description)}</p>}
      <SegmentedControl
        label={t(field.label)}
        value={chosen.envKey}
        onValueChange={(envKey) =>
          change({ selectedOneOf: { ...state.selectedOneOf, [field.group]: envKey } })
        }
        options={field.options.map(({ envKey, label }) => ({ value: envKey, label: t(label) }))}
        className="self-start"
      />
      <ValueInput key={chosen.envKey} id={id} label={t(chosen.label)} field={chosen} {...shared} />
      {chosen.kind === 'secret' && storedKeys.includes(chosen.envKey) && (
        <p className="text-muted-foreground text-xs">{t('settings.agentCredentials.secretEditHint')}</p>
      )}
    </FormField>
  );
}

/**
 * The one-of input gives this a `key` of the chosen variable: switching options mounts a new input
 * instead of reusing the old one with another value. It also passes a `label`, since its visible
 * label names the group and not the option.
 */
function ValueInput({
  id,
  label,
  field: { kind, envKey, placeholder },
  state,
  change,
  storedKeys,
  t,
}: FieldProps<SimpleField> & { id: string; label?: string }) {
  const Value = kind === 'secret' ? SecretInput : Input;
  // The value of a stored secret isn't filled in by this input: it shows what `state.values`
  // holds, and while that is empty the placeholder tells that a secret exists. The fallback to an
  // empty string keeps the input controlled from the first render.
  const isStored = kind === 'secret' && storedKeys.includes(envKey);
  return (
    <Value
      id={id}
      aria-label={label}
      spellCheck={false}
      value={state.values[envKey] ?? ''}
      placeholder={isStored ? t('settings.agentCredentials.secretPlaceholder') : placeholder}
      onChange={(event) => change({ values: { ...state.values, [envKey]: event.target.value } })}
    />
  );
}
