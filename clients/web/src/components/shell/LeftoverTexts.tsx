// Offers the texts that have lost their place, among the toasts, until the user closes them.
import { useEffect } from 'react';
import { toast } from 'sonner';
import { LeftoverText } from '@/components/ui/LeftoverText.tsx';
import { closeLeftoverText, useLeftoverKey, useLeftoverTexts } from '@/lib/drafts/leftover-texts.ts';

/** Toasts are raised in an effect, so the toast area has to come first. */
export function LeftoverTexts() {
  const key = useLeftoverKey();
  return useLeftoverTexts(key).map(({ id, reason, text }) => (
    <Offer key={id} id={id} reason={reason} text={text} draftKey={key} />
  ));
}

interface OfferProps {
  id: string;
  reason: string;
  text: string;
  draftKey: string;
}

function Offer({ id, reason, text, draftKey }: OfferProps) {
  useEffect(() => {
    const close = () => closeLeftoverText(draftKey, id);
    toast.custom(
      () => (
        <LeftoverText
          reason={reason}
          text={text}
          onClose={close}
          className="h-full overflow-hidden shadow-sm"
        />
      ),
      {
        id,
        className: 'w-full',
        style: { padding: 0 },
        duration: Number.POSITIVE_INFINITY,
        // A toast can be swiped away, which selecting a text looks like.
        dismissible: false,
      },
    );
    return () => void toast.dismiss(id);
  }, [id, reason, text, draftKey]);
  return null;
}
