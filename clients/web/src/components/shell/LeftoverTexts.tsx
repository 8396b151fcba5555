// Offers the texts that have lost their place, below the page, until the user closes them. They take up space, so that they
// cover nothing.
import { useRef } from 'react';
import { LeftoverText } from '@/components/ui/LeftoverText.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';
import { closeLeftoverText, useLeftoverKey, useLeftoverTexts } from '@/lib/drafts/leftover-texts.ts';

export function LeftoverTexts() {
  const key = useLeftoverKey();
  const texts = useLeftoverTexts(key);
  // It has no size while it is empty, but takes the focus of the last text that is closed.
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box);
  return (
    <div
      ref={box}
      tabIndex={-1}
      className="flex max-h-1/3 shrink-0 flex-col gap-2 overflow-y-auto border-t bg-chrome p-2 outline-none empty:border-0 empty:p-0"
    >
      {/* The newest first: it is the one that the user has just been writing. */}
      {texts.toReversed().map(({ id, reason, text }) => (
        <LeftoverText key={id} reason={reason} text={text} onClose={() => closeLeftoverText(key, id)} />
      ))}
    </div>
  );
}
