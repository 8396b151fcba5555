// The form in which the user answers an agent's questions.
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import type { AcpPermissionRequest } from '@/lib/acp/acp-session.ts';
import { FallbackView } from './FallbackView.tsx';
import { QuestionBlock } from './QuestionBlock.tsx';
import type { Respond } from './respond-to-agent.ts';
import {
  type Answer,
  answerText,
  choose,
  NO_ANSWER,
  parseQuestions,
  type UserQuestion,
} from './user-questions.ts';

/** By question. */
type Answers = Readonly<Record<string, Answer>>;

/** Answers that are not submitted yet, by request. They outlive the panel, which goes when its pane does. */
const unfinished = new Map<string, Answers>();

export interface AcpAskUserQuestionProps {
  request: AcpPermissionRequest;
  onRespond: Respond;
}

/**
 * Arguments that can't be read as questions, or that hold none, go to the fallback, which gets the
 * same `onRespond`, so the request doesn't end in an empty form.
 */
export function AcpAskUserQuestion({ request, onRespond }: AcpAskUserQuestionProps) {
  const questions = parseQuestions(request.argumentsJson);
  if (!questions?.length) return <FallbackView request={request} onRespond={onRespond} />;
  return <QuestionForm questions={questions} requestId={request.requestId} onRespond={onRespond} />;
}

interface QuestionFormProps {
  questions: readonly UserQuestion[];
  requestId: string;
  onRespond: Respond;
}

function QuestionForm({ questions, requestId, onRespond }: QuestionFormProps) {
  // Read only when the form mounts. The dialog keys its requests by id, so another request gets a
  // form of its own and not the answers of this one.
  const [answers, setAnswers] = useState<Answers>(() => unfinished.get(requestId) ?? {});
  // The text of a question is its key, here as in what is sent, so the questions of one request
  // must differ in their text.
  const answerTo = ({ question }: UserQuestion) => answers[question] ?? NO_ANSWER;
  // The map and the state get the same object, so a form that is mounted again continues where
  // this one stopped.
  const answer = ({ question }: UserQuestion, next: Answer) => {
    const all = { ...answers, [question]: next };
    unfinished.set(requestId, all);
    setAnswers(all);
  };
  const respond = async (approved: boolean, updatedInput?: object) => {
    // Answers are dropped only once the response was sent. If the relay isn't connected, the
    // result is false and they stay for another try. Skipping goes the same way.
    if (await onRespond(requestId, approved, updatedInput)) unfinished.delete(requestId);
  };
  // Every question gets an entry, also one the user left alone: it is sent as the text of
  // `NO_ANSWER`.
  const submit = () =>
    respond(true, {
      questions,
      answers: Object.fromEntries(
        questions.map((question) => [question.question, answerText(answerTo(question))]),
      ),
    });

  return (
    <form
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew. Enter comes
        // through here, while the button calls `submit` directly.
        event.preventDefault();
        void submit();
      }}
      className="flex flex-col gap-3 rounded-md border border-info/40 bg-background bg-linear-to-r from-info/5 to-info/5 p-3"
    >
      {questions.map((question) => (
        <QuestionBlock
          key={question.question}
          question={question}
          answer={answerTo(question)}
          onChoose={(label) => answer(question, choose(question, answerTo(question), label))}
          onType={(typed) => answer(question, { ...answerTo(question), typed })}
        />
      ))}
      <div className="flex flex-wrap gap-2">
        {/* No submit button, so that Enter sends the form only when there is a single field to fill in. */}
        <Button type="button" size="sm" onClick={submit}>
          Submit
        </Button>
        <Button type="button" size="sm" variant="outline" onClick={() => respond(false)}>
          Skip
        </Button>
      </div>
    </form>
  );
}
