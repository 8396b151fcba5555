// Variables in rows of name and value.
import { Plus, X } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { type EnvVarRow, newRow } from './env-var-rows.ts';

export interface EnvVarsEditorProps {
  rows: readonly EnvVarRow[];
  onChange: (rows: EnvVarRow[]) => void;
}

export function EnvVarsEditor({ rows, onChange }: EnvVarsEditorProps) {
  const t = useTranslations();
  const change = (id: number, fields: Partial<EnvVarRow>) =>
    onChange(rows.map((row) => (row.id === id ? { ...row, ...fields } : row)));
  return (
    <div className="flex flex-col items-start gap-2">
      {rows.map(({ id, key, value, isStored }, index) => {
        const Value = isStored ? SecretInput : Input;
        return (
          <div key={id} className="flex w-full items-center gap-2">
            <Input
              aria-label={`KEY ${index + 1}`}
              autoFocus={!isStored && !key}
              spellCheck={false}
              value={key}
              placeholder="KEY"
              className="font-mono"
              onChange={(event) => change(id, { key: event.target.value })}
            />
            <Value
              aria-label={`value ${index + 1}`}
              spellCheck={false}
              value={value}
              placeholder="value"
              className="font-mono"
              onChange={(event) => change(id, { value: event.target.value })}
            />
            <IconButton
              label={`${t('common.delete')} ${key}`}
              onClick={() => onChange(rows.filter((row) => row.id !== id))}
            >
              <X />
            </IconButton>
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
