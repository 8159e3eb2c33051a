/*
 * Ties loans and waiting calls to the backend's events and clock. Loans are checked at the start,
 * on a removal and when somebody leaves; a finished reply is taken off the lists, and closing
 * stops the watch.
 */
import { dropLoans } from '#backend/local/bot-screen/loans.ts';
import { screenProcedures } from '#backend/local/bot-screen/procedures.ts';
import { screenCallsOf } from '#backend/local/bot-screen/waiting-calls.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

export const botScreen: Feature = {
  start(backend) {
    const calls = screenCallsOf(backend);
    backend.records.together(() => dropLoans(backend));
    backend.events.removed.listen((id) => dropLoans(backend, id));
    // Whoever comes back lends it anew.
    backend.events.left.listen(() => dropLoans(backend));
    backend.events.replied.listen(({ _id }) => calls.end(_id));
    const stop = backend.clock.watch(calls.lookAround);
    return { procedures: { bots: screenProcedures(calls) }, close: stop };
  },
};
