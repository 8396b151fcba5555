// The fixed commands, in their two groups.
import type { Translator } from '@/lib/i18n/translations.tsx';
import { byMatch } from './match-commands.ts';
import { PaletteGroup } from './PaletteGroup.tsx';
import { PaletteRow } from './PaletteRow.tsx';
import type { Command } from './use-commands.ts';

export interface CommandGroupsProps {
  /** The typed text. */
  text: string;
  navigationCommands: Command[];
  actionCommands: Command[];
  onSelect: (command: Command) => void;
  t: Translator;
}

export function CommandGroups({ text, navigationCommands, actionCommands, onSelect, t }: CommandGroupsProps) {
  // The headings are the React keys below, so their two translations must differ.
  const groups = [
    { heading: t('commandPalette.navigation'), commands: navigationCommands },
    { heading: t('commandPalette.actions'), commands: actionCommands },
  ];
  // byMatch only reorders the groups; the menu's filter hides the rows that don't match. Both
  // score the label and the keywords, so value and keywords must stay the texts that byMatch
  // reads, or the top group could hold no matching row.
  return byMatch(text, groups).map(({ heading, commands }) => (
    <PaletteGroup key={heading} heading={heading}>
      {commands.map((command) => (
        <PaletteRow
          key={command.id}
          value={command.label}
          keywords={command.keywords}
          icon={command.icon}
          name={command.label}
          note={command.description}
          onSelect={() => onSelect(command)}
        />
      ))}
    </PaletteGroup>
  ));
}
