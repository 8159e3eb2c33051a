/** What happened in a conversation besides its messages. */
import { ArrowRight, Pin, Shield, Sparkles, X } from 'lucide-react';
import { motion } from 'motion/react';
import type { ReactNode } from 'react';
import type { Reaction } from '#backend/records/message.ts';
import { DELETED_USER } from '#backend/records/person.ts';
import { Reactions } from '#storybook/src/components/app/message/reactions.tsx';
import { bold, lasting } from '#storybook/src/components/app/message/wording.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import type { BotEvent, ChatLine, PinNotice } from '#storybook/src/lib/look/chat-line.ts';

/**
 * In text-note, the size of the system line that these links stand in.
 */
const LINK = 'h-auto rounded-xs px-0 text-note';

/**
 * What is below goes under the words and not under the icon.
 */
type SystemLineProps = { icon: ReactNode; children: ReactNode; below?: ReactNode };

/**
 * The first column is as wide as a face, so that the words line up with those of messages. A false
 * below, as JoinLine passes for a text of its own, adds no second row. The class group/message is
 * what lets the add button of Reactions show on hover.
 */
const SystemLine = ({ icon, children, below }: SystemLineProps) => (
  <div className="group/message grid grid-cols-[var(--face)_minmax(0,1fr)] gap-x-gap gap-y-1 px-margin py-1.25 text-muted-foreground text-note">
    <span className="flex h-4.5 items-center justify-end pe-0.5">{icon}</span>
    <div className="wrap-anywhere max-w-measure">{children}</div>
    {below && <div className="col-start-2">{below}</div>}
  </div>
);

type PinLineProps = {
  /**
   * Its at may be null, and then the sentence names the message without leading to it.
   */
  pin: PinNotice;
  onOpen?: ((messageId: string, at: number) => void) | undefined;
  onShowPins?: (() => void) | undefined;
};

/**
 * Each callback that is missing turns its link off: without onOpen "a message" is plain text,
 * without onShowPins the second sentence is left out.
 */
export function PinLine({ pin, onOpen, onShowPins }: PinLineProps) {
  const { by, messageId, at } = pin;
  // Compared with null, so that a time of 0 would still lead. As a const it also narrows onOpen
  // and at for the click below, which holds only while neither is assigned anew.
  const leads = onOpen && at !== null;
  return (
    <SystemLine icon={<Pin />}>
      {bold(by)} pinned{' '}
      {leads ? (
        <Button variant="link" className={LINK} onClick={() => onOpen(messageId, at)}>
          a message
        </Button>
      ) : (
        'a message'
      )}{' '}
      to this channel.
      {onShowPins && (
        <>
          {' See all '}
          <Button variant="link" className={LINK} onClick={onShowPins}>
            pinned messages
          </Button>
          .
        </>
      )}
    </SystemLine>
  );
}

/**
 * Both sent and looked for: a greeting counts as a wave only if its emoji is this very string.
 */
const WAVE = '👋';
/**
 * Recognises a server join by the end of its text and is also drawn as its words, so the two can't
 * drift apart.
 */
const SERVER_JOIN = 'joined the server.';

type JoinLineProps = {
  /**
   * Drawn only for a server join; any other text has to hold the name itself.
   */
  name: string;
  text: string;
  mine: boolean;
  /**
   * Whether the hint on one's own line speaks of bots; it does unless told otherwise.
   */
  asksBots?: boolean;
  reactions: readonly Reaction[];
  onReact?: ((emoji: string) => void) | undefined;
};

/**
 * An empty text, or one such as "Ann joined the server.", is drawn anew from the name, which makes
 * the name bold, and gets a greeting below. Any other text stands as it is, without one.
 */
export function JoinLine({ text, ...props }: JoinLineProps) {
  const isServer = !text || text.endsWith(SERVER_JOIN);
  return (
    <SystemLine
      icon={<ArrowRight className="text-success rtl:rotate-180" />}
      below={isServer && <Greeting {...props} />}
    >
      {isServer ? (
        <>
          {bold(props.name)} {SERVER_JOIN}
        </>
      ) : (
        text
      )}
    </SystemLine>
  );
}

/**
 * The order of the cases matters: first the hint on one's own line while nobody has reacted, then
 * the reactions once there is a wave among them, and last the button that sends the first wave.
 */
function Greeting({
  name,
  mine,
  asksBots = true,
  reactions,
  onReact,
}: Omit<JoinLineProps, 'text'>) {
  // Asked before the first return, as a hook may not be skipped on some renders.
  const still = useReducedMotion();
  if (mine && !reactions.length) {
    return asksBots ? 'Say hi, or ask a bot to make something.' : 'Say hi.';
  }
  // A wave from anybody takes the place of the button; from then on one joins in by pressing its
  // pill.
  if (reactions.some(({ emoji }) => emoji === WAVE)) {
    return (
      <motion.div
        animate={still ? undefined : { rotate: [0, -14, 10, -6, 0] }}
        transition={{ duration: 0.5 }}
        style={{ originX: 0, originY: 1 }}
      >
        <Reactions reactions={reactions} onReact={onReact} />
      </motion.div>
    );
  }
  // There is no button for those who can't react, on one's own line, or for a person whose account
  // is deleted.
  if (!onReact || mine || name === DELETED_USER) return null;
  return (
    <Button
      variant="outline"
      size="xs"
      data-agent-confirm={`Waves at ${name} as you`}
      onClick={() => onReact(WAVE)}
    >
      {WAVE} Wave
    </Button>
  );
}

/**
 * Each name brings its article, as it ends sentences such as "made Ann a moderator."
 */
const ROLE_NAME: Record<string, string> = {
  admin: 'an admin',
  moderator: 'a moderator',
  billing_admin: 'a billing admin',
};

/**
 * The words from modWords go on from the bold name, so each of them starts with a verb.
 */
export const ModLine = ({ mod }: { mod: NonNullable<ChatLine['mod']> }) => (
  <SystemLine icon={<Shield />}>
    {bold(mod.by)} {modWords(mod)}
  </SystemLine>
);

/**
 * The default role matters only to the case 'role'; the other cases don't read it.
 */
function modWords({ action, target, minutes, on, role = 'admin' }: NonNullable<ChatLine['mod']>) {
  const name = bold(target);
  // A role that isn't listed shows by its raw key, without an article.
  const roleName = ROLE_NAME[role] ?? role;
  switch (action) {
    case 'kicked':
      return <>removed {name} from the server.</>;
    case 'banned':
      return <>banned {name}.</>;
    // Minutes are turned into the largest unit that fits: 90 gives "1.5 hours", and undefined
    // gives "0 minutes".
    case 'timeout':
      return (
        <>
          timed out {name} for {lasting(minutes)}.
        </>
      );
    case 'untimeout':
      return <>ended {name}'s timeout.</>;
    case 'unbanned':
      return <>unbanned {name}.</>;
    case 'admin':
      return <>made {name} an admin.</>;
    case 'unadmin':
      return <>removed {name} as an admin.</>;
    case 'role':
      // One action stands for both directions: on tells whether the role was given or taken.
      return on ? (
        <>
          made {name} {roleName}.
        </>
      ) : (
        <>
          removed {name} as {roleName}.
        </>
      );
    // Takes in each action without a case above, so a new kind needs its own case or it will read
    // as a deleted message.
    default:
      return <>deleted a message from {name}.</>;
  }
}

/** Its children follow the sentence. */
export function BotEventLine({ event, children }: { event: BotEvent; children?: ReactNode }) {
  const { member, kind } = event;
  // Only needed without a member, whose avatar goes before it.
  const Icon = kind === 'spawned' ? Sparkles : X;
  return (
    <SystemLine
      icon={member ? <MemberAvatar member={member} className="size-5" /> : <Icon />}
      below={children}
    >
      {eventWords(event)}
    </SystemLine>
  );
}

/**
 * The first case that fits wins, so their order is part of the meaning. A dismissal comes first,
 * whatever else the event carries about how the bot was made.
 */
function eventWords({ kind, by, bot, from, prompt, project, lead, idle }: BotEvent) {
  const maker = bold(by);
  const name = bold(bot);
  // One that ended by being idle names nobody who did it.
  if (kind === 'dismissed') {
    return idle ? (
      <>{name} ended automatically. Its memory and sandbox are gone.</>
    ) : (
      <>
        {maker} dismissed {name}. Its memory and sandbox are gone.
      </>
    );
  }
  // Comes before project and lead, so a remix is told as one even if those are set too.
  if (from) {
    return (
      <>
        {maker} remixed {bold(from)} into {name}: {prompt}
      </>
    );
  }
  // The prompt is left out here, unlike in the other ways to start.
  if (project) return <>{maker} started this project</>;
  if (lead) {
    return (
      <>
        {maker} started a thread: {prompt}
      </>
    );
  }
  return (
    <>
      {maker} created a bot, {name}: {prompt}
    </>
  );
}
