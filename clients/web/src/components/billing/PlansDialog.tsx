// All plans on offer side by side, to choose one.
import { Check, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/Dialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import type { PlanRecord } from '@/lib/billing/billing-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { formatLimit } from './plan-looks.ts';

/**
 * Plans are identified by name: `onSelect` hands out the name, and `currentPlanName` is compared
 * with it. The id serves only as the key of the list.
 */
export interface PlansDialogProps {
  /** Absent while they could not be loaded. */
  plans: readonly PlanRecord[] | undefined;
  /** The plan that can't be chosen, since the organisation is on it. */
  currentPlanName?: string;
  onSelect: (planName: string) => void;
  /**
   * Also serves as the dialog's `onOpenChange`. The dialog is rendered as open throughout, so a
   * change can only mean closing, and the parent has to unmount it in answer.
   */
  onClose: () => void;
  onRetry: () => void;
  /** The plans are being loaded again. */
  retrying: boolean;
  /** A change of plan is under way. */
  loading: boolean;
  t: Translator;
}

/**
 * Separates a list with entries from everything else. `plans?.length` is falsy for an absent list
 * and for an empty one, and NoPlans then tells these two apart.
 */
export function PlansDialog(props: PlansDialogProps) {
  const { plans, onClose, t } = props;
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-describedby={undefined}
        className="@container max-w-3xl p-4"
        // Not the button that closes it, whose tooltip would take the first Escape.
        onOpenAutoFocus={(event) => {
          // Stops the dialog's own choice of a first focus; the next line puts the focus on the
          // element that the event was sent to. Both are needed, or the focus would be left where
          // it was.
          event.preventDefault();
          // The type of an event target has no `focus`, so the check narrows it first.
          if (event.target instanceof HTMLElement) event.target.focus();
        }}
        // A click beside it closes nothing: there is too much to compare in here.
        onInteractOutside={(event) => event.preventDefault()}
      >
        <div className="mb-4 flex items-start justify-between gap-4">
          <DialogTitle>{t('settings.billingPage.plansDialog.title')}</DialogTitle>
          <IconButton label={t('common.close')} onClick={onClose}>
            <X />
          </IconButton>
        </div>
        {plans?.length ? (
          <ul className="grid @2xl:grid-cols-3 @md:grid-cols-2 gap-3">
            {plans.map((plan) => (
              <PlanTile key={plan.id} {...props} plan={plan} />
            ))}
          </ul>
        ) : (
          <NoPlans {...props} />
        )}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Called only when there is nothing to list. An empty array is truthy and means that the service
 * offers no plans, so a retry would be pointless; `undefined` means that loading failed and brings
 * the retry button.
 */
function NoPlans({ plans, onRetry, retrying, t }: PlansDialogProps): ReactNode {
  if (plans) return <EmptyState size="compact" title={t('settings.billingPage.plansDialog.noPlans')} />;
  return (
    <ErrorState
      size="compact"
      title={t('settings.billingPage.failedToLoad')}
      retryLabel={t('settings.billingPage.retry')}
      onRetry={onRetry}
      retrying={retrying}
    />
  );
}

/**
 * Takes all props of the dialog plus its own plan, so each tile can decide for itself whether it
 * is the current one and whether it can be pressed.
 */
function PlanTile({ plan, currentPlanName, onSelect, loading, t }: PlansDialogProps & { plan: PlanRecord }) {
  const text = (key: string) => t(`settings.billingPage.plansDialog.${key}`);
  // Without a `currentPlanName` no tile matches and all can be chosen. The billing page leaves it
  // out when there is no subscription or it is over.
  const isCurrent = plan.name === currentPlanName;
  // Pairs of a limit and its translation key, shown in this order. `as const` keeps each pair a
  // tuple, so that limit and label have separate types when the list is unpacked. The labels are
  // also the keys of the rows, so they have to differ.
  const limits = [
    [plan.included_pod_minutes, 'podMinutes'],
    [plan.max_users, 'teamMembers'],
    [plan.max_runners, 'runners'],
    [plan.max_repositories, 'repositories'],
  ] as const;
  // A running change disables the buttons of all tiles. The current plan keeps its label
  // 'currentPlan' even then, while the others read 'processing'; with no change under way they
  // read 'select'. A price of 0 is shown as the word for free.
  return (
    <li
      aria-label={plan.display_name}
      className={cn(
        'flex min-w-0 flex-col gap-3 rounded-md border p-4',
        isCurrent && 'border-primary bg-primary/5',
      )}
    >
      <div>
        <h3 className="break-words font-semibold text-base">{plan.display_name}</h3>
        <p className="text-muted-foreground tabular-nums">
          {plan.price_per_seat_monthly > 0
            ? t('settings.billing.checkout.monthlyPrice', { price: plan.price_per_seat_monthly })
            : text('free')}
        </p>
      </div>
      <ul className="flex flex-1 flex-col gap-1">
        {limits.map(([limit, label]) => (
          <li key={label} className="flex items-start gap-2">
            <Check aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-success" />
            <span className="min-w-0">
              {formatLimit(limit, t)} {text(label)}
            </span>
          </li>
        ))}
      </ul>
      <Button
        type="button"
        variant="outline"
        disabled={isCurrent || loading}
        onClick={() => onSelect(plan.name)}
      >
        {text(isCurrent ? 'currentPlan' : loading ? 'processing' : 'select')}
      </Button>
    </li>
  );
}
