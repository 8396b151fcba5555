// One question of an agent: its options, and a field for any other answer.
import { CircleHelp } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { Input } from '@/components/ui/Input.tsx';
import { showDirectionMarks } from './direction-marks.ts';
import type { Answer, UserQuestion } from './user-questions.ts';

/**
 * Renders one question as a group of option buttons followed by a text field. The answer belongs
 * to the parent: clicks and typing are only reported through onChoose and onType, and the new
 * answer comes back as a prop. A question without options shows the field alone.
 */
export interface QuestionBlockProps {
  question: UserQuestion;
  answer: Answer;
  /**
   * Gets the option's label, which also serves as its key, so labels within one question have to
   * differ.
   */
  onChoose: (label: string) => void;
  onType: (text: string) => void;
}

export function QuestionBlock({ question, answer, onChoose, onType }: QuestionBlockProps) {
  return (
    <fieldset className="flex min-w-0 flex-col gap-1.5 break-words">
      <legend className="mb-1.5 flex gap-2 font-medium">
        <CircleHelp className="mt-0.5 size-4 shrink-0 text-info" />
        <span role="alert">{showDirectionMarks(question.question)}</span>
      </legend>
      <div className="flex flex-col gap-1.5 pl-6">
        {question.options?.map(({ label, description }) => {
          // Typed text takes precedence over chosen options. With chosen ['A'] and typed 'B', no
          // button looks pressed; if the field is emptied while chosen still holds 'A', that
          // button is pressed again. A single space already counts as typed.
          const isChosen = !answer.typed && answer.chosen.includes(label);
          return (
            <button
              key={label}
              type="button"
              aria-pressed={isChosen}
              onClick={() => onChoose(label)}
              className={cn(
                'focus-ring w-full rounded-md border bg-background px-2.5 py-1.5 text-left hover:bg-accent',
                isChosen && 'border-info bg-info/10 hover:bg-info/15',
              )}
            >
              <span className="font-semibold">{label}</span>
              {description && <span className="text-muted-foreground"> — {description}</span>}
            </button>
          );
        })}
        <Input
          value={answer.typed}
          onChange={(event) => onType(event.target.value)}
          placeholder="Other..."
          aria-label={`Other answer: ${question.question}`}
          className="h-8 bg-background px-2.5 text-sm"
        />
      </div>
    </fieldset>
  );
}
