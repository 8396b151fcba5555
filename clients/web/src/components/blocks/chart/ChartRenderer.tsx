// A chart with its title. Its data is edited as text, with the chart beside it.

import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { textField } from '@/lib/blocks/block-texts.ts';
import { readDraft, validate } from '@/lib/blocks/chart-spec.ts';
import { useOfferIfLeft } from '@/lib/blocks/offer-text.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { ChartPreview } from './ChartPreview.tsx';

export function ChartRenderer({ block }: BlockRendererProps) {
  const { id, data } = block;
  const dispatch = useBlockstoreDispatch(block.workspace_id);
  /** The data as text while it is edited. */
  const [draft, setDraft] = useState<string>();
  const [message, setMessage] = useState<string>();
  const [isSaving, setIsSaving] = useState(false);
  const storedText = draft && JSON.stringify(data, null, 2);
  useOfferIfLeft(id, draft === storedText ? undefined : draft);
  const editButton = useRef<HTMLButtonElement>(null);

  const change = (text: string | undefined) => {
    setDraft(text);
    setMessage(undefined);
  };
  const close = () => {
    change(undefined);
    requestAnimationFrame(() => editButton.current?.focus());
  };
  const apply = async (text: string) => {
    const checked = validate(text);
    if (!checked.ok) return setMessage(checked.message);
    // What was deleted from the text goes from the data as well.
    const stored = Object.keys(readBlock(id)?.data ?? {});
    const removed = Object.fromEntries(stored.map((key) => [key, undefined]));
    const { title } = checked.spec;
    setIsSaving(true);
    try {
      const patch = { ...removed, ...checked.spec };
      await dispatch.updateBlockData(id, patch, { text: typeof title === 'string' ? title : '' });
      close();
    } catch {
      // Said where edits are sent. The text stays to be mended.
    } finally {
      setIsSaving(false);
    }
  };

  return (
    <BlockChrome block={block}>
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
            <Button
              ref={editButton}
              variant="ghost"
              size="sm"
              onClick={() => change(JSON.stringify(data, null, 2))}
            >
              Edit
            </Button>
          ) : (
            <>
              <Button variant="outline" size="sm" onClick={close}>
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
      <CommentsSection blockId={id} />
    </BlockChrome>
  );
}
