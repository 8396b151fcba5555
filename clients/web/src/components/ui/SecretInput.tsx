// A field for a secret. It shows dots until the user reveals the text, and the browser neither stores nor fills it.
import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { IconButton } from './IconButton.tsx';
import { Input, type InputProps } from './Input.tsx';

export type SecretInputProps = Omit<InputProps, 'type' | 'autoComplete'>;

export function SecretInput(props: SecretInputProps) {
  const t = useTranslations('common');
  const [isRevealed, setRevealed] = useState(false);
  return (
    <div className="relative w-full">
      <Input
        spellCheck={false}
        {...props}
        type={isRevealed ? 'text' : 'password'}
        // Password managers ignore "off".
        autoComplete="new-password"
        className="pr-10 font-mono"
      />
      <IconButton
        label={t(isRevealed ? 'hide' : 'show')}
        onClick={() => setRevealed(!isRevealed)}
        className="absolute top-1 right-1"
      >
        {isRevealed ? <EyeOff /> : <Eye />}
      </IconButton>
    </div>
  );
}
