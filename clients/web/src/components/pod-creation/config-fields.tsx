// The editors of an agent's configuration, one for each type of field.
import { type ReactNode, useState } from 'react';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';

/**
 * The value is `unknown` because it may not have the field's type yet. Each editor converts it for
 * display, while `onChange` reports the proper type.
 */
export interface ConfigFieldProps<Value> {
  fieldKey: string;
  label: string;
  description: string;
  value: unknown;
  onChange: (value: Value) => void;
  required?: boolean;
}

/**
 * Only null and undefined become empty, so a 0 is still shown as "0".
 */
const textOf = (value: unknown) => (value === null || value === undefined ? '' : String(value));

/**
 * The controls refer to this id in `aria-describedby`. They leave the attribute out for an empty
 * description, because no element is rendered then.
 */
export function FieldDescription({ fieldKey, description }: { fieldKey: string; description: string }) {
  if (!description) return null;
  return (
    <p id={`${fieldKey}-desc`} className="text-muted-foreground text-xs">
      {description}
    </p>
  );
}

function FieldLabel({ label, required }: { label: string; required?: boolean }) {
  return (
    <>
      {label}
      {required && <span className="ml-1 text-destructive">*</span>}
    </>
  );
}

/**
 * A missing value counts as unchecked. The description sits outside of the label, so that it
 * describes the check box without becoming part of its name.
 */
export function ConfigBooleanField({
  fieldKey,
  label,
  description,
  value,
  onChange,
}: ConfigFieldProps<boolean>) {
  return (
    <div className="@container">
      <div className="flex @sm:flex-row flex-col items-start gap-x-4 gap-y-1">
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box is the kit's, a button inside of the label */}
        <label className="flex @sm:shrink-0 items-center gap-2 text-control">
          <Checkbox
            id={fieldKey}
            checked={Boolean(value)}
            onCheckedChange={onChange}
            aria-describedby={description ? `${fieldKey}-desc` : undefined}
          />
          {label}
        </label>
        <div className="@sm:ml-auto @sm:w-1/2">
          <FieldDescription fieldKey={fieldKey} description={description} />
        </div>
      </div>
    </div>
  );
}

/**
 * The control passed as `children` must have `fieldKey` as its id, or the label will not belong to
 * it.
 */
interface LabelledFieldProps extends Omit<ConfigFieldProps<unknown>, 'value' | 'onChange'> {
  children: ReactNode;
}

/** A control with its label and description. */
function LabelledField({ fieldKey, label, description, required, children }: LabelledFieldProps) {
  return (
    <div className="flex flex-col gap-2">
      <Label htmlFor={fieldKey} className="w-fit">
        <FieldLabel label={label} required={required} />
      </Label>
      {children}
      <FieldDescription fieldKey={fieldKey} description={description} />
    </div>
  );
}

export function StringField(props: ConfigFieldProps<string>) {
  return <TextField {...props} type="text" />;
}

export function SecretField(props: ConfigFieldProps<string>) {
  return <TextField {...props} type="password" />;
}

/**
 * Shared by the plain and the secret field, which differ only in the input's type. An emptied
 * field is reported as an empty string, not as null as in the number field.
 */
function TextField({
  type,
  value,
  onChange,
  ...field
}: ConfigFieldProps<string> & { type: 'text' | 'password' }) {
  return (
    <LabelledField {...field}>
      <Input
        id={field.fieldKey}
        type={type}
        value={textOf(value)}
        onChange={(event) => onChange(event.target.value)}
        required={field.required}
        aria-describedby={field.description ? `${field.fieldKey}-desc` : undefined}
        autoComplete="off"
        spellCheck={false}
      />
    </LabelledField>
  );
}

export interface ConfigNumberFieldProps extends ConfigFieldProps<number | null> {
  min?: number;
  max?: number;
}

/**
 * Shows the typed text while there is one, else the value from the caller. If the default is 3 and
 * the user empties the field, null is reported and the field stays empty until the focus leaves
 * it; then the caller's value is shown again.
 */
export function ConfigNumberField({ value, onChange, min, max, ...field }: ConfigNumberFieldProps) {
  // The text while the user is typing: an emptied field must not be filled with the default at once.
  const [typed, setTyped] = useState<string>();
  return (
    <LabelledField {...field}>
      <Input
        id={field.fieldKey}
        type="number"
        min={min}
        max={max}
        value={typed ?? textOf(value)}
        onChange={({ target }) => {
          // Set before the check below, so that the field follows the user even when nothing is
          // reported.
          setTyped(target.value);
          // For unfinished input such as "1e" the browser flags bad input and gives an empty
          // value. Without the check that would be reported as null, as if the user had emptied
          // the field. "7" is reported as the number 7.
          if (!target.validity.badInput) onChange(target.value === '' ? null : target.valueAsNumber);
        }}
        onBlur={() => setTyped(undefined)}
        required={field.required}
        aria-describedby={field.description ? `${field.fieldKey}-desc` : undefined}
      />
    </LabelledField>
  );
}

export interface ConfigSelectFieldProps extends ConfigFieldProps<string> {
  options: readonly { value: string }[];
  getOptionLabel: (value: string) => string;
}

export function ConfigSelectField({
  fieldKey,
  label,
  description,
  value,
  onChange,
  required,
  options,
  getOptionLabel,
}: ConfigSelectFieldProps) {
  // The prompt is for an optional field without a value. Options that have an empty value of their
  // own need none, and a second empty one would clash with it.
  const needsPrompt = !required && !value && !options.some((option) => option.value === '');
  // A value that is not among the options selects nothing: "green" with the options red and blue
  // is passed on as the empty string.
  const chosen = options.find((option) => option.value === textOf(value));
  return (
    <OptionSelect
      id={fieldKey}
      label={<FieldLabel label={label} required={required} />}
      value={chosen?.value ?? ''}
      onChange={onChange}
      required={required}
      hint={description}
      options={[
        ...(needsPrompt
          ? [{ value: '', text: `Select ${label.toLowerCase()}...`, disabled: true, isPrompt: true }]
          : []),
        ...options.map((option) => ({ value: option.value, text: getOptionLabel(option.value) })),
      ]}
    />
  );
}
