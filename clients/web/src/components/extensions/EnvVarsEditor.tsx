// Variables in rows of name and value. Lines such as `KEY=value` may be pasted into a name as they are.
import { Plus, X } from 'lucide-react';
import { memo, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { usePastedVariables, type VariableEdits } from '@/components/ui/use-pasted-variables.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type EnvVarRow, newRow } from './env-var-rows.ts';

/**
 * The caller owns the rows. This editor keeps no copy, and reports an edit as a whole new array
 * through onChange.
 */
export interface EnvVarsEditorProps {
  rows: readonly EnvVarRow[];
  onChange: (rows: EnvVarRow[]) => void;
}

export function EnvVarsEditor({ rows, onChange }: EnvVarsEditorProps) {
  const t = useTranslations();
  // The edits address a row by its id, not by its position. The refused id matches one row, which
  // then shows the message about its value.
  const { refused, edits } = usePastedVariables(rows, onChange, newRow);
  return (
    <div className="flex flex-col items-start gap-2">
      {rows.map((row, index) => (
        <Row key={row.id} row={row} number={index + 1} isRefused={row.id === refused} edits={edits} />
      ))}
      <Button type="button" variant="outline" size="sm" onClick={() => onChange([...rows, newRow()])}>
        <Plus />
        {t('extensions.addEnvVar')}
      </Button>
    </div>
  );
}

/**
 * For the memo to help, these props must stay the same for rows that did not change. That is why
 * the shared edits are passed with the row's id, and not new callbacks for each row.
 */
interface RowProps {
  row: EnvVarRow;
  /**
   * Counted from one, for the labels: the third row reads "KEY 3". Removing the second of five
   * rows renumbers the three after it, so those are rendered again.
   */
  number: number;
  isRefused: boolean;
  edits: VariableEdits<EnvVarRow>;
}

/** Memoised: there may be hundreds of rows, and each key press changes one. */
const Row = memo(function Row({ row, number, isRefused, edits }: RowProps) {
  const t = useTranslations();
  // Ties the value field to the message below it, so that a screen reader reads the two together.
  const refusalId = useId();
  const { id, key, value, isStored } = row;
  // A stored value gets the field for secrets. The two are different components, so React would
  // replace the field, and lose its focus, if isStored changed while the row is shown.
  const Value = isStored ? SecretInput : Input;
  // The autoFocus below acts only when a row appears: one that is new and still without a name
  // takes the focus.
  return (
    <div className="w-full">
      <div className="flex items-center gap-2">
        <Input
          aria-label={`KEY ${number}`}
          autoFocus={!isStored && !key}
          spellCheck={false}
          value={key}
          placeholder="KEY"
          className="font-mono"
          onChange={(event) => edits.change(id, { key: event.target.value })}
          onPaste={(event) => edits.pasteKey(event, id)}
        />
        <Value
          aria-label={`value ${number}`}
          spellCheck={false}
          value={value}
          placeholder="value"
          className="font-mono"
          aria-invalid={isRefused ? true : undefined}
          aria-describedby={isRefused ? refusalId : undefined}
          onChange={(event) => edits.change(id, { value: event.target.value })}
          onPaste={(event) => edits.pasteValue(event, id)}
        />
        <IconButton label={`${t('common.delete')} ${key}`} onClick={() => edits.remove(id)}>
          <X />
        </IconButton>
      </div>
      {isRefused && (
        <p id={refusalId} role="alert" className="mt-1 text-destructive text-xs">
          {t('settings.credentialForm.customEnv.valueLines')}
        </p>
      )}
    </div>
  );
});
