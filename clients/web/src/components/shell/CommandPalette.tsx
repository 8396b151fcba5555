// The command palette, which Ctrl+K or Cmd+K opens.
import { useEffect, useState } from 'react';
import { onDemand, useLoadedAhead } from '@/components/ui/on-demand.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import type { CommandPalettePanelProps } from './palette/CommandPalettePanel.tsx';
import { useCommandPaletteSearch } from './palette/use-command-palette-search.ts';
import { useCommands } from './palette/use-commands.ts';
import { useOrganizationSlug } from './use-organization-slug.ts';

const CommandPalettePanel = onDemand(
  () => import('./palette/CommandPalettePanel.tsx'),
  // Until the palette's code has loaded, this field takes the typed text, which would otherwise reach a terminal.
  ({ text, onTextChange }: CommandPalettePanelProps) => (
    <input
      ref={(field) => field?.focus()}
      value={text}
      onChange={(event) => onTextChange(event.target.value)}
      className="sr-only"
    />
  ),
);
/**
 * Declared outside of the component, so that `useLoadedAhead` gets the same array at every render.
 */
const parts = [CommandPalettePanel];

export interface CommandPaletteProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function CommandPalette({ open, onOpenChange }: CommandPaletteProps) {
  const t = useTranslations();
  const router = useRouter();
  const slug = useOrganizationSlug();
  const [text, setText] = useState('');
  const commands = useCommands(t);
  const results = useCommandPaletteSearch(text);
  useLoadedAhead(parts);

  const closeAndForget = () => {
    setText('');
    onOpenChange(false);
  };

  // `followKeys` sees the `open` of the render that created it, so the listener is replaced when
  // `open` changes. An outdated one would answer the shortcut in an open palette by opening it
  // again instead of closing it.
  useEffect(() => {
    const followKeys = (event: KeyboardEvent) => {
      // A page may use the shortcut itself.
      if (event.isComposing || (!open && event.defaultPrevented)) return;
      // With Shift or Caps Lock the key arrives as "K", hence the lower case.
      const isShortcut = (event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'k';
      // Keeps the browser from using the shortcut for itself, both when it opens the palette and
      // when it closes it.
      if (isShortcut) event.preventDefault();
      if (open && (isShortcut || event.key === 'Escape')) {
        setText('');
        onOpenChange(false);
      } else if (isShortcut) {
        onOpenChange(true);
      }
    };
    document.addEventListener('keydown', followKeys);
    return () => document.removeEventListener('keydown', followKeys);
  }, [open, onOpenChange]);

  if (!open) return null;
  return (
    <CommandPalettePanel
      {...commands}
      {...results}
      text={text}
      onTextChange={setText}
      // A click on the backdrop keeps the text for the next opening.
      onClose={() => onOpenChange(false)}
      onSelect={(command) => {
        // Closing comes first, so the palette is closed even if the action throws.
        closeAndForget();
        command.action();
      }}
      onSelectPod={(pod) => {
        // The pane is added before the navigation, so that the store already holds it when the
        // workspace is shown.
        useWorkspaceStore.getState().addPane(pod.pod_key);
        router.push(`/${slug}/workspace`);
        closeAndForget();
      }}
      onSelectTicket={(ticket) => {
        router.push(`/${slug}/tickets/${ticket.slug}`);
        closeAndForget();
      }}
      onSelectRepository={(repository) => {
        router.push(`/${slug}/infra?tab=repositories&id=${repository.id}`);
        closeAndForget();
      }}
    />
  );
}
