// Variables in rows of name and value. Lines such as `KEY=value` may be pasted into a name as they are.
import { Plus, X } from 'lucide-react';
import { useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { usePastedVariables } from '@/components/ui/use-pasted-variables.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type EnvVarRow, newRow } from './env-var-rows.ts';

export interface EnvVarsEditorProps {
  rows: readonly EnvVarRow[];
  onChange: (rows: EnvVarRow[]) => void;
}

export function EnvVarsEditor({ rows, onChange }: EnvVarsEditorProps) {
  const t = useTranslations();
  const refusalId = useId();
  const { refused, change, pasteKey, pasteValue } = usePastedVariables(rows, onChange, newRow);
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
