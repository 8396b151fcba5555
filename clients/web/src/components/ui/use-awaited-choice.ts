// A choice that is saved at once, as an optimistic change: it is shown immediately, and replaced by the saved value when the
// service has replied.
import { useState } from 'react';
import { useInTurn } from './use-in-turn.ts';

export interface AwaitedChoice<Value, Choice extends Value> {
  value: Value;
  /** The service has not replied yet. */
  isAwaited: boolean;
  choose: (value: Choice) => Promise<void>;
}

/** `save` settles when the service has replied, even if it refused. Of several choices the last one holds. */
export function useAwaitedChoice<Value, Choice extends Value>(
  saved: Value,
  save: (value: Choice) => Promise<void>,
): AwaitedChoice<Value, Choice> {
  const [chosen, setChosen] = useState<{ value: Choice }>();
  const inTurn = useInTurn();
  const choose = async (value: Choice) => {
    const choice = { value };
    setChosen(choice);
    await inTurn(() => save(value));
    setChosen((current) => (current === choice ? undefined : current));
  };
  return { value: chosen ? chosen.value : saved, isAwaited: chosen !== undefined, choose };
}
