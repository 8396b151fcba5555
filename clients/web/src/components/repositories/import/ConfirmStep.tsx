// A summary of the import, with the two settings of the organisation: ticket prefix and visibility.
import { useId } from 'react';
import { FormField } from '@/components/ui/FormField.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { Fact, Facts } from '@/components/ui/RailSection.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { GitProviderIcon } from '../GitProviderIcon.tsx';
import { TicketPrefixInput } from '../TicketPrefixInput.tsx';
import { StepHead, type StepProps } from './StepHead.tsx';

/**
 * Shows what is about to be created and lets the user set the last two fields. The summary reads
 * the manual fields of the form for both ways in, since picking a repository fills the same fields
 * as entry by hand. Nothing is sent from here: the dialog's submit button starts the import, which
 * builds its input from this same state.
 */
export function ConfirmStep({ wizard, t }: StepProps) {
  // Ties the label to the prefix input, and stays the same from render to render.
  const id = useId();
  // Each change names just the field it sets, so the prefix and the visibility do not overwrite
  // one another.
  const { state, change } = wizard;
  const text = (key: string) => t(`repositories.modal.${key}`);
  // The prefix may already be filled: pickRepository takes it from a repository of the
  // organisation with the same clone address or slug. If it is left empty, repositoryToCreate
  // leaves ticket_prefix undefined.
  return (
    <>
      <StepHead wizard={wizard} t={t}>
        {text('confirmImport')}
      </StepHead>
      <div className="flex flex-col gap-3 rounded-md border p-3">
        <div className="flex items-start gap-3">
          <GitProviderIcon provider={state.manualProviderType} className="mt-0.5" />
          <div className="min-w-0">
            <p className="break-words font-medium">{state.manualName}</p>
            <p className="break-words text-muted-foreground text-xs">{state.manualSlug}</p>
          </div>
        </div>
        <Facts>
          <Fact label={text('cloneUrl')} mono>
            {state.manualCloneURL}
          </Fact>
          <Fact label={text('branch')} mono>
            {state.manualDefaultBranch}
          </Fact>
          <Fact label={text('provider')}>
            <span className="inline-block first-letter:uppercase">{state.manualProviderType}</span>
          </Fact>
        </Facts>
      </div>
      <FormField label={text('ticketPrefixOptional')} htmlFor={id} hint={text('ticketPrefixHint')}>
        <TicketPrefixInput
          id={id}
          autoFocus
          value={state.ticketPrefix}
          onValueChange={(ticketPrefix) => change({ ticketPrefix })}
        />
      </FormField>
      <div className="flex flex-col gap-2">
        <Label>{text('visibility')}</Label>
        <SegmentedControl
          label={text('visibility')}
          value={state.visibility}
          onValueChange={(visibility) => change({ visibility })}
          options={[
            { value: 'organization', label: text('organization') },
            { value: 'private', label: text('privateOnly') },
          ]}
        />
      </div>
    </>
  );
}
