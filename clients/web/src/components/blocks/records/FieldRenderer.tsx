// The editor for one value of a record, depending on the type of its column. It accepts stored values of any type, and
// writes values of the column's type.

import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Select, SelectContent, SelectItem, SelectTrigger } from '@/components/ui/Select.tsx';
import {
  asBoolean,
  asNumber,
  asString,
  asStringArray,
  captionOf,
  optionsOf,
  toggled,
} from '@/lib/blocks/record-fields.ts';
import { recordFieldLook } from './record-field-look.ts';
import { TypedLine, TypedValue } from './typed-inputs.tsx';
import { UserPicker } from './UserPicker.tsx';
import type { FieldMergeBase } from './use-field-writer.ts';

export interface FieldRendererProps {
  column: ColumnSpec;
  value: unknown;
  /** `mergeBase` is given for values that are merged with the changes of other users: texts and multiple choices. */
  onChange: (value: unknown, mergeBase?: FieldMergeBase) => void;
}

/** In tables numbers are aligned to the right, without the buttons that would shift them. */
const numberLook = 'tabular-nums in-[td]:text-right in-[td]:[&::-webkit-inner-spin-button]:appearance-none';

const LINES: Readonly<Record<string, { type: string; placeholder?: string }>> = {
  text: { type: 'text' },
  url: { type: 'url', placeholder: 'https://…' },
  block_ref: { type: 'text', placeholder: 'pick block…' },
};

export function FieldRenderer({ column, value, onChange }: FieldRendererProps) {
  const label = captionOf(column);
  switch (column.type) {
    case 'text':
    case 'url':
    case 'block_ref':
      return (
        <TypedLine
          placeholder={label}
          {...LINES[column.type]}
          aria-label={label}
          value={asString(value)}
          onChange={onChange}
        />
      );
    case 'number':
      return (
        <TypedValue
          type="number"
          step="any"
          aria-label={label}
          value={String(asNumber(value))}
          onChange={(typed) => onChange(Number.isFinite(Number(typed)) ? Number(typed) : 0)}
          className={numberLook}
        />
      );
    case 'date':
      return (
        // Without a maximum the field accepts years of six digits.
        <TypedValue
          type="date"
          max="9999-12-31"
          aria-label={label}
          value={asString(value)}
          onChange={onChange}
        />
      );
    case 'boolean':
      return (
        <Checkbox
          aria-label={label}
          checked={asBoolean(value)}
          onCheckedChange={onChange}
          className="my-2 block in-[td]:mx-2"
        />
      );
    case 'select':
      return <SelectField {...{ column, value, onChange }} />;
    case 'multi_select':
      return <MultiSelectField {...{ column, value, onChange }} />;
    case 'user':
      return (
        <UserPicker
          label={label}
          placeholder="Pick a user…"
          userId={asNumber(value)}
          onPick={(person) => onChange(person?.id ?? 0)}
          className="[&>button]:h-8 [&>button]:px-2 in-[td]:[&>button]:rounded-none in-[td]:[&>button]:border-transparent"
        />
      );
    default:
      return <span className="text-muted-foreground text-xs">Unsupported type: {column.type}</span>;
  }
}

function SelectField({ column, value, onChange }: FieldRendererProps) {
  const stored = asString(value);
  const options = [{ value: '', text: '—' }, ...optionsOf(column)];
  const chosen = options.find((option) => option.value === stored);
  // A stored value that is no longer an option stays until the user chooses another.
  if (!chosen) options.push({ value: stored, text: stored });
  const text = chosen?.text ?? stored;
  return (
    <Select value={stored} onValueChange={onChange}>
      <SelectTrigger
        aria-label={captionOf(column)}
        title={text}
        className={cn(recordFieldLook, 'in-[td]:[&>span]:max-w-64')}
      >
        {text}
      </SelectTrigger>
      {/* The menu may be wider than the column, but not than the window. */}
      <SelectContent className="in-[td]:w-max in-[td]:min-w-32 in-[td]:max-w-[min(20rem,100%)] in-[td]:[position-try-fallbacks:flip-block,flip-inline]">
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value}>
            {option.text}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

function MultiSelectField({ column, value, onChange }: FieldRendererProps) {
  const chosen = asStringArray(value);
  return (
    <fieldset aria-label={captionOf(column)} className="flex flex-wrap items-center gap-1 py-1 in-[td]:px-2">
      {optionsOf(column).map((option) => (
        <button
          key={option.value}
          type="button"
          aria-pressed={chosen.includes(option.value)}
          onClick={() => onChange(toggled(chosen, option.value), { former: chosen })}
          className="focus-ring h-6 rounded-sm border px-2 text-muted-foreground text-xs hover:bg-accent aria-pressed:border-primary aria-pressed:bg-accent aria-pressed:text-foreground"
        >
          {option.text}
        </button>
      ))}
    </fieldset>
  );
}
