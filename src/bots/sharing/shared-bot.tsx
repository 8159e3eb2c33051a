/** Where the link to a bot leads. Nothing is added without a press of the person's own. */
import { useRef, useState } from 'react';
import type { Answer } from '#realtime/procedure-types.ts';
import { go } from '#src/address.ts';
import { inviteTo } from '#src/bots/sharing/invite-to.ts';
import { Boundary } from '#src/boundary.tsx';
import { SignIns } from '#src/connectors/bot-connectors.tsx';
import { checkAll } from '#src/connectors/project-connectors.ts';
import { goHome, LinkScreen, Unreadable } from '#src/join/link-screens.tsx';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useHere } from '#src/lib/use-here.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { pathTo } from '#src/workspace/open-place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { SharedBotCard } from '#storybook/src/components/app/share-bot/shared-bot-card.tsx';

/**
 * The key makes another code start from fresh state, so that one bot's added mark or error doesn't
 * carry over to the next.
 */
export const AddBot = ({ code }: { code: string }) => (
  <LinkScreen>
    <Boundary key={code} otherwise={<Unreadable what="bot" />}>
      <SharedBot code={code} />
    </Boundary>
  </LinkScreen>
);

type Added = Answer<'bots.add'>;

/** The answer that names it may have got lost. */
async function environmentOf({ dmId, environmentId }: Added): Promise<string | undefined> {
  // The short way, when the answer was received whole. Otherwise the bot is found by its chat, and
  // its environment by what is attached to `user:` and the bot's id.
  if (environmentId) return environmentId;
  try {
    const bot = (await rpc.bots.mine()).find(({ channel }) => channel === dmId);
    return bot && (await rpc.environments.attached({ target: `user:${bot.id}` }))?.id;
  } catch {
    // The bot's card has the same sign-ins.
    return undefined;
  }
}

function SharedBot({ code }: { code: string }) {
  const template = useQuery('bots.template', { code });
  const retry = useRetry(template);
  const [adding, setAdding] = useState(false);
  const [dmId, setDmId] = useState<string>();
  const [environmentId, setEnvironmentId] = useState<string>();
  // A ref changes at once, while `adding` shows only with the next render. Two quick presses could
  // otherwise both get through.
  const running = useRef(false);
  const here = useHere();
  const bot = template.data;

  async function add() {
    if (running.current || !bot) return;
    running.current = true;
    setAdding(true);
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
    // `makeOnce` is given a way to add the bot and a way to recognise one that is already there,
    // by the same job as the template's. A bot found like that brings just its `dmId`, which is
    // why `environmentOf` may have to look further.
    const added = await attempt(
      makeOnce(['add bot', code], {
        make: () => rpc.bots.add({ code, timeZone }),
        list: rpc.bots.mine,
        find: ({ job, channel }): Added | undefined =>
          job === bot.job ? { dmId: channel } : undefined,
      }),
      "Couldn't add the bot.",
    );
    // Skipped when adding failed or when the bot has no connectors; no sign-ins are shown then.
    const signInsAt = added && bot.connectors.length ? await environmentOf(added) : undefined;
    // Each then tells whether it needs a sign-in.
    if (signInsAt) await checkAll(signInsAt, bot.connectors);
    running.current = false;
    // The adding is carried through even if the person has left, but no state is set after that.
    if (!here.current) return;
    setAdding(false);
    // After a failure this stays undefined, so the card doesn't count as added and the button can
    // be pressed again.
    setDmId(added?.dmId);
    setEnvironmentId(signInsAt);
  }

  return (
    <>
      <SharedBotCard
        bot={bot}
        adding={adding}
        added={dmId !== undefined}
        signIns={environmentId && <SignIns environmentId={environmentId} />}
        onAdd={() => void add()}
        onInvite={inviteTo(code)}
        onOpenChat={() => {
          if (dmId === undefined) return;
          // The chat is as new as the bot, so it is announced as expected before the address
          // changes to it.
          expectChannel(dmId);
          go(pathTo(DMS, dmId));
        }}
        onDismiss={goHome}
      />
      {retry.failed && !bot && (
        <LoadFailedLine what="this bot" {...retry} className="mt-4 justify-center" />
      )}
    </>
  );
}
