// A chart with its title. The user edits its data as text, with a preview beside it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { textField } from '@/lib/blocks/block-texts.ts';
import { readDraft, validate } from '@/lib/blocks/chart-spec.ts';
import { useOfferCopyOnLeave } from '@/lib/blocks/offer-copy.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { changedFields } from '@/lib/requests/changed-fields.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { ChartPreview } from './ChartPreview.tsx';

/**
 * Also used to tell whether a draft was touched, by comparing strings, so the draft and the
 * comparison must share this exact indentation.
 */
const asText = (data: Block['data']) => JSON.stringify(data, null, 2);

export function ChartRenderer({ block }: BlockRendererProps) {
  const { id, data } = block;
  const dispatch = useBlockstoreDispatch(block.workspace_id);
  /** The edited data as text; undefined while the user isn't editing. */
  const [draft, setDraft] = useState<string>();
  /**
   * The data when editing began. Only the fields that differ from it are saved, as others may change the chart
   * meanwhile.
   */
  const [former, setFormer] = useState(data);
  // The reason why the last Apply was turned down by `validate`. Any change of the draft clears
  // it.
  const [message, setMessage] = useState<string>();
  const [isSaving, setIsSaving] = useState(false);
  // A draft that still equals the data it started from holds no work of the user, so it is passed
  // as undefined, just as when nobody is editing.
  useOfferCopyOnLeave(id, draft === asText(former) ? undefined : draft);
  const box = useRef<HTMLDivElement>(null);
  const editButton = useRef<HTMLButtonElement>(null);
  // The button is looked up when it is needed and not now, because the ref is null while Cancel
  // and Apply stand in its place.
  useKeptFocus(box, () => editButton.current);

  // Typing, opening and cancelling go through here, so that a message about an older text does not
  // remain beside a newer one. Undefined closes the editor and drops the draft.
  const change = (text: string | undefined) => {
    setDraft(text);
    setMessage(undefined);
  };
  // The snapshot and the draft come from the same `data`, so a draft that has just been opened
  // counts as unchanged.
  const edit = () => {
    setFormer(data);
    change(asText(data));
  };
  // Works on the text as it was at the click. The parameter keeps that text, so that it can be
  // compared after the save with whatever has been typed since. An invalid text sets the message
  // and sends nothing.
  const apply = async (text: string) => {
    const checked = validate(text);
    if (!checked.ok) return setMessage(checked.message);
    // If the title went from "May" to "June" and nothing else was edited, the patch holds just the
    // title. Series that another user changed in the meantime are then not overwritten with the
    // old ones.
    const patch = changedFields(former, checked.spec);
    // The patch lies on top of the block as it is now, not on `former`. If only the series were
    // edited, the title is therefore the current one, even if someone else renamed the chart
    // during the edit.
    const { title } = { ...readBlock(id)?.data, ...patch };
    setIsSaving(true);
    try {
      // `former` moves on only after this succeeds. After a refusal it stays as it was, so the
      // next Apply computes the patch from the same starting point and includes the refused
      // changes again.
      await dispatch.updateBlockData(id, patch, { text: typeof title === 'string' ? title : '' });
      // Text that was typed during the save is compared with what has been saved.
      setFormer(checked.spec);
      // The updater sees the newest draft, whereas `draft` in this closure is the one from the
      // click. If "June" was applied and "July" typed meanwhile, the two differ and the editor
      // stays open; the next patch is then July against June.
      setDraft((current) => (current === text ? undefined : current));
    } catch {
      // `dispatchOps` reports the refusal. The text stays, so that the user can correct it.
    } finally {
      // Runs after a refusal too, as the button would otherwise go on loading and the corrected
      // text could not be applied.
      setIsSaving(false);
    }
  };

  return (
    <BlockChrome block={block}>
      <div ref={box}>
        <Card
          className="@container my-1"
          title={
            <span className="flex min-w-0 gap-1">
              <span className="truncate">{textField(block, 'title', 'Chart')}</span>
              <span className="shrink-0 font-normal text-muted-foreground">
                · {textField(block, 'type', 'bar')}
              </span>
            </span>
          }
          actions={
            draft === undefined ? (
              <Button ref={editButton} variant="ghost" size="sm" onClick={edit}>
                Edit
              </Button>
            ) : (
              <>
                <Button variant="outline" size="sm" onClick={() => change(undefined)}>
                  Cancel
                </Button>
                <Button size="sm" loading={isSaving} onClick={() => apply(draft)}>
                  Apply
                </Button>
              </>
            )
          }
        >
          {draft === undefined ? (
            <ChartPreview data={data} />
          ) : (
            <div className="flex @xl:flex-row flex-col gap-4">
              <div className="min-w-0 flex-1">
                <Textarea
                  autoFocus
                  aria-label="Data of the chart"
                  spellCheck={false}
                  value={draft}
                  onChange={(event) => change(event.target.value)}
                  className="h-[300px] resize-none font-mono text-xs"
                />
              </div>
              <ChartPreview data={readDraft(draft) ?? data} />
            </div>
          )}
          <Notice className="mt-3">{message}</Notice>
        </Card>
      </div>
      <CommentsSection blockId={id} />
    </BlockChrome>
  );
}
