// A choice that takes effect at the service: it shows at once, and what the service has shows again after its answer.
import { useState } from 'react';
import { useInTurn } from './use-in-turn.ts';

export interface AwaitedChoice<Value, Choice extends Value> {
  value: Value;
  /** The service has not answered yet. */
  isAwaited: boolean;
  choose: (value: Choice) => Promise<void>;
}

/** `save` settles when the service has answered, whatever it said. Of several choices the last one holds. */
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
