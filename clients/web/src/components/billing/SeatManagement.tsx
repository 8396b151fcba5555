// The seats of the organisation: how many are taken, and buying more.
import { type FormEvent, useEffect, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Progress } from '@/components/ui/Progress.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { getSeatUsageConnect, type SeatUsageRecord } from '@/lib/billing/billing-client.ts';
import { buySeats } from '@/lib/billing/buy-seats.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { NEARLY_FULL } from './plan-looks.ts';
import { MOST_SEATS, seatBarPercent, seatCountOf, seatsLeftToBuy } from './seat-count.ts';

export interface SeatManagementProps {
  /** Another number fetches the seats again. */
  version: number;
  /**
   * Receives undefined until the first load has succeeded, then each new record, including the one
   * that follows a purchase.
   */
  onUsage?: (usage: SeatUsageRecord | undefined) => void;
  t: Translator;
}

export function SeatManagement({ version, onUsage, t }: SeatManagementProps) {
  const text = (key: string) => t(`settings.billing.seats.${key}`);
  // The old numbers stay on show while a new version is being fetched, so the card doesn't fall
  // back to its skeleton and an open purchase form isn't unmounted.
  const { data, loading, error, refetch, setData } = useAsyncData(
    () => getSeatUsageConnect(currentOrgSlug()),
    [version],
    { keepPreviousData: true },
  );
  // The callback is a dependency too, so the parent should pass a stable function such as a state
  // setter. One created anew in each render would be called again after each of them.
  useEffect(() => onUsage?.(data), [data, onUsage]);

  // Data is tested before the error: a failed refetch leaves the last known seats in place, and
  // the error state appears only when there is nothing to show.
  if (!data) {
    if (!error) return <SeatSkeleton />;
    return (
      <Card title={text('title')}>
        <ErrorState
          size="compact"
          title={getLocalizedErrorMessage(error, t, text('loadFailed'))}
          retryLabel={text('retry')}
          onRetry={refetch}
          retrying={loading}
        />
      </Card>
    );
  }
  // With a ceiling, 7 of 12 seats give about 58 and 11 of 12 about 92, which is above NEARLY_FULL
  // and turns the bar critical. A max_seats of -1 means no ceiling: the bar stays at 0 and the
  // line about the maximum is left out.
  const percent = seatBarPercent(data);
  return (
    <Card title={text('title')}>
      <div className="flex items-end justify-between gap-4 tabular-nums">
        <p>
          <span className="block font-semibold text-lg">
            {data.used_seats} / {data.total_seats}
          </span>
          <span className="text-muted-foreground">{text('seatsUsed')}</span>
        </p>
        <p className="text-right">
          <span className="block font-semibold text-success text-lg">{data.available_seats}</span>
          <span className="text-muted-foreground">{text('available')}</span>
        </p>
      </div>
      <Progress
        aria-label={text('title')}
        className="my-3"
        value={percent}
        isCritical={percent > NEARLY_FULL}
      />
      {data.max_seats !== -1 && (
        <p className="text-muted-foreground">
          {t('settings.billing.seats.maxSeats', { max: data.max_seats })}
        </p>
      )}
      {data.can_add_seats ? (
        <MoreSeats
          usage={data}
          t={t}
          onBought={(usage) => {
            // A purchase that yields the new numbers is shown without another request, and the
            // effect above passes them on to the parent. Without them the seats are fetched again.
            if (usage) setData(usage);
            else void refetch();
          }}
        />
      ) : (
        <p className="mt-3 text-muted-foreground">{text('upgradeToAddSeats')}</p>
      )}
    </Card>
  );
}

interface MoreSeatsProps {
  usage: SeatUsageRecord;
  onBought: (usage: SeatUsageRecord | undefined) => void;
  t: Translator;
}

function MoreSeats({ usage, onBought, t }: MoreSeatsProps) {
  const id = useId();
  // The button and the form share this component's state, so a number typed before cancelling is
  // there again when the form is reopened.
  const [isOpen, setOpen] = useState(false);
  /** The button that comes back in place of the form takes over its focus. */
  const [wasOpen, setWasOpen] = useState(false);
  /** As it was typed. */
  const [typed, setTyped] = useState('1');
  const text = (key: string) => t(`settings.billing.seats.${key}`);
  // Derived from the text instead of replacing it, so the field may be empty or half typed for a
  // while. An empty field counts as 1 and '2.7' as 2; leaving the field writes that number into
  // it.
  const count = seatCountOf(typed);
  const {
    saving: purchasing,
    failure,
    reason,
    setFailure,
    save,
    leave,
  } = useDialogSave({
    failedText: text('purchaseFailed'),
    logLabel: 'Failed to buy seats:',
    // The empty fallback matters: with no specific text the reason is blank, and the notice shows
    // the general failure instead.
    reasonOf: (error) => getLocalizedErrorMessage(error, t, ''),
    onClose: () => setOpen(false),
  });

  const cancel = () => {
    setOpen(false);
    leave();
  };

  const purchase = (event: FormEvent) => {
    event.preventDefault();
    // The form is noValidate, so the browser doesn't enforce the field's min and max. 2147483647
    // passes this test, and 2147483648 is refused before anything is sent.
    if (count > MOST_SEATS) {
      setFailure(text('tooMany'));
      return;
    }
    void save(async (draftId) => {
      // The seats known before the purchase and the draft's id go along with the count. A repeated
      // attempt after a lost answer can thus be told from a new order, and the same seats aren't
      // bought twice.
      onBought(await buySeats(currentOrgSlug(), usage, count, draftId));
      // Reached only after success. A failed purchase keeps the typed number, ready for another
      // try.
      setTyped('1');
    });
  };

  if (!isOpen) {
    return (
      <Button
        type="button"
        autoFocus={wasOpen}
        variant="outline"
        className="mt-3 w-full"
        onClick={() => {
          setOpen(true);
          setWasOpen(true);
        }}
      >
        {text('addSeats')}
      </Button>
    );
  }
  return (
    <form noValidate onSubmit={purchase} className="mt-4 flex flex-col gap-3 border-t pt-4">
      <h3 className="font-semibold">{text('purchaseSeats')}</h3>
      <FormField label={text('seatsToAdd')} htmlFor={id} hint={text('proratedNote')}>
        <Input
          id={id}
          type="number"
          autoFocus
          min={1}
          max={seatsLeftToBuy(usage)}
          value={typed}
          disabled={purchasing}
          onFocus={(event) => event.target.select()}
          onChange={(event) => setTyped(event.target.value)}
          // Shows the number that will be sent.
          onBlur={() => setTyped(String(count))}
        />
      </FormField>
      <Notice>{reason || failure}</Notice>
      <div className="flex justify-end gap-2">
        <Button type="button" variant="outline" disabled={purchasing} onClick={cancel}>
          {text('cancelPurchase')}
        </Button>
        <Button type="submit" loading={purchasing}>
          {text(purchasing ? 'processing' : 'proceedToPurchase')}
        </Button>
      </div>
    </form>
  );
}

function SeatSkeleton() {
  return (
    <Card>
      <Skeleton className="mb-4 w-40" />
      <Skeleton className="h-33" />
    </Card>
  );
}
