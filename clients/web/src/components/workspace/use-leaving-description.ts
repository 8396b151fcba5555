// Tab belongs to the program in a terminal. Screen readers say with the terminal's name which keys lead out of it.
import type { Terminal } from '@xterm/xterm';
import { useEffect } from 'react';
import { shortcutText } from '@/components/ui/shortcut-text.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { isMac } from '@/lib/window/is-mac.ts';
import { HEADER_KEY } from './pane-focus.ts';

export function useLeavingDescription(emulator: Terminal | undefined): void {
  const t = useTranslations('terminalInput');
  useEffect(() => {
    // Without Shift the key is the shell's, except on a Mac.
    const palette = isMac() ? 'mod+k' : 'mod+shift+k';
    const keys = { header: shortcutText(HEADER_KEY), palette: shortcutText(palette) };
    if (emulator?.textarea) emulator.textarea.ariaDescription = t('leaving', keys);
  }, [emulator, t]);
}
