// Offers the texts that have lost their place, below the page, until the user closes them. They take up space, so that they
// cover nothing.
import { LeftoverText } from '@/components/ui/LeftoverText.tsx';
import { closeLeftoverText, useLeftoverKey, useLeftoverTexts } from '@/lib/drafts/leftover-texts.ts';

export function LeftoverTexts() {
  const key = useLeftoverKey();
  const texts = useLeftoverTexts(key);
  return (
    <div
      aria-live="polite"
      className="flex max-h-1/3 shrink-0 flex-col gap-2 overflow-y-auto border-t bg-chrome p-2 empty:hidden"
    >
      {/* The newest first: it is the one that the user has just been writing. */}
      {texts.toReversed().map(({ id, reason, text }) => (
        <LeftoverText key={id} reason={reason} text={text} onClose={() => closeLeftoverText(key, id)} />
      ))}
    </div>
  );
}
