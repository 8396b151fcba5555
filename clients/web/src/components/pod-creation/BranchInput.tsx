/*
 * A labelled text field for a branch name, controlled by the caller. Each edit goes out through
 * `onChange` exactly as typed, and a fault found elsewhere comes back in as `error`. The generated
 * id ties the label to the input.
 */
import { useId } from 'react';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface BranchInputProps {
  value: string;
  onChange: (branch: string) => void;
  error?: string;
  t: Translator;
}

export function BranchInput({ value, onChange, error, t }: BranchInputProps) {
  const id = useId();
  return (
    <div className="flex flex-col gap-2">
      <Label htmlFor={id}>{t('ide.createPod.branch')}</Label>
      <Input
        id={id}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={t('ide.createPod.branchPlaceholder')}
        error={error}
        spellCheck={false}
        className="font-mono"
      />
    </div>
  );
}
