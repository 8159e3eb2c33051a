/*
 * Shows one wallet and carries out what people do with it. Actions go through `run`, which marks
 * the page busy, opens a payment page if the answer has one, fetches the wallet again, and throws
 * failures on with a readable text. Moves of credits also keep a key in `lostMoves`, which belongs
 * to the module and so outlives the page. Coming back to the window fetches the wallet too.
 */
import { useState } from 'react';
import type { AutoTopUp, Payment } from '#backend/records/billing.ts';
import { openPaymentPage, returnUrl } from '#src/billing/payment-page.ts';
import { usePlanWatch } from '#src/billing/use-plan-watch.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';
import { noAnswer, sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { ModelKeySection } from '#src/model-key/model-key-section.tsx';
import type { AddWay } from '#storybook/src/components/app/billing/wallet-dialogs.tsx';
import { WalletFields } from '#storybook/src/components/app/billing/wallet-fields.tsx';
import { weekdayTime } from '#storybook/src/lib/format-time.ts';
import { tellFailure } from '#storybook/src/lib/tell-failure.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * The keys of moves that were never answered, by wallet and amount. They may have gone through: the
 * next try has the same key, and moves no more.
 */
const lostMoves = new Map<string, string>();

/** The credits of a server, a project or a bot: `walletId` is "server:<id>", say. */
export function WalletPage({ walletId }: { walletId: string }) {
  const { data: wallet, error, refetch } = useQuery('wallet.status', { walletId });
  const [busy, setBusy] = useState(false);
  usePlanWatch({ onFocus: () => void refetch() });

  async function run(action: Promise<Payment | undefined>, done?: string) {
    setBusy(true);
    try {
      // Setting a limit answers with nothing, hence the empty object.
      const { url, readyAt } = (await action) ?? {};
      if (readyAt !== undefined) {
        toast.info(`Once you've paid, these credits are ready ${weekdayTime(readyAt)}.`);
      }
      // With a url nothing is paid yet, so the success text is left out.
      if (url) openPaymentPage(url);
      else if (done) toast.success(done);
      await refetch();
    } catch (failure) {
      // Without an answer the action may have been done all the same, so the wallet is fetched
      // again. This isn't awaited, so the failure is told without delay.
      if (noAnswer(failure)) void refetch();
      throw new Error(sayError(failure), { cause: failure });
    } finally {
      setBusy(false);
    }
  }

  async function move(amountMicros: number) {
    const wish = `${walletId}/${amountMicros}`;
    const id = lostMoves.get(wish) ?? newClientKey();
    // Kept before the call, so the key is there even if no answer ever comes. Say a move of
    // 5,000,000 gets no answer: the next try for that wallet and amount finds the same key and
    // sends it again. Once that succeeds the key is dropped, and a third move gets a new one.
    lostMoves.set(wish, id);
    try {
      const answer = await rpc.wallet.move({ walletId, amountMicros, id });
      lostMoves.delete(wish);
      return answer;
    } catch (failure) {
      // A refusal is an answer too: that move is settled, and its key is of no more use. Only an
      // unanswered one keeps it.
      if (!noAnswer(failure)) lostMoves.delete(wish);
      throw failure;
    }
  }

  /** Whoever begins anew has seen what has arrived, and means another one. */
  function forgetArrived() {
    // A key found at the end of an entry's id in `adds` has arrived, so the next move of that
    // amount is a new one. Keys not found there stay. Deleting from a Map while walking it is
    // allowed.
    for (const [wish, id] of lostMoves) {
      if (wallet?.adds.some((add) => add.id.endsWith(id))) lostMoves.delete(wish);
    }
  }

  async function limit(subject: string, monthlyLimitMicros: number | undefined) {
    // Gives undefined, so that `run` finds neither a page to open nor a date to tell, and just
    // fetches the wallet again.
    await rpc.wallet.setLimit({ walletId, subject, monthlyLimitMicros });
    return undefined;
  }

  const add = (amountMicros: number, way: AddWay) =>
    run(
      way === 'move'
        ? move(amountMicros)
        : rpc.wallet.buy({ walletId, amountMicros, returnUrl: returnUrl() }),
      'Credits moved.',
    );

  const topUp = (settings: AutoTopUp) => {
    const { enabled, thresholdMicros, amountMicros, monthlyLimitMicros } = settings;
    const wanted = { enabled, thresholdMicros, amountMicros, monthlyLimitMicros };
    return run(rpc.wallet.setAutoTopUp({ walletId, ...wanted, returnUrl: returnUrl() }));
  };

  // The call for seats takes the bare id: "server:7" becomes "7".
  const serverId = walletId.replace(/^server:/, '');

  return (
    <div className="flex min-w-0 flex-col gap-6.5">
      <WalletFields
        wallet={wallet}
        error={
          error && !wallet
            ? sayError(error, "Plenora can't show this wallet right now.")
            : undefined
        }
        busy={busy}
        onAdd={add}
        onAddBegin={forgetArrived}
        onTopUp={topUp}
        onLimit={(subject, monthlyLimitMicros) => run(limit(subject, monthlyLimitMicros))}
        onManageSeats={() => void tellFailure(run(rpc.plan.portal({ returnUrl: returnUrl() })))}
        onKeepSeats={(plan) =>
          void tellFailure(run(rpc.seats.checkout({ serverId, plan, returnUrl: returnUrl() })))
        }
        onRetry={() => void refetch()}
      />
      {wallet?.kind === 'server' && wallet.controls && <ModelKeySection walletId={walletId} />}
    </div>
  );
}
