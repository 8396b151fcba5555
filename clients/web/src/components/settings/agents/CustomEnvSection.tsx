// An editor for variables with names of the user's choice. Lines such as `KEY=value` can be pasted into it.
import { Plus, Trash2 } from 'lucide-react';
import { memo, useCallback, useId, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { CapitalsInput } from '@/components/ui/CapitalsInput.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { usePastedVariables, type VariableEdits } from '@/components/ui/use-pasted-variables.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  type CustomEnvEntry,
  type EnvKeyProblem,
  entryProblem,
  newEntry,
  pastedEntry,
} from './custom-env.ts';

/**
 * Edits a list of name and value pairs that the owner holds. Typing, pasting and removing go
 * through the `edits` of the paste hook, and adding a row calls `onChange` directly; either way
 * the owner gets the list and passes it back as `entries`. Problems are worked out here rather
 * than in the rows, because a name is checked against the declared names and the other entries.
 * The only state of its own is which row was added last.
 */
export interface CustomEnvSectionProps {
  title: string;
  hint?: string;
  entries: readonly CustomEnvEntry[];
  /** Names that have a field of their own in the same form. */
  declaredKeys: ReadonlySet<string>;
  onChange: (entries: CustomEnvEntry[]) => void;
  /** Secrets are masked. */
  valueType?: 'password' | 'text';
  t: Translator;
}

export function CustomEnvSection({
  title,
  hint,
  entries,
  declaredKeys,
  onChange,
  valueType = 'password',
  t,
}: CustomEnvSectionProps) {
  const text = (key: string) => t(`settings.credentialForm.customEnv.${key}`);
  const titleId = useId();
  const add = useRef<HTMLButtonElement>(null);
  /** The row that was added last: its name gets the focus. */
  const [added, setAdded] = useState<string>();
  // `refused` is compared with the ids of the entries: the row it names shows the message about
  // lines in a value, which takes precedence over a problem with its name.
  const { refused, edits } = usePastedVariables(entries, onChange, pastedEntry);

  // The id is remembered in the same event that adds the entry, so the new row is already new when
  // it mounts. That matters because `autoFocus` acts on mounting only: setting the id later would
  // not move the focus.
  const addRow = () => {
    const entry = newEntry();
    setAdded(entry.id);
    onChange([...entries, entry]);
  };
  // Kept the same between renders for as long as `edits` is, since a new function each time would
  // make every memoised row render again.
  const removeRow = useCallback(
    (id: string) => {
      // The pressed button disappears with its row, and the focus would be lost with it. The add
      // button is outside the rows, so it is there even after the last one is removed.
      edits.remove(id);
      add.current?.focus();
    },
    [edits],
  );

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend can't be laid out like the other labels
    <div role="group" aria-labelledby={titleId} className="flex flex-col gap-2">
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <span id={titleId} className="font-medium">
          {title}
        </span>
        {hint && <span className="text-muted-foreground text-xs">{hint}</span>}
      </div>
      {entries.map((entry) => (
        <Row
          key={entry.id}
          entry={entry}
          problem={entry.id === refused ? 'valueLines' : entryProblem(entry, declaredKeys, entries)}
          isNew={entry.id === added}
          valueType={valueType}
          edits={edits}
          onRemove={removeRow}
          t={t}
        />
      ))}
      <Button ref={add} type="button" variant="outline" size="sm" className="self-start" onClick={addRow}>
        <Plus />
        {text('addButton')}
      </Button>
    </div>
  );
}

/**
 * Made so that an unchanged row gets equal props: the problem is a plain string, and the callbacks
 * are shared by the rows and take an id. A closure made for each row, or the whole list as a prop,
 * would defeat the memoisation.
 */
interface RowProps {
  entry: CustomEnvEntry;
  problem: EnvKeyProblem | 'valueLines' | undefined;
  /** Its name gets the focus. */
  isNew: boolean;
  valueType: 'password' | 'text';
  edits: VariableEdits<CustomEnvEntry>;
  onRemove: (id: string) => void;
  t: Translator;
}

/** Memoised: there may be hundreds of rows, and each key press changes one. */
const Row = memo(function Row({ entry, problem, isNew, valueType, edits, onRemove, t }: RowProps) {
  const text = (key: string) => t(`settings.credentialForm.customEnv.${key}`);
  const problemId = useId();
  const { id, key, value, storedKey, storedValue } = entry;
  // Tells that a secret is held under the name as it is now, though its value isn't at hand. With
  // `storedKey` 'TOKEN', the name ' TOKEN ' still matches after trimming, while 'TOKEN2' gets the
  // usual placeholder; changing the name back brings the hint back. An entry whose `storedValue`
  // is filled gets no such hint.
  const isSecretStored = storedKey !== undefined && storedKey === key.trim() && !storedValue;
  // The two inputs are different components, so changing `valueType` while rows are shown would
  // mount their value inputs anew.
  const Value = valueType === 'password' ? SecretInput : Input;
  return (
    <div>
      <div className="flex items-center gap-2">
        <CapitalsInput
          aria-label={text('keyPlaceholder')}
          aria-invalid={problem ? true : undefined}
          aria-describedby={problem ? problemId : undefined}
          autoFocus={isNew}
          spellCheck={false}
          autoComplete="off"
          value={key}
          placeholder={text('keyPlaceholder')}
          className="font-mono"
          onValueChange={(next) => edits.change(id, { key: next })}
          onPaste={(event) => edits.pasteKey(event, id)}
        />
        <span aria-hidden="true" className="text-muted-foreground">
          =
        </span>
        <Value
          aria-label={text('valuePlaceholder')}
          spellCheck={false}
          value={value}
          placeholder={
            isSecretStored ? t('settings.agentCredentials.secretPlaceholder') : text('valuePlaceholder')
          }
          className="font-mono"
          onChange={(event) => edits.change(id, { value: event.target.value })}
          onPaste={(event) => edits.pasteValue(event, id)}
        />
        <IconButton label={text('remove')} onClick={() => onRemove(id)}>
          <Trash2 />
        </IconButton>
      </div>
      {problem && (
        <p id={problemId} role="alert" className="mt-1 text-destructive text-xs">
          {text(problem)}
        </p>
      )}
    </div>
  );
});
