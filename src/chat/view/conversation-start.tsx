/** What stands where the loaded part of a conversation begins. */
import { useEffect, useEffectEvent, useRef } from 'react';
import { usePlace } from '#src/workspace/place.ts';
import { mayAskBots } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ChannelIntro } from '#storybook/src/components/app/message/intros.tsx';
import {
  ServerWelcome,
  welcomeFinished,
} from '#storybook/src/components/app/servers/server-welcome.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * How long the loader waits before it asks again while its row stays in view, in milliseconds:
 * four times a second.
 */
const AGAIN_MS = 250;

type LoaderProps = {
  onLoad: () => void;
  /** What is loaded: with another part, or more of it, it looks again whether it is still in view. */
  part: string;
  /**
   * Changes only what the row shows. The asking goes on at the same pace while the row is in view.
   */
  failed: boolean;
};

/** Asks for the next page while it is in view. */
export function MessageListLoader({ onLoad, part, failed }: LoaderProps) {
  const row = useRef<HTMLDivElement>(null);
  // Calls the newest onLoad without being a dependency, so a parent that passes a new function on
  // each render doesn't tear down the observer and its timer.
  const load = useEffectEvent(onLoad);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page is a reason to look again
  useEffect(() => {
    const element = row.current;
    if (!element) return;
    let timer: ReturnType<typeof setInterval> | undefined;
    const ask = () => load();
    const sight = new IntersectionObserver((entries) => {
      // The old timer goes first: out of view nothing may go on asking, and in view a second timer
      // must not run beside it. A batch may hold several changes, oldest first, so the last entry
      // tells where the row stands now.
      clearInterval(timer);
      if (!entries.at(-1)?.isIntersecting) return;
      ask();
      // Nothing came of it while another page was on its way, which may bring no new line.
      timer = setInterval(ask, AGAIN_MS);
    });
    // A new observer reports once soon after it starts, even where nothing moved. So a changed
    // part, which runs the effect anew, asks again for a row that never left the view.
    sight.observe(element);
    return () => {
      clearInterval(timer);
      sight.disconnect();
    };
  }, [part]);
  return (
    <div ref={row} className="flex min-h-10 items-center justify-center px-margin py-2">
      {failed ? <LoadFailedLine what="more messages" /> : <Spinner />}
    </div>
  );
}

export type Welcome = {
  serverName: string;
  done: readonly string[];
  onInvite?: (() => void) | undefined;
  onStartProject?: (() => void) | undefined;
  onTryBot?: (() => void) | undefined;
  onAsk: (bot: MemberLook) => void;
  bots: readonly MemberLook[];
};

/** "project" is the chat with the coordinator of one. */
export type ConversationKind = 'channel' | 'thread' | 'dm' | 'group' | 'project';

type StartProps = {
  name: string;
  kind: ConversationKind;
  welcome?: Welcome | undefined;
};

const STARTS = {
  channel: 'This is the start of the channel.',
  thread: 'This is the start of this thread.',
};

/**
 * A welcome goes before the kind; name and kind then go unused.
 */
export function ConversationStart({ name, kind, welcome }: StartProps) {
  if (welcome) return <WelcomeStart {...welcome} />;
  if (kind === 'group') {
    return <ChannelIntro title={name} description={`This is the start of the ${name} group.`} />;
  }
  if (kind === 'project') {
    const description =
      'This is the start of the project. Say what you want here, and the coordinator starts threads for the work.';
    return <ChannelIntro title={name} description={description} />;
  }
  if (kind === 'dm') {
    const description = `This is the start of your direct messages with ${name}.`;
    return <ChannelIntro title={name} description={description} />;
  }
  // Only channel and thread are left here, so STARTS can do with two keys. A new kind without its
  // own branch or key fails to type-check on this line.
  return <ChannelIntro title={`Welcome to #${name}`} description={STARTS[kind]} />;
}

function WelcomeStart(welcome: Welcome) {
  const { serverName, onInvite, onStartProject, onTryBot, done, bots, onAsk } = welcome;
  const offered = { invite: !!onInvite, bot: !!onTryBot, project: !!onStartProject };
  const asksBots = usePlace(mayAskBots);
  // Without a handler nothing is offered, and the start isn't open whatever is done. With onTryBot
  // alone, only offered.bot is true and welcomeFinished decides; while open, greeting(true, false)
  // then speaks of something to try.
  const open = Object.values(offered).some(Boolean) && !welcomeFinished(offered, done);
  return (
    <ChannelIntro title={`Welcome to ${serverName}`} description={greeting(open, !!onInvite)}>
      <ServerWelcome
        {...{ done, onAsk }}
        bots={asksBots ? bots : []}
        {...(onInvite && { onInvite })}
        {...(onStartProject && { onStartProject })}
        {...(onTryBot && { onTryBot })}
      />
    </ChannelIntro>
  );
}

function greeting(open: boolean, invites: boolean): string {
  if (!open) return 'This is the start of the server.';
  return invites
    ? "Your server is ready. Here's how to get it going."
    : "This is the start of the server. Here's something to try.";
}
