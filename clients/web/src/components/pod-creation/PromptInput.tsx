/*
 * Draws the labelled text area for a pod's initial prompt. The caller keeps the text and gets the
 * whole of it back on each edit.
 */
import { useId } from 'react';
import { Label } from '@/components/ui/Label.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface PromptInputProps {
  value: string;
  onChange: (prompt: string) => void;
  /**
   * Replaces the translated default, even when it is an empty string.
   */
  placeholder?: string;
  /** Takes the focus when it appears. */
  autoFocus?: boolean;
  t: Translator;
}

export function PromptInput({ value, onChange, placeholder, autoFocus, t }: PromptInputProps) {
  // Ties the label to the text area, also with several prompts on one page.
  const id = useId();
  return (
    <div className="flex flex-col gap-2">
      <Label htmlFor={id}>{t('ide.createPod.prompt')}</Label>
      <Textarea
        id={id}
        rows={3}
        autoFocus={autoFocus}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={placeholder ?? t('ide.createPod.promptPlaceholder')}
        className="resize-none"
      />
    </div>
  );
}
