// The seats of an order: chosen for a new subscription, unchanged by a change of plan.
import { Minus, Plus } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { BillingCycle, PlanRecord } from '@/lib/billing/billing-client.ts';
import { pricePerSeat } from '@/lib/billing/checkout-price.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface SeatSelectorProps {
  seats: number;
  /**
   * Receives the new total, not the difference. The count lives in the parent, and this component
   * only proposes the next value.
   */
  onSeatsChange: (seats: number) => void;
  plan: PlanRecord;
  cycle: BillingCycle;
  /**
   * True lets the user choose the number and shows the buttons; false leaves just the number.
   */
  isSubscription: boolean;
  t: Translator;
}

export function SeatSelector({ seats, onSeatsChange, plan, cycle, isSubscription, t }: SeatSelectorProps) {
  const text = (key: string) => t(`settings.billing.checkout.${key}`);
  const label = text('seats');
  // The price per seat appears from two seats on, as for a single seat it is the whole price. An
  // order never goes below one seat: the minus button is disabled at 1, and Math.max holds the
  // same floor should a click still get through, so 2 becomes 1 and 1 stays 1.
  return (
    <fieldset aria-label={label} className="flex items-center justify-between gap-4">
      <span className="text-muted-foreground">{label}</span>
      <span className="flex items-center gap-2 tabular-nums">
        {isSubscription && seats > 1 && (
          <span className="text-muted-foreground">
            ${pricePerSeat(plan, cycle)}/{text('perSeat')}
          </span>
        )}
        {isSubscription && (
          <IconButton
            label={text('fewerSeats')}
            variant="outline"
            disabled={seats <= 1}
            onClick={() => onSeatsChange(Math.max(1, seats - 1))}
          >
            <Minus />
          </IconButton>
        )}
        <output className={cn('font-medium', isSubscription && 'min-w-6 text-center')}>{seats}</output>
        {isSubscription && (
          <IconButton label={text('moreSeats')} variant="outline" onClick={() => onSeatsChange(seats + 1)}>
            <Plus />
          </IconButton>
        )}
      </span>
    </fieldset>
  );
}
