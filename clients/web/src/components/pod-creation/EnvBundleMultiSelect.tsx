// The choice of runtime bundles for a new pod, in the order in which they are merged.
import { ArrowDown, ArrowUp, GripVertical, Star, X } from 'lucide-react';
import { useId } from 'react';
import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Label } from '@/components/ui/Label.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { renderKindIcon } from './bundle-kinds.tsx';
import { LoadingPicker } from './CredentialBundleSelect.tsx';
import { KindLabel } from './KindLabel.tsx';
import type { EnvBundleEntry } from './use-env-bundles.ts';

export interface EnvBundleMultiSelectProps {
  bundles: readonly EnvBundleEntry[];
  /** In merge order. */
  selectedBundleNames: readonly string[];
  /**
   * Receives the complete new list in merge order, not just the name that changed.
   */
  onChange: (names: string[]) => void;
  loading: boolean;
  t: Translator;
}

/** Moves a name to another position, if there is one. */
function moveName(names: readonly string[], from: number, to: number): readonly string[] {
  // Undefined when `from` lies outside the list; the next line then returns the list unchanged.
  const name = names[from];
  if (name === undefined || to < 0 || to >= names.length) return names;
  const others = names.toSpliced(from, 1);
  // `to` is the final position, counted after the removal. Moving 'a' in [a, b, c] from 0 to 2
  // first leaves [b, c], and inserting at 2 gives [b, c, a]. `toSpliced` copies, so the caller's
  // array isn't modified.
  return others.toSpliced(to, 0, name);
}

/**
 * Selected names appear twice: in the merge order on top, where they can be moved, and as checked
 * entries in the full list, which keeps the order of `bundles`. Both work on the same `selected`
 * array from the caller, and no selection is kept here.
 */
export function EnvBundleMultiSelect({
  bundles,
  selectedBundleNames: selected,
  onChange,
  loading,
  t,
}: EnvBundleMultiSelectProps) {
  // Must stay above the early return for loading, since hooks have to run in the same order on
  // each render.
  const labelId = useId();
  const label = t('ide.createPod.selectRuntimeBundles');
  if (loading) return <LoadingPicker label={label} t={t} />;

  // A newly checked name goes to the end, so it is merged last. Unchecking and checking again
  // therefore loses its old position: with [a, b], toggling a twice gives [b] and then [b, a].
  // Removal filters out each occurrence of the name.
  const toggle = (name: string) =>
    onChange(selected.includes(name) ? selected.filter((other) => other !== name) : [...selected, name]);

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend can't be laid out like the other labels
    <div role="group" aria-labelledby={labelId} className="flex flex-col gap-2">
      <Label id={labelId}>{label}</Label>
      {selected.length > 0 && (
        <MergeOrder bundles={bundles} selected={selected} onChange={onChange} onRemove={toggle} t={t} />
      )}
      {bundles.length === 0 ? (
        <p className="text-muted-foreground text-xs">{t('ide.createPod.noRuntimeBundlesAvailableHint')}</p>
      ) : (
        <div className="max-h-48 overflow-y-auto rounded-md border p-1">
          {bundles.map(({ id, name, kind, kind_primary }) => (
            // biome-ignore lint/a11y/noLabelWithoutControl: the kit's check box is a button inside the label
            <label key={id} className="flex h-8 items-center gap-2 rounded-sm px-2 hover:bg-accent">
              <Checkbox checked={selected.includes(name)} onCheckedChange={() => toggle(name)} />
              {renderKindIcon(kind)}
              <span className="min-w-0 truncate" title={name}>
                {name}
              </span>
              {kind_primary && (
                <span className="flex shrink-0 items-center gap-1 text-muted-foreground text-xs">
                  <Star className="size-3" />
                  {t('settings.agentCredentials.default')}
                </span>
              )}
              <span className="ml-auto flex">
                <KindLabel kind={kind} t={t} />
              </span>
            </label>
          ))}
        </div>
      )}
      <p className="text-muted-foreground text-xs">
        {t(
          selected.length > 0 ? 'ide.createPod.multiBundleHint' : 'ide.createPod.noRuntimeBundleSelectedHint',
        )}
      </p>
    </div>
  );
}

interface MergeOrderProps {
  bundles: readonly EnvBundleEntry[];
  /**
   * Names must be unique, since they serve as the keys of the rows.
   */
  selected: readonly string[];
  onChange: (names: string[]) => void;
  /**
   * Gets the parent's `toggle`. This works as a removal because the rows list only names that are
   * selected.
   */
  onRemove: (name: string) => void;
  t: Translator;
}

function MergeOrder({ bundles, selected, onChange, onRemove, t }: MergeOrderProps) {
  // The spread turns the readonly result into the mutable array that `onChange` expects. A move
  // past either end would still call `onChange`, with an equal list; the disabled arrow buttons at
  // the first and last row prevent that.
  const move = (from: number, to: number) => onChange([...moveName(selected, from, to)]);
  return (
    <div className="rounded-md border bg-muted p-1">
      <p className="px-2 py-1 text-muted-foreground text-xs">{t('ide.createPod.selectedOrderHint')}</p>
      <ol>
        {selected.map((name, index) => {
          // A selected name may have no entry in `bundles`. Its row is still shown, with the
          // credential icon and without a kind label, so that the user can see it and remove it.
          const bundle = bundles.find((entry) => entry.name === name);
          return (
            <li key={name} className="flex h-8 items-center gap-2 px-2">
              <GripVertical className="size-3.5 shrink-0 text-muted-foreground" />
              <span className="w-4 shrink-0 text-muted-foreground text-xs tabular-nums">{index + 1}</span>
              {renderKindIcon(bundle?.kind ?? 'credential')}
              <span className="min-w-0 flex-1 truncate" title={name}>
                {name}
              </span>
              {bundle && <KindLabel kind={bundle.kind} t={t} />}
              <span className="flex">
                <IconButton
                  label={t('ide.createPod.moveUp')}
                  disabled={index === 0}
                  onClick={() => move(index, index - 1)}
                >
                  <ArrowUp />
                </IconButton>
                <IconButton
                  label={t('ide.createPod.moveDown')}
                  disabled={index === selected.length - 1}
                  onClick={() => move(index, index + 1)}
                >
                  <ArrowDown />
                </IconButton>
                <IconButton label={t('common.delete')} onClick={() => onRemove(name)}>
                  <X />
                </IconButton>
              </span>
            </li>
          );
        })}
      </ol>
    </div>
  );
}
