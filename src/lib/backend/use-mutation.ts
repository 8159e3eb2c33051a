import { useCallback, useState } from 'react';
import type { Answer, Input, InputArguments, ProcedureName } from '#realtime/procedure-types.ts';
import { toError } from '#realtime/to-error.ts';
import { live } from '#src/lib/backend/link.ts';

/** `mutate` calls the procedure; `pending` and `error` tell how its calls fare. */
export function useMutation<Name extends ProcedureName>(name: Name) {
  const [running, setRunning] = useState(0);
  const [error, setError] = useState<Error>();

  const mutate = useCallback(
    async (...[input]: InputArguments<Name>): Promise<Answer<Name>> => {
      setRunning((count) => count + 1);
      setError(undefined);
      try {
        return await live.mutate(name, input as Input<Name>);
      } catch (failure) {
        setError(toError(failure));
        throw failure;
      } finally {
        setRunning((count) => count - 1);
      }
    },
    [name],
  );
  return { mutate, pending: running > 0, error };
}

/** `mutate` alone, for callers that show neither the wait nor the failure. */
export const useMutate = <Name extends ProcedureName>(name: Name) =>
  useCallback(
    (...[input]: InputArguments<Name>): Promise<Answer<Name>> =>
      live.mutate(name, input as Input<Name>),
    [name],
  );
