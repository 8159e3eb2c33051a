/** Settings that are saved one by one, as soon as somebody has changed them. */
import { createContext, use, useRef, useState } from 'react';
import { useKeptValue } from '#storybook/src/hooks/use-kept-value.ts';
import { failureWords } from '#storybook/src/lib/failure-words.ts';

/** Told of each save that begins, so that nobody closes what would show how it went. */
export const SavesContext = createContext<(save: Promise<boolean>) => void>(() => {});

export const failureOf = (failure: unknown): string =>
  failureWords(failure, 'Couldn’t save. Try again.');

/** Runs one save at a time. `saved` holds until the next change. */
export function useSave() {
  const [state, setState] = useState({ pending: false, saved: false, error: '' });
  const running = useRef(false);
  const tell = use(SavesContext);

  async function run(save: () => Promise<unknown>): Promise<boolean> {
    running.current = true;
    setState({ pending: true, saved: false, error: '' });
    try {
      await save();
      setState({ pending: false, saved: true, error: '' });
      return true;
    } catch (failure) {
      setState({ pending: false, saved: false, error: failureOf(failure) });
      return false;
    } finally {
      running.current = false;
    }
  }

  return {
    ...state,
    clear: () => setState((now) => ({ ...now, saved: false, error: '' })),
    async save(work: () => Promise<unknown>): Promise<boolean> {
      if (running.current) return false;
      const result = run(work);
      tell(result);
      return result;
    },
  };
}

/** A choice that shows at once, and goes back where it can't be saved. */
export function useSavedChoice<Value>(value: Value, onSave: (next: Value) => Promise<unknown>) {
  const [kept, keep] = useKeptValue(value);
  const [wanted, setWanted] = useState<{ value: Value }>();
  const [last, setLast] = useState<{ value: Value }>();
  const { save, error, ...state } = useSave();
  return {
    ...state,
    value: wanted ? wanted.value : kept,
    // Where only the answer got lost, what is kept tells that it went through.
    error: last && last.value === kept ? '' : error,
    async pick(next: Value) {
      if (next === kept || state.pending) return;
      setWanted({ value: next });
      setLast({ value: next });
      if (await save(() => onSave(next))) keep(next);
      setWanted(undefined);
    },
  };
}
