// Variables in rows of name and value. Lines such as `KEY=value` may be pasted into a name as they are.
import { Plus, X } from 'lucide-react';
import { type ClipboardEvent, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { hasSeveralLines, pastedAssignments } from '@/components/ui/pasted-variables.ts';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type EnvVarRow, newRow, withPasted } from './env-var-rows.ts';

export interface EnvVarsEditorProps {
  rows: readonly EnvVarRow[];
  onChange: (rows: EnvVarRow[]) => void;
}

export function EnvVarsEditor({ rows, onChange }: EnvVarsEditorProps) {
  const t = useTranslations();
  const refusalId = useId();
  /** Where something was pasted that has no place in one line. */
  const [refused, setRefused] = useState<number>();
  const change = (id: number, fields: Partial<EnvVarRow>) => {
    setRefused(undefined);
    onChange(rows.map((row) => (row.id === id ? { ...row, ...fields } : row)));
  };
  const pasteKey = (event: ClipboardEvent, id: number) => {
    const assignments = pastedAssignments(event.clipboardData.getData('text'));
    if (!assignments) return;
    event.preventDefault();
    onChange(withPasted(rows, id, assignments));
  };
  const pasteValue = (event: ClipboardEvent, id: number) => {
    const isLong = hasSeveralLines(event.clipboardData.getData('text'));
    setRefused(isLong ? id : undefined);
    if (isLong) event.preventDefault();
  };
  return (
    <div className="flex flex-col items-start gap-2">
      {rows.map(({ id, key, value, isStored }, index) => {
        const Value = isStored ? SecretInput : Input;
        return (
          <div key={id} className="w-full">
            <div className="flex items-center gap-2">
              <Input
                aria-label={`KEY ${index + 1}`}
                autoFocus={!isStored && !key}
                spellCheck={false}
                value={key}
                placeholder="KEY"
                className="font-mono"
                onChange={(event) => change(id, { key: event.target.value })}
                onPaste={(event) => pasteKey(event, id)}
              />
              <Value
                aria-label={`value ${index + 1}`}
                spellCheck={false}
                value={value}
                placeholder="value"
                className="font-mono"
                aria-invalid={id === refused ? true : undefined}
                aria-describedby={id === refused ? refusalId : undefined}
                onChange={(event) => change(id, { value: event.target.value })}
                onPaste={(event) => pasteValue(event, id)}
              />
              <IconButton
                label={`${t('common.delete')} ${key}`}
                onClick={() => onChange(rows.filter((row) => row.id !== id))}
              >
                <X />
              </IconButton>
            </div>
            {id === refused && (
              <p id={refusalId} role="alert" className="mt-1 text-destructive text-xs">
                {t('settings.credentialForm.customEnv.valueLines')}
              </p>
            )}
          </div>
        );
      })}
      <Button type="button" variant="outline" size="sm" onClick={() => onChange([...rows, newRow()])}>
        <Plus />
        {t('extensions.addEnvVar')}
      </Button>
    </div>
  );
}
