// When and how a loop runs, its limits, and the address that is notified of results.
import { type ReactNode, useId, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import { Switch } from '@/components/ui/Switch.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { concurrentRunsIn, type LoopForm, retainedRunsIn, timeoutIn } from './loop-form.ts';

/**
 * Renders the schedule, execution and limit fields of a loop as controlled inputs. Values come
 * from the form, and each edit leaves at once through onChange as a partial form holding just the
 * edited field. The one thing kept here is the raw text of a number field while it is being typed;
 * the form receives the converted number with every keystroke.
 */
export interface LoopScheduleSectionProps {
  form: LoopForm;
  onChange: (fields: Partial<LoopForm>) => void;
}

/**
 * Hiding a field doesn't clear it. With the schedule switched off, the cron text stays in the form
 * and returns when it is switched on again, while inputOf sends an empty expression. The session
 * switch is hidden for a fresh sandbox, yet inputOf still sends its value.
 */
export function LoopScheduleSection({ form, onChange }: LoopScheduleSectionProps) {
  const t = useTranslations('loops');
  // Prefixes the ids below, so that labels and descriptions find their own inputs even if the
  // section is rendered twice.
  const id = useId();
  // Text of spaces alone counts as empty. This drives a warning and no more: isComplete doesn't
  // look at the expression, so the form can still be submitted.
  const isUnscheduled = form.cronExpression.trim() === '';
  // Labels the policies that are listed but can't be picked. formOf takes over whatever policy a
  // saved loop has, so "queue" can be the form's value although its option is disabled.
  const later = (policy: string) => `${t(policy)} (${t('comingSoon')})`;
  return (
    <>
      <SwitchRow
        label={t('enableCron')}
        hint={t('apiAlwaysAvailable')}
        checked={form.cronEnabled}
        onChange={(cronEnabled) => onChange({ cronEnabled })}
      />
      {form.cronEnabled && (
        <div>
          <FormField label={t('cronExpression')} htmlFor={`${id}-cron`} hint={t('cronHelp')}>
            <div className="flex items-center gap-2">
              <Input
                id={`${id}-cron`}
                value={form.cronExpression}
                onChange={(event) => onChange({ cronExpression: event.target.value })}
                placeholder="0 9 * * *"
                spellCheck={false}
                aria-describedby={isUnscheduled ? `${id}-zone ${id}-empty` : `${id}-zone`}
                className="font-mono"
              />
              <span id={`${id}-zone`} className="text-muted-foreground">
                UTC
              </span>
            </div>
          </FormField>
          {/* Keeps its place, so that the form doesn't jump while the user types. */}
          <p id={`${id}-empty`} className={cn('mt-1 text-warning text-xs', !isUnscheduled && 'invisible')}>
            {t('cronEmpty')}
          </p>
        </div>
      )}
      <OptionSelect
        label={t('executionMode')}
        value={form.executionMode}
        onChange={(executionMode) => onChange({ executionMode })}
        options={[
          { value: 'autopilot', text: t('modeAutopilot') },
          { value: 'direct', text: t('modeDirect') },
        ]}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <OptionSelect
          label={t('sandboxStrategy')}
          value={form.sandboxStrategy}
          onChange={(sandboxStrategy) => onChange({ sandboxStrategy })}
          options={[
            { value: 'persistent', text: t('sandboxPersistent') },
            { value: 'fresh', text: t('sandboxFresh') },
          ]}
        />
        <OptionSelect
          label={t('concurrency')}
          value={form.concurrencyPolicy}
          onChange={(concurrencyPolicy) => onChange({ concurrencyPolicy })}
          options={[
            { value: 'skip', text: t('policySkip') },
            { value: 'queue', text: later('policyQueue'), disabled: true },
            { value: 'replace', text: later('policyReplace'), disabled: true },
          ]}
        />
        <NumberField
          label={t('timeout')}
          range={[1, 1440]}
          value={form.timeoutMinutes}
          valueIn={timeoutIn}
          onChange={(timeoutMinutes) => onChange({ timeoutMinutes })}
          after={t('minutes')}
        />
        <NumberField
          label={t('maxConcurrentRuns')}
          range={[1, 10]}
          value={form.maxConcurrentRuns}
          valueIn={concurrentRunsIn}
          onChange={(maxConcurrentRuns) => onChange({ maxConcurrentRuns })}
        />
      </div>
      <NumberField
        label={t('maxRetainedRuns')}
        hint={t('maxRetainedRunsHelp')}
        range={[0, 10_000]}
        value={form.maxRetainedRuns}
        valueIn={retainedRunsIn}
        onChange={(maxRetainedRuns) => onChange({ maxRetainedRuns })}
        after={form.maxRetainedRuns === 0 && t('unlimited')}
      />
      {form.sandboxStrategy === 'persistent' && (
        <SwitchRow
          label={t('sessionPersistence')}
          hint={t('sessionPersistenceHelp')}
          checked={form.sessionPersistence}
          onChange={(sessionPersistence) => onChange({ sessionPersistence })}
        />
      )}
      <FormField label={t('callbackUrl')} htmlFor={`${id}-callback`} hint={t('callbackUrlHelp')}>
        <Input
          id={`${id}-callback`}
          type="url"
          value={form.callbackUrl}
          onChange={(event) => onChange({ callbackUrl: event.target.value })}
          placeholder={t('callbackUrlPlaceholder')}
        />
      </FormField>
    </>
  );
}

interface SwitchRowProps {
  label: string;
  hint: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/**
 * The hint is tied to the switch by its id, so that a screen reader announces it together with the
 * label.
 */
function SwitchRow({ label, hint, checked, onChange }: SwitchRowProps) {
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4">
      <div>
        <Label htmlFor={id}>{label}</Label>
        <p id={`${id}-hint`} className="mt-1 text-muted-foreground text-xs">
          {hint}
        </p>
      </div>
      <Switch id={id} checked={checked} onCheckedChange={onChange} aria-describedby={`${id}-hint`} />
    </div>
  );
}

interface NumberFieldProps {
  label: string;
  hint?: string;
  /** The limits of the field's arrows. Typed numbers may exceed them. */
  range: readonly [number, number];
  /**
   * The number held by the form, shown whenever nothing is being typed.
   */
  value: number;
  /** Converts the typed text to a number. */
  valueIn: (text: string) => number;
  /**
   * Called on every keystroke with the converted number, not just when the field loses focus.
   */
  onChange: (value: number) => void;
  /**
   * Shown behind the input. A false value leaves it out, which lets callers pass a condition.
   */
  after?: ReactNode;
}

/**
 * Shows the typed text while there is any, and the form's number otherwise. Emptying the timeout
 * shows an empty field while the form already holds 60; on blur the typed text is dropped and 60
 * appears. Likewise "-5" stays visible until blur and then becomes 1, whereas 2000 is kept
 * although the arrows stop at 1440.
 */
function NumberField({ label, hint, range: [min, max], value, valueIn, onChange, after }: NumberFieldProps) {
  const id = useId();
  /** The text while the user is typing, so that an emptied field stays empty. */
  const [typed, setTyped] = useState<string>();
  return (
    <FormField label={label} htmlFor={id} hint={hint}>
      <div className="flex items-center gap-2">
        <div className="w-28">
          <Input
            id={id}
            type="number"
            min={min}
            max={max}
            value={typed ?? value}
            onChange={(event) => {
              // An empty string is kept as typed text, since only undefined falls back to the
              // form's number.
              setTyped(event.target.value);
              // The conversion has to give a usable number for unfinished text too, because the
              // form can be submitted before a blur. For retained runs, empty text gives 0, so
              // "unlimited" appears at once.
              onChange(valueIn(event.target.value));
            }}
            onBlur={() => setTyped(undefined)}
            className="tabular-nums"
          />
        </div>
        {after && <span className="text-muted-foreground">{after}</span>}
      </div>
    </FormField>
  );
}
